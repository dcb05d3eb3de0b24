/*
 * Draws a random battle from the game's tables and plays it to one of several ends. beginSeed()
 * has to come first, as the choices after it hang on the seed; adding, dropping or reordering a
 * draw gives an old seed another battle. Melee::draw() then logs in a player and returns a level,
 * from which the constructor builds the world. fight() lets the player act while buffs and deaths
 * strike at random, and end() forces the finish. Both advance through step(), which counts the
 * seconds played in passed_. The ids drawn from are read once and kept by cast().
 */
#include "tests/soak/random_battle.h"

#include <unistd.h>

#include <csignal>
#include <cstring>

#include "Battle/BattleDesign.h"
#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "server/DataFiles.h"
#include "server/GameTables.h"
#include "tests/support/hostile.h"
#include "tests/support/pets.h"
#include "tests/support/player.h"

#ifdef __SANITIZE_ADDRESS__
// Declared by hand; the sanitizer's runtime supplies it and calls what it is given just before it
// ends the program.
extern "C" void __sanitizer_set_death_callback(void (*)());
#endif

namespace {
using Hostile::once, Hostile::oneOf;
using Random::whole;

// The map is 30 * 40 = 1200 wide and 22 * 40 = 880 high.
constexpr int columns = 30, rows = 22, cell = 40;
constexpr int spawnPoint = 100;  // the templates before it are soldiers and townspeople

// The list must not be empty, and must outlive the result, which refers into it.
template <class T>
const T& anyOf(const std::vector<T>& some) {
  return some[whole(0, std::ssize(some) - 1)];
}

/// What the tables have.
struct Cast {
  // Ids, where props and pets below keep whole tables. They are shared by all battles of the run,
  // so whoever wants to alter a prop or pet copies it first.
  std::vector<int> monsters, guns, bullets, buffs, abilities, bossSkills, active, passive;
  std::vector<Ref<Table>> props, pets;

