/*
 * Loads skills, buffs and suits in the form the server sends and reads them back through lookups,
 * global data and saved files. An update counts in memory at once and reaches its file some frames
 * later, while a damaged list throws and leaves the earlier data in place. Several tests begin by
 * expecting that nothing has been loaded or saved yet, so they depend on a fresh start. The last
 * one checks that the game's own skills name only buffs, bullets and templates that exist.
 */
#include "ClientData/Tables/SkillProcess.h"

#include <gtest/gtest.h>

#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SuitTable.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "core/error.h"
#include "platform/io/json.h"
#include "platform/ui/director.h"
#include "server/GameTables.h"
#include "server/LocalData.h"

namespace {
// Gives the queued files time to be written; until then a reader finds the old file or none.
void letFilesBeWritten() {
  for (int i = 0; i < 10; ++i) Director::frame(1);
}
}  // namespace

TEST(SkillProcess, LevelIsThePlaceInTheList) {
  EXPECT_FALSE(SkillProcess::getSkillInfo(1001, 1));
  // The entry that calls itself level 2 stands first and is therefore found as level 1; skillLevel
  // is not used. The table name and attribute type belong to the whole skill and appear on each
  // level. A skill without a level list is passed over.
  SkillProcess::_fillTheSkillData(
      parseJson(R"([{"skillType": 4, "scptableName": "X", "attributeType": 2, "skillLevelList":
        [{"skillId": 1001, "skillLevel": 2, "para2": 20, "buffType": "7"}, {"skillId": 1001, "skillLevel": 1, "buffPara1": 0}]},
        {"skillType": 1}])"),
      "t");
  const auto first = SkillProcess::getSkillInfo(1001, 1), second = SkillProcess::getSkillInfo(1001, 2);
  ASSERT_TRUE(first && second);
  EXPECT_EQ(first->Para2, 20);
  EXPECT_EQ(first->BuffType, 7);
  // A parameter that was not sent stays unset, which is not the same as the 0 sent for the other
  // level.
  EXPECT_FALSE(first->BuffPara1);
  EXPECT_EQ(second->BuffPara1, 0);
  EXPECT_EQ(second->ScpTableName, "X");
  EXPECT_EQ(second->AttributeType, 2);
  EXPECT_FALSE(SkillProcess::getSkillInfo(1001, 3));
  EXPECT_FALSE(SkillProcess::getSkillInfo(1001, 0));
}

TEST(SkillProcess, TableAndItsTimeAreKept) {
  SkillProcess::_fillTheSkillData(parseJson(R"([{"skillLevelList": [{"skillId": 5, "para1": 1}]}])"),
                                  "monday");
  // The update has returned, but no frame has run and so there is no file yet.
  EXPECT_FALSE(SkillProcess::_readSkillBuffDateFile());
  letFilesBeWritten();
  EXPECT_EQ(SkillProcess::_readSkillBuffDateFile(), "monday");
  for (const char* damaged : {"[]", "null", R"([{"skillLevelList": 3}])"})
    EXPECT_THROW(SkillProcess::_fillTheSkillData(tryParseJson(damaged), "bad"), ScriptError);
  letFilesBeWritten();
  EXPECT_EQ(SkillProcess::_readSkillBuffDateFile(), "monday");
  // Loads the skills from the file again, so the value below also shows that the damaged lists did
  // not reach it.
  ASSERT_TRUE(SkillProcess::_readSkillTotal());
  EXPECT_EQ(SkillProcess::getSkillInfo(5, 1)->Para1, 1);
}

TEST(SkillProcess, BuffsComeBackFromTheirCopy) {
  EXPECT_FALSE(SkillProcess::getBufferInfo(8));
  // Id 8 comes twice and the later row wins. The sent value1 is found as Parma1.
  SkillProcess::updateBufferList(parseJson(R"([{"id": 8, "effectName": "old"},
    {"id": 8, "effectName": "BuffStun", "value1": -3000, "actionTime": 200}, {"id": 30, "effectName": "BuffImprison"}])"),
                                 "t");
  letFilesBeWritten();
  // Empties the memory, so that the lookups below can be answered only from the file.
  GlobalData.m_tPlayerSkillBufferData = nullptr;
  EXPECT_EQ(SkillProcess::readBufferListFile(), "t");
  ASSERT_TRUE(SkillProcess::getBufferInfo(8));
  EXPECT_EQ(SkillProcess::getBufferInfo(8)->EffectName, "BuffStun");
  EXPECT_EQ(SkillProcess::getBufferInfo(8)->Parma1, -3000);
  EXPECT_FALSE(SkillProcess::getBufferInfo(9));
}

