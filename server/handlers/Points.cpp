// Chapters and stages: data/server/chapters.json says what there is, the role how far it has come.
#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "platform/files.h"
#include "server/DataFiles.h"
#include "server/Levels.h"
#include "server/Replies.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char* chaptersFile = "server/chapters.json";
constexpr int topStars = 3, normalStage = 1, eliteStage = 2, triesPerDay = 10;

/// All chapters, with a question for what a role has reached in them.
class Campaign {
 public:
  explicit Campaign(Table& role) : role_(role), world_(DataFiles::read(chaptersFile)) {}

  std::span<const Value> chapters() const { return world_->get("chapters").table().items(); }
  std::span<const Value> elites() const { return world_->get("elites").table().items(); }

  const Table& chapter(const Value& id) const {
    for (const Value& chapter : chapters())
      if (chapter["id"] == id) return chapter.table();
    refuse("没有这个章节");
  }
  /// The stage, and its chapter; an elite stage has none.
  std::pair<const Table*, const Table*> stage(const Value& id) const {
    for (const Value& chapter : chapters())
      for (const Value& stage : chapter["stages"].table().items())
        if (stage["id"] == id) return {&stage.table(), &chapter.table()};
    for (const Value& elite : elites())
      if (elite["id"] == id) return {&elite.table(), nullptr};
    refuse("没有这个关卡");
  }

  /// The stage, when the role may play it.
  const Table& playable(const Value& id) const {
    auto [stage, chapter] = this->stage(id);
    if (chapter ? id.number() > role_["nCurrPointsId"].number()
                : stage->get("level").number() > role_["nPlayerLevel"].number())
      refuse("关卡未开放");
    return *stage;
  }

  int stars(const Table& stage) const { return role_["stars"][stage["id"].toText()].integerOr(0); }
  int starsIn(const Table& chapter) const {
    int sum = 0;
    for (const Value& stage : chapter["stages"].table().items()) sum += stars(stage.table());
    return sum;
  }
  static int possibleStars(const Table& chapter) { return chapter["stages"].table().length() * topStars; }
  bool hasAllStars(const Table& chapter) const { return starsIn(chapter) == possibleStars(chapter); }
  bool isPassed(const Table& chapter) const {
    return stars(chapter["stages"].table().items().back().table()) > 0;
  }
  /// Rewards are claimed under the id of their stage or chapter.
  bool isClaimed(const Value& id) const { return role_["claimed"][id.toText()].truthy(); }
  bool canClaim(const Table& stage) const { return stars(stage) == topStars && !isClaimed(stage["id"]); }

  /// The stage after this one, in the next chapter when it was the last; null at the end.
  const Table* next(const Value& id) const {
    bool found = false;
    for (const Value& chapter : chapters())
      for (const Value& stage : chapter["stages"].table().items()) {
        if (found) return &stage.table();
        found = stage["id"] == id;
      }
    return nullptr;
  }

 private:
  Table& role_;
  Ref<Table> world_;
};

Ref<Table> conditions() {
  return list({"通关", "剩余生命不低于一半", "用时不超过" + std::to_string(Levels::seconds / 2) + "秒"});
}

Ref<Table> chapterList(Visitor& visitor, const Table&) {
  Campaign campaign(*visitor.role);
  auto rows = table();
  for (const Value& chapter : campaign.chapters())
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
                        {"sUpdateTime", DataFiles::updateTimeOf(chaptersFile)},
                        {"nSuggestLevel", chapter["level"]},
                        {"nOpenFunctionCount", 0}}));
  return table({{"chapters", rows}, {"sNeedLevelRemark", "等级不足"}});
}

