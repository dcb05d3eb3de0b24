/*
 * Moves from one scene to another and checks what runs in each frame. A switch only notes its
 * target; the frames of Director then bring up SceneLoading and after it the new scene, with
 * m_bInToReleaseScene set in between. The functions that return layers look them up in the frame
 * running at the time.
 */
#include "tests/support/scene.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/View/UiHelper.h"
#include "core/error.h"

class SceneSwitchTest : public testing::Test {
 protected:
  SceneSwitchTest() {
    showScene("SceneTown");
    // A switch by name builds its scene from a layout, so the transit scene and the target need
    // one.
    HXUISystem::loadLayouts(R"(<Layouts><Frame name="SceneLoading"/><Frame name="SceneBattle"/></Layouts>)");
  }
  // With 0 frames it tells the name as things stand right after a call.
  std::string frameAfter(int frames) {
    while (frames-- > 0) Director::frame(0.01);
    return getRunningFrame()->getName();
  }
};

TEST_F(SceneSwitchTest, GoesThroughTheTransitSceneInThreeFrames) {
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneTown"));
  GlobalFunc::replaceSceneByName("SceneBattle");
  EXPECT_EQ(frameAfter(0), "SceneTown");
  // The old frame is still shown, but the scene no longer counts as running once the switch has
  // been asked for.
  EXPECT_FALSE(GlobalFunc::isSceneRunning("SceneTown"));
  EXPECT_TRUE(
      Director::runningScene()->getChildren().back()->takesTouches());  // nothing can be tapped any more
  EXPECT_EQ(frameAfter(1), "SceneLoading");
  EXPECT_TRUE(GlobalData.m_bInToReleaseScene);
  EXPECT_EQ(frameAfter(1), "SceneBattle");
  EXPECT_FALSE(GlobalData.m_bInToReleaseScene);
}

// The frame itself must end up running, not another one built from its name.
TEST_F(SceneSwitchTest, TakesAFrameThatItsCallerBuilt) {
  auto frame = HXUIFrame::create();
  GlobalFunc::replaceScene(frame);
  frameAfter(2);
  EXPECT_EQ(getRunningFrame(), frame.get());
}

// The second call comes while the first switch is in transit. Four frames are more than one switch
// takes, so the battle would show if it still came through.
TEST_F(SceneSwitchTest, TheLaterOfTwoSwitchesWins) {
  auto frame = HXUIFrame::create();
  frame->setName("late");
  GlobalFunc::replaceSceneByName("SceneBattle");
  frameAfter(1);
  GlobalFunc::replaceScene(frame);
  EXPECT_EQ(frameAfter(4), "late");
}

// The name is checked before anything begins, so a failed switch leaves nothing half done.
TEST_F(SceneSwitchTest, AnUnknownSceneLeavesTheOldOneInPlace) {
  EXPECT_THROW(GlobalFunc::replaceSceneByName("SceneNowhere"), ScriptError);
  EXPECT_EQ(frameAfter(3), "SceneTown");
}

// A layer must be asked for again after each switch, as the one of the old scene isn't used any
// more. If the frame lacks the layer, the frame itself is returned and callers always get a node.
TEST_F(SceneSwitchTest, LayersFollowTheRunningFrame) {
  HXUIElement* town = &GlobalFunc::getWndParentNode();
  EXPECT_EQ(town->getName(), "wndContainer");
  showScene("SceneOther");
  EXPECT_NE(&GlobalFunc::getWndParentNode(), town);
  auto bare = HXUIFrame::create();
  GlobalFunc::replaceScene(bare);
  frameAfter(2);
  EXPECT_EQ(&GlobalFunc::getTeachControlParentNode(), bare.get());  // stands in for the layer it lacks
  showScene("SceneTown").getChildElement("mainContainer")->removeFromParentAndCleanup();
  EXPECT_EQ(&GlobalFunc::getMapNode(), getRunningFrame());
}

// Pause windows have a node of their own, which clearAllWnd must empty as well.
TEST_F(SceneSwitchTest, ClearsWindowsAndPauseWindows) {
  GlobalFunc::addInWndParentNode(HXUIElement::create());
  GlobalFunc::getPauseWndNode().addChild(HXUIElement::create());
  GlobalFunc::clearAllWnd();
  EXPECT_TRUE(GlobalFunc::getWndParentNode().getChildren().empty());
  EXPECT_TRUE(GlobalFunc::getPauseWndNode().getChildren().empty());
}