  Cast() {
    using namespace GlobalDefine::tSystemSourceType;
    constexpr int firstMonster = 1001;
    auto each = [](int type) { return Tables::rows(type)->items(); };
    for (const Value& row : each(SYS_SOURCE_NPCTEMPLATE))
      if (const int id = row["NpcTemplateId"].integer(); id >= firstMonster && row["NpcCamp"] == CAMP_MONSTER)
        monsters.push_back(id);
    for (const Value& row : each(SYS_SOURCE_GUNFEATURE)) guns.push_back(row["id"].integer());
    for (const Value& row : each(SYS_SOURCE_BULLET)) bullets.push_back(row["id"].integer());
    for (const Value& row : each(SYS_SOURCE_BUFFERLIST)) buffs.push_back(row["id"].integer());
    // A skill goes by the id of its level 1. The four tests are independent, so one row may land
    // in several lists.
    for (const Value& row : each(SYS_SOURCE_SKILLDATA)) {
      const int id = row["skillLevelList"][1]["skillId"].integer();
      if (row["skillType"] == roleActiveSkill) active.push_back(id);
      if (row["skillType"] == rolePassiveSkill) passive.push_back(id);
      if (row["scptableName"].text().starts_with("FeatureSkill")) abilities.push_back(id);
      if (row["scptableName"] == "Bosskill") bossSkills.push_back(id);
    }
    // The file stays in a variable of the loop because the range refers into it. A sign without a
    // template counts as 0 and drops out.
    for (const auto signs = DataFiles::read("levels/signs.json");
         auto [sign, thing] : signs->get("signs").table())
      if (thing["template"].integerOr(0) > spawnPoint) props.push_back(&thing.table());
    for (const Value kinds = petKinds(); const Value& kind : kinds.table().items())
      pets.push_back(petInfo(kind["npcType"].integer()));
  }
};
// Built at the first call rather than at program start, so the tables are read only when a battle
// is drawn.
const Cast& cast() {
  static const Cast all;
  return all;
}

// ---- soldiers

std::string gunCode() {
  return R"([{"dressedType":7,"dressedPart":"gun","dressedAni":"ani_ui_gun001","gun_index":)" +
         std::to_string(anyOf(cast().guns)) + "}]";
}

// Indices count only the effects taken, so they run 1, 2, 3 without gaps whatever types were
// skipped. The list may be empty.
Ref<Table> anyEffects() {
  auto effects = list();
  for (int index = 0, type = EP_REDUCE_CD; type <= EP_CHANGE_SPEED; ++type)
    if (once(5))
      effects->append(
          table({{"m_nEffectIndex", ++index},
                 {"m_nEffectType", type},
                 {"m_nEffectValue", whole(1, 9) * 1000},
                 {"m_sEffectAddValue", std::to_string(type == EP_BEATTACK_INVICIBLE ? 20 : whole(1, 6))},
                 {"m_nValueType", 1}}));
  return effects;
}

// Five active skills in slots 1 to 5, then some passive ones, which all get slot 0.
Ref<Table> anySkills() {
  auto skills = list();
  auto learn = [&](int id, SkillType type, int slot) {
    skills->append(table({{"m_nSkillId", id},
                          {"m_nSkillType", type},
                          {"m_nSkillIndex", slot},
                          {"m_nCurrLevel", whole(1, 5)}}));
  };
  // A copy, from which each skill learned is struck out, so that no two slots hold the same one.
  // The tables must have at least five active skills.
  std::vector<int> left = cast().active;
  for (int slot = 1; slot <= 5; ++slot) {
    const int id = anyOf(left);
    std::erase(left, id);
    learn(id, roleActiveSkill, slot);
  }
  for (int id : cast().passive)
    if (once(3)) learn(id, rolePassiveSkill, 0);
  return skills;
}

Ref<Table> anyPets() {
  auto pets = list();
  for (int count = whole(0, 4); count > 0; --count) {
    auto pet = table();
    // Copied entry by entry into a new table: setting effects on the shared one would carry them
    // into later battles, and two pets of a kind would have the same.
    for (auto [name, value] : *anyOf(cast().pets)) pet->set(name, value);
    pet->set("m_tPetEffectPoolList", anyEffects());
    pet->set("m_nAngerReply", whole(0, 50));
    pets->append(pet);
  }
  return table({{"m_tPetList", pets}});
}

// The gun in slot 1 is also the one he wears, so it is drawn once and used in both places. With a
// count of 0 he carries none, but still wears it.
void logInAnybody() {
  const Value worn = gunCode();
  std::string carried;
  for (int slot = 1, count = whole(0, 3); slot <= count; ++slot)
    carried += std::to_string(slot) + "|30,10,0,0,0|" + (slot == 1 ? worn.toText() : gunCode()) + "|icon|9#";
  Record& player = logIn({{"nAttack", oneOf({5, 60, 400})},
                          {"nHp", oneOf({800, 20000, 1000000})},
                          {"nCrit", whole(0, 3000)},
                          {"sTakingGuns", carried}});
  player.set("PlayerDressed", PlayerProcess::formatDressed({&worn, 1}).dressed);
  player.setIn("PlayerInfoBattle", "PlayerAllSkillList", anySkills());
  player.set("PlayerEffectPool", table({{"m_tEffectPoolList", anyEffects()}}));
  player.set("PlayerPetBattle", anyPets());
}

// Turns records into parallel lists: entry i of each column belongs to record i, so columns that
// go together must come from the same records.
Ref<Table> column(const Ref<Table>& records, const char* name) {
  auto values = list();
  for (const Value& record : records->items()) values->append(record[name]);
  return values;
}

/// Of every mode at once, with an opponent and a friend.
Ref<Table> anyBattleData() {
  using namespace GlobalDefine;
  // Makes new tables at each call, so the two kinds of loot below share nothing.
  auto loot = [] {
    return list(
        {table({{"itemId", 1},
                {"itemType", ItemType::CURRENCY},
                {"itemSubType", ItemSubType::THREE},
                {"itemNum", whole(1, 900)}}),
         table({{"itemId", 2}, {"itemType", ItemType::STUFF}, {"itemIcon", "a.png"}, {"itemNum", 3}})});
  };
  // Drawn once, before the table: ids, levels and types below must describe the same skills, and
  // likewise the effects.
  const Ref<Table> skills = anySkills(), effects = anyEffects();
  return table({{"tLootItemData", loot()},
                {"TDLootItemData", list({loot()})},
                {"nMultiple", whole(1, 2)},
                {"nGainHonor", whole(0, 9)},
                {"nPointsId", 9001},
                {"sPropertyAjust", "15|-5|10"},
                {"gunInfo", table({{"sAnimationIndexCode", gunCode()}, {"nCurCount", whole(0, 40)}})},
                {"nMonsterLevel", whole(1, 9)},
                {"nResistance", whole(0, 3)},
                {"tInviteFrindData", table({{"name", "Carl"}, {"level", 9}, {"nAttack", 100}, {"nHp", 100}})},
                {"sCompetitorName", "Bea"},
                {"nAttack", oneOf({20, 300})},
                {"nHp", oneOf({500, 50000})},
                {"vsAnimationIndexCode", list({gunCode()})},
                {"vnSkillId", column(skills, "m_nSkillId")},
                {"vnSkillLevel", column(skills, "m_nCurrLevel")},
                {"vnSkillType", column(skills, "m_nSkillType")},
                {"vnEffectType", column(effects, "m_nEffectType")},
                {"vnEffectValue", column(effects, "m_nEffectValue")},
                {"vsEffectAddValue", column(effects, "m_sEffectAddValue")},
                {"vnValueType", column(effects, "m_nValueType")},
                {"m_tPlayerPetBattle", anyPets()}});
}

// ---- the level

std::vector<std::string> anyWalls() {
  std::vector<std::string> plan(rows, std::string(columns, ' '));
  for (int walls = whole(0, 12); walls > 0; --walls) {
    const char sign = once(3) ? '=' : '#';
    const bool across = once(2);
    int row = whole(0, rows - 1), col = whole(0, columns - 1);
    // A wall that reaches the edge of the map is cut off there. Where walls cross, the later one
    // replaces the sign.
    for (int length = whole(1, 10); length > 0 && row < rows && col < columns;
         --length, ++(across ? col : row))
      plan[row][col] = sign;
  }
  return plan;
}

// Tries again until it hits an empty cell. At most 12 walls of 10 cells cover 120 of 660, so one
// is soon found. Rows count from the top but heights from the bottom: row 0, column 0 gives (0.5,
// 21.5) * 40 = (20, 860), the middle of the cell.
Point freePlace(const std::vector<std::string>& plan) {
  const int row = whole(0, rows - 1), col = whole(0, columns - 1);
  return plan[row][col] != ' ' ? freePlace(plan) : Point{col + 0.5, rows - row - 0.5} * cell;
}

// Pairs of id and 1, closed by -1: the ids 12 and 34 give "12_1_34_1_-1". Boss skills added by the
// second loop go to the front.
std::string anyAbilities() {
  std::string abilities;
  for (int count = whole(1, 4); count > 0; --count)
    abilities += std::to_string(anyOf(once(4) ? cast().bossSkills : cast().abilities)) + "_1_";
  for (int id : cast().bossSkills)
    if (once(3)) abilities.insert(0, std::to_string(id) + "_1_");
  return abilities + "-1";
}

/// Its monsters come anywhere on the map.
void addSpawnPoint(WorldSetUp& level, int group) {
  // A condition names only the group just before, and the first group has none, so groups can't
  // wait for each other in a circle.
  auto params = table({{"groupID", group}, {"condition", group > 1 && once(3) ? group - 1 : -1}});
  for (const std::string kind : {"1", "2", "3"}) {
    // The comparison serves as the lower bound: 1 to 2 monsters of the first kind, 0 to 2 of the
    // others. No group is empty, and enemyNum must grow by the same count.
    const int count = whole(kind == "1", 2);
    level.enemyNum += count;
    params->set("template" + kind, anyOf(cast().monsters));
    params->set("num" + kind, count);
    params->set("level" + kind, whole(1, 20));
    params->set("eliteNum" + kind, whole(0, count));
    params->set("skill" + kind, anyAbilities());
    params->set("attribute" + kind, std::to_string(whole(-2, 3)) + "_40_30");
    params->set("para" + kind, "-1_-1_1");
  }
  Ref<Table> point = placed(spawnPoint, {}, params);
  // The box spans the whole map, so the point's own position, left at zero, doesn't matter to it.
  point->get("baseInf").table().set("acitveBox", list({0, 0, columns * cell, rows * cell}));
  level.objects.push_back(point);
}

void addProp(WorldSetUp& level) {
  const Table& kind = *anyOf(cast().props);
  // A new table, since a gun may be replaced in it and the prop in cast() has to stay as it was.
  auto params = table();
  if (const Table* own = kind["exparam"].tableOrNull())
    for (auto [name, value] : *own) params->set(name, value);
  if (params->has("gunId")) params->set("gunId", anyOf(cast().guns));
  Ref<Table> prop = placed(kind["template"].integer(), freePlace(level.plan), params);
  // What the sign says of itself overrides what placed() has filled in.
  if (const Table* base = kind["baseInf"].tableOrNull())
    for (auto [name, value] : *base) prop->get("baseInf").table().set(name, value);
  level.objects.push_back(prop);
}

// Asks the mode's design instead of listing modes, so draw() needs no change for a new duel.
bool isDuel(int mode) { return BattleDesign::of(mode).FindCamp == CAMP_PVP_PLAYER; }
double anyAngle() { return Random::fraction() * 2 * BattleUtil::PI; }

// Without a buff the second argument is all the health the victim has left, with one it is 1. Half
// the blows ignore immunity, so that both ways are tried.
void strike(Actor& attacker, Actor& victim, double attack, int buff = 0) {
  AttInf blow = attacker.getAttInf();
  blow.nAtt = attack;
  blow.nBuffType = buff;
  blow.bIgnoreImmune = once(2);
  victim.beAttack(blow, buff ? 1 : victim.m_nObjectHp);
}

// Written in advance by beginSeed(), because a signal handler may neither allocate nor format;
// write() is allowed there.
char seedLine[32];
void tellSeed() { [[maybe_unused]] auto written = ::write(2, seedLine, std::strlen(seedLine)); }
}  // namespace

