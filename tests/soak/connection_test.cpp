// A connection that fails in every way, again and again. As soon as it could work, it does.
//   ROUNDS=500 SEED=7 build/release/tests --gtest_filter='BadConnection*' looks longer.
#include <cstdlib>

#include "Protocol/ProtocolProcessorCommon.h"
#include "core/error.h"
#include "core/random.h"
#include "tests/support/errors.h"
#include "tests/support/login.h"

namespace {
using namespace ProtocolDefine;

int setting(const char* name, int usual) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : usual;
}

class BadConnection : public LoginFixture {
 protected:
  BadConnection() {
    expectErrors();  // the scenes have no maps here
    Random::seed(static_cast<uint64_t>(setting("SEED", 1)));
  }

  /// A request that must not get lost.
  void sendResult() {
    guarded([this] {
      ProtocolProcessorCommon::send_ProtocolProcessor(
          TDDEKARON_FinishDodgeDekaron,
          table({{"nWaveCount", ++lastResult}, {"vnShopItemIds", list()}, {"vnShopItemNums", list()}}));
    });
  }
  bool hasArrived(int result) {
    for (const auto& fields : server.received(TDDEKARON_FinishDodgeDekaron))
      if (fields->get("nWaveCount") == Value(result)) return true;
    return false;
  }

  void answerBox() {
    if (!boxes.empty()) std::exchange(boxes, {}).back().answer(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  }
  void somethingHappens() {
    switch (Random::whole(0, 8)) {
      case 0:
        happened += "cut ";
        return server.cut();
      case 1:
      case 2: {
        const bool silent = Random::whole(0, 1);
        happened += silent ? "silent " : "speaks ";
        return server.setSilent(silent);
      }
      case 3:
        isNetDown = Random::whole(0, 1);
        happened += isNetDown ? "netdown " : "netup ";
        return;
      case 4:
        happened += "confirm ";
        return answerBox();
      case 5:
        happened += "scene ";
        boxes.clear();  // they go with it
        showScene(Random::whole(0, 1) ? "SceneTown" : "SceneBattle");
        return;
      case 6:
        happened += "wait ";
        return run(Random::whole(1, 20));
      case 7:
        happened += "result ";
        return sendResult();
      default:
        happened += "- ";
        run(0.1 * Random::whole(1, 10));
    }
  }
  void allIsWellAgain() {
    server.setSilent(false);
    isNetDown = false;
  }

  int lastResult = 0;
  std::string happened;
};

TEST_F(BadConnection, TheGameGoesOn) {
  enterGame("anna");
  for (int left = setting("ROUNDS", 5); left > 0; --left) {
    happened.clear();
    for (int i = 0; i < 30; ++i) somethingHappens();
    allIsWellAgain();
    run(1);
    sendResult();
    for (int i = 0; i < 10 && !hasArrived(lastResult); ++i) {
      run(3);
      answerBox();
    }
    ASSERT_TRUE(hasArrived(lastResult)) << happened;
    ASSERT_TRUE(steps.empty()) << happened;  // he has never left
  }
}

TEST_F(BadConnection, APlayerGetsIntoTheGame) {
  Roles::create(server.memory(), "anna", 1, "Anna", 1)->set("bIsNew", false);
  for (int left = setting("ROUNDS", 5); left > 0; --left) {
    happened.clear();
    steps.clear();
    showScene("SceneLogin");
    signIn("anna");
    for (int i = 0; i < 12 && steps.empty(); ++i) {
      if (Random::whole(0, 3) == 0) LoginProcess::startGame();
      if (const int event = Random::whole(0, 3); event == 0)
        server.cut();
      else if (event == 1)
        server.setSilent(Random::whole(0, 1));
      else if (event == 2)
        isNetDown = Random::whole(0, 1);
      run(0.1 * Random::whole(0, 30));
    }
    allIsWellAgain();
    run(1);
    if (steps.empty()) LoginProcess::startGame();
    run(8);
    ASSERT_EQ(steps, std::vector<std::string>{"town"}) << "round " << left;
  }
}
}  // namespace
