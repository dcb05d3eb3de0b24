/*
 * Runs the hub from which the three challenge modes are entered. A request goes out on opening,
 * and its reply only fills the player's records; a schedule notices changed records and redraws
 * from them. Purchases and sweeps change the same counters, so they show up without calling this
 * window. The endless and the dodge column share their code through Column, while the limits
 * column is handled apart. The red dot for challenges is set again on drawing and on closing.
 */
#include "UI/Challenge/WndTDChallengePanel.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "SDK/juxStatistic.h"
#include "UI/Challenge/Challenges.h"
#include "UI/Challenge/WndOpenLimitsMode.h"
#include "UI/Challenge/WndTDSelectedPop.h"
#include "UI/Common/TextPages.h"
#include "UI/Stages/StageView.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

SCP_METHODS(WndTDChallengePanel, _scheduleTime, onEndlessModeFunction, onAvoidModeFunction,
            onLimitsModeFunction, onBuyEndLessModelCount, onBuyEludeModelCount)

struct WndTDChallengePanel::Column {
  const WaveModeInfo& mode;
  const char *description, *tries, *notOpen, *halo, *vipHint, *triesRow;
};

namespace {
using namespace GlobalDefine::tAudioDefine;

OFFER(WndTDChallengePanel, openTDChallengePanel, isExist, onDelayTDChallenge, updateWndStuff, getPosition,
      getBtnEndlessPos, getBtnAvoidPos, getBtnLimitsPos)

constexpr int rulesPage = 9;
constexpr const char *pageOfStatistics = "无尽模式面板", *limitsFeature = "TDUltimate";

// The mode member is a reference to an object defined in another source file. Binding it reads
// nothing from that object, so the order in which the files' constants are set up doesn't matter
// here.
const WndTDChallengePanel::Column endless{WaveModeInfo::endless,
                                          "labelTitle_conLeft",
                                          "labelSurplusCount_conLeft",
                                          "labelIsOpenLimits_conLeft",
                                          "conEndLessMode",
                                          "ttfLiveVIPTip",
                                          "conEndlessTries"},
    dodge{WaveModeInfo::dodge,
          "labelTitle_conMiddle",
          "labelSurplusCount_conMiddle",
          "labelIsOpenLimits_conMiddle",
          "conAviodMode",
          "ttfVIPTip",
          "conDodgeTries"};

int limitsTries() { return Challenges::counter("TdUltimateNum").integerOr(0); }

/// A count that the server has yet to tell isn't used up.
bool areAllTriesUsed() {
  return Challenges::counter("TdEndlessNum") == 0 && Challenges::counter("TdDodgeNum") == 0 &&
         Challenges::counter("TdUltimateNum") == 0;
}

/// Tells at which level a closed mode opens.
bool chkOpen(const char* feature, const char* nameKey) {
  if (GlobalData.isOpen(feature)) return true;
  Tips::openBox(Tips::Yes,
                LangMgr::format("TEXT_OPENMSG_MATCH", LangMgr::get(nameKey), Challenges::openLevel(feature)),
                {}, true);
  return false;
}

void buyTries(const WaveModeInfo& mode) {
  // The amount is added to the count at the time of purchase, not to that at the time of the
  // click: with 1 left, buying 3 gives 4. The mode is captured by reference and must outlive the
  // purchase window, as the static modes passed here do. _scheduleTime then shows the new count.
  VipProcess::doBuyWnd(mode.shopItem, 0, callback([&mode](int, const Value& amount) {
                         AudioMgr::playEffectMusic(BUTTON_CLICK_1, false);
                         mode.setTries(mode.tries() + amount.integerOr(0));
                       }));
}
}  // namespace

WndTDChallengePanel::WndTDChallengePanel()
    : Window({.cover = Cover::Scene,
              .buttons = StandardButtons{.info = true},
              .closeAfter = 0.3,
              .panel = "conAll",
              .flyIn = Fly{{-0.5, 0.5}, 0.25},
              .flyOut = Fly{{1.5, 0.5}, 0.25}}) {}

void WndTDChallengePanel::openTDChallengePanel() {
  dealOutSide(OutSide::close);
  open();
}

void WndTDChallengePanel::onDelayTDChallenge() {
  GlobalFuncOrder::reopenAfterBattle(
      {popupOf("WndTDChallengePanel.openTDChallengePanel"), waitForWindow("WndAllShop")});
}

