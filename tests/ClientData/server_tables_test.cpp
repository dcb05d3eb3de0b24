/*
 * Feeds rows in the form the server sends into the table updates, then checks the lookups, the
 * saved files and the refusal of damaged input. An update changes the tables in memory at once,
 * but its file is written by later frames, so a test must run some frames before it reads a file
 * back. The tables are shared by the whole process. The last tests turn to the game's own data:
 * the shipped copies must equal freshly made ones, and the ids that rows name must lead somewhere.
 */
#include "ClientData/Tables/ServerTables.h"

#include <gtest/gtest.h>

#include "Global/Config/Config.h"
#include "Global/Save/SaveFile.h"
#include "Global/Util/Tables.h"
#include "core/error.h"
#include "platform/io/json.h"
#include "platform/ui/armaturedata.h"
#include "platform/ui/director.h"
#include "server/GameTables.h"
#include "server/LocalData.h"

namespace {
// Updates leave their files to be written by the director's frames; ten are enough for what these
// tests save.
void letFilesBeWritten() {
  for (int i = 0; i < 10; ++i) Director::frame(1);
}
}  // namespace

TEST(ServerTables, RowsMayHoldNumbersAsTextAndLackColumns) {
  // Id 7 comes twice, once as a number and once as text; both mean the same template and the later
  // row wins. The row without an id is skipped, so one template remains. Height is in neither row
  // and falls back to 130.
  BattleUtil::UpdateNpcTemplateConfig(parseJson(R"([
    {"NpcTemplateId": 7, "NpcName": "old"},
    {"NpcTemplateId": "7", "NpcName": "wolf", "MoveSpeed": "90", "AttackTime": "150", "BulletGroupIndex": ""},
    {"NpcName": "nobody"}])"),
                                      "t");
  const NpcTemplate* wolf = BattleUtil::npcTemplate(7);
  ASSERT_TRUE(wolf);
  EXPECT_EQ(wolf->NpcName, "wolf");
  EXPECT_EQ(wolf->MoveSpeed, 90);
  EXPECT_EQ(wolf->AttackTime, 150);
  EXPECT_EQ(wolf->BulletGroupIndex, 0);
  EXPECT_EQ(wolf->Height, 130);
  EXPECT_EQ(BattleUtil::getNpcTempate().size(), 1u);
  EXPECT_FALSE(BattleUtil::npcTemplate(8));
}

TEST(ServerTables, ExtraParametersComeAsLines) {
  // Built by count, because a literal holding only a zero character would turn into an empty
  // string.
  const std::string absent(1, '\0');
  // The row whose id is "ID" is the header and names the columns. The others are split at the tabs
  // into name and value pairs with the remark last: row 7 gives ScpTableName, num1 and Remark. A
  // pair marked absent is skipped, and a lone word makes no pair, so row 9 keeps only its id.
  BattleUtil::UpdateNpcExParamConfig(
      list({table({{"id", "ID"}, {"content", "ParamName\tParamValue\tParamName\tParamValue\tRemark"}}),
            table({{"id", 7}, {"content", "ScpTableName\tCallEnemy\tnum1\t5\tx"}}),
            table({{"id", 8}, {"content", "ScpTableName\tNPC\t" + absent + "\t" + absent + "\n"}}),
            table({{"id", 9}, {"content", "alone"}})}),
      "t");
  // The cast is needed because a Value takes only a table that may be changed; nothing is changed
  // here.
  auto row = [](int id) { return toJson(Value(Ref(const_cast<Table*>(BattleUtil::npcExParam(id))))); };
  EXPECT_EQ(row(7), R"({"ID":"7","ScpTableName":"CallEnemy","num1":"5","Remark":"x"})");
  EXPECT_EQ(row(8), R"({"ID":"8","ScpTableName":"NPC","Remark":""})");
  EXPECT_EQ(row(9), R"({"ID":"9"})");
}

