// The activities of data/server/activities.json: their list, their rows, claims and red dots.
#include <algorithm>

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/LocalTime.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/handlers/MonthCards.h"
#include "server/handlers/Outfits.h"

namespace {
using namespace ProtocolDefine;
using namespace GlobalDefine::ActivityType;

constexpr int hour = 60 * 60;
constexpr int firstCard = 1;  // the month card that has a page

const Table& activities() { return DataFiles::kept("server/activities.json")["activities"].table(); }

/// Refuses when there is none.
const Table& activityOf(int type, const Value& id = nil) {
  for (const Value& activity : activities().items())
    if (activity["type"] == type && (id.isNil() || activity["id"] == id)) return activity.table();
  refuse("活动已结束");
}

int vipLevel(const Table& role) { return role["nPlayerVipLevel"].integerOr(0); }
std::string key(const Value& id) { return id.toText(); }

/// What the role has claimed and shared in an activity. A daily one forgets it overnight.
Table& progressIn(Table& role, const Table& activity) {
  Table& keeper = activity["daily"].truthy() ? Roles::today(role) : role;
  return Roles::part(Roles::part(keeper, "activities"), key(activity["id"]));
}

void give(Visitor& visitor, const Value& items, int times = 1) {
  for (int i = 0; i < times; ++i) Roles::give(*visitor.role, items.table());
  Roles::tell(visitor);
}

/// Tells the client all red dots, behind the reply.
void pushDots(Visitor& visitor);

/// The rows' items in one list, as replies have them. What a row pays several times is there once.
Ref<Table> itemsOf(const Table& rows) {
  auto items = list();
  for (const Value& row : rows.items())
    for (const Value& item : row["items"].table().items()) items->append(item);
  return items;
}

// ---- rows that pay for deeds: time-limited activities and the rebate

enum RowStatus { notMet = 1, toShare, toClaim, claimed };

int countOf(Table& role, const Table& activity) {
  const std::string_view deed = activity["deed"].text();
  if (deed == "level") return role["nPlayerLevel"].integer();
  return activity["daily"].truthy() ? Deeds::today(role, deed) : Deeds::total(role, deed);
}

int statusOf(Table& role, const Table& activity, const Table& row) {
  if (countOf(role, activity) < row["need"].integer()) return notMet;
  return progressIn(role, activity)[key(row["id"])].integerOr(activity["shared"].truthy() ? toShare
                                                                                          : toClaim);
}
bool waits(int status) { return status == toShare || status == toClaim; }

/// Moves a row on from one status to the next and gives it; refuses when it has another.
const Table& advance(Table& role, int type, const Value& rowId, RowStatus from) {
  for (const Value& activity : activities().items()) {
    const Table* row = activity["type"] == type ? rowWhere(activity["rows"].table(), "id", rowId) : nullptr;
    if (!row || statusOf(role, activity.table(), *row) != from) continue;
    progressIn(role, activity.table()).set(key(rowId), from + 1);
    return *row;
  }
  refuse("不能领取");
}

Ref<Table> rowsReply(Table& role, const Table& activity) {
  auto rows = list();
  for (const Value& row : activity["rows"].table().items()) {
    const int status = statusOf(role, activity, row.table());
    rows->append(table({{"nContentId", row["id"]},
                        {"sTitle", row["title"]},
                        {"nCurrCount", std::min(countOf(role, activity), row["need"].integer())},
                        {"nNeedCount", row["need"]},
                        {"nItemCount", row["items"].table().length()},
                        {"bIsReceive", waits(status)}}));
    if (activity["type"] != TIMELIMIT) continue;
    Table& told = rows->get(rows->length()).table();
    told.set("nMultiple", row["multiple"].integerOr(1));
    told.set("nShareButtonStatus", status);
  }
  return table({{"rows", rows}, {"items", itemsOf(activity["rows"].table())}});
}

Ref<Table> content(Visitor& visitor, const Table& request) {
  const Table& activity = activityOf(TIMELIMIT, request["nActivitiesId"]);
  Ref<Table> reply = rowsReply(*visitor.role, activity);
  reply->set("bIsShareActivities", activity["shared"].truthy());
  return reply;
}

Ref<Table> rebate(Visitor& visitor, const Table& request) {
  const Table& activity = activityOf(RETURNED, request["nActivitiesId"]);
  int spentByAll = 0;
  for (const Value& role : visitor.server.memory().roles().items())
    if (role["nServiceId"] == visitor.role->get("nServiceId")) spentByAll += countOf(role.table(), activity);
  Ref<Table> reply = rowsReply(*visitor.role, activity);
  reply->set("nRechargeNumber", spentByAll);
  reply->set("nOverTime", secondsUntilNextDay());
  return reply;
}

Ref<Table> shareRow(Visitor& visitor, const Table& request) {
  advance(*visitor.role, TIMELIMIT, request["nContentId"], toShare);
  pushDots(visitor);  // the reply clears the dot, though the claim waits
  return table();
}

// ---- the meal

/// The number of a meal that the role may still have now, from 1; 0: none. High VIPs needn't keep the hours.
int servedMeal(Table& role, const Table& meal) {
  const bool atAnyTime = Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_JITUI).has_value();
  for (int i = 1; i <= meal["hours"].table().length(); ++i) {
    const Value& hours = meal["hours"][i];
    const bool isTime =
        secondOfDay() >= hours[1].integer() * hour && secondOfDay() < hours[2].integer() * hour;
    if ((isTime || atAnyTime) && !progressIn(role, meal).has(key(i))) return i;
  }
  return 0;
}

