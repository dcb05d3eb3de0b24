#include "UI/Award/WndLoginReward.h"

#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Item/CellEquipment.h"
#include "UI/ListWindow.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndLoginReward, onOpenWndLoginReward, isExist)

enum DayStatus { taken = 1, notYet, ready, late };
enum StepStatus { stepNotYet, stepReady, stepTaken };

bool canTakeDay(const Value& status) { return status == ready || status == late; }
}  // namespace

SCP_METHODS(WndLoginReward)
SCP_METHODS(CellSignDay, onTake)
SCP_METHODS(CellSignStep, onTake)

void WndLoginReward::onOpenWndLoginReward() {
  removeOld(instance());
  open();
}

void WndLoginReward::onOpen() {
  regOne<&WndLoginReward::parse_ACTIVITIES_GetSignAwardListOk>(ACTIVITIES_GetSignAwardListOk);
  for (MessageId signedIn : {ACTIVITIES_SignOk, ACTIVITIES_SignAccOk})
    regOne<&WndLoginReward::parse_SignOk>(signedIn);
  requestGifts();
  CellTeach::nextTeach();
}

void WndLoginReward::requestGifts() { send(ACTIVITIES_GetSignAwardList); }

/// The red dot tells whether a gift waits.
void WndLoginReward::parse_ACTIVITIES_GetSignAwardListOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> days = ServerRows::fromLists(reply, {{"vnSerialNum", "serial"}, {"vnStatus", "status"}},
                                                PlayerProcess::formatItemList(reply));
  const Ref<Table> steps = ServerRows::fromLists(
      reply, {{"vnAccDaysStep", "days"}, {"vsAccRewardDesc", "remark"}, {"vnAccRewardStatus", "status"}});
  bool waits = false;
  for (const Ref<Table>& gifts : {days, steps})
    for (int i = 1; i <= gifts->length(); ++i) {
      Table& gift = gifts->get(i).table();
      gift.set("number", i);
      waits = waits || (gifts == days ? canTakeDay(gift["status"]) : gift["status"] == stepReady);
    }
  showRows(*this, "tabDays", *days, newCell<CellSignDay>);
  showRows(*this, "tabSteps", *steps, newCell<CellSignStep>);
  setText("txtDays", LangMgr::format("SIGN_DAYS", reply["nCurAccDays"]));
  GlobalFunc::chgNew("bNewLoginReward", waits);
}

void WndLoginReward::parse_SignOk() {
  Tips::notice(LangMgr::get("ACTIVITY_GETREWARD"));
  GlobalFunc::updateWndStuff();
  requestGifts();
}

// ---- gifts

void CellSignDay::updateUICell() {
  const Value& status = m_tDataIn["status"];
  showItem(*this, m_tDataIn, 0.9);
  setText("txtDay", LangMgr::format("SIGN_DAY", m_tDataIn["number"]));
  show("btnTake", canTakeDay(status));
  show("txtTaken", status == taken);
}

void CellSignDay::onTake() {
  if (!chkClickInterval(1)) return;
  send(ACTIVITIES_Sign, {{"nSerialNum", m_tDataIn["serial"]},
                         {"nItemId", m_tDataIn["m_nItemId"]},
                         {"nItemType", m_tDataIn["m_nItemType"]},
                         {"nItemSubType", m_tDataIn["m_nItemSubType"]}});
}

void CellSignStep::updateUICell() {
  setText("txtDays", LangMgr::format("SIGN_DAYS", m_tDataIn["days"]));
  setText("txtRemark", m_tDataIn["remark"]);
  show("btnTake", m_tDataIn["status"] == stepReady);
  show("txtTaken", m_tDataIn["status"] == stepTaken);
}

void CellSignStep::onTake() {
  if (chkClickInterval(1)) send(ACTIVITIES_SignAcc, {{"nSerialNum", m_tDataIn["number"]}});
}
