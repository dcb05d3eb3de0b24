// How the soldier comes into a battle and leaves it, uses his skills and calls his friend.
#include "Battle/BattleDesign.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/RoleFriend.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Skills/RoleSkill.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"

namespace {
/// Just in front of whoever stands there.
int orderBefore(Point place) { return static_cast<int>(world().map.getMapSize().h - place.y) + 1; }
}  // namespace

// ---- coming and going

Ref<HXArmature> Role::addBeam(Point place, int animation) {
  // The order puts the beam in front of whoever stands at the place: on a map 1000 high, a y of
  // 300 gives 701.
  auto beam =
      Effects::playOnce(world().map.getObjLayer(), "ani_effect_ef012", place, orderBefore(place), animation);
  beam->setScale(2.5);
  return beam;
}

void Role::initAppearAni() {
  setState(ST_APPEAR);
  HXUIElement& layer = world().map.getObjLayer();
  // The length of the beam's animation sets the length of the whole entrance.
  const double seconds = addBeam(m_position, 1)->getTimeLeft();
  // He shows up 0.15 seconds into the beam, or at its end if it is shorter, so never later than
  // appearEndProcess is due.
  Effects::runAfter(layer, std::min(0.15, seconds), callback(this, [this] {
                      // He may have died during the wait, and then he must stay hidden.
                      setVisible(m_nState != ST_DEAD);
                      // Each duellist looks for the other one. Either may be missing still, hence
                      // the null test.
                      const Actor* other = isPlayer() ? world().pvpRole : world().role;
                      if (other && world().design.FindCamp == CAMP_PVP_PLAYER)
                        setFaceAngle(getAngleToTarget(*other));
                    }));
  Effects::runAfter(layer, seconds, callback<&Role::appearEndProcess>(this));
}

void Role::appearEndProcess() {
  // His state may have changed during the beam; only one who is still appearing is made to stand,
  // so a death isn't undone.
  if (m_nState == ST_APPEAR) setState(ST_STAND);
  // Other soldiers appear through the same steps, but only the player's entrance may open the
  // battle.
  if (!isPlayer()) return;
  if (world().mode() == BT_MODE_NORMAL)
    world().battle->beginBattleProcess();
  else
    world().battle->showBattleBeginAni();
}

void Role::showDisappearAni() {
  // The flag is set by the first call, and later calls return here, so the battle is told of his
  // exit only once.
  if (std::exchange(m_bIsDisappear, true)) return;
  world().hud.setNavigatorVisible(false);  // no pause comes between
  auto light = Effects::addLayout(world().map.getObjLayer(), "ani_effect_par012_1", m_position,
                                  orderBefore(m_position));
  auto hide = [this] {
    AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::FIGHT_LEAVE, false);
    setVisible(false);
  };
  // The timers run on the light and depend on their order: he vanishes at 0.27 seconds, the battle
  // hears of it at 0.71, and the light itself goes last, at 0.75.
  Effects::runAfter(*light, 0.27, callback(this, hide));
  Effects::runAfter(*light, 0.71, callback<&GameControllBattleBase::roleDisappearCallback>(world().battle));
  Effects::removeAfter(*light, 0.75);
}

// ---- skills

bool Role::useSkill(int slot) {
  RoleSkill* skill = m_tRoleSkillManager.getSkill(slot);
  if (!skill || isDying() || m_bIsSilent || world().ctrl.isPaused()) return false;
  // An escape skill passes even while he is stunned or otherwise unable to act. Silence, a pause
  // and dying have already stopped it above.
  if (!skill->isEscape() && !canUpdate()) return false;
  return m_tRoleSkillManager.useSkill(*skill);
}

double Role::getSkillCDLeft(int slot) const {
  const RoleSkill* skill = m_tRoleSkillManager.getSkill(slot);
  // An empty slot gives 0 as well, so 0 alone doesn't mean that there is a skill to use.
  return skill ? skill->getCDLeft() : 0;
}

void Role::addPassiveSkills(AttInf& hit, const Actor& target) const {
  m_tRoleSkillManager.addPassiveSkills(hit, target);
}

void Role::upgradeGun(Weapon& gun) const { m_tRoleSkillManager.upgradeGun(gun); }

void Role::showSkillGlow() { Effects::playOnce(*m_element, "ani_rskill_rskill006_1", {}, 1); }

// ---- pets and the friend

/// Those who stand around the centre, away from him.
void Role::pushMonstersAway(Point centre) {
  constexpr double reach = 300, pushPoint = 150;
  world().sprites.forEach<Actor>([&](Actor& monster) {
    if (monster.m_nCamp != CAMP_MONSTER || !monster.canBeAttack()) return;
    // Monsters already held by a black hole or a laser are left to it.
    if (monster.m_bAttractByBlackHole || monster.m_bAttackByLaser) return;
    if (!BattleUtil::isNearerThan(centre, monster.m_position, reach)) return;
    // Reach is measured from the centre, but the direction from the soldier himself; the two
    // differ when a place is given to petSkillPreludeEffect.
    const double angle = getAngleToTarget(monster);
    monster.callFriHitBack(angle, m_position + BattleUtil::direction(angle) * pushPoint);
  });
}

void Role::petSkillPreludeEffect(std::optional<Point> place) {
  const Point centre = place.value_or(m_position);
  Effects::playOnce(world().map.getObjLayer(), "ani_bullet_pet008_2", centre, 1000);
  pushMonstersAway(centre);
}

void Role::useCallFriSkill() {
  Point place;
  // Tries 50 ahead of him, then 10, then his own place. The last one is kept even if it fails the
  // test, so there is always a place to use.
  for (double ahead : {50, 10, 0}) {
    place = m_position + BattleUtil::direction(m_nFaceAngle) * ahead;
    if (world().map.IsInMap(place) && !world().map.IsBarrier(place)) break;
  }
  addBeam(place, 0);
  after(0.1, [this] { pushMonstersAway(m_position); });
  // The place is copied because the local is gone by then. The push before it reads m_position
  // only when it runs, so it follows him if he has moved.
  after(0.7, [place] { world().sprites.createSprite(RoleFriend::TEMPLATE, {.at = place, .level = 1}); });
}
