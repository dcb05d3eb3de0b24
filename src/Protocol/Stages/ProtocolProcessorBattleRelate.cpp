/*
 * Settles battles by reply: on load, one handler per message id is registered, and each handler
 * gives the running controller either the reply itself or a table made from it. What must outlast
 * the battle goes into the player's records in the same handler, for handOver drops its data when
 * no controller runs. The victory in a stage comes in through takeVictory instead, since it needs
 * the data of its battle as well. Items won pass through processMoreStronger, which makes records
 * of them and fills the list and the queue from which better equipment is offered.
 */
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"

#include "Global/Scene/Playing.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "SDK/PostPlayerEvent.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace {
using namespace ProtocolDefine;

/// The player may have left the battle by now.
void handOver(MessageId reply, Table& result) {
  if (const Ref<SceneController> running = Playing::controller()) running->takeSettlement(reply, result);
}

/// For replies that are the controller's business alone.
std::pair<MessageId, Callback> handedOver(MessageId message) {
  // The id is captured by value because the callback is kept and runs long after this call.
  return {message, callback([message](Table& reply) { handOver(message, reply); })};
}

// The texts are unpacked within the reply itself, so this has to run before the reply is handed
// on.
void takeUpItemsAndStamina(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
}

// The name "huodejifen" gives "common/text/others/text_others_huodejifen.png".
std::string caption(std::string_view name) {
  return "common/text/others/text_others_" + std::string(name) + ".png";
}

// ---- against monsters

/// The first battle shows no result.
void parse_POINTS_SendNewTeachingOk() {
  PostPlayerEvent::postEvent(PostPlayerEvent::event_NewBattleGetResult);
}

// Unlike the two modes below, this one takes no stamina from its reply.
void parse_TDDEKARON_FinishEndlessDekaronOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  handOver(TDDEKARON_FinishEndlessDekaronOk, reply);
}

void parse_TDDEKARON_FinishUltimateOk(Table& reply) {
  takeUpItemsAndStamina(reply);
  handOver(TDDEKARON_FinishUltimateOk, reply);
}

void parse_TREASURE_PassMineOk(Table& reply) {
  takeUpItemsAndStamina(reply);
  handOver(TREASURE_PassMineOk, reply);
}

// ---- against players

void parse_TREASURE_FightMineOverOk(Table& reply) {
  takeUpItemsAndStamina(reply);
  handOver(TREASURE_FightMineOverOk, reply);
}

// Texts and captions are two lists matched by position: points, reward, rank. Whoever adds or
// moves a line must do so in both. The bonus for a streak is no line of its own but is put into
// the first: with nStraighAddScore 5 and nStraighCount 3 its text names both, with 0 it is empty.
Ref<Table> challengeResult(const Table& reply) {
  const std::string streak = reply["nStraighAddScore"].number() > 0
                                 ? LangMgr::format("WNDBATTLERESULT_HUODEJIFENDES", reply["nStraighCount"],
                                                   reply["nStraighAddScore"])
                                 : "";
  return table(
      {{"tFreeTextDisplay",
        list({LangMgr::format("WNDBATTLERESULT_HUODEJIFEN", reply["nAddScore"], streak),
              LangMgr::format("WNDBATTLERESULT_HUODEJIANGLI", reply["nFeats"]),
              LangMgr::format("WNDBATTLERESULT_PAIMINGTISHENG", reply["nUpRank"], reply["nCurrRank"])})},
       {"tImgDes",
        list({caption("huodejifen"), caption("huodejiangli_yellow"), caption("paimingtisheng")})}});
}

// The result goes out first, so it shows even when the arena's record isn't there and the rest is
// skipped.
void parse_ARENA_ChallengeGameOverOk(const Table& reply) {
  handOver(ARENA_ChallengeGameOverOk, *challengeResult(reply));
  Record* arena = findPlayerRecord("PlayerArenaCrossServers");
  if (!arena) return;
  arena->set("CurPoints", reply["nScore"]);
  arena->set("CurRank", reply["nCurrRank"]);
}

