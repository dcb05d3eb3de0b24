/*
 * Plays the badges from both ends: a player taps through the window, and a guest asks the server
 * directly. Tests prepare deeds and stars in the server's role record, either before the login or
 * behind the client's back; in the second case the next request brings the news. A badge is earned
 * by claiming its achievements one by one, and its bonus then counts in battle. Badge positions
 * count from 0, while the ids in the messages start at 1.
 */
#include "Battle/Player/Role.h"
#include "Global/State/ThePlayer.h"
#include "UI/Announce/WndOpenFunction.h"
#include "UI/BadgeInfo/WndBadgeInfo.h"
#include "UI/Item/WndGetRareItem.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Stages/WndSection.h"
#include "server/Deeds.h"
#include "tests/support/finger.h"
#include "tests/support/guest.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// The lambda is needed because onOpenWnd takes a position with a default, which a plain function
// pointer would lose.
ON_LOAD(addWindows({{"WndBadgeInfo", [] { WndBadgeInfo::onOpenWnd(); }}});)

constexpr const char *claimButton = "btnReward_CellTabConBadgeInfo", *badgeCell = "CellTabConBadgeInfoChoice",
                     *progress = "ttfProcess_CellTabConBadgeInfoChoice",
                     *achievement = "ttfDescribe_CellTabConBadgeInfo";

// The client's own flag for the dot in the menu, so it tells what the client has learnt and not
// what the server knows.
bool menuDot() { return GlobalData.m_tIsNew->get("bNewBadgesAll").truthy(); }

// Meets all four achievements of the first badge but claims none: ten stages with three stars
// each, the stage victories and five wins in the arena.
void finishFirstBadge(Table& role) {
  for (int stage = 1001; stage <= 1010; ++stage) role["stars"].table().set(std::to_string(stage), 3);
  Deeds::noteVictory(role, "stage", 50001, 20);
  Deeds::note(role, "won arena", 5);
}
// Stage 10 of chapter 2 opens the second badge; the third waits for 3-10 in the same way.
void openSecondBadge(Table& role) { role["stars"].table().set("2010", 1); }

struct Collector : Finger {
  // The level is set before prepare runs, so a test can still change it. Both happen on the
  // server's record before the player enters.
  explicit Collector(const std::function<void(Table&)>& prepare = [](Table&) {})
      : Finger([&](Table& role) {
          role.set("nPlayerLevel", 17);
          prepare(role);
        }) {}
  void openBadges() {
    tapMenu("Badge");
    run(1);
  }
  void claim() {
    tap(claimButton);
    // The claim's reward lies on top as a pop-up and must go before the next tap can reach the
    // list.
    PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    run(1);
  }
};

TEST(Badges, AFingerEarnsAndWearsOneAndItCountsInBattle) {
  Collector player(finishFirstBadge);
  // Both values are taken before the first claim, as the bonus and the pay are checked as
  // differences.
  const int attack = player.role()["nAttack"].integer(), gold = ThePlayer::gold();
  EXPECT_TRUE(menuDot());
  player.openBadges();
  player.claim();
  player.picture("WndBadgeInfoInProgress");
  EXPECT_EQ(player.textOf(progress), "1/4");
  EXPECT_FALSE(player.shows("btnWear_WndBadgeInfo"));
  // One of four is claimed above, so three are left. The last one completes the badge and brings
  // up WndGetRareItem.
  for (int left = 3; left > 0; --left) player.claim();
  EXPECT_EQ(ThePlayer::gold(), gold + 26000);
  ASSERT_TRUE(WndGetRareItem::isExist());
  player.picture("WndBadgeInfoEarned");
  WndGetRareItem::instance()->remove();
  EXPECT_TRUE(player.textOf("ttfTotalAttrbuteBuff_WndBadgeInfo").starts_with("攻击+20　"));
  EXPECT_FALSE(player.shows("imgRedPoint_CellTabConBadgeInfoChoice"));
  EXPECT_FALSE(menuDot()) << "he may go on to a battle from here";
  player.tap("btnWear_WndBadgeInfo");
  player.closeWindows();

  EXPECT_EQ(Role::current()->m_kit.badgeIcon, "badge/badge_coast.png");

  player.logInAgain();
  EXPECT_FALSE(menuDot());
  EXPECT_EQ(Role::current()->m_kit.badgeIcon, "badge/badge_coast.png");
  player.openBadges();
  player.tap("btnTakeOff_WndBadgeInfo");
  EXPECT_TRUE(player.shows("btnWear_WndBadgeInfo"));
  EXPECT_EQ(player.role()["sPlayerMedalIcon"], "");
  player.closeWindows();
  ASSERT_TRUE(player.enterStage(1001));
  // The badge was taken off just before, yet its 20 attack count: the bonus comes with owning it,
  // not with wearing it.
  EXPECT_EQ(playerRecord("PlayerAttributebase").get("Attack"), attack + 20);
}

TEST(Badges, LockedOnesTellWhatOpensThemAndOpenOnesAreFetchedOnce) {
  Collector player([](Table& role) {
    openSecondBadge(role);
    // Five arena wins meet the first achievement, while 7 of 20 stages leave the second open, so
    // both kinds of text show.
    Deeds::note(role, "won arena", 5);
    Deeds::note(role, "won stage", 7);
  });
  player.openBadges();
  player.picture("WndBadgeInfo");
  EXPECT_EQ(player.textOf(achievement, 0), "在竞技场获胜5次");
  EXPECT_EQ(player.textOf(achievement, 1), "通关关卡20次（7/20）");
  player.tap(badgeCell, 2);
  EXPECT_EQ(player.textOf("WndShowAutoTip"), "通关关卡3-10解锁勋章");
  // The second badge is visited twice but asked for once. With the first badge's list, loaded on
  // opening, that makes two requests.
  for (int position : {1, 0, 1}) player.tap(badgeCell, position);
  EXPECT_EQ(player.textOf(achievement), "通关关卡60次（7/60）");
  EXPECT_EQ(player.server.received(MEDAL_GetAchievementList).size(), 2u);
  player.tap("btnGoto_CellTabConBadgeInfo");
  EXPECT_TRUE(WndSection::isExist());
}

