/*
 * Shows one mine and leads into the fight for it. An own mine needs a single reply; a public one
 * also has a holder, a protection time and a log of challenges, which share one list. A mine with
 * a holder is fought for as a duel, one without as a battle against its guards. The mine
 * challenged last is kept outside the window, so that its battle can be asked for when no window
 * is open; the "mine" entry uses this too.
 */
#include "UI/Treasure/WndTreasurePop.h"

#include "Battle/BattleDefine.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Save/ServerRows.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/StageStart.h"
#include "Records/Record.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "platform/ui/richtext.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;
using BattleMode::BT_MODE_MINE_PVE;

/// The mine that was challenged last.
struct ChallengedMine {
  int mineId = 0, type = 0;
};
// Kept apart from the window because onStartChallenge is static and needs the mine when no window
// is there to tell it.
ChallengedMine& challenged() { return loginPart<ChallengedMine>(); }

// The text names the function that WndTreasure offers, so the two must be renamed together.
void reopenMinesAfterwards() { GlobalFuncOrder::reopenAfterBattle({popupOf("WndTreasure:onOpenWnd")}); }

/// The player's first own mine of the floor that he has reached.
void challengeFirst(const Table& floor) {
  // Places count from 1. With the types 10, 9, 10 the loop stops at place 2, and the id is read
  // from the same place of the other list.
  int place = 1;
  while (place < floor["vnMineId"].table().length() && floor["vnPointsType"][place] != WndTreasurePop::Own)
    ++place;
  challenged() = {floor["vnMineId"][place].integer(), floor["vnPointsType"][place].integer()};
  WndTreasurePop::onStartChallenge();
}

void askForFloor() {
  // Asked for before the floor, since the battle that follows takes the guards along.
  TableSync::fetchMineGuards();
  BattleEntry::ask(TREASURE_GetMineList, table({{"nMineLevel", 0}}), challengeFirst);
}

ON_LOAD(BattleEntry::offer("mine", askForFloor);)

