/*
 * Hands the skill reply handler one message made of parallel lists, in which the same position in
 * every list describes one skill, and reads the result back through SkillProcess.
 */
#include "Protocol/Player/ProtocolProcessorSKILL.h"

#include <gtest/gtest.h>

#include "ClientData/Tables/SkillProcess.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Login/TableSync.h"

TEST(ProtocolProcessorSKILL, RepliesGiveTheLearnedSkills) {
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  EXPECT_TRUE(SkillProcess::getPlayerSkill().empty());
  ProtocolProcessorSKILL::parse_SKILL_GetSkillAttributeOk(*table({{"vnSkillId", list({101, 102, 105})},
                                                                  {"vnSkillType", list({1, 1, 2})},
                                                                  {"vsSkillIcon", list({"a", "b", "c"})},
                                                                  {"vnSkillLevel", list({3, 0, 1})},
                                                                  {"vnSkillSort", list({1, 2, 0})}}));
  // Skill 102 has level 0 and so isn't learned: 101 (level 3) and 105 (level 1) remain. 105 stays
  // second although its vnSkillSort of 0 is the lowest.
  auto learned = SkillProcess::getPlayerSkill();
  ASSERT_EQ(learned.size(), 2u);
  EXPECT_EQ(learned[0]->get("SkillId").integer(), 101);
  EXPECT_EQ(learned[1]->get("SkillType").integer(), 2);
  EXPECT_TRUE(TableSync::isReady(TableSync::bSKILL_GetSkillAttribute));
}
