// One drop: it flies out of a body, lands and waits. Chests and supplies are taken on the spot, coins and
// honour fly to the soldier.
#pragma once

#include "Battle/Loot/LootShare.h"
#include "Battle/Sprite/GameSprite.h"

class BattleLoot : public GameSprite {
  SCP_CLASS(BattleLoot, GameSprite)

 public:
  static constexpr int TEMPLATE = 205;
  enum State { LOOT_ITEM_DROP = 21, LOOT_ITEM_SHOW, LOOT_ITEM_PICK };

  BattleLoot();
  /// Makes this one drop of the share. After it comes jump() or land().
  void setData(const LootShare& share);
  void jump();
  void land();

  bool updateLogic(double clock) override;
  SpriteAction getActionId(int state, double faceAngle) override;
  void playAction() override;
  void handleActionOver() override;
  void move(double angle) override { setMoveAngle(angle); }
  void moveToDone() override { beginPick(); }
  bool canBeAttack() const override { return false; }
  void dead() override;

  LootShare m_tLooItemData{LootKind::Chest};

 private:
  /// Why it moves once it has landed.
  enum class Pull { None, Magnet, BlackHole, BattleEnd };

  bool is(LootKind kind) const { return m_tLooItemData.kind == kind; }
  bool isNear(const GameSprite& target, double reach) const;
  void showHint() const;
  double homingSpeed() const;
  void haulTo(Point place, Pull pull, double speed);
  bool followBlackHole();
  void _updateGoldDisappear();
  void _checkAutoPickUp();
  void traceHero(const GameSprite& target);
  void giveToSoldier();
  void beginPick();
  void _showItemValueTxt() const;
  void _showProductIcon() const;
  void _setLootIntoList();

  Pull pull_ = Pull::None;
  bool counted_ = false;
  double m_nPickUpRadius = 0;
  double m_nTimeTemp = 0;  // when it was made
  int m_nCurWave = 1;
};
