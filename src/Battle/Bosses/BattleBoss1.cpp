// The beast: it charges, and it leaps to set the ground on fire.
#include "Battle/Bosses/BattleBossBase.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

// The charge passes through the first three states in order; the leap has just JUMP_ATTACK.
// handleActionOver leads from one to the next. The order of the enum also selects the animations:
// getOffset gives 4 for PREPARE_CRASH_ATTACK and 7 for JUMP_ATTACK.
class BattleBoss1 : public BattleBossBase {
  SCP_CLASS(BattleBoss1, BattleBossBase)
  enum { PREPARE_CRASH_ATTACK = FIRST_SKILL_STATE, RUN_CRASH_ATTACK, CRASH_ATTACK, JUMP_ATTACK };

  int firstStateOf(int skillId) const override {
    return skillId == CRUSH_ATTACK_SKILL_ID  ? PREPARE_CRASH_ATTACK
           : skillId == JUMP_ATTACK_SKILL_ID ? JUMP_ATTACK
                                             : 0;
  }

  double _getCurSpeedByState(int state) const override {
    return state == RUN_CRASH_ATTACK ? 2 * m_nMoveSpeed : BattleBossBase::_getCurSpeedByState(state);
  }

  bool updateLogic(double clock) override {
    // The leap keeps turning towards the soldier, whereas the charge holds the angle taken at its
    // start.
    if (m_nState == JUMP_ATTACK) setFaceToRole();
    return BattleBossBase::updateLogic(clock);
  }

  void handleActionOver() override {
    switch (m_nState) {
      case PREPARE_CRASH_ATTACK:
        return _crashRunProcess();
      case RUN_CRASH_ATTACK:
        return crash();
      case CRASH_ATTACK:
        return setState(ST_STAND);
      case JUMP_ATTACK:
        return land();
      default:
        BattleBossBase::handleActionOver();
    }
  }

  /// At the place where the soldier is now, and past it for as long as the run lasts.
  void _crashRunProcess() {
    const Actor* role = world().role;
    // With no soldier, or with him this close already, the run is skipped and the blow follows at
    // once.
    if (!role || isWithin(*role, 1)) return crash();
    setFaceToRole();
    setState(RUN_CRASH_ATTACK);
    // Uses the angle that setFaceToRole has just set, so the turn must come first.
    setMoveAngle(m_nFaceAngle);
  }

  void crash() {
    setState(CRASH_ATTACK);
    _attckTarget();
  }

  void land() {
    // Returning to an ordinary state ends the attack; the landing then kills the soldier wherever
    // he stands. The fire itself is just a picture.
    setState(ST_STAND);
    _showAttackFire();
    disAttackRole();
  }

  void _showAttackFire() const {
    auto fire =
        Effects::addArmature(world().map.getObjLayer(), "ani_bskill_bskill002_1", getShotPoint("sight"));
    fire->setScale(3);
    fire->setAnchorPointScpTo(0.48, 0.59);
    fire->play(0);
    // Animation 0 has 0.6 seconds; animation 1 then shows for 2 more until the removal at 2.6.
    Effects::runAfter(*fire, 0.6, callback(fire.get(), [flames = fire.get()] { flames->play(1); }));
    Effects::removeAfter(*fire, 2.6);
  }
};

SCP_METHODS(BattleBoss1)
SPRITE_CLASS(BattleBoss1)
