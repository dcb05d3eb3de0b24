// The bio-base: data/server/biobase.json has its board. Its stages are passed in their order with bullets
// that only clips bring back, until the player resets it. Each has a reward that waits to be claimed.
#include <algorithm>

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/LocalTime.h"
#include "server/Privileges.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char *boardFile = "server/biobase.json", *mode = "bio", *resets = "bioResets",
                     *clipsField = "bioClips";
constexpr int freeClips = 3, clipsBought = 3, clipPrice = 20, seconds = 180;
constexpr int injurySeconds = 80, curePrice = 10, freeResets = 1, ticketsPerSweep = 1;

/// What outlasts a reset: {run, best: the most stages ever passed, guns: how many were completed, healedAt}
Table& careerOf(Table& role) { return Roles::part(role, mode); }

void beginRun(Table& role) {
  careerOf(role).set("run", table({{"passed", 0}, {"claimed", table()}, {"fired", table()}}));
  role.set(clipsField, freeClips);
}

/// {passed, claimed: by the place of the stage, hasBought, fired: bullets by the id of the gun}
Table& runOf(Table& role) {
  if (!careerOf(role).has("run")) beginRun(role);
  return careerOf(role)["run"].table();
}

/// The client tells nothing of a stage whose time is up: it is lost without a result.
void noteTimeOut(Table& role) {
  if (!Battles::hasBegun(role, mode)) return;
  Table& battle = role["battle"].table();
  const double until = battle["until"].numberOr(0);
  if (until == 0 || until > static_cast<double>(Clock::seconds())) return;
  battle.remove("until");  // a late result still counts
  careerOf(role).set("healedAt", until + injurySeconds);
}

int injuryLeft(Table& role) {
  noteTimeOut(role);
  return secondsUntil(careerOf(role)["healedAt"], injurySeconds);
}

Ref<Table> gunsOf(const Table& role) {
  auto guns = table();
  for (auto place : {"worn", "bag"})
    for (const Value& item : role[place].table().items())
      if (Items::whole(item.table())->get("type") == GlobalDefine::ItemType::GUN) guns->append(item);
  return guns;
}

int firedWith(Table& role, const Value& gun) { return runOf(role)["fired"][gun.toText()].integerOr(0); }

void noteFired(Table& role, const Value& gun, const Value& bullets) {
  const Ref<Table> guns = gunsOf(role);
  if (std::ranges::none_of(guns->items(), [&](const Value& own) { return own["playerItemId"] == gun; }))
    return;
  const Value sum = firedWith(role, gun) + std::max(0.0, bullets.numberOr(0));
  runOf(role)["fired"].table().set(gun.toText(), sum.integerOr(0));
}

Ref<Table> stageOf(const Table& request) {
  return Battles::numbered(boardFile, "stages", request["nPointsNum"], request);
}

// ---- the gun that is being collected

Ref<Table> fragmentOf(Table& role) {
  const Table& fragments = DataFiles::kept(boardFile)["fragments"].table();
  return Items::ofKind(fragments[careerOf(role)["guns"].integerOr(0) % fragments.length() + 1]);
}

Ref<Table> collectedGun(Visitor& visitor, const Table&) {
  const Ref<Table> fragment = fragmentOf(*visitor.role);
  return table({{"item", table({{"id", fragment->get("makes")}})},
                {"nItemCurrNum", Bag::countOf(*visitor.role, fragment->get("id"))},
                {"nItemNeedNum", fragment->get("composeCount")}});
}

/// Makes the gun when the bag has its fragments. Gives its id, else -1.
int completeGun(Table& role) {
  const Ref<Table> fragment = fragmentOf(role);
  const int needed = fragment->get("composeCount").integer(), gun = fragment->get("makes").integer();
  if (Bag::countOf(role, fragment->get("id")) < needed) return -1;
  Bag::takeOut(role, Value(Bag::itemOfKind(role, fragment->get("id"))["playerItemId"]), needed);
  Roles::addItem(role, gun, 1);
  careerOf(role).set("guns", careerOf(role)["guns"].integerOr(0) + 1);
  return gun;
}

// ---- the board

int resetsPerDay(const Table& role) {
  return freeResets + Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_SHENGHUACOUNT).value_or(0);
}
int resetsLeft(Table& role) { return Battles::triesLeft(role, resets, resetsPerDay(role)); }

