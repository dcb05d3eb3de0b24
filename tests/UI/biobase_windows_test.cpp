#include <gtest/gtest.h>

#include "Battle/Guns/Weapon.h"
#include "Battle/Player/Role.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Text/LangMgr.h"
#include "UI/Biobase/WndBiobase.h"
#include "UI/Biobase/WndBiobaseRaids.h"
#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/Deeds.h"
#include "server/Privileges.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

void openSweep() {
  playerRecord("PlayerInfo").setIn("PlayerBioBase", "SkipPointsNum", 3);
  playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", "RaidsVolume", 5);
  WndBiobaseRaids::onOpenWnd(*Record::create("BioMonster", table({{"m_nIndex", 2}, {"m_nPointsId", 70002}})));
}

ON_LOAD(addWindows({{"WndBiobase", WndBiobase::openWnd,
                     [] {
                       answerAsServer(POINTS_GetBiochemistryList);
                       runFor(1);
                     }},
                    {"WndBiobaseRaids", openSweep}});)

/// Stands before the map, with so many stages passed and the rewards of all but the last claimed.
struct Explorer : Finger {
  explicit Explorer(int passed = 0, int best = 0) : Finger(30) {
    auto claimed = table();
    for (int place = 0; place < passed - 1; ++place) claimed->set(std::to_string(place), true);
    const auto run = table({{"passed", passed}, {"claimed", claimed}, {"fired", table()}});
    role().set("bio", table({{"run", run}, {"best", std::max(passed, best)}}));
    role().set("bioClips", 3);
    openMap();
  }
  void openMap() {
    closeWindows();
    tapMenu("Biobase");
    run(1.5);
  }
  static CellBiobaseBtn& node(int index) {
    return *boundTo<CellBiobaseBtn>(WndBiobase::instance()->child("conNodes").getChildByTag(index));
  }
  static bool isMarked(int index) { return node(index).child("conCan").getVisible(); }
  void tapNode(int index) {
    Driver::tap(node(index).child("btnNode").convertToWorldSpace({50, 50}));
    run(1);
  }
  void fightFirstStage(End how) {
    tapNode(0);
    tap("btnBegin_WndBiobaseGun");
    ASSERT_TRUE(awaitBattle());
    end(how);
    ASSERT_NE(awaitResult(), "");
    run(1);
  }
  void returnToMap() {
    ASSERT_TRUE(backToTown());
    run(3);
  }
  int number(const char* field) { return role()[field].integerOr(0); }
};

TEST(BioBaseMap, ItsFirstStageStaysInReachWhenTheWindowIsResized) {
  Explorer player;
  for (const Size screen : {Size{2340, 1080}, Size{960, 640}}) {
    Director::setFrameSize(screen);
    player.run(1);
    EXPECT_GT(player.node(0).child("btnNode").convertToWorldSpace({}).x, 0) << screen.w;
  }
}

TEST(BioBaseMap, AStageIsWonAndItsChestClaimedOnce) {
  Explorer player;
  EXPECT_TRUE(player.isMarked(0));
  player.picture("WndBiobase");
  player.fightFirstStage(End::Won);
  EXPECT_EQ(player.textOf("txtNote_WndBattleResultCharType"), "获得宝箱，请在基地地图上领取");
  player.picture("BioResult");
  player.returnToMap();
  EXPECT_TRUE(player.isMarked(1));
  player.tapNode(1);
  EXPECT_TRUE(player.shows("WndGetReward"));
  EXPECT_TRUE(player.isMarked(2));
  EXPECT_EQ(player.number("nSoulStone"), 40);
  EXPECT_THROW(answeringOf(POINTS_ReceiveBiochemistryReward)
                   .handler(*player.server.visitorOf(player.role()), *table({{"nPointsNum", 0}})),
               Refusal);

  player.logInAgain();
  player.passDays(1);
  player.openMap();
  EXPECT_TRUE(player.isMarked(2));
}

TEST(BioBaseMap, ALockedNodeNamesWhatBlocksItOrShowsWhatItHolds) {
  Explorer player(1);
  for (int stageOrFragment : {2, 3, 4}) {
    player.tapNode(stageOrFragment);
    EXPECT_NE(player.agree().find("请先开启前面的宝箱"), std::string::npos);
  }
  player.tapNode(5);
  EXPECT_EQ(player.server.received(POINTS_PreviewBiochemistryReward).at(0)->get("nPointsNum"), 2);
  EXPECT_EQ(player.textOf("txtName_CellGoods"), "弹夹");
  EXPECT_EQ(player.number("bioClips"), 3);
}

