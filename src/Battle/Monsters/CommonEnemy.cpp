/*
 * Takes a monster from its template row to its remains. The template gives it temper, group and
 * barrage, and onCreated settles its position and starts its appearance; after that its creator
 * may add elite, golden or ability traits. Entering ST_DIE calls startDying, which goes on to
 * ST_DEAD at once or, for the monster whose death wins the battle, after it has toppled over. The
 * count of the living in the shared MonsterGroup is kept by setEnemyGroupID and dead, so both must
 * stay in balance.
 */
#include "Battle/Monsters/CommonEnemy.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Effects/Keys.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/MonsterGroup.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Tutorial/BattleTeachManager.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/BattleMode.h"
#include "core/random.h"
#include "platform/ui/director.h"

using namespace Effects;

SCP_METHODS(CommonEnemy)
SPRITE_CLASS(CommonEnemy)

namespace {
constexpr double ELITE_SCALE = 1.5;

/// It rises, rocks, wobbles, fades and goes. One action instead of thirteen: a large battle shows a thousand.
class SkullFlight : public Tween {
 public:
  explicit SkullFlight(Point start) : start_(start) {
    setDuration(lifetime);
    setRemoveTarget(true);
  }

 private:
  static constexpr double lifetime = 1.586;

  void apply(HXUIElement& skull, double t) override {
    // The age is in seconds, and the key times below are too.
    const double age = t * lifetime;
    // The sine is still climbing at the end: 1.586 * PI / 4 is about 1.25, which gives a height of
    // about 152, so the skull never sinks back.
    skull.setPosition(start_ + Point{0, 160 * std::sin(age * BattleUtil::PI / 4)});
    // A swing takes 0.4 seconds and ends at the angle at which the next begins, so it repeats
    // without a jump.
    skull.setRotation(along({{0, -10}, {0.2, 10}, {0.4, -10}}, std::fmod(age, 0.4)));
    skull.setScales(along<Point>({{0, {1, 1}},
                                  {0.083, {1.69, 2.6}},
                                  {0.166, {1.04, 0.69}},
                                  {0.256, {1.5, 0.25}},
                                  {0.306, {0.7, 1.6}},
                                  {0.386, {1.12, 1.12}},
                                  {0.986, {1, 1}}},
                                 age));
    skull.setOpacity(along({{0, 255}, {0.986, 255}, {lifetime, 0}}, age));
  }

  Point start_;
};

void showSkull(Point place) {
  auto skull = HXUIElement::create();
  skull->setPosition(place);
  skull->setRotation(-10);
  world().map.getObjLayer().addChild(skull, GameMap::Z_ORDER_HIT_EFFECT);
  addImage(*skull, "effect/hurtEffect/uiani_death_head01.png")->setAnchorPointScpTo(0.46, 0.67);
  addImage(*skull, "effect/hurtEffect/uiani_death_head.png");
  skull->runUIAction(make<SkullFlight>(place));
}
}  // namespace

CommonEnemy::CommonEnemy() { m_bIsAddObjToGrid = true; }
CommonEnemy::~CommonEnemy() = default;

void CommonEnemy::initByTemplateId(const NpcTemplate& row) {
  m_bIsCloseCompbat = m_tAttInf.bIsJinZhanGongJi = row.IsCloseCompbat == 1;
  // One that shoots keeps the interval it had.
  if (m_bIsCloseCompbat && row.AttackTime) m_nAttackInterval = *row.AttackTime / 100;
  // Before its parameters are read: the circle that it makes for doesn't depend on its reach.
  setAIType(row.AiType);
  // A provisional group, so that group_ can be followed from the start. When the creator names
  // another, the count moves along.
  setEnemyGroupID(-1);
  Actor::initByTemplateId(row);
  m_tBarrageManager.init(*this, row.BulletGroupIndex);
  if (world().mode() == BT_MODE_NEW) strengthen(99, 10);
  _fightingSuppress();
  monsterAttackInhibit();
}

void CommonEnemy::initAni() {
  loadMonsterArmature(m_row->NpcModel);
  Actor::initAni();
  if (!m_armature) return;
  m_armature->setKeyFrameScpCallback(callback<&CommonEnemy::attackkeyFrameCallBack>(this));
  reportActionOver(*m_armature);
}

void CommonEnemy::initAfterAddToMap() {
  Actor::initAfterAddToMap();
  setBehavior(BEHAVIOR_WAIT);
}

void CommonEnemy::initExtendParams(const Table& params) {
  ServerRows::take(params, "viewDis", m_nViewDis);
  ServerRows::take(params, "attackDis", m_nAttackDis);
  ServerRows::take(params, "shotDis", m_nShotDis);
}

