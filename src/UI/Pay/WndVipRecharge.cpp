#include "UI/Pay/WndVipRecharge.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Pay/WndPay.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndVipRecharge, openWndCurVip, isExist)
}  // namespace

SCP_METHODS(WndVipRecharge, onButton)

void WndVipRecharge::openWndCurVip() {
  removeOld(instance());
  open();
}

void WndVipRecharge::onOpen() {
  regOne<&WndVipRecharge::parse_ACTIVITIES_GetVipActivitiesInfoOk>(ACTIVITIES_GetVipActivitiesInfoOk);
  regOne<&WndVipRecharge::parse_ACTIVITIES_ReceiveVipActivitiesOk>(ACTIVITIES_ReceiveVipActivitiesOk);
  request(GlobalData.m_tSysSetUp->get("nCurVipActivities").integerOr(1));
}

/// It has been seen: the town opens it no more by itself.
void WndVipRecharge::onClosed() {
  for (const char* dot : {"bNewVipActivities", "bNewVip"}) GlobalFunc::chgNew(dot, false);
}

void WndVipRecharge::request(int level) {
  send(ACTIVITIES_GetVipActivitiesInfo, {{"nVipActivitiesLevel", level}});
}

void WndVipRecharge::parse_ACTIVITIES_GetVipActivitiesInfoOk(Table& reply) {
  m_level = reply["nCurrVipLevel"].integer();
  m_canTake = reply["bIsReceive"].truthy();
  GlobalFunc::dealItemBuffOtherInfo(reply);
  showGoods(child<HXUITableContainer>("tabGoods"), *PlayerProcess::formatItemList(reply));
  setText("txtLevel", LangMgr::format("VIP_GIFTS", m_level));
  setText("txtButton", LangMgr::get(m_canTake ? "REWARD_CLAIM" : "VIP_GOTOPAY"));
}

void WndVipRecharge::onButton() {
  if (!chkClickInterval(1)) return;
  if (m_canTake) return send(ACTIVITIES_ReceiveVipActivities, {{"nVipActivitiesLevel", m_level}});
  remove();
  WndPay::onOpenWnd();
}

void WndVipRecharge::parse_ACTIVITIES_ReceiveVipActivitiesOk(const Table& reply) {
  Tips::notice(LangMgr::get("ACTIVITY_GETREWARD"));
  GlobalFunc::updateWndStuff();
  constexpr int noFurther = -1;
  const int next = reply["nNextVipLevel"].integer();
  GlobalData.m_tSysSetUp->set("nCurVipActivities", next);
  if (next == noFurther)
    remove();
  else
    request(next);
}
