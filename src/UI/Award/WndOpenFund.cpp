#include "UI/Award/WndOpenFund.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemView.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Pay/WndPay.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"

namespace {
OFFER(WndOpenFund, onOpenWnd)

enum PackStatus { levelTooLow, ready, collected };
constexpr int buyTheFund = 0;  // in place of a pack's id

/// Null until the first reply since the login.
Record* fund() { return findPlayerRecord("PlayerOpenFund"); }
bool isBought() { return fund() && fund()->get("Status").truthy(); }

/// Sets the red dot by whether a pack waits.
void chkNewStatus() {
  const auto isReady = [](const Value& pack) { return pack["m_nAwardStatus"] == ready; };
  const bool waits =
      isBought() && std::ranges::any_of(fund()->get("OpenFundAwardList").itemsOrNone(), isReady);
  GlobalFunc::chgNew("bNewOpenFund", waits);
}
}  // namespace

// ---- window

SCP_METHODS(WndOpenFund, onClickShopBtn)

WndOpenFund::WndOpenFund()
    : ListWindow({.cover = Cover::Scene}, "PlayerOpenFund",
                 {.table = "conTable", .cell = newCell<CellTabConOpenFund>, .onScreen = 7}) {}

void WndOpenFund::onOpen() {
  regOne<&WndOpenFund::parse_ACTIVITIES_GetOpenFundInfoOk>(ProtocolDefine::ACTIVITIES_GetOpenFundInfoOk);
  CellTeach::nextTeach();
}

void WndOpenFund::requestList() { send(ProtocolDefine::ACTIVITIES_GetOpenFundInfo); }

Ref<Table> WndOpenFund::getDataInfoList() { return fund()->get("OpenFundAwardList").tableOrNull(); }

void WndOpenFund::updateUIWnd() {
  setText("txtVipNum", ThePlayer::vipLevel());
  setText("txtVip", fund()->get("NeedVipLevel"));
  setText("txtCost", fund()->get("Cost").toText() + LangMgr::get("CURRENCY_1"));
  show("conBottom", !isBought());
}

/// Packs that can be collected come first, collected ones last.
void WndOpenFund::parse_ACTIVITIES_GetOpenFundInfoOk(const Table& reply) {
  auto packs = list();
  for (PackStatus shown : {ready, levelTooLow, collected}) {
    for (int i = 1; i <= reply["vnFlagNum"].table().length(); ++i) {
      const Value& needed = reply["vnNeedPlayerLevel"][i];
      PackStatus status = reply["vbReceived"][i].truthy()             ? collected
                          : ThePlayer::level() >= needed.integerOr(0) ? ready
                                                                      : levelTooLow;
      if (status != shown) continue;
      packs->append(
          table({{"m_sIco", ""},
                 {"m_nNeedLevel", needed},
                 {"m_sDesc", LangMgr::format("TEXT_WNDOPENFUNDPROTOCOL_DIAMOND", reply["vnTicket"][i])},
                 {"m_nId", reply["vnFlagNum"][i]},
                 {"m_nAwardStatus", status}}));
    }
  }
  playerRecord("PlayerInfo")
      .set("PlayerOpenFund", table({{"m_bStatus", reply["bBought"]},
                                    {"m_nNeedVipLevel", reply["nNeedVipLevel"]},
                                    {"m_nCost", reply["nNeedTicket"]},
                                    {"m_tOpenFundAwardList", packs}}));
  m_hasList = true;
  openSch();
}

void WndOpenFund::onClickShopBtn() {
  if (!fund()) return;
  const int cost = fund()->get("Cost").integerOr(0), vipLevel = fund()->get("NeedVipLevel").integerOr(0);
  if (ThePlayer::vipLevel() < vipLevel)
    Tips::ask(LangMgr::format("TEXT_WNDOPENFUND_VIPNUM", vipLevel), callback<&WndOpenFund::doPay>(this));
  else if (ThePlayer::diamonds() < cost)
    Tips::ask(LangMgr::format("TEXT_WNDOPENFUND_FEWDIAMOND", cost), callback<&WndOpenFund::doPay>(this));
  else
    Tips::ask(LangMgr::format("TEXT_WNDOPENFUND_CONSUMEDIAMOND", cost), callback<&WndOpenFund::doBuy>(this));
}

void WndOpenFund::doPay() { WndPay::onOpenWnd(); }

void WndOpenFund::doBuy() {
  ask(ProtocolDefine::ACTIVITIES_ReceiveOpenFund, {{"nFlagNum", buyTheFund}},
      [this](Table&) { parse_ACTIVITIES_ReceiveOpenFundOk(); });
}

void WndOpenFund::parse_ACTIVITIES_ReceiveOpenFundOk() {
  Tips::notice(LangMgr::get("TEXT_WNDOPENFUND_BOUGHT"));
  if (fund()) fund()->set("Status", true);
  openSch();
}

void WndOpenFund::close() {
  if (m_hasList) chkNewStatus();
  ListWindow::close();
}

// ---- pack

SCP_METHODS(CellTabConOpenFund, onClickGet)

void CellTabConOpenFund::updateUICell() {
  int needed = record().get("NeedLevel").integerOr(0);
  Color color = ThePlayer::level() >= needed ? Color{0, 255, 0} : Color{255, 0, 0};
  bool isCollected = record().get("AwardStatus") == collected;
  setText("txtDiamond", record().get("Desc"));
  setText("txtGrade",
          LangMgr::format("TEXT_CELLTABCONOPENFUND_GRADE", GlobalFunc::getColorText(color), needed));
  show("btnGet", !isCollected);
  show("conEndGet", isCollected);
}

void CellTabConOpenFund::onClickGet() {
  if (!isBought()) return Tips::notice(LangMgr::get("TEXT_WNDOPENFUND_NOTBOUGHT"));
  if (ThePlayer::level() < record().get("NeedLevel").integerOr(0))
    return Tips::notice(LangMgr::get("TEXT_WNDOPENFUND_LOWLEVEL"));
  ask(ProtocolDefine::ACTIVITIES_ReceiveOpenFund, {{"nFlagNum", record().get("Id")}},
      [this](Table&) { parse_ACTIVITIES_ReceiveOpenFundOk(); });
}

void CellTabConOpenFund::parse_ACTIVITIES_ReceiveOpenFundOk() {
  Tips::notice(LangMgr::format("TEXT_WNDOPENFUNDPROTOCOL_DIAMONDGET", record().get("Desc")));
  record().set("AwardStatus", collected);
  updateUICell();
}
