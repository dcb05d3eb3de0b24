#include "UI/Treasure/WndTreasurePop.h"

#include "Battle/BattleDefine.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/StageStart.h"
#include "Records/Record.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;
using BattleMode::BT_MODE_MINE_PVE;

/// The mine that was challenged last.
struct ChallengedMine {
  int mineId = 0, type = 0;
};
ChallengedMine& challenged() { return loginPart<ChallengedMine>(); }

void reopenMinesAfterwards() { GlobalFuncOrder::reopenAfterBattle({popupOf("WndTreasure:onOpenWnd")}); }

/// The player's first own mine of the floor that he has reached.
void challengeFirst(const Table& floor) {
  int place = 1;
  while (place < floor["vnMineId"].table().length() && floor["vnPointsType"][place] != WndTreasurePop::Own)
    ++place;
  challenged() = {floor["vnMineId"][place].integer(), floor["vnPointsType"][place].integer()};
  WndTreasurePop::onStartChallenge();
}

void askForFloor() {
  BattleEntry::ask(TREASURE_GetMineList, table({{"nMineLevel", 0}}), TREASURE_GetMineListOk, challengeFirst);
}

ON_LOAD(BattleEntry::offer("mine", askForFloor);)

/// The monsters that the server puts at a mine's spawn points.
Ref<Table> guardsOf(int mineId) {
  auto groups = list();
  if (BattleGlobalData::MineEnemyData)
    if (const Table* own = BattleGlobalData::MineEnemyData->get(std::to_string(mineId)).tableOrNull())
      for (const auto& [id, group] : *own) groups->append(group);
  return groups;
}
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
  challenged() = {m_mineId, m_type};
  onStartChallenge();
}

void WndTreasurePop::onStartChallenge() {
  const int mineId = challenged().mineId;
  const BattleEntry::Kept kept{BT_MODE_MINE_PVE, "Mine" + std::to_string(mineId), mineId};
  const auto fields =
      table({{"nPointsId", mineId}, {"nPointsType", challenged().type}, {"sUpdateTime", kept.updateTime()}});
  BattleEntry::ask(TREASURE_BeginMine, fields, TREASURE_BeginMineOk, [=](const Table& reply) {
    const Ref<Table> battle = StageStart::battleDataOf(reply);
    battle->set("nPointsId", mineId);
    battle->set("tResetCallEnemyData", guardsOf(mineId));
    kept.enter(reply, battle, callback<&reopenMinesAfterwards>());
  });
}
