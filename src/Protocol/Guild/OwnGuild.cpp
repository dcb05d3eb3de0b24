#include "Protocol/Guild/OwnGuild.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"

namespace {
/// A child without members would be none, so a new one gets one as 0.
Record& childOf(Record& parent, std::string_view child, std::string_view number) {
  if (!parent.child(child)) parent.setIn(child, number, 0);
  return *parent.child(child);
}
}  // namespace

bool OwnGuild::isMember() { return playerRecord("PlayerInfoBase").get("HasConsortia").truthy(); }

Record& OwnGuild::data() { return childOf(playerRecord("PlayerInfo"), "PlayerConsortia", "LeaveTime"); }

Record& OwnGuild::info() { return childOf(data(), "ConsortiaInfo", "Id"); }

int OwnGuild::contribution() {
  const Record* more = findPlayerRecord("PlayerInfoBaseExtend");
  return more ? more->get("DonateCount").integerOr(0) : 0;
}

void OwnGuild::checkRedDots() {
  using namespace ProtocolDefine;
  for (MessageId page : {CONSORTIA_CheckConsortiaBoss, CONSORTIA_GetNewMemberStatus, WARBOSS_CheckWarBoss})
    ProtocolProcessorCommon::send_ProtocolProcessor(page, table(), false);
}

void OwnGuild::setRedDot(std::string_view page, bool isNew) {
  GlobalFunc::chgNew(page, isNew);
  const Table& dots = *GlobalData.m_tIsNew;
  GlobalFunc::chgNew("bNewConsortia", dots["bNewConsortiaBoss"].truthy() ||
                                          dots["bNewConsortiaMemberApproval"].truthy() ||
                                          dots["bNewConsortiaWarBoss"].truthy());
}
