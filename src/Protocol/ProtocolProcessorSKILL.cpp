/*
 * Keeps the player's skills as the server reports them and marks whether there is a new one. The
 * skill list arrives as parallel lists, becomes rows in the player's record, and is then reported
 * ready to TableSync. Both handlers take effect once regAll has run, which is offered by name at
 * load.
 */
#include "Protocol/ProtocolProcessorSKILL.h"

#include "Global/GlobalData.h"
#include "Global/ItemView.h"
#include "Global/ServerRows.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/TableSync.h"
#include "core/registry.h"

namespace {
// Kept as a value so that unregAll hands over the same handler that regAll registered.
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
  // Each pair gives the list in the reply and the field it fills: the third entries of all five
  // lists make up the third skill.
  const Ref<Table> skills = ServerRows::fromLists(reply, {{"vnSkillId", "m_nSkillId"},
                                                          {"vnSkillType", "m_nSkillType"},
                                                          {"vsSkillIcon", "m_sSkillIcon"},
                                                          {"vnSkillLevel", "m_nCurrLevel"},
                                                          {"vnSkillSort", "m_nSkillIndex"}});
  playerRecord("PlayerInfo").setIn("PlayerInfoBattle", "PlayerAllSkillList", skills);
  // Comes after the list is stored, since whoever waits for this mark may read the skills at once.
  TableSync::setReady(TableSync::bSKILL_GetSkillAttribute);
}

void ProtocolProcessorSKILL::parse_SKILL_CheckSkillStatusOk(const Table& reply) {
  GlobalFunc::chgNew("bNewSkill", reply["bIsNew"].truthy());
}
