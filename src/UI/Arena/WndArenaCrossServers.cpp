/*
 * Shows the player's season figures and his opponents from other servers. Unlike the ladder's
 * window, it draws straight from the reply handler and has no schedule: the reply goes into the
 * PlayerArenaCrossServers record, and the figures and cards are then read from there. The record
 * outlives the window, so the next request can name the opponents already known. Purchases change
 * the same record and redraw the figures if the window is open.
 */
#include "UI/Arena/WndArenaCrossServers.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "UI/Arena/ArenaView.h"
#include "UI/Arena/CrossServersLists.h"
#include "UI/Arena/WndArenaMain.h"
#include "UI/Common/TextPages.h"
#include "UI/Shop/WndAllShop.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;
using namespace VipProcess::ShopItem;

OFFER(WndArenaCrossServers, onOpenWnd, isExist)

constexpr const char* opponentList = "ArenaCrossServersRodeoPlayerList";
constexpr int rulesPage = 52;

/// A caption with its number.
struct Figure {
  // The caption goes to the label, and the value of the record's member to a second label with Num
  // appended: txtRanking holds the text and txtRankingNum the value of CurRank.
  const char *label, *caption, *member;
};
constexpr Figure figures[] = {{"txtChallenge", "TEXT_WNDARENACROSSSERVERS_CHALLENGE", "RemainderNum"},
                              {"txtRefresh", "TEXT_WNDARENACROSSSERVERS_REFRESH", "RefreshNum"},
                              {"txtIntegral", "TEXT_WNDARENACROSSSERVERS_INTEGRAL", "CurPoints"},
                              {"txtVictory", "TEXT_WNDARENACROSSSERVERS_VICTORY", "CurWinningStreakCount"},
                              {"txtFighting", "TEXT_WNDARENACROSSSERVERS_FIGHTING", "PlayerCombat"},
                              {"txtRanking", "TEXT_WNDARENACROSSSERVERS_RANKING", "CurRank"}};

// The callback is static and works on the record, so the window may be closed before the purchase
// is done.
void offer(int shopItem) {
  VipProcess::doBuyWnd(shopItem, 0, callback<&WndArenaCrossServers::buyOkCallBack>());
}

// Gives the reply's lists the member names that the ladder's opponents have, so that ArenaView can
// draw and challenge both kinds alike. For example, vnAddScore is later read as HonorNum and
// vnIsBeat as Status.
Ref<Table> opponentsOf(const Table& reply) {
  return ArenaView::withOutfits(reply, ServerRows::fromLists(reply, {{"vnPlayerIds", "m_nRodeoPlayerId"},
                                                                     {"vnAreaId", "m_nRodeoServId"},
                                                                     {"vsServerName", "m_sRodeoServDesc"},
                                                                     {"vnPlayerSexs", "m_nRodeoSex"},
                                                                     {"vnPlayerLevels", "m_nRodeoLevel"},
                                                                     {"vsPlayerNames", "m_sRodeoName"},
                                                                     {"vnPlayerCombats", "m_nRodeoCombat"},
                                                                     {"vnAddScore", "m_nHonorNum"},
                                                                     {"vnIsBeat", "m_nStatus"},
                                                                     "vbIsRobot"}));
}
}  // namespace

SCP_METHODS(WndArenaCrossServers, onClickBillboard, onClickGiftBag, onClickShop, onClickRefresh, onClickAdd,
            onClickAddRefresh)

Record* WndArenaCrossServers::season() { return findPlayerRecord("PlayerArenaCrossServers"); }

// A window that is still open is closed first, so the new one starts with its own request.
void WndArenaCrossServers::onOpenWnd() {
  dealOutSide(OutSide::close);
  open();
}

// The string repeats the class and method given to OFFER above; keep the two alike when renaming.
void WndArenaCrossServers::onDelayOpenWnd() {
  GlobalFuncOrder::reopenAfterBattle(
      {popupOf("WndArenaCrossServers.onOpenWnd"), waitForWindow("WndAllShop")});
}

void WndArenaCrossServers::onOpen() {
  // Registered before the request goes out, so that the answer finds its handler.
  regOne<&WndArenaCrossServers::parse_ARENA_GetChallengeListOk>(ARENA_GetChallengeListOk);
  requestList(false);
}

/// Unless new opponents are wanted, the server is told those that the client has.
void WndArenaCrossServers::requestList(bool isRefresh) {
  const Record* known = isRefresh ? nullptr : season();
  // The three columns come from the same list in the same order, so entry n of each describes the
  // same opponent. For a refresh no known opponents are passed.
  send(ARENA_GetChallengeList, {{"bIsRefresh", isRefresh},
                                {"vnAreaId", ArenaView::columnOf(known, opponentList, "RodeoServId")},
                                {"vnPlayerId", ArenaView::columnOf(known, opponentList, "RodeoPlayerId")},
                                {"vnIsBeat", ArenaView::columnOf(known, opponentList, "Status")}});
}

