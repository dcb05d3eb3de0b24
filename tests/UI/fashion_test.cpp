#include <set>

#include "Battle/Player/Role.h"
#include "Global/View/ItemView.h"
#include "UI/AppearanceDress/WndFashionSuit.h"
#include "UI/Pay/WndPay.h"
#include "UI/Player/WndPlayerInformation.h"
#include "server/Bag.h"
#include "tests/support/finger.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

ON_LOAD(addWindows({{"WndFashionSuit", [] { WndFashionSuit::onOpenWnd(); }}});)

constexpr const char *suit = "CellTabConFashionSuit", *action = "btnAction_WndFashionSuit";
constexpr int nightwalker = 0, ofVips = 4;

std::string bodyInTown() { return Role::current()->m_kit.look.body; }
HXArmature& preview() {
  return dynamic_cast<HXArmature&>(*WndFashionSuit::instance()->child("conArmRole").getChildren().front());
}
Value statusOf(int row) {
  return playerRecord("PlayerAppearanceDress").get("AppearanceDressList")[row + 1]["m_nStatus"];
}

TEST(Fashion, AFingerActivatesWearsAndTakesOffOutfits) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 12);
    role.set("nPlayerVipLevel", 3);
  });
  const std::string plain = bodyInTown();
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewFashion").truthy());
  player.tapMenu("Fashion");
  player.tap(action);
  EXPECT_TRUE(player.textOf("ttfTotalCount_WndFashionSuit").starts_with("攻击+15  防御+0"));
  player.tap(action);
  EXPECT_TRUE(bodyInTown().ends_with("011"));

  player.tap(suit, ofVips);
  EXPECT_TRUE(preview().getArmatureName().ends_with("015_playerinfo"));
  player.run(3);
  player.picture("WndFashionSuit");
  player.tap(action);
  player.tap(action);
  EXPECT_EQ(statusOf(nightwalker), 3);
  EXPECT_EQ(statusOf(ofVips), 4);

  player.logInAgain();
  EXPECT_TRUE(bodyInTown().ends_with("015"));
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewFashion").truthy());
  player.tapMenu("Fashion");
  EXPECT_EQ(player.textOf("ttfSuitName_WndFashionSuit"), "黄金统帅");
  EXPECT_TRUE(player.textOf("ttfTotalCount_WndFashionSuit").starts_with("攻击+50"));
  player.tap(action);
  EXPECT_EQ(statusOf(ofVips), 3);
  EXPECT_EQ(bodyInTown(), plain);
  player.tap("conBackBtn");
  EXPECT_TRUE(WndFashionSuit::isClosed() && WndPlayerInformation::isExist());
}

/// The colour of a figure's wings; empty without any.
std::string wingsOf(const HXUIElement& figure) {
  const HXUIElement* feather = figure.getChildElement("imgWing_0");
  return feather ? GlobalFunc::getColorText(feather->getColor()) : "";
}

TEST(Fashion, AnOutfitIsWornAsItWasPreviewed) {
  constexpr int winged = 1;
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 30);  // which brings both outfits
    for (int helmet = 8001, piece = helmet; piece < helmet + 6; ++piece) {
      Roles::addItem(role, piece, 1);
      Bag::itemOfKind(role, piece).set("rank", 4);  // enough stars for white wings
      Bag::putOn(role, Value(Bag::itemOfKind(role, piece)["playerItemId"]));
    }
  });
  const std::string white = wingsOf(*Role::current()->m_element);
  EXPECT_NE(white, "");
  player.tapMenu("Fashion");
  for (int outfit : {winged, nightwalker}) {
    player.tap(suit, outfit);
    const std::string previewed = wingsOf(preview());
    EXPECT_EQ(previewed == white, outfit != winged);
    player.tap(action);  // activates it
    player.tap(action);
    EXPECT_EQ(wingsOf(*Role::current()->m_element), previewed);
  }
}

TEST(Fashion, TheRedDotShowsWhileAnOutfitCanBeActivated) {
  Finger player(12);
  const auto hasDot = [] { return GlobalData.m_tIsNew->get("bNewFashion").truthy(); };
  player.tapMenu("Fashion");
  EXPECT_TRUE(hasDot());
  player.tap(action);
  EXPECT_FALSE(hasDot());
  const auto activityDots = GlobalData.m_tIsNew->get("tNewActivities").table().count();
  player.role().set("nPlayerVipLevel", 3);
  player.ask();
  player.run(0.5);
  EXPECT_TRUE(hasDot());
  EXPECT_EQ(GlobalData.m_tIsNew->get("tNewActivities").table().count(), activityDots);
}

TEST(Fashion, AnOutfitThatIsNotOwnedLeadsToWhereItIsGot) {
  Finger player(3);
  GlobalData.m_tSysSetUp->set("m_bIsAudit", true);
  player.tapMenu("Fashion");
  player.tap(suit, ofVips - 1);
  player.tap(action);
  EXPECT_NE(player.textOf("WndShowAutoTip").find("竞技场"), std::string::npos);
  player.tap(suit, ofVips);
  EXPECT_EQ(player.textOf("ttfDes_WndFathion"), "达到3后可激活");
  player.tap(action);
  EXPECT_TRUE(WndPay::isExist());
  EXPECT_TRUE(player.server.received(PLAYER_ActivationFashion).empty());
}

TEST(Fashion, TheFigureGesturesByTurnsAndStandsAgainAfterTheLastTap) {
  Finger player;
  player.tapMenu("Fashion");
  std::vector<int> played{preview().getPlayingIndex()};
  for (int taps = 0; taps < 3; ++taps) {
    player.tap("conFigure_WndFashionSuit");
    played.push_back(preview().getPlayingIndex());
  }
  EXPECT_EQ(std::set(played.begin(), played.end()).size(), 3u);
  EXPECT_EQ(played[3], played[1]);
  player.run(1.5);
  EXPECT_EQ(preview().getPlayingIndex(), played[0]);
}

TEST(Fashion, AnEmptyListOffersNothing) {
  Finger player;
  player.server.setReply(PLAYER_GetFashionListOk, table({{"vnItemId", list()}, {"vnStatus", list()}}));
  player.tapMenu("Fashion");
  EXPECT_TRUE(WndFashionSuit::isExist());
  EXPECT_FALSE(player.shows(action));
}
}  // namespace