int anyBullet() { return anyOf(cast().bullets); }

void beginSeed(int seed) {
  Random::seed(seed);
  std::snprintf(seedLine, sizeof seedLine, "\nin SEED=%d\n", seed);
#ifdef __SANITIZE_ADDRESS__
  // The sanitizer handles crashes itself and prints its report, so the seed is added through its
  // callback and its handler stays in place.
  __sanitizer_set_death_callback(tellSeed);
#else
  // Must not return: the faulting instruction would run again.
  std::signal(SIGSEGV, [](int) { tellSeed(), std::abort(); });
#endif
  // Sent by a timer of processor time. Unhandled, it would end the program without a word about
  // the seed.
  std::signal(SIGPROF, [](int) { tellSeed(), std::abort(); });
  Hostile::limitWork(100);
}

WorldSetUp Melee::draw() {
  constexpr int opponent = 3, dodgePoint = 203;
  logInAnybody();
  // The normal mode stands three times among nine, so a third of the battles have it. Initializers
  // in braces run from left to right, which keeps the draws in a fixed order.
  WorldSetUp level{.mode = oneOf({BT_MODE_NORMAL, BT_MODE_NORMAL, BT_MODE_NORMAL, BT_MODE_ELITE, BT_MODE_BIO,
                                  BT_MODE_TOWERDEFENSE, BT_MODE_CONSORTIA, BT_MODE_ARENA, BT_MODE_MINE_PVP}),
                   .plan = anyWalls(),
                   .battleData = anyBattleData(),
                   .shootsBack = true};
  // Only now, as it needs the finished walls.
  level.soldierAt = freePlace(level.plan);
  if (isDuel(level.mode)) {
    for (int id : {opponent, dodgePoint, dodgePoint})
      level.objects.push_back(placed(id, freePlace(level.plan)));
    // Only the opponent counts as an enemy, not the two dodge points.
    ++level.enemyNum;
  }
  // At least one group, except in a duel, which has its opponent and may do without.
  for (int group = 1, groups = whole(!isDuel(level.mode), 3); group <= groups; ++group)
    addSpawnPoint(level, group);
  for (int props = whole(0, 10); props > 0; --props) addProp(level);
  return level;
}

