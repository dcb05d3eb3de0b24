// The endless and the dodge mode, and the hub that shows them: data/server/waves.json has the waves of both.
// A difficulty opens at a level of the settings, which also says how strong its monsters are and how much it
// pays.
#include <algorithm>
#include <cmath>
#include <map>

#include "ClientData/Tables/VipPrivileges.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Levels.h"
#include "server/Privileges.h"
#include "server/Replies.h"
#include "server/Roles.h"
#include "server/Starts.h"
#include "server/handlers/Limits.h"

namespace {
using namespace ProtocolDefine;

constexpr const char* wavesFile = "server/waves.json";
constexpr int coin = 1003;  // the item that is gold

/// The tries of a day, with those that a VIP level adds.
int triesPerDay(const Table& role, std::string_view mode) {
  const int privilege =
      mode == "endless" ? VipProcess::VIPPRIVILAGE_SHENGCUNCOUNT : VipProcess::VIPPRIVILAGE_DUOBICOUNT;
  return DataFiles::read(wavesFile)->get(mode)["tries"].integer() +
         Privileges::valueOf(role, privilege).value_or(0);
}

int triesLeft(Table& role, std::string_view mode) {
  return Battles::triesLeft(role, mode, triesPerDay(role, mode));
}

/// One of the two at a difficulty.
struct Mode {
  Mode(const char* modeName, const Value& difficulty)
      : name(modeName), data(&DataFiles::read(wavesFile)->get(modeName).table()) {
    const Value& opensAt = Replies::fromFiles(SYSTEM_GetIslandStateOk)->get(data->get("opensAt"))[difficulty];
    if (opensAt.isNil()) refuse("没有这个难度");
    level = opensAt.integer();
  }
  std::span<const Value> waves() const { return data->get("waves").table().items(); }
  int gold() const { return data->get("goldPerLevel").integer() * level; }
  Ref<Table> coins() const { return list({table({{"id", coin}, {"count", gold()}})}); }
  /// All waves bring a third of a level.
  int experience(int passed) const {
    return Roles::experienceFor(level) * passed / (3 * std::ssize(waves()));
  }

  Ref<Table> begin(Table& role, const Table& request) const {
    Roles::checkLevel(role, level);
    Ref<Table> reply = Levels::map(*data, request["sUpdateTime"]);
    Battles::spendTry(role, name, triesPerDay(role, name));
    Battles::begin(role, name, request["nDifficulty"]);
    return reply;
  }
  /// A sweep pays what a perfect run would: the items, and the experience of all waves.
  Ref<Table> sweep(Visitor& visitor, int privilege, const Table& items) const {
    Table& role = *visitor.role;
    Roles::checkLevel(role, level);
    Battles::spendSweep(role, privilege, name, triesPerDay(role, name));
    Deeds::note(role, std::string("fought ") + name);
    const Ref<Table> given = Roles::give(role, items);
    Battles::tellExperience(*given, *Roles::reward(visitor, 0, experience(std::ssize(waves()))));
    return table({{"items", given}, {"nRaidsVolumeNext", Privileges::require(role, privilege)}});
  }
  static Mode finish(Table& role, const char* name) { return {name, Battles::finish(role, name)["id"]}; }

