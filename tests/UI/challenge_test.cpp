#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/World.h"
#include "Global/State/ThePlayer.h"
#include "UI/Challenge/CellLimitsMode.h"
#include "UI/Challenge/Challenges.h"
#include "UI/Challenge/WndOpenLimitsMode.h"
#include "UI/Challenge/WndTDChallengePanel.h"
#include "UI/Challenge/WndTDSelectedPop.h"
#include "platform/io/json.h"
#include "server/Battles.h"
#include "tests/support/finger.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

ON_LOAD(addWindows({{"WndTDChallengePanel", WndTDChallengePanel::openTDChallengePanel},
                    {"WndTDSelectedPop", [] { WndTDSelectedPop::onOpenWnd(); }},
                    {"WndOpenLimitsMode", WndOpenLimitsMode::onOpenWnd}});)

constexpr const char *endlessTries = "labelSurplusCount_conLeft_WndTDChallengePanel",
                     *dodgeTries = "labelSurplusCount_conMiddle_WndTDChallengePanel",
                     *endlessButton = "btnEndlessMode_WndTDChallengePanel",
                     *dodgeButton = "btnAvoidMode_WndTDChallengePanel";

bool has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

/// A player with 30 sweep tickets, who has tapped a button of the menu.
struct Challenger : Finger {
  Challenger(std::string_view menuKey, int level, int vipLevel = 0)
      : Finger([=](Table& role) {
          role.set("nPlayerLevel", level);
          role.set("nPlayerVipLevel", vipLevel);
          role.set("nRaidsVolume", 30);
        }) {
    tapMenu(menuKey);
  }
  /// Ends the battle that is about to begin, and goes back to the window that it was begun in.
  void playAndReturn(End how, bool (*isBack)()) {
    ASSERT_TRUE(awaitBattle());
    PopUp::unattended = true;
    end(how);
    if (awaitResult() != Outcomes::town) {
      ASSERT_TRUE(backToTown());
    }
    ASSERT_TRUE(runUntil(isBack, 20)) << state();
    PopUp::unattended = false;
    run(1.5);
  }
};

// ---- the hub

TEST(ChallengeHub, AFingerGoesIntoEachWaveModeAndComesBackWithATryLess) {
  Challenger player("TDChallenge", 26);
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewTD"), true);
  player.picture("WndTDChallengePanel");
  player.tap(endlessButton);
  player.picture("WndTDSelectedPop");
  player.tap("checkDifficultMode_WndTDSelectedPop");  // locked
  player.tap("btnStart");
  player.playAndReturn(End::TimeOut, WndTDChallengePanel::isExist);
  EXPECT_EQ(player.server.received(TDDEKARON_BeginEndlessDekaron).at(0)->get("nDifficulty"), 2);
  EXPECT_EQ(player.textOf(endlessTries), "剩余次数：4");

  player.tap(dodgeButton);
  player.tap("checkSimpleMode_WndTDSelectedPop");
  player.tap("btnStart");
  player.playAndReturn(End::Dead, WndTDChallengePanel::isExist);
  EXPECT_EQ(player.server.received(TDDEKARON_BeginDodgeDekaron).at(0)->get("nDifficulty"), 1);
  EXPECT_EQ(player.textOf(dodgeTries), "剩余次数：4");
}

TEST(ChallengeHub, WithoutTriesItOffersVipLevelsAndBoughtTriesLast) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 15);
    for (const char* mode : {"endless", "dodge"}) Battles::addTries(role, mode, -5);
  });
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewTD").truthy());
  player.tapMenu("TDChallenge");
  player.picture("WndTDChallengePanelUsedUp");
  player.tap("btnLimitsMode");
  EXPECT_TRUE(has(player.agree(), "极限模式将在22级开启"));
  player.tap(dodgeButton);
  EXPECT_TRUE(has(player.decline(), "VIP3"));
  EXPECT_FALSE(player.shows("conAviodMode"));

  player.tap("btnBuyElude");
  player.agree();
  EXPECT_EQ(player.textOf(dodgeTries), "剩余次数：1");
  EXPECT_TRUE(player.shows("conAviodMode"));
  player.logInAgain();
  EXPECT_EQ(GlobalData.m_tIsNew->get("bNewTD"), true);
  player.tapMenu("TDChallenge");
  EXPECT_EQ(player.textOf(dodgeTries), "剩余次数：1");
  EXPECT_EQ(player.textOf(endlessTries), "剩余次数：0");
}

