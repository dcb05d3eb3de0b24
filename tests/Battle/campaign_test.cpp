// The stages as a whole: they show all that the game has, and each can be won.
#include <filesystem>
#include <set>

#include "Battle/Buffs/BuffManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/MonsterParams.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalDefine.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"
#include "server/Items.h"
#include "server/LevelPlan.h"
#include "server/TaskBook.h"
#include "tests/support/fight.h"

namespace {
// Gives an empty vector for a value that is not a table, so the loops below can run over a field
// that some rows lack, such as a level without waves, and need no check of their own.
std::vector<Value> itemsOf(const Value& list) {
  return list.isTable() ? std::vector(list.table().items().begin(), list.table().items().end())
                        : std::vector<Value>();
}
// The name goes without folder and ending: "skills" is read from tables/skills.json.
std::vector<Value> rowsOf(const std::string& name) {
  return itemsOf(DataFiles::read("tables/" + name + ".json")->get("rows"));
}

/// Those of the story, then the elite ones.
std::vector<Value> allStages() {
  const Ref<Table> world = DataFiles::read(Campaign::file);
  std::vector<Value> stages;
  // The stages stay in the order of the file, chapter by chapter, with the elite ones last.
  // EachStage takes its parameter as an index into this list, so a stage put in the middle shifts
  // the numbers of the tests behind it.
  for (const Value& chapter : itemsOf(world->get("chapters")))
    std::ranges::copy(itemsOf(chapter["stages"]), std::back_inserter(stages));
  std::ranges::copy(itemsOf(world->get("elites")), std::back_inserter(stages));
  return stages;
}

/// The ability that a monster has by itself, and that takes the place of any that it is given.
constexpr std::pair<int, int> ownAbilities[] = {{1011, 9}, {1021, 8}, {1022, 8}};

/// What a player meets in the stages.
struct Met {
  // Sets, because the same monster comes in many stages and the tests ask only whether an id was
  // met at all. barragesWithBuffs holds ids of rows in the barrages table.
  std::set<int> templates, abilities, shields, barragesWithBuffs;

