#include "Protocol/Player/ProtocolProcessorSKILL.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "SKILL", {{ProtocolDefine::SKILL_GetSkillAttributeOk,
                       callback<&ProtocolProcessorSKILL::parse_SKILL_GetSkillAttributeOk>()},
                      {ProtocolDefine::SKILL_CheckSkillStatusOk,
                       callback<&ProtocolProcessorSKILL::parse_SKILL_CheckSkillStatusOk>()}});)
}  // namespace

void ProtocolProcessorSKILL::parse_SKILL_GetSkillAttributeOk(const Table& reply) {
  const Ref<Table> skills = ServerRows::fromLists(reply, {"vnSkillId",
                                                          "vnSkillType",
                                                          "vsSkillIcon",
                                                          {"vnSkillLevel", "m_nCurrLevel"},
                                                          {"vnSkillSort", "m_nSkillIndex"}});
  playerRecord("PlayerInfo").setIn("PlayerInfoBattle", "PlayerAllSkillList", skills);
  TableSync::setReady(TableSync::bSKILL_GetSkillAttribute);
}

void ProtocolProcessorSKILL::parse_SKILL_CheckSkillStatusOk(const Table& reply) {
  GlobalFunc::chgNew("bNewSkill", reply["bIsNew"].truthy());
}
