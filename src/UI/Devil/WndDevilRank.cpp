/*
 * Shows two boards of damage as tabs, and a popup that explains the rewards. _scheduleTime looks
 * only at the record of the tab in front: its first poll sends the request, and a later change
 * draws the places and the reward bands. Tapping a tab merely sets m_tab and switches the frame,
 * and the next tick serves the other board. The popup polls for its own record and stops as soon
 * as it has drawn it.
 */
#include "UI/Devil/WndDevilRank.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Item/CellRankItem.h"
#include "UI/ListWindow.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;

namespace {
// What sets the tabs apart: the record to watch, the two lists it fills and the type sent to the
// server. The order must match the numbers passed to showTab. nRankType runs the other way: tab 0
// sends 1 and tab 1 sends 0.
struct Tab {
  const char *record, *ranking, *bands;
  int nRankType;
};
constexpr Tab tabs[] = {{"PlayerDamageOneRank", "freeconOneDamageRank2", "conOneDamageRankReward", 1},
                        {"PlayerDamageALLRank", "freeconTotalDamageRank2", "conTotalDamageRankReward", 0}};

/// A band of places and its reward.
class CellDamageRankReward : public Cell {
  UI_VIEW(CellDamageRankReward, Cell)

 private:
  void updateUICell() override {
    const std::string first = record().get("FirstRank").toText(), last = record().get("SecondRank").toText();
    // Longer texts get a smaller indent. The hyphen is not counted: 11-20 has length 4 and an
    // indent of (8 - 4) * 3 = 12, while a single place counts as 1 and gets 21.
    const int length = first == last ? 1 : static_cast<int>(first.size() + last.size());
    const int indent = (8 - length) * 3;
    setText("boxRanking",
            LangMgr::format("TEXT_DEVILBAND_PLACES", indent, first == last ? first : first + "-" + last));
    setText("boxRanking_CellDamageRankReward2",
            LangMgr::format("TEXT_DEVILBAND_REWARD", record().get("ItemIcon").textOr(""),
                            record().get("ItemNum").integerOr(0)));
  }
};

void addPlaces(HXUIFreeListContainer& list, const Value& places) {
  for (const Value& place : places.itemsOrNone()) {
    auto [element, row] = CellRankItem::createElement();
    row->setConSize(345, 74);
    row->setWndData(place);
    list.pushBack(element);
  }
}
}  // namespace

SCP_METHODS(CellDamageRankReward)
SCP_METHODS(WndDevilRank, _scheduleTime, onOneHurtBtn, onAllHurtBtn)
SCP_METHODS(CellDevilRankExplain, onTick)
OFFER(WndDevilRank, onOpenWnd)

void WndDevilRank::onOpen() { root().enableSchedule("_scheduleTime", 0.1); }

/// Each tab asks once, and shows nothing of an earlier opening.
void WndDevilRank::_scheduleTime() {
  const Tab& tab = tabs[m_tab];
  const PollResult poll = chkNeedUpdate(tab.record);
  if (poll.first) return send(DEVIL_GetDevilTop, {{"nRankType", tab.nRankType}});
  const Record* board = poll.changed ? findPlayerRecord(tab.record) : nullptr;
  if (!board) return;
  showRanking(tab.ranking, *board);
  const Value& bands = board->get("DamageRewardRankList");
  // Without a table of bands an empty one is passed, so showRows has a list to work on in either
  // case.
  showRows(*this, tab.bands, bands.isTable() ? bands.table() : *table(), newCell<CellDamageRankReward>);
}

void WndDevilRank::showRanking(std::string_view list, const Record& board) {
  auto& places = child<HXUIFreeListContainer>(list);
  places.removeAll();
  addPlaces(places, board.get("ExploitRankingTop"));
  // The top places come first, then this separate element, then the player's own part of the
  // ranking. addPlaces adds nothing for a value without items, so only the element needs the
  // check.
  if (board.get("ExploitRankingSelf").isTable())
    places.pushBack(HXUISystem::createElement("conMyRank_WndDevilRank"));
  addPlaces(places, board.get("ExploitRankingSelf"));
  places.setPositionUpdatePolicy(1);
  places.update();
}

void WndDevilRank::showTab(int tab) {
  AudioMgr::playClick();
  m_tab = tab;
  child<HXUIFrameElement>("frameElement_WndSkillPanel").ShowFrameElement(tab);
}

void WndDevilRank::onBack() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_BACK, false);
  DevilPage::onBack();
}

void WndDevilRank::onInfo() {
  AudioMgr::playClick();
  CellDevilRankExplain::onOpenWnd();
}

// ---- the rewards in words

void CellDevilRankExplain::onOpen() {
  // Rules that are already stored are used again without a request.
  if (!findPlayerRecord("PlayerDamageRewardRank")) send(DEVIL_GetTopRewardInfo);
  root().enableSchedule("onTick", 0.1);
  // Called directly so that stored rules appear at once and not only at the first scheduled tick.
  onTick();
}

/// Draws the rules once, as soon as they are known.
void CellDevilRankExplain::onTick() {
  const Record* rules = findPlayerRecord("PlayerDamageRewardRank");
  if (!rules) return;
  // showRules appends rows without clearing the table, so a second pass would show each rule
  // twice.
  root().disableSchedule();
  showRules("tbconTotalDamageRank", rules->get("AllRewardRank"), rules->get("AllRewardValue"));
  showRules("tbconOnceDamageRank", rules->get("OneRewardRank"), rules->get("OneRewardValue"));
  if (const Value& tips = rules->get("Tips"); tips.isTable())
    setText("txtAwardExplain", tips[1]["m_sRemark"]);
}

void CellDevilRankExplain::showRules(std::string_view table, const Value& ranks, const Value& rewards) {
  if (!ranks.isTable() || !rewards.isTable()) return;
  // Ranks and rewards are paired by place, and the shorter list sets the end: 5 ranks with 4
  // rewards give 4 rows.
  for (int i = 1; i <= std::min(ranks.table().length(), rewards.table().length()); ++i)
    child<HXUITableContainer>(table).setCellElement(
        createOneAwardExplain(ranks[i]["m_sRemark"].text(), rewards[i]["m_sRemark"].text()));
}

Ref<HXUIElement> CellDevilRankExplain::createOneAwardExplain(std::string_view rank, std::string_view reward) {
  Ref<HXUIElement> row = HXUISystem::createElement("CellOneDamageAward");
  HXUILabel::scpTo(row->getChildElement("txtLeft_CellOneDamageAward"))->setText(rank);
  HXUILabel::scpTo(row->getChildElement("txtRight_CellOneDamageAward"))->setText(reward);
  return row;
}
