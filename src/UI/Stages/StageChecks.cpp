#include "UI/Stages/StageChecks.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Shop/VipProcess.h"
#include "UI/Login/SceneAutoUpPanel.h"
#include "UI/Pay/WndPay.h"
#include "UI/Sweep/WndWipeUpEightTimes.h"

bool StageChecks::chkExtraPackage(const Callback& retry) {
  const std::optional<bool> isMissing = NetGlobalData.m_bExtUpdateRet;
  if (isMissing == false) return true;
  if (isMissing)
    Tips::ask(LangMgr::get("TEXT_ISDOWNEXTUPDATE_MSG"),
              callback([] { SceneAutoUpPanel::openSceneAutoUpPanel("DOWNLOADFLAG_EXTENDUPDATEQUICK"); }));
  else
    LoginProcess::chkIsNeedUpdate(retry);
  return false;
}

bool StageChecks::chkStamina(int cost) {
  if (ThePlayer::stamina() >= cost) return true;
  VipProcess::doBuyWnd(
      VipProcess::ShopItem::Stamina, 0, callback([](int, const Value& amount) {
        playerRecord("PlayerInfoBase").set("PlayerMobility", ThePlayer::stamina() + amount.integerOr(0));
      }));
  return false;
}

int StageChecks::sweepTickets() {
  const Record* more = findPlayerRecord("PlayerInfoBaseExtend");
  return more ? more->get("RaidsVolume").integerOr(0) : 0;
}

void StageChecks::sweep(Window& window, int stageId, int runs, int privilege) {
  if (sweepTickets() >= runs) return WndWipeUpEightTimes::onOpenWndOut(runs, stageId);
  VipProcess::doVipRaids(
      privilege, callback(&window, [=, &window] {
        if (ThePlayer::diamonds() >= GlobalData.m_tSysSetUp->get("nRaidsCostTicket").integerOr(0) * runs)
          WndWipeUpEightTimes::onOpenWndOut(runs, stageId);
        else
          offerRecharge(window, LangMgr::get("PAY_TICKETSLACK"));
      }));
}

void StageChecks::offerRecharge(Window& window, std::string_view text) {
  Tips::ask(text, callback(&window, [&window] {
              window.onClose();
              WndPay::onOpenWnd();
            }));
}
