// A stage is fought or swept, and pays. The role remembers the battle that it has begun: only that one can be
// won.
#include <algorithm>

#include "ClientData/Tables/VipPrivileges.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/PassType.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/Battles.h"
#include "server/Campaign.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Levels.h"
#include "server/OtherPlayers.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/Testers.h"

namespace {
using namespace ProtocolDefine;

int goldOf(const Table& stage) { return 100 + 20 * stage["level"].integer(); }

/// First victories carry the player to the level of the next stage.
int experienceOf(const Table& stage, bool isFirst) {
  return Roles::experienceFor(stage["level"].integer()) / (isFirst ? 1 : 4);
}

// ---- the start

Ref<Table> beginPoints(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Campaign campaign(role);
  const Table& stage = campaign.playable(request["nPointsId"]);
  const Ref<Table> helper =
      request["nFriendId"] == 0 ? nullptr : OtherPlayers::byId(visitor, request["nFriendId"]);
  if (helper && OtherPlayers::assistsLeft(role) <= 0) refuse("今日好友助战次数已用完");
  Ref<Table> reply = Levels::start(stage, request["sUpdateTime"]);
  campaign.spendRuns(stage, 1);
  Battles::begin(role, "stage", stage["id"]).set("helper", request["nFriendId"]);
  Battles::addStamina(*reply, role);
  reply->set("sWeather", stage["weather"].textOr("0"));
  if (helper)
    for (const std::string value : {"Attack", "Defense", "Hp", "Crit", "Accurate"})
      reply->set("nFriendAdd" + value, helper->get("n" + value));
  return reply;
}

// ---- the end

/// Opens the stage after this one and tells of it when the client wants to know.
void openNext(Visitor& visitor, const Campaign& campaign, const Table& passed, bool tell) {
  const Table* next = campaign.next(passed);
  if (!next || passed["id"] != visitor.role->get("nCurrPointsId")) return;
  visitor.role->set("nCurrPointsId", next->get("id"));
  visitor.role->set("nCurrChapterId", campaign.chapterOf(*next)->get("id"));
  if (!tell) return;
  Ref<Table> news = campaign.detail(*next);
  news->set("nPointsId", next->get("id"));
  news->set("sInfoUpdateTime", campaign.updateTime());
  // Packed here already: a settlement that is kept for a second answer leaves such blocks out.
  const Ref<Table> level = Levels::map(*next, "");
  news->set("bHasData", true);
  news->set("vbyPointsData",
            Value::bytes(HXFileUtil::enCryptAndDeflateString(toJson(level->get("vbyPointsData")))));
  news->set("sDataUpdateTime", level->get("sUpdateTime"));
  visitor.push(POINTS_SendPointsInfoOk, news);
}

/// Notes a victory that has met these conditions, pays for it and gives its settlement.
Ref<Table> settle(Visitor& visitor, Campaign& campaign, const Table& stage, const Ref<Table>& met,
                  const Table& loot, bool tellsNext) {
  Table& role = *visitor.role;
  const int experience = experienceOf(stage, campaign.stars(stage) == 0);
  const int stars = campaign.noteVictory(stage, met);
  // The experience comes first: whether a drop is offered for wearing depends on the level.
  Ref<Table> reply = Roles::rewardBattle(visitor, goldOf(stage), experience);
  const Ref<Table> items = Roles::give(role, loot);
  Battles::tellGold(*items, goldOf(stage));
  Roles::tell(visitor);
  openNext(visitor, campaign, stage, tellsNext);
  Battles::addStamina(*reply, role);
  reply->set("nStar", stars);
  reply->set("sPointsName", stage["name"]);
  reply->set("vbFinishStatus", met);
  reply->set("vsFinishContent", Campaign::conditions());
  reply->set("nFriendCheerCount", OtherPlayers::assistsLeft(role));
  reply->set("items", items);
  return reply;
}

Ref<Table> passPoints(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Campaign campaign(role);
  const Value battle = Battles::win(role, "stage", request["nPointsId"]);
  if (request["nFriendId"] != 0 && request["nFriendId"] == battle["helper"]) OtherPlayers::countAssist(role);

  const Table& stage = campaign.stage(request["nPointsId"]);
  const Ref<Table> loot =
      Battles::pickedUp(stage["drops"].table(), request["vnItemId"].table(), request["vnItemNum"].table());
  return settle(visitor, campaign, stage, campaign.conditionsMet(request), *loot,
                request["bIsSend"].truthy());
}

Ref<Table> failPoints(Visitor& visitor, const Table&) {
  visitor.role->remove("battle");
  return table();
}

/// The settlement of the introduction, which is played once.
Ref<Table> newTeaching(Visitor& visitor, const Table&) {
  const bool first = visitor.role->get("bIsNew").truthy();
  visitor.role->set("bIsNew", false);
  constexpr int gold =
      12 * 400;  // about the coins that a player picks up there; the request doesn't count them
  return Roles::reward(visitor, first ? gold : 0, first ? 50 : 0);
}

// ---- testers

/// 0 for a defeat. By power, the recommended combat power wins all stars and less loses.
int starsWanted(const Table& role, const Table& stage, int passType) {
  if (passType < PassType::byPower || passType > PassType::defeat) refuse("没有这种结算方式");
  if (passType == PassType::byPower)
    return role["nCombat"].integer() >= Campaign::suggestedCombat(stage) ? Campaign::topStars : 0;
  return passType == PassType::defeat ? 0 : passType - PassType::oneStar + 1;
}

/// Costs and pays as the battle would. A victory is answered by its settlement alone.
Ref<Table> quickPass(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Testers::check(role);
  Campaign campaign(role);
  const Table& stage = campaign.playable(request["nPointsId"]);
  const int stars = starsWanted(role, stage, request["nPassType"].integer());
  campaign.spendRuns(stage, 1);
  Deeds::note(role, "fought stage");
  if (stars == 0) return Roles::mobility(role);
  Deeds::noteVictory(role, "stage", stage["id"]);
  const Ref<Table> met = list({true, stars > 1, stars > 2});
  visitor.ahead.push_back(
      {POINTS_PassPointsOk, settle(visitor, campaign, stage, met, stage["drops"].table(), true)});
  return nullptr;
}

void tellTester(Visitor& visitor, Table&) {
  if (Testers::isOne(*visitor.role)) visitor.push(POINTS_SendRunChart, table({{"bIsOpen", true}}));
}

// ---- sweeps

/// A sweep costs what fighting would, and a ticket or diamonds.
void payForSweeps(Table& role, Campaign& campaign, const Table& stage, int runs) {
  const int tickets = role["nRaidsVolume"].integerOr(0);
  const int diamonds = tickets >= runs ? 0 : runs * Roles::setting("nRaidsCostTicket");
  if (tickets < runs) Privileges::require(role, VipProcess::VIPPRIVILAGE_NORMALRAIDS);
  if (role["nPlayerTickets"].integer() < diamonds) refuse("钻石不足");
  campaign.spendRuns(stage, runs);
  Roles::spendTickets(role, diamonds);
  if (tickets >= runs) role.set("nRaidsVolume", tickets - runs);
}

/// Each run gives all that the stage has.
Ref<Table> raidPoints(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Campaign campaign(role);
  const Table& stage = campaign.playable(request["nPointsId"]);
  const int count = request["nRaidsNum"].integer();
  if (count < 1 || count > Campaign::triesPerDay) refuse("不能扫荡");
  if (campaign.chapterOf(stage) && campaign.stars(stage) < Campaign::topStars) refuse("三星通关后才能扫荡");
  if (campaign.stars(stage) == 0) refuse("通关后才能扫荡");
  payForSweeps(role, campaign, stage, count);
  Deeds::noteVictory(role, "stage", stage["id"], count);

  const int gold = goldOf(stage), experience = experienceOf(stage, false);
  auto runs = table(), items = table(), pieces = table();
  for (int i = 0; i < count; ++i) {
    const Value before = role["nPlayerLevel"];
    const Ref<Table> given = Roles::give(role, stage["drops"].table());
    Roles::reward(visitor, gold, experience);
    runs->append(table({{"sGoldBonus", std::to_string(gold)},
                        {"sExpBonus", std::to_string(experience)},
                        {"sLevelUp", role["nPlayerLevel"] == before ? "" : role["nPlayerLevel"].toText()},
                        {"nItemNum", given->length()}}));
    for (const Value& item : given->items()) {
      items->append(item);
      pieces->append(item["count"]);
    }
  }
  Ref<Table> reply = table({{"runs", runs}, {"items", items}, {"vnItemCount", pieces}});
  Battles::addStamina(*reply, role);
  return reply;
}

/// Who still sees yesterday's tries, or has lost the reply to his last purchase, doesn't pay for nothing.
void renewTries(Visitor& visitor, int, const Value& stageId) {
  const Campaign campaign(*visitor.role);
  if (campaign.triesLeft(campaign.stage(stageId)) > 0) refuse("还有挑战次数，无需购买");
  Roles::today(*visitor.role).remove(Roles::triesKey(stageId));
}

/// Adds a day's tries to one elite stage, or for the id 0 to each of them.
void addEliteTries(Visitor& visitor, int, const Value& eliteId) {
  const Campaign campaign(*visitor.role);
  if (eliteId != 0 && campaign.chapterOf(campaign.stage(eliteId))) refuse("没有这个关卡");
  for (const Value& elite : campaign.elites())
    if (eliteId == 0 || eliteId == elite["id"])
      Battles::addTries(*visitor.role, elite["id"], Campaign::triesPerDay);
}

const Feature stages({.status = tellTester,
                      .singles = {{VipProcess::ShopItem::StageTries, renewTries},
                                  {VipProcess::ShopItem::EliteTries, addEliteTries}}});

const Answers answers = {
    {POINTS_BeginPoints, beginsBattle<beginPoints>},
    {POINTS_PassPoints, paidOnce<passPoints>},
    {POINTS_FailPoints, failPoints},
    {POINTS_SendNewTeaching, newTeaching},
    {POINTS_RaidsPoints, raidPoints},
    {POINTS_QuickPassPoints, quickPass},
};

}  // namespace