/// The stages that the role has reached.
Ref<Table> pointsList(Visitor& visitor, const Table&) {
  Campaign campaign(*visitor.role);
  const Value& current = visitor.role->get("nCurrPointsId");
  auto chapters = table();
  for (const Value& chapter : campaign.chapters()) {
    auto stages = table();
    for (const Value& stage : chapter["stages"].table().items())
      if (stage["id"].number() <= current.number())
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
                              {"nNeedTaskId", -1},
                              {"sTaskName", ""}}));
    if (!stages->empty())
      chapters->append(table({{"nChapterId", chapter["id"]},
                              {"nGroupNum", stages->length()},
                              {"nHasStar", campaign.starsIn(chapter.table())},
                              {"bIsFullStar", campaign.hasAllStars(chapter.table())},
                              {"stages", stages}}));
  }
  return table({{"chapters", chapters}});
}

/// What both the detail of a stage and the push of a new one say.
Ref<Table> detail(const Campaign& campaign, const Table& stage, const Table* chapter) {
  const bool passed = campaign.stars(stage) > 0;
  return table({{"bIsClearance", passed},
                {"nStar", campaign.stars(stage)},
                {"nConsume", stage["cost"]},
                {"sMaybeDropRemark", "可能掉落"},
                {"items", stage["drops"]},
                {"sRemark", stage["remark"]},
                {"sName", stage["name"]},
                {"sIcon", stage["icon"]},
                {"sCoordinate", stage["at"]},
                {"sMonsterIcon", stage["icon"]},
                {"sMonsterRemark", stage["boss"].truthy() ? "1" : ""},
                {"nPointsType", chapter ? normalStage : eliteStage},
                {"nChapterId", chapter ? chapter->get("id") : Value(0)},
                {"bIsStarReceive", campaign.canClaim(stage)},
                {"nNeedLevel", stage["level"]},
                {"nNeedTaskId", -1},
                {"vbFinishStatus", list({passed, campaign.stars(stage) > 1, campaign.stars(stage) > 2})},
                {"vsFinishContent", conditions()}});
}

Ref<Table> pointsInfo(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  auto [stage, chapter] = campaign.stage(request["nPointsId"]);
  Ref<Table> reply = detail(campaign, *stage, chapter);
  const std::string time = DataFiles::updateTimeOf(chaptersFile);
  reply->set("sUpdateTime", time);
  reply->set("bHasData", request["sUpdateTime"] != Value(time));
  reply->set("bChapterIsReceive", chapter && campaign.isClaimed(chapter->get("id")));
  reply->set("nChapterHasStar", chapter ? campaign.starsIn(*chapter) : 0);
  reply->set("nSuggestCombat", stage->get("level").integer() * 200);
  reply->set("nSuggestCombatStar", stage->get("level").integer() * 260);
  reply->set("nRestTimes", triesPerDay);
  reply->set("nMaxTimes", triesPerDay);
  return reply;
}

Ref<Table> beginPoints(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  const Table& stage = campaign.playable(request["nPointsId"]);
  Roles::spendMobility(*visitor.role, stage["cost"].integer());
  Ref<Table> reply = Levels::start(stage, chaptersFile, request["sUpdateTime"]);
  const Ref<Table> mobility = Roles::mobility(*visitor.role);
  for (const char* field : {"nMobility", "nMobilityTime"}) reply->set(field, mobility->get(field));
  reply->set("sWeather", stage["weather"].textOr("0"));
  return reply;
}

/// Opens the stage after this one and tells of it when the client wants to know.
void openNext(Visitor& visitor, const Campaign& campaign, const Table& passed, bool tell) {
  const Table* next = campaign.next(passed["id"]);
  if (!next || passed["id"] != visitor.role->get("nCurrPointsId")) return;
  const Table* chapter = campaign.stage(next->get("id")).second;
  visitor.role->set("nCurrPointsId", next->get("id"));
  visitor.role->set("nCurrChapterId", chapter->get("id"));
  if (!tell) return;
  Ref<Table> news = detail(campaign, *next, chapter);
  news->set("nPointsId", next->get("id"));
  news->set("sInfoUpdateTime", DataFiles::updateTimeOf(chaptersFile));
  visitor.push(POINTS_SendPointsInfoOk, news);
}