TEST(ChallengeHub, AVipHasATryMoreAndSweepsWhileHisTicketsLast) {
  Challenger player("TDChallenge", 20, 3);
  const int gold = ThePlayer::gold();
  for (const char* button : {endlessButton, dodgeButton, dodgeButton}) {
    player.tap(button);
    player.tap("btnQuickStart");
    EXPECT_TRUE(has(player.agree(), "10张"));
    player.picture("ChallengeSwept");
    const std::string swept = player.agree();
    EXPECT_TRUE(has(swept, "金币") && has(swept, "经验")) << swept;
    player.tap("conCloseBtn");
  }
  EXPECT_EQ(player.textOf(endlessTries), "剩余次数：5");
  EXPECT_EQ(player.textOf(dodgeTries), "剩余次数：4");
  EXPECT_EQ(ThePlayer::gold() - gold, 15 * (100 + 240 + 240));
  player.tap(dodgeButton);
  player.tap("btnQuickStart");
  player.agree();
  EXPECT_TRUE(has(player.decline(), "扫荡券不足"));
}

TEST(ChallengeHub, TheServerRefusesWhatNeedsAVipLevelAndTakesNothing) {
  Challenger player("TDChallenge", 26);
  for (auto [request, field] : {std::pair{TDDEKARON_RaidsEndlessDekaron, "nDifficulty"},
                                {TDDEKARON_RaidsDodgeDekaron, "nDifficulty"},
                                {TDDEKARON_QuickFinishUltimate, "nNumber"}}) {
    ProtocolProcessorCommon::send_ProtocolProcessor(request, table({{field, 1}}));
    player.run(1);
    EXPECT_TRUE(has(player.agree(), "VIP等级不足"));
  }
  EXPECT_EQ(player.role()["nRaidsVolume"], 30);
  EXPECT_EQ(player.role()["nPlayerGold"], 10000);
}

TEST(ChallengeHub, BelowAllDifficultiesThePickerStartsNothingAndItOpensAgainForTheSameMode) {
  Finger player(5);
  WndTDSelectedPop::onOpenWnd(WaveModeInfo::Dodge);
  player.tap("btnStart");
  EXPECT_TRUE(has(player.decline(), "难度"));
  EXPECT_TRUE(player.server.received(TDDEKARON_GetDodgeDekaronConfig).empty());
  player.closeWindows();
  WndTDSelectedPop::dealOutSide(OutSide::showForce);
  EXPECT_EQ(player.textOf("txtTitle_WndTDSelectedPop"), "躲避模式");
}

// ---- the limits mode

TEST(LimitsList, AFingerWinsAChallengeAndComesBackToItDoneWithCourageEarned) {
  Challenger player("TDUltimate", 30);
  player.server.setReply(TDDEKARON_BeginUltimateOk, table({{"nFinishNum", 999}}));
  player.tap("btnGotoTD_CellLimitsMode");
  player.agree();
  player.playAndReturn(End::Won, WndOpenLimitsMode::isExist);
  EXPECT_TRUE(player.shows("imgHasGetReward_CellLimitsMode"));
  EXPECT_EQ(player.textOf("ttfRestCount_WndOpenLimitsMode"), "9");
  EXPECT_EQ(player.role()["nCourage"], 20);
}

TEST(LimitsList, BackShowsTheHubAgainAndCloseTakesItAlong) {
  Challenger player("TDChallenge", 22);
  player.tap("btnLimitsMode");
  EXPECT_FALSE(player.shows(endlessButton));
  player.picture("WndOpenLimitsMode");
  player.tap("Templet_CommonBtn_Back");
  EXPECT_TRUE(player.shows(endlessButton));
  EXPECT_EQ(player.server.received(TDDEKARON_GetTdDekaronInfo).size(), 1u);
  player.tap("btnLimitsMode");
  player.tap("conCloseBtn");
  EXPECT_TRUE(WndTDChallengePanel::isClosed() && WndOpenLimitsMode::isClosed());
}