Ref<Table> board(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Table& run = runOf(role);
  auto stages = table();
  for (const Value& stage : DataFiles::kept(boardFile)["stages"].table().items()) {
    const int place = stages->length();
    stages->append(table({{"nPointsNum", place + 1},
                          {"nPointsId", stage["id"]},
                          {"sPointsName", stage["name"]},
                          {"sPointsIcon", stage["icon"]},
                          {"nPointsResistance", stage["resistance"]},
                          {"nPointsBossLevel", stage["level"]},
                          {"bPointsIsPass", place < run["passed"].integer()},
                          {"bPointsIsReceive", run["claimed"][std::to_string(place)].truthy()},
                          {"nPointsRewardType", stage["rewardType"]}}));
  }
  Ref<Table> reply = collectedGun(visitor, request);
  reply->set("stages", stages);
  reply->set("nMaxPointsNum", careerOf(role)["best"].integerOr(0));
  reply->set("nSkipPointsNum", careerOf(role)["best"].integerOr(0));
  reply->set("nNeedRaidsVolume", ticketsPerSweep);
  reply->set("nResetCount", resetsLeft(role));
  reply->set("sResetTip", "重置后将从第一关重新开始，子弹和弹夹恢复，未领取的奖励不会保留。确定重置吗？");
  return reply;
}

Ref<Table> resetBoard(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  if (runOf(role)["passed"] == 0 && runOf(role)["fired"].table().empty() &&
      role[clipsField].integer() >= freeClips)
    refuse("还没有开始挑战，无需重置");
  if (resetsLeft(role) <= 0) refuse("今日重置次数已用完");
  Battles::addTries(role, resets, -1);
  beginRun(role);
  if (Battles::hasBegun(role, mode)) Battles::finish(role, mode);
  return table({{"nResetCount", resetsLeft(role)}});
}

void giveResets(Visitor& visitor, int amount, const Value&) {
  Battles::addTries(*visitor.role, resets, amount);
}

// ---- stages

/// Refuses any but the next one.
Ref<Table> nextStage(Table& role, const Table& request) {
  Ref<Table> stage = stageOf(request);
  Roles::checkOpen(role, "Biobase");
  if (request["nPointsNum"] != runOf(role)["passed"]) refuse("现在不能挑战这一关");
  return stage;
}

void notePassed(Table& role, const Table& request) {
  const int passed = request["nPointsNum"].integer() + 1;
  runOf(role).set("passed", passed);
  careerOf(role).set("best", std::max(passed, careerOf(role)["best"].integerOr(0)));
  Deeds::noteVictory(role, mode, request["nPointsId"]);
}

Ref<Table> beginStage(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> stage = nextStage(role, request);
  if (injuryLeft(role) > 0) refuse("角色受伤中，请等待恢复");
  Ref<Table> reply = Levels::map(*stage, request["sUpdateTime"]);
  reply->set("nPointsTime", seconds);
  Battles::begin(role, mode, stage->get("id")).set("until", Clock::seconds() + seconds);
  return reply;
}

Ref<Table> passStage(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value battle = Battles::finish(role, mode, stageOf(request)->get("id"));
  const Table& emptied = Roles::part(battle.table(), "emptied");
  // A gun that ran dry, and is in the hand no more, comes once again with its largest load.
  for (int i = 1; i <= request["vnPlayerItemId"].table().length(); ++i)
    if (const Value& gun = request["vnPlayerItemId"][i], &bullets = request["vnBulletCount"][i];
        emptied[gun.toText()] != bullets)
      noteFired(role, gun, bullets);
  if (request["bIsPass"].truthy()) {
    notePassed(role, request);
    careerOf(role).remove("healedAt");
  } else {
    careerOf(role).set("healedAt", Clock::seconds() + injurySeconds);
  }
  return table();
}

Ref<Table> sweepStage(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  nextStage(role, request);
  noteTimeOut(role);
  if (request["nPointsNum"].integer() >= careerOf(role)["best"].integerOr(0)) refuse("通关过的关卡才能扫荡");
  const int tickets = role["nRaidsVolume"].integerOr(0) - ticketsPerSweep;
  if (tickets < 0) refuse("扫荡券不足");
  role.set("nRaidsVolume", tickets);
  if (Battles::hasBegun(role, mode)) Battles::finish(role, mode);
  notePassed(role, request);
  return table();
}

Ref<Table> cure(Visitor& visitor, const Table&) {
  if (injuryLeft(*visitor.role) == 0) refuse("伤势已经恢复");
  Roles::spendTickets(*visitor.role, curePrice);
  careerOf(*visitor.role).remove("healedAt");
  Roles::tell(visitor);
  return table();
}

// ---- rewards

const Value& rewardedStage(const Table& request) {
  const Value& stage = DataFiles::kept(boardFile)["stages"][request["nPointsNum"].number() + 1];
  if (!stage.isTable()) refuse("没有这个关卡");
  return stage;
}

