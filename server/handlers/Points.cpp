// What players are told of chapters, stages and towns.
#include <algorithm>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "platform/io/files.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"
#include "server/Items.h"

namespace {
using namespace ProtocolDefine;

constexpr int normalStage = 1;

Ref<Table> chapterList(Visitor& visitor, const Table&) {
  Campaign campaign(*visitor.role);
  const std::string time = campaign.updateTime();
  auto rows = table();
  for (const Value& chapter : campaign.chapters()) {
    auto features = table();
    for (const Value& feature : campaign.forecast(chapter.table()))
      features->append(table({{"sOpenFunctionNumberIcon", feature["stage"].toText()},
                              {"sOpenFunctionIcon", feature["icon"]},
                              {"sOpenFunctionTitle", feature["name"]}}));
    rows->append(table({{"nChapterId", chapter["id"]},
                        {"sChapterName", chapter["name"]},
                        {"nTotalStar", Campaign::possibleStars(chapter.table())},
                        {"nScenesId", chapter["id"]},
                        {"sIcon", chapter["icon"]},
                        {"bIsPass", campaign.isPassed(chapter.table())},
                        {"sCoordinate", chapter["at"]},
                        {"sArchitectureIcon", chapter["building"]},
                        {"nNeedLevel", chapter["level"]},
                        {"bIsReceive", campaign.isClaimed(chapter["id"])},
                        {"sUpdateTime", time},
                        {"nSuggestLevel", chapter["level"]},
                        {"nOpenFunctionCount", features->length()},
                        {"features", features}}));
  }
  return table({{"chapters", rows}, {"sNeedLevelRemark", "等级不足"}});
}

/// The stages that the role has reached.
Ref<Table> pointsList(Visitor& visitor, const Table&) {
  Campaign campaign(*visitor.role);
  const Value current = visitor.role->get("nCurrPointsId");
  auto chapters = table();
  for (const Value& chapter : campaign.chapters()) {
    auto stages = table();
    for (const Value& stage : chapter["stages"].table().items()) {
      if (stage["id"].number() > current.number()) break;
      const Table* task = campaign.neededTask(stage.table());
      stages->append(table({{"nPointsId", stage["id"]},
                            {"nPointsType", normalStage},
                            {"sName", stage["name"]},
                            {"sIcon", stage["icon"]},
                            {"nStar", campaign.stars(stage.table())},
                            {"bIsReceive", campaign.canClaim(stage.table())},
                            {"nRoute", 0},
                            {"sCoordinate", stage["at"]},
                            {"sMonsterIcon", stage["icon"]},
                            {"sMonsterRemark", stage["boss"].truthy() ? "1" : ""},
                            {"nNeedLevel", stage["level"]},
                            {"nNeedTaskId", task ? task->get("id") : Value(-1)},
                            {"sTaskName", task ? task->get("name") : Value("")}}));
    }
    if (!stages->empty())
      chapters->append(table({{"nChapterId", chapter["id"]},
                              {"nGroupNum", stages->length()},
                              {"nHasStar", campaign.starsIn(chapter.table())},
                              {"bIsFullStar", campaign.hasAllStars(chapter.table())},
                              {"stages", stages}}));
  }
  return table({{"chapters", chapters}});
}

Ref<Table> pointsInfo(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  const Table& stage = campaign.stage(request["nPointsId"]);
  const Table* chapter = campaign.chapterOf(stage);
  Ref<Table> reply = campaign.detail(stage);
  const std::string time = campaign.updateTime();
  reply->set("sUpdateTime", time);
  reply->set("bHasData", request["sUpdateTime"] != time);
  reply->set("bChapterIsReceive", chapter && campaign.isClaimed(chapter->get("id")));
  reply->set("nChapterHasStar", chapter ? campaign.starsIn(*chapter) : 0);
  reply->set("nSuggestCombat", Campaign::suggestedCombat(stage));
  reply->set("nSuggestCombatStar", Campaign::suggestedCombat(stage) * 115 / 100);
  reply->set("nRestTimes", campaign.triesLeft(stage));
  reply->set("nMaxTimes", Campaign::triesPerDay);
  return reply;
}

bool isPetFragment(const Value& drop) {
  return Items::ofKind(drop["id"])->get("type") == GlobalDefine::ItemType::PETFRAGMENTS;
}

Ref<Table> eliteList(Visitor& visitor, const Table&) {
  Campaign campaign(*visitor.role);
  auto rows = table(), items = table();
  for (const Value& elite : campaign.elites()) {
    for (const Value& drop : elite["drops"].table().items()) items->append(drop);
    rows->append(
        table({{"nEliteId", elite["id"]},
               {"sEliteDesc", elite["remark"]},
               {"sEliteName", elite["name"]},
               {"sEliteIcon", elite["icon"]},
               {"nEliteNeedLevel", elite["level"]},
               {"bEliteIsClearance", campaign.stars(elite.table()) > 0},
               {"nEliteConsumeMobility", elite["cost"]},
               {"sEliteMaybeDropRemark", "可能掉落"},
               {"nEliteRewardCount", elite["drops"].table().length()},
               {"nRestTimes", campaign.triesLeft(elite.table())},
               {"nMaxTimes", Campaign::triesPerDay},
               {"nDropPet", std::ranges::any_of(elite["drops"].table().items(), isPetFragment) ? 1 : 0},
               {"nSuggestCombat", Campaign::suggestedCombat(elite.table())}}));
  }
  return table({{"elites", rows}, {"items", items}, {"nRemainTime", Campaign::triesPerDay}});
}

/// The map of a chapter's town; towns without one of their own look like the first.
Ref<Table> chapterInfo(Visitor&, const Table& request) {
  std::string file = "scenes/scene" + request["nChapterId"].toText() + ".json";
  if (!HXFileUtil::isFileExist(file)) file = "scenes/scene1.json";
  const std::string time = DataFiles::timeFrom(HXFileUtil::getFileContent(file).value_or(""));
  const bool isNewer = request["sUpdateTime"] != Value(time);
  return table({{"nChapterId", request["nChapterId"]},
                {"bHasData", isNewer},
                {"vbyChapterData", isNewer ? Value(file) : nil},
                {"sUpdateTime", time}});
}

const Answers answers = {
    {POINTS_GetChapterList, chapterList}, {POINTS_GetPointsList, pointsList},
    {POINTS_GetPointsInfo, pointsInfo},   {POINTS_GetEliteList, eliteList},
    {POINTS_GetChapterInfo, chapterInfo},
};

}  // namespace