void WndTDChallengePanel::onOpen() {
  AudioMgr::playEffectMusic(OPEN_CHALLENGE, false);
  juxStatistic::beginLogPageView(pageOfStatistics);
  regOne<&WndTDChallengePanel::parse_TDDEKARON_GetTdDekaronInfoOk>(
      ProtocolDefine::TDDEKARON_GetTdDekaronInfoOk);
  chkNeedUpdate("PlayerTD");  // what an earlier opening has left is not shown
  send(ProtocolDefine::TDDEKARON_GetTdDekaronInfo);
}

// Drawing starts with this schedule. A reply that came before it waits in the PlayerTD record and
// is drawn at the first tick.
void WndTDChallengePanel::onEntered() { root().enableSchedule("_scheduleTime", 0.2); }

void WndTDChallengePanel::onClosed() {
  juxStatistic::endLogPageView(pageOfStatistics);
  // The tries may have changed while the hub was open, so the dot is worked out again.
  GlobalFunc::chgNew("bNewTD", !areAllTriesUsed());
}

void WndTDChallengePanel::onInfo() { WndExplain::openWnd(rulesPage); }

void WndTDChallengePanel::updateWndStuff() {
  if (WndTDChallengePanel* window = instance()) window->send(ProtocolDefine::TDDEKARON_GetTdDekaronInfo);
}

// Stores the reply without drawing. Setting PlayerTD at the end is what makes _scheduleTime draw
// the whole hub.
void WndTDChallengePanel::parse_TDDEKARON_GetTdDekaronInfoOk(Table& reply) {
  auto triesOf = [&](const char* feature, const char* field) {
    // A closed mode gets 0 whatever the server says, and so does a missing field. After this reply
    // the three counters of tries are therefore numbers and no longer nil.
    return GlobalData.isOpen(feature) ? reply[field].integerOr(0) : 0;
  };
  Challenges::setCounter("RaidsVolume", reply["nRaidsVolume"]);
  endless.mode.setSweepCost(reply["nRaidsVolumeEndless"]);
  dodge.mode.setSweepCost(reply["nRaidsVolumeDodge"]);
  endless.mode.setTries(triesOf(endless.mode.feature, "nTdEndlessNum"));
  dodge.mode.setTries(triesOf(dodge.mode.feature, "nTdDodgeNum"));
  Challenges::setCounter("TdUltimateNum", triesOf(limitsFeature, "nTdUltimateNum"));

  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> items = PlayerProcess::formatItemList(reply);
  // The drops of the three modes come in one list, endless first, then dodge, then limits. With 10
  // items and split counts 3 and 4 they get items 1 to 3, 4 to 7 and 8 to 10. The last call asks
  // for the full length, which is at least what is left. The calls must keep this order; in a
  // braced list C++ evaluates them from left to right.
  Groups drops(items);
  playerRecord("PlayerInfo")
      .set("PlayerTD", table({{"m_tTdEndlessItemList", drops.next(reply["vnSplitCount"][1])},
                              {"m_tTdDodgeItemList", drops.next(reply["vnSplitCount"][2])},
                              {"m_tTdUltimateItemList", drops.next(items->length())}}));
}

// ---- what it shows

void WndTDChallengePanel::_scheduleTime() {
  // New drops mean a full redraw, after which the elements are in place for the tutorial's next
  // step.
  if (chkNeedUpdate("PlayerTD").changed) {
    displayPlayerData();
    CellTeach::nextTeach();
  }
  // Until the first full drawing, changed counters are left alone and not even asked for, as &&
  // stops at m_bIsDrawn. Later a change of counters redraws the tries only, not the drops.
  if (m_bIsDrawn && chkNeedUpdate("PlayerInfoBaseExtend").changed) showTries();
}

void WndTDChallengePanel::displayPlayerData() {
  m_bIsDrawn = true;
  showColumn(endless);
  showColumn(dodge);
  const bool isLimitsOpen = GlobalData.isOpen(limitsFeature);
  setText("labelIsOpenLimits_conRight",
          LangMgr::get(isLimitsOpen ? "TEXT_CHALLENGE_TDCONTENT" : "TEXT_CHALLENGE_NOTOPEN"));
  show("conLimitsTries", isLimitsOpen);
  showTries();
  showDrops("tabConLeft", "TdEndlessItemList");
  showDrops("tabConMiddle", "TdDodgeItemList");
  showDrops("tabConRight", "TdUltimateItemList");
  // While the dodge mode is closed its tries are stored as 0, so they can't keep the dot on. The
  // second condition does so instead.
  GlobalFunc::chgNew("bNewTD", !areAllTriesUsed() || !GlobalData.isOpen(dodge.mode.feature));
}

