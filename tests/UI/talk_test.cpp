#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/View/Tips.h"
#include "Records/Record.h"
#include "UI/Talk/WndTalking.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"
#include "tests/support/server.h"

namespace {
using namespace GlobalDefine::TaskStatus;
using namespace ProtocolDefine;

class WndTalkingTest : public testing::Test {
 protected:
  WndTalkingTest() {
    GlobalData.m_tPlayerInfo = Record::create(
        "PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerId", 5}, {"m_sPlayerName", "Anna"}})}}));
    showScene("SceneTown");
  }
  void talk(const Value& talkTime = nil) {
    GlobalData.m_tNPCTalkInfo = NPCTalkInfo{"2008", "Pet", "", {}};
    WndTalking::onOpenWndDetailForNew(spoken, callback([this] {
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
  /// Offered by the NPC 1_5, and ends with a talk to him.
  static Ref<Table> task(int id, int status) {
    return table({{"m_nTaskId", id},
                  {"m_nTaskStatus", status},
                  {"m_sReceiveNpcCode", "1_5"},
                  {"m_sSubmitNpcCode", "1_5"},
                  {"m_sTaskGuideValue", R"([{"type": 0, "NPCId": "1_5"}])"},
                  {"m_tTaskTarget", list({table({{"m_bIsFinish", status == FINISHED}})})},
                  {"m_nBattleNpcId", 5},
                  {"m_sBattleNpcContent", "Hello."},
                  {"m_sBattlePlayerContent", "Hello!"},
                  {"m_sBattleControrler", "0"}});
  }
  void comeNear(const Value& ownLines = nil) {
    GlobalData.m_tNPCTalkInfo = NPCTalkInfo{"1_5", "Guard", "", ownLines};
    WndTalking::onOpenWndShort()->onShowDetail();
  }

  /// The tasks' requests since the last call.
  std::vector<MessageId> asked() {
    std::vector<MessageId> requests;
    for (const auto& request : server.take())
      if (request.message.main == TASK_CommitTask.main) requests.push_back(request.message);
    Tips::hideLoading();
    return requests;
  }

  TestServer server;
  Value spoken = Record::create("PlayerTaskInfo", task(1, CANACCEPT));
  int ends = 0;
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

  spoken = nil;
  talk();
  EXPECT_EQ(ends, 1);
  runFor(0.1);
  EXPECT_EQ(ends, 2) << "nothing to say";

  talk();
  showScene("SceneBattle");
  runFor(1);
  EXPECT_EQ(ends, 2) << "the scene has ended";
}

TEST_F(WndTalkingTest, AnNpcTakesWhatIsFinishedThenHearsAReportThenOffers) {
  server.connect();
  const Ref<Table> tasks = list({task(1, CANACCEPT), task(2, ACCEPTED), task(3, FINISHED)});
  for (MessageId expected : {TASK_CommitTask, TASK_FinishTalkTask, TASK_ReceiveTask}) {
    GlobalData.m_tPlayerInfo->set("PlayerTask", table({{"m_tPlayerTaskInfoList", tasks}}));
    comeNear();
    WndTalking::onCloseWndOut();
    EXPECT_TRUE(asked().empty()) << "not heard";
    comeNear();
    WndTalking::instance()->dismiss(0);
    EXPECT_TRUE(std::exchange(GlobalData.m_bNPCTalkChg, false));
    EXPECT_EQ(asked(), std::vector{expected});
    tasks->removeAt(tasks->length());
  }
}

TEST_F(WndTalkingTest, AnNpcWithoutTasksSpeaksOfHimself) {
  comeNear(list({"Nice weather."}));
  EXPECT_EQ(shown(), "Nice weather.");
  WndTalking::instance()->dismiss(0);
  comeNear();
  runFor(0.1);
  EXPECT_FALSE(WndTalking::isExist());
}
}  // namespace