  const char* name;
  Ref<Table> data;
  int level;
};

// ---- endless

/// What these waves drop together, as {id, count}.
Ref<Table> dropsOf(std::span<const Value> waves) {
  std::map<int, int> counts;
  for (const Value& wave : waves)
    for (const Value& drop : wave["drops"].table().items())
      counts[drop["id"].integer()] += drop["count"].integer();
  auto drops = table();
  for (auto [id, count] : counts) drops->append(table({{"id", id}, {"count", count}}));
  return drops;
}

Ref<Table> endlessConfig(Visitor&, const Table& request) {
  const Mode mode("endless", request["nDifficulty"]);
  const int harder = mode.data->get("harderBlocks")[request["nDifficulty"]].integerOr(0);
  auto waves = table(), items = table();
  for (const Value& wave : mode.waves()) {
    waves->append(table({{"nWaveNum", waves->length() + 1},
                         {"nMonsterLevel", mode.level + wave["above"].integer()},
                         {"sBaseType", wave["monsters"]},
                         {"nBasePropertyType", wave["block"].integer() + harder},
                         {"sEliteType", wave["elites"]},
                         {"nElitePropertyType", wave["eliteBlock"].integerOr(0) + harder},
                         {"nFeatureNum", wave["abilities"]},
                         {"sSkillList", wave["skills"]},
                         {"nWaveTime", wave["seconds"]},
                         {"nDropNum", wave["drops"].table().length()}}));
    for (const Value& drop : wave["drops"].table().items()) items->append(drop);
  }
  return table({{"waves", waves}, {"items", items}});
}

Ref<Table> beginEndless(Visitor& visitor, const Table& request) {
  Ref<Table> reply = Mode("endless", request["nDifficulty"]).begin(*visitor.role, request);
  reply->set("nMultiple", 1);
  reply->set("nDifficulty", request["nDifficulty"]);
  return reply;
}

/// Gold and experience for the waves passed; what was picked up, as far as the waves reached have it.
Ref<Table> finishEndless(Visitor& visitor, const Table& request) {
  const Mode mode = Mode::finish(*visitor.role, "endless");
  const int all = std::ssize(mode.waves());
  const int reached = std::min(request["vnWaveCount"].table().length(), all);
  int passed = 0;
  while (passed < reached && request["vbIsPass"][passed + 1].truthy()) ++passed;
  const Ref<Table> drops = dropsOf(mode.waves().first(reached));
  const Ref<Table> items = Roles::give(
      *visitor.role,
      *Battles::pickedUp(*drops, request["vnShopItemIds"].table(), request["vnShopItemNums"].table()));
  const int gold = mode.gold() * passed / all;
  Ref<Table> reply = Roles::reward(visitor, gold, mode.experience(passed));
  Battles::tellGold(*items, gold);
  reply->set("items", items);
  return reply;
}

Ref<Table> sweepEndless(Visitor& visitor, const Table& request) {
  const Mode mode("endless", request["nDifficulty"]);
  const Ref<Table> items = dropsOf(mode.waves());
  items->append(mode.coins()->get(1));
  return mode.sweep(visitor, VipProcess::VIPPRIVILAGE_SAODANGSHENGCUN, *items);
}

// ---- dodge

/// A wave is drawn as the four left ends of the lanes, from the top, a blank and the right ones.
Ref<Table> dodgeConfig(Visitor&, const Table& request) {
  const Mode mode("dodge", request["nDifficulty"]);
  const double hurry = 1 - 0.12 * (request["nDifficulty"].number() - 1);
  auto waves = table(), barrels = table();
  for (const Value& wave : mode.waves()) {
    waves->append(table({{"nWaveNum", waves->length() + 1},
                         {"nGroup", wave["group"]},
                         {"nTime", std::round(wave["seconds"].number() * hurry)}}));
    for (const char sign : wave["barrels"].text())
      if (sign != ' ') barrels->append(mode.data->get("signs")[std::string(1, sign)].integerOr(-1));
  }
  return table({{"waves", waves}, {"vnPoint", barrels}, {"nSplitCount", 8}});
}

Ref<Table> beginDodge(Visitor& visitor, const Table& request) {
  const Mode mode("dodge", request["nDifficulty"]);
  Ref<Table> reply = mode.begin(*visitor.role, request);
  reply->set("vnPailGold", mode.data->get("coinsOfBarrels"));
  reply->set("items", mode.coins());
  return reply;
}

/// A run that was never begun is answered, and pays nothing.
Ref<Table> finishDodge(Visitor& visitor, const Table& request) {
  Starts::restore(*visitor.role, "dodge");
  if (!Battles::hasBegun(*visitor.role, "dodge")) return table();
  const Mode mode = Mode::finish(*visitor.role, "dodge");
  const Ref<Table> coins =
      Battles::pickedUp(*mode.coins(), request["vnShopItemIds"].table(), request["vnShopItemNums"].table());
  const int waves = std::clamp<int>(request["nWaveCount"].integer(), 0, mode.waves().size());
  return Roles::reward(visitor, coins->empty() ? 0 : coins->get(1)["count"].integer(),
                       mode.experience(waves));
}

Ref<Table> sweepDodge(Visitor& visitor, const Table& request) {
  const Mode mode("dodge", request["nDifficulty"]);
  return mode.sweep(visitor, VipProcess::VIPPRIVILAGE_SAODANGDUOBI, *mode.coins());
}

// ---- the hub

Ref<Table> hubInfo(Visitor& visitor, const Table&) {
  using namespace VipProcess;
  Table& role = *visitor.role;
  const Ref<Table> endless = dropsOf(Mode("endless", 1).waves()), dodge = list({table({{"id", coin}})});
  auto items = table();
  for (const Ref<Table>& drops : {endless, dodge, Limits::drops()})
    for (const Value& drop : drops->items()) items->append(table({{"id", drop["id"]}}));
  return table({{"nTdEndlessNum", triesLeft(role, "endless")},
                {"nTdDodgeNum", triesLeft(role, "dodge")},
                {"nTdUltimateNum", Limits::triesLeft(role)},
                {"items", items},
                {"vnSplitCount", list({endless->length(), dodge->length()})},
                {"nAddDodgeVipLevel", Privileges::lowestTier(VIPPRIVILAGE_DUOBICOUNT).vipLevel},
                {"nRaidsVolumeEndless", Privileges::lowestTier(VIPPRIVILAGE_SAODANGSHENGCUN).value},
                {"nRaidsVolumeDodge", Privileges::lowestTier(VIPPRIVILAGE_SAODANGDUOBI).value}});
}

/// The hub has a red dot while one of its open modes has tries left.
void tellRedDot(Visitor& visitor, Table& reply) {
  Table& role = *visitor.role;
  reply.set("bIsDekaron", (Roles::isOpen(role, "TDChallengeEndless") && triesLeft(role, "endless") > 0) ||
                              (Roles::isOpen(role, "TDChallengeDekaron") && triesLeft(role, "dodge") > 0) ||
                              (Roles::isOpen(role, "TDUltimate") && Limits::triesLeft(role) > 0));
}

void giveEndlessTries(Visitor& visitor, int amount, const Value&) {
  Battles::addTries(*visitor.role, "endless", amount);
}
void giveDodgeTries(Visitor& visitor, int amount, const Value&) {
  Battles::addTries(*visitor.role, "dodge", amount);
}

const Feature waves({.status = tellRedDot,
                     .singles = {{VipProcess::ShopItem::EndlessTries, giveEndlessTries},
                                 {VipProcess::ShopItem::DodgeTries, giveDodgeTries}}});

const Answers answers = {
    {TDDEKARON_GetTdDekaronInfo, hubInfo},
    {TDDEKARON_RaidsEndlessDekaron, sweepEndless},
    {TDDEKARON_RaidsDodgeDekaron, sweepDodge},
    {TDDEKARON_GetEndlessDekaronConfig, endlessConfig},
    {TDDEKARON_BeginEndlessDekaron, beginsBattle<beginEndless>},
    {TDDEKARON_FinishEndlessDekaron, paidOnce<finishEndless>},
    {TDDEKARON_GetDodgeDekaronConfig, dodgeConfig},
    {TDDEKARON_BeginDodgeDekaron, beginsBattle<beginDodge>},
    {TDDEKARON_FinishDodgeDekaron, paidOnce<finishDodge>},
};

}  // namespace
