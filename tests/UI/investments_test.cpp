// The month cards, the fund and the wishing well, played with the server.
#include <gtest/gtest.h>

#include "Global/State/ThePlayer.h"
#include "UI/Award/WndMonthCard.h"
#include "UI/Award/WndWishingWell.h"
#include "server/PracticeSDK.h"
#include "server/handlers/MonthCards.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/scene.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// The answer for the month cards is followed by half a second of running, which lets the window
// take it up. The well's answer needs none.
ON_LOAD(addWindows({
    {"WndMonthCard", [] { WndMonthCard::onOpenWnd(); },
     [] {
       answerAsServer(ACTIVITIES_GetMonthCardInfo);
       runFor(0.5);
     }},
    {"WndWishingWell", [] { WndWishingWell::onOpenWnd(); },
     [] { answerAsServer(ACTIVITIES_GetWishPoolInfo); }},
});)

bool isNew(std::string_view dot) { return GlobalData.m_tIsNew->get(dot).truthy(); }

TEST(MonthCard, IsBoughtWithMoneyAndNotAgainWhileItRuns) {
  Finger player(10);
  PracticeSDK::install();
  constexpr int dearerCard = 7;  // among the products
  player.tapMenu("MonthCard");
  // The second card, as the finger counts from 0. The first one is tried further down.
  player.tap("butBlueBuy_CellMonthCard", 1);
  player.tap("btnBuy_CellProduct", dearerCard);
  player.agree();
  player.run(1);
  EXPECT_TRUE(isNew("bNewMonth"));
  EXPECT_EQ(player.textOf("txtSurplusTime_CellMonthCard"), "剩余30天") << "the window below has asked anew";
  player.logInAgain();
  // Read after a new login, so it is the sum kept by the server.
  EXPECT_EQ(ThePlayer::diamonds(), 1500);
  player.tapMenu("MonthCard");
  player.tap("butBlueBuy_CellMonthCard");
  player.tap("btnBuy_CellProduct", dearerCard);
  // Still the one order from the first purchase: the second tap on the same product was stopped
  // before any request for an order went out.
  EXPECT_EQ(player.server.received(PURCHASE_GetOrderNum).size(), 1u);
}

TEST(MonthCard, PaysOnceADayUntilItRunsOut) {
  // The card is put into the role before the login, so the red dot must already show without any
  // window being opened.
  Finger player([](Table& role) { MonthCards::extend(role, 2); });
  const int diamonds = ThePlayer::diamonds();
  EXPECT_TRUE(isNew("bNewMonth"));
  player.tapMenu("MonthCard");
  player.picture("month_cards");
  EXPECT_EQ(player.textOf("txtSurplusTime_CellMonthCard"), "剩余30天");
  EXPECT_FALSE(player.shows("butBlueRenewal_CellMonthCard"));
  player.tap("butBlueGet_CellMonthCard");
  EXPECT_TRUE(player.shows("imgBlue_CellMonthCard"));
  player.tap("conCloseBtn");
  EXPECT_FALSE(isNew("bNewMonth"));
  player.logInAgain();
  // One claim pays 200. After it the dot stays off for the day, even over a login.
  EXPECT_EQ(ThePlayer::diamonds(), diamonds + 200);
  EXPECT_FALSE(isNew("bNewMonth"));

  // 29 of the 30 days are gone, so this is the last one. The claim pays 200 again and brings the
  // sum to 400: days on which he did not come are not made up for. The renewal is offered now, as
  // it was not with 30 days left.
  player.passDays(29);
  player.tapMenu("MonthCard");
  player.tap("butBlueGet_CellMonthCard");
  player.picture("month_cards_claimed");
  EXPECT_EQ(ThePlayer::diamonds(), diamonds + 400);
  EXPECT_TRUE(player.shows("butBlueRenewal_CellMonthCard"));
  player.passDays(1);
  // The window has stayed open over the end of the card, and has to drop both the claim and the
  // remaining time when it is refreshed.
  WndMonthCard::reFreshUI();
  player.run(1);
  EXPECT_FALSE(player.shows("butBlueGet_CellMonthCard") || player.shows("txtSurplusTime_CellMonthCard"));
}