void CommonEnemy::onCreated() {
  // Beyond the edge no gun would reach it. Only a level may let one come from there.
  const Size map = world().map.getMapSize();
  if (m_bExEnemy) setPosition({std::clamp(m_position.x, 0.0, map.w), std::clamp(m_position.y, 0.0, map.h)});
  // Judged after the clamp. One that a level has put outside isn't held to the map, since it still
  // has to walk in.
  m_tMoveCtrl.m_bKeepInMap = Rect{0, 0, map.w, map.h}.contains(m_position);
  // As long as m_armatureAppear is there, canUpdate says no and the monster decides nothing.
  if (m_armatureAppear) setState(ST_APPEAR);
}

void CommonEnemy::setEnemyGroupID(int id) {
  // The old group loses it before the new one gains it, so naming the same group twice leaves the
  // count as it was.
  if (group_) --group_->alive;
  m_nEnemyGroupID = id;
  group_ = &MonsterGroup::of(id);
  ++group_->alive;
  // Earlier alarms of the group count as heard: only one raised after it has joined gives it a
  // target.
  alarmsHeard_ = group_->alarms;
}

// ---- elites and the golden one

void CommonEnemy::initEliteFeture() {
  m_bIsElite = true;
  m_element->setScale(ELITE_SCALE);
  // This multiplies what is there, so it must run once, and after the parameters are read: a reach
  // of 100 becomes 150, and a second call would make it 225.
  m_nAttackDis *= ELITE_SCALE;
  m_nViewDis *= 2;
  showEliteLightRing();
  // Set up again, because m_bIsElite was not yet set the first time.
  m_tBarrageManager.init(*this, m_row->BulletGroupIndex);
}

void CommonEnemy::showEliteLightRing(double plainWidth) {
  // An elite that also becomes golden may ask twice; it keeps its first ring.
  if (m_armatureLightRing) return;
  m_armatureLightRing = addArmature(*m_element, "ani_effect_uief009_2", {}, -1);
  // A body 120 wide gets a ring of scale 1.5 at the usual plain width of 80; one 60 wide keeps
  // scale 1.
  m_armatureLightRing->setScale(std::max(1.0, m_colSize.w / plainWidth));
  m_armatureLightRing->play(0, 0.6);
}

void CommonEnemy::initGoldFeture() {
  m_bIsGold = true;
  if (BattleTeachManager::isGoldMonsterGuide()) {
    showEliteLightRing();
    BattleTeachManager::createTeachOver(BattleTeachManager::TEACH_GOLD_MONSTER, *this);
  }
  addArmature(*m_element, "ani_effect_golden", {}, 1)->play(0);
  if (!m_armature) return;
  // Swings between two golden tones, one round a second.
  m_armature->runUIAction(forever(HXUIActionTintTo::create(0.2, Color{255, 165, 0}), delay(0.3),
                                  HXUIActionTintTo::create(0.2, Color{255, 215, 0}), delay(0.3)));
}

// ---- abilities

void CommonEnemy::initFeatureSkill(FeatureSkillList& pool, int most) {
  // An empty pool leaves the present abilities alone, whereas passing an empty list to
  // setFeatureSkills would clear them.
  if (!pool.empty()) setFeatureSkills(drawFeatureSkills(pool, most));
}

void CommonEnemy::setFeatureSkills(FeatureSkillList skills) {
  std::erase_if(skills,
                [](FeatureSkillEntry skill) { return !SkillProcess::getSkillInfo(skill.id, skill.level); });
  m_tSkillList = std::move(skills);
  // Gets the member, since the parameter has been moved from.
  m_tFeatureSkillManager.init(*this, m_tSkillList);
}

// ---- states

int CommonEnemy::getOffset(int state) const {
  // States not named here share the animations of standing.
  return state == ST_WALK ? 1 : state == ST_ATTACK ? 2 : state == ST_HURT ? 3 : 0;
}

SpriteAction CommonEnemy::getActionId(int state, double faceAngle) {
  // The models look to the left.
  double degrees = BattleUtil::toDegrees(faceAngle);
  const bool mirrored = degrees < 90 || degrees > 270;
  // Folds the right half onto the left, so that the angle lies between 90 and 270. Facing 30
  // becomes 150, the side view, mirrored; facing 300 becomes 240, the front view, which for
  // walking is action 2 + 3 * 1 = 5.
  if (mirrored) degrees = (degrees < 90 ? 180 : 540) - degrees;
  m_nActionFaceIndex = degrees < 150 ? 0 : degrees < 210 ? 1 : 2;
  return {m_nActionFaceIndex + 3 * getOffset(state), mirrored ? -1.0 : 1.0};
}

void CommonEnemy::setState(int state) {
  // Once it is dying only ST_DEAD gets through, so neither a behaviour nor a late hit can bring it
  // back to its feet.
  if (state == m_nState || (isDying() && state != ST_DEAD)) return;
  // Forgets the obstacle of the last walk, which the behaviours would otherwise take for one in
  // the way of the next.
  if (state == ST_STAND) m_tMoveCtrl.m_block = {};
  Actor::setState(state);
  // Comes after the actor's change of state, because startDying may itself go on to ST_DEAD.
  if (state == ST_DIE) startDying();
}

