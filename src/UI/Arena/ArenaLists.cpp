/*
 * Fills two arena lists from the server's replies: the player's last fights and the top players.
 * Each window registers its handler and sends its request as it opens, then builds a row for each
 * entry of the reply. A row keeps its entry, so that a tap can open the information of that
 * player. The top list also shows a page of reward rules, which comes from a global store if it is
 * there and is otherwise requested and stored.
 */
#include "UI/Arena/ArenaLists.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Arena/ArenaView.h"
#include "UI/Arena/WndArena.h"
#include "UI/Common/CellFreeTextContainer.h"
#include "UI/Player/WndPlayerInformation.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

// Both the number sent with the request and the key in m_tExplainText. The two must match, or a
// stored page would not be found again.
constexpr int rewardRulesPage = 5;
}  // namespace

// ---- the last fights

SCP_METHODS(WndBattleRecord)
SCP_METHODS(CellBattleRecord, onCheakPlayerInfo)

void WndBattleRecord::onOpen() {
  AudioMgr::playClick();
  regOne<&WndBattleRecord::parse_ARENA_GetBattleRecordOk>(ARENA_GetBattleRecordOk);
  send(ARENA_GetBattleRecord);
}

void WndBattleRecord::parse_ARENA_GetBattleRecordOk(const Table& reply) {
  const Ref<Table> fights =
      ServerRows::fromLists(reply, {"vnResultType", "vnQualifying", "vnBattleTime", "vnPlayerId",
                                    "vnPlayerSex", "vsPlayerName", "vnPlayerLevel"});
  auto& rows = child<HXUITableContainer>("tabSelectList");
  // Emptied first, so that another reply replaces the rows instead of adding to them.
  rows.cleanTable();
  for (int tag = 0; const Value& fight : fights->items()) {
    auto [element, row] = CellBattleRecord::createElement();
    element->setTag(tag++);
    row->updatePlayerBattleRecordUI(fight);
    rows.setCellElement(element);
  }
  show("txtEmpty", fights->length() == 0);
}

void CellBattleRecord::updatePlayerBattleRecordUI(const Value& fight) {
  m_tPlayerInfo = fight;
  // Any result type other than 1 is drawn as a win.
  const bool isLoss = m_tPlayerInfo["m_nResultType"] == 1;
  // The number gives just the size of the move; its direction comes from the result. A 3 shows in
  // red after a loss and in green after a win, each with its own arrow. A missing number counts as
  // 0, which hides "conUp" and empties the text.
  const int ranksMoved = m_tPlayerInfo["m_nQualifying"].integerOr(0);
  show("conWin", !isLoss);
  show("conLose", isLoss);
  ArenaView::showHead(*this, "imgHeadPortrait", m_tPlayerInfo["m_nPlayerSex"]);
  show("conUp", ranksMoved != 0);
  child<HXUIImage>("imgQualifying").setFile(isLoss ? "icon/ico_arrow_3.png" : "icon/ico_arrow_2.png");
  setText("ttfUpValue", ranksMoved == 0 ? "" : std::to_string(ranksMoved));
  child("ttfUpValue").setColor(isLoss ? Color{255, 0, 0} : Color{0, 255, 0});
  setText("labelLevel", m_tPlayerInfo["m_nPlayerLevel"]);
  setText("ttfName", m_tPlayerInfo["m_sPlayerName"]);
  setText("ttfChallengerTime", Util::chgTimeFormatReckon(m_tPlayerInfo["m_nBattleTime"].numberOr(0)).ago);
}

void CellBattleRecord::onCheakPlayerInfo() {
  WndPlayerInformation::openOtherPlayInfoWnd(m_tPlayerInfo["m_nPlayerId"].integerOr(0), nil, false, nil);
}

// ---- the top list

SCP_METHODS(WndRankingList)
SCP_METHODS(CellRankingList, onCheakPlayerInfo)

void WndRankingList::onOpen() {
  AudioMgr::playClick();
  regOne<&WndRankingList::parse_ARENA_GetArenaTopListOk>(ARENA_GetArenaTopListOk);
  send(ARENA_GetArenaTopList);
}

