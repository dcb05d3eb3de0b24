// Devils are bosses that the server keeps: their list, rankings and rewards, the goods that their essence
// buys, and the start of a battle against one.
#include <memory>

#include "Global/Save/ServerRows.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace {
using namespace ProtocolDefine;
using ServerRows::fromLists;

// Replaces the whole member of PlayerDevil, so a caller must pass everything that shall remain in
// it.
void store(std::string_view member, const Value& value) {
  playerRecord("PlayerInfo").setIn("PlayerDevil", member, value);
}

// Turns a span into a point in time on the device's clock: 30 at second 1000 gives 1030. Nil stays
// nil, so that a missing time isn't taken for one that has just run out.
Value deadline(const Value& seconds) {
  return seconds.isNil() ? nil : Value(Clock::seconds() + seconds.integer());
}

void parse_DEVIL_GetDevilListOk(const Table& reply) {
  const Value coolDown = deadline(reply["nDevilCoolDown"]);
  // Makes one row per devil of lists that run in parallel. A pair gives the row's field its name;
  // a single name is changed by rule, as "vnPlayerSex" becomes m_nPlayerSex in the ranking below.
  const Ref<Table> devils = fromLists(reply, {{"vnPlayerDevilId", "m_nDevilId"},
                                              "vsDevilName",
                                              "vsDevilIcon",
                                              "vsDevilBodyIcon",
                                              "vnDevilQuality",
                                              "vnDevilLevel",
                                              "vsPlayerName",
                                              "vbIsReward",
                                              "vnDevilStatus"});
  // Hit points are kept as texts whatever type they came in, and a missing one stays nil.
  auto asText = [](const Value& number) { return number.isNil() ? nil : Value(number.toText()); };
  // Rows and reply lists share the index i, which starts at 1. The cool-down is one for all
  // devils, yet each row gets a copy.
  for (int i = 1; i <= devils->length(); ++i) {
    Table& devil = devils->get(i).table();
    devil.set("m_sDevilTotalHp", asText(reply["vnDevilTotalHp"][i]));
    devil.set("m_sRemainderHp", asText(reply["vnRemainderHp"][i]));
    devil.set("m_nFleeTime", deadline(reply["vnFleeTime"][i]));
    devil.set("m_nCoolDownTime", coolDown);
  }
  // The player's own damage and ranks lie in the same table as the list, so each reply renews both
  // together.
  const Ref<Table> info =
      ServerRows::renamed(reply, {"nCurrHurt", "nCurrHurtRank", "sTotalHurt", "nTotalHurtRank"});
  info->set("m_nCoolDownTime", coolDown);
  info->set("m_tDevilList", devils);
  store("PlayerDevilInfo", info);
  if (Record* more = findPlayerRecord("PlayerInfoBaseExtend"))
    more->set("PlayerEnergy", reply["nCurrEnergy"]);
}

void parse_DEVIL_GetDevilRewardOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  constexpr int ofADevil = 3;
  // Without bDelay this also starts the queue that offers better equipment.
  const Ref<Table> items = ProtocolProcessorBattleRelate::processMoreStronger(reply);
  // The window is opened first and gives itself back; if it gives no object, the rewards aren't
  // shown, but they have been taken up above.
  if (Object* window = Modules::tell("WndGetReward:onOpenGetReward").objectOrNull())
    window->call("setWndData", table({{"tRewardList", items}}), ofADevil);
}

// The texts are unpacked first, because the goods are then formatted from the same reply.
void parse_DEVIL_GetJingYuanListOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  store("PlayerExchange", PlayerProcess::formatItemList(reply));
  if (Record* more = findPlayerRecord("PlayerInfoBaseExtend"))
    more->set("PlayerJingYuan", reply["nCurrJingYuan"]);
}

void parse_DEVIL_GetTopRewardInfoOk(const Table& reply) {
  // Each of the four lists becomes rows with the single field m_sRemark. The tip is one text, so
  // it is wrapped by hand into a list of one such row.
  const auto remarks = [&](const char* texts) { return fromLists(reply, {{texts, "m_sRemark"}}); };
  store("PlayerDamageRewardRank", table({{"m_tAllRewardRank", remarks("vsTotalRewardRank")},
                                         {"m_tAllRewardValue", remarks("vsTotalRewardValue")},
                                         {"m_tOneRewardRank", remarks("vsSingleRewardRank")},
                                         {"m_tOneRewardValue", remarks("vsSingleRewardValue")},
                                         {"m_tTips", list({table({{"m_sRemark", reply["sRemark"]}})})}}));
}

