#include <gtest/gtest.h>

#include <cmath>

#include "Battle/BattleDefine.h"
#include "Global/State/GlobalData.h"
#include "UI/BattleHud/CellBattleChangeGun.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellNavigationBar.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "core/registry.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/battle.h"

namespace {

using Told = std::vector<std::string>;

struct BattleControls : testing::Test {
  TestBattle battle;
  TestFighter& soldier = *battle.soldier;
  Ref<CellCompass> stick;
  Ref<CellOperation> pad;
  Ref<CellNavigationBar> bar;

  BattleControls() {
    auto add = [](const Ref<HXUIElement>& element) { getRunningFrame()->addChild(element); };
    auto [stickElement, stickView] = CellCompass::createElement();
    auto [padElement, padView] = CellOperation::createElement();
    auto [barElement, barView] = CellNavigationBar::createElement();
    stick = stickView, pad = padView, bar = barView;
    for (const auto& element : {stickElement, padElement, barElement}) add(element);
    for (int slot : {1, 2}) pad->resetSkillIcon(slot, "img_skill.png");
  }

  static Point middleOf(const HXUIElement& element) {
    Size size = element.getContentSize();
    return element.convertToWorldSpace({size.w / 2, size.h / 2});
  }
  Point stickAt() const { return middleOf(stick->child("conBase")); }
  Point fireAt() const { return middleOf(pad->child("conFire")); }
  Point slotAt(int slot) const { return middleOf(*pad->getSkillConByIndex(slot)); }
  void press(Point at) {
    Touch::begin(5, at);
    Touch::end(5, at);
  }
};

}  // namespace

// ---- stick and fire

TEST_F(BattleControls, SeveralFingersWalkShootAndUseSkills) {
  Touch::begin(1, stickAt());
  Touch::move(1, stickAt() + Point{0, 40});
  Touch::begin(2, fireAt());
  runFor(0.1);
  EXPECT_EQ(soldier.take(), Told{"attack"});
  EXPECT_NEAR(soldier.moved.back(), M_PI / 2, 1e-9);

  press(slotAt(1));
  Touch::end(2, fireAt());
  size_t steps = soldier.moved.size();
  runFor(0.1);
  EXPECT_EQ(soldier.take(), (Told{"skill1", "attackStop"}));
  EXPECT_GT(soldier.moved.size(), steps) << "the first finger still holds the stick";

  Touch::end(1, stickAt());
  steps = soldier.moved.size();
  runFor(0.1);
  EXPECT_EQ(soldier.take(), Told{"stand"});
  EXPECT_EQ(soldier.moved.size(), steps);
}

TEST_F(BattleControls, ATapWithinOneFrameFiresThenOrNever) {
  press(fireAt());
  runFor(0.1);
  EXPECT_EQ(soldier.take(), (Told{"attack", "attackStop"}));

  GlobalFunc::setOpenWndOptimize(true, Cover::Scene);
  CellOperation::pullTrigger(ShotMode::Auto);
  CellOperation::releaseTrigger();
  runFor(0.1);
  GlobalFunc::setOpenWndOptimize(false, Cover::Scene);
  runFor(0.1);
  EXPECT_EQ(soldier.take(), Told{"stand"});
}

TEST_F(BattleControls, ASecondFingerDoesNotTurnTheStick) {
  Touch::begin(1, stickAt() + Point{50, 0});
  Touch::begin(2, stickAt() - Point{50, 0});
  Touch::move(2, stickAt() - Point{60, 0});
  runFor(0.1);
  EXPECT_NEAR(soldier.moved.back(), 0, 1e-9);
  Touch::end(2, stickAt());
  size_t steps = soldier.moved.size();
  runFor(0.1);
  EXPECT_GT(soldier.moved.size(), steps);
}