/// A chest holds more for a VIP.
Ref<Table> rewardOf(Table& role, const Value& stage) {
  constexpr int all = 100;
  const int percent = stage["rewardType"] == GlobalDefine::tBioMonster::CHEST
                          ? Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_SHENGHUA).value_or(all)
                          : all;
  auto items = table();
  if (stage["rewardType"] == GlobalDefine::tBioMonster::GUNCHIP)
    items->append(table({{"id", fragmentOf(role)->get("id")}, {"count", 1}}));
  for (const Value& item : stage["reward"].table().items())
    items->append(table({{"id", item["id"]}, {"count", item["count"].integer() * percent / all}}));
  return items;
}

Ref<Table> previewReward(Visitor& visitor, const Table& request) {
  return table({{"items", rewardOf(*visitor.role, rewardedStage(request))}});
}

Ref<Table> claimReward(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value &stage = rewardedStage(request), &place = request["nPointsNum"];
  Table& claimed = runOf(role)["claimed"].table();
  if (place.integer() >= runOf(role)["passed"].integer()) refuse("请先通关这一关");
  if (claimed.has(place.toText())) refuse("奖励已领取");
  claimed.set(place.toText(), true);
  const Ref<Table> items = Roles::give(role, *rewardOf(role, stage));
  const int gun = stage["rewardType"] == GlobalDefine::tBioMonster::GUNCHIP ? completeGun(role) : -1;
  Roles::tell(visitor);
  return table({{"items", items}, {"nNewGunId", gun}});
}

// ---- guns

Ref<Table> gunList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Ref<Table> guns = gunsOf(role), fired = table();
  for (const Value& gun : guns->items()) fired->append(firedWith(role, gun["playerItemId"]));
  const bool hasBought = runOf(role)["hasBought"].truthy();
  return table({{"items", guns},
                {"vnBulletCount", fired},
                {"nClipCount", role[clipsField]},
                {"nHurtTime", injuryLeft(role)},
                {"nBuyHurtTicket", curePrice},
                {"sFillRemark", "一个弹夹可以装满一把枪"},
                {"bIsBuyClip", hasBought},
                {"nBuyClipTicket", clipPrice},
                {"nBuyClipNum", clipsBought}});
}

/// One that has run dry.
Ref<Table> changeGun(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value &gun = request["nPlayerItemId"], &bullets = request["nBulletCount"];
  noteFired(role, gun, bullets);
  if (!Battles::hasBegun(role, mode)) return table();
  Table& emptied = Roles::part(role["battle"].table(), "emptied");
  emptied.set(gun.toText(), std::max(emptied[gun.toText()].numberOr(0), bullets.numberOr(0)));
  return table();
}

Ref<Table> fillGun(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  if (firedWith(role, request["nPlayerItemId"]) == 0) refuse("子弹已满");
  if (role[clipsField].integer() <= 0) refuse("弹夹不足");
  runOf(role)["fired"].table().remove(request["nPlayerItemId"].toText());
  role.set(clipsField, role[clipsField].integer() - 1);
  return table({{"nPlayerItemId", request["nPlayerItemId"]}, {"nClipCount", role[clipsField]}});
}

Ref<Table> buyClips(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  if (runOf(role)["hasBought"].truthy()) refuse("重置前只能购买一次弹夹");
  Roles::spendTickets(role, clipPrice);
  runOf(role).set("hasBought", true);
  role.set(clipsField, role[clipsField].integer() + clipsBought);
  Roles::tell(visitor);
  return table({{"nClipCount", role[clipsField]}});
}

const Answers answers = {
    {POINTS_GetBiochemistryList, board},
    {POINTS_BeginBiochemistryPoints, beginsBattle<beginStage>},
    {POINTS_PassBiochemistryPoints, paidOnce<passStage>},
    {POINTS_GetChangeGunList, gunList},
    {POINTS_ChangeGun, changeGun},
    {POINTS_FilledBullet, fillGun},
    {POINTS_BuyBiochemistryClip, buyClips},
    {POINTS_ResetBiochemistryPoints, resetBoard},
    {POINTS_RaidsBiochemistryPoints, sweepStage},
    {POINTS_ResetHurtCoolTime, cure},
    {POINTS_PreviewBiochemistryReward, previewReward},
    {POINTS_ReceiveBiochemistryReward, claimReward},
    {POINTS_GetGunCollectInfo, collectedGun},
};
const Feature bioBase({.singles = {{VipProcess::ShopItem::BioBaseReset, giveResets}}});
}  // namespace
