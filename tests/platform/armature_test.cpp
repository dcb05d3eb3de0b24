/*
 * Drives armatures frame by frame through Director and compares the reports they give with
 * animation times worked out by hand. A Watcher appends each key frame or end report to the shared
 * list seen and then runs an optional hook, with which a test can step in from inside a callback.
 * The fixture empties the list and starts a new scene for each test. The usual order is add, play,
 * one or more frames, then a look at seen. The last tests check bone positions, display slots and
 * the loop flags in the armature data.
 */
#include "platform/ui/armature.h"

#include <gtest/gtest.h>

#include "platform/ui/armaturedata.h"
#include "platform/ui/director.h"

namespace {
std::vector<std::string> seen;

class Watcher : public Object {
  SCP_CLASS(Watcher, Object)
 public:
  void onEnd(HXArmature* armature) {
    // The entry is written before the hook runs, so it is kept even when the hook removes,
    // restarts or stops the armature.
    seen.push_back("end " + std::to_string(armature->getPlayingIndex()));
    if (atEnd) atEnd(*armature);
  }
  void onKey(std::string_view bone, const Value& event) {
    seen.push_back(std::string(bone) + " " + event.toText());
    if (atKey) atKey();
  }
  std::function<void(HXArmature&)> atEnd;
  std::function<void()> atKey;
};
SCP_METHODS(Watcher)

class ArmatureTest : public testing::Test {
 protected:
  ArmatureTest() {
    // The list is global and outlives a test, so entries of the test before must go first.
    seen.clear();
    Director::runScene(Director::newScene());
  }

  // The local reference ends with this method. What is returned stays valid only as long as
  // something else, here the scene, holds the armature.
  HXArmature& add(std::string_view name) {
    auto armature = HXArmature::create(name);
    EXPECT_TRUE(armature) << name;
    armature->setAnimationFinishScpCallback(callback<&Watcher::onEnd>(watcher.get()));
    armature->setKeyFrameScpCallback(callback<&Watcher::onKey>(watcher.get()));
    Director::runningScene()->addChild(armature);
    return *armature;
  }
  /// The number of frames until the next report; -1 when none comes.
  static int framesUntilReport(double dt) {
    // Emptying the list first means that on return it holds just the reports of the one frame that
    // ended the search.
    seen.clear();
    for (int frame = 1; frame <= 1000; ++frame) {
      Director::frame(dt);
      if (!seen.empty()) return frame;
    }
    return -1;
  }

  // The callbacks are given a bare pointer, so this reference has to keep the watcher alive for
  // the whole test.
  Ref<Watcher> watcher = make<Watcher>();
};

using Seen = std::vector<std::string>;
constexpr int attack = 7, stand = 1;  // of a monster: 0.7 s once with a key frame at 0.35 s, 1 s looping
const std::string hit = "att_box1_1 common_enemy_near_attack";
}  // namespace

TEST_F(ArmatureTest, AOneShotReportsItsKeyFrameAndOneEndWhateverTheFrameLength) {
  struct Case {
    double dt, speed;
    int keyFrame, end;
  };
  // The frame counts are 0.35 s and 0.7 s divided by dt times speed, rounded up. With 1/30 s, 10.5
  // frames give 11 and 0.7 s gives 21. With 0.1 s at speed 3 each frame plays 0.3 s, so the key
  // frame falls in frame 2 and the end in frame 3.
  for (Case c :
       {Case{1 / 30.0, 1, 11, 21}, {0.07, 1, 5, 10}, {0.1, 3, 2, 3}, {0.35, 1, 1, 2}, {0.05, 0.5, 14, 28}}) {
    HXArmature& armature = add("ani_chara_mon001_1");
    armature.play(attack, c.speed);
    int key = framesUntilReport(c.dt);
    EXPECT_EQ(key, c.keyFrame) << c.dt;
    EXPECT_EQ(seen, Seen{hit});
    // The second count starts after the key frame's frame, so the sum is the number of frames
    // since play.
    EXPECT_EQ(key + framesUntilReport(c.dt), c.end) << c.dt;
    EXPECT_EQ(seen, Seen{"end 7"});
    // A thousand further frames stay silent. Armatures of earlier cases are still in the scene, so
    // this also needs them to be silent after their end.
    EXPECT_EQ(framesUntilReport(c.dt), -1);
    EXPECT_EQ(armature.getProgress(), 1);  // it holds its last pose
  }
}

TEST_F(ArmatureTest, ALongFrameReportsAllItPassesInOrder) {
  add("ani_chara_mon001_1").play(attack);
  // One step of 0.9 s passes both the key frame at 0.35 s and the end at 0.7 s.
  Director::frame(0.9);
  EXPECT_EQ(seen, (Seen{hit, "end 7"}));
}

