#include <gtest/gtest.h>

#include "ClientData/Record.h"
#include "Global/State/GlobalData.h"
#include "UI/Talk/WndTalking.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"

namespace {
using GlobalDefine::TaskStatus::CANACCEPT;

class WndTalkingTest : public testing::Test {
 protected:
  WndTalkingTest() {
    GlobalData.m_tPlayerInfo = Record::create(
        "PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerId", 5}, {"m_sPlayerName", "Anna"}})}}));
    NamedFunctions::replace("TaskProcess:setSpeakText", callback([](const Value&) {
                              GlobalData.m_tTaskGuideInfo = nullptr;  // as the service does
                              return list({list({"NPC", "Hello."}), list({"Player", "Hello!"})});
                            }));
    for (auto did : {"commitTask", "receiveTask"})
      NamedFunctions::replace("TaskProcess:" + std::string(did),
                              callback([this, did](const Value&) { steps += did; }));
    showScene("SceneTown");
  }
  void talk(const Value& talkTime = nil) {
    GlobalData.m_tNPCTalkInfo = NPCTalkInfo{"2008", "Pet", "", {}};
    WndTalking::onOpenWndDetailForNew(nil, callback([this] {
                                        EXPECT_FALSE(WndTalking::isExist());
                                        EXPECT_FALSE(GlobalData.m_tNPCTalkInfo);
                                        ++ends;
                                      }),
                                      nil, talkTime);
    EXPECT_TRUE(WndTalking::isExist());
    EXPECT_TRUE(GlobalData.m_bOpenTalkDetailWnd);
  }
  static std::string shown() {
    return static_cast<HXUILabel&>(WndTalking::instance()->child("txtTalk")).getText();
  }
  static Ref<Record> task(int id, int status) {
    return Record::create("PlayerTaskInfo", table({{"m_nTaskId", id}, {"m_nTaskStatus", status}}));
  }
  void comeNear(const Value& ownLines = nil) {
    GlobalData.m_tNPCTalkInfo = NPCTalkInfo{"1_5", "Guard", "", ownLines};
    WndTalking::onOpenWndShort()->onShowDetail();
  }

  int ends = 0;
  std::string steps;
};

TEST_F(WndTalkingTest, PlaysItsLinesAndCallsBackOnce) {
  auto guide = GlobalData.m_tTaskGuideInfo = table({{"nType", 0}});
  talk();
  EXPECT_EQ(GlobalData.m_tTaskGuideInfo, guide);
  EXPECT_EQ(shown(), "Hello.");
  tap({500, 300});
  EXPECT_EQ(shown(), "Hello!");
  EXPECT_EQ(ends, 0);
  tap({500, 300});
  runFor(1);
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(GlobalData.m_bOpenTalkDetailWnd);
}

TEST_F(WndTalkingTest, CallsBackOnceHoweverItIsClosed) {
  struct {
    const char* how;
    std::function<void()> close;
  } const ways[] = {
      {"skipped",
       [] {
         tap({720, 48});
       }},
      {"refused by the server", WndTalking::onCloseWndOut},
      {"from a test", [] { WndTalking::instance()->dismiss(0); }},
      {"removed", [] { WndTalking::instance()->root().removeFromParentAndCleanup(); }},
  };
  for (const auto& way : ways) {
    ends = 0;
    talk();
    way.close();
    runFor(0.1);
    EXPECT_EQ(ends, 1) << way.how;
  }
  ends = 0;
  talk(0.8);
  runFor(0.7);
  EXPECT_EQ(ends, 0);
  runFor(0.2);
  EXPECT_EQ(ends, 1) << "its time is over";

  NamedFunctions::replace("TaskProcess:setSpeakText", callback([] { return nil; }));
  talk();
  EXPECT_EQ(ends, 1);
  runFor(0.1);
  EXPECT_EQ(ends, 2) << "nothing to say";

  talk();
  showScene("SceneBattle");
  runFor(1);
  EXPECT_EQ(ends, 2) << "the scene has ended";
}

TEST_F(WndTalkingTest, AnNpcTakesWhatIsFinishedFirst) {
  const Value finished = task(1, 2), offered = task(2, CANACCEPT), taken = task(3, 1);
  Value ends = finished;
  NamedFunctions::replace("TaskProcess:isTaskFinishedByNpcId",
                          callback([&](std::string_view npc) { return npc == "1_5" ? ends : nil; }));
  NamedFunctions::replace("TaskProcess:getTaskListByNpcId", callback([&](std::string_view, const Value&) {
                            return list({taken, offered});
                          }));
  comeNear();
  EXPECT_EQ(steps, "");
  WndTalking::instance()->dismiss(0);
  EXPECT_EQ(steps, "commitTask");
  EXPECT_TRUE(std::exchange(GlobalData.m_bNPCTalkChg, false));

  ends = nil;
  comeNear();
  WndTalking::onCloseWndOut();  // not heard
  EXPECT_EQ(steps, "commitTask");
  comeNear();
  WndTalking::instance()->dismiss(0);
  EXPECT_EQ(steps, "commitTaskreceiveTask");
}

TEST_F(WndTalkingTest, AnNpcWithoutTasksSpeaksOfHimself) {
  comeNear(list({"Nice weather."}));
  EXPECT_EQ(shown(), "Nice weather.");
  WndTalking::instance()->dismiss(0);
  comeNear();
  runFor(0.1);
  EXPECT_FALSE(WndTalking::isExist());
  EXPECT_EQ(steps, "");
}
}  // namespace
