#include <gtest/gtest.h>

#include "Global/State/RedDots.h"
#include "Global/Util/Modules.h"
#include "UI/Award/WndLoginReward.h"
#include "UI/Pay/WndPay.h"
#include "UI/Pay/WndVipRecharge.h"
#include "UI/Sweep/WndWipeUpEightTimes.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/answers.h"
#include "tests/support/guest.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

ON_LOAD(addWindows({
    {"WndLoginReward", [] { Modules::call("WndLoginReward:onOpenWndLoginReward"); },
     [] {
       AnsweredPlayer player;
       player.role().set("signedDays", 3);
       player.answer(ACTIVITIES_GetSignAwardList);
       runFor(0.5);
     }},
    {"WndWipeUpEightTimes",
     [] {
       PracticeServer server;
       Guest player(server, "阿飞", 12);
       player.role()["stars"].table().set("1001", 3);
       WndWipeUpEightTimes::open(
           &player.ask(POINTS_RaidsPoints, {{"nPointsId", 1001}, {"nRaidsNum", 3}}).table());
     }},
});)

class GiftsTest : public LoginFixture {
 protected:
  GiftsTest() {
    enterGame("anna");
    role = server.memory().roleByName("anna", 1);
  }
  int owned(int item) const {
    int count = 0;
    for (const Value& own : role->get("bag").table().items())
      if (own["id"] == Value(item)) count += own["count"].integerOr(1);
    return count;
  }
  Ref<Table> role;
};

TEST_F(GiftsTest, ADaysGiftIsTakenOnceAndTheRedDotGoes) {
  GlobalFunc::chgNew("bNewLoginReward", true);
  const int drinks = owned(3001);
  WndLoginReward::onOpenWndLoginReward();
  run(1);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewLoginReward").truthy());
  HXUIElement* take = WndLoginReward::instance()->root().getChildElement("btnTake_CellSignDay");
  EXPECT_TRUE(take->getVisible());
  take->tap();
  run(1);
  EXPECT_EQ(owned(3001), drinks + 2);
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewLoginReward").truthy());
}

TEST_F(GiftsTest, VipGiftsAreTakenLevelByLevelAndThenLeadToPaying) {
  role->set("nPlayerVipLevel", 2);
  WndVipRecharge::openWndCurVip();
  run(1);
  for (int level = 1; level <= 2; ++level) {
    Driver::tap("btnTake_WndVipRecharge");
    run(1.2);
    EXPECT_EQ(owned(5001), level);
  }
  Driver::tap("btnTake_WndVipRecharge");
  EXPECT_FALSE(WndVipRecharge::isExist());
  EXPECT_TRUE(WndPay::isExist());
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewVipActivities").truthy());
}

TEST_F(GiftsTest, ASweepCostsStaminaAndBringsItems) {
  role->get("stars").table().set("1001", 3);
  const double before = role->get("nMobility").number();
  WndWipeUpEightTimes::onOpenWndOut(2, 1001);
  run(1);
  EXPECT_LT(role->get("nMobility").number(), before);
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerMobility"), role->get("nMobility"));
  EXPECT_GT(owned(6001), 0);
  ASSERT_TRUE(WndWipeUpEightTimes::isExist());

  server.refuse(POINTS_RaidsPoints, "体力不足");
  WndWipeUpEightTimes::onOpenWndOut(2, 1001);
  run(1);
  EXPECT_FALSE(WndWipeUpEightTimes::isExist()) << "there is nothing to show";
}
}  // namespace
