#include "Battle/Monsters/CallEnemy.h"

#include "Battle/Abilities/SkillRes.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Monsters/MonsterGroup.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/Switches.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "core/random.h"
#include "platform/io/json.h"

SCP_METHODS(CallEnemy)
SPRITE_CLASS(CallEnemy)

namespace {
constexpr int UPDATES_PER_MONSTER = 5, PLACES_TRIED = 50, MOST_OF_A_KIND = 10000;
constexpr double VIEW_MARGIN = 150, PASSIVE_DELAY = 3;

struct SpawnPoints : std::vector<Weak<CallEnemy>> {};

bool has(const std::vector<int>& groups, int id) { return std::ranges::find(groups, id) != groups.end(); }
bool isNone(const std::vector<int>& groups) { return groups.size() == 1 && groups[0] == -1; }
Point centreOfActiveBox(const GameSprite& sprite) {
  const Rect box = sprite.m_tActiveBox;
  return sprite.m_position + Point{box.x + box.w / 2, box.y + box.h / 2};
}
}  // namespace

Point pointInActiveBox(const GameSprite& spawnPoint) {
  const Rect box = spawnPoint.m_tActiveBox;
  const auto upTo = [](double length) { return Random::whole(0, std::max(0, int(length))); };
  return spawnPoint.m_position + Point{box.x + upTo(box.w), box.y + upTo(box.h)};
}

// ---- its parameters

CallEnemy::Kind CallEnemy::Kind::read(const Table& params, char digit) {
  const auto key = [digit](std::string name) { return name + digit; };
  Kind kind;
  ServerRows::take(params, key("template"), kind.templateID);
  ServerRows::take(params, key("num"), kind.number);
  ServerRows::take(params, key("level"), kind.level);
  ServerRows::take(params, key("eliteNum"), kind.eliteNum);
  ServerRows::take(params, key("skillNum"), kind.skillNum);
  kind.number = std::clamp(kind.number, 0, MOST_OF_A_KIND);
  kind.eliteNum = std::clamp(kind.eliteNum, 0, MOST_OF_A_KIND);
  kind.skill = parseFeatureSkills(params[key("skill")]);
  for (const FeatureSkillEntry& skill : kind.skill) SkillRes::of(skill.id).preLoad();
  kind.para = AppointParam::parse(params[key("para")]);
  kind.tAttribute = PowerShieldInf::parse(params[key("attribute")]);
  return kind;
}

void CallEnemy::initExtendParams(const Table& params) {
  kinds_ = {Kind::read(params, '1'), Kind::read(params, '2'), Kind::read(params, '3')};
  ServerRows::take(params, "callType", callType);
  ServerRows::take(params, "groupID", groupID);
  condition = splitNumbers(params["condition"]);
  activation = splitNumbers(params["activation"]);
  m_nAllEnemyCount = 0;
  for (const Kind& kind : kinds_) {
    m_nAllEnemyCount += kind.number;
    const NpcTemplate* row = BattleUtil::npcTemplate(kind.templateID);
    if (row && kind.number > 0) Effects::loadMonsterArmature(row->NpcModel);
  }
}

void CallEnemy::onCreated() {
  world().part<SpawnPoints>().push_back(this);
  tellController();
}

void CallEnemy::resetCallEnemyData(const Table& params) {
  initExtendParams(params);
  tellController();
}

void CallEnemy::tellController() const {
  if (GameControllBattleBase* battle = world().battle)
    battle->spawns.add(groupID, {centreOfActiveBox(*this), m_position, isMainConjure(),
                                 isMainConjure() && isNone(condition)});
}

int CallEnemy::getBossCount() const { return kinds_[0].eliteNum + kinds_[1].eliteNum + kinds_[2].eliteNum; }

// ---- waiting for its turn

void CallEnemy::beActive() {
  GameSprite::beActive();
  m_bAlwaysActive = true;
}

bool CallEnemy::updateLogic(double clock) {
  if (!world().battle || isDying()) return false;
  m_nTimeStamp = clock;
  if (!m_nGoldID && m_nAllEnemyCount > 0 && groupID == world().battle->m_nGoldGroupID)
    m_nGoldID = Random::whole(1, m_nAllEnemyCount);
  if (++updates_ % 2 == 1) check();
  if (updates_ % UPDATES_PER_MONSTER == 0 && m_bConjureing && m_nAllEnemyCount > 0) createNextEnemy();
  return !isDying();
}

void CallEnemy::check() {
  GameControllBattleBase& battle = *world().battle;
  if (m_nAllEnemyCount <= 0) return setState(ST_DEAD);
  const Wait wait = waitsFor();
  if (wait == Wait::bossWarning) battle.showBossWarnning();
  if (wait != Wait::no) return;
  if (isMainConjure()) battle.spawns.begin(groupID);
  conjureOtherCallEnemy();
  m_bConjureing = !GOLBLE_SWITCH::DEBUG_HIDE_ENEMY;
}