// The description and the "not open" text are separate elements, so one is emptied whenever the
// other is filled.
void WndTDChallengePanel::showColumn(const Column& column) {
  const bool isOpen = GlobalData.isOpen(column.mode.feature);
  setText(column.description, isOpen ? LangMgr::get("TEXT_CHALLENGE_TDCONTENT") : "");
  setText(column.notOpen, isOpen ? "" : LangMgr::get("TEXT_CHALLENGE_NOTOPEN"));
  show(column.triesRow, isOpen);

  const VipProcess::ShowText hint = VipProcess::getShowText(column.mode.triesPrivilege);
  setText(column.vipHint, hint.show);
  child(column.vipHint).setColor(hint.color);
  // The hint about more tries through VIP is of use only until its level is reached, and then
  // disappears.
  show(column.vipHint, !hint.show.empty() && !hint.isReached);
}

void WndTDChallengePanel::showTries() {
  updateTdEndlessNumAndState(endless.mode.tries());
  updateTdDodgeNumAndState(dodge.mode.tries());
  updateTdUltimateNum(limitsTries());
}

void WndTDChallengePanel::updateTdEndlessNumAndState(int tries) { showTriesOf(endless, tries); }
void WndTDChallengePanel::updateTdDodgeNumAndState(int tries) { showTriesOf(dodge, tries); }

void WndTDChallengePanel::showTriesOf(const Column& column, int tries) {
  setText(column.tries, LangMgr::format("TEXT_CHALLENGE_TDCOUNT", tries));
  show(column.halo, tries > 0);
}

void WndTDChallengePanel::updateTdUltimateNum(int tries) {
  setText("labelSurplusCount_conRight", tries);
  show("conLimitsMode", tries > 0);
}

void WndTDChallengePanel::showDrops(std::string_view table, std::string_view member) {
  auto& icons = child<HXUITableContainer>(table);
  // The icons of the former drawing must go first, or each redraw would add the drops again. A
  // mode without stored drops is left with an empty table.
  icons.cleanTable();
  for (const Value& item : playerRecord("PlayerTD").get(member).itemsOrNone())
    StageView::addDrop(icons, item, 0.75, GlobalDefine::ItemWndType::USEEQUIPMENT);
}

// ---- buttons

void WndTDChallengePanel::onEndlessModeFunction() { pickDifficulty(endless); }
void WndTDChallengePanel::onAvoidModeFunction() { pickDifficulty(dodge); }
void WndTDChallengePanel::onBuyEndLessModelCount() { buyTries(endless.mode); }
void WndTDChallengePanel::onBuyEludeModelCount() { buyTries(dodge.mode); }

void WndTDChallengePanel::pickDifficulty(const Column& column) {
  const WaveModeInfo& mode = column.mode;
  AudioMgr::playEffectMusic(BUTTON_ENTER_FIGHT, false);
  // The interval comes first, so a quick second tap neither repeats the message of a closed mode
  // nor opens the picker twice.
  if (!chkClickInterval(0.3) || !chkOpen(mode.feature, mode.nameKey)) return;
  // Only a known 0 leads to the VIP tip. A count not yet told is nil and opens the picker, where
  // onStart checks again and takes nil as 0.
  if (Challenges::counter(mode.triesMember) == 0)
    VipProcess::doShowTip(mode.triesPrivilege);
  else
    WndTDSelectedPop::onOpenWnd(mode.type);
}

void WndTDChallengePanel::onLimitsModeFunction() {
  AudioMgr::playClick();
  if (!chkOpen(limitsFeature, "TEXT_CHALLENGE_TDLIMITS")) return;
  // Unlike the wave modes, an unknown count is treated as used up here.
  if (limitsTries() <= 0) return VipProcess::showPayTip();
  // The hub is hidden and not closed, because the limits window looks for it and shows it again
  // when the player goes back.
  dealOutSide(OutSide::hide);
  WndOpenLimitsMode::onOpenWnd();
}