void WndRankingList::parse_ARENA_GetArenaTopListOk(const Table& reply) {
  // Kept in a member because the rules may come in a later reply, and showRewardInfo puts this
  // line above them.
  m_sPlayerTopRemark = reply["sPlayerTopRemark"];
  const Ref<Table> players =
      ServerRows::fromLists(reply, {"vnRank", "vnPlayerIds", "vnPlayerSexs", "vnPlayerLevels",
                                    "vsPlayerNames", "vnPlayerCombats", "vbIsRobot"});
  child<HXUITableContainer>("tabSelectList").cleanTable();
  // The rows are added one after another, so the callback holds its own reference to the players.
  oneByOne("tabSelectList", players->length(), 0.06, [this, players](int place) {
    auto [element, row] = CellRankingList::createElement();
    // The tag must be set before the row is drawn, as updateRankingPalyerUI works out the medal
    // from it.
    element->setTag(place);
    row->updateRankingPalyerUI(players->get(place + 1));
    child<HXUITableContainer>("tabSelectList").setCellElement(element);
  });
  // A page stored by an earlier visit is shown without asking the server again.
  if (const Table* known = GlobalData.m_tExplainText->get(rewardRulesPage).tableOrNull())
    return showRewardInfo(known->get("m_tContent").table());
  // The reply doesn't say which page it brings, so it is listened to only now.
  regOne<&WndRankingList::parse_ARENA_GetRewardInfoOk>(RULE_GetDirectionsInfoOk);
  send(RULE_GetDirectionsInfo, {{"nGenre", rewardRulesPage}});
}

void WndRankingList::parse_ARENA_GetRewardInfoOk(const Table& reply) {
  // Stored under the same member names that the lookup above reads.
  GlobalData.m_tExplainText->set(rewardRulesPage,
                                 table({{"m_sTitle", reply["sTitle"]}, {"m_tContent", reply["vsContent"]}}));
  showRewardInfo(reply["vsContent"].table());
}

void WndRankingList::showRewardInfo(const Table& rules) {
  // The lines are copied into a new list. The rules may be the stored page itself, and a remark
  // added to that would still be there on the next visit.
  auto lines = list({m_sPlayerTopRemark});
  for (const Value& line : rules.items()) lines->append(line);
  auto& page = child<HXUIFreeListContainer>("conTest");
  auto [element, text] = CellFreeTextContainer::createElement();
  text->updataWndData(*lines, page.getContentSize().w);
  // The old text is taken out first; otherwise a second call would put the new one below it.
  page.removeAll();
  page.pushBack(element);
  page.update();
}

void WndRankingList::onBack() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_BACK, false);
  WndArena::onShowWnd();
  remove();
}

void WndRankingList::onClickOut() {
  // A tap outside counts as going back, not as closing, once chkCanClose allows it.
  if (Util::chkCanClose(m_guard)) onBack();
}

void WndRankingList::close() {
  WndArena::dealOutSide(OutSide::close);
  remove();
}

void CellRankingList::updateRankingPalyerUI(const Value& player) {
  m_tPlayerInfo = player;
  setText("ttfTxt_CombatName", LangMgr::get("TEXT_CELLRANKINGLIST_COMBAT_NAME"));
  ArenaView::showHead(*this, "imgHeadPortrait", m_tPlayerInfo["m_nPlayerSexs"]);
  setText("labelLevel", m_tPlayerInfo["m_nPlayerLevels"]);
  setText("ttfName", m_tPlayerInfo["m_sPlayerNames"]);
  setText("labelCombat", m_tPlayerInfo["m_nPlayerCombats"]);
  setText("labelRank", m_tPlayerInfo["m_nRank"]);
  // The medal goes by the row's place and the number by the player's m_nRank. Tag 0 is place 1 and
  // gets a medal, which hides the number; tag 3 is place 4 and shows the number.
  show("labelRank", !ArenaView::showMedal(*this, root().getTag() + 1));
}

void CellRankingList::onCheakPlayerInfo() {
  // Rows here can be robots, so the flag is passed on, while a row of the last fights passes
  // false.
  WndPlayerInformation::openOtherPlayInfoWnd(m_tPlayerInfo["m_nPlayerIds"].integerOr(0), nil,
                                             m_tPlayerInfo["m_bIsRobot"].truthy(), nil);
}