TEST_F(ArmatureTest, ALoopReportsEachPassAlsoToACallbackSetLater) {
  HXArmature& armature = add("ani_chara_mon001_1");
  // This replaces the callback that add has set, so the loop starts with nobody listening for its
  // end.
  armature.setAnimationFinishScpCallback({});
  armature.play(stand);
  Director::frame(0.9);
  armature.setAnimationFinishScpCallback(callback<&Watcher::onEnd>(watcher.get()));
  int ends = 0;
  // 70 frames of 0.03 s add 2.1 s to the 0.9 s already played. That makes 3 s, with the third end
  // due in the very last frame.
  for (int i = 0; i < 70; ++i) {
    seen.clear();
    Director::frame(0.03);
    // Every entry is counted, so a key frame report from this animation would also spoil the
    // total.
    ends += static_cast<int>(seen.size());
  }
  EXPECT_EQ(ends, 3);  // at 1, 2 and 3 s
}

TEST_F(ArmatureTest, PlayingAgainStartsAfreshAndAnUnknownIndexChangesNothing) {
  HXArmature& armature = add("ani_chara_mon001_1");
  armature.play(attack);
  Director::frame(0.6);
  seen.clear();
  armature.play(attack);
  // The restarted attack is at 0.3 s, short of its key frame at 0.35 s. Had the old 0.6 s been
  // kept, 0.9 s would have passed the end.
  Director::frame(0.3);
  EXPECT_TRUE(seen.empty());  // neither the old pass nor the new one is over
  EXPECT_FALSE(armature.play(-1));
  EXPECT_FALSE(armature.play(12));
  // The refused calls must leave the time alone: 0.3 s plus 0.4 s then reaches 0.7 s and passes
  // the key frame and the end.
  Director::frame(0.4);
  EXPECT_EQ(seen, (Seen{hit, "end 7"}));
}

TEST_F(ArmatureTest, UpdateExReportsInTheFramesOwnStep) {
  HXArmature& armature = add("ani_chara_mon001_1");
  armature.play(attack);
  // This moves the time beyond 0.7 s outside a frame. The reports are held back until the next
  // Director::frame, however short it is.
  armature.updateEx(0.8);
  EXPECT_TRUE(seen.empty());
  Director::frame(0.01);
  EXPECT_EQ(seen, (Seen{hit, "end 7"}));
}

TEST_F(ArmatureTest, CallbacksMayRemoveRestartOrStopTheArmature) {
  HXArmature* armature = &add("ani_chara_mon001_1");
  // The hook captures the pointer variable by reference, so once armature is assigned anew the
  // hooks act on the new one.
  watcher->atKey = [&] { armature->removeFromParentAndCleanup(); };
  armature->play(attack);
  // The frame is long enough for the end too, so the removal at the key frame has to cut off the
  // remaining reports of the same step.
  Director::frame(0.9);
  EXPECT_EQ(seen, Seen{hit});  // nothing after the removal

  seen.clear();
  // A fresh armature is needed because the first one has left the scene, which was holding it.
  armature = &add("ani_chara_mon001_1");
  watcher->atKey = [&] { armature->play(9); };
  armature->play(attack);
  Director::frame(0.9);
  EXPECT_EQ(seen, Seen{hit});  // the end of the interrupted attack never comes
  Director::frame(0.3);
  EXPECT_EQ(seen, (Seen{hit, "end 9"}));

  seen.clear();
  watcher->atKey = [&] { armature->stop(); };
  armature->play(attack);
  // The stop comes from the key frame at 0.35 s, but the whole 0.4 s of this frame counts. The 10
  // s frame adds nothing, and after resume 0.4 s plus 0.3 s reaches the end.
  Director::frame(0.4);
  Director::frame(10);
  EXPECT_EQ(seen, Seen{hit});
  armature->resume();
  Director::frame(0.3);
  EXPECT_EQ(seen, (Seen{hit, "end 7"}));
}

TEST_F(ArmatureTest, AnActionEndsInTheSameFrameAsTheAnimationItPlays) {
  class Owner : public Bindable {
   public:
    void onExit(HXUIElement&) override { seen.push_back("removed"); }
  };
  HXArmature& armature = add("ani_effect_ef009");
  armature.setScpObjectIndex(make<Owner>());
  auto wait = HXUIActionDelayTime::create(0.25);
  auto play = HXUIArmatureAnimationById::create();
  play->setAnimationId(0);
  play->setRemoveTarget(true);
  armature.runUIAction(HXUIActionSequence::create(wait, play));
  // Waiting and playing take 0.75 s together. Seven frames of 0.1 s give only 0.7 s, so the
  // removal is due in the eighth; a whole frame lost between the steps would make it nine.
  EXPECT_EQ(framesUntilReport(0.1), 8);  // 0.75 s
  EXPECT_EQ(seen, Seen{"removed"});
}