TEST(Badges, NewsArePushedOnceAndTheirPopUpLeadsToTheBadge) {
  Collector player;
  openSecondBadge(player.role());
  // The role was changed behind the client's back. A request gives the server the occasion to push
  // the news along.
  player.ask();
  ASSERT_TRUE(player.runUntil([] { return WndOpenFunction::isExist(); }, 5));
  player.run(1);
  player.tap("btnFirst_WndOpenFunction");
  ASSERT_TRUE(WndBadgeInfo::isExist());
  EXPECT_EQ(WndBadgeInfo::instance()->selection(), 1);
  player.closeWindows();
  EXPECT_FALSE(menuDot());

  Deeds::note(player.role(), "won mine", 5);
  // The same deed is announced with the first request and not with the second. The dot stays on
  // both times, as the achievement is still unclaimed.
  for (bool isNews : {true, false}) {
    player.ask();
    player.run(2);
    EXPECT_EQ(WndOpenFunction::isExist(), isNews);
    EXPECT_TRUE(menuDot());
    player.closeWindows();
  }
}

TEST(Badges, AnOpenWindowShowsWhatIsEarnedAboveIt) {
  Collector player;
  player.openBadges();
  EXPECT_FALSE(player.shows(claimButton));
  Deeds::note(player.role(), "won arena", 5);
  // The window stays open throughout, so it has to redraw itself when the news comes in.
  player.ask();
  player.run(2);
  EXPECT_TRUE(player.shows(claimButton));
}

TEST(Badges, NeitherARefusalNorALostConnectionHoldsUpAClaim) {
  Collector player(finishFirstBadge);
  player.openBadges();
  player.server.refuse(MEDAL_ReceiveAchievement, "不能领取");
  player.tap(claimButton);
  player.server.refuse(MEDAL_ReceiveAchievement, "");
  // The refusal is shown to the player, and once he has confirmed it the same button must work
  // again.
  EXPECT_EQ(player.agree(), "不能领取");
  player.claim();
  EXPECT_EQ(player.textOf(progress), "1/4");
  // The connection is lost before the next claim, which still has to get through and count as the
  // second of four.
  player.server.cut();
  player.run(1);
  player.claim();
  EXPECT_EQ(player.textOf(progress), "2/4");
}

TEST(Badges, AClaimIsShownAlsoWhenItsBadgeIsGoneFromTheList) {
  Collector player(finishFirstBadge);
  player.openBadges();
  // Sends the claim without waiting for its answer. The empty list is pushed in between, so the
  // answer finds its badge gone and must still show the reward.
  Driver::tap(claimButton);
  Director::frame(0.03);
  player.server.push(MEDAL_GetMedalListOk, table({{"vnMedalId", list()}}));
  player.server.pump();  // now the claim is answered
  player.run(1);
  EXPECT_TRUE(WndGetReward::isExist());
}

TEST(Badges, AnyListCanBeShown) {
  Collector player;
  // Opens the window on a made-up list and returns the position it selects. The first two badges
  // are active, the others locked; a count of 0 sends an empty list of ids.
  auto openWith = [&](int count, const Value& index) {
    auto badges = list();
    for (int id = 1; id <= count; ++id)
      badges->append(table({{"nMedalId", id}, {"bMedalIsActivation", id < 3}, {"nMedalStatus", 1}}));
    player.server.setReply(MEDAL_GetMedalListOk,
                           table({{"badges", badges}, {"vnMedalId", count ? nil : Value(list())}}));
    WndBadgeInfo::onOpenWnd(index);
    player.run(1);
    return WndBadgeInfo::instance()->selection();
  };
  openWith(0, 2);
  EXPECT_FALSE(player.shows("conBadge_WndBadgeInfo"));
  // Position 9 doesn't exist among four badges, so the first is selected.
  EXPECT_EQ(openWith(4, 9), 0);
  EXPECT_EQ(openWith(4, nil), 1);  // all are owned: the last open one

  // The badges fill two pages, so each arrow leads to an end and hides itself there.
  for (const char* arrow : {"btnNext_WndGene", "btnPre_WndGene", "btnNext_WndGene"}) {
    player.tap(arrow);
    EXPECT_FALSE(player.shows(arrow));
  }
}

TEST(Badges, TheServerPaysOnceAndOnlyForWhatIsEarned) {
  Fight play;
  Guest guest(play.server, "berta", 17);
  finishFirstBadge(guest.role());
  Deeds::note(guest.role(), "won mine", 5);
  EXPECT_EQ(guest.refusalOf(MEDAL_ReceiveAchievement, {{"nAchievementId", 101}}), "");
  // 101 has just been claimed, and the other two are unmet or belong to a badge that isn't open
  // yet. The server must refuse them without help from the client.
  for (int claimedUnmetOrLocked : {101, 301, 205})
    EXPECT_NE(guest.refusalOf(MEDAL_ReceiveAchievement, {{"nAchievementId", claimedUnmetOrLocked}}), "");
  for (int unowned : {1, 77}) EXPECT_NE(guest.refusalOf(MEDAL_AdornMedal, {{"nMedalId", unowned}}), "");
  // One of four claims doesn't make the badge owned, so it adds no attack yet.
  EXPECT_EQ(guest.ask(MEDAL_GetMedalList)["nAllAttack"], 0);
}
}  // namespace
