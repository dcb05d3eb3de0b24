#include "Protocol/Stages/MapProcess.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Tables.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/error.h"
#include "platform/io/files.h"

using ServerRows::fromLists;

namespace {

void sendQuietly(MessageId message, const Ref<Table>& fields = table()) {
  ProtocolProcessorCommon::send_ProtocolProcessor(message, fields, false);
}

void setCurrent(const Value& section, const Value& point) {
  Record& map = playerRecord("MapSectionData");
  map.set("MapCurSection", section);
  map.set("MapCurPoint", point);
}

// ---- chapters

Ref<Table> chaptersOf(const Table& reply) {
  const Ref<Table> chapters = fromLists(reply, {{"vnChapterId", "m_nSectionId"},
                                                "vsChapterName",
                                                "vnScenesId",
                                                "vsIcon",
                                                "vnTotalStar",
                                                {"vbIsReceive", "m_bIsGetSectionAward"},
                                                {"vbIsPass", "m_bIsShow"},
                                                "vsCoordinate",
                                                "vsArchitectureIcon",
                                                "vnNeedLevel",
                                                "vnSuggestLevel",
                                                "vsUpdateTime"});
  Groups features(fromLists(
      reply,
      {{"vsOpenFunctionNumberIcon", "m_sOpenFunctionIndex"}, "vsOpenFunctionIcon", "vsOpenFunctionTitle"}));
  for (int i = 1; i <= chapters->length(); ++i) {
    Table& chapter = chapters->get(i).table();
    chapter.set("m_nHasStar", 0);
    chapter.set("m_bIsFullStar", false);
    chapter.set("m_nGroupNum", -1);
    chapter.set("m_tSectionOpenFuncList", features.next(reply["vnOpenFunctionCount"][i]));
  }
  return chapters;
}

/// The copy of a chapter, unless the chapter has been opened or changed since.
Value keptChapter(const Table& chapter) {
  const Value kept = MapProcess::_readSectionCacheData(chapter["m_nSectionId"]);
  const auto isSame = [&](const char* member) { return kept[member] == chapter[member]; };
  return kept.isTable() && isSame("m_bIsShow") && isSame("m_sUpdateTime") ? kept : nil;
}

/// Whether the copy has a stage that the player hasn't won though he has passed the chapter, or one beyond
/// the current stage. It is another role's then, whose id was the same on another server.
bool isOfAnother(const Value& kept, bool isPassed, const Value& current) {
  if (const Table* stages = kept.isTable() ? kept["m_tPassPointsList"].tableOrNull() : nullptr)
    for (const auto& [pointId, stage] : *stages)
      if (isPassed ? stage["m_nStar"].numberOr(0) == 0 : pointId.toNumber().numberOr(0) > current.numberOr(0))
        return true;
  return false;
}

/// Whether the copy has the chapter's stages, with this one if one is named.
bool hasStages(const Value& kept, const Value& pointId) {
  const Table* stages = kept.isTable() ? kept["m_tPassPointsList"].tableOrNull() : nullptr;
  return stages && (pointId.isNil() || stages->has(pointId));
}

void updateStars(Record& section, const Value& stars) {
  section.set("HasStar", stars);
  if (stars.number() >= section.get("TotalStar").numberOr(0)) section.set("IsFullStar", true);
}

// ---- stages

/// Takes over what the list of stages says of one. What else is known of it stays good. Gives whether
/// anything has changed.
bool takeOver(Record& section, const Ref<Table>& stage) {
  if (Record* known = MapProcess::getPoint(stage->get("m_nSectionId"), stage->get("m_nPointsId"))) {
    for (const auto& [field, value] : *known)
      if (!stage->has(field)) stage->set(field, value);
    if (stage->get("m_nStar").numberOr(0) > 0) stage->set("m_bIsClearance", true);
    if (Util::chkIsTheSame(known, stage, 0)) return false;
  }
  section.insertList("PassPointsList", list({stage}));
  return true;
}

Ref<Table> starConditions(const Table& message) {
  return fromLists(message, {"vbFinishStatus", "vsFinishContent"});
}

/// What the messages say alike that describe a stage whole.
Ref<Table> stageOf(const Table& message, const Value& pointId) {
  constexpr ServerRows::Column columns[] = {{"nChapterId", "m_nSectionId"},
                                            "nPointsType",
                                            "sName",
                                            "sIcon",
                                            "nStar",
                                            "nRoute",
                                            "bIsClearance",
                                            "sCoordinate",
                                            "nConsume",
                                            "sMonsterData",
                                            "sRemark",
                                            "sStory",
                                            "sMonsterIcon",
                                            "sMonsterRemark",
                                            "nNeedLevel",
                                            "nNeedTaskId",
                                            "sTaskName"};
  Ref<Table> stage = ServerRows::renamed(message, columns);
  stage->set("m_nPointsId", pointId);
  stage->set("m_tFinishStarList", starConditions(message));
  stage->set("m_tPointDropItem", PlayerProcess::formatItemList(message));
  stage->set("m_bIsReceive", false);
  stage->set("m_bIsRecievePointAward", false);
  stage->set("m_bOpenPointAnimation", false);
  return stage;
}

/// Puts the stage into its open chapter, in place of what was known of it.
void putStage(Record& section, const Ref<Table>& stage) {
  section.insertList("PassPointsList", list({stage}));
  section.set("IsShow", true);
}

/// Whether the stage's chest is claimed, by the server's word: after a claim that got lost only he knows.
bool isChestClaimed(const Table& reply) {
  return reply["nStar"] == MapProcess::POINT_STAR_DEFEINE && !reply["bIsStarReceive"].truthy();
}

/// The server has changed the stage since it was asked for last.
void rebuildStage(const Table& reply, const Value& pointId) {
  Record* section = MapProcess::getSection(reply["nChapterId"]);
  if (!section) return;
  const Ref<Table> stage = stageOf(reply, pointId);
  stage->set("m_bIsReceive", reply["bIsStarReceive"]);
  stage->set("m_sUpdateTime", reply["sUpdateTime"]);
  stage->set("m_nCurChallengingTimes", reply["nRestTimes"]);
  stage->set("m_nTotalChallengingTimes", reply["nMaxTimes"]);
  if (const Record* known = MapProcess::getPoint(reply["nChapterId"], pointId)) {
    stage->set("m_bIsRecievePointAward",
               isChestClaimed(reply) ? Value(true) : known->get("IsRecievePointAward"));
    stage->set("m_bOpenPointAnimation", known->get("OpenPointAnimation") != false);
  }
  putStage(*section, stage);
  section->set("IsGetSectionAward", reply["bChapterIsReceive"]);
  updateStars(*section, reply["nChapterHasStar"]);
  MapProcess::_writeSectionCacheData(*section);
}

/// The stage is as it was but for what the player does there.
void updateStage(const Table& reply, Record& point) {
  point.set("PointDropItem", PlayerProcess::formatItemList(reply));
  point.set("FinishStarList", starConditions(reply));
  point.set("CurChallengingTimes", reply["nRestTimes"]);
  point.set("TotalChallengingTimes", reply["nMaxTimes"]);
  Record& section = *MapProcess::getSection(reply["nChapterId"]);
  if (point.get("Star") == reply["nStar"] && point.get("IsReceive") == reply["bIsStarReceive"] &&
      section.get("IsGetSectionAward") == reply["bChapterIsReceive"])
    return;
  point.set("Star", reply["nStar"]);
  point.set("IsReceive", reply["bIsStarReceive"]);
  if (isChestClaimed(reply)) point.set("IsRecievePointAward", true);
  section.set("IsGetSectionAward", reply["bChapterIsReceive"]);
  updateStars(section, reply["nChapterHasStar"]);
  MapProcess::_writeSectionCacheData(section);
}

void takeUpDetail(const Table& reply, const Value& pointId) {
  if (reply["bHasData"].truthy()) rebuildStage(reply, pointId);
  Record* point = MapProcess::getPoint(reply["nChapterId"], pointId);
  if (!point) return;
  if (!reply["bHasData"].truthy()) updateStage(reply, *point);
  Modules::tell("WndSection:showProgress");
  Modules::tell("WndPointDetail:resetPointDetailData", point, reply["nSuggestCombat"],
                reply["nSuggestCombatStar"], reply["sMaybeDropRemark"]);
}

}  // namespace

