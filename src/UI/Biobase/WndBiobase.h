// The map of the bio-base: a path of stages, each followed by its reward, under a fog that gives way as the
// player advances. Below it stand the gun that is being collected and the resets that are left.
#pragma once

#include "UI/Biobase/CellBiobaseBtn.h"

class WndBiobase : public Window {
  UI_WINDOW(WndBiobase, Window)

 public:
  WndBiobase();
  static void openWnd();
  /// Opens the map again after the battle that is about to begin.
  static void backopenWnd();
  /// The battle was lost: the next opening says so, unless the player has left it himself.
  static void noteDefeat();
  static void noteLeaving();
  /// Where a tutorial points at the first node; nil while there is none.
  static Value getTeachPos();

  struct NodeStatus {
    bool isDone;
    /// That node when it is done; else the first of the open ones that end with it.
    const Record* node;
  };
  NodeStatus getBtnItemStatusByIndex(int index) const;
  /// Marks a stage as the one to fight next.
  void setMonSterSignByTag(int index);
  /// Marks a reward as the one to claim next.
  void setBoxCanOpen(int index);
  /// Draws the node again from its record.
  void updateMosterListItem(int index);
  /// Lays the fog for a player who stands at that node, in place of the former.
  void _createFogByIndex(int index);
  void removeBeforeCon();

  /// The collected gun is complete: shows it, and asks for the next.
  void getNewGun(int nNewGunId);
  void addGunDebris(int count);
  void updateGun();

 private:
  void onOpen() override;
  void parse_POINTS_GetBiochemistryListOk(const Table& reply);
  void parse_POINTS_GetGunCollectInfoOk(const Table& reply);
  void fitList();
  void requestBoard();
  void tellInjury(const Table& guns);

  int nodeCount() const;
  Record& nodeAt(int index) const;
  CellBiobaseBtn* cellAt(int index) const;
  void buildMap();
  void addNode(int index);
  void markCurrent(int index);
  void setMoveElementPos(double x);

  void showResets();
  void onReset();
  void onAdd();
  void onResetsBought(int type, const Value& amount);
  void onBuy();
  void onInfo() override;

  Ref<Record> m_tData;  // PlayerBioBase, once the board has come
  bool m_bAsksForInjury = false;
};