TEST(BioBaseMap, ADefeatInjuresUntilDiamondsCure) {
  Explorer player;
  player.fightFirstStage(End::Dead);
  player.returnToMap();
  EXPECT_NE(player.agree().find("挑战失败"), std::string::npos);
  EXPECT_EQ(Deeds::total(player.role(), "won bio"), 0);
  const int diamonds = player.number("nPlayerTickets");
  player.tapNode(0);
  EXPECT_TRUE(player.textOf("txtTime_WndBiobase").ends_with("恢复中"));
  player.picture("WndBiobaseGun");
  player.tap("btnBegin_WndBiobaseGun");
  player.agree();
  EXPECT_FALSE(player.shows("txtTime_WndBiobase"));
  player.agree();
  EXPECT_TRUE(player.awaitBattle());
  EXPECT_EQ(player.number("nPlayerTickets"), diamonds - 10);
}

TEST(BioBaseMap, AStageWhoseTimePassesWithoutAResultInjuresForAWhileToo) {
  for (const auto& [seconds, isInjured] : {std::pair(0, false), {180, true}, {180 + 80, false}}) {
    SCOPED_TRACE(seconds);
    Explorer player;
    player.tapNode(0);
    player.tap("btnBegin_WndBiobaseGun");
    ASSERT_TRUE(player.awaitBattle());
    player.passDays(seconds / (24.0 * 60 * 60));
    player.end(End::TimeOut);
    ASSERT_NE(player.awaitResult(), "");
    player.returnToMap();
    EXPECT_EQ(player.shows("WndShowTip"), isInjured);
    if (isInjured) player.agree();
    player.tapNode(0);
    EXPECT_EQ(player.shows("txtTime_WndBiobase"), isInjured);
  }
}

TEST(BioBaseMap, AnInjuryEndsByItselfAndAResistedGunIsWarnedOf) {
  Explorer player;
  player.server.setReply(POINTS_GetBiochemistryListOk, table({{"vnPointsResistance", list({0})}}));
  player.server.setReply(POINTS_GetChangeGunListOk, table({{"nHurtTime", 3}}));
  player.openMap();
  player.tapNode(0);
  player.run(3);
  player.tap("btnBegin_WndBiobaseGun");
  EXPECT_NE(player.decline().find("抗性"), std::string::npos);
  EXPECT_TRUE(player.server.received(POINTS_BeginBiochemistryPoints).empty());
}

TEST(BioBaseMap, TheLastFragmentMakesTheGunAndTheNextIsCollected) {
  for (const int owned : {3, 9}) {
    Explorer player(5);
    Roles::addItem(player.role(), 4102, owned);
    const int guns = Bag::countOf(player.role(), 9009);
    player.openMap();
    player.picture("WndBiobaseLater");
    player.tapNode(9);
    const bool isComplete = owned == 9;
    EXPECT_EQ(player.shows("WndGetRareItem"), isComplete);
    EXPECT_EQ(player.textOf("txtGunDebrisValue_WndBioBase"), isComplete ? "0/20" : "4/10");
    EXPECT_EQ(Bag::countOf(player.role(), 9009), guns + isComplete);
  }
}

TEST(BioBaseMap, AResetLetsPassedStagesBeSweptAndAnotherIsBought) {
  Explorer player(1);
  const int tickets = player.number("nRaidsVolume");
  const auto reset = [&player] {
    player.tap("btnReset_WndBiobase");
    player.agree();
  };
  reset();
  player.tapNode(0);
  player.picture("WndBiobaseRaids");
  player.tap("btnRaids_WndBiobaseRaids");
  EXPECT_TRUE(player.isMarked(1));
  EXPECT_EQ(player.number("nRaidsVolume"), tickets - 1);
  player.tapNode(1);
  player.openMap();
  player.tapNode(2);
  EXPECT_TRUE(player.shows("WndBiobaseGun"));  // it was never passed

  player.openMap();
  player.tap("btnReset_WndBiobase");
  player.decline();
  player.tap("btnAdd_WndBiobase");
  player.agree();
  reset();
  EXPECT_EQ(player.server.received(POINTS_ResetBiochemistryPoints).size(), 2u);
  EXPECT_TRUE(player.isMarked(0));
}

TEST(BioBaseMap, AVipHasAResetMoreAndRicherChests) {
  using namespace VipProcess;
  Explorer player(1);
  player.role().set("nPlayerVipLevel", std::max(Privileges::lowestTier(VIPPRIVILAGE_SHENGHUACOUNT).vipLevel,
                                                Privileges::lowestTier(VIPPRIVILAGE_SHENGHUA).vipLevel));
  player.logInAgain();
  player.openMap();
  EXPECT_TRUE(player.textOf("txtResetCount_WndBisbase").ends_with(">2</T>"));
  player.picture("WndBiobaseVip");
  player.tapNode(1);
  EXPECT_EQ(player.number("nSoulStone"), 2 * 40);
}