TEST(Fund, IsBoughtOnceAndPaysForEachLevelReached) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 10);
    role.set("nPlayerVipLevel", 2);
  });
  player.tapMenu("OpenFund");
  player.picture("fund");
  player.tap("btnShop_WndOpenFund");
  player.agree();
  // The price takes all he has, so what he owns later comes from the rewards alone.
  EXPECT_EQ(ThePlayer::diamonds(), 0);
  player.tap("btnGet_CellTabConOpenFund");
  player.logInAgain();
  EXPECT_EQ(ThePlayer::diamonds(), 300);
  EXPECT_TRUE(isNew("bNewOpenFund"));

  // Sent past the window, which offers no button for them. None may pay: the sum goes from 300 to
  // 700 by the one tap that follows.
  for (int refused : {0, 1, 3, 99})
    ProtocolProcessorCommon::send_ProtocolProcessor(ACTIVITIES_ReceiveOpenFund,
                                                    table({{"nFlagNum", refused}}));
  player.run(1);
  player.closeWindows();
  player.tapMenu("OpenFund");
  player.tap("btnGet_CellTabConOpenFund");
  player.closeWindows();
  EXPECT_EQ(ThePlayer::diamonds(), 700);
  // With both rewards of his level claimed, nothing is left to point at.
  EXPECT_FALSE(isNew("bNewOpenFund"));
}

TEST(Fund, ItsRedDotComesWithTheLevelOfAPack) {
  Finger player([](Table& role) { role.set("hasFund", true); });
  EXPECT_FALSE(isNew("bNewOpenFund"));
  // Changes the level on the server alone. The client hears of it with the answer to its next
  // request, which is made here.
  player.role().set("nPlayerLevel", 10);
  player.ask();
  player.run(0.5);
  EXPECT_TRUE(isNew("bNewOpenFund"));
}

TEST(WishingWell, ReturnsMoreThanItTakesWhileThePlayerCanPay) {
  Finger player([](Table& role) { role.set("nPlayerTickets", 88); });
  player.tapMenu("WishingWell");
  player.picture("well");
  player.tap("btnWishing_WndWishingWell");
  player.picture("well_wish");
  Driver::tap(Point{30, 320});  // has no effect yet, and takes none from the one that closes the window
  player.run(1);
  const int won = ThePlayer::diamonds();
  // The wish took all 88 and gave back between 100 and 188, so he has gained at least 12.
  EXPECT_TRUE(won >= 100 && won <= 188) << won;
  EXPECT_EQ(player.textOf("txtInputDiamond_WndWishingWell"), "388钻石");
  // The next wish costs 388, more than the 188 he can have at best. He gets a box that names the
  // price, and declining it leaves his diamonds as they are.
  player.tap("btnWishing_WndWishingWell");
  EXPECT_NE(player.decline().find("388"), std::string::npos);
  EXPECT_TRUE(isNew("bNewWishingWell"));
  // The same point as before now closes the window, and the dot goes with it although wishes are
  // left.
  Driver::tap(Point{30, 320});
  EXPECT_FALSE(WndWishingWell::isExist() || isNew("bNewWishingWell"));
  player.logInAgain();
  EXPECT_EQ(ThePlayer::diamonds(), won);
}

TEST(WishingWell, LeavesTheMenuWithItsLastWish) {
  Finger player([](Table& role) {
    role.set("nPlayerTickets", 5000);
    // Three wishes are behind him, and the next is his last.
    role.set("wishes", 3);
  });
  player.tapMenu("WishingWell");
  // Followed by a run of just half a second, so that the tap beside the window falls while the
  // wish is still playing.
  Driver::tap("btnWishing_WndWishingWell");
  player.run(0.5);
  Driver::tap(Point{30, 320});
  EXPECT_TRUE(WndWishingWell::isExist()) << "he sees the wish out, and reaches nothing behind it";
  player.run(1.5);
  EXPECT_FALSE(GlobalData.isOpen("WishingWell") || isNew("bNewWishingWell"));
  // Asked once, on opening. The last wish must not make the window ask again.
  EXPECT_EQ(player.server.received(ACTIVITIES_GetWishPoolInfo).size(), 1u);
  const int diamonds = ThePlayer::diamonds();
  // The button is still there in the open window, but another tap must neither pay nor cost
  // anything.
  player.tap("btnWishing_WndWishingWell");
  player.logInAgain();
  EXPECT_EQ(ThePlayer::diamonds(), diamonds);
  EXPECT_FALSE(GlobalData.isOpen("WishingWell"));
}
}  // namespace