// Each battle keeps to one pace, from 30 pictures a second down to 10.
Melee::Melee(WorldSetUp setUp) : TestWorld(std::move(setUp)), pace_(oneOf({1.0 / 30, 0.05, 0.07, 0.1})) {
  role().setShotMode(ShotMode::Auto);
}

void Melee::step() {
  // Now and then a frame of odd length, from 1 to 100 ms and spread evenly over the orders of
  // magnitude: a fraction of 0.5 gives 0.001 * 10 = 10 ms.
  const double seconds = once(5) ? 0.001 * std::pow(100, Random::fraction()) : pace_;
  passed_ += seconds;
  frame(seconds);
  afterFrame();
}

// Leaves passed_ alone, so this time counts towards no limit of fight() or end(), and goes on even
// when the battle is over.
void Melee::wait(double seconds) {
  for (; seconds > 0; seconds -= 0.1) {
    frame(0.1);
    afterFrame();
  }
}

void Melee::fight() {
  frame(whole(20, 200));  // abilities have cooled down by then
  for (const double until = Random::fraction() * 14; passed_ < until && runsOn(); step())
    guarded([&] {
      play();
      // The player still presses things in a pause, but nobody is struck in one.
      if (!controller().isPaused()) meddle();
    });
  // end() needs a battle that moves on.
  if (controller().isPaused() && runsOn()) controller().resume();
}

