// A way out of a town: to the map of its stages, or to the map of all towns. Its NPC id says which.
#pragma once

#include "Battle/Sprite/GameSprite.h"

class Portal : public GameSprite {
  SCP_CLASS(Portal, GameSprite)

 public:
  static constexpr int PORTAL_LEVEL_NPC_ID = 98, PORTAL_BIGMAP_NPC_ID = 99;
  /// The level portal whirls while the player comes near.
  static constexpr int PORTAL_ADDSPEED_STATUS = 101;

  /// Gives the town's portal to the stages, or to other towns; null when it has none.
  static Portal* getInstance(bool bBigMap = false);

  void initByTemplateId(const NpcTemplate& row) override;
  bool updateLogic(double clock) override;
  SpriteAction getActionId(int state, double) override;

  /// These give where the player goes in, and where he stands when he has come out: too far away to go in
  /// again.
  Point entrance() const { return m_position - Point{0, isBigMap_ ? 0.0 : 50}; }
  Point exit() const { return m_position - Point{100, 30}; }

  /// Whether the portal opens for the player. It does once, and again after he has been away or a task has
  /// led him here. Whoever walks by himself to another place only passes the portal to the stages.
  bool isCanEnterMap = false;

 private:
  void watchLevelPortal(const GameSprite& player);
  void watchBigMapPortal(Point player);

  bool isBigMap_ = false;
};