// ---- death

void CommonEnemy::startDying() {
  GameControllBattleBase* battle = world().battle;
  if (m_bBeKill) {
    if (battle) battle->addKillCount();
    ++world().statistics.m_nKillMonsterNum;
  }
  // Before the question whether it is the last, so that the answer takes in what these abilities
  // have done.
  doConditionSkill(SKILL_EVENT_DIE);
  const bool wins = battle && !battle->m_bBattleEnd && battle->isLastMonster(*this);
  // Without a model there is nothing to topple, and it dies like the others.
  if (wins && m_armature) return dieAsLastMonster();
  showDeadExplodeBySkill(false);
  setState(ST_DEAD);
}

void CommonEnemy::dieAsLastMonster() {
  // Also serves as a mark: while it is set, handleActionOver does nothing, and dead knows that
  // this was the last monster.
  m_pLastEnemyDead = playOnce(world().map.getObjLayer(), "ani_effect_ef038", m_position, 1000);
  m_pLastEnemyDead->setScale(3);
  Director::setRunSpeed(2);
  m_armature->runUIAction(HXUIActionRotateBy::create(0.4, m_armature->getScaleX() < 0 ? -90 : 90));
  // As long as the turn above, so the remains appear when it lies on the ground.
  after(0.4, [this] { callBackDead(); });
  world().battle->battleEnd(BT_END_BATTLE_WIN);
  world().battle->m_bLastMonsterDieAni = true;
}

void CommonEnemy::callBackDead() {
  showDeadExplodeBySkill(true);
  setState(ST_DEAD);
}

void CommonEnemy::dead() {
  // The group is given up on the first call, so a second one does nothing and the count falls only
  // once.
  if (!group_) return;
  --std::exchange(group_, nullptr)->alive;
  if (m_bIsElite) world().hud.removeBossHpBar(*this);
  // Asked before the effect is removed, since the reference tells whether the battle is waiting
  // for this animation.
  if (m_pLastEnemyDead) world().battle->m_bLastMonsterDieAni = false;
  Effects::remove(m_pLastEnemyDead);
  Actor::dead();
}

void CommonEnemy::showDeadExplodeBySkill(bool fallen) {
  const GameMap& map = world().map;
  const bool machine = m_row->NpcType == NPC_TYPE_MACHINE;
  if (m_row->NpcType == NPC_TYPE_HUMAN) showDeadExplode();
  if (m_nDeadEffectType == AttributeType::NONE && !machine) {
    if (GlobalFunc::chkNeedIndulge()) return;  // minors see no blood
    removeAfter(
        *addLayout(map.getObjLayer(), "CellBattleDeadBleed_ani", m_position, GameMap::Z_ORDER_DEAD_EFFECT),
        0.5);
    removeAfter(*addLayout(map.getObjLayer(), "CellBattleDeadBleed_par", m_position,
                           GameMap::Z_ORDER_DEAD_EFFECT_PAR),
                0.5);
    return;
  }
  enum { shatters, burns, crackles };
  // A machine never shatters: killed by ice, or by no element at all, it burns.
  const int burst = m_nDeadEffectType == AttributeType::THUNDER           ? crackles
                    : m_nDeadEffectType == AttributeType::ICE && !machine ? shatters
                                                                          : burns;
  // The toppled body lies to one side: with a scale of -1 the burst moves 80 to the left, and 60
  // down. Only here is the model needed, and a monster that has fallen has one.
  const Point place = fallen ? m_position + Point{80 * m_armature->getScaleX(), -60} : m_position;
  // The lower on the map, the further in front: on a map 1000 high, y = 300 gives order 700 and y
  // = 800 gives 200.
  playOnce(map.getObjLayer(), "ani_effect_ef016", place, int(map.getMapSize().h - m_position.y), burst);
}

void CommonEnemy::showDeadExplode() {
  if (GlobalFunc::chkNeedIndulge()) return;
  auto stain = addImage(world().map.getObjLayer(), "effect/hurtEffect/ani_effect_ef004_001.png", m_position,
                        GameMap::Z_ORDER_DEAD_BLOOD);
  stain->setScale(Random::whole(90, 110) / 100.0);
  stain->setRotation(Random::whole(0, 359));
  auto fade = fadeTo(5, 0);  // without a sequence: a large battle steps thousands of them
  fade->setRemoveTarget(true);
  stain->runUIAction(fade);
  // Without a model the skull starts at the feet.
  const double height = m_armature ? m_armature->getContentSize().h : 0;
  if (m_bLeavesSkull) showSkull(m_position + Point{double(Random::whole(-7, 7)), height / 2});
}