TEST(LimitsList, AVipFinishesAllAtOnceWithHisBonusAndGetsANewList) {
  Challenger player("TDUltimate", 30, 4);
  for (int i = 0; i < 4; ++i) {
    player.tap("btnQuickTD_CellLimitsMode");
    player.agree();
    if (i == 2) player.picture("LimitsFinished");
    EXPECT_TRUE(has(player.agree(), "恭喜"));
    if (i == 1) player.picture("WndOpenLimitsModeHalfDone");
  }
  EXPECT_FALSE(player.shows("imgHasGetReward_CellLimitsMode"));
  EXPECT_EQ(player.role()["nCourage"], (20 + 30 + 45 + 60) * 120 / 100);
  EXPECT_EQ(player.role()["nRaidsVolume"], 30 - 4 * 5);
  EXPECT_EQ(player.textOf("ttfRestCount_WndOpenLimitsMode"), "6");
}

TEST(LimitsList, ANewListCostsATokenAndWithoutOneDiamonds) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 22);
    role.set("courageTokens", 1);
  });
  player.tapMenu("TDUltimate");
  player.tap("btnFresh_WndOpenLimitsMode");
  EXPECT_TRUE(has(player.agree(), "地狱"));
  EXPECT_TRUE(has(player.textOf("freeNor_WndOpenLimitsMode"), "勇气令：0"));
  EXPECT_EQ(ThePlayer::diamonds(), 1000);

  player.tap("btnFresh_WndOpenLimitsMode");
  if (has(player.textOf("listText_WndShowTip"), "地狱")) player.agree();
  EXPECT_TRUE(has(player.agree(), "20钻石"));
  EXPECT_EQ(ThePlayer::diamonds(), 980);
  const std::string drawn = toJson(player.role()["limits"]);
  player.logInAgain();
  player.tapMenu("TDUltimate");
  EXPECT_EQ(toJson(player.role()["limits"]), drawn);
}

TEST(LimitsList, ItAsksOnceWhenItsTimeIsUpAlsoIfTheServerNamesNoNewTime) {
  Challenger player("TDUltimate", 22);
  const Value until = player.role()["limits"]["until"];
  player.server.setReply(TDDEKARON_GetUltimateInfoOk, table({{"nRefreshTime", 0}}));
  player.passDays(0.13);
  player.run(5);
  EXPECT_EQ(player.server.received(TDDEKARON_GetUltimateInfo).size(), 3u) << "the last for the new day";
  EXPECT_NE(player.role()["limits"]["until"], until);
}

TEST(LimitsList, AgainAfterADefeatStartsTheSameChallengeWithoutAQuestion) {
  Challenger player("TDUltimate", 30);
  player.tap("btnGotoTD_CellLimitsMode", 1);
  player.agree();
  ASSERT_TRUE(player.awaitBattle());
  player.end(End::TimeOut);
  ASSERT_EQ(player.awaitResult(), Outcomes::failed);
  player.run(3);
  player.tap("btnAgain_WndBattleFailed");
  ASSERT_TRUE(player.awaitBattle());
  const auto starts = player.server.received(TDDEKARON_BeginUltimate);
  ASSERT_EQ(starts.size(), 2u);
  EXPECT_EQ(starts[1]->get("nNumber"), 1);
  EXPECT_EQ(starts[1]->get("nPointsId"), starts[0]->get("nPointsId"));
}

TEST(LimitsList, WhoBeatsAllButMissesTheObjectiveIsToldWhatHeMissed) {
  Challenger player("TDUltimate", 30);
  player.server.setReply(
      TDDEKARON_BeginUltimateOk,
      table({{"sFinishConditions", "behit"}, {"sFinishRemark", "受击次数上限："}, {"nFinishNum", 8}}));
  player.tap("btnGotoTD_CellLimitsMode");
  player.agree();
  ASSERT_TRUE(player.awaitBattle());
  world().statistics.m_nBeHitNum = 9;
  player.end(End::Won);
  ASSERT_EQ(player.awaitResult(), Outcomes::failed);
  player.run(3);
  player.picture("missed_objective");
  EXPECT_EQ(player.textOf("ttfTipOther_WndBattleFailed"), "受击次数上限：8（目前9）  未完成");
}

TEST(LimitsList, ARewardCellShowsItsCount) {
  Finger player;
  auto [element, cell] = CellTDReward::createElement();
  cell->setDataInfoCell(nullptr, Record::create("ItemBase", table({{"m_nItemCount", 7}})));
  GlobalFunc::getWndParentNode().addChild(element);
  EXPECT_EQ(player.textOf("atlasFontReward_CellTDReward"), "+7");
}
}  // namespace
