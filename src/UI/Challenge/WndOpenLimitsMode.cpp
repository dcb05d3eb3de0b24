/*
 * Shows the player's drawn challenges and lets him trade them for new ones. Opening the window
 * requests the list; the reply is first stored in the player's records and countdowns, and the
 * display is then built from these. Paying for a new list, or the end of the countdown, leads to
 * another request for the same list, so there is one path by which rows get on screen. The window
 * can stand alone or over the hidden challenge hub, which decides what leaving it does.
 */
#include "UI/Challenge/WndOpenLimitsMode.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Groups.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "UI/Challenge/CellLimitsMode.h"
#include "UI/Challenge/Challenges.h"
#include "UI/Challenge/WndTDChallengePanel.h"
#include "UI/Common/TextPages.h"
#include "UI/Shop/WndAllShop.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/clock.h"

// showStaminaAndTries must be among these names because onOpen hands it to the schedule as a
// string.
SCP_METHODS(WndOpenLimitsMode, showStaminaAndTries, onFreshWndByCourage, onGotoCourageShop)

namespace {
using namespace ProtocolDefine;

OFFER(WndOpenLimitsMode, onOpenWnd, isExist, backopenWnd, updateWndStuff, getPosition, getTeachPos)

/// A member of the TDUltimate record; nil before the first list.
Value ofList(std::string_view member) {
  const Record* limits = findPlayerRecord("TDUltimate");
  return limits ? limits->get(member) : nil;
}

// Turns the seconds left into a point on the device's clock, so a countdown needs no further
// messages: 90 seconds told at 1000 give 1090. Missing seconds give the present moment.
double deadlineOf(const Value& seconds) {
  return static_cast<double>(Clock::seconds()) + seconds.numberOr(0);
}

/// The list's reply also tells the energy that devils cost.
void storeEnergy(const Table& reply) {
  Challenges::setCounter("PlayerEnergy", reply["nCurrVigour"]);
  GlobalData.m_tSysSetUp->set("nTotalEnergy", reply["nMaxVigour"]);
  GlobalData.m_tSysSetUp->set("nEnergyRecoveryOnce", reply["nVigourValue"]);
  GlobalData.m_tCountDown->set("nPlayerEnergy", deadlineOf(reply["nVigourTime"]));
}

// The reply holds parallel lists, one per column, where entry i of each belongs to challenge i.
// They are turned into one row per challenge. Members stored here are read back without their type
// prefix, as nCurrCourage is through ofList("CurrCourage").
void storeList(const Table& reply) {
  const Ref<Table> challenges = ServerRows::fromLists(reply, {{"vnNumber", "m_nDataIndex"},
                                                              "vnDifficulty",
                                                              "vsTitle",
                                                              "vsRemark",
                                                              "vnPointsId",
                                                              "vsPointsName",
                                                              "vbIsFinish"});
  Groups awards(ServerRows::fromLists(reply, {"vsItemIcon", {"vnItemNum", "m_nItemCount"}, "vnItemId"}));
  // The awards of all challenges come in one flat list, and vnItemCount tells how many belong to
  // each. With counts 2 and 3, the first challenge takes awards 1 and 2, the second 3 to 5. The
  // groups must therefore be taken in the order of the challenges.
  for (int i = 1; i <= challenges->length(); ++i)
    challenges->get(i).table().set("m_tAwardItemList", awards.next(reply["vnItemCount"][i]));
  const Ref<Table> limits =
      ServerRows::renamed(reply, {"sVigourConsumeTip", "nCurrCourage", "nRefreshCourage", "nRefreshTicket",
                                  "nQuickVipLevel", "nQuickTicket", "nQuickMobility"});
  limits->set("m_tUltimateList", challenges);
  playerRecord("PlayerInfo").set("TDUltimate", limits);
  GlobalData.m_tCountDown->set("nRefreshTDUltimate", deadlineOf(reply["nRefreshTime"]));
  Challenges::setCounter("TdUltimateNum", reply["nTdUltimateNum"]);
  Challenges::setCounter("RaidsVolume", reply["nRaidsVolume"]);
}

// Such a challenge would be lost with a new list, so onFreshWndByCourage asks before it pays. A
// finished one doesn't count.
bool isOpenHellChallenge(const Value& challenge) {
  constexpr int hell = 4;
  return challenge["m_nDifficulty"] == hell && !challenge["m_bIsFinish"].truthy();
}

void showGetCourageCardWnd() {
  constexpr int courageTokens = 8;
  const Value& ways = GlobalData.m_tSysSetUp->get("vsMoneyScript");
  WndSeeWhere::openWndCurrency(LangMgr::get("TEXT_CHALLENGE_COURAGECARD"),
                               LangMgr::get("TEXT_CHALLENGE_COURAGECARDPATH"),
                               ways.isTable() ? ways[courageTokens].textOr("") : "");
}
}  // namespace

