// How a monster strikes and shoots, how it takes a hit, and how strong it is.
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Monsters/MonsterGroup.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/SpriteManage.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "core/random.h"

namespace {
constexpr int ELITE_HURT_STATE_RATE = 20;
constexpr double ESCAPE_HP = 0.5;
constexpr double HIT_BACK_SPEED = 500, HIT_BACK_TIME = 0.5;

struct HurtSound {
  double stamp = 0;
};
}  // namespace

// ---- its attacks, which the key frames of its animations deliver

void CommonEnemy::attackkeyFrameCallBack(const Value&, const Value& event) {
  if (event.isText() && !isDying()) onKeyFrame(event.text());
}

// A near-attack frame strikes at once; a frame for which a muzzle bone is found fires the barrage
// of that name at the target's middle, half its height above its position. Other events do
// nothing, nor does a shot without a target.
void CommonEnemy::onKeyFrame(std::string_view event) {
  if (event == "common_enemy_near_attack") return _attckTarget();
  const std::string_view muzzle = _getSightByEventName(event);
  if (muzzle.empty() || !m_tTarget) return;
  const Point from = getShotPoint(muzzle),
              chest = m_tTarget->m_position + Point{0, m_tTarget->m_colSize.h / 2};
  m_tBarrageManager.shot(from, BattleUtil::GetAngleBetweenPoint(from, chest), event);
}

// Turns the end of the event into a bone: "3_common_enemy_far_attack" alone gives "sight", and
// with "_10" after it "sight10". A suffix other than _1 to _10 gives an empty name, which
// onKeyFrame takes as no shot. The result views constant text, not the event, so it may outlive
// it.
std::string_view CommonEnemy::_getSightByEventName(std::string_view event) const {
  constexpr std::string_view shot = "3_common_enemy_far_attack", sight = "sight";
  static constexpr std::string_view numbered[] = {"sight1", "sight2", "sight3", "sight4", "sight5",
                                                  "sight6", "sight7", "sight8", "sight9", "sight10"};
  if (!event.starts_with(shot)) return {};
  event.remove_prefix(shot.size());
  if (event.empty()) return sight;
  for (std::string_view bone : numbered)
    if (event.front() == '_' && event.substr(1) == bone.substr(sight.size())) return bone;
  return {};
}

