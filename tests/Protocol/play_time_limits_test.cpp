/*
 * Plays through hours of game time in steps of ten seconds and notes when the play-time rule opens
 * a box. The rule comes from the build's configuration or from the SDK, and the time played and
 * rested is kept in a save file between logins. A test therefore chooses the rule, saves times if
 * it needs them, calls doIndulgeLoginIn() and only then plays or asks whether the login is
 * allowed. Files are written with a delay, so frames must pass before a saved time can be relied
 * on.
 */
#include "Protocol/Player/PlayTimeLimits.h"

#include <gtest/gtest.h>

#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Timer.h"
#include "Global/View/Tips.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "tests/support/files.h"
#include "tests/support/finger.h"

namespace {

constexpr int64_t hour = 3600;

/// A player under a play-time rule, whose boxes are noted.
class PlayTimeLimits : public testing::Test {
 protected:
  PlayTimeLimits() {
    GlobalChkRecordScheduler::startRecordScheduler();  // writes the files
    // The answer is kept and not called, so a box stays open until a test answers it.
    Tips::screen().openBox = [this](Tips::Kind, std::string_view text, const Callback& answer, const Value&) {
      boxes.push_back({played, std::string(text)});
      answered = answer;
    };
    // These callbacks read the members when they are called, so a test can still set sdkRule and
    // age after the constructor has run.
    NamedFunctions::replace("SDKManager:getConfigValue",
                            callback([this](std::string_view) { return sdkRule ? "true" : ""; }));
    NamedFunctions::replace("SDKManager:accountOthers",
                            callback([this](std::string_view, const Callback& answer) {
                              answer(toJson(table({{"status", age}})));
                            }));
  }
  static void useBuildRule(const std::string& level) {
    putFile("project.conf", "<c><NeedIndulge>" + level + "</NeedIndulge></c>");
  }

  void play(int64_t seconds) {
    // The check comes before the step is added, so a box is noted with the time played until then.
    // A span that is no multiple of ten is rounded up to the next step.
    for (const int64_t end = played + seconds; played < end; played += 10) {
      PlayerProcess::doIndulgeChk();
      Director::frame(10);
    }
  }
  /// Play time at each box, to the minute.
  std::vector<int64_t> minutesOfBoxes() const {
    std::vector<int64_t> minutes;
    // Rounds to the nearest minute: a box at 10790 seconds counts as 180, not 179.
    for (const auto& box : boxes) minutes.push_back((box.played + 30) / 60);
    return minutes;
  }

  /// Files wait in a queue that writes one a second.
  static void letFileBeWritten() {
    // Three seconds in all, enough for a few files.
    for (int i = 0; i < 30; ++i) Director::frame(0.1);
  }
  /// The save file of somebody who played for so long and stopped so many seconds ago.
  static void saveTime(int64_t online, int64_t rest, int64_t offline = 0) {
    // A negative rest puts the stop into the future, as if the clock had been set back since.
    const int64_t stopped = Clock::seconds() - rest;
    GlobalFunc::writeFile(table({{"nLastOnLineRecordTime", stopped},
                                 {"nLastOffLineRecordTime", stopped},
                                 {"nOnLineTime", online},
                                 {"nOffLineTime", offline}}),
                          "PlayerPreventIndulge");
    letFileBeWritten();
  }
  static int64_t counted(const char* name) {
    return static_cast<int64_t>(GlobalData.m_tPlayerPreventIndulge->get(name).number());
  }

  struct Box {
    int64_t played;
    std::string text;
  };
  std::vector<Box> boxes;
  // Belongs to the latest box only; each new box replaces it.
  Callback answered;
  int64_t played = 0;
  bool sdkRule = false;
  int age = 1;  // a minor
};

// Runs without the fixture, so the game's own box opens, and agreeing to it must lead to the login
// scene.
TEST(PlayTime, OfTheTrialRuleEndsInTheTownOfARealServer) {
  putFile("project.conf", "<c><NeedIndulge>2</NeedIndulge></c>");
  Finger player(20);
  ASSERT_TRUE(player.runUntil([] { return PopUp::top(); }, 200));
  player.agree();
  EXPECT_TRUE(player.runUntil([] { return GlobalFunc::isSceneRunning("SceneLogin"); }, 5));
}
}  // namespace