TEST(ServerTables, PropertiesAreFoundByBlockAndLevel) {
  BattleUtil::UpdateNpcPropertyConfig(
      parseJson(R"([{"id": 107, "attack": 30, "hp": 500, "minusHurt": 2500, "sceneAvoidInjury": 5000}])"),
      "t");
  // An id is (block - 1) x 100 + level, so 107 is level 7 of block 2 and not of block 1.
  ASSERT_TRUE(BattleUtil::npcProperty(2, 7));
  EXPECT_EQ(BattleUtil::npcProperty(2, 7)->sceneAvoidInjury, 5000);
  EXPECT_FALSE(BattleUtil::npcProperty(1, 7));

  letFilesBeWritten();
  Value copy = GlobalFunc::readFile("NpcPropertyFile");
  // The file keys rows by id and columns by number, and leaves out columns that the row did not
  // have. The update time lies beside the rows, which is how it can be read back later.
  EXPECT_EQ(Util::serialize(copy), R"({[107]={[1]=30,[3]=500,[6]=2500,[20]=5000,},["m_sUpdateTime"]="t",})");
}

TEST(ServerTables, BarragesListGroupsByEvent) {
  // The group text "11_12" is split into two ids, and an event without a group is not listed. The
  // second content cannot be parsed; it leaves the elite barrage empty and does not spoil the row.
  BattleUtil::writeBarrageTable(
      list({table({{"id", 3},
                   {"content",
                    R"({"3": {"barrage": {"3_far_1": {"group": "11_12"}, "3_far_2": {"cd": 1}}}, "4": {}})"},
                   {"content2", "broken"}})}),
      "t");
  const NpcBarrage* barrage = BattleUtil::npcBarrage(3);
  ASSERT_TRUE(barrage);
  EXPECT_EQ(barrage->normal.at("3_far_1"), (std::vector<int>{11, 12}));
  EXPECT_EQ(barrage->normal.size(), 1u);
  EXPECT_TRUE(barrage->elite.empty());
}

TEST(ServerTables, DamagedTableChangesNothing) {
  // One row serves all five tables, since it has the key and some columns of each; templates are
  // keyed by NpcTemplateId, the others by id.
  const Value rows =
      parseJson(R"([{"id": 1, "bulletId": 10001, "speed": 5, "NpcTemplateId": 1, "attack": 9}])");
  struct {
    void (*update)(const Value& rows, const std::string& time);
    std::optional<std::string> (*read)();
    std::function<bool()> isThere;
  } tables[] = {
      {BattleUtil::updateGunFeatures, BattleUtil::readGunFeatureFile,
       [] { return BattleUtil::gunFeature(1) != nullptr; }},
      {BattleUtil::updateBulletGroups, BattleUtil::readBulletGroupFile,
       [] { return BattleUtil::bulletGroup(1) != nullptr; }},
      {BattleUtil::updateBullets, BattleUtil::readBulletFile,
       [] { return BattleUtil::bullet(1) != nullptr; }},
      {BattleUtil::UpdateNpcPropertyConfig, BattleUtil::readNpcProperty,
       [] { return BattleUtil::npcProperty(1, 1) != nullptr; }},
      {BattleUtil::UpdateNpcTemplateConfig, BattleUtil::readNpcTemplate,
       [] { return BattleUtil::npcTemplate(1) != nullptr; }},
  };
  for (const auto& table : tables) table.update(rows, "good");
  letFilesBeWritten();
  for (const auto& table : tables) {
    for (const char* damaged : {"null", "5", "[]", "{}", "[5]", R"({"error": "x"})", R"([{"other": 5}])"})
      EXPECT_THROW(table.update(tryParseJson(damaged), "bad"), ScriptError) << damaged;
    // Had a refused update still queued a file, it would be written now and the time read below
    // would be "bad".
    letFilesBeWritten();
    EXPECT_TRUE(table.isThere());
    EXPECT_EQ(table.read(), "good");
  }
}

TEST(ServerTables, GroupLoadedOverAnotherKeepsWhatItsRowLacks) {
  BattleUtil::updateBulletGroups(parseJson(R"([{"id": 1, "bulletDistance": 70}, {"id": 2, "launchNum": 3}])"),
                                 "t");
  BulletGroupRow group = *BattleUtil::bulletGroup(1);
  // The source holds only the columns that were sent, so taking it sets launchNum and leaves the
  // distance of group 1 alone. Taking a whole row would overwrite it with a default.
  group.take(*BattleUtil::bulletGroup(2)->source);
  EXPECT_EQ(group.launchNum, 3);
  EXPECT_EQ(group.bulletDistance, 70);
}

