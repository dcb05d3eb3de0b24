/*
 * Pins a few numeric group and message ids, so that a changed number fails here before messages
 * are misread.
 */
#include "Protocol/ProtocolDefine.h"

#include <gtest/gtest.h>

TEST(ProtocolDefine, NamesGroupsAndMessages) {
  EXPECT_EQ(ProtocolDefine::MAIN_TASK, 20);
  EXPECT_EQ(ProtocolDefine::TASK_CommitTask, (MessageId{20, 5}));
  EXPECT_EQ(ProtocolDefine::ERROR_ProtocolError, (MessageId{127, 127}));
  EXPECT_EQ(ProtocolDefine::SYSTEM_ShakeHands, (MessageId{80, 4}));  // used in both directions
}
