/*
 * Describes the two wave modes as constant data and keeps the counters that the challenge windows
 * share. A window takes the keys, privileges, messages and start function of its mode from a
 * WaveModeInfo, so the same code serves both modes. Counters live in the player's
 * PlayerInfoBaseExtend record, so a count set by one window is what the next one reads. The ticket
 * check shows its own message and leaves its caller to stop.
 */
#include "UI/Challenge/Challenges.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/WaveStart.h"

const WaveModeInfo WaveModeInfo::endless{.type = Endless,
                                         .feature = "TDChallengeEndless",
                                         .triesMember = "TdEndlessNum",
                                         .nameKey = "TEXT_CHALLENGE_ENDLESS",
                                         .doneKey = "TEXT_CHALLENGE_TDENDLESSDONE",
                                         .shopItem = VipProcess::ShopItem::EndlessTries,
                                         .triesPrivilege = VipProcess::VIPPRIVILAGE_SHENGCUNCOUNT,
                                         .sweepPrivilege = VipProcess::VIPPRIVILAGE_SAODANGSHENGCUN,
                                         .sweep = ProtocolDefine::TDDEKARON_RaidsEndlessDekaron,
                                         .sweepOk = ProtocolDefine::TDDEKARON_RaidsEndlessDekaronOk,
                                         .start = WaveStart::requestEndless};

const WaveModeInfo WaveModeInfo::dodge{.type = Dodge,
                                       .feature = "TDChallengeDekaron",
                                       .triesMember = "TdDodgeNum",
                                       .nameKey = "TEXT_CHALLENGE_TDAVOID",
                                       .doneKey = "TEXT_CHALLENGE_TDAVOIDDONE",
                                       .shopItem = VipProcess::ShopItem::DodgeTries,
                                       .triesPrivilege = VipProcess::VIPPRIVILAGE_DUOBICOUNT,
                                       .sweepPrivilege = VipProcess::VIPPRIVILAGE_SAODANGDUOBI,
                                       .sweep = ProtocolDefine::TDDEKARON_RaidsDodgeDekaron,
                                       .sweepOk = ProtocolDefine::TDDEKARON_RaidsDodgeDekaronOk,
                                       .start = WaveStart::requestDodge};

// A count that the server has yet to tell reads as 0 here. Callers that must tell "unknown" from
// "used up" compare Challenges::counter() with 0 instead, since nil doesn't equal 0.
int WaveModeInfo::tries() const { return Challenges::counter(triesMember).integerOr(0); }

void WaveModeInfo::setTries(int count) const { Challenges::setCounter(triesMember, count); }

// The price is stored as FuncValue in the VIP privilege list. The loop goes on after a match, so
// all entries of this sweep privilege get the same price. Without the list nothing is stored.
void WaveModeInfo::setSweepCost(const Value& tickets) const {
  if (const Table* tiers = findPlayerList("VipPrivilegesMaxList"))
    for (const Value& entry : tiers->items())
      if (Record* tier = Record::from(entry); tier->get("VipType") == sweepPrivilege)
        tier->set("FuncValue", tickets);
}

Value Challenges::counter(std::string_view member) {
  const Record* counters = findPlayerRecord("PlayerInfoBaseExtend");
  return counters ? counters->get(member) : nil;
}

void Challenges::setCounter(std::string_view member, const Value& count) {
  // Reply fields are passed in as they come, so the nil check keeps the last known count when a
  // reply lacks the field.
  if (!count.isNil()) playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", member, count);
}

int Challenges::openLevel(const std::string& feature) {
  const auto level = GlobalData.m_tMenuOpenLevel.find(feature);
  // With 0, a test such as ThePlayer::level() < level fails, so a feature without an entry counts
  // as open by level.
  return level == GlobalData.m_tMenuOpenLevel.end() ? 0 : level->second;
}

bool Challenges::chkSweepTickets(int privilege) {
  const auto [suffice, needed] = VipProcess::chkRaidsTicketOK(privilege);
  // The question doesn't hold up the caller: false is returned at once, and the caller must then
  // drop its request.
  if (!suffice)
    Tips::ask(LangMgr::format("TEXT_TDRAIDS_TICKTSCOUNT", needed), callback<&VipProcess::showGetRaidsWnd>());
  return suffice;
}