/// The best come first, then those around the player's own rank.
void parse_DEVIL_GetDevilTopOk(const Table& reply) {
  const Ref<Table> rows = fromLists(reply, {{"vnPlayerRank", "m_nSort"},
                                            "vnPlayerId",
                                            "vsPlayerName",
                                            "vnPlayerSex",
                                            "vnPlayerLevel",
                                            {"vsPlayerHurt", "m_sValue"}});
  // With bIsShowMe the first nMyNum rows are the best and the rest surround the player: of 13 rows
  // with nMyNum 10, rows 1 to 10 go to top and 11 to 13 to own. Without it all go to top, and own
  // stays empty.
  auto top = list(), own = list();
  for (int i = 1; i <= rows->length(); ++i) {
    Table& row = rows->get(i).table();
    row.set("m_sPlayerIco", row["m_nPlayerSex"] == 0 ? "common/other/bg_headicon_boy_78.png"
                                                     : "common/other/bg_headicon_girl_78.png");
    (reply["bIsShowMe"].truthy() && i > reply["nMyNum"].integer() ? own : top)->append(&row);
  }
  // Type 0 is the ranking by total damage, and any other value goes to the second table. They are
  // stored apart, so neither reply overwrites the other.
  store(reply["nRankType"] == 0 ? "PlayerDamageALLRank" : "PlayerDamageOneRank",
        table({{"m_tExploitRankingTop", top},
               {"m_tExploitRankingSelf", own},
               {"m_tDamageRewardRankList",
                fromLists(reply, {"vnFirstRank", "vnSecondRank", "vsItemIcon", "vnItemNum"})}}));
}

/// Waits while a reward shows. The one of a stage's chest is still on its way when the queue comes here.
PopupEntry rewardFirst() {
  constexpr double onItsWay = 1;
  // The two callbacks are separate copies, so the time at which the queue came here must be shared
  // between them.
  const auto reached = std::make_shared<double>();
  return {.sName = "reward before a devil's announcement",
          .work = callback([reached] { *reached = Clock::processor(); }),
          .fChkFinish = callback([reached] {
            // The entry ends when more than onItsWay has passed and no reward window is there.
            // Reached at 10, it holds until after 11 even with no window, and beyond that as long
            // as one is open. Without the first condition it would end before a late reward could
            // appear.
            return Clock::processor() - *reached > onItsWay &&
                   !Modules::tell("WndGetReward:isExist").truthy();
          })};
}

/// A new devil is announced after the result of the battle or sweep that has found him.
void parse_DEVIL_CheckDevilOk(const Table& reply) {
  const bool isNew = reply["bIsNew"].truthy();
  // This runs for a false flag, too, and so takes the mark away again.
  GlobalFunc::chgNew("bNewDevil", isNew);
  if (!isNew) return;
  PopupEntry news = popupOf("WndDevilFound.onOpenWnd");
  // The entry's former work is copied into open before the new one is assigned, so the new one
  // calls the old and not itself. The mark is read when the turn comes, not now.
  news.work = callback([open = news.work] {
    if (GlobalData.m_tIsNew->get("bNewDevil").truthy()) open();  // else the panel has shown him meanwhile
  });
  // A second message while the announcement still waits adds nothing. The test comes before both
  // inserts, or else a needless wait would be queued.
  if (GlobalFuncOrder::chkIsExistRecordSpecial(news.sName)) return;
  // The wait has to go in before the news, as it holds up what stands behind it.
  GlobalFuncOrder::insertRecordSpecial(rewardFirst());
  GlobalFuncOrder::insertRecordSpecial(std::move(news));
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "DEVIL", {{DEVIL_GetDevilListOk, callback<&parse_DEVIL_GetDevilListOk>()},
                      {DEVIL_GetDevilRewardOk, callback<&parse_DEVIL_GetDevilRewardOk>()},
                      {DEVIL_GetTopRewardInfoOk, callback<&parse_DEVIL_GetTopRewardInfoOk>()},
                      {DEVIL_GetJingYuanListOk, callback<&parse_DEVIL_GetJingYuanListOk>()},
                      {DEVIL_GetDevilTopOk, callback<&parse_DEVIL_GetDevilTopOk>()},
                      {DEVIL_CheckDevilOk, callback<&parse_DEVIL_CheckDevilOk>()}});)
}  // namespace