std::optional<Rect> CommonEnemy::boneOnMap(std::string_view bone) const {
  const auto box = m_armature ? m_armature->GetBoneRect(bone) : std::nullopt;
  if (!box) return {};
  const Transform toMap = m_element->toParent().after(m_armature->toParent());
  // A mirrored armature swaps the corners, so the smaller coordinates and absolute differences are
  // taken; otherwise the width could be negative.
  const Point a = toMap.apply(box->low), b = toMap.apply(box->high);
  return Rect{std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

// Falls back to the monster's own position when the bone is missing, so a shot still leaves from
// somewhere.
Point CommonEnemy::getShotPoint(std::string_view bone) const {
  const auto box = boneOnMap(bone);
  return box ? Point{box->x + box->w / 2, box->y + box->h / 2} : m_position;
}

void CommonEnemy::_attckTarget() {
  static constexpr std::string_view blows[] = {"att_box1_1", "att_box1_2", "att_box1_3"};
  Actor* target = m_tTarget.get();
  // m_nActionFaceIndex must be 0 to 2 here, for nothing checks it against the three boxes.
  const auto blow = boneOnMap(blows[m_nActionFaceIndex]);
  if (target && blow && BattleUtil::CheckRectCollision(*blow, target->colRect())) hit(*target);
}

// ---- being hit

bool CommonEnemy::ifSetHurtState() {
  // An elite passes with a draw of 75 to 100, which is 26 in 100; the others with 50 to 100, which
  // is 51 in 100.
  return !isOnItsWay() && Random::whole(1, 100) >= (m_bIsElite ? 75 : 50);
}

bool CommonEnemy::hasHurtState() const {
  // A laser or a common monster settles this without a draw; only an elite hit by something else
  // depends on the 20 in 100.
  return m_bAttackByLaser || !m_bIsElite || Random::whole(1, 100) <= ELITE_HURT_STATE_RATE;
}

void CommonEnemy::beHitBack(const AttInf& hit) {
  if (!immuneControl() && !m_bIsStun && !isOnItsWay()) Actor::beHitBack(hit);
}

void CommonEnemy::beAttackDo() {
  doConditionSkill(SKILL_EVENT_HURT);
  if (isDying() || m_bIsStun) return;
  // With a full life of 400, a timid monster flees at 200 or less. This comes before the turn to
  // the target, so that one that has just begun to flee doesn't face it.
  if (m_nAIType == AI_TYPE_TIMID && !m_bEscapse && getPro(PRO_HP) <= getPro(PRO_MAX_HP) * ESCAPE_HP)
    setBehavior(BEHAVIOR_ESCAPE);
  if (m_nBehavior != BEHAVIOR_ESCAPE) faceTarget();
}

void CommonEnemy::_doHatredlinkage() {
  if (!m_tTarget) return;
  group_->target = m_tTarget;
  // Its own count moves along with the group's, so the alarm it raises counts as heard by itself
  // and is new only to the others.
  alarmsHeard_ = ++group_->alarms;
}

void CommonEnemy::_playBeattackMusic() {
  if (since(m_nTimeStampHurt) <= 0.6) return;
  // Stamped before the shared limit is tested: a monster kept silent because another sounded
  // within 0.3 seconds still waits out its own 0.6.
  m_nTimeStampHurt = m_nTimeStamp;
  double& lastOfAll = world().part<HurtSound>().stamp;
  if (since(lastOfAll) <= 0.3) return;
  lastOfAll = m_nTimeStamp;
  world().playSound(GlobalDefine::tAudioDefine::FIGHT_BEHIT_MONSTER);
}

void CommonEnemy::callFriHitBack(double angle, Point) {
  // One that is still appearing would stay unseen.
  if (!isHitBack() || isDying() || m_nState == ST_APPEAR) return;
  m_nHitBackTempTime = m_nTimeStamp;
  setState(ENEMY_HITBACK);
  // Speed and angle follow the change of state, since a state can bring a speed of its own. At 500
  // for half a second the push covers about 250 units.
  setCurSpeed(HIT_BACK_SPEED);
  setMoveAngle(angle);
}

// Doubles as the end of the push: the first call after half a second puts the monster back to
// standing and returns false. It has to be called regularly while the push lasts.
bool CommonEnemy::isCallFriHitBack(double clock) {
  if (m_nState != ENEMY_HITBACK) return false;
  if (clock - m_nHitBackTempTime <= HIT_BACK_TIME) return true;
  setState(ST_STAND);
  return false;
}

void CommonEnemy::createPowerShield(const PowerShieldInf& shield) {
  // A shield that is already there stays, and the new one is ignored.
  if (!m_tPowerShield) m_tPowerShield.emplace(*this, shield);
}

bool CommonEnemy::isShielded(const AttInf& hit) {
  // The order matters: a hit that the actor's own shield stops never reaches the power shield and
  // takes nothing from it.
  return Actor::isShielded(hit) || (m_tPowerShield && m_tPowerShield->beAttack(hit));
}

void CommonEnemy::_hpChangeUpdate() {
  if (m_bIsElite)
    world().hud.updateBossHp(*this);
  else
    showHpBar();
}

void CommonEnemy::powerShieldHpChangeUpdate(double full, double left, AttributeType type) {
  if (m_bIsElite) world().hud.updateBossShield(*this, full, left, type);
}

// ---- its strength

void CommonEnemy::tdProperty(int level, int block) {
  // Without a row for this block and level the monster keeps the strength it has.
  if (const NpcProperty* row = BattleUtil::npcProperty(block, level)) m_tPro.initialize(*row);
}

void CommonEnemy::resetAppointParam(const AppointParam& para) {
  // Each -1 leaves its part untouched. A new block is read at the present level, so the level must
  // be set before.
  if (para.propertyBlock != -1) tdProperty(m_nNpcLevel, para.propertyBlock);
  if (para.barrage != -1 && m_bIsElite) m_tBarrageManager.init(*this, para.barrage);
  if (para.bulletBuff != -1) m_tBarrageManager.m_bHaveBuff = true;
}

void CommonEnemy::battleBioResetMonsterPro(const AppointParam& para) {
  const Table& battle = world().battleData();
  m_nNpcLevel = std::clamp(battle["nMonsterLevel"].integerOr(1), 1, GOLBLE_CONSTANT::NPC_MAX_LEVEL);
  // The level is clamped first because it selects the row. A block given by the spawn point goes
  // before the template's.
  tdProperty(m_nNpcLevel, para.propertyBlock != -1 ? para.propertyBlock : m_row->NpcAttribute);
  m_nAttributeType = AttributeType(battle["nResistance"].integerOr(int(m_nAttributeType)));
}

void CommonEnemy::_initProInfoFromServer(const Table& battleData) {
  // The strength comes straight from the battle data instead of a table row, so the level read at
  // the end doesn't change it.
  NpcProperty row;
  ServerRows::take(battleData, "nAttack", row.attack);
  ServerRows::take(battleData, "nDefense", row.defense);
  ServerRows::take(battleData, "nHp", row.hp);
  ServerRows::take(battleData, "nCrit", row.crit);
  ServerRows::take(battleData, "nAccurate", row.accurate);
  m_tPro.initialize(row);
  ServerRows::take(battleData, "nBossLevel", m_nNpcLevel);
}

/// Adds these multiples of what it has.
void CommonEnemy::strengthen(double life, double attack) {
  // Full and present life grow by the same share, which keeps their ratio: with a life of 0.5, 100
  // of 200 becomes 150 of 300.
  changePro(PRO_MAX_HP, getPro(PRO_MAX_HP) * life);
  changePro(PRO_HP, getPro(PRO_HP) * life);
  changePro(PRO_ATT, getPro(PRO_ATT) * attack);
}

void CommonEnemy::_fightingSuppress() {
  const auto& percent = world().sprites.m_tEnemyPropertyAjust;
  // The settings are percentages to add: 20 for life gives 0.2, and 1000 life becomes 1200.
  strengthen(percent.nHp / 100, percent.nAtt / 100);
  changePro(PRO_CRI_RATE, getPro(PRO_CRI_RATE) * percent.nCriRate / 100);
}

void CommonEnemy::monsterAttackInhibit() {
  const World& scene = world();
  if ((scene.mode() != BT_MODE_NORMAL && scene.mode() != BT_MODE_ELITE) || !scene.role) return;
  const Table* steps = GlobalData.m_tSysSetUp->get("vnLevelPress").tableOrNull();
  if (!steps) return;
  // The share is 0 for a monster that isn't above the player's level, and then nothing is added.
  // Life and attack get the same share.
  const double share = levelSuppression(m_nNpcLevel, scene.role->m_nNpcLevel, steps->items());
  strengthen(share, share);
}