/// The controls pass on what comes in a pause or after the end, too.
void Melee::play() {
  Role& me = role();
  GameControllBattleBase& battle = controller();
  // The stick stays as it is over many frames until it is drawn anew; no value means that he lets
  // go.
  if (once(12)) stick_ = once(3) ? std::nullopt : std::optional(anyAngle());
  if (battle.m_nBattleType == BT_TYPE_HANDY) stick_ ? me.move(*stick_) : me.stand();
  if (once(12)) once(4) ? me.attackStop() : me.attack();
  if (once(60)) me.setShotMode(once(3) ? ShotMode::Manual : ShotMode::Auto);
  if (!me.isAutoAim() && once(4)) me.setFaceAngle(anyAngle());
  if (once(12)) me.useSkill(whole(1, 5));
  if (once(40)) me.notifyChangeGun();
  // The exchange stands last, so the call is used up only when it is really made, and at most once
  // in a battle.
  if (once(60) && world().mode() == BT_MODE_NORMAL && !std::exchange(hasCalled_, true)) me.useCallFriSkill();
  if (once(80)) {
    // The battle's type and the soldier's own setting have to change together.
    battle.m_nBattleType = battle.m_nBattleType == BT_TYPE_AUTO ? BT_TYPE_HANDY : BT_TYPE_AUTO;
    me.setAutoBattle(battle.m_nBattleType == BT_TYPE_AUTO);
  }
  // Resuming is far likelier than pausing, so a pause lasts about four frames on average.
  if (battle.isPaused() ? once(4) : once(100)) battle.isPaused() ? battle.resume() : battle.pause();
}

/// Any buff and any death come to anybody, whatever he is in the middle of.
void Melee::meddle() {
  const auto& targets = world().sprites.getActiveRoleTargetList();
  if (once(30)) strike(soldier(), soldier(), 1, anyOf(cast().buffs));
  // Looked at only after the soldier's own blow, which may have changed the list; anyOf() can't
  // draw from an empty one.
  if (targets.empty()) return;
  if (once(8)) strike(soldier(), *anyOf(targets), 1, anyOf(cast().buffs));
  if (once(60)) strike(soldier(), *anyOf(targets), 1e12);
}

void Melee::strikeEnemies() {
  // Goes through a copy, since deaths may change the list meanwhile.
  for (Actor* target : std::vector(world().sprites.getActiveRoleTargetList()))
    if (target->m_nCamp == CAMP_MONSTER || target->m_nCamp == CAMP_PVP_PLAYER)
      strike(soldier(), *target, 1e12);
}

bool Melee::end() {
  const BattleEndType how =
      oneOf({BT_END_BATTLE_WIN, BT_END_BATTLE_WIN, BT_END_ROLE_DIE, BT_END_TIME_OUT, BT_END_PLAYER_OUT});
  // The battle may have ended by itself in fight(), and then there is nothing to leave.
  if (how == BT_END_PLAYER_OUT && runsOn()) controller().exitBattle();
  // The next full second: at a clock of 12.4 the limit becomes 13, so time is up almost at once.
  if (how == BT_END_TIME_OUT) plain().limitTime(static_cast<int>(world().clock) + 1);
  // Strikes again in each step, because later groups may still appear after the first are dead.
  // After 60 seconds it gives up and the result is false.
  for (const double until = passed_ + 60; passed_ < until && runsOn(); step())
    guarded([&] {
      if (how == BT_END_BATTLE_WIN) strikeEnemies();
      if (how != BT_END_ROLE_DIE) return;
      // He may resist his own element wholly, and take only the least damage.
      soldier().setPro(PRO_HP, std::min(1.0, soldier().getPro(PRO_HP)));
      strike(soldier(), soldier(), 1e12);
    });
  for (int frames = whole(0, 15); frames > 0; --frames) step();  // until the scene is left
  return !runsOn();
}