void WndOpenLimitsMode::onOpenWnd() {
  dealOutSide(OutSide::close);
  open();
}

void WndOpenLimitsMode::backopenWnd() {
  GlobalFuncOrder::reopenAfterBattle({popupOf("WndOpenLimitsMode.onOpenWnd"), waitForWindow("WndAllShop")});
}

void WndOpenLimitsMode::updateWndStuff() {
  if (WndOpenLimitsMode* window = instance()) window->send(TDDEKARON_GetUltimateInfo);
}

Value WndOpenLimitsMode::getTeachPos() {
  const WndOpenLimitsMode* window = instance();
  // m_firstRow is a weak reference, empty before the first row is added and again once that row is
  // gone. Tutorial steps get nil in both cases.
  return window && window->m_firstRow ? Util::getElementPos(window->m_firstRow->findChild("btnGotoTD")) : nil;
}

bool WndOpenLimitsMode::earnsBonus(const Value& itemId) const {
  // Before the first reply the list is nil and counts as empty, so no item earns a bonus yet.
  return !itemId.isNil() && std::ranges::count(tAdditionItemId.itemsOrNone(), itemId) > 0;
}

void WndOpenLimitsMode::onOpen() {
  // The handlers are registered before the request at the end goes out, so that its reply finds
  // them.
  regOne<&WndOpenLimitsMode::parse_TDDEKARON_GetUltimateInfoOk>(TDDEKARON_GetUltimateInfoOk);
  regOne<&WndOpenLimitsMode::parse_TDDEKARON_RefreshUltimateOk>(TDDEKARON_RefreshUltimateOk);
  show("Templet_CommonBtn_Back", WndTDChallengePanel::isExist());
  setText("ttfEnergy", LangMgr::get("TEXT_CHALLENGE_CURENERGY"));
  showStaminaAndTries();
  // Stamina and tries can change without a message to this window, so they are read again every
  // second.
  root().enableSchedule("showStaminaAndTries", 1);
  send(TDDEKARON_GetUltimateInfo);
}

// ---- leaving

void WndOpenLimitsMode::onBack() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_BACK, false);
  // onLimitsModeFunction of the hub has only hidden it, so going back shows it again and then
  // removes this window. close() differs: it takes the hub away too.
  WndTDChallengePanel::dealOutSide(OutSide::showForce);
  remove();
}

void WndOpenLimitsMode::onClickOut() {
  // With the hub behind, a tap outside means one step back. Without it, the usual handling of a
  // window applies.
  if (!WndTDChallengePanel::isExist()) return Window::onClickOut();
  if (Util::chkCanClose(m_guard)) onBack();
}

void WndOpenLimitsMode::close() {
  WndTDChallengePanel::dealOutSide(OutSide::close);
  Window::close();
}

// ---- what it shows

void WndOpenLimitsMode::parse_TDDEKARON_GetUltimateInfoOk(const Table& reply) {
  // Both stores must come before updateUIWnd, which reads the records and not the reply.
  storeEnergy(reply);
  storeList(reply);
  tAdditionItemId = reply["vnAdditionItemId"];
  showTimeToNewList(reply["nRefreshTime"].integerOr(0));
  updateUIWnd();
}

