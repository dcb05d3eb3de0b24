// Runs a town: its people, what they say to the player, and the pop-ups that wait for him there.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Battle/Town/TownFigures.h"
#include "Battle/Town/TownMap.h"
#include "Battle/World/GameControllBase.h"

class GameControllTown : public GameControllBase {
  SCP_CLASS(GameControllTown, GameControllBase)

 public:
  void init() override;
  void initData(const Table& sceneFile, HXUIElement& mapContainer) override;
  void update(double clock) override;
  void leaveScene() override;
  void setAllSpriteVisible(bool visible) override;

  /// Null when nobody of that NPC id is in the town.
  TownFigure* getNPCSpriteById(int npcId) const;
  /// He comes out of the portal to the stages, and stands far enough away not to go in again.
  void placeAtPortal();
  /// A task's NPC shows that there is one to be taken or handed in.
  void showTaskMarks();

 private:
  void addFigure(const Table& entry);
  void showTalk();

  std::unique_ptr<TownMap> m_map;
  std::vector<Ref<TownFigure>> m_figures;
  Ref<TownSoldier> m_soldier;
  double m_nTimeStamp = 0;
  std::optional<double> m_nLastMoveTime;  // of the robots among the players
};