Ref<Table> eat(Visitor& visitor, const Table& meal) {
  Table& role = *visitor.role;
  const int served = servedMeal(role, meal);
  if (!served) refuse("现在没有可领取的大餐");
  progressIn(role, meal).set(key(served), true);
  role.set("nMobility", Roles::mobility(role)->get("nMobility").integer() + meal["stamina"].integer());
  Roles::tell(visitor);
  pushDots(visitor);  // the reply clears the dot, though another meal may wait
  return table({{"nReceiveNum", servedMeal(role, meal) ? 1 : 0}});
}

// ---- the daily share

bool hasShared(Table& role, const Table& activity) { return progressIn(role, activity).has("shared"); }

void claimShare(Visitor& visitor, const Table& activity) {
  if (hasShared(*visitor.role, activity)) refuse("今天的分享奖励已经领取");
  progressIn(*visitor.role, activity).set("shared", true);
  give(visitor, activity["items"]);
}

// ---- the shared fortune: each player who reaches a tier's VIP level is worth one claim to every VIP

struct Vip {
  int id, level;
};

/// Those of the game server from this VIP level on, the latest first: its roles, then some of its rivals.
std::vector<Vip> vipsFrom(Visitor& visitor, int level) {
  std::vector<Vip> vips;
  const Table& ofRivals = activityOf(SHARE)["rivalVipLevels"].table();
  const std::vector<int> rivals = OtherPlayers::rivalsOf(visitor.role->get("nServiceId").integer());
  for (int i = 1; i <= std::min<int>(ofRivals.length(), static_cast<int>(rivals.size())); ++i)
    vips.push_back({rivals[i - 1], ofRivals[i].integer()});
  for (const Value& role : visitor.server.memory().roles().items())
    if (role["nServiceId"] == visitor.role->get("nServiceId"))
      vips.push_back({role["nPlayerId"].integer(), vipLevel(role.table())});
  std::erase_if(vips, [level](const Vip& vip) { return vip.level < level; });
  std::ranges::reverse(vips);
  return vips;
}
int countVips(Visitor& visitor, int level = 1) { return static_cast<int>(vipsFrom(visitor, level).size()); }

int claimsTaken(Table& role, const Value& rowId) {
  return progressIn(role, activityOf(SHARE))[key(rowId)].integerOr(0);
}
void countClaim(Table& role, const Value& rowId) {
  progressIn(role, activityOf(SHARE)).set(key(rowId), claimsTaken(role, rowId) + 1);
}

int tierClaims(Visitor& visitor, const Table& tier) {
  if (vipLevel(*visitor.role) == 0) return 0;
  return countVips(visitor, tier["vipLevel"].integer()) - claimsTaken(*visitor.role, tier["id"]);
}

std::string tierRemark(Visitor& visitor, const Table& tier) {
  if (vipLevel(*visitor.role) == 0) return "成为VIP即可领取";
  if (countVips(visitor, tier["vipLevel"].integer()) == 0) return "暂时无人达到";
  return std::string("可领取").append(std::to_string(tierClaims(visitor, tier))).append("次");
}

/// The next number of VIPs that pays the role; nil when he has had them all.
const Value& nextStep(Table& role) {
  const Table& fortune = activityOf(SHARE);
  return fortune["steps"][claimsTaken(role, fortune["stepsId"]) + 1];
}
bool canClaimStep(Visitor& visitor) {
  const Value& step = nextStep(*visitor.role);
  return !step.isNil() && countVips(visitor) >= step["vips"].integer();
}