void parse_TREASURE_PlunderStarOverOk(Table& reply) {
  handOver(TREASURE_PlunderStarOverOk, reply);
  if (Record* more = findPlayerRecord("PlayerInfoBaseExtend")) more->set("SkyBattleEnergy", reply["nEnergy"]);
  // The server sends a span in seconds, and a point in time is kept: at second 1000 a span of 60
  // is stored as 1060.
  GlobalData.m_tCountDown->set("nSkyBattleEnergyTime", Clock::seconds() + reply["nEnergyTime"].integer());
  const Record* sky = findPlayerRecord("PlayerSkyBattle");
  Record* star = sky ? sky->child("OtherStarInfo") : nullptr;
  if (!star) return;
  // The reply names only the loser, so the player has won when that id isn't his own.
  const bool won = playerRecord("PlayerInfoBase").get("PlayerId") != reply["nLoserId"];
  // A victory clears the wait, a defeat starts the one that the server names. It is kept as a
  // span, so FreshTime notes the second at which it was received.
  star->set("FailCoolTime", won ? Value(0) : reply["nCoolTime"]);
  star->set("FreshTime", Clock::seconds());
  if (won) Modules::tell("WndPlunderAward:onDelayOpenWndHistoryRanking", &reply);
}

// ---- the war of guilds

/// Notes a bonus position that the player has won. Gives what he is told, whether he has or not.
Value takeUpHold(const Table& reply) {
  // Without a bonus position the server's own message is passed on unchanged, and no record is
  // touched.
  if (!reply["bHoldFlag"].truthy()) return reply["sHolderMsg"];
  if (Record* war = findPlayerRecord("ConsortiaBOSSAllChallenge")) war->set("AlreadyHoldOne", true);
  // The value comes as hundredths: 1500 is shown as 15.
  return LangMgr::format("TEXT_WARBOSS_GETBUFFOK",
                         Modules::tell("WndConsortiasFlightPanel:getEffectStringByTypeAndValue",
                                       reply["nEffectType"], reply["nEffectValue"].number() / 100));
}

void parse_WARBOSS_FinishWarBossSubOk(Table& reply) {
  const Value message = takeUpHold(reply);
  // This must come before formatItemList below, which reads the items from the same reply.
  GlobalFunc::dealItemBuffOtherInfo(reply);
  handOver(WARBOSS_FinishWarBossSubOk, *table({{"bHoldFlag", reply["bHoldFlag"]},
                                               {"tFallItem", PlayerProcess::formatItemList(reply)},
                                               {"sMsg", message}}));
}

// This reply is used for no items, so the result holds just the flag and the message. The record
// is changed by takeUpHold while the table is being built.
void parse_WARBOSS_FightHoldOverOk(const Table& reply) {
  handOver(WARBOSS_FightHoldOverOk, *table({{"bHoldFlag", reply["bHoldFlag"]}, {"sMsg", takeUpHold(reply)}}));
}

/// Hit points and damage come as texts: they outgrow the numbers of messages.
void parse_WARBOSS_SubmitWarBossHurtOk(const Table& reply) {
  const auto result = table({{"nHp", reply["sHp"].toNumber()},
                             {"nBossStatus", reply["nBossStatus"]},
                             {"nGoldBonus", reply["nGold"]}});
  // The damage stays a text all the way to the window, while the hit points above are turned into
  // a number.
  ProtocolProcessorBattleRelate::setNumberLine(*result, "shuchushanghai", reply["sHurt"]);
  handOver(WARBOSS_SubmitWarBossHurtOk, *result);
}

// A reply that changes no record needs only handedOver here; one that does has its own function.
// POINTS_PassPointsOk isn't in the list because it can't be settled without the battle's data,
// which a handler doesn't get.
ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "BattleRelate",
            {{TDDEKARON_FinishEndlessDekaronOk, callback<&parse_TDDEKARON_FinishEndlessDekaronOk>()},
             handedOver(CONSORTIA_SubmitBossHurtOk),
             handedOver(DEVIL_SubmitDevilHurtOk),
             handedOver(TDDEKARON_FinishDodgeDekaronOk),
             handedOver(ARENA_GameOverOk),
             {POINTS_SendNewTeachingOk, callback<&parse_POINTS_SendNewTeachingOk>()},
             handedOver(POINTS_PassBiochemistryPointsOk),
             {TDDEKARON_FinishUltimateOk, callback<&parse_TDDEKARON_FinishUltimateOk>()},
             {TREASURE_PassMineOk, callback<&parse_TREASURE_PassMineOk>()},
             {TREASURE_FightMineOverOk, callback<&parse_TREASURE_FightMineOverOk>()},
             {WARBOSS_FinishWarBossSubOk, callback<&parse_WARBOSS_FinishWarBossSubOk>()},
             {WARBOSS_SubmitWarBossHurtOk, callback<&parse_WARBOSS_SubmitWarBossHurtOk>()},
             {WARBOSS_FightHoldOverOk, callback<&parse_WARBOSS_FightHoldOverOk>()},
             {ARENA_ChallengeGameOverOk, callback<&parse_ARENA_ChallengeGameOverOk>()},
             {TREASURE_PlunderStarOverOk, callback<&parse_TREASURE_PlunderStarOverOk>()}});)
}  // namespace