/// What was picked up, as far as the stage has it.
Ref<Table> pickedUp(Table& role, const Table& stage, const Table& request) {
  auto items = table();
  for (const Value& drop : stage["drops"].table().items())
    for (int i = 1; i <= request["vnItemId"].table().length(); ++i) {
      if (request["vnItemId"][i] != drop["id"]) continue;
      const int count = std::clamp(request["vnItemNum"][i].integerOr(0), 0, drop["count"].integerOr(1));
      if (count == 0) continue;
      Roles::addItem(role, drop["id"].integer(), count);
      items->append(table({{"id", drop["id"]}, {"count", count}}));
    }
  return items;
}

Ref<Table> passPoints(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Campaign campaign(role);
  const Table& stage = campaign.playable(request["nPointsId"]);
  const auto met = list({true, request["nHp"].number() * 2 >= role["nHp"].number(),
                         request["nConsumeTime"].integer() * 2 <= Levels::seconds});
  const int stars = static_cast<int>(std::count(met->items().begin(), met->items().end(), Value(true)));
  role["stars"].table().set(stage["id"].toText(), std::max(stars, campaign.stars(stage)));

  const int level = stage["level"].integer();
  const Ref<Table> items = pickedUp(role, stage, request);
  Ref<Table> reply = Roles::reward(visitor, 100 + 20 * level, 40 + 12 * level);
  if (campaign.stage(stage["id"]).second) openNext(visitor, campaign, stage, request["bIsSend"].truthy());
  const Ref<Table> mobility = Roles::mobility(role);
  reply->set("nMobility", mobility->get("nMobility"));
  reply->set("nMobilityTime", mobility->get("nMobilityTime"));
  reply->set("nStar", stars);
  reply->set("sPointsName", stage["name"]);
  reply->set("vbFinishStatus", met);
  reply->set("vsFinishContent", conditions());
  reply->set("items", items);
  return reply;
}

/// The settlement of the introduction, which is played once.
Ref<Table> newTeaching(Visitor& visitor, const Table&) {
  const bool first = visitor.role->get("bIsNew").truthy();
  visitor.role->set("bIsNew", false);
  return Roles::reward(visitor, first ? 500 : 0, first ? 50 : 0);
}

Ref<Table> starRewardInfo(Visitor& visitor, const Table& request) {
  return table({{"items", Campaign(*visitor.role).stage(request["nPointsId"]).first->get("drops")}});
}

void claim(Visitor& visitor, const Value& id, const Value& items) {
  Table& role = *visitor.role;
  role["claimed"].table().set(id.toText(), true);
  for (const Value& item : items.table().items())
    Roles::addItem(role, item["id"].integer(), item["count"].integerOr(1));
  Roles::tell(visitor);
}

Ref<Table> starReward(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  const Table& stage = *campaign.stage(request["nPointsId"]).first;
  if (!campaign.canClaim(stage)) refuse("不能领取");
  claim(visitor, stage["id"], stage["drops"]);
  return table();
}

Ref<Table> chapterReward(Visitor& visitor, const Table& request) {
  return table({{"items", Campaign(*visitor.role).chapter(request["nChapterId"])["reward"]}});
}

Ref<Table> receiveChapterReward(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  const Table& chapter = campaign.chapter(request["nChapterId"]);
  if (!campaign.hasAllStars(chapter) || campaign.isClaimed(chapter["id"])) refuse("不能领取");
  claim(visitor, chapter["id"], chapter["reward"]);
  return table({{"items", chapter["reward"]}});
}

