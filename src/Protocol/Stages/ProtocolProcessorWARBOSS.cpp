// The news of a war boss. What settles its battles is in ProtocolProcessorBattleRelate.
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
/// The guild has a red dot while any of its pages has one.
void parse_WARBOSS_CheckWarBossOk(const Table& reply) {
  const bool isNew = reply["bIsNewWarBoss"].truthy();
  const Table& dots = *GlobalData.m_tIsNew;
  GlobalFunc::chgNew("bNewConsortiaWarBoss", isNew);
  if (isNew || (!dots["bNewConsortiaMemberApproval"].truthy() && !dots["bNewConsortiaBoss"].truthy()))
    GlobalFunc::chgNew("bNewConsortia", isNew);
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("WARBOSS", {{ProtocolDefine::WARBOSS_CheckWarBossOk,
                                                           callback<&parse_WARBOSS_CheckWarBossOk>()}});)
}  // namespace