CallEnemy::Wait CallEnemy::waitsFor() const {
  const GameControllBattleBase& battle = *world().battle;
  if (battle.m_bUnConjure) return Wait::held;
  if (!isMainConjure()) {
    if (!m_nPassiveConjureStamp) return Wait::unwoken;
    return isInView() || m_nTimeStamp - *m_nPassiveConjureStamp >= PASSIVE_DELAY ? Wait::no : Wait::outOfView;
  }
  if (!isInView()) return Wait::outOfView;
  if (isNone(condition)) return Wait::no;
  for (int group : condition) {
    if (!battle.spawns.hasFinished(group)) return Wait::earlierGroups;
    if (MonsterGroup::of(group).alive > 0) return Wait::theirMonsters;
  }
  const bool warns = battle.spawns.isLastMain(groupID) && getBossCount() > 0 && battle.m_bIsShowBossWarnning;
  return warns ? Wait::bossWarning : Wait::no;
}

bool CallEnemy::isInView() const {
  return world().camera.checkActiveBoxInCamera(m_tActiveBox, m_position, {-VIEW_MARGIN, -VIEW_MARGIN});
}

void CallEnemy::conjureOtherCallEnemy() const {
  if (activation.empty() || activation[0] == -1) return;
  for (const Weak<CallEnemy>& other : world().part<SpawnPoints>()) {
    if (!other || other->isMainConjure() || !has(activation, other->groupID)) continue;
    other->m_nPassiveConjureStamp = m_nTimeStamp;
    other->m_bAlwaysActive = true;
  }
}

void CallEnemy::dead() {
  if (GameControllBattleBase* battle = world().battle) battle->spawns.finish(groupID);
  GameSprite::dead();
}

// ---- bringing its monsters

bool CallEnemy::Kind::drawElite() {
  const bool elite = Random::whole(1, number - made++) <= eliteNum - elitesMade;
  elitesMade += elite;
  return elite;
}

void CallEnemy::createNextEnemy() {
  Kind& kind = *std::ranges::find_if(kinds_, [](const Kind& kind) { return kind.made < kind.number; });
  const bool elite = kind.drawElite();
  --m_nAllEnemyCount;
  auto* monster =
      world().sprites.create<CommonEnemy>(kind.templateID, {.at = freePlace(), .level = kind.level});
  if (!monster) return world().battle->writeEnemyOff();
  ++m_nConjureCount;
  monster->setEnemyGroupID(groupID);
  monster->m_bAlwaysActive = true;
  equip(*monster, kind, elite);
  monster->setFaceToRole();
}

void CallEnemy::equip(CommonEnemy& monster, Kind& kind, bool elite) const {
  if (elite) {
    monster.initEliteFeture();
    if (kind.tAttribute) monster.createPowerShield(*kind.tAttribute);
    monster.initFeatureSkill(kind.skill, kind.skillNum);
  }
  if (isGoldMonsterDue()) monster.initGoldFeture();
  if (kind.para) monster.resetAppointParam(*kind.para);
  if (kind.para && world().mode() == BT_MODE_BIO) monster.battleBioResetMonsterPro(*kind.para);
  monster._fightingSuppress();
}

bool CallEnemy::isGoldMonsterDue() const {
  if (m_nGoldID != m_nConjureCount || world().mode() == BT_MODE_BIO || world().mode() == BT_MODE_ELITE)
    return false;
  return world().battleData()["nPointsId"].numberOr(0) >=
         GlobalData.m_tSysSetUp->get("nBeginAppearGoldMonster").numberOr(0);
}

Point CallEnemy::freePlace() const {
  const GameMap& map = world().map;
  for (int tries = 0; tries < PLACES_TRIED; ++tries)
    if (const Point place = pointInActiveBox(*this); map.IsInMap(place) && !map.IsBarrier(place))
      return place;
  return centreOfActiveBox(*this);
}

// ---- for testers

std::string CallEnemy::describe() const {
  constexpr const char* reasons[] = {"nothing", "release", "waking", "view", "groups", "monsters", "warning"};
  const Wait wait = m_bConjureing ? Wait::no : waitsFor();
  std::string text = "CallEnemyID=" + std::to_string(groupID) + " calllType=" + std::to_string(callType) +
                     " active=" + Value(m_bIsActive).toText() +
                     " waitsFor=" + reasons[static_cast<int>(wait)] +
                     " made=" + std::to_string(m_nConjureCount) +
                     " m_bConjureFinish=" + Value(m_nAllEnemyCount <= 0).toText();
  if (wait == Wait::earlierGroups) text.append(" m_tFailedCondition=").append(toJson(listOf(condition)));
  return text;
}

std::string CallEnemy::describeAll() {
  std::string text;
  for (const Weak<CallEnemy>& point : world().part<SpawnPoints>())
    if (point && !point->isDying()) text.append(point->describe()).append(";  ");
  const std::set<int>& finished = world().battle->spawns.finished();
  return text + "m_tDeadCallEnemy=" + toJson(listOf(std::vector(finished.begin(), finished.end()))) + ";  ";
}