  Met() {
    for (const Value& stage : allStages()) {
      const Ref<Table> level = DataFiles::read("levels/" + stage["file"].toText() + ".json");
      // A level is looked at as the stage makes it: expand gets the stage's own table too, so two
      // stages that share a level file may add different monsters. Objects without a templateInf
      // table are passed over.
      for (const Value& object : itemsOf(LevelPlan::expand(*level, stage.table())->get("mapObjectLayer")))
        if (object["templateInf"].isTable()) add(object);
    }
  }
  // Takes in one placed object: its own template first, then the three kinds of monsters that its
  // exparam may send out, with what their elites carry.
  void add(const Value& sprite) {
    templates.insert(sprite["templateInf"]["NpcTemplateId"].integer());
    // Goes over all the templates gathered so far, not just this object's, so a monster that an
    // earlier object sends out counts here as well. Inserting an ability twice does no harm to a
    // set.
    for (auto [monster, ability] : ownAbilities)
      if (templates.contains(monster)) abilities.insert(ability);
    const Value& params = sprite["exparam"];
    // The fields of a kind share its number as their ending: kind 2 is told by num2, template2,
    // eliteNum2, skill2, attribute2 and para2.
    for (const std::string kind : {"1", "2", "3"}) {
      // A template whose number is missing or 0 never appears, so it does not count as met.
      if (params["num" + kind].integerOr(0) > 0) templates.insert(params["template" + kind].integer());
      // What follows belongs to elites. Without this line, the skills of a kind that has no elites
      // would count as shown to the player.
      if (params["eliteNum" + kind].integerOr(0) == 0) continue;
      for (const FeatureSkillEntry& skill : parseFeatureSkills(params["skill" + kind]))
        abilities.insert(skill.id);
      // The first number of the attribute is the shield's element. An elite whose attribute gives
      // no number makes at() throw, which fails the test.
      shields.insert(splitNumbers(params["attribute" + kind]).at(0));
      // The barrage counts only if para has three numbers and the last is not -1: 4, 12, 0 adds
      // barrage 12, while 4, 12, -1 and 4, 12 add nothing.
      if (const auto para = splitNumbers(params["para" + kind]); para.size() == 3 && para[2] != -1)
        barragesWithBuffs.insert(para[1]);
    }
  }
};

// Compares the tables with what Met has gathered. A new row in npctemplates, the signs or skills
// fails here until a stage uses it or it is named among the exceptions.
TEST(Campaign, HasEveryMonsterPropTrapAbilityAndShield) {
  const Met met;
  constexpr int airship = 1056;  // the guilds' boss
  for (const Value& row : rowsOf("npctemplates")) {
    const int id = row["NpcTemplateId"].integer();
    // The whole-number division picks the ids from 1000 to 1999: 1021 / 1000 is 1 and must be met,
    // 2003 / 1000 is 2 and is let pass.
    EXPECT_TRUE(id / 1000 != 1 || id == airship || met.templates.contains(id)) << "monster " << id;
  }
  // These signs are excused because no stage needs to use them. A sign that names no template
  // passes as well.
  const std::set<std::string> ofOtherModes{"P", "d", "B"};
  const Ref<Table> common = DataFiles::read(LevelPlan::signsFile);
  for (const auto& [name, sign] : common->get("signs").table())
    EXPECT_TRUE(sign["template"].isNil() || ofOtherModes.contains(name.toText()) ||
                met.templates.contains(sign["template"].integer()))
        << name.toText();
  for (const Value& row : rowsOf("skills")) {
    const int id = row["skillId"].integer();
    // Abilities of monsters have ids up to 100. Those above, such as the soldier's 101, are not
    // looked for in the stages.
    EXPECT_TRUE(id > 100 || met.abilities.contains(id)) << "ability " << id;
  }
  for (int element : {1, 2, 3}) EXPECT_TRUE(met.shields.contains(element)) << "shield " << element;
}

TEST(Campaign, NoEliteIsGivenAnAbilityInVain) {
  constexpr int spidersOwn = 8;
  // An ability is in vain in two cases: it is number 8, whoever gets it, or its monster is in
  // ownAbilities, where its own ability takes the place. So monster 1011 fails with any ability at
  // all, and an empty list of skills passes.
  const auto expectUseful = [](const Value& monster, const Value& skills) {
    for (const FeatureSkillEntry& skill : parseFeatureSkills(skills))
      EXPECT_TRUE(skill.id != spidersOwn &&
                  std::ranges::none_of(ownAbilities, [&](auto own) { return monster == own.first; }))
          << "monster " << monster.toText() << ", ability " << skill.id;
  };
  const Ref<Table> common = DataFiles::read(LevelPlan::signsFile);
  // Walks through the folder instead of allStages, so a level that no stage names is checked too.
  // Subfolders are not entered.
  for (const auto& level : std::filesystem::directory_iterator(KEngine::getPackagePath() + "levels"))
    if (level.is_regular_file())
      for (const Value& wave :
           itemsOf(DataFiles::read("levels/" + level.path().filename().string())->get("waves")))
        if (const Value& elite = wave["elite"]; elite.isTable())
          expectUseful(common->get("monsters")[elite["is"]]["template"], elite["skill"]);
  // Endless waves give their elites as template numbers, so the way through the names in the signs
  // file is not needed here.
  for (const Value& wave : itemsOf(DataFiles::read("server/waves.json")->get("endless")["waves"]))
    for (int monster : splitNumbers(wave["elites"])) expectUseful(monster, wave["skills"]);
}

// Follows the buffs from those who give them: abilities name a buff directly, while bullets lead
// from barrage to bullet group to buff. The groups of both sources must be complete before the
// bulletgroups table is read.
TEST(Campaign, EveryBuffIsGivenBySomebody) {
  const Met met;
  std::set<int> buffs{BUFF_ADD_SPEED, BUFF_CURE}, groups;  // these two come with abilities that name no buff
  for (const Value& skill : rowsOf("skills")) buffs.insert(skill["buffType"].integerOr(0));
  // A barrage lists its bullet groups by event, with one choice for elites and one for ordinary
  // monsters. For the stages, the elite choice of the barrages that Met found is what counts.
  for (const Value& barrage : rowsOf("barrages"))
    if (met.barragesWithBuffs.contains(barrage["id"].integer()))
      for (const auto& [event, choice] : barrage["elite"].table())
        for (int group : splitNumbers(choice)) groups.insert(group);
  // Outside the story, ordinary monsters' bullets carry their buffs too.
  const Ref<Table> templates = DataFiles::read("tables/npctemplates.json"),
                   barrages = DataFiles::read("tables/barrages.json");
  for (const Value& stage : itemsOf(DataFiles::read("server/biobase.json")->get("stages")))
    for (const Value& monster : itemsOf(stage["monsters"])) {
      // The row is used at once, so every monster listed in biobase must stand in npctemplates. A
      // barrage, in contrast, may be missing and is then skipped.
      const Value id =
          rowWhere(templates->get("rows").table(), "NpcTemplateId", monster)->get("BulletGroupIndex");
      if (const Table* barrage = rowWhere(barrages->get("rows").table(), "id", id))
        for (const auto& [event, choice] : barrage->get("normal").table())
          for (int group : splitNumbers(choice)) groups.insert(group);
    }
  for (const Value& group : rowsOf("bulletgroups"))
    if (groups.contains(group["id"].integer())) buffs.insert(group["bulletBuff"].integerOr(0));
  for (const Value& buff : rowsOf("buffs"))
    EXPECT_TRUE(buffs.contains(buff["id"].integer())) << "buff " << buff["id"].toText();
}

/// The kinds of items that a new role has, that stages drop, that tasks give and that shops sell.
std::vector<Ref<Table>> itemsToBeHad() {
  // Every source is put down as a list of entries with an id, so that one loop at the end can turn
  // them all into items. A stage without drops adds a nil, which itemsOf reads as empty.
  std::vector<Value> lists{DataFiles::read("server/newrole.json")->get("worn")};
  for (const Value& stage : allStages()) lists.push_back(stage["drops"]);
  for (const Value& market : itemsOf(DataFiles::read("server/shop.json")->get("markets")))
    lists.push_back(market["goods"]);
  for (const Value& task : TaskBook::all()) lists.push_back(task["reward"]);
  lists.push_back(DataFiles::read("server/growth.json")->get("gifts"));
  std::vector<Ref<Table>> items;
  // An item that several sources give comes several times; the tests that use the list ask only
  // whether something is in it.
  for (const Value& list : lists)
    for (const Value& item : itemsOf(list)) items.push_back(Items::ofKind(item["id"]));
  return items;
}

TEST(Campaign, GoesOnWhereAStageIsGoneAndWhereThereIsANewOne) {
  // Four cases: stage 1005 is not won, so the role stays; 1010 is won, and the next is the first
  // of chapter 2; 1011 is not in the campaign, and the role goes on to 2001 without a win; 3010 is
  // won, but nothing follows it yet.
  for (const auto& [current, isWon, next] :
       {std::tuple(1005, false, 1005), {1010, true, 2001}, {1011, false, 2001}, {3010, true, 3010}}) {
    const Ref<Table> role = DataFiles::read("server/newrole.json");
    role->set("nCurrChapterId", current / 1000);
    role->set("nCurrPointsId", current);
    // A stage counts as won once it has an entry among the stars, under its id as text.
    if (isWon) role->get("stars").table().set(std::to_string(current), 1);
    Campaign(*role).goOn();
    EXPECT_EQ(role->get("nCurrPointsId"), Value(next)) << current;
    EXPECT_EQ(role->get("nCurrChapterId"), Value(next / 1000)) << current;
  }
}

TEST(Campaign, EveryGunAndKindOfBulletCanBeOwned) {
  std::set<int> guns, groups, bullets;
  for (const Ref<Table>& item : itemsToBeHad())
    if (item->get("type") == GlobalDefine::ItemType::GUN)
      guns.insert(parseJson(item->get("animationIndexCode").text())[1]["gun_index"].toNumber().integer());
  constexpr int ofTheFirstBattle = 62;
  for (const Value& gun : rowsOf("guns")) {
    EXPECT_TRUE(gun["id"] == ofTheFirstBattle || guns.contains(gun["id"].integer()))
        << "gun " << gun["id"].toText();
    // A gun that names no group uses group 1. The groups of all guns are taken, since the line
    // above already demands that each can be owned.
    groups.insert(gun["groupId"].integerOr(1));
  }
  for (const Value& group : rowsOf("bulletgroups"))  // what a group splits into stands below it
    if (groups.contains(group["id"].integer())) {
      bullets.insert(group["bulletId"].integerOr(10001));
      // The set grows while the loop runs. One pass is enough as long as a split group has its row
      // further down than the group that splits into it.
      groups.insert(group["splitId"].integerOr(0));
    }
  constexpr int targetBullet = 10011, firstOfMonsters = 10021;  // the gun robot's shell leaves the first
  for (const Value& bullet : rowsOf("bullets")) {
    const int id = bullet["id"].integer();
    EXPECT_TRUE(id >= firstOfMonsters || id == targetBullet || bullets.contains(id)) << "bullet " << id;
  }
}

TEST(Campaign, EveryPassiveEffectCanBeOwned) {
  std::vector<Value> bonuses;
  for (const Ref<Table>& item : itemsToBeHad())
    std::ranges::copy(itemsOf(item->get("effects")), std::back_inserter(bonuses));
  for (const Value& pet : itemsOf(DataFiles::read("server/pets.json")->get("pets")))
    std::ranges::copy(itemsOf(pet["effects"]), std::back_inserter(bonuses));
  // A gene has one bonus, its evolution, where items and pets have a list of effects.
  for (const Value& gene : itemsOf(DataFiles::read("server/growth.json")->get("genes")))
    bonuses.push_back(gene["evolution"]);
  // All that the battle reads.
  for (int effect : {7,  8,  9,  10, 11, 12, 13, 14, 15, 16, 17, 21, 22, 24, 29,
                     30, 31, 32, 33, 35, 36, 37, 38, 39, 40, 41, 42, 43, 44, 46})
    EXPECT_TRUE(std::ranges::any_of(bonuses, [&](const Value& bonus) { return bonus["effect"] == effect; }))
        << "effect " << effect;
}

/// Lets the automatic battle try the stage three times: luck has its part, and it dodges nothing.
bool isWon(Fight& play, int stageId) {
  // Ids from 50001 on are elite stages, which are entered by their mode and not by id. The role
  // must therefore already stand at the right one, which advanceTo sees to in EachStage.
  constexpr int firstElite = 50001;
  for (int tries = 0; tries < 3; ++tries) {
    EXPECT_TRUE(stageId < firstElite ? play.enterStage(stageId) : play.enter("elite"));
    play.fight();
    // After a win the battle is left as it is. Only after a defeat does the role go back to town,
    // because the next try must start from there.
    if (world().battle->isChallengeWin()) return true;
    play.awaitResult();
    EXPECT_TRUE(play.backToTown());
    play.run(2);
  }
  return false;
}

class EachStage : public testing::TestWithParam<size_t> {};
// The number of stages is read from the data when GoogleTest registers the tests, so the data
// files must be within reach before the first test runs.
INSTANTIATE_TEST_SUITE_P(Campaign, EachStage, testing::Range<size_t>(0, allStages().size()));

TEST_P(EachStage, IsWonByTheAutomaticBattleWithTheSuggestedCombatPower) {
  const Value stage = allStages().at(GetParam());
  SCOPED_TRACE(stage["file"].toText());
  Fight play([&](Table& role) { Campaign(role).advanceTo(stage.table()); });
  // The role's combat power must be 0.9 to 1.2 times the suggested one: for 1000, from 900 to
  // 1200. This keeps the win below from being owed to a role that is far too strong.
  EXPECT_NEAR(play.role()["nCombat"].number() / Campaign::suggestedCombat(stage.table()), 1.05, 0.15);
  EXPECT_TRUE(isWon(play, stage["id"].integer()));
}

class EighthStage : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Campaign, EighthStage, testing::Values(1008, 2008, 3008));

TEST_P(EighthStage, IsAlsoWonWithTheGunsThatWerePutAwayForBetterOnes) {
  // The number of guns is known only once a role has been made, so count starts at 1 to let the
  // first round in, and the role's setup then corrects it. With three guns, which runs through 0,
  // 1 and 2, each in a new game.
  for (size_t which = 0, count = 1; which < count; ++which) {
    Fight play([&](Table& role) {
      Campaign campaign(role);
      campaign.advanceTo(campaign.stage(GetParam()));
      std::vector<Value> guns;
      // An owned item does not tell its type by itself; Items::whole completes it. The
      // playerItemId is kept because putOn asks for the owned piece, not for its kind.
      for (const Value& owned : Bag::of(role).items())
        if (Items::whole(owned.table())->get("type") == GlobalDefine::ItemType::GUN)
          guns.push_back(owned["playerItemId"]);
      count = guns.size();
      Bag::putOn(role, guns.at(which));
    });
    const Table& gun = *Bag::wornOfType(play.role(), GlobalDefine::ItemType::GUN);
    EXPECT_TRUE(isWon(play, GetParam())) << Items::whole(gun)->get("name").toText();
  }
}
}  // namespace
