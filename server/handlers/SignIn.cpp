// Gifts for signing in day after day and for VIP levels.
#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

enum DayStatus { taken = 1, notYet, ready };
enum StepStatus { stepNotYet, stepReady, stepTaken };

bool canSign(const Table& role) { return role["signedOn"] != Roles::day(); }

Ref<Table> stepStatuses(Table& role) {
  auto statuses = table();
  const Ref<Table> all = DataFiles::read("server/shop.json");
  for (const Value& step : all->get("signInSteps").table().items())
    statuses->append(Roles::part(role, "signSteps")[step["days"].toText()].truthy() ? stepTaken
                     : role["signedDays"].integerOr(0) >= step["days"].integer()    ? stepReady
                                                                                    : stepNotYet);
  return statuses;
}

/// Seven gifts, one a day; then they begin anew.
Ref<Table> signList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Ref<Table> all = DataFiles::read("server/shop.json");
  Table& gifts = all->get("signIn").table();
  const int signedDays = role["signedDays"].integerOr(0);
  const int thisWeek = canSign(role) ? signedDays % gifts.length() : (signedDays - 1) % gifts.length() + 1;
  auto days = table(), steps = table();
  for (int i = 1; i <= gifts.length(); ++i)
    days->append(table({{"nVipLevel", -1},
                        {"nStatus", i <= thisWeek                        ? taken
                                    : i == thisWeek + 1 && canSign(role) ? ready
                                                                         : notYet},
                        {"nSerialNum", i}}));
  for (const Value& step : all->get("signInSteps").table().items())
    steps->append(
        table({{"nAccDaysStep", step["days"]}, {"sAccRewardDesc", step["remark"]}, {"sAccRewardIcon", ""}}));
  return table({{"items", Value(&gifts)},
                {"days", days},
                {"nCurAccDays", signedDays},
                {"steps", steps},
                {"vnAccRewardStatus", stepStatuses(role)}});
}

Ref<Table> sign(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = DataFiles::read("server/shop.json");
  Table& gifts = all->get("signIn").table();
  const int signedDays = role["signedDays"].integerOr(0), next = signedDays % gifts.length() + 1;
  if (!canSign(role) || request["nSerialNum"] != next) refuse("不能领取");
  role.set("signedOn", Roles::day());
  role.set("signedDays", signedDays + 1);
  Roles::give(role, *list({gifts[next]}));
  Roles::tell(visitor);
  return table({{"vnAccRewardStatus", stepStatuses(role)}});
}

Ref<Table> takeStep(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = DataFiles::read("server/shop.json");
  const Value& place = request["nSerialNum"];
  if (stepStatuses(role)->get(place) != stepReady) refuse("不能领取");
  const Value& step = all->get("signInSteps")[place];
  Roles::part(role, "signSteps").set(step["days"].toText(), true);
  Roles::give(role, step["items"].table());
  return table({{"vnAccRewardStatus", stepStatuses(role)}, {"items", step["items"]}});
}

void tellRedDot(Visitor& visitor, Table& reply) {
  Table& role = *visitor.role;
  if (visitor.isLoggingIn && canSign(role)) role.set("remindedAfterDays", role["signedDays"]);
  const Ref<Table> steps = stepStatuses(role);
  const bool waits = canSign(role) || std::ranges::count(steps->items(), Value(stepReady)) > 0;
  reply.set("bIsSignAward", waits && Roles::isOpen(role, "LoginReward"));
}

/// Reminds, once, a player who has signed in and is still there on the next day. The login does so itself.
void watchNextDay(Visitor& visitor) {
  Table& role = *visitor.role;
  if (visitor.isLoggingIn || !canSign(role) || role["remindedAfterDays"] == role["signedDays"]) return;
  role.set("remindedAfterDays", role["signedDays"]);
  visitor.push(ACTIVITIES_GetSignAwardStatusOk, table({{"bStatus", true}}));
}

// ---- VIP levels

/// The next level whose gifts wait, or that the role has to reach.
int giftLevel(const Table& role) { return role["vipGiftsTaken"].integerOr(0) + 1; }
bool canTakeGifts(const Table& role) { return giftLevel(role) <= role["nPlayerVipLevel"].integerOr(0); }

Ref<Table> vipGifts(Visitor& visitor, const Table&) {
  const Table& role = *visitor.role;
  const Ref<Table> all = DataFiles::read("server/shop.json");
  return table({{"bIsReceive", canTakeGifts(role)},
                {"items", all->get("vipGifts")},
                {"nNextVipLevel", giftLevel(role) + 1},
                {"nCurrVipLevel", giftLevel(role)}});
}

Ref<Table> takeVipGifts(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Ref<Table> all = DataFiles::read("server/shop.json");
  if (!canTakeGifts(role)) refuse("VIP等级不足");
  role.set("vipGiftsTaken", giftLevel(role));
  Roles::give(role, all->get("vipGifts").table());
  return table({{"nNextVipLevel", giftLevel(role)},
                {"bNextIsReceive", canTakeGifts(role)},
                {"items", all->get("vipGifts")}});
}

void tellStatus(Visitor& visitor, Table& reply) {
  tellRedDot(visitor, reply);
  reply.set("nVipActivitiesLevel", giftLevel(*visitor.role));
  reply.set("bIsReceiveVipActivities", canTakeGifts(*visitor.role));
}

const Answers answers = {
    {ACTIVITIES_GetSignAwardList, signList},
    {ACTIVITIES_Sign, sign},
    {ACTIVITIES_SignAcc, takeStep},
    {ACTIVITIES_GetVipActivitiesInfo, vipGifts},
    {ACTIVITIES_ReceiveVipActivities, takeVipGifts},
};
const Feature signIn({.status = tellStatus, .watch = watchNextDay});

}  // namespace