// This reply isn't used for the list itself. The list is requested anew and arrives through
// parse_TDDEKARON_GetUltimateInfoOk.
void WndOpenLimitsMode::parse_TDDEKARON_RefreshUltimateOk() { updateWndStuff(); }

void WndOpenLimitsMode::updateUIWnd() {
  setText("freeNor", LangMgr::format("TEXT_CHALLENGE_COURAGECOUNTSHOW",
                                     LangMgr::get("TEXT_CHALLENGE_COURAGECARD"), ofList("CurrCourage")));
  setText("ttfTDTip", ofList("VigourConsumeTip"));
  showStaminaAndTries();
  addRowsOneByOne("tabTaskTD", findPlayerList("UltimateList"), newCell<CellLimitsMode>, 0.1,
                  [this](Cell& row, int place) {
                    // Rows appear one after the other, so the tutorial may go on only when the
                    // first one exists: getTeachPos needs m_firstRow for the place of its button.
                    if (place > 0) return;
                    m_firstRow = &row;
                    CellTeach::nextTeach();
                  });
}

/// The server is asked once when the time is up. If it names no new time, it isn't asked again.
void WndOpenLimitsMode::showTimeToNewList(int seconds) {
  show("ttfAutoFreshTime", seconds > 0);
  // A reply without a time must also stop the countdown left from the former list, or that would
  // still run out and send a request.
  if (seconds <= 0) return stopCountdown("ttfAutoFreshTime");
  auto ended = [this] {
    show("ttfAutoFreshTime", false);
    updateWndStuff();
  };
  showCountdown("ttfAutoFreshTime", deadlineOf(seconds), ended, [](double left) {
    return LangMgr::format("TEXT_CHALLENGE_AUTOFRESHTIME", Util::chgTimeFormat(left, true));
  });
}

void WndOpenLimitsMode::showStaminaAndTries() {
  setText("freeCurEngery",
          LangMgr::format("TEXT_CHALLENGE_JINGLICOUNT", "shopitems/ico_prop001.png", ThePlayer::stamina()));
  setText("ttfRestCount", Challenges::counter("TdUltimateNum"));
}

// ---- a new list

void WndOpenLimitsMode::onFreshWndByCourage() {
  AudioMgr::playClick();
  const Table* challenges = findPlayerList("UltimateList");
  if (!challenges) return;
  // One unfinished hell challenge is enough to ask first; payment then depends on the answer.
  // Otherwise it goes ahead at once.
  if (std::ranges::any_of(challenges->items(), isOpenHellChallenge))
    Tips::ask(LangMgr::get("TEXT_CHALLENGE_HASEMENG"), callback<&WndOpenLimitsMode::payForNewList>(this));
  else
    payForNewList();
}

/// The server takes a courage token when there is one, else diamonds.
void WndOpenLimitsMode::payForNewList() {
  // An unknown number of tokens reads as 0 and leads to the choice below.
  if (ofList("CurrCourage").integerOr(0) >= 1) return send(TDDEKARON_RefreshUltimate);
  constexpr const char* button = "common/button/btn_blue_144.png";
  const int price = ofList("RefreshTicket").integerOr(0);
  // The price is captured when the choice is shown, but the diamonds are checked when the player
  // picks that button, as they may have changed meanwhile. The message is the same as for a token
  // and names no means of payment.
  const Callback payDiamonds = callback(this, [this, price] {
    if (VipProcess::chkDiamonds(price)) send(TDDEKARON_RefreshUltimate);
  });
  Tips::choose(LangMgr::format("TEXT_CHALLENGE_COURAGENUM", price),
               {LangMgr::get("OPENLITIMIS_GOTOGAIN"), button, callback<&showGetCourageCardWnd>()},
               {LangMgr::get("OPENLITIMIS_USETICKET"), button, payDiamonds});
}

void WndOpenLimitsMode::onGotoCourageShop() { WndAllShop::onOpenWnd(GlobalDefine::ShopType::VALORSHOPS); }
