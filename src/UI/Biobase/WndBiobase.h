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
  /// Notes that the battle was lost. The next opening of the map says so, unless the player has left the
  /// battle himself.
  static void noteDefeat();
  static void noteLeaving();
  /// Gives the place of the first node, for tutorial steps; nil while there is none.
  static Value getTeachPos();

  struct NodeStatus {
    bool isDone;
    /// The asked node when it is done; else the first open node on the way to it.
    const Record* node;
  };
  NodeStatus getBtnItemStatusByIndex(int index) const;
  /// Marks a stage as the one to fight next.
  void setMonSterSignByTag(int index);
  /// Marks a reward as the one to claim next.
  void setBoxCanOpen(int index);
  /// Draws the node again from its record.
  void updateMosterListItem(int index);
  /// Lays the fog anew for a player who stands at that node.
  void _createFogByIndex(int index);
  void removeBeforeCon();

  /// Shows the collected gun when it is complete, and asks for the next.
  void getNewGun(int nNewGunId);
  void addGunDebris(int count);
  void updateGun();

 private:
  void onOpen() override;
  void parse_POINTS_GetBiochemistryListOk(const Table& reply);
  void parse_POINTS_GetGunCollectInfoOk(const Table& reply);
  void fitList();
  void requestBoard();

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
};
