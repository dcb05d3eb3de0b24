// A stage from the town to its reward and back, against the practice server.
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Global/Util/Modules.h"
#include "Protocol/Stages/BattleEntry.h"
#include "SDK/DeviceStart.h"
#include "UI/BattleHud/CellBossHpBar.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Stages/WndPointDetail.h"
#include "platform/ui/widgets.h"
#include "tests/support/errors.h"
#include "tests/support/fight.h"
#include "tests/support/scene.h"

namespace {
using namespace ProtocolDefine;

int starsOf(Fight& play) { return play.role()["stars"]["1001"].integerOr(0); }

TEST(Stage, TheFirstIsWonByTheAutomaticBattleAndOpensTheNext) {
  Fight play;
  const double gold = play.role()["nPlayerGold"].number();
  ASSERT_TRUE(play.enterStage(1001));
  play.fight();
  ASSERT_EQ(play.awaitResult(), "WndBattleResultStarType");
  EXPECT_GT(starsOf(play), 0);
  EXPECT_GT(play.role()["nPlayerGold"].number(), gold);
  ASSERT_TRUE(play.backToTown());
  EXPECT_TRUE(play.enterStage(1002));
}

TEST(Stage, ALostOneGivesNothingAndCanBeTriedAgain) {
  Fight play;
  ASSERT_TRUE(play.enterStage(1001));
  for (End how : {End::Dead, End::TimeOut}) {
    play.end(how);
    ASSERT_EQ(play.awaitResult(), "WndBattleFailed");
    play.run(2);
    ASSERT_TRUE(Driver::tap("btnAgain_WndBattleFailed"));
    ASSERT_TRUE(play.awaitBattle());
  }
  play.end(End::Quit);
  EXPECT_EQ(play.awaitResult(), "town");
  EXPECT_EQ(starsOf(play), 0);
}

TEST(Stage, APhoneCallStopsTheFight) {
  Fight play;
  ASSERT_TRUE(play.enterStage(1001));
  play.run(3);
  PopUp::unattended = false;
  GlobalFunc::applicationWillResignActive();
  const double clock = world().clock, life = world().role->getPro(PRO_HP);
  play.run(40);
  EXPECT_EQ(world().clock, clock);
  EXPECT_EQ(world().role->getPro(PRO_HP), life);
  WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  play.run(1);
  EXPECT_GT(world().clock, clock);
}

TEST(Stage, WhoTurnsAwayWhileItLoadsFindsItWaiting) {
  Fight play;
  WndPointDetail::onOpenWnd(1, 1001);
  play.run(1);
  PopUp::unattended = false;
  WndPointDetail::requestBattleNow();
  ASSERT_TRUE(play.runUntil([] { return SpriteManage::isInBattleSceneEx(); }, 10));
  GlobalFunc::applicationWillResignActive();
  play.run(40);
  EXPECT_TRUE(WndBattlePause::isExist());
  EXPECT_LT(world().clock, 0.1);
}

/// Seconds after the last monster's fall; below 0: in the fight.
class LostConnection : public testing::TestWithParam<double> {};
INSTANTIATE_TEST_SUITE_P(Stage, LostConnection, testing::Values(-1, 1, 2, 2.5, 3, 4));

TEST_P(LostConnection, LosesNoWin) {
  Fight play;
  ASSERT_TRUE(play.enterStage(1001));
  play.server.setDelay(1);
  if (GetParam() < 0) play.server.cut();
  play.end(End::Won);
  play.run(GetParam());
  play.server.cut();
  ASSERT_EQ(play.awaitResult(), "WndBattleResultStarType");
  EXPECT_GT(starsOf(play), 0);
  EXPECT_TRUE(play.backToTown());
}

TEST(Stage, AMapThatIsNoGoodLeadsBackToTheTown) {
  Fight play;
  expectErrors();
  for (auto mode : {BT_MODE_NORMAL, BattleMode(99)}) {
    BattleEntry::enter({mode, "broken"}, table({{"sceneWidth", -1}}), table());
    ASSERT_TRUE(play.runUntil([&] { return !play.isInTown(); }, 5));
    EXPECT_TRUE(play.runUntil([&] { return play.isInTown(); }, 20)) << play.state();
  }
}

TEST(BossBar, ShowsTheBarThatIsBeingEmptiedOverTheNext) {
  auto bar = CellBossHpBar::createElement(CellBossHpBar::_getHpBarTotalNum(BT_MODE_NORMAL, 40), 40, "首领");
  showScene("SceneBattle").addChild(bar.element);
  auto shown = [&](double hp) {
    bar->updateBossHp(hp, 300);
    std::string text;
    for (const auto& one : bar->child("conProg").getChildren())
      if (one->getVisible())
        text += one->getName().substr(4, 1) +
                std::to_string(int(std::lround(HXUIProgress::scpTo(one.get())->getPercentage()))) + " ";
    auto& count = bar->child<HXUILabel>("txtLabelAtlas_BossHpBarNum");
    return text + (count.getVisible() ? count.getText() : "");
  };
  EXPECT_EQ(shown(300), "Y100 B100 3");
  EXPECT_EQ(shown(150), "G100 Y50 2");
  EXPECT_EQ(shown(0), "G0 ");
  bar->updateBossAttributeValue(10, 5, AttributeType::ICE);
  EXPECT_EQ(shown(150), "G100 Y50 ");
  bar->updateBossAttributeValue(10, 0, AttributeType::ICE);
  EXPECT_EQ(shown(900), "Y100 B100 3");
}
}  // namespace