TEST_F(PlayTimeLimits, TheBuildsRuleEndsPlayAfterThreeHours) {
  useBuildRule("1");
  bool left = false;
  // Stands in for the login scene with an empty frame, to note that play was left.
  NamedFunctions::replace("SceneLogin:createElement", callback([&] {
                            left = true;
                            return HXUIFrame::create();
                          }));
  PlayerProcess::doIndulgeLoginIn();
  // 331 minutes: boxes come every half hour from the third hour on and every quarter after the
  // fifth. The extra minute lets the one at 330 appear.
  play(5 * hour + 1860);
  EXPECT_EQ(minutesOfBoxes(), (std::vector<int64_t>{180, 210, 240, 270, 300, 315, 330}));
  EXPECT_EQ(boxes[0].text, "您已累计游戏3小时,将强制下线");
  answered(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  EXPECT_TRUE(left);
}

TEST_F(PlayTimeLimits, TheTrialRuleIsQuick) {
  useBuildRule("2");
  PlayerProcess::doIndulgeLoginIn();
  // Just over four minutes, enough for a box after two minutes and one in each minute that
  // follows.
  play(250);
  EXPECT_EQ(minutesOfBoxes(), (std::vector<int64_t>{2, 3, 4}));
}

TEST_F(PlayTimeLimits, AMinorRestsBeforeTheNextLogin) {
  useBuildRule("1");
  // Three hours of play call for 300 minutes of rest, counted from the stop plus any offline time
  // saved before. 12000 seconds are 200 minutes and leave 100; with 5970 more, 30 seconds are left
  // and shown as 1 minute. A full rest, in one piece or as 1 and 4 hours, sets the online time to
  // 0. A stop in the future counts as no rest.
  struct {
    int64_t online, rest, offline;
    const char* refusal;
    int64_t onlineAfter;
  } cases[] = {
      {3 * hour - 1, 60, 0, "", 3 * hour - 1},
      {3 * hour, 60, 0, "您已累计游戏3小时,请休息299分钟后再登陆", 3 * hour},
      {10900, 12000, 0, "您已累计游戏3小时,请休息100分钟后再登陆", 10900},
      {10900, 12000, 5970, "您已累计游戏3小时,请休息1分钟后再登陆", 10900},
      {10900, 5 * hour, 0, "", 0},
      {10900, hour, 4 * hour, "", 0},
      {10900, -hour, 0, "您已累计游戏3小时,请休息300分钟后再登陆", 10900},  // the clock was set back
  };
  for (const auto& c : cases) {
    boxes.clear();
    saveTime(c.online, c.rest, c.offline);
    const int64_t waited = c.rest;
    // Takes up the saved times, so it must come before the check that judges them.
    PlayerProcess::doIndulgeLoginIn();
    const bool allowed = PlayerProcess::doIndulgeChkLogin();
    EXPECT_EQ(boxes.empty() ? "" : boxes[0].text, c.refusal) << c.online << " " << waited;
    EXPECT_EQ(allowed, boxes.empty());
    EXPECT_EQ(counted("nOnLineTime"), c.onlineAfter);
  }
}

TEST_F(PlayTimeLimits, WhoIsSentToRestHalfAMinuteEarlyMustRest) {
  useBuildRule("1");
  // 25 seconds short of the limit, a single check already opens the box. The next login must be
  // refused as well, although less than three hours were really played.
  saveTime(3 * hour - 25, 0);
  PlayerProcess::doIndulgeLoginIn();
  play(10);
  EXPECT_EQ(boxes.size(), 1u);
  letFileBeWritten();
  PlayerProcess::doIndulgeLoginIn();
  EXPECT_FALSE(PlayerProcess::doIndulgeChkLogin());
}

TEST_F(PlayTimeLimits, WhileThePhoneSleepsAMinorRests) {
  useBuildRule("1");
  PlayerProcess::doIndulgeLoginIn();
  // Four hours of play would pass the limit, but the two naps add up to six hours of rest, more
  // than the five needed, so the count starts again.
  for (int naps = 0; naps < 2; ++naps) {
    play(hour);
    Clock::advance(static_cast<double>(3 * hour));
  }
  play(2 * hour);
  EXPECT_TRUE(boxes.empty());
  EXPECT_LE(counted("nOnLineTime"), 2 * hour);
}

TEST_F(PlayTimeLimits, PlayIsCountedOnceAMinuteAndKept) {
  useBuildRule("1");
  GlobalData.m_tTeach.m_bTeach = true;
  PlayerProcess::doIndulgeLoginIn();
  play(3 * hour + 600);
  EXPECT_TRUE(boxes.empty());  // not during the tutorial
  // Time is added in portions, so the count may lag a little behind the 600 seconds played.
  EXPECT_GE(counted("nOnLineTime"), 3 * hour + 500);
  letFileBeWritten();
  // Drops the state in memory, so that the refusal can only come from the file written just
  // before.
  GlobalData.unInit();
  PlayerProcess::doIndulgeLoginIn();
  EXPECT_FALSE(PlayerProcess::doIndulgeChkLogin());
}

TEST_F(PlayTimeLimits, TheRuleOfAnSDKOnlyWarns) {
  // With 0 the build has no rule of its own, and the answers of the SDK decide.
  useBuildRule("0");
  sdkRule = true;
  PlayerProcess::doIndulgeLoginIn();
  play(5 * hour + 60);
  EXPECT_EQ(minutesOfBoxes(), (std::vector<int64_t>{180, 210, 240, 270, 300}));
  // The texts speak of halved earnings after three hours and none after five, and not of a forced
  // logout.
  EXPECT_EQ(boxes.front().text, "累计游戏时间超过3小时，游戏收益（经验，金钱）减半");
  EXPECT_EQ(boxes.back().text, "累计游戏时间超过5小时，游戏收益为0");

  letFileBeWritten();
  PlayerProcess::doIndulgeLoginOut();
  // Logging out stamps the offline time later than the last online one; five hours on, the login
  // counts from 0 again.
  EXPECT_GT(counted("nLastOffLineRecordTime"), counted("nLastOnLineRecordTime"));
  letFileBeWritten();
  Clock::advance(static_cast<double>(5 * hour));
  PlayerProcess::doIndulgeLoginIn();
  EXPECT_EQ(counted("nOnLineTime"), 0);
}

TEST_F(PlayTimeLimits, AnAdultIsLeftAlone) {
  useBuildRule("0");
  sdkRule = true;
  age = 2;
  PlayerProcess::doIndulgeLoginIn();
  play(6 * hour);
  EXPECT_TRUE(boxes.empty());
  // Six hours were played, yet the count must not grow past three hours and a minute.
  EXPECT_LE(counted("nOnLineTime"), 3 * hour + 60);
}
