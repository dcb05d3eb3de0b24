// How a soldier comes to be, and the order of his frame.
#include "Battle/Player/Role.h"

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Sides.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Skills/AllSkill.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/State/BattleMode.h"
#include "Global/View/UiHelper.h"
#include "Protocol/Player/PetProcess.h"

// The kit drives his set-up: initByTemplateId takes it from enlist before the base class runs, and
// the later steps read properties, look, guns and skills from it. After that, updateLogic runs his
// frame in a fixed order: skills, the base frame, target, gun, automatic battle. Towns use the
// same code but leave out the guns, the extended properties and the later half of the frame.
SCP_METHODS(Role)
SPRITE_CLASS(Role)

Role::Role() {
  m_tPro.m_bRatesByFormula = true;
  m_tMoveCtrl.m_bKeepInMap = true;
  m_nShadowScaleWidth = 35;
}

Role::~Role() = default;

// The test for a world comes first because world() may only be asked while one exists. The cast
// relies on world().role holding nothing but a Role, which is what enlist stores there.
Role* Role::current() { return World::current() ? static_cast<Role*>(world().role) : nullptr; }

// Allowed only while world().role is empty. isPlayer() compares him with that field, so it is true
// for him only from here on.
RoleKit Role::enlist() {
  check(!world().role, "there is a soldier already");
  world().role = this;
  Playing::setSoldier(this);
  m_bUpdateCamera = true;
  return RoleKit::ofPlayer();
}

void Role::initByTemplateId(const NpcTemplate& row) {
  m_kit = enlist();
  m_tEffPoolMgr = std::make_unique<EffPoolManager>(*this, m_kit.effects.get());
  m_nNpcLevel = m_kit.level;
  m_nFaceAngle = m_nMoveAngle = world().isTown() ? 1.5 * BattleUtil::PI : 0;
  Actor::initByTemplateId(row);
}

void Role::initPro() {
  Actor::initPro();
  m_tPro.resetPro(PRO_MAX_HP, m_kit.hp);
  m_tPro.resetPro(PRO_HP, m_kit.hp);
  m_tPro.resetPro(PRO_ATT, m_kit.attack);
  m_tPro.resetPro(PRO_DEF, m_kit.defense);
  m_tPro.resetPro(PRO_CRI, m_kit.crit);
  m_tPro.resetPro(PRO_ACC, m_kit.accurate);
  if (!world().isTown()) initExtendProprety();
}

/// What his effect pool and his passive skills add.
void Role::initExtendProprety() {
  static constexpr std::pair<Property, EffectType> effectTypes[] = {{PRO_HURT_HDR, EP_REDUCE_HURT},
                                                                    {PRO_FIRE_HIR, EP_ADD_FIRE_HURT},
                                                                    {PRO_ICE_HIR, EP_ADD_ICE_HURT},
                                                                    {PRO_THUNDER_HIR, EP_ADD_THUNDER_HURT},
                                                                    {PRO_FIRE_HDR, EP_REDUCE_FIRE_HURT},
                                                                    {PRO_ICE_HDR, EP_REDUCE_ICE_HURT},
                                                                    {PRO_THUNDER_HDR, EP_REDUCE_THUNDER_HURT},
                                                                    {PRO_CRIT_HURT_DIR, EP_ADD_CRIT_HURT}};
  // This sets the rates outright, while the passive skills below add to what they find. The pool
  // must therefore come first, or it would wipe out what reduceHurt adds to PRO_HURT_HDR.
  for (auto [property, type] : effectTypes) m_tPro.resetPro(property, getEffPoolProperty(type));

  using namespace AllSkill;
  for (auto [id, level] : m_kit.passiveSkills) {
    const auto skill = SkillProcess::getSkillInfo(id, level);
    // A skill without data for this id and level adds nothing, and the others still count.
    if (!skill) continue;
    auto add = [&](Property which, double amount) {
      // The tables give rates in ten-thousandths: a Para2 of 500 adds 0.05, so a rate of 0.1 from
      // the pool becomes 0.15.
      m_tPro.resetPro(which, getPro(which) + amount * 0.0001);
    };
    if (id == reduceHurt) add(PRO_HURT_HDR, skill->Para2);
    if (id == reduceBeCrit) add(PRO_BECRIT_RATE, skill->Para2);
    if (id == headshot) {
      add(PRO_BAOTOU_RATE, skill->Para3);
      // Unlike the rates, this is kept just as the table gives it, and it replaces the former
      // value.
      m_nBaoTouAddHurt = skill->Para2;
    }
    if (!isPlayer()) continue;  // the masteries guard nobody else
    if (id == fireUp) add(PRO_FIRE_HDR, skill->Para2);
    if (id == iceUp) add(PRO_ICE_HDR, skill->Para2);
    if (id == thunderUp) add(PRO_THUNDER_HDR, skill->Para2);
  }
}

void Role::initAni() {
  m_armature = m_look.init(*m_element, m_kit.look);
  m_armature->setAnimationFinishScpCallback(callback<&Role::handleActionOver>(this));
}