/// The monsters that the server puts at a mine's spawn points.
Ref<Table> guardsOf(int mineId) {
  // The result is an empty list, not null, when the data haven't come or have no entry for this
  // mine. The keys are text: mine 12 is found under "12".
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

// Any type but Own is treated as public. The log is asked for just once, while requestInfo is
// called again when a countdown ends.
void WndTreasurePop::onOpen() {
  if (m_type == Own) {
    regOne<&WndTreasurePop::parse_MineInfoOk>(TREASURE_GetMyMineInfoOk);
  } else {
    regOne<&WndTreasurePop::parse_TREASURE_GetOpenMineInfoOk>(TREASURE_GetOpenMineInfoOk);
    regOne<&WndTreasurePop::parse_TREASURE_GetChallengeLogOk>(TREASURE_GetChallengeLogOk);
    send(TREASURE_GetChallengeLog, {{"nPointsId", m_mineId}});
  }
  requestInfo();
}

void WndTreasurePop::requestInfo() {
  send(m_type == Own ? TREASURE_GetMyMineInfo : TREASURE_GetOpenMineInfo,
       {{"nPointsId", m_mineId}, {"nPointsType", m_type}});
}

// Draws what both kinds of mine have in common; the handler for public mines calls it first.
void WndTreasurePop::parse_MineInfoOk(Table& reply) {
  setText("txtTitle", reply["sName"]);
  setText("txtRemark", reply["sRemark"]);
  setText("txtYield",
          LangMgr::format(m_type == Own ? "MINE_YIELD" : "MINE_HOURLYYIELD", reply["nTreasureOutNum"]));
  child<HXUIImage>("imgYield").setFile(reply["sTreasureIcon"].textOr(""));
  setText("txtCost", LangMgr::format("MINE_COST", reply["nConsume"], reply["nSuggestCombat"]));
  // Without item ids there are no goods to show, and the table stays untouched.
  if (!reply.has("vnItemId")) return;
  GlobalFunc::dealItemBuffOtherInfo(reply);
  showGoods(child<HXUITableContainer>("tabGoods"), *PlayerProcess::formatItemList(reply));
}

// ---- public mines

void WndTreasurePop::parse_TREASURE_GetOpenMineInfoOk(Table& reply) {
  parse_MineInfoOk(reply);
  const std::string holder = reply["sHolderName"].textOr("");
  const double protectedFor = reply["nProtectRemain"].number();
  const bool isOwn = reply["nHolderId"] == ThePlayer::id();
  // The next moment at which the mine's state changes: the end of the player's own hold, or else
  // the end of the protection.
  const double changesIn = isOwn ? reply["nHoldRemain"].number() : protectedFor;
  // An earlier reply's holder must not stay, because onChallenge chooses between duel and guards
  // by this field. It is also settled before showCountdown, whose first drawing calls holdingOf at
  // once.
  m_holder.reset();
  if (!holder.empty())
    m_holder = {.playerId = reply["nHolderId"].integer(),
                .name = holder,
                .level = reply["nHolderLevel"].integer(),
                .entering = callback<&reopenMinesAfterwards>()};
  setText("txtHolder", holder.empty() ? "" : LangMgr::format("MINE_HELD", holder));
  show("btnFight", !isOwn && protectedFor <= 0 && !reply["bHoldCountLimit"].truthy());
  std::function<void()> changed;
  // Only a change still to come may ask again. With 0 seconds the countdown would end in its first
  // tick, and each such reply would bring the next request.
  if (changesIn > 0) changed = [this] { requestInfo(); };
  // The countdown redraws the whole list, not just a time. With changesIn at 120 and 90 seconds
  // left, 30 have passed, and a protection of 120 shows as 90. The captured reference keeps the
  // reply alive for these later drawings.
  showCountdown("listHolding", static_cast<double>(Clock::seconds()) + changesIn, changed,
                [=, this, mine = Ref<Table>(&reply)](double left) {
                  m_holding = holdingOf(*mine, changesIn - left);
                  return m_holding + m_challenges;
                });
}

/// Who may take it, and what that brings, so many seconds after the server has told it.
std::string WndTreasurePop::holdingOf(const Table& mine, double passed) const {
  const bool isOwn = mine["nHolderId"] == ThePlayer::id();
  std::vector<std::string> lines;
  const auto add = [&](std::string_view key, const auto&... values) {
    lines.push_back(LangMgr::format(key, values...));
  };
  if (!m_holder) add("MINE_GUARDED");
  if (m_holder && !isOwn) add("MINE_SEIZE", mine["nHoldGrapPercent"], mine["nHoldGrapNum"]);
  lines.push_back(mine["sFreeMaxRemark"].textOr(""));
  if (m_holder) add("MINE_MINED", mine["nHoldAccumulateNum"], mine["nHoldRestNum"]);
  if (isOwn) add("MINE_TIMELEFT", Util::chgTimeFormat(mine["nHoldRemain"].number() - passed));
  // The line goes away once the protection has run out. Counting the seconds passed since the
  // reply spares comparing the server's clock with the device's.
  if (const double seconds = mine["nProtectRemain"].number() - passed; seconds > 0)
    add("MINE_PROTECTED", Util::chgTimeFormat(seconds));
  if (!isOwn && mine["bHoldCountLimit"].truthy()) add("MINE_ENOUGH");
  if (mine["nNextVipLevel"].number() > 0) add("MINE_VIP", mine["nNextVipLevel"], mine["nNextVipCount"]);
  std::string text;
  for (const std::string& line : lines) text += line + "<BR>6</BR>";
  return text;
}

// The log and the info may come in either order: each reply stores its own part and shows both.
// The old text is cleared first, or a second reply would repeat the entries.
void WndTreasurePop::parse_TREASURE_GetChallengeLogOk(const Table& reply) {
  m_challenges.clear();
  // The table is held in the loop's head so that it lives as long as its rows are visited.
  for (const Ref<Table> all = ServerRows::fromLists(
           reply, {{"vsPlayerName", "name"}, {"vnPlayerLevel", "level"}, {"vnChallengeTime", "at"}});
       const Value& challenge : all->items())
    m_challenges +=
        LangMgr::format("MINE_CHALLENGE",
                        Util::chgTimeFormatReckon(Clock::seconds() - challenge["at"].number()).ago,
                        escapeMarkup(challenge["name"].text()), challenge["level"]) +
        "<BR>6</BR>";
  setText("listHolding", m_holding + m_challenges);
}

// ---- the battle

void WndTreasurePop::onChallenge() {
  if (!chkClickInterval(1)) return;
  // A duel leaves the kept mine as it was; only a fight against guards records one.
  if (m_holder) return DuelEntry::requestMine(*m_holder, m_mineId);
  // Must be set before the call, which takes no arguments and reads the mine from here.
  challenged() = {m_mineId, m_type};
  onStartChallenge();
}

// The id is copied before the request, so a mine challenged while the reply is under way doesn't
// change this battle. For mine 12 the battle is kept under "Mine12".
void WndTreasurePop::onStartChallenge() {
  const int mineId = challenged().mineId;
  const BattleEntry::Kept kept{BT_MODE_MINE_PVE, "Mine" + std::to_string(mineId), mineId};
  const auto fields =
      table({{"nPointsId", mineId}, {"nPointsType", challenged().type}, {"sUpdateTime", kept.updateTime()}});
  BattleEntry::ask(TREASURE_BeginMine, fields, [=](const Table& reply) {
    const Ref<Table> battle = StageStart::battleDataOf(reply);
    battle->set("nPointsId", mineId);
    // The guards are looked up when the reply is in, not at the tap, and must be in the battle
    // data before the battle is entered.
    battle->set("tResetCallEnemyData", guardsOf(mineId));
    kept.enter(reply, battle, callback<&reopenMinesAfterwards>());
  });
}
