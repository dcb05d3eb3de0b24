#include "UI/Treasure/WndTreasurePop.h"

#include "Battle/BattleDefine.h"
#include "ClientData/Record.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/GlobalData.h"
#include "Global/ItemTexts.h"
#include "Global/LangMgr.h"
#include "Global/PopupQueue.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/MapCache.h"
#include "Protocol/Stages/StageStart.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/containers.h"
#include "platform/widgets.h"

namespace {
using namespace ProtocolDefine;
using BattleMode::BT_MODE_MINE_PVE;

OFFER(WndTreasurePop, onStartChallenge, parse_TREASURE_BeginMineOk)

/// The last one.
struct {
  int mineId = 0, type = 0;
} challenged;

void reopenMinesAfterwards() {
  GlobalFuncOrder::reSetRecord();
  GlobalFuncOrder::insertRecord(popupOf("WndTreasure:onOpenWnd"));
  GlobalFuncOrder::delayStartRecord();
}

/// The player's first own mine of the floor that he has reached.
void challengeFirst(const Table& floor) {
  int place = 1;
  while (place < floor["vnMineId"].table().length() && floor["vnPointsType"][place] != WndTreasurePop::Own)
    ++place;
  challenged = {floor["vnMineId"][place].integer(), floor["vnPointsType"][place].integer()};
  WndTreasurePop::onStartChallenge(GlobalDefine::MsgBoxRet::RET_CONFIRM);
}

ON_LOAD(NamedFunctions::add("Enter:mine", callback([] {
                              BattleEntry::ask(TREASURE_GetMineList, table({{"nMineLevel", 0}}),
                                               TREASURE_GetMineListOk, challengeFirst);
                            }));)
}  // namespace

SCP_METHODS(WndTreasurePop, onChallenge)

void WndTreasurePop::openWnd(int mineId, int type) {
  removeOld(instance());
  open(mineId, type);
}

void WndTreasurePop::onOpen() {
  for (MessageId info : {TREASURE_GetMyMineInfoOk, TREASURE_GetOpenMineInfoOk})
    regOne<&WndTreasurePop::parse_MineInfoOk>(info);
  send(m_type == Own ? TREASURE_GetMyMineInfo : TREASURE_GetOpenMineInfo,
       {{"nPointsId", m_mineId}, {"nPointsType", m_type}});
}

/// Public mines bring no list of what may drop.
void WndTreasurePop::parse_MineInfoOk(Table& reply) {
  setText("txtName", reply["sName"]);
  setText("txtRemark", reply["sRemark"]);
  setText("txtYield", LangMgr::format("MINE_YIELD", reply["nTreasureOutNum"]));
  child<HXUIImage>("imgYield").setFile(reply["sTreasureIcon"].textOr(""));
  setText("txtCost", LangMgr::format("MINE_COST", reply["nConsume"], reply["nSuggestCombat"]));
  const std::string holder = reply.has("sHolderName") ? reply["sHolderName"].textOr("") : "";
  setText("txtHolder", holder.empty() ? "" : LangMgr::format("MINE_HELD", holder));
  if (!holder.empty()) {
    m_holder = {.playerId = reply["nHolderId"].integer(),
                .name = holder,
                .level = reply["nHolderLevel"].integer(),
                .entering = callback<&reopenMinesAfterwards>()};
    show("btnFight", playerRecord("PlayerInfoBase").get("PlayerId") != m_holder->playerId);
  }
  if (!reply.has("vnItemId")) return;
  GlobalFunc::dealItemBuffOtherInfo(reply);
  showGoods(child<HXUITableContainer>("tabGoods"), *PlayerProcess::formatItemList(reply));
}

// ---- the battle

void WndTreasurePop::onChallenge() {
  if (!chkClickInterval(1)) return;
  if (m_holder) return DuelEntry::requestMine(*m_holder, m_mineId);
  challenged = {m_mineId, m_type};
  onStartChallenge(GlobalDefine::MsgBoxRet::RET_CONFIRM);
}

void WndTreasurePop::onStartChallenge(int answer) {
  if (answer != GlobalDefine::MsgBoxRet::RET_CONFIRM || !challenged.mineId) return;
  ProtocolProcessorCommon::regOne(TREASURE_BeginMineOk, callback<&parse_TREASURE_BeginMineOk>());
  send(TREASURE_BeginMine,
       {{"nPointsId", challenged.mineId},
        {"nPointsType", challenged.type},
        {"sUpdateTime", MapProcess::knownUpdateTime(challenged.mineId, BT_MODE_MINE_PVE)}});
}

void WndTreasurePop::parse_TREASURE_BeginMineOk(const Table& reply) {
  auto groups = list();
  if (BattleGlobalData::MineEnemyData)
    if (const Table* own =
            BattleGlobalData::MineEnemyData->get(std::to_string(challenged.mineId)).tableOrNull())
      for (const auto& [id, group] : *own) groups->append(group);
  const Ref<Table> battle = StageStart::battleDataOf(reply);
  battle->set("nPointsId", challenged.mineId);
  battle->set("sFileName", reply["sFileName"]);
  battle->set("nPointType", challenged.type);
  battle->set("tResetCallEnemyData", groups);
  reopenMinesAfterwards();
  BattleEntry::enterByReply(BT_MODE_MINE_PVE, reply, challenged.mineId, battle);
}
