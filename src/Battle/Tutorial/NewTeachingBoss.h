// The airship at the end of the first battle. It sleeps until the script calls it, sinks into view, hovers
// and fires from six muzzles. No hit kills it: with a hundredth of its life left it starts to blow itself up,
// and the script gives it ST_DIE.
#pragma once

#include "Battle/Bosses/Airship.h"
#include "Battle/Monsters/CommonEnemy.h"

class NewTeachingBoss : public CommonEnemy {
  SCP_CLASS(NewTeachingBoss, CommonEnemy)

 public:
  NewTeachingBoss();
  void initAppearAni() override {}
  void onCreated() override;
  /// Moves the camera to the boss, then lets it come down.
  void appear();

  bool updateLogic(double clock) override;
  SpriteAction getActionId(int state, double faceAngle) override;
  void updateActionId() override;
  void handleActionOver() override;
  bool canBeAttack() const override { return m_bAppearEnd && !m_bZiBaoStatus && Super::canBeAttack(); }
  bool beAttack(AttInf& hit, int hits = 1) override;
  void callFriHitBack(double, Point) override {}
  bool immuneControl() const override { return true; }

  bool m_bAppearEnd = false;    // it has landed
  bool m_bZiBaoStatus = false;  // it is blowing itself up

 private:
  void descend();
  void hover();
  void moveUp(double way, double shadowGrowth);
  void attack(double clock);
  void _doSkill(int animation);
  void onKeyFrame(std::string_view event) override;
  void _skillShot(const Airship::Muzzle& muzzle, std::string_view event);
  void _hpChangeUpdate() override;
  void ziBaoStatus();
  void startDying() override;
  Rect blockedBand() const;

  double m_nBossToY = 0;  // where it lands
  int frames_ = 0, m_nCirculation = 0;
  Airship::Interval shot_{1, 3}, skill1_{7, 10}, skill2_{10, 15};
  int skill_ = 0;  // the animation of the one that runs
  double m_nShakeScreenTimestamp = 0;
  Ref<HXUIElement> m_imgBossShadow;
};