/// Sweeping costs what fighting would, and gives all that the stage has.
Ref<Table> raidPoints(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Campaign campaign(role);
  const Table& stage = campaign.playable(request["nPointsId"]);
  const int count = request["nRaidsNum"].integer(), level = stage["level"].integer();
  if (count < 1 || count > triesPerDay || campaign.stars(stage) < topStars) refuse("不能扫荡");
  Roles::spendMobility(role, stage["cost"].integer() * count);
  const int gold = 100 + 20 * level, experience = 40 + 12 * level;
  auto runs = table(), items = table(), counts = table();
  for (int i = 0; i < count; ++i) {
    const Value before = role["nPlayerLevel"];
    Roles::reward(visitor, gold, experience);
    runs->append(table({{"sGoldBonus", std::to_string(gold)},
                        {"sExpBonus", std::to_string(experience)},
                        {"sLevelUp", role["nPlayerLevel"] == before ? "" : role["nPlayerLevel"].toText()}}));
    const Table& drops = stage["drops"].table();
    counts->append(table({{"nItemNum", drops.length()}}));
    for (const Value& drop : drops.items()) {
      Roles::addItem(role, drop["id"].integer(), drop["count"].integerOr(1));
      items->append(drop);
    }
  }
  Ref<Table> reply = Roles::mobility(role);
  reply->set("runs", runs);
  reply->set("items", items);
  auto pieces = table();
  for (const Value& item : items->items()) pieces->append(item["count"].integerOr(1));
  reply->set("vnItemCount", pieces);
  reply->set("dropped", counts);
  return reply;
}

Ref<Table> eliteList(Visitor& visitor, const Table&) {
  Campaign campaign(*visitor.role);
  auto rows = table(), items = table();
  for (const Value& elite : campaign.elites()) {
    for (const Value& drop : elite["drops"].table().items()) items->append(drop);
    rows->append(table({{"nEliteId", elite["id"]},
                        {"sEliteDesc", elite["remark"]},
                        {"sEliteName", elite["name"]},
                        {"sEliteIcon", elite["icon"]},
                        {"nEliteNeedLevel", elite["level"]},
                        {"bEliteIsClearance", campaign.stars(elite.table()) > 0},
                        {"nEliteConsumeMobility", elite["cost"]},
                        {"sEliteMaybeDropRemark", "可能掉落"},
                        {"nEliteRewardCount", elite["drops"].table().length()},
                        {"nRestTimes", triesPerDay},
                        {"nMaxTimes", triesPerDay},
                        {"nDropPet", 0},
                        {"nSuggestCombat", elite["level"].integer() * 250}}));
  }
  return table({{"elites", rows}, {"items", items}, {"nRemainTime", triesPerDay}});
}

/// The map of a chapter's town; towns without one of their own look like the first.
Ref<Table> chapterInfo(Visitor&, const Table& request) {
  std::string file = "scenes/scene" + request["nChapterId"].toText() + ".json";
  if (!HXFileUtil::isFileExist(file)) file = "scenes/scene1.json";
  const std::string time = DataFiles::updateTimeOf(file);
  const bool isNewer = request["sUpdateTime"] != Value(time);
  return table({{"nChapterId", request["nChapterId"]},
                {"bHasData", isNewer},
                {"vbyChapterData", isNewer ? Value(file) : nil},
                {"sUpdateTime", time}});
}

const Answers answers = {
    {POINTS_GetChapterList, chapterList},
    {POINTS_GetPointsList, pointsList},
    {POINTS_GetPointsInfo, pointsInfo},
    {POINTS_BeginPoints, beginPoints},
    {POINTS_PassPoints, passPoints},
    {POINTS_SendNewTeaching, newTeaching},
    {POINTS_RaidsPoints, raidPoints},
    {POINTS_GetStarRewardInfo, starRewardInfo},
    {POINTS_GetStarReward, starReward},
    {POINTS_GetChapterReward, chapterReward},
    {POINTS_ReceiveChapterReward, receiveChapterReward},
    {POINTS_GetEliteList, eliteList},
    {POINTS_GetChapterInfo, chapterInfo},
};

}  // namespace
