// The windows of growth, reached with a finger from the town: what is raised there is still so after the next
// login and in the next battle.
#include <limits>

#include "Battle/Player/Role.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "UI/Growth/WndEquipment.h"
#include "UI/Growth/WndGem.h"
#include "UI/Growth/WndGene.h"
#include "UI/Growth/WndMainPet.h"
#include "UI/Growth/WndSkillPanel.h"
#include "UI/Growth/WndVehicle.h"
#include "UI/TownHud/CellMainMenu.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "tests/support/answers.h"
#include "tests/support/errors.h"
#include "tests/support/finger.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

ON_LOAD(addWindows({
    {"WndEquipment", [] { WndEquipment::onOpenWnd(); }, [] { answerAsServer(PLAYER_GetEquipmentGrowList); }},
    {"WndDecomEquipment", WndDecomEquipment::openWnd, [] { answerAsServer(SMITHY_GetDecomposeList); }},
    {"WndGem", WndGem::onOpenWnd},
    {"WndGene", WndGene::onOpenWnd,
     [] {
       answerAsServer(PLAYER_GetGeneList, table({{"nStar", 0}}));
     }},
    {"WndSkillPanel", WndSkillPanel::onOpenWnd, [] { answerAsServer(SKILL_GetSkillListInfo); }},
    {"WndMainPet", WndMainPet::onOpenWnd, [] { answerAsServer(PET_GetPetList); }},
    {"WndVehicle", WndVehicle::onOpenWnd},
});)

class Grower : public Finger {
 public:
  Grower(int level, int gold)
      : Finger([=](Table& role) {
          role.set("nPlayerLevel", level);
          role.set("nPlayerGold", gold);
          Growth::makeVeteran(role);
        }) {}

  /// An open window hears of it as of any gain.
  void gain(int id, int count) {
    Roles::addItem(role(), id, count);
    GlobalFunc::updateWndStuff();
    run(0.5);
  }
  int has(int id) { return Bag::countOf(role(), id); }
  /// Taps where a tutorial step would point.
  void tapAnchor(std::string_view anchor, const Value& data = nil) {
    const Value place = Modules::call(anchor, data);
    ASSERT_TRUE(place.isTable()) << anchor;
    const Size screen = Director::windowSize();
    Driver::tap(Point{place[1].number() * screen.w, place[2].number() * screen.h});
    run(1);
  }
  Role& nextBattle() {
    closeWindows();
    logInAgain();
    PopUp::unattended = true;
    EXPECT_TRUE(enterStage(1001));
    return *Role::current();
  }
};

int attribute(const char* key) { return playerRecord("PlayerAttributebase").get(key).integer(); }
std::string lack() { return Finger::textOf("txtLack"); }

TEST(GrowthWindows, GearIsStrengthenedAdvancedStarredAndGilded) {
  Grower player(16, 1'000'000);
  const Value gloves = Roles::part(player.role(), "worn")[2]["playerItemId"];
  Table& piece = Bag::owned(player.role(), gloves);
  piece.set("id", 8001);
  piece.set("rank", 4);
  player.tapMenu("EquipUpLevel");
  player.tapAnchor("WndEquipment:getRowPos", gloves);
  player.picture("forge");
  EXPECT_NE(Finger::textOf("txtLinesNow").find("攻击:20"), std::string::npos);
  EXPECT_NE(Finger::textOf("txtLinesNext").find("攻击:22"), std::string::npos);
  player.tapAnchor("WndEquipment:getMainBtnPos");
  EXPECT_EQ(piece["level"], 6);
  player.tap("btnSecond");
  EXPECT_EQ(player.agree(), "强化到16级共需10500金币，是否继续？");
  EXPECT_EQ(lack(), "需要角色达到17级");

  player.tapAnchor("WndEquipment:getStarTabPos");
  EXPECT_EQ(lack(), "改装零件不足，可在关卡或商城获得");
  player.tap("btnMain");
  EXPECT_EQ(player.agree(), "升级材料不足");
  player.gain(6001, 80);
  player.picture("forge_star");
  player.gain(6002, 8);
  player.gain(6003, 3);
  EXPECT_EQ(lack(), "");
  for (const char* tab : {"tab2", "tab4", "tab3"}) {
    player.tap(tab);
    player.tap("btnMain");
  }
  EXPECT_EQ(Finger::textOf("txtNameNow") + Finger::textOf("txtStageNow"), "突击手套Lv.16  5星");
  EXPECT_EQ(piece["gilded"], true);
  const int attack = attribute("Attack");
  EXPECT_GE(player.nextBattle().getPro(PRO_ATT), attack);
  EXPECT_EQ(attribute("Attack"), attack);
}

