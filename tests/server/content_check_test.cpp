#include "server/ContentCheck.h"

#include <gtest/gtest.h>

#include "platform/io/json.h"

namespace {
using Lines = std::vector<std::string>;

TEST(ContentCheck, TheGamesFilesAreSound) {
  EXPECT_EQ(ContentCheck::mistakesIn(ContentCheck::readFiles()), Lines{});
}

TEST(ContentCheck, AMistypedTextIsToldWithFileAndRow) {
  const struct {
    const char *file, *right, *wrong, *told;
  } cases[] = {
      {"tables/npcparams.json", "RevengeEnemy", "RevengeEnemi",
       "row 111: ScpTableName: there is no class RevengeEnemi"},
      {"tables/npcparams.json", "shotDis", "shootDis",
       "row 107: unknown member shootDis, other rows have shotDis"},
      {"tables/skills.json", "RoleSkillStorm", "Storm", "row 101: ScpTableName: there is no class Storm"},
      {"tables/skills.json", "\"skillId\": 126", "\"skillId\": 199",
       "row 199: growth.json has no texts for this skill"},
      {"tables/npctemplates.json", "\"MoveSpeed\": 900", "\"moveSpeed\": 900",
       "row 302: unknown member moveSpeed"},
      {"tables/npctemplates.json", "\"ExParam\": 111", "\"ExParam\": 9999",
       "row 1011: npcparams.json has no row 9999"},
      {"tables/localpushes.json", "\"id\": 2", "\"id\": 1", "row 1: this id is given twice"},
      {"levels/1003_fuel.json", "spread", "spred", "unknown member spred"},
      {"levels/1003_fuel.json", "walker", "wlaker", "wave #1: unknown member wlaker"},
      {"levels/1003_fuel.json", "\"is\": \"walker", "\"is\": \"dragon", "signs.json has no monster dragon"},
      {"levels/1003_fuel.json", "..2..", ".....", "wave #2: the plan lacks its spawn point"},
      {"levels/signs.json", "1007", "1999", "monster hound: npctemplates.json has no row 1999"},
      {"levels/signs.json", "aoeArea", "area", "sign !: unknown member area"},
      {"server/chapters.json", "1003_fuel", "1003_fool",
       "chapters 1, stages 1003: data/levels has no file 1003_fool.json"},
      {"server/chapters.json", "\"id\": 2001", "\"id\": 1001", "must have the id 2001"},
  };
  const ContentCheck::Files sound = ContentCheck::readFiles();
  for (const auto& [file, right, wrong, told] : cases) {
    ContentCheck::Files files = sound;
    const size_t at = files[file].find(right);
    ASSERT_NE(at, std::string::npos) << right;
    files[file].replace(at, std::string_view(right).size(), wrong);
    const Lines mistakes = ContentCheck::mistakesIn(files);
    ASSERT_EQ(mistakes.size(), 1u) << wrong << testing::PrintToString(mistakes);
    EXPECT_TRUE(mistakes[0].starts_with(std::string("data/") + file) && mistakes[0].ends_with(told))
        << mistakes[0];
  }
}

TEST(ContentCheck, ANewFileOfTheServerIsCheckedByTheCommonConventions) {
  const std::pair<const char*, const char*> cases[] = {
      {"{\"名\": 1,\n \"字\": 2 \"b\": 3}",
       ": line 2, column 9: Missing a comma or '}' after an object member."},
      {R"({"a": 1, "a": 2})", ": line 1, column 13: a is given twice"},
      {R"({"quests": [{"id": 4}, {"id": 4}]})", ", quests 4: this id is given twice"},
      {R"({"quests": [{"id": 4, "drops": [{"id": 77}]}]})", ", quests 4, drops 77: items.json has no row 77"},
      {R"({"prize": {"id": 77, "count": 1}})", ", prize: items.json has no row 77"},
      {R"({"raid": {"monsters": [1001, 77]}})", ", raid, monsters #2: npctemplates.json has no row 77"},
      {R"([{"level": 1}, {"level": 2}, {"levle": 3}])",
       ", row #3: unknown member levle, other rows have level"},
      {R"({"drops": [{"id": 1003}, {"id": 1003}], "rows": [{"para1": 1}, {"para2": 1}]})", nullptr}};
  ContentCheck::Files files = ContentCheck::readFiles();
  for (const auto& [text, told] : cases) {
    files["server/new.json"] = text;
    EXPECT_EQ(ContentCheck::mistakesIn(files),
              told ? Lines{std::string("data/server/new.json") + told} : Lines{});
  }
}

TEST(ContentCheck, AnEleventhStageInAChapterIsRefused) {
  ContentCheck::Files files = ContentCheck::readFiles();
  const Value world = parseJson(files["server/chapters.json"]);
  world["chapters"][1]["stages"].table().append(table({{"id", 1011}}));
  files["server/chapters.json"] = toJson(world);
  EXPECT_EQ(
      ContentCheck::mistakesIn(files),
      Lines{
          "data/server/chapters.json, chapters 1, stages 1011: a chapter holds ten stages; begin a new one"});
}
}  // namespace
