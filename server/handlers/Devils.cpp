// Devils: data/server/devils.json says what there is. A role finds its own by winning stages, and its friends
// may fight them, too. Each keeps his wounds from battle to battle until he flees; a dead one waits until his
// reward is claimed, in the list of everybody who has wounded him.
#include "server/handlers/Devils.h"

#include <algorithm>
#include <optional>

#include "Battle/Monsters/MonsterParams.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/BossStrength.h"
#include "server/Bosses.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/LocalTime.h"
#include "server/PracticeServer.h"
#include "server/Recovery.h"
#include "server/Roles.h"
#include "server/handlers/DevilBoards.h"
#include "server/handlers/Friends.h"

namespace {
using namespace ProtocolDefine;
namespace ShopItem = VipProcess::ShopItem;

constexpr const char *mode = "devils", *energyField = "devilEnergy", *essenceField = "nCurrJingYuan";

const Table& rules() { return DataFiles::kept(DevilBoards::file); }
const Value& kindOf(const Table& devil) { return rules()["kinds"][devil["kind"]]; }
double lifeOf(const Table& devil) {
  return BossStrength::value(kindOf(devil), "hp", devil["level"].integer());
}
bool isDead(const Table& devil) { return devil["left"].number() <= 0; }

/// {list: [{id, kind, level, left, fleesAt, woundedBy: ids of friends, finder: the friend's name}], found:
/// how many ever, isNew: the first that the role hasn't seen, readyAt: the end of the cool-down, victories:
/// the stage victories that have been looked at}
Table& huntOf(Table& role) { return Roles::part(role, mode); }
Table& listOf(Table& role) { return Roles::part(huntOf(role), "list"); }
int coolDownOf(Table& role) { return secondsUntil(huntOf(role)["readyAt"], rules()["coolDown"].number()); }

template <class Condition>
void removeDevils(Table& role, Condition isGone) {
  auto kept = table();
  for (const Value& devil : listOf(role).items())
    if (!isGone(devil.table())) kept->append(devil);
  huntOf(role).set("list", kept);
}

/// He stays no longer than his kind does, but also no shorter when the clock has been set back.
int staysFor(Table& devil) {
  const double latest = Clock::seconds() + kindOf(devil)["stays"].number();
  if (devil["fleesAt"].numberOr(0) > latest) devil.set("fleesAt", latest);
  return secondsUntil(devil["fleesAt"], kindOf(devil)["stays"].number());
}

void letFlee(Table& role) {
  removeDevils(
      role, [](Table& devil) { return kindOf(devil).isNil() || (!isDead(devil) && staysFor(devil) == 0); });
}

/// A devil that a role may fight, or whose reward it may claim.
struct Quarry {
  Ref<Table> devil;
  int id;  // by which this role knows him
  std::string finder;
};

/// Those of the role's own list, then those that its friends have found.
std::vector<Quarry> quarryOf(Visitor& visitor) {
  constexpr int mostOfOne = 10'000;
  Table& role = *visitor.role;
  letFlee(role);
  std::vector<Quarry> all;
  for (const Value& devil : listOf(role).items())
    all.push_back(
        {&devil.table(), devil["id"].integer(), devil["finder"].textOr(role["sPlayerName"].text())});
  if (!Roles::isOpen(role, "Devil")) return all;
  for (const Ref<Table> friends = Friends::of(visitor); const Value& entry : friends->items()) {
    Table& finder = entry.table();
    if (!finder.has("sAccount")) continue;  // a computer player finds none
    letFlee(finder);
    for (const Value& devil : listOf(finder).items())
      if (!isDead(devil.table()))
        all.push_back({&devil.table(), finder["nPlayerId"].integer() * mostOfOne + devil["id"].integer(),
                       std::string(finder["sPlayerName"].text())});
  }
  return all;
}

std::optional<Quarry> findQuarry(Visitor& visitor, const Table& request) {
  const std::vector<Quarry> all = quarryOf(visitor);
  const auto wanted = std::ranges::find(all, request["nPlayerDevilId"].integer(), &Quarry::id);
  return wanted == all.end() ? std::nullopt : std::optional(*wanted);
}

Quarry wantedQuarry(Visitor& visitor, const Table& request) {
  const std::optional<Quarry> quarry = findQuarry(visitor, request);
  if (!quarry) refuse("该魔神已不在了");
  return *quarry;
}

// ---- finding them

/// False when the role has as many as it may.
bool discover(Table& role) {
  letFlee(role);
  const auto isOwn = [](const Value& devil) { return !devil.table().has("finder"); };
  if (std::ranges::count_if(listOf(role).items(), isOwn) >= rules()["most"].integer()) return false;
  Table& hunt = huntOf(role);
  const int found = hunt["found"].integerOr(0);
  const Table& order = rules()["order"].table();
  auto devil = table(
      {{"id", found + 1}, {"kind", order[found % order.length() + 1]}, {"level", role["nPlayerLevel"]}});
  devil->set("left", lifeOf(*devil));
  devil->set("fleesAt", Clock::seconds() + kindOf(*devil)["stays"].integer());
  listOf(role).append(devil);
  hunt.set("found", found + 1);
  if (!hunt["isNew"].truthy()) hunt.set("isNew", found + 1);
  return true;
}

void meetFirst(Table& role) {
  if (!huntOf(role).has("found") && Roles::isOpen(role, "Devil")) discover(role);
}

void watchVictories(Visitor& visitor) {
  Table& role = *visitor.role;
  const int now = Deeds::total(role, "won stage"), before = huntOf(role)["victories"].integerOr(0);
  if (now == before) return;
  huntOf(role).set("victories", now);
  if (!Roles::isOpen(role, "Devil")) return;
  const int every = rules()["victoriesPerDevil"].integer();
  bool isFound = false;
  for (int due = now / every - before / every; due > 0 && discover(role); --due) isFound = true;
  if (isFound) visitor.push(DEVIL_CheckDevilOk, table({{"bIsNew", true}}));
}

bool hasNews(Table& role) {
  meetFirst(role);
  letFlee(role);
  const Value& firstNew = huntOf(role)["isNew"];
  return firstNew.truthy() && std::ranges::any_of(listOf(role).items(), [&](const Value& devil) {
           return !devil.table().has("finder") && devil["id"].integer() >= firstNew.integerOr(0);
         });
}

/// Takes the red dot away when the new devils have fled.
void watchFlight(Visitor& visitor) {
  Table& hunt = huntOf(*visitor.role);
  if (!hunt["isNew"].truthy() || hasNews(*visitor.role)) return;
  hunt.remove("isNew");
  visitor.push(DEVIL_CheckDevilOk, table({{"bIsNew", false}}));
}

void watchDevils(Visitor& visitor) {
  watchVictories(visitor);
  watchFlight(visitor);
}

void tellRedDot(Visitor& visitor, Table& status) { status.set("bIsNewDevil", hasNews(*visitor.role)); }

Ref<Table> checkNews(Visitor& visitor, const Table&) { return table({{"bIsNew", hasNews(*visitor.role)}}); }

Ref<Table> listDevils(Visitor& visitor, const Table&) {
  enum { Active = 1, Dead = 3 };
  Table& role = *visitor.role;
  meetFirst(role);
  huntOf(role).remove("isNew");
  auto rows = table();
  for (const Quarry& quarry : quarryOf(visitor)) {
    Table& devil = *quarry.devil;
    const Value& kind = kindOf(devil);
    rows->append(table({{"nPlayerDevilId", quarry.id},
                        {"sDevilName", kind["name"]},
                        {"sDevilIcon", kind["icon"]},
                        {"sDevilBodyIcon", kind["icon"]},
                        {"nDevilQuality", kind["quality"]},
                        {"nDevilLevel", devil["level"]},
                        {"nDevilTotalHp", lifeOf(devil)},
                        {"nRemainderHp", devil["left"]},
                        {"nFleeTime", staysFor(devil)},
                        {"sPlayerName", quarry.finder},
                        {"bIsReward", isDead(devil)},
                        {"nDevilStatus", isDead(devil) ? Dead : Active}}));
  }
  auto reply = table({{"devils", rows},
                      {"nCurrEnergy", Devils::energy(role).current},
                      {"nDevilCoolDown", coolDownOf(role)}});
  DevilBoards::addStanding(visitor, *reply);
  return reply;
}

// ---- fighting them

Ref<Table> beginBattle(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  meetFirst(role);
  const Quarry quarry = wantedQuarry(visitor, request);
  const Table& devil = *quarry.devil;
  if (isDead(devil)) refuse("该魔神已被击杀");
  if (coolDownOf(role) > 0) return table({{"nCostType", ShopItem::DevilCooldown}});
  const int energy = Devils::energy(role).current;
  if (energy <= 0) return table({{"nCostType", ShopItem::DevilEnergy}});
  role.set(energyField, energy - 1);
  huntOf(role).set("readyAt", Clock::seconds() + rules()["coolDown"].integer());
  Table& battle = Battles::begin(role, mode, quarry.id);
  battle.set("hurt", 0);
  battle.set("left", devil["left"]);

  const Value& kind = kindOf(devil);
  auto skills = table();
  for (auto [id, level] : parseFeatureSkills(kind["skills"]))
    skills->append(table({{"nSkillIds", id}, {"nSkillLevels", level}}));
  Ref<Table> reply = BossStrength::forBattle(kind, devil["level"].integer());
  reply->set("skills", skills);
  reply->set("bIsSuccess", true);
  reply->set("nEnergy", energy - 1);
  reply->set("nDevilTemplate", kind["template"]);
  reply->set("nHp", lifeOf(devil));
  reply->set("nRemainderHp", devil["left"]);
  return reply;
}

/// Whoever has wounded a devil finds him dead in his own list, too.
void share(const Quarry& quarry, const Memory& memory) {
  for (auto [id, sharedId] : Roles::part(*quarry.devil, "woundedBy"))
    if (const Ref<Table> helper = memory.roleById(id.toNumber()))
      listOf(*helper).append(table({{"id", sharedId},
                                    {"kind", quarry.devil->get("kind")},
                                    {"level", quarry.devil->get("level")},
                                    {"left", 0},
                                    {"finder", quarry.finder}}));
}

/// The client's total holds where it comes: at the end, since the last hit comes twice among the single
/// submissions, and after a lost connection, which may have lost some of them or only their replies. Nothing
/// brings a dead devil back. When he flees, the battle is over.
Ref<Table> wound(Visitor& visitor, const Table& request) {
  enum { GoesOn = 1, Settled };
  Table& role = *visitor.role;
  const Value battle = Battles::finish(role, mode, request["nPlayerDevilId"]);
  const bool isEnd = request["nSubmitType"] != 1;
  if (!isEnd) role.set("battle", battle);  // it stays begun until the client has ended it
  const std::optional<Quarry> quarry = findQuarry(visitor, request);
  if (!quarry) return table({{"nHp", battle["left"]}, {"nDevilStatus", Settled}});
  Table& devil = *quarry->devil;
  const double before = battle["hurt"].number(), left = devil["left"].number();
  const bool tellsTotal = isEnd || request["nTotalHurt"].number() > 0;
  const double told = request[tellsTotal ? "nTotalHurt" : "nHurt"].number();
  if (told > 0 && !isDead(devil)) {
    const double more = std::min(tellsTotal ? told - before : told, left);
    battle.table().set("hurt", before + more);
    devil.set("left", left - more);
    battle.table().set("left", left - more);
    DevilBoards::noteDamage(visitor, more, before + more);
    if (quarry->id != devil["id"])
      Roles::part(devil, "woundedBy").set(role["nPlayerId"].toText(), quarry->id);
    if (isDead(devil)) {
      Deeds::noteVictory(role, mode, nil);
      share(*quarry, visitor.server.memory());
    }
  }
  return table({{"nHp", devil["left"]}, {"nDevilStatus", isEnd || isDead(devil) ? Settled : GoesOn}});
}

Ref<Table> claimReward(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Quarry quarry = wantedQuarry(visitor, request);
  if (!isDead(*quarry.devil)) refuse("该魔神还没有被击杀");
  const Ref<Table> items = Roles::give(role, kindOf(*quarry.devil)["reward"].table());
  removeDevils(role, [&](const Table& other) { return &other == quarry.devil; });
  Roles::tell(visitor);
  return table({{"items", items}});
}

// ---- what essence and diamonds buy

Ref<Table> listOffers(Visitor& visitor, const Table&) {
  auto items = table(), rows = table();
  for (const Value& offer : rules()["offers"].table().items()) {
    items->append(table({{"id", offer["id"]}, {"count", offer["count"]}}));
    rows->append(table({{"nRewardId", items->length()},
                        {"nJingYuan", offer["price"]},
                        {"nNeedLevel", Items::ofKind(offer["id"])->get("useLevel")}}));
  }
  return table(
      {{"items", items}, {"offers", rows}, {essenceField, visitor.role->get(essenceField).integerOr(0)}});
}

Ref<Table> exchange(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value& offer = rules()["offers"][request["nRewardId"]];
  if (!offer.isTable()) refuse("没有这个商品");
  Roles::checkLevel(role, Items::ofKind(offer["id"])->get("useLevel"));
  const int left = role[essenceField].integerOr(0) - offer["price"].integer();
  if (left < 0) refuse("精元不足");
  Bag::checkRoom(role, offer["id"], offer["count"].integer());
  role.set(essenceField, left);
  Roles::addItem(role, offer["id"].integer(), offer["count"].integer());
  Roles::tell(visitor);
  return table();
}

void giveEnergy(Visitor& visitor, int amount, const Value&) {
  visitor.role->set(energyField, Devils::energy(*visitor.role).current + amount);
}

void endCoolDown(Visitor& visitor, int, const Value&) {
  if (coolDownOf(*visitor.role) == 0) refuse("冷却时间已经结束");
  huntOf(*visitor.role).remove("readyAt");
}

const Answers answers = {
    {DEVIL_GetDevilList, listDevils},
    {DEVIL_CheckDevil, checkNews},
    {DEVIL_BeginDevil, beginsBattle<beginBattle>},
    {DEVIL_SubmitDevilHurt, endPaidOnce<wound>},
    {DEVIL_GetDevilReward, claimReward},
    {DEVIL_GetJingYuanList, listOffers},
    {DEVIL_JingYuanExchange, exchange},
};
const Feature devils({.status = tellRedDot,
                      .watch = watchDevils,
                      .singles = {{ShopItem::DevilEnergy, giveEnergy},
                                  {ShopItem::DevilCooldown, endCoolDown}}});
}  // namespace

Devils::Energy Devils::energy(Table& role) {
  const int maximum = Roles::setting("nTotalEnergy");
  const int wait =
      recover(role, energyField, "devilEnergyAt", Roles::setting("nVigourRecoveryTime"), maximum);
  return {role[energyField].integer(), maximum, wait};
}