TEST_F(ArmatureTest, BonesTurnWithTheFacingAndKeepTheirPlaceWhenHidden) {
  HXArmature& soldier = add("ani_chara_girl001");
  soldier.setUseOriginSize(true);
  soldier.useBasePoint();
  soldier.setBoneVisible("sight", false);
  Size size = soldier.getContentSize();
  Point feet = soldier.getAnchorPoint();
  // The comma first starts the animation and then measures, so each point belongs to the pose just
  // started.
  Point up = (soldier.play(0), soldier.GetBoneRect("sight")->middle);
  Point left = (soldier.play(22), soldier.GetBoneRect("sight")->middle);
  // The anchor is a fraction of the size, so multiplying by the width gives the x of the base
  // point. In animation 0 the bone stands straight above it.
  EXPECT_NEAR(up.x, feet.x * size.w, 1e-9);
  EXPECT_GT(up.y, left.y + 50);
  EXPECT_LT(left.x, up.x - 50);
  EXPECT_FALSE(soldier.GetBoneRect("tail"));
}

TEST_F(ArmatureTest, AFigureWithAnotherNameHasBareSlots) {
  HXArmature& soldier = add("ani_chara_boy001");
  // Data put into a slot does not show by itself: getDisplayData gives null until setDisplayIndex
  // selects an entry.
  soldier.setDisplayData(0, "gun", "ani_gun_gun022");
  EXPECT_EQ(soldier.getDisplayData("gun"), nullptr);
  soldier.setDisplayIndex("gun", 0);
  EXPECT_EQ(*soldier.getDisplayData("gun"), "ani_gun_gun022");
  // Changing the name drops what was put into the slots, so a caller has to fill them again.
  soldier.setArmatureName("ani_chara_boy005");
  EXPECT_EQ(soldier.getDisplayData("gun"), nullptr);
}

TEST_F(ArmatureTest, AnUnknownArmatureIsHarmless) {
  EXPECT_FALSE(HXArmature::create("../etc/passwd"));
  // Unlike an unknown name, which gives null, no name at all gives an armature without animations
  // or bones whose calls do nothing or report failure.
  auto bare = HXArmature::create();
  EXPECT_FALSE(bare->play(0));
  bare->useBasePoint();
  bare->updateEx(1);
  EXPECT_EQ(bare->getAnimationCount(), 0);
  EXPECT_FALSE(bare->GetBoneRect("col_box"));
}

/// Names that the logic plays, with the animations whose ends it waits for and those that it leaves running.
TEST_F(ArmatureTest, AnimationsThatAreAwaitedEndAndThoseLeftRunningLoop) {
  const std::tuple<const char*, std::vector<int>, std::vector<int>> needed[] = {
      {"ani_chara_boy001", {26, 53, 98}, {0, 9}}, {"ani_chara_girl001_playerinfo", {}, {0}},
      {"ani_chara_mon012_3", {8, 11}, {0, 5}},    {"ani_chara_novice003", {}, {3, 4, 5}},
      {"ani_effect_ef005", {0, 1}, {}},           {"ani_effect_ef012", {0, 1, 2}, {}},
      {"ani_effect_ef016", {0, 1, 2}, {}},        {"ani_effect_ef017", {0, 1}, {}},
      {"ani_rskill_rskill014_1", {0, 1}, {}},     {"ani_eskill_eskill007_1", {0, 1}, {}},
      {"ani_bskill_bskill002_1", {0, 1}, {}},     {"ani_eskill_eskill011_1", {1}, {}},
      {"ani_effect_uief009_2", {}, {0}},          {"ani_bullet_bul008", {1}, {0}},
      {"ani_bullet_laser001", {0, 2}, {1}},       {"ani_bullet_laser002", {}, {0}},
      {"ani_effect_ef013", {1}, {0, 2}},          {"ani_effect_buff008", {1}, {0, 2}},
  };
  for (const auto& [name, ending, looping] : needed) {
    const ArmatureData* data = findArmatureData(name);
    // The loops below dereference data, so a missing armature has to end the test here.
    ASSERT_TRUE(data) << name;
    EXPECT_TRUE(data->bone("DefaultBasePoint")) << name;
    // The null check comes first so that a missing index is reported as a failure instead of being
    // dereferenced.
    for (int i : ending) EXPECT_TRUE(data->animation(i) && !data->animation(i)->loops) << name << " " << i;
    for (int i : looping) EXPECT_TRUE(data->animation(i) && data->animation(i)->loops) << name << " " << i;
  }
  // With a width of 1 the scale factor equals the length: a scale of 300 makes it 300 wide.
  EXPECT_EQ(findArmatureData("ani_bullet_laser002")->size.w, 1);  // it is scaled by its length
}
