// The news of a war boss. What settles its battles is in ProtocolProcessorBattleRelate.
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
void parse_WARBOSS_CheckWarBossOk(const Table& reply) {
  OwnGuild::setRedDot("bNewConsortiaWarBoss", reply["bIsNewWarBoss"].truthy());
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("WARBOSS", {{ProtocolDefine::WARBOSS_CheckWarBossOk,
                                                           callback<&parse_WARBOSS_CheckWarBossOk>()}});)
}  // namespace