MapProcess::FriendHelp& MapProcess::friendHelp() { return loginPart<FriendHelp>(); }

Record* MapProcess::getSection(const Value& sectionId) {
  const Value& sections = playerRecord("MapSectionData").get("MapPassSectionList");
  return sections.isNil() ? nullptr : Record::from(sections[sectionId]);
}

Record* MapProcess::getPoint(const Value& sectionId, const Value& pointId) {
  const Record* section = getSection(sectionId);
  const Value points = section ? section->get("PassPointsList") : nil;
  return points.isNil() ? nullptr : Record::from(points[pointId]);
}

// ---- requests

void MapProcess::_requestGetSectionList() { sendQuietly(ProtocolDefine::POINTS_GetChapterList); }

void MapProcess::_requestGetAllPointsProcess() { sendQuietly(ProtocolDefine::POINTS_GetPointsList); }

void MapProcess::requestGetPointsInfo(const Value& sectionId, const Value& pointId) {
  if (sectionId.isNil() || pointId.isNil()) return;
  const Record* point = getPoint(sectionId, pointId);
  const std::string known = point ? point->get("UpdateTime").textOr("") : "";
  const auto fields = table({{"nPointsId", pointId}, {"sUpdateTime", known.empty() ? _getCurTime() : known}});
  ProtocolProcessorCommon::sendRequest(
      {.message = ProtocolDefine::POINTS_GetPointsInfo,
       .fields = fields,
       .showLoading = false,
       .answered = callback([pointId](const Table& reply) { takeUpDetail(reply, pointId); })});
}

