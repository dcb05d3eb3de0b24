// The bio-base: data/server/biobase.json has its board. Its stages are passed in their order with bullets
// that only clips bring back; each day all of it begins anew.
#include <algorithm>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char *boardFile = "server/biobase.json", *mode = "bio";
constexpr int freeClips = 3, clipsBought = 3, clipPrice = 20, seconds = 180;

/// {passed, clips, hasBought, fired: bullets by the id of the gun}
Table& runOf(Table& role) {
  Table& today = Roles::today(role);
  if (!today.has(mode)) today.set(mode, table({{"passed", 0}, {"clips", freeClips}, {"fired", table()}}));
  return today[mode].table();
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

// ---- the board

Ref<Table> board(Visitor& visitor, const Table&) {
  constexpr int chest = 1;
  const Ref<Table> all = DataFiles::read(boardFile);
  const int passed = runOf(*visitor.role)["passed"].integer();
  auto stages = table();
  for (const Value& stage : all->get("stages").table().items())
    stages->append(table({{"nPointsNum", stages->length() + 1},
                          {"nPointsId", stage["id"]},
                          {"sPointsName", stage["name"]},
                          {"sPointsIcon", stage["icon"]},
                          {"nPointsResistance", 0},
                          {"nPointsBossLevel", stage["level"]},
                          {"bPointsIsPass", stages->length() < passed},
                          {"bPointsIsReceive", stages->length() < passed},
                          {"nPointsRewardType", chest}}));
  return table({{"stages", stages}, {"nMaxPointsNum", passed}});
}

Ref<Table> beginStage(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> stage = stageOf(request);
  Roles::checkLevel(role, DataFiles::read(boardFile)->get("opensAt"));
  if (request["nPointsNum"] != runOf(role)["passed"]) refuse("现在不能挑战这一关");
  Ref<Table> reply = Levels::map(*stage, boardFile, request["sUpdateTime"]);
  reply->set("nPointsTime", seconds);
  Battles::begin(role, mode, stage->get("id"));
  return reply;
}

/// The reward behind a stage comes with the victory.
Ref<Table> passStage(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> stage = stageOf(request);
  Battles::win(role, mode, stage->get("id"));
  for (int i = 1; i <= request["vnPlayerItemId"].table().length(); ++i)
    noteFired(role, request["vnPlayerItemId"][i], request["vnBulletCount"][i]);
  if (!request["bIsPass"].truthy()) return table();
  Table& run = runOf(role);
  run.set("passed", request["nPointsNum"].integer() + 1);
  run.set("clips", run["clips"].integer() + 1);
  Roles::give(role, stage->get("reward").table());
  Roles::tell(visitor);
  return table();
}

// ---- guns

Ref<Table> gunList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Ref<Table> guns = gunsOf(role), fired = table();
  for (const Value& gun : guns->items()) fired->append(firedWith(role, gun["playerItemId"]));
  return table({{"items", guns},
                {"vnBulletCount", fired},
                {"nClipCount", runOf(role)["clips"]},
                {"sFillRemark", "一个弹夹可以装满一把枪"},
                {"bIsBuyClip", runOf(role)["hasBought"].truthy()},
                {"nBuyClipTicket", clipPrice},
                {"nBuyClipNum", clipsBought}});
}

Ref<Table> changeGun(Visitor& visitor, const Table& request) {
  noteFired(*visitor.role, request["nPlayerItemId"], request["nBulletCount"]);
  return table();
}

Ref<Table> fillGun(Visitor& visitor, const Table& request) {
  Table& run = runOf(*visitor.role);
  if (run["clips"].integer() <= 0) refuse("弹夹不足");
  if (firedWith(*visitor.role, request["nPlayerItemId"]) == 0) refuse("子弹已满");
  run["fired"].table().remove(request["nPlayerItemId"].toText());
  run.set("clips", run["clips"].integer() - 1);
  return table({{"nPlayerItemId", request["nPlayerItemId"]}, {"nClipCount", run["clips"]}});
}

Ref<Table> buyClips(Visitor& visitor, const Table&) {
  Table& run = runOf(*visitor.role);
  if (run["hasBought"].truthy()) refuse("今日已购买过弹夹");
  Roles::spendTickets(*visitor.role, clipPrice);
  run.set("hasBought", true);
  run.set("clips", run["clips"].integer() + clipsBought);
  Roles::tell(visitor);
  return table({{"nClipCount", run["clips"]}});
}

const Answers answers = {
    {POINTS_GetBiochemistryList, board},
    {POINTS_BeginBiochemistryPoints, beginsBattle<beginStage>},
    {POINTS_PassBiochemistryPoints, paidOnce<passStage>},
    {POINTS_GetChangeGunList, gunList},
    {POINTS_ChangeGun, changeGun},
    {POINTS_FilledBullet, fillGun},
    {POINTS_BuyBiochemistryClip, buyClips},
};

}  // namespace