TEST(GrowthWindows, AnAdvancedHelmetIsSeenAtOnceAndNoPieceBeyondThePlayersLevelIsSuggested) {
  constexpr int recruits = 8004, guards = 8024;
  Grower player(20, 1'000'000);
  for (const Value& worn : Bag::worn(player.role()).items()) worn.table().set("level", 20);
  Table& helmet = *rowWhere(Bag::worn(player.role()), "id", guards);
  helmet.set("id", recruits);
  player.logInAgain();
  const auto look = [] { return Role::current()->m_kit.look.dressedList; };
  const auto before = look();

  const auto offers = [&] {
    player.closeWindows();
    player.tapMenu("EquipUpLevel");
    player.tap("tab3");
    return Finger::textOf("tabChoices");
  };
  const std::string ready = "可提升";
  EXPECT_EQ(offers().find(ready), ready.npos) << "the parts are missing";
  for (int material : {6001, 6002, 6003}) player.gain(material, 200);
  const std::string rows = offers();
  EXPECT_NE(rows.find(ready), rows.npos);
  EXPECT_EQ(rows.find(ready), rows.rfind(ready)) << "the others' next kinds are for higher levels";
  player.tapAnchor("WndEquipment:getRowPos", helmet["playerItemId"]);
  player.tap("btnMain");
  EXPECT_NE(helmet["id"], recruits);
  const auto advanced = look();
  EXPECT_NE(advanced, before);
  player.logInAgain();
  EXPECT_EQ(look(), advanced);
}

TEST(GrowthWindows, LackOfGoldIsSaidAndSpareGearIsTakenApart) {
  Grower player(5, 50);
  player.tapMenu("EquipUpLevel");
  EXPECT_EQ(lack(), "金币不足");
  player.tap("btnMain");
  player.decline();
  EXPECT_TRUE(player.settlements(SMITHY_Upgrade).empty());

  player.tapAnchor("WndEquipment:getDecomposeBtnPos");
  player.picture("decompose");
  const int things = Bag::of(player.role()).length();
  player.tap("btnMain");
  player.decline();
  EXPECT_EQ(Bag::of(player.role()).length(), things);
  player.tap("btnMain");
  player.agree();
  player.closeWindows();
  player.logInAgain();
  EXPECT_EQ(player.has(6001), 3);
}

TEST(GrowthWindows, AGemIsSetMergedAndTakenOut) {
  Grower player(16, 0);
  const int plain = attribute("Attack");
  Roles::addItem(player.role(), 7001, 3);
  player.tapMenu("Gem");
  player.picture("gem");
  player.tap("btnMain");
  player.tap("tab2");
  player.picture("gem_merge");
  player.tap("btnMain");
  EXPECT_EQ(attribute("Attack"), plain + 40);
  EXPECT_EQ(lack(), "二级红宝石不足，可在关卡或商城获得");
  player.tap("tab1");
  player.tap("btnSecond");
  EXPECT_EQ(player.has(7011), 1);
  player.tap("btnMain");
  EXPECT_GE(player.nextBattle().getPro(PRO_ATT), plain + 40);
}

