// The result of a battle is on its way when the connection goes, at whatever moment: it counts, and counts
// once.
#include <gtest/gtest.h>

#include "tests/support/play.h"

namespace {
using namespace ProtocolDefine;

TEST(LostResult, IsAnsweredOnceWheneverTheConnectionGoes) {
  Play play;
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown(); }, 10));
  int answers = 0;
  ProtocolProcessorCommon::regOne(TDDEKARON_FinishDodgeDekaronOk, callback([&] { ++answers; }));
  play.server.setDelay(0.1);

  int repeated = 0;
  for (int frames = 0; frames < 10; ++frames) {
    SCOPED_TRACE(frames);
    answers = 0;
    play.server.forgetReceived();
    ProtocolProcessorCommon::send_ProtocolProcessor(
        TDDEKARON_FinishDodgeDekaron,
        table({{"nWaveCount", frames}, {"vnShopItemIds", list()}, {"vnShopItemNums", list()}}));
    play.run(frames / 30.0);
    play.server.cut();
    play.run(5);
    EXPECT_EQ(answers, 1);
    EXPECT_TRUE(play.isInTown());
    const size_t sent = play.server.received(TDDEKARON_FinishDodgeDekaron).size();
    EXPECT_LE(sent, 2u);
    repeated += sent == 2;
  }
  EXPECT_GT(repeated, 2);
}
}  // namespace