/// What the list and the reply to a claim both say of the next step.
Ref<Table> stepReply(Visitor& visitor) {
  const Value& step = nextStep(*visitor.role);
  if (step.isNil()) return table({{"sAllVipContent", "全服奖励已全部领取"}, {"itemsAll", list()}});
  const int vips = countVips(visitor);
  std::string text = "全服VIP达到";
  text.append(step["vips"].toText()).append("人（当前").append(std::to_string(vips)).append("人）");
  return table({{"sAllVipContent", text},
                {"nCurrentVipNum", vips},
                {"nTotalVipNum", step["vips"]},
                {"itemsAll", step["items"]}});
}

std::string latestNames(Visitor& visitor, int level) {
  constexpr size_t named = 3;
  std::vector<Vip> vips = vipsFrom(visitor, level);
  vips.resize(std::min(named, vips.size()));
  std::string names;
  for (const Vip& vip : vips)
    names.append(names.empty() ? "" : "|")
        .append(OtherPlayers::byId(visitor, vip.id)->get("sPlayerName").text());
  return names;
}

Ref<Table> fortuneList(Visitor& visitor, const Table&) {
  const Table& fortune = activityOf(SHARE);
  auto rows = list();
  for (const Value& tier : fortune["rows"].table().items())
    rows->append(table({{"nShareId", tier["id"]},
                        {"sShareTitleIcon", ""},
                        {"nShareVipLevel", tier["vipLevel"]},
                        {"sShareContent", tier["title"]},
                        {"nItemSplit", tier["items"].table().length()},
                        {"sReceiveRemark", tierRemark(visitor, tier.table())},
                        {"nReceiveNum", tierClaims(visitor, tier.table())},
                        {"sPlayerName", latestNames(visitor, tier["vipLevel"].integer())}}));
  Ref<Table> reply = stepReply(visitor);
  reply->set("tiers", rows);
  reply->set("items", itemsOf(fortune["rows"].table()));
  reply->set("nAllShareVipId", fortune["stepsId"]);
  reply->set("bIsReceiveItem", canClaimStep(visitor));
  reply->set("sReceiveTip", "人人可领");
  return reply;
}

Ref<Table> vipList(Visitor& visitor, const Table& request) {
  auto rows = list();
  for (const Vip& vip : vipsFrom(visitor, std::max(1, request["nVipLevel"].integer()))) {
    const Ref<Table> player = OtherPlayers::byId(visitor, vip.id);
    rows->append(table({{"nPlayerId", vip.id},
                        {"sPlayerName", player->get("sPlayerName")},
                        {"nPlayerLevel", player->get("nPlayerLevel")},
                        {"nPlayerSex", player->get("nPlayerSex")},
                        {"nVipLevel", vip.level}}));
  }
  return table({{"players", rows}});
}

Ref<Table> claimStep(Visitor& visitor, const Value& rowId) {
  if (!canClaimStep(visitor)) refuse("不能领取");
  give(visitor, nextStep(*visitor.role)["items"]);
  countClaim(*visitor.role, rowId);
  Ref<Table> reply = stepReply(visitor);
  reply->set("items", reply->get("itemsAll"));  // here their details travel under the plain name
  reply->set("nShareType", 1);
  reply->set("nReceiveNum", canClaimStep(visitor) ? 1 : 0);
  return reply;
}

Ref<Table> claimTier(Visitor& visitor, const Value& rowId) {
  const Table* tier = rowWhere(activityOf(SHARE)["rows"].table(), "id", rowId);
  if (!tier || tierClaims(visitor, *tier) <= 0) refuse("不能领取");
  countClaim(*visitor.role, rowId);
  give(visitor, tier->get("items"));
  return table({{"nReceiveNum", tierClaims(visitor, *tier)}, {"sReceiveRemark", tierRemark(visitor, *tier)}});
}

// ---- all types

Ref<Table> claim(Visitor& visitor, const Table& request) {
  const Value& id = request["nReceiveId"];
  switch (const int type = request["nReceiveType"].integer()) {
    case MONTH:
      MonthCards::claim(visitor, id.integer());
      return table();
    case CHICKEN:
      return eat(visitor, activityOf(type, id));
    case SHARE:
      return id == activityOf(type)["stepsId"] ? claimStep(visitor, id) : claimTier(visitor, id);
    case DAILYSHARE:
      claimShare(visitor, activityOf(type, id));
      return table();
    case TIMELIMIT:
    case RETURNED: {
      const Table& row = advance(*visitor.role, type, id, toClaim);
      give(visitor, row["items"], row["multiple"].integerOr(1));
      pushDots(visitor);  // the reply clears the dot, though another shared row may wait
      return table();
    }
  }
  refuse("不能领取");
}

/// The fashion event has a window of its own, and no tab.
bool hasTab(const Table& activity) { return activity["menu"] != "Fashion"; }