TEST(GrowthWindows, GenesAreMadeOneAfterAnotherUpToTheEvolution) {
  Grower player(15, 100'000);
  const auto isMarked = [] { return Finger::textOf("tabChoices").find("可提升") != std::string::npos; };
  player.tapMenu("Gene");
  EXPECT_NE(lack(), "");
  EXPECT_FALSE(isMarked()) << "while a material is lacking";
  player.gain(6004, 8);
  EXPECT_TRUE(isMarked());
  for (int gene = 1; gene <= 6; ++gene) {
    if (gene == 3) player.picture("gene");
    player.tap("btnMain");
  }
  EXPECT_EQ(Finger::textOf("btnMain"), "进化");
  player.tap("btnMain");
  EXPECT_EQ(lack(), "需要角色达到20级");
  player.nextBattle();
  EXPECT_EQ(playerRecord("PlayerEffectPool").get("EffectPoolList")[7]["m_nEffectValue"], 500);
}

TEST(GrowthWindows, ASkillIsLearntRaisedAndMovedOnThePad) {
  Grower player(9, 100'000);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewSkill").truthy());
  player.tapMenu("Skill");
  EXPECT_EQ(Finger::textOf("txtNameNow"), "黑洞");
  player.tap("btnMain");
  player.tapAnchor("WndSkillPanel:getRowPos", "101");
  player.picture("skill");
  player.tap("btnMain");
  player.tap("btnSecond");
  player.tapAnchor("WndSkillPanel:getRowPos", 102);
  for (int offAndOn = 0; offAndOn < 2; ++offAndOn) player.tap("btnSecond");
  player.tap("tab2");
  player.picture("skill_passive");
  player.tap("btnMain");
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewSkill").truthy());
  player.role().set("nCurrSkillCount", 0);
  player.tap("tab1");
  EXPECT_EQ(Finger::textOf("btnMain"), "购买技能点");

  const RoleKit& kit = player.nextBattle().m_kit;
  EXPECT_EQ(kit.skills.at(1).id, 102);
  EXPECT_TRUE(kit.passiveSkills.contains(111));
}

TEST(GrowthWindows, APetIsCalledRaisedAndTakenAlong) {
  Grower player(10, 100'000);
  for (int id : {12002, 6007, 6002, 6006}) Roles::addItem(player.role(), id, 20);
  player.tapMenu("Pet");
  player.picture("pet_call");
  player.tap("btnMain");
  player.tap("btnSecond");  // the only place is taken
  player.tapAnchor("WndMainPet:getRowPos", 2001);
  player.tap("btnSecond");
  player.tapAnchor("WndMainPet:getRowPos", 2002);
  player.tap("btnSecond");
  player.tap("btnMain");
  player.picture("pet");
  player.tap("btnThird");
  for (const char* tab : {"tab2", "tab3", "tab4"}) {
    player.tap(tab);
    player.picture(std::string("pet_") + tab);
    player.tap("btnMain");
  }
  EXPECT_EQ(Finger::textOf("txtStageNow"), "Lv.2");
  player.tap("tab1");
  EXPECT_EQ(Finger::textOf("txtNameNow") + Finger::textOf("txtStageNow"), "铁甲龟+1Lv.9  2星");
  EXPECT_EQ(player.nextBattle().m_tPetManager.m_tPetList.size(), 1u);
  EXPECT_EQ(playerRecord("PlayerPetBattle").get("PetList")[1]["m_nItemId"], 2002);
}

TEST(GrowthWindows, WhatANewDayTellsOfAnotherPetOrGemIsNotShownOfTheChosenOne) {
  Grower player(16, 0);
  Roles::addItem(player.role(), 7001, 3);
  auto stayOverMidnight = [&] {
    player.passDays(1);
    player.run(11);  // the next heartbeat
  };
  player.tapMenu("Pet");
  player.tapAnchor("WndMainPet:getRowPos", 2001);
  player.tapAnchor("WndMainPet:getRowPos", 2003);
  stayOverMidnight();
  EXPECT_EQ(Finger::textOf("txtStageNow"), "未召唤");
  player.closeWindows();

  player.tapMenu("Gem");
  player.tap("btnMain");
  player.tap("tab2");
  player.tap("CellGrowthChoice", 1);
  stayOverMidnight();
  EXPECT_FALSE(player.shows("btnMain")) << "nothing merges in an empty hole";
}

TEST(GrowthWindows, TheMountAdvancesAndIsRidden) {
  Grower player(20, 0);
  Roles::addItem(player.role(), 6005, 10);
  player.tapMenu("Vehicle");
  player.picture("mount");
  player.tap("btnSecond");
  EXPECT_FALSE(Role::current()->m_look.rides());
  for (int tries = 0; tries < 5 && Finger::textOf("txtStageNow") == "1阶"; ++tries) player.tap("btnMain");
  player.tap("btnSecond");
  EXPECT_EQ(player.nextBattle().m_kit.look.vehicle, "ani_mount_mount002_1");
}

TEST(GrowthWindows, TheTownHasNoButtonWithoutAWindowAndTheBagMarksCarriedGuns) {
  Grower player(30, 0);
  for (const char* key : {"Lottery", "Roulette", "MainRank"}) {
    EXPECT_FALSE(GlobalData.isOpen(key));
    EXPECT_TRUE(CellMainMenu::getPositionByKeyOut(key).isNil());
  }
  player.tapMenu("Pack");
  player.picture("bag");
  int marked = 0;
  for (size_t item = 0; item < 20; ++item)
    marked += Finger::textOf("txtCarried_CellPackItem", item) == "携带中";
  EXPECT_EQ(marked, 2);
}

TEST(GrowthWindows, OddRepliesLeaveNothingToPressWrongly) {
  Grower player(40, 0);
  player.server.setReply(SMITHY_GetInlayListOk, table({{"vnEmbedGemCount", list({21, 0, 0, 0, 0, 0, 0})}}));
  player.tapMenu("Gem");
  WndGem::instance()->choose(10);
  player.closeWindows();

  player.server.setReply(SMITHY_GetUpgradeInfoOk, table({{"nLevel", std::numeric_limits<int>::min()}}));
  player.tapMenu("EquipUpLevel");
  player.closeWindows();

  const auto& errors = expectErrors();
  WndDecomEquipment::openWnd();
  player.run(1);
  ASSERT_TRUE(player.shows("btnMain"));
  player.server.setReply(SMITHY_GetDecomposeListOk, table({{"vnDecomposeItemNum", list()}}));
  WndDecomEquipment::refresh();
  player.run(1);
  EXPECT_FALSE(player.shows("btnMain"));
  EXPECT_FALSE(errors.empty());
}
}  // namespace