void Role::initAfterAddToMap() {
  Actor::initAfterAddToMap();
  initShowInf();
  if (!world().isTown()) {
    Sides::addRing(*m_element, m_nCamp);
    // Must come before initAsPlayer, which hands m_tWeapon to the gun manager.
    initWeapon();
  }
  if (isPlayer()) initAsPlayer();
}

void Role::initAsPlayer() {
  if (world().isTown() || world().mode() == BT_MODE_ARENA) m_look.initLightRingAni();
  if (world().isTown()) return;
  m_tChangeGunManager.init(m_tWeapon, m_kit.carriedGuns.get());
  world().hud.initRoleInformation(m_kit.isMan ? "pve/icon_boy001.png" : "pve/icon_girl001.png",
                                  getPro(PRO_MAX_HP));
  world().hud.chageCompassButton();
  _hpChangeUpdate();
}

void Role::onCreated() {
  checkUpdateChangeSpeedEffect(m_kit.effects);
  m_bAlwaysActive = true;
  if (isPlayer()) resetPetPet();  // first, so that his skills count with the attack that pets add
  if (!world().isTown())
    m_tRoleSkillManager.init();
  else if (GlobalFunc::chkQuickGm())
    setSpeedScale(GlobalFunc::quickGmSpeed);
}

bool Role::updateLogic(double clock) {
  const Profiled cost(BattleProfile::roleUpt);
  if (m_nState == ST_DEAD) return false;
  m_tRoleSkillManager.update(clock);
  Actor::updateLogic(clock);
  // Asked a second time because the skills or the base frame may have ended his life since the
  // first test; the dead must not aim or shoot.
  if (m_nState == ST_DEAD) return false;
  if (!canUpdate() || world().isTown()) return true;
  world().hud.setSkillImgVisible(!m_bIsSilent);
  // While this holds, the frame ends here: he picks no target, and neither his gun nor the
  // automatic battle is updated.
  if (checkLaserAndBlackHole(world().pvpRole)) return true;
  doCheckSlowDownActor();
  // Comes before autoBattle, which decides by m_tTarget whether to shoot, close in or walk on.
  _findNearestEnemy();
  gunInHand()->update(clock);
  m_tChangeGunManager.update(clock);
  autoBattle();
  updateShotWait();
  saveMaxProperty();
  updateBlindPos();
  return true;
}

void Role::saveMaxProperty() {
  // The peaks are samples taken every 5 seconds, so a boost that comes and goes between two of
  // them isn't recorded. The stamp starts at -1000, which lets the first frame take a sample at
  // once.
  if (m_nTimeStamp - m_saveMaxProStamp < 5) return;
  m_saveMaxProStamp = m_nTimeStamp;
  auto& peaks = world().statistics.m_tHighestProList;
  for (Property which : {PRO_ATT, PRO_DEF, PRO_HP, PRO_CRI, PRO_ACC})
    peaks[which] = std::max(peaks[which], getPro(which));
}

// ---- what the player changes while he stands there

void Role::resetLookAni() {
  // Only the look is read anew; properties, guns and skills in m_kit stay as they were.
  PlayerLook look = RoleKit::ofPlayer().look;
  if (!world().isTown()) look.dressedList = m_kit.look.dressedList;  // with the gun that he has changed to
  m_kit.look = std::move(look);
  m_look.resetAllAni(m_kit.look);
  playAction();
}

void Role::initShowInf() {
  const bool isArena = world().mode() == BT_MODE_ARENA;
  if (isArena)
    return m_namePlate.showName(*m_element, m_kit.name, m_row->Height + 60,
                                isPlayer() ? Color{0, 255, 0} : Color{});
  if (!world().isTown()) return;
  m_kit = RoleKit::ofPlayer();
  m_namePlate.showInTown(*m_element, m_row->Height, m_kit.name, m_kit.titleIcon, m_kit.badgeIcon);
}

void Role::resetPetPet() { m_tPetManager.init(PetProcess::getPetList()); }

void Role::checkUpdateChangeSpeedEffect(const Value& effects) {
  setSpeedScale(EffPoolManager::speedScaleOf(effects.tableOrNull()));
}

void Role::setShowAutoRoute(bool show) {
  if (!show) return Effects::remove(m_labelAutoRoute);
  // The label is built once. Further calls with true only place it again, which matters when his
  // title has come or gone.
  if (!m_labelAutoRoute) {
    m_labelAutoRoute = Effects::addArmature(*m_element, "ani_effect_ef031", {}, 50);
    m_labelAutoRoute->setName("actsByHimself");
    m_labelAutoRoute->setAnchorPointScpTo(0.5, 0);
    m_labelAutoRoute->play(world().isTown() ? 0 : 1);
  }
  // A title needs more room: with a Height of 120 the label stands at 220 with one and at 155
  // without.
  const double aboveHisName = m_row->Height + (m_namePlate.hasTitle() ? 100 : 35);
  constexpr double belowHisFeet = -58;  // in a battle, words and numbers rise over his head
  m_labelAutoRoute->setPosition(0, world().isTown() ? aboveHisName : belowHisFeet);
}
