#include "Protocol/ProtocolProcessorSKILL.h"

#include "Global/GlobalData.h"
#include "Global/ItemView.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/TableSync.h"
#include "core/registry.h"

namespace {
const Callback onAttributes = callback<&ProtocolProcessorSKILL::parse_SKILL_GetSkillAttributeOk>();
const Callback onStatus = callback<&ProtocolProcessorSKILL::parse_SKILL_CheckSkillStatusOk>();

ON_LOAD(NamedFunctions::add("ProtocolProcessorSKILL:regAll", callback<&ProtocolProcessorSKILL::regAll>());)
}  // namespace

void ProtocolProcessorSKILL::regAll() {
  ProtocolProcessorCommon::regOne(ProtocolDefine::SKILL_GetSkillAttributeOk, onAttributes);
  ProtocolProcessorCommon::regOne(ProtocolDefine::SKILL_CheckSkillStatusOk, onStatus);
}

void ProtocolProcessorSKILL::unregAll() {
  ProtocolProcessorCommon::unregOne(ProtocolDefine::SKILL_GetSkillAttributeOk, onAttributes);
  ProtocolProcessorCommon::unregOne(ProtocolDefine::SKILL_CheckSkillStatusOk, onStatus);
}

void ProtocolProcessorSKILL::parse_SKILL_GetSkillAttributeOk(const Table& reply) {
  auto skills = make<Table>();
  for (int i = 1; i <= reply["vnSkillId"].table().length(); ++i)
    skills->append(table({{"m_nSkillId", reply["vnSkillId"][i]},
                          {"m_nSkillType", reply["vnSkillType"][i]},
                          {"m_sSkillIcon", reply["vsSkillIcon"][i]},
                          {"m_nCurrLevel", reply["vnSkillLevel"][i]},
                          {"m_nSkillIndex", reply["vnSkillSort"][i]}}));
  playerRecord("PlayerInfo").setIn("PlayerInfoBattle", "PlayerAllSkillList", skills);
  TableSync::setReady(TableSync::bSKILL_GetSkillAttribute);
}

void ProtocolProcessorSKILL::parse_SKILL_CheckSkillStatusOk(const Table& reply) {
  GlobalFunc::chgNew("bNewSkill", reply["bIsNew"].truthy());
}