// ---- replies

void MapProcess::processGetChapterListOk(const Table& reply) {
  Record& map = playerRecord("MapSectionData");
  const Value currentSection = map.get("MapCurSection"), currentPoint = map.get("MapCurPoint");
  const Ref<Table> chapters = chaptersOf(reply);
  bool isBehind = false;
  Value next;  // is open as well once the current one is passed
  for (const Value& chapter : chapters->items())
    if (chapter["m_nSectionId"] == currentSection && chapter["m_bIsShow"].truthy())
      next = currentSection.number() + 1;
  for (int i = 1; i <= chapters->length(); ++i) {
    const Ref<Table> chapter(&chapters->get(i).table());
    const bool isCurrent = chapter->get("m_nSectionId") == currentSection;
    const bool isPassed = chapter->get("m_bIsShow").truthy();
    if (isCurrent || chapter->get("m_nSectionId") == next) chapter->set("m_bIsShow", true);
    Value kept = keptChapter(*chapter);
    if ((isCurrent || isPassed) && isOfAnother(kept, isPassed, currentPoint)) kept = nil;
    if (kept.isTable()) {
      // After a claim that got lost the copy is wrong.
      kept.table().set("m_bIsGetSectionAward", chapter->get("m_bIsGetSectionAward"));
      chapters->set(i, kept);
    }
    if (chapter->get("m_bIsShow").truthy() && !hasStages(kept, isCurrent ? currentPoint : nil))
      isBehind = true;
  }
  map.set("NeedLevelRemark", reply["sNeedLevelRemark"]);
  map.set("MapPassSectionList", chapters);
  Modules::tell("WndSection:showProgress");
  if (isBehind) _requestGetAllPointsProcess();
}

