/*
 * Keeps the server's list of VIP privilege steps and turns it into what the player sees: hints,
 * tips, and the choice between using a privilege and raising the VIP level. The list goes into the
 * player's tree and onto the device. stepOf() picks the step that applies from it, getShowText()
 * words that step, and the functions that open dialogs act on the isReached that comes with the
 * text. The ticket check goes to stepOf() directly and needs no text.
 */
#include "ClientData/Tables/VipPrivileges.h"

#include <cmath>

#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"

namespace {
// Without a PlayerInfo record the tree stays as it is, so that record has to exist before a table
// is stored or read back.
void putIntoTree(const Value& data) {
  if (Record* player = findPlayerRecord("PlayerInfo")) player->set("PlayerVipPrivilegesMax", data);
}

/// Each privilege grows with the VIP level. Gives the highest step that the player has reached, else the
/// highest of all; null when the server has none.
const Record* stepOf(int privilege) {
  const Table* steps = findPlayerList("VipPrivilegesMaxList");
  const Record *reached = nullptr, *highest = nullptr;
  // No step counts as -1, so that even a step that needs level 0 beats having none yet.
  auto needs = [](const Record* step) { return step ? step->get("VipLevelNeed").integerOr(0) : -1; };
  // With steps for levels 1, 3 and 6, a player at level 4 gets the step for 3. A player at level 0
  // has reached none and gets the step for 6. Of steps with equal levels the first one wins, as
  // the comparisons are strict.
  for (int i = 1; steps && i <= steps->length(); ++i) {
    const Record* step = Record::from(steps->get(i));
    if (step->get("VipType") != privilege) continue;
    if (needs(step) > needs(highest)) highest = step;
    if (needs(step) <= ThePlayer::vipLevel() && needs(step) > needs(reached)) reached = step;
  }
  return reached ? reached : highest;
}

/// What stands beside a counter. The courage bonus says how much more it brings; its value is in percent.
std::string hintOf(const Record& step, std::optional<int> courage) {
  const Value &needed = step.get("VipLevelNeed"), &value = step.get("FuncValue");
  if (courage) {
    // The value is the whole, not the increase: 50 courage at 120 percent gives 50 * 20 / 100 = 10
    // more. Fractions are rounded up, and a missing value counts as 100, which adds nothing.
    const Value more = std::ceil(*courage * (value.numberOr(100) - 100) / 100);
    return "(VIP" + needed.toText() + "+" + more.toText() + ")";
  }
  const std::string hint = step.get("MessageShow").textOr("");
  return hint.empty() ? " wait for set sMsgShow" : Util::fillSlots(hint, {needed, value});
}
}  // namespace

void VipProcess::writeVipPrivilageMaxFile(const Ref<Table>& data, const std::string& updateTime) {
  putIntoTree(data);
  GlobalFunc::writeFile(table({{"m_sUpdateTime", updateTime}, {"m_tPlayerVipPrivilegesMax", data}}),
                        "PlayerVipPrivilegesMax");
}

std::optional<std::string> VipProcess::readVipPrivilageMaxFile() {
  // The copy wraps the list together with its time, so only the inner table goes into the tree,
  // just as after an update from the server.
  return ServerRows::readCopy("PlayerVipPrivilegesMax", "m_sUpdateTime", [](const Ref<Table>& copy) {
    putIntoTree(copy->get("m_tPlayerVipPrivilegesMax"));
  });
}

void VipProcess::offerVip(const std::string& text) {
  // The level is compared when the player agrees, not when he is asked. At the highest level his
  // agreement opens nothing.
  Tips::ask(text, callback([] {
              if (ThePlayer::vipLevel() < GlobalData.m_tSysSetUp->get("nVipMaxLevel").integerOr(0))
                Modules::tell("WndPay:onOpenVipWnd");
            }));
}

VipProcess::ShowText VipProcess::getShowText(int privilege, std::optional<int> courage) {
  constexpr Color grey{200, 200, 200}, yellow{255, 255, 0};
  // Where VIP isn't needed, this acts as if the server had no step: no hint, isReached false and a
  // fixed tip.
  const Record* step = GlobalFunc::chkNotNeedVip() ? nullptr : stepOf(privilege);
  if (!step) return {.tip = LangMgr::get("TEXT_CANNOTRECEIVE")};
  const Value &needed = step->get("VipLevelNeed"), &value = step->get("FuncValue");
  ShowText text;
  // Below VipLevelShow isReached stays false as well, so the tip is then the one for players who
  // lack the level.
  if (ThePlayer::vipLevel() >= step->get("VipLevelShow").integerOr(0)) {
    text.isReached = ThePlayer::vipLevel() >= needed.integerOr(0);
    text.color = text.isReached ? yellow : grey;
    text.show = hintOf(*step, courage);
  }
  // The slots differ: the final text takes the value alone, the other one the needed level first
  // and then the value.
  text.tip = text.isReached ? Util::fillSlots(step->get("MessageTipsFinal").textOr(""), {value})
                            : Util::fillSlots(step->get("MessageTips").textOr(""), {needed, value});
  if (text.tip.empty()) text.tip = " wait for set sMsgTip";
  return text;
}

// The empty callback means that a player who has reached the step only reads the tip, while others
// are still led to the VIP page.
void VipProcess::doShowTip(int privilege) { doVipRaidsTD(privilege, {}); }

void VipProcess::doVipRaidsTD(int privilege, const Callback& agreed) {
  const ShowText text = getShowText(privilege);
  if (text.isReached)
    Tips::ask(text.tip, agreed);
  else
    offerVip(text.tip);
}

void VipProcess::doVipRaids(int privilege, const Callback& paysDiamonds) {
  constexpr const char *blue = "common/button/btn_blue_144.png", *yellow = "common/button/btn_yellow_144.png";
  const ShowText text = getShowText(privilege);
  // Both third buttons are built up front, but just one is shown, so paying with diamonds is
  // offered only to those who have reached the step.
  const Tips::Button pay{LangMgr::get("ELITE_USETICKET"), blue, paysDiamonds},
      recharge{LangMgr::get("ELITE_TOBEVIP"), yellow, callback([] { Modules::tell("WndPay:onOpenWnd"); })};
  Tips::choose(text.tip, {LangMgr::get("ELITE_GOTOGAIN"), blue, callback<&showGetRaidsWnd>()},
               text.isReached ? pay : recharge);
}

VipProcess::RaidsTickets VipProcess::chkRaidsTicketOK(int privilege) {
  // A player who has reached no step is measured against the highest one. Without any step the
  // cost is 0 and the tickets suffice; with 3 tickets and a cost of 5 the result is {false, 5}.
  const Record *step = stepOf(privilege), *owned = findPlayerRecord("PlayerInfoBaseExtend");
  const int needed = step ? step->get("FuncValue").integerOr(0) : 0;
  return {(owned ? owned->get("RaidsVolume").integerOr(0) : 0) >= needed, needed};
}

void VipProcess::showGetRaidsWnd() {
  constexpr int sweepTickets = 7;
  const Value& ways = GlobalData.m_tSysSetUp->get("vsMoneyScript");
  Modules::tell("WndSeeWhere:openWndCurrency", LangMgr::get("ELITE_KILLTICKET"),
                "shopitems/ico_saodangquan.png", ways.isTable() ? ways[sweepTickets].textOr("") : "");
}