// The items and the stamina are taken up for every type of stage, the campaign's progress only for
// normal ones. An error while the result is shown is caught, so that the steps after it still run.
void ProtocolProcessorBattleRelate::takeVictory(const Table& battleData, Table& reply) {
  takeUpItemsAndStamina(reply);
  // The victory counts even if it can't be shown.
  guarded([&] { handOver(POINTS_PassPointsOk, reply); });
  if (battleData["nPointType"] != MapProcess::POINT_TYPE_NORMAL) return;
  // The helpers kept for the map date from before this battle, so they are dropped before the
  // progress is noted.
  MapProcess::release();
  MapProcess::setSectionDataPassPoint(reply, battleData["nSectionId"], battleData["nPointsId"]);
}

// The id may come as a text, so it is made a number before it is compared. Without the list
// nothing happens.
void ProtocolProcessorBattleRelate::markBeaten(const Value& playerId) {
  constexpr int beaten = 1;
  const Table* opponents = findPlayerList("ArenaCrossServersRodeoPlayerList");
  if (!opponents) return;
  for (const auto& [key, entry] : *opponents)
    if (Record* opponent = Record::from(entry); opponent->get("RodeoPlayerId") == playerId.toNumber())
      opponent->set("Status", beaten);
}

// Items and vbIsStronger run in parallel and count from 1. Without vnItemId the result is an empty
// list, never null, and the queue isn't touched.
Ref<Table> ProtocolProcessorBattleRelate::processMoreStronger(const Table& reply, bool bDelay) {
  auto records = list();
  if (!reply.has("vnItemId")) return records;
  const Ref<Table> items = PlayerProcess::formatItemList(reply);
  const bool isRated = reply.has("vbIsStronger");
  for (int i = 1; i <= items->length(); ++i) {
    const Ref<Table> item = &items->get(i).table();
    records->append(Record::create("ItemBase", item));
    // The flag is kept beside the item, and items with a false one go in, too: whoever reads the
    // list has to look at it.
    if (isRated) GlobalData.m_tStrongerList.push_back({reply["vbIsStronger"][i].truthy(), item});
  }
  queueBetterEquipment(true);
  // With bDelay the offer lies at the head of the queue until another caller starts it.
  if (!bDelay) GlobalFuncOrder::startRecord(false);
  return records;
}

// Position 0 puts the offer before all entries, no position puts it at the end. The window is
// looked up by name only when its turn comes, so it needn't exist yet.
void ProtocolProcessorBattleRelate::queueBetterEquipment(bool first) {
  constexpr const char* offer = "WndGetEquip:doShowGetEquip";
  GlobalFuncOrder::insertRecord({.sName = offer,
                                 .work = callback([] { Modules::tell(offer, "insertRecord"); }),
                                 .nIndex = first ? std::optional(0) : std::nullopt});
}

// Both fields are set as lists of one entry, so lines set earlier are replaced. The number may be
// a number or a text, since toText is used for either; 12 puts the digits 12 into the picture
// font.
void ProtocolProcessorBattleRelate::setNumberLine(Table& result, std::string_view picture,
                                                  const Value& number) {
  result.set("tFreeTextDisplay",
             list({R"-(<A P="1" IMG="common/num/text_num_whiteblack.png" W="36" H="52" CHAR="(" Z="0.53">)-" +
                   number.toText() + "</A>"}));
  result.set("tImgDes", list({caption(picture)}));
}
