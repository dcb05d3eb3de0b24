// The limits mode: data/server/limits.json has its challenges. A role has a list of some of them, each of
// which pays once. A new list is drawn after some hours, when all are done, or for a token or diamonds.
#include "server/handlers/Limits.h"

#include <algorithm>
#include <cmath>

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "core/random.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/LocalTime.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/handlers/Devils.h"

namespace {
using namespace ProtocolDefine;

constexpr const char *limitsFile = "server/limits.json", *mode = "limits", *tokens = "courageTokens";
constexpr int triesPerDay = 10, stamina = 10, listLength = 4, listSeconds = 3 * 60 * 60, newListDiamonds = 20;
constexpr int courage = GlobalDefine::tPlayerExtendItemId::MEDALFORVALORCOUNT;

const Value& allChallenges() { return DataFiles::kept(limitsFile)["challenges"]; }

void checkOpen(const Table& role) { Roles::checkLevel(role, DataFiles::kept(limitsFile)["opensAt"]); }

// ---- the list

/// A role's first list is the head of the file; later ones are drawn by chance.
void drawList(Table& role) {
  const Value& all = allChallenges();
  std::vector<Value> drawn(all.table().items().begin(), all.table().items().end());
  const int count = std::ssize(drawn), length = std::min(listLength, count);
  for (int i = 0; role.has(mode) && i < length; ++i) std::swap(drawn[i], drawn[Random::whole(i, count - 1)]);
  drawn.resize(length);
  std::ranges::stable_sort(drawn, {},
                           [](const Value& challenge) { return challenge["difficulty"].integer(); });
  auto entries = list();
  for (const Value& challenge : drawn) entries->append(table({{"id", challenge["id"]}, {"isDone", false}}));
  role.set(mode, table({{"entries", entries}, {"until", Clock::seconds() + listSeconds}}));
}

/// The role's list, as {id, isDone}.
Table& entriesOf(Table& role) {
  if (!role.has(mode)) drawList(role);
  return role[mode]["entries"].table();
}

int secondsLeft(const Table& role) { return secondsUntil(role[mode]["until"], listSeconds); }

const Table* findChallenge(const Value& id) { return rowWhere(allChallenges().table(), "id", id); }

bool areAllDone(Table& role) { return !rowWhere(entriesOf(role), "isDone", false); }

/// Also when the file has lost one of its challenges.
bool needsNewList(Table& role) {
  return areAllDone(role) || secondsLeft(role) == 0 ||
         std::ranges::any_of(entriesOf(role).items(),
                             [](const Value& entry) { return !findChallenge(entry["id"]); });
}

/// The challenge at a place of the list, from 0; refuses unless it is still to be done.
const Table& openChallenge(Table& role, const Value& place) {
  checkOpen(role);
  const Value& entry = entriesOf(role)[place.number() + 1];
  const Table* challenge = entry.isTable() ? findChallenge(entry["id"]) : nullptr;
  if (!challenge) refuse("没有这个关卡");
  if (entry["isDone"].truthy()) refuse("已完成这个挑战");
  return *challenge;
}

/// Objectives that name a skill or a gun have no count to be read.
std::string objectiveOf(const Table& challenge) {
  const bool isCount = !challenge["objective"].text().starts_with("killby");
  return challenge["remark"].toText() + (isCount ? challenge["count"].toText() : "");
}

/// The count of an award, raised by the percentage of a VIP privilege that the role has.
int raised(const Table& role, int privilege, const Value& count) {
  return static_cast<int>(
      std::ceil(count.number() * Privileges::valueOf(role, privilege).value_or(100) / 100));
}

/// With the VIP bonus on gems. Clients show the one on courage beside the list's count, so only what is paid
/// has it.
Ref<Table> awardsOf(const Table& role, const Table& challenge, bool isPaid) {
  auto awards = list();
  for (const Value& award : challenge["awards"].table().items()) {
    Value count = award["count"];
    if (Items::ofKind(award["id"])->get("type") == GlobalDefine::ItemType::GEMSTONE)
      count = raised(role, VipProcess::VIPPRIVILAGE_SHENGCUN, count);
    if (isPaid && award["id"] == courage)
      count = raised(role, VipProcess::VIPPRIVILAGE_YONGQIJIACHENG, count);
    awards->append(table({{"id", award["id"]}, {"count", count}}));
  }
  return awards;
}

Ref<Table> ultimateInfo(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  if (needsNewList(role)) drawList(role);
  auto rows = table(), items = table();
  for (const Value& entry : entriesOf(role).items()) {
    const Table& challenge = *findChallenge(entry["id"]);
    const Ref<Table> awards = awardsOf(role, challenge, false);
    rows->append(table({{"nNumber", rows->length()},
                        {"nDifficulty", challenge["difficulty"]},
                        {"sTitle", challenge["title"]},
                        {"sRemark", objectiveOf(challenge)},
                        {"nPointsId", challenge["id"]},
                        {"sPointsName", challenge["name"]},
                        {"nItemCount", awards->length()},
                        {"bIsFinish", entry["isDone"]}}));
    for (const Value& award : awards->items()) items->append(award);
  }
  const Devils::Energy energy = Devils::energy(role);
  const Privileges::Tier quick = Privileges::lowestTier(VipProcess::VIPPRIVILAGE_ENDJIXIAN);
  return table({{"challenges", rows},
                {"items", items},
                {"vnAdditionItemId", list({courage})},
                {"nRefreshTime", secondsLeft(role)},
                {"nCurrVigour", energy.current},
                {"nMaxVigour", energy.maximum},
                {"nVigourTime", energy.secondsToNext},
                {"nVigourValue", 1},
                {"sVigourConsumeTip", "每次挑战消耗" + std::to_string(stamina) + "点体力和1次挑战次数"},
                {"nCurrCourage", role[tokens].integerOr(0)},
                {"nRefreshCourage", 1},
                {"nRefreshTicket", newListDiamonds},
                {"nQuickVipLevel", quick.vipLevel},
                {"nQuickTicket", quick.value},
                {"nQuickMobility", stamina},
                {"nTdUltimateNum", Limits::triesLeft(role)}});
}

Ref<Table> refreshUltimate(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  checkOpen(role);
  if (const int owned = role[tokens].integerOr(0); owned > 0)
    role.set(tokens, owned - 1);
  else
    Roles::spendTickets(role, newListDiamonds);
  drawList(role);
  Roles::tell(visitor);
  return table();
}

// ---- a challenge

/// Marks it as done and pays for it. Gives the fields of a settlement, with the "items".
Ref<Table> complete(Visitor& visitor, const Table& challenge) {
  Table& role = *visitor.role;
  if (Table* entry = rowWhere(entriesOf(role), "id", challenge["id"])) entry->set("isDone", true);
  Deeds::noteVictory(role, mode, challenge["id"]);
  const int level = challenge["level"].integer();
  const Ref<Table> items = Roles::give(role, *awardsOf(role, challenge, true));
  Ref<Table> reply = Roles::rewardBattle(visitor, 60 * level, Roles::experienceFor(level) / 4);
  Battles::tellGold(*items, reply->get("nGoldBonus").integer());
  reply->set("items", items);
  return reply;
}

Ref<Table> beginUltimate(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Table& challenge = openChallenge(role, request["nNumber"]);
  if (challenge["id"] != request["nPointsId"]) refuse("没有这个关卡");
  Ref<Table> reply = Levels::start(challenge, request["sUpdateTime"]);
  Battles::spendTry(role, mode, triesPerDay, stamina);
  Battles::begin(role, mode, challenge["id"]);
  Roles::tell(visitor);
  reply->set("sFinishConditions", challenge["objective"]);
  reply->set("nFinishNum", challenge["count"]);
  reply->set("sFinishRemark", challenge["remark"]);
  return reply;
}

Ref<Table> finishUltimate(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Table* challenge = findChallenge(request["nPointsId"]);
  if (!challenge) refuse("没有这个关卡");
  Battles::finish(role, mode, challenge->get("id"));
  const bool passed = request["bIsPass"].truthy();
  Ref<Table> reply = passed ? complete(visitor, *challenge) : Roles::reward(visitor, 0, 0);
  Battles::addStamina(*reply, role);
  reply->set("vbFinishStatus", list({passed}));
  reply->set("vsFinishContent", list({objectiveOf(*challenge)}));
  return reply;
}

Ref<Table> quickFinishUltimate(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Table& challenge = openChallenge(role, request["nNumber"]);
  Battles::spendSweep(role, VipProcess::VIPPRIVILAGE_ENDJIXIAN, mode, triesPerDay, stamina);
  if (Battles::hasBegun(role, mode)) role.remove("battle");  // it would pay a second time
  const Ref<Table> paid = complete(visitor, challenge);
  Table& items = paid->get("items").table();
  Battles::tellExperience(items, *paid);
  auto rows = table();
  for (const Value& item : items.items())
    rows->append(table({{"sItemIcon", Items::ofKind(item["id"])->get("icon")}, {"nItemNum", item["count"]}}));
  return table({{"awards", rows},
                {"nRestTicket", role["nPlayerTickets"]},
                {"nRestTimes", Limits::triesLeft(role)},
                {"nRestMobility", role["nMobility"]},
                {"bAllFinish", areAllDone(role)}});
}

const Answers answers = {
    {TDDEKARON_GetUltimateInfo, ultimateInfo},
    {TDDEKARON_RefreshUltimate, refreshUltimate},
    {TDDEKARON_BeginUltimate, beginsBattle<beginUltimate>},
    {TDDEKARON_FinishUltimate, paidOnce<finishUltimate>},
    {TDDEKARON_QuickFinishUltimate, quickFinishUltimate},
};

}  // namespace

int Limits::triesLeft(Table& role) { return Battles::triesLeft(role, mode, triesPerDay); }

Ref<Table> Limits::drops() {
  auto kinds = list();
  for (const Value& challenge : allChallenges().table().items())
    for (const Value& award : challenge["awards"].table().items())
      if (!rowWhere(*kinds, "id", award["id"])) kinds->append(table({{"id", award["id"]}}));
  return kinds;
}
