#include "UI/Award/WndWishingWell.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Pay/WndPay.h"
#include "core/registry.h"
#include "platform/ui/uisystem.h"

using namespace ProtocolDefine;

namespace {
OFFER(WndWishingWell, onOpenWnd, isExist)

constexpr std::string_view idle = "ani_effect_uipar052_1", sinking = "ani_effect_uipar052_2",
                           rising = "ani_effect_uipar052_3";
constexpr double sinkingTime = 0.4, risingTime = 1;
}  // namespace

SCP_METHODS(WndWishingWell, onClickWishingBtn)

void WndWishingWell::onOpen() {
  regOne<&WndWishingWell::parse_ACTIVITIES_GetWishPoolInfoOk>(ACTIVITIES_GetWishPoolInfoOk);
  regOne<&WndWishingWell::parse_ACTIVITIES_ReceiveWishPoolOk>(ACTIVITIES_ReceiveWishPoolOk);
  send(ACTIVITIES_GetWishPoolInfo);
}

void WndWishingWell::parse_ACTIVITIES_GetWishPoolInfoOk(const Table& reply) {
  m_nNeedDiamond = reply["nNeedTicket"].integer();
  setText("txtInputDiamond", LangMgr::format("TEXT_WNDOPENFUNDPROTOCOL_DIAMOND", reply["nNeedTicket"]));
  setText("txtDiamond", LangMgr::format("TEXT_WNDOPENFUNDPROTOCOL_DIAMOND", reply["nMaxTicket"]));
  setText("txtInfo", LangMgr::get("TEXT_WNDWISHINGWELL_REMARK"));
  showEffect(idle);
}

void WndWishingWell::showEffect(std::string_view layout) {
  const Ref<HXUIElement> effect = HXUISystem::createElement(layout);
  effect->setTouchEnable(false);
  child("conSpecialEffect").removeAllChildrenWithCleanup();
  child("conSpecialEffect").addChild(effect);
}

void WndWishingWell::onClickWishingBtn() {
  if (m_isWishing) return;
  if (!m_nNeedDiamond) return send(ACTIVITIES_GetWishPoolInfo);  // it was refused
  if (ThePlayer::diamonds() >= *m_nNeedDiamond) return send(ACTIVITIES_ReceiveWishPool);
  Tips::ask(LangMgr::format("TEXT_WNDOPENFUND_FEWDIAMOND", *m_nNeedDiamond),
            callback(this, [] { WndPay::onOpenWnd(); }));
}

void WndWishingWell::parse_ACTIVITIES_ReceiveWishPoolOk(const Table& reply) {
  const int diamonds = reply["nTicket"].integer();
  const bool isLast = reply["bEndWish"].truthy();
  GlobalFunc::chgNew("bNewWishingWell", !isLast);
  if (isLast) GlobalData.m_tMenuOpenStatus.insert_or_assign("WishingWell", false);
  showEffect(sinking);
  m_isWishing = true;
  Util::CreateActionFunc(
      &root(), {{callback(this, [this] { showEffect(rising); }), sinkingTime},
                {callback(this, [=, this] { endWish(diamonds, isLast); }), sinkingTime + risingTime}});
}

void WndWishingWell::endWish(int diamonds, bool isLast) {
  showEffect(idle);
  Tips::notice(LangMgr::format("TEXT_WNDWISHINGWELL_GAINDIAMOND", diamonds));
  m_isWishing = false;
  if (!isLast) send(ACTIVITIES_GetWishPoolInfo);
}

/// The player sees a wish out.
void WndWishingWell::onClose() {
  if (!m_isWishing) Window::onClose();
}

/// A wish that the player can't afford isn't worth a red dot.
void WndWishingWell::close() {
  if (m_nNeedDiamond && ThePlayer::diamonds() < *m_nNeedDiamond) GlobalFunc::chgNew("bNewWishingWell", false);
  Window::close();
}
