// The stages as a whole: they show all that the game has, and each can be won.
#include <set>

#include "Battle/Buffs/BuffManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/MonsterParams.h"
#include "Battle/World/World.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"
#include "server/LevelPlan.h"
#include "tests/support/fight.h"

namespace {
std::vector<Value> itemsOf(const Value& list) {
  return list.isTable() ? std::vector(list.table().items().begin(), list.table().items().end())
                        : std::vector<Value>();
}
std::vector<Value> rowsOf(const std::string& name) {
  return itemsOf(DataFiles::read("tables/" + name + ".json")->get("rows"));
}

/// Those of the story, then the elite ones.
std::vector<Value> allStages() {
  const Ref<Table> world = DataFiles::read(Campaign::file);
  std::vector<Value> stages;
  for (const Value& chapter : itemsOf(world->get("chapters")))
    std::ranges::copy(itemsOf(chapter["stages"]), std::back_inserter(stages));
  std::ranges::copy(itemsOf(world->get("elites")), std::back_inserter(stages));
  return stages;
}

/// What a player meets in the stages.
struct Met {
  std::set<int> templates, abilities, shields, barragesWithBuffs;

  Met() {
    for (const Value& stage : allStages()) {
      const Ref<Table> level = DataFiles::read("levels/" + stage["file"].toText() + ".json");
      for (const Value& object : itemsOf(LevelPlan::expand(*level, stage.table())->get("mapObjectLayer")))
        if (object["templateInf"].isTable()) add(object);
    }
  }
  void add(const Value& sprite) {
    templates.insert(sprite["templateInf"]["NpcTemplateId"].integer());
    const Value& params = sprite["exparam"];
    for (const std::string kind : {"1", "2", "3"}) {
      if (params["num" + kind].integerOr(0) > 0) templates.insert(params["template" + kind].integer());
      if (params["eliteNum" + kind].integerOr(0) == 0) continue;
      for (const FeatureSkillEntry& skill : parseFeatureSkills(params["skill" + kind]))
        abilities.insert(skill.id);
      shields.insert(splitNumbers(params["attribute" + kind]).at(0));
      if (const auto para = splitNumbers(params["para" + kind]); para.size() == 3 && para[2] != -1)
        barragesWithBuffs.insert(para[1]);
    }
  }
};

TEST(Campaign, HasEveryMonsterPropTrapAbilityAndShield) {
  const Met met;
  constexpr int airship = 1056;  // the guilds' boss
  for (const Value& row : rowsOf("npctemplates")) {
    const int id = row["NpcTemplateId"].integer();
    EXPECT_TRUE(id / 1000 != 1 || id == airship || met.templates.contains(id)) << "monster " << id;
  }
  const std::set<std::string> ofOtherModes{"P", "d", "B"};
  const Ref<Table> common = DataFiles::read(LevelPlan::signsFile);
  for (const auto& [name, sign] : common->get("signs").table())
    EXPECT_TRUE(sign["template"].isNil() || ofOtherModes.contains(name.toText()) ||
                met.templates.contains(sign["template"].integer()))
        << name.toText();
  for (const Value& row : rowsOf("skills")) {
    const int id = row["skillId"].integer();
    EXPECT_TRUE(id > 100 || met.abilities.contains(id)) << "ability " << id;
  }
  for (int element : {1, 2, 3}) EXPECT_TRUE(met.shields.contains(element)) << "shield " << element;
}

TEST(Campaign, EveryBuffIsGivenBySomebody) {
  const Met met;
  std::set<int> buffs{BUFF_ADD_SPEED, BUFF_CURE}, groups;  // these two come with abilities that name no buff
  for (const Value& skill : rowsOf("skills")) buffs.insert(skill["buffType"].integerOr(0));
  for (const Value& barrage : rowsOf("barrages"))
    if (met.barragesWithBuffs.contains(barrage["id"].integer()))
      for (const auto& [event, choice] : barrage["elite"].table())
        for (int group : splitNumbers(choice)) groups.insert(group);
  for (const Value& group : rowsOf("bulletgroups"))
    if (groups.contains(group["id"].integer())) buffs.insert(group["bulletBuff"].integerOr(0));
  for (const Value& buff : rowsOf("buffs"))
    EXPECT_TRUE(buffs.contains(buff["id"].integer())) << "buff " << buff["id"].toText();
}

class EachStage : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Campaign, EachStage, testing::Range(0, 20));

TEST_P(EachStage, IsWonByTheAutomaticBattleInWhatEarlierStagesDrop) {
  const Value stage = allStages().at(GetParam());
  SCOPED_TRACE(stage["file"].toText());
  Fight play([&](Table& role) { Campaign(role).advanceTo(stage.table()); });
  ASSERT_TRUE(play.enterStage(stage["id"].integer()));
  // Luck has its part, and he dodges nothing.
  for (int tries = 1; play.fight(), !world().battle->isChallengeWin(); ++tries) {
    ASSERT_LT(tries, 3);
    ASSERT_EQ(play.awaitResult(), "WndBattleFailed");
    play.run(2);
    ASSERT_TRUE(Driver::tap("btnAgain_WndBattleFailed"));
    play.run(1);
    Driver::tap("btnAlone_WndCallFriendIntoBattle");  // asked once he has friends
    ASSERT_TRUE(play.awaitBattle());
  }
}
}  // namespace