TEST(BioBaseMap, WhatTheServerRefusesChangesNothing) {
  Explorer player(1, 2);
  player.role().set("nPlayerTickets", 0);
  player.role().set("nRaidsVolume", 0);
  const auto stage = [](int place) { return table({{"nPointsNum", place}, {"nPointsId", 70001 + place}}); };
  const std::pair<MessageId, Ref<Table>> requests[] = {
      {POINTS_RaidsBiochemistryPoints, stage(1)},  // without a ticket
      {POINTS_RaidsBiochemistryPoints, stage(0)},   {POINTS_BeginBiochemistryPoints, stage(2)},
      {POINTS_ReceiveBiochemistryReward, stage(1)}, {POINTS_ReceiveBiochemistryReward, stage(-1)},
      {POINTS_BuyBiochemistryClip, table()},        {POINTS_ResetHurtCoolTime, table()}};
  const std::string before = toJson(&player.role());
  for (const auto& [request, fields] : requests) {
    SCOPED_TRACE(request.sub);
    EXPECT_THROW(answeringOf(request).handler(*player.server.visitorOf(player.role()), *fields), Refusal);
    EXPECT_EQ(toJson(&player.role()), before);
  }
}

/// Stands before the first stage's guns, from each of which some bullets have been fired.
struct Gunner : Explorer {
  explicit Gunner(int clips) {
    for (int gun = 9001; gun <= 9008; ++gun) Roles::addItem(role(), gun, 1);
    for (auto place : {"worn", "bag"})
      for (const Value& item : role()[place].table().items())
        role()["bio"]["run"]["fired"].table().set(item["playerItemId"].toText(), 5);
    role().set("bioClips", clips);
    tapNode(0);
  }
  static bool showsClips(int count) {
    return textOf("freeTextBtnNor_WndBiobaseGun") == LangMgr::format("TEXT_BIOBASE_FILLING", count);
  }
};

TEST(BioBaseGuns, ClipsAreBoughtAndFillTheChosenGunInItsCell) {
  Gunner player(0);
  player.tap("CellBiobaseGun", 1);
  player.tap("btnFill_WndBiobaseGun");
  EXPECT_EQ(player.agree(), LangMgr::format("TEXT_BIOBASE_COSTFARE", 20, 3));
  player.decline();  // the success
  EXPECT_TRUE(player.showsClips(3));

  const std::string first = player.textOf("CellBiobaseGun", 0), second = player.textOf("CellBiobaseGun", 1);
  player.tap("btnFill_WndBiobaseGun");
  player.picture("WndBiobaseGunFilled");
  EXPECT_EQ(player.textOf("CellBiobaseGun", 0), first);
  EXPECT_NE(player.textOf("CellBiobaseGun", 1), second);
  EXPECT_TRUE(player.showsClips(2));
  player.tap("btnFill_WndBiobaseGun");
  EXPECT_EQ(player.agree(), LangMgr::get("TEXT_STATE_FULLGUN"));
  EXPECT_EQ(player.number("bioClips"), 2);
}

TEST(BioBaseGuns, TwoOfOneKindAreEachChargedOnceForWhatTheyHaveFired) {
  constexpr int shotgun = 9002;
  Explorer player;
  std::vector<std::string> guns;
  for (int i = 0; i < 2; ++i) {
    Roles::addItem(player.role(), shotgun, 1);
    guns.push_back(player.role()["lastItem"].toText());
  }
  auto shootUpTo = [&](double left) {
    Weapon& gun = *Role::current()->gunInHand();
    gun.updateBulletNum(left - gun.m_nCurBulletNum);
    player.run(1.5);
  };
  player.tapNode(0);
  player.tap("CellBiobaseGun", 1);
  player.tap("btnBegin_WndBiobaseGun");
  ASSERT_TRUE(player.awaitBattle());
  world().role->m_bIsInvincible = true;
  shootUpTo(0);
  player.tap("btnFill_WndBiobaseGun");
  player.tap("CellBiobaseGun", 2);
  player.tap("btnBegin_WndBiobaseGun");
  const double load = Role::current()->gunInHand()->m_nCurBulletNum;
  shootUpTo(50);
  world().role->m_bIsInvincible = false;
  player.end(End::Dead);
  ASSERT_NE(player.awaitResult(), "");
  const Value& fired = player.role()["bio"]["run"]["fired"];
  EXPECT_EQ(fired[guns[0]].integerOr(0), 0);
  EXPECT_GE(fired[guns[1]].integerOr(0), load - 50);
}

TEST(BioBaseGuns, ARefusedFillFetchesTheListOnce) {
  Gunner player(1);
  player.role().set("bioClips", 0);
  player.tap("btnFill_WndBiobaseGun");
  EXPECT_EQ(player.agree(), "弹夹不足");
  EXPECT_TRUE(player.showsClips(0));
  EXPECT_EQ(player.server.received(POINTS_GetChangeGunList).size(), 2u);
}
}  // namespace
