#include "ClientData/Tables/VipPrivileges.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/Text/Text.h"

namespace {
void putIntoTree(const Value& data) {
  if (Record* player = findPlayerRecord("PlayerInfo")) player->set("PlayerVipPrivilegesMax", data);
}

int vipLevel() { return playerRecord("PlayerInfoBase").get("PlayerVipLevel").integerOr(0); }

/// Each privilege grows with the VIP level. Gives the highest step that the player has reached, else the
/// highest of all; null when the server has none.
const Record* stepOf(int privilege) {
  const Table* steps = findPlayerList("VipPrivilegesMaxList");
  const Record *reached = nullptr, *highest = nullptr;
  auto needs = [](const Record* step) { return step ? step->get("VipLevelNeed").integerOr(0) : -1; };
  for (int i = 1; steps && i <= steps->length(); ++i) {
    const Record* step = Record::from(steps->get(i));
    if (step->get("VipType") != privilege) continue;
    if (needs(step) > needs(highest)) highest = step;
    if (needs(step) <= vipLevel() && needs(step) > needs(reached)) reached = step;
  }
  return reached ? reached : highest;
}
}  // namespace

void VipProcess::writeVipPrivilageMaxFile(const Ref<Table>& data, const std::string& updateTime) {
  putIntoTree(data);
  GlobalFunc::writeFile(table({{"m_sUpdateTime", updateTime}, {"m_tPlayerVipPrivilegesMax", data}}),
                        "PlayerVipPrivilegesMax");
}

std::optional<std::string> VipProcess::readVipPrivilageMaxFile() {
  return ServerRows::readCopy("PlayerVipPrivilegesMax", "m_sUpdateTime", [](const Ref<Table>& copy) {
    putIntoTree(copy->get("m_tPlayerVipPrivilegesMax"));
  });
}

void VipProcess::offerVip(const std::string& text) {
  Modules::tell("WndShowTip:openWnd", "YesOrNo", text, callback([](int answer) {
                  const bool canRise = vipLevel() < GlobalData.m_tSysSetUp->get("nVipMaxLevel").integerOr(0);
                  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM && canRise)
                    Modules::tell("WndPay:onOpenVipWnd");
                }));
}

VipProcess::ShowText VipProcess::getShowText(int privilege) {
  const Record* step = GlobalFunc::chkNotNeedVip() ? nullptr : stepOf(privilege);
  if (!step) return {false, LangMgr::get("TEXT_CANNOTRECEIVE")};
  const Value &needed = step->get("VipLevelNeed"), &value = step->get("FuncValue");
  const bool isReached = vipLevel() >= std::max(needed.integerOr(0), step->get("VipLevelShow").integerOr(0));
  const std::string tip = isReached ? Util::fillSlots(step->get("MessageTipsFinal").textOr(""), {value})
                                    : Util::fillSlots(step->get("MessageTips").textOr(""), {needed, value});
  return {isReached, tip.empty() ? " wait for set sMsgTip" : tip};
}

void VipProcess::doShowTip(int privilege) {
  const ShowText text = getShowText(privilege);
  if (text.isReached)
    Modules::tell("WndShowTip:openWnd", "YesOrNo", text.tip);
  else
    offerVip(text.tip);
}

void VipProcess::doVipRaids(int privilege, const Callback& paysDiamonds) {
  constexpr std::string_view blue = "common/button/btn_blue_144.png",
                             yellow = "common/button/btn_yellow_144.png";
  const auto [isReached, tip] = getShowText(privilege);
  Modules::tell("WndShowTip:openMultiTipWindow", LangMgr::get("ELITE_GOTOGAIN"), blue,
                LangMgr::get(isReached ? "ELITE_USETICKET" : "ELITE_TOBEVIP"), isReached ? blue : yellow,
                callback<&showGetRaidsWnd>(), nil,
                isReached ? paysDiamonds : callback([] { Modules::tell("WndPay:onOpenWnd"); }), nil, tip);
}

void VipProcess::showGetRaidsWnd() {
  constexpr int sweepTickets = 7;
  const Value& ways = GlobalData.m_tSysSetUp->get("vsMoneyScript");
  Modules::tell("WndSeeWhere:openWndCurrency", LangMgr::get("ELITE_KILLTICKET"),
                "shopitems/ico_saodangquan.png", ways.isTable() ? ways[sweepTickets].textOr("") : "");
}