void MapProcess::processGetPointsListOk(const Table& reply) {
  Groups stages(fromLists(reply, {"vnPointsId", "vnPointsType", "vsName", "vsIcon", "vnStar", "vbIsReceive",
                                  "vnRoute", "vsCoordinate", "vsMonsterIcon", "vsMonsterRemark",
                                  "vnNeedLevel", "vnNeedTaskId", "vsTaskName"}));
  for (int i = 1; i <= reply["vnChapterId"].table().length(); ++i) {
    const Value& sectionId = reply["vnChapterId"][i];
    const Ref<Table> own = stages.next(reply["vnGroupNum"][i]);
    Record* section = getSection(sectionId);
    if (!section) continue;
    section->set("HasStar", reply["vnHasStar"][i]);
    section->set("IsFullStar", reply["vbIsFullStar"][i]);
    section->set("GroupNum", reply["vnGroupNum"][i]);
    bool hasChanged = false;
    for (const Value& stage : own->items()) {
      stage.table().set("m_nSectionId", sectionId);
      stage.table().set("m_bIsRecievePointAward",
                        stage["m_nStar"] == POINT_STAR_DEFEINE && !stage["m_bIsReceive"].truthy());
      if (takeOver(*section, Ref(&stage.table()))) hasChanged = true;
    }
    if (hasChanged) _writeSectionCacheData(*section);
  }
  Modules::tell("WndSection:showProgress");
  const Record& map = playerRecord("MapSectionData");
  requestGetPointsInfo(map.get("MapCurSection"), map.get("MapCurPoint"));
}

void MapProcess::setSectionData(const Table& message) {
  Record* section = getSection(message["nChapterId"]);
  if (!section) return;
  const Ref<Table> stage = stageOf(message, message["nPointsId"]);
  stage->set("m_sUpdateTime", message["sInfoUpdateTime"]);
  putStage(*section, stage);
  _writeSectionCacheData(*section);
  if (const Value& level = message["vbyPointsData"]; level.isBytes())
    if (const auto text = HXFileUtil::inflateAndDeCryptString(level.byteView()))
      _writePointCacheData(message["nPointsId"], *text, message["sDataUpdateTime"]);
}

void MapProcess::setSectionDataPassPoint(const Table& reply, const Value& sectionId, const Value& pointId) {
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  Record* point = getPoint(sectionId, pointId);
  if (!point) return;
  const Value none = -1;
  if (!point->get("IsClearance").truthy() && reply["nCurrChapterId"] != none &&
      reply["nCurrPointsId"] != none)
    setCurrent(reply["nCurrChapterId"], reply["nCurrPointsId"]);

  Record& section = *getSection(sectionId);
  const double more = reply["nStar"].number() - point->get("Star").numberOr(0);
  if (more > 0) {
    point->set("Star", reply["nStar"]);
    updateStars(section, section.get("HasStar").numberOr(0) + more);
  }
  point->set("FinishStarList", starConditions(reply));
  if (reply["nStar"] == POINT_STAR_DEFEINE) point->set("IsReceive", true);
  point->set("IsClearance", true);
  _writeSectionCacheData(section);
}

void MapProcess::reconnectChkNewestPointData(const Table& role) {
  const Value &sectionId = role["nCurrChapterId"], &pointId = role["nCurrPointsId"];
  if (!getSection(sectionId) || getPoint(sectionId, pointId)) return;
  setCurrent(sectionId, pointId);
  for (int reached = 1; reached <= sectionId.integer(); ++reached)  // on another device
    if (Record* section = getSection(reached)) section->set("IsShow", true);
  if (!getPoint(sectionId, pointId.number() - 1)) return _requestGetAllPointsProcess();
  requestGetPointsInfo(sectionId, pointId);
}

void MapProcess::release() { friendHelp().m_tFriendListData = nullptr; }