TEST_F(BattleControls, HoldHimBackWhileAWindowLiesOverThem) {
  Touch::begin(1, stickAt() + Point{50, 0});
  Touch::begin(2, fireAt());
  runFor(0.1);
  GlobalFunc::setOpenWndOptimize(true, Cover::Scene);
  soldier.take();
  runFor(0.1);
  EXPECT_EQ(soldier.take(), (Told{"stand", "attackStop"}));
  soldier.moved.clear();
  runFor(0.1);
  EXPECT_TRUE(soldier.moved.empty() && soldier.take().empty());
  GlobalFunc::setOpenWndOptimize(false, Cover::Scene);
  runFor(0.1);
  EXPECT_FALSE(soldier.moved.empty());
  EXPECT_EQ(soldier.take(), Told{"attack"});
}

TEST_F(BattleControls, WhoAimsForHimselfPullsTheGunRound) {
  Touch::begin(1, fireAt() + Point{0, 40});
  EXPECT_EQ(soldier.faces, 0) << "the soldier aims";
  Touch::end(1, fireAt());
  GlobalData.m_tPlayerSysSetUp.sShotMode = "MANU";
  Touch::begin(1, fireAt());
  Touch::move(1, fireAt() + Point{-40, -40});
  runFor(0.1);
  EXPECT_EQ(soldier.shotMode, ShotMode::Manual);
  EXPECT_NEAR(soldier.faces, 1.25 * M_PI, 1e-9);
}

// ---- skills

TEST_F(BattleControls, ThePadShowsTheSoldiersCoolDowns) {
  auto partOf = [&](int slot, const char* name) {
    return pad->getSkillConByIndex(slot)->getChildElement(name);
  };
  soldier.coolDown = 2.3;
  runFor(0.1);
  EXPECT_TRUE(partOf(1, "imgVeil_CellOperation")->getVisible());
  EXPECT_EQ(HXUILabel::scpTo(partOf(1, "txtSeconds_CellOperation"))->getText(), "3");
  EXPECT_FALSE(partOf(2, "imgVeil_CellOperation")->getVisible());

  soldier.coolDown = 0;
  runFor(0.1);
  EXPECT_FALSE(partOf(1, "imgVeil_CellOperation")->getVisible());
  EXPECT_FALSE(partOf(1, "txtSeconds_CellOperation")->getVisible());
}

// ---- the rest of the pad

TEST_F(BattleControls, AFriendComesOnce) {
  runFor(0.1);
  EXPECT_FALSE(Driver::tap("conFriend_CellOperation"));
  battle.controller().hasFriend = true;
  runFor(0.1);
  EXPECT_TRUE(Driver::tap("conFriend_CellOperation"));
  pad->callFriHelpByHandShank();
  runFor(0.1);
  EXPECT_FALSE(Driver::tap("conFriend_CellOperation"));
  EXPECT_EQ(soldier.take(), Told{"friend"});
}

TEST_F(BattleControls, TheAutomaticBattleIsSwitchedOnAndOff) {
  auto isChecked = [&] { return pad->child<HXUICheckBox>("checkBattleMode").getIndex() == 1; };
  EXPECT_TRUE(Driver::tap("checkBattleMode_CellOperation"));
  EXPECT_EQ(battle.controller().m_nBattleType, BattleType::BT_TYPE_AUTO);
  EXPECT_TRUE(isChecked());
  EXPECT_EQ(soldier.take(), Told{"auto"});
  pad->onChangeBattleMode();
  EXPECT_EQ(battle.controller().m_nBattleType, BattleType::BT_TYPE_HANDY);
  EXPECT_FALSE(isChecked());
  EXPECT_EQ(soldier.take(), (Told{"hand", "attackStop", "stand"}));
}