// The game's own tables

TEST(GameTables, CopiesThatShipAreUpToDate) {
  for (const auto& [type, copy] : LocalData::make()) {
    const SaveFileInfo file = *Config::getSaveFileInfo(type);
    const Value shipped = Util::readFileToTable(type, file.sFileName, file.sLocalFilePath, "doLocalCrypt");
    // Without a copy there is nothing to compare, so the test stops at the first type that lacks
    // one.
    ASSERT_FALSE(copy.isNil()) << type;
    EXPECT_TRUE(Util::chkIsTheSame(shipped, copy)) << type << " is older than data/tables: build again";
  }
}

/// Everything that a row names exists.
TEST(GameTables, BelongTogether) {
  for (int type = 1; type <= Tables::count; ++type) EXPECT_GT(Tables::rows(type)->length(), 0);
  // The result is not used: the call is made because it fills the tables that the lookups below
  // read, so it must come first.
  LocalData::make();

  // An empty name passes, as a row need not have an armature.
  auto known = [](const std::string& armature) { return armature.empty() || findArmatureData(armature); };
  for (const auto& [id, npc] : BattleUtil::getNpcTempate()) {
    const Table* params = BattleUtil::npcExParam(npc.ExParam);
    EXPECT_TRUE(params && !params->get("ScpTableName").textOr("").empty()) << "template " << id;
    // Level 100 is the last of a block: for block 2 it is the row with the id 200.
    EXPECT_TRUE(BattleUtil::npcProperty(npc.NpcAttribute, 100)) << "template " << id;
    EXPECT_TRUE(known(npc.NpcModel)) << "template " << id;
    // Index 0 means that the template has no barrage.
    EXPECT_TRUE(!npc.BulletGroupIndex || BattleUtil::npcBarrage(npc.BulletGroupIndex)) << "template " << id;
  }
  for (int id : {1, 2, 5, 6, 50, 201, 203, 205, 206, 210, 211, 212, 213, 219, 222, 223, 302, 2001})
    EXPECT_TRUE(BattleUtil::npcTemplate(id)) << "template " << id;

  // Follows a group to its bullet and the bullet's armature. A split group must exist but is not
  // followed further. A failed ASSERT leaves only this lambda, so the loops go on and report other
  // broken rows too.
  auto checkGroup = [&](int id, const std::string& user) {
    const BulletGroupRow* group = BattleUtil::bulletGroup(id);
    ASSERT_TRUE(group) << user << " names group " << id;
    const BulletRow* bullet = BattleUtil::bullet(group->bulletId);
    ASSERT_TRUE(bullet) << "group " << id;
    EXPECT_TRUE(known(bullet->armature)) << "bullet " << bullet->id;
    EXPECT_TRUE(!group->splitId || BattleUtil::bulletGroup(group->splitId)) << "group " << id;
  };
  for (const Value& gun : Tables::rows(1)->items()) {
    checkGroup(gun["groupId"].integer(), "a gun");
    checkGroup(gun["groupId2"].integer(), "a gun");
    EXPECT_TRUE(known(gun["gunFire"].toText()) && known(gun["shell"].toText())) << gun["id"].toText();
  }
  for (const Value& row : Tables::rows(11)->items())
    for (const Barrage* barrage : {&BattleUtil::npcBarrage(row["id"].integer())->normal,
                                   &BattleUtil::npcBarrage(row["id"].integer())->elite}) {
      // Both the normal and the elite barrage of a row must have at least one event.
      EXPECT_FALSE(barrage->empty());
      for (const auto& [event, groups] : *barrage)
        for (int group : groups) checkGroup(group, event);
    }
  // These ids stand in no row checked above, so the list has to be kept by hand.
  for (int id : {12, 1001, 1002, 1003, 1004, 1010}) checkGroup(id, "the code");
  for (int id : {10051, 10052, 10053, 10056, 10057}) EXPECT_TRUE(BattleUtil::bullet(id)) << "bullet " << id;
}