bool canClaim(Visitor& visitor, const Table& activity) {
  Table& role = *visitor.role;
  if (!hasTab(activity)) return Outfits::canActivateAny(role);
  auto anyRow = [&](auto test) { return std::ranges::any_of(activity["rows"].table().items(), test); };
  switch (activity["type"].integer()) {
    case MONTH:
      return MonthCards::canClaim(role, firstCard);
    case CHICKEN:
      return servedMeal(role, activity) > 0;
    case SHARE:
      return canClaimStep(visitor) ||
             anyRow([&](const Value& tier) { return tierClaims(visitor, tier.table()) > 0; });
    case DAILYSHARE:
      return !hasShared(role, activity);
    case TIMELIMIT:
    case RETURNED:
      return anyRow([&](const Value& row) { return waits(statusOf(role, activity, row.table())); });
  }
  return false;
}

Ref<Table> listRow(Visitor& visitor, const Table& activity) {
  enum { notOpened, notCollected, collected };
  auto row = table({{"nActivitiesId", activity["id"]},
                    {"nActivitiesType", activity["type"]},
                    {"sTitle", activity["title"]},
                    {"sTitleIcon", ""},
                    {"sTitleContentIcon", ""},
                    {"sBgIcon", activity["picture"]},
                    {"sTitleTime", activity["run"].textOr("长期")},
                    {"sActivitiesContent", activity["text"].textOr("")},
                    {"sActivitiesReamrk", activity["remark"].textOr("")},
                    {"nReceiveStatus", canClaim(visitor, activity) ? notCollected : collected},
                    {"bIsRenew", false}});
  if (activity["type"] != MONTH) return row;
  const int daysLeft = MonthCards::daysLeft(*visitor.role, firstCard);
  if (daysLeft == 0) row->set("nReceiveStatus", notOpened);
  if (daysLeft > 0) {
    row->set("sActivitiesReamrk", std::string("剩余").append(std::to_string(daysLeft)).append("天"));
    row->set("bIsRenew", MonthCards::canBuy(*visitor.role, firstCard));
  }
  return row;
}

Ref<Table> activityList(Visitor& visitor, const Table&) {
  auto rows = list();
  for (const Value& activity : activities().items())
    if (hasTab(activity.table())) rows->append(listRow(visitor, activity.table()));
  return table({{"activities", rows}});
}

// ---- red dots. The role remembers which of them his client has been told.

Table& toldDots(Table& role) { return Roles::part(role, "activityDots"); }

Ref<Table> dots(Visitor& visitor) {
  auto ids = list(), claimable = list();
  for (const Value& activity : activities().items()) {
    const bool isSet = canClaim(visitor, activity.table());
    toldDots(*visitor.role).set(key(activity["id"]), isSet);
    ids->append(activity["id"]);
    claimable->append(isSet);
  }
  return table({{"vnActivitiesId", ids}, {"vbIsReceive", claimable}});
}

Ref<Table> askedDots(Visitor& visitor, const Table&) { return dots(visitor); }
void pushDots(Visitor& visitor) { visitor.push(ACTIVITIES_GetActivitiesStatusOk, dots(visitor)); }

void tellStatus(Visitor& visitor, Table& reply) {
  for (const Ref<Table> all = dots(visitor); auto [field, values] : *all) reply.set(field, values);
  auto special = list();
  for (const char* menu : {"Fashion", "RechargeWelfare"}) {
    const Table* activity = rowWhere(activities(), "menu", menu);
    special->append(activity ? activity->get("id") : Value(0));
  }
  reply.set("vnSpecialActivitiesId", special);
}

/// A dot that comes is pushed by itself; when one goes, all are told anew.
void watchDots(Visitor& visitor) {
  Table& told = toldDots(*visitor.role);
  bool hasOneGone = false;
  for (const Value& activity : activities().items()) {
    const std::string id = key(activity["id"]);
    if (!told.has(id) || told[id] == canClaim(visitor, activity.table())) continue;
    if (told[id].truthy()) {
      hasOneGone = true;
    } else {
      told.set(id, true);
      visitor.push(ACTIVITIES_ActivitiesStatusChanged, table({{"nActivitiesId", activity["id"]}}));
    }
  }
  if (hasOneGone) pushDots(visitor);
}

const Answers answers = {
    {ACTIVITIES_GetActivitiesList, activityList}, {ACTIVITIES_GetActivitiesStatus, askedDots},
    {ACTIVITIES_GetActivitiesContent, content},   {ACTIVITIES_GetRechargeContent, rebate},
    {ACTIVITIES_GetShareVipList, fortuneList},    {ACTIVITIES_GetVipPlayerList, vipList},
    {ACTIVITIES_ShareContent, shareRow},          {ACTIVITIES_ReceiveItem, claim},
};
const Feature feature({.status = tellStatus, .watch = watchDots});
}  // namespace