TEST_F(BattleControls, TheGunsTurnWithEachChangeAlsoInTheMiddleOfOne) {
  const std::vector<std::string> icons = {"item/item_gun1.png", "item/item_gun2.png", "item/item_gun3.png"};
  pad->initUIChangeGun(std::span(icons).first(1));
  EXPECT_FALSE(CellBattleChangeGun::getInstance());
  pad->initUIChangeGun(icons);
  pad->initUIChangeGun(icons);
  EXPECT_EQ(pad->child("conChangeGun").getChildren().size(), 1u);

  CellBattleChangeGun& carousel = *CellBattleChangeGun::getInstance();
  carousel.root().tap();
  EXPECT_EQ(soldier.take().size(), 1u);
  carousel.doChangeGun(1);
  Director::frame(0.1);
  carousel.doChangeGun(2);
  for (int frame = 0; frame < 5; ++frame) Director::frame(0.1);
  for (auto [gun, height, opacity] : {std::tuple{"3", 0.5, 255}, {"1", 0.9, 155}, {"2", 0.1, 155}}) {
    EXPECT_NEAR(carousel.child(std::string("con") + gun).getRelativePosition().y, height, 1e-9) << gun;
    EXPECT_EQ(carousel.child(std::string("imgGun") + gun).getOpacity(), opacity) << gun;
  }
}

// ---- hints

TEST_F(BattleControls, HintsHoldTheBattleUntilTheyAreFollowed) {
  const int& steps = battle.controller().lessons;
  const auto isPaused = [&] { return battle.controller().isPaused(); };

  stick->newTeachingTouch();
  EXPECT_EQ(steps, 0) << "no hint shows";
  stick->setNewTeaching("拖动摇杆控制移动");
  EXPECT_TRUE(isPaused());
  Touch::begin(1, stickAt());
  EXPECT_FALSE(isPaused());
  EXPECT_EQ(steps, 1);
  stick->newTeachingTouch();
  EXPECT_EQ(steps, 1);

  pad->setNewTeachingShot("按住按钮进行射击");
  EXPECT_TRUE(isPaused() && pad->isTeachingShot());
  press(slotAt(1));
  EXPECT_TRUE(isPaused()) << "that was not what it is about";
  press(fireAt());
  EXPECT_FALSE(isPaused() || pad->isTeachingShot());

  pad->setNewTeachingSkill("点击释放技能");
  pad->newTeachingTouch();
  EXPECT_FALSE(isPaused() || pad->isTeachingSkill());
  EXPECT_EQ(steps, 1);

  stick->setNewTeaching("拖动摇杆控制移动");
  EXPECT_EQ(steps, 2) << "he steers already";
  Touch::begin(2, fireAt());
  pad->setNewTeachingShot("按住按钮进行射击");
  EXPECT_FALSE(isPaused()) << "he fires already";
}

// ---- top bar and pause

TEST_F(BattleControls, TheBarShowsWhatItIsTold) {
  battle.controller().m_nOverTime = 180;
  bar->initRoleInformation("pve/icon_girl001.png", 200);
  bar->updateRoleHP(49.2, 200);
  bar->updateLeftTime(65);
  struct {
    void setUpdateBulletCallBack(const Callback& told) { told(7, 30); }
  } weapon;
  bar->registBulletNumUpdateCB(weapon);
  bar->setTreasureCount(2);
  bar->setTreasureCount(1);
  bar->initTongCount(3);
  bar->setLeftTongCount(-1);
  auto text = [&](std::string_view label) { return bar->child<HXUILabel>(label).getText(); };
  EXPECT_EQ(text("txtHp"), "50/200");
  EXPECT_EQ(text("txtTime"), "01:55");
  EXPECT_EQ(text("txtBullets"), "7/30");
  EXPECT_EQ(text("txtTreasure"), "3");
  EXPECT_EQ(text("txtBarrels"), "2");
}

TEST_F(BattleControls, APausedBattleGoesOnOrIsLeft) {
  EXPECT_TRUE(Driver::tap("btnPause_CellNavigationBar"));
  EXPECT_TRUE(WndBattlePause::isExist() && battle.controller().isPaused());
  runFor(0.5);
  EXPECT_TRUE(Driver::tap("btnGoOn_WndBattlePause"));
  EXPECT_FALSE(WndBattlePause::isExist() || battle.controller().isPaused());

  WndBattlePause::openWnd();
  WndBattlePause::openWnd();
  EXPECT_TRUE(Driver::tap("btnQuit_WndBattlePause"));
  EXPECT_FALSE(WndBattlePause::isExist());
  EXPECT_TRUE(battle.controller().left);
}