void WndArenaCrossServers::parse_ARENA_GetChallengeListOk(const Table& reply) {
  // Only a reply with bHasData replaces points, rank and opponents. Without it those of the record
  // stay, and just the counters below are renewed.
  if (reply["bHasData"].truthy())
    playerRecord("PlayerInfo")
        .set("PlayerArenaCrossServers", table({{"m_nCurPoints", reply["nScore"]},
                                               {"m_nCurRank", reply["nRank"]},
                                               {"m_tArenaCrossServersRodeoPlayerList", opponentsOf(reply)}}));
  // Null if the reply brought no data and none was kept from before; then there is nothing to
  // draw.
  if (!season()) return;
  // These follow the replacement above, which puts a new table in the record's place and would
  // drop counters set earlier.
  season()->set("CurWinningStreakCount", reply["nStraight"]);
  season()->set("PlayerCombat", reply["nCombat"]);
  season()->set("RemainderNum", reply["nChallengeCount"]);
  season()->set("RefreshNum", reply["nRefreshCount"]);
  showFigures();
  addRowsOneByOne("tabConArenaRodeoPlayer", season()->get(opponentList).tableOrNull(),
                  newCell<CellArenaCrossServersRodeoPlayer>, 0.15);
}

// Needs a season record; both callers test for one first.
void WndArenaCrossServers::showFigures() {
  for (const Figure& figure : figures) {
    setText(figure.label, LangMgr::get(figure.caption));
    setText(std::string(figure.label) + "Num", season()->get(figure.member));
  }
  // With no refreshes left, the button for buying them takes the place of the refresh button. The
  // button for more tries likewise appears only at 0.
  const bool canRefresh = season()->get("RefreshNum") != 0;
  show("btnAdd", season()->get("RemainderNum") == 0);
  show("btnRefresh", canRefresh);
  show("btnAddRefresh", !canRefresh);
}

// The granted number replaces the old one instead of being added. The two come to the same here,
// since tries and refreshes are offered for sale only when none are left: 0 left and 5 granted
// gives 5.
void WndArenaCrossServers::buyOkCallBack(int shopItem, int granted) {
  if (!season() || (shopItem != CrossArenaTries && shopItem != CrossArenaRefresh)) return;
  season()->set(shopItem == CrossArenaTries ? "RemainderNum" : "RefreshNum", granted);
  // With the window closed only the record changes, and the next opening draws from it.
  if (isExist()) instance()->showFigures();
}

void WndArenaCrossServers::onBack() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_BACK, false);
  remove();
  WndArenaMain::onOpenWnd();
}

void WndArenaCrossServers::onInfo() { WndExplain::openWnd(rulesPage); }
void WndArenaCrossServers::onClickBillboard() { WndArenaCrossServersRanking::onOpenWnd(); }
void WndArenaCrossServers::onClickGiftBag() { WndArenaCrossServersWinningAward::onOpenWnd(); }
void WndArenaCrossServers::onClickShop() { WndAllShop::onOpenWnd(GlobalDefine::ShopType::CROSSSERVERS); }
void WndArenaCrossServers::onClickAdd() { offer(CrossArenaTries); }
void WndArenaCrossServers::onClickAddRefresh() { offer(CrossArenaRefresh); }

// ---- an opponent's card

SCP_METHODS(CellArenaCrossServersRodeoPlayer, onClickRodeoPyaler, onClickTiaozhan)

void CellArenaCrossServersRodeoPlayer::updateUICell() {
  setText("txtFuwuqi", record().get("RodeoServDesc"));
  setText("txtName", record().get("RodeoName"));
  setText("txtJifen", LangMgr::format("TEXT_CROSSSERVERS_INTEGRAL", record().get("HonorNum").integerOr(0)));
  setText("txtFighting",
          LangMgr::format("TEXT_CROSSSERVERS_FIGHTING", record().get("RodeoCombat").integerOr(0)));
  ArenaView::showOpponent(child("conPlayer"), record());
  // Status is the server's vnIsBeat. Any value but 0 swaps the challenge button for the mark of a
  // beaten opponent.
  const bool isBeaten = record().get("Status") != 0;
  show("conTiaozhanBut", !isBeaten);
  show("conYitiaozhan", isBeaten);
}

void CellArenaCrossServersRodeoPlayer::onClickRodeoPyaler() { ArenaView::openInformation(record()); }

void CellArenaCrossServersRodeoPlayer::onClickTiaozhan() {
  AudioMgr::playClick();
  // The record is used without a test for null, because cards are built only from its list. With
  // no tries left the click leads to the purchase and sends no challenge.
  if (WndArenaCrossServers::season()->get("RemainderNum") == 0) return offer(CrossArenaTries);
  DuelEntry::Challenge challenge = ArenaView::challengeOf(record());
  challenge.bought = callback<&WndArenaCrossServers::buyOkCallBack>();
  // Entering the fight only queues the window. The record is kept, unlike the ladder's, so on
  // return requestList can still name these opponents.
  challenge.entering = callback<&WndArenaCrossServers::onDelayOpenWnd>();
  // The tag is the card's place in the list, counted from 0, whereas the ladder's cards count from
  // 1.
  DuelEntry::requestCrossArena(challenge, root().getTag());
}