TEST(SuitTable, StandsInTheOrderOfTheIds) {
  const Value rows = parseJson(R"([
    {"suitId": 30, "suitName": "c", "starLevel": 1, "effectId": [], "neetCount": [], "effectRemark": [], "part": []},
    {"suitId": 10, "suitName": "a", "starLevel": 2, "effectId": [5, 6], "neetCount": [2], "effectRemark": ["x", "y"], "part": [1, 2]}])");
  PlayerProcess::updateSuitInfo(rows, "t");
  // Places count from 1, and the suits are sorted by id: 10 comes first though it was sent second.
  auto suit = [](int place) { return Record::from(GlobalData.m_tEquipSuitList->get("SuitData")[place]); };
  EXPECT_EQ(suit(1)->get("SuitId").integer(), 10);
  EXPECT_EQ(suit(2)->get("SuitId").integer(), 30);
  Record* effect = Record::from(suit(1)->get("SpecilBuff")[2]);
  EXPECT_EQ(effect->get("BuffDesc").text(), "y");
  // There are two effects but only one count, so the second effect has none instead of failing the
  // row.
  EXPECT_TRUE(effect->get("NeedCount").isNil());

  for (const char* damaged :
       {R"([{"suitName": "x", "effectId": [], "part": []}])", R"([{"suitId": 1, "part": []}])", "5"})
    EXPECT_THROW(PlayerProcess::updateSuitInfo(parseJson(damaged), "bad"), ScriptError);
  letFilesBeWritten();
  EXPECT_EQ(PlayerProcess::_readEquipSuitListFile(), "t");
  EXPECT_EQ(GlobalData.m_tEquipSuitList->get("SuitData").table().length(), 2);

  // An empty list is accepted here and clears the suits, whereas the skill update throws on one.
  PlayerProcess::updateSuitInfo(parseJson("[]"), "empty");
  EXPECT_TRUE(GlobalData.m_tEquipSuitList->get("SuitData").isNil());
}

/// What the game's own skills name exists.
TEST(GameTables, SkillsHaveWhatTheyNeed) {
  // Called to fill the tables that the lookups read; its result is not needed.
  LocalData::make();
  for (const Value& row : Tables::rows(7)->items()) {
    const int id = row["skillLevelList"][1]["skillId"].integer();
    // Levels are places in the list, so maxLevel must not go beyond its end: the result is used
    // unchecked.
    const PlayerSkillLevel skill = *SkillProcess::getSkillInfo(id, row["maxLevel"].integer());
    EXPECT_FALSE(skill.ScpTableName.empty()) << id;
    EXPECT_TRUE(!skill.BuffType || SkillProcess::getBufferInfo(skill.BuffType)) << id;
    if (skill.BulletId) {
      // Ids above 10000 are bullets and the rest are templates: 10051 is looked up as a bullet,
      // 201 as a template.
      EXPECT_TRUE(skill.BulletId > 10000 ? BattleUtil::bullet(skill.BulletId) != nullptr
                                         : BattleUtil::npcTemplate(skill.BulletId) != nullptr)
          << id;
    }
  }
  // The ids from here on are listed by hand, apart from the rows, and need only their first level.
  for (int id = 101; id <= 122; ++id) EXPECT_TRUE(SkillProcess::getSkillInfo(id, 1)) << id;
  for (int id :
       {5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 19, 20, 21, 22, 23, 51, 52, 53, 55, 57, 217, 218})
    EXPECT_TRUE(SkillProcess::getSkillInfo(id, 1)) << id;
  for (int id : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 27, 28, 29, 30, 31, 32})
    EXPECT_TRUE(SkillProcess::getBufferInfo(id)) << id;
}
