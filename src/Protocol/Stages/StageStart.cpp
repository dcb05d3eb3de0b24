/*
 * Starts a battle in a stage of the campaign: request asks the server, and its reply updates
 * stamina, tries and the kept level before BattleEntry takes over with the level and the battle's
 * data. The request carries the age of the kept level, so that the two sides can agree whether it
 * must be sent. The chosen helper travels along as one of the rows that assistRows has made, and
 * lookOf gives the look for such a row.
 */
#include "Protocol/Stages/StageStart.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/MapProcess.h"

namespace {
using namespace ProtocolDefine;

// Names the stage from the request to its reply. The record is looked up at each use and not kept
// as a pointer, because records may change while the reply is awaited. Without a helper assistRow
// is null.
struct Stage {
  int sectionId, pointId;
  Ref<Table> assistRow;

  Record* record() const { return MapProcess::getPoint(sectionId, pointId); }
};

/// A level that is lost must come anew, whatever the stage's record says.
std::string knownUpdateTime(const Stage& stage) {
  // The record's time is sent only if it is set and the level itself is still kept. If either is
  // missing, the current time goes out instead.
  const Record* point = stage.record();
  const std::string known = point ? point->get("DataUpdateTime").textOr("") : "";
  return known.empty() || !MapProcess::keptPointMap(stage.pointId).isTable() ? MapProcess::_getCurTime()
                                                                             : known;
}

/// The stage's record knows how old the kept level is.
Value levelOf(const Stage& stage, const Table& reply) {
  Record* point = stage.record();
  const Value level = MapProcess::pointMapOfReply(reply, stage.pointId);
  // The time is noted only when the reply itself has brought the level, and the chapter's copy is
  // then written, so that the time outlasts the session. A level taken from the device keeps its
  // old time.
  if (point && level.isTable() && reply["bHasData"].truthy()) {
    point->set("DataUpdateTime", reply["sUpdateTime"]);
    MapProcess::_writeSectionCacheData(*MapProcess::getSection(stage.sectionId));
  }
  return level;
}

Ref<Table> storyBattleData(const Stage& stage, const Table& reply, bool isCleared) {
  const Ref<Table> battle = StageStart::battleDataOf(reply);
  // The reply names no stage, so its ids come from the request. They are what takeVictory later
  // reads to find the record.
  battle->set("bIsClearance", isCleared);
  battle->set("nPointsId", stage.pointId);
  battle->set("nSectionId", stage.sectionId);
  battle->set("sWeather", reply["sWeather"]);
  battle->set("nPointType", MapProcess::POINT_TYPE_NORMAL);
  // Such a stage is named after its boss.
  if (const Record* point = stage.record(); point && point->get("MonsterRemark").toNumber() == 1)
    battle->set("sBossName", point->get("Name"));
  if (!stage.assistRow) return battle;
  // For "Attack" the reply's nFriendAddAttack becomes nAttack in the row. The row is shared and
  // not copied, so its other holders see these values, too.
  for (const std::string value : {"Attack", "Defense", "Hp", "Crit", "Accurate"})
    stage.assistRow->set("n" + value, reply["nFriendAdd" + value]);
  battle->set("tInviteFrindData", stage.assistRow);
  return battle;
}

void parse_POINTS_BeginPointsOk(const Stage& stage, const Table& reply) {
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  Record* point = stage.record();
  // Tries are unknown until the stage's window has been answered.
  if (const int tries = point ? point->get("CurChallengingTimes").integerOr(0) : 0; tries > 0)
    point->set("CurChallengingTimes", tries - 1);

  const Value level = levelOf(stage, reply);
  // Without a usable level the noted time is dropped, so the next request can't claim a copy that
  // isn't there.
  if (!level.isTable() && point) point->set("DataUpdateTime", nil);
  BattleEntry::enter({BT_MODE_NORMAL, reply["sFileName"], stage.sectionId, stage.pointId}, level,
                     storyBattleData(stage, reply, point && point->get("IsClearance").truthy()));
}
}  // namespace

void StageStart::request(int sectionId, int pointId, const Ref<Table>& assistRow) {
  const Stage stage{sectionId, pointId, assistRow};
  // Without a helper the id is 0 and bIsRobot false.
  const auto fields = table({{"nPointsId", pointId},
                             {"sUpdateTime", knownUpdateTime(stage)},
                             {"nFriendId", assistRow ? assistRow->get("playerId") : Value(0)},
                             {"bIsRobot", assistRow && assistRow->get("isRobot").truthy()}});
  // The stage is captured by value, since this function has long returned when the reply comes.
  BattleEntry::ask(POINTS_BeginPoints, fields,
                   [stage](const Table& reply) { parse_POINTS_BeginPointsOk(stage, reply); });
}

// Holds only what the reply itself tells; what depends on the stage is added by storyBattleData.
Ref<Table> StageStart::battleDataOf(const Table& reply) {
  return table({{"nPointsTime", reply["nPointsTime"]},
                {"sPropertyAjust", BattleEntry::propertyAjustOf(reply)},
                {"tLootItemData", ServerRows::fromLists(reply, {{"vnItemId", "itemId"},
                                                                {"vsItemName", "itemName"},
                                                                {"vsItemIcon", "itemIcon"},
                                                                {"vnItemType", "itemType"},
                                                                {"vnItemSubType", "itemSubType"},
                                                                {"vnItemNum", "itemNum"},
                                                                {"vnItemQualityRank", "itemQualityRank"},
                                                                {"vnItemQualityType", "itemQualityType"}})}});
}

// ---- who helps

Ref<Table> StageStart::assistRows(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> rows = ServerRows::fromLists(reply, {{"vnPlayerIds", "playerId"},
                                                        {"vsPlayerNames", "name"},
                                                        {"vnPlayerSex", "sex"},
                                                        {"vnPlayerLevels", "level"},
                                                        {"vnPlayerCombat", "combat"},
                                                        {"vbIsFriend", "isFriend"},
                                                        {"vbIsRobot", "isRobot"}});
  // Guns and rows match by position: gun 2 belongs to helper 2.
  const Ref<Table> guns = PlayerProcess::formatItemList(reply);
  // The codes of all helpers come in one list, and the counts say how many belong to each. With
  // counts 2 and 3, the first gets codes 1 and 2, the second 3 to 5. So next must be called
  // exactly once per row, in order.
  Groups codes(&reply["vsPlayerAnimationIndexCode"].table());
  for (int i = 1; i <= rows->length(); ++i) {
    Table& row = rows->get(i).table();
    const Ref<Table> own = codes.next(reply["vnPlayerAnimationIndexCount"][i]);
    row.set("tDressed", PlayerProcess::formatDressed(own->items()).dressed);
    row.set("bDressedUp", i == 1 && GlobalData.m_tTeach.m_bTeach);  // a beginner's first helper shall impress
    row.set("tGunData", Record::create("ItemBase", guns->get(i).tableOrNull()));
  }
  return rows;
}

// Takes a row made by assistRows. A missing sex counts as 0.
PlayerLook StageStart::lookOf(const Table& assistRow) {
  const Table* dressed = assistRow["tDressed"].tableOrNull();
  const int sex = assistRow["sex"].integerOr(0);
  return assistRow["bDressedUp"].truthy() ? PlayerProcess::getSpecialDress(LookKind::Battle, dressed, sex)
                                          : PlayerProcess::getPlayerDress(LookKind::Battle, dressed, sex);
}
