#include "Global/State/GlobalData.h"

#include <gtest/gtest.h>

#include "core/error.h"

namespace {

TEST(GlobalData, ReturnToLoginKeepsTheDeviceAndTheBuildOnly) {
  GlobalData.m_tDeviceInfo.sTokenId = "token";
  GlobalData.m_bIsAppstoeSDK = true;
  GlobalData.m_tMenuOpenStatus["Friend"] = true;
  GlobalData.m_tPlayerSysSetUp.sShotMode = "MANU";
  GlobalData.m_tRecordToDo.start();
  Ref<Table> heldByWindow = GlobalData.m_tIsNew;
  heldByWindow->set("bNewMail", true);

  GlobalData.unInit();

  EXPECT_EQ(GlobalData.m_tDeviceInfo.sTokenId, "token");
  EXPECT_TRUE(GlobalData.m_bIsAppstoeSDK);
  EXPECT_TRUE(GlobalData.m_tMenuOpenStatus.empty());
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sShotMode, "");
  EXPECT_FALSE(GlobalData.m_tRecordToDo.isRunning());
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewMail").isNil());
  EXPECT_EQ(heldByWindow->get("bNewMail"), Value(true));
}

TEST(GlobalData, MisspeltNamesNeverReadAsAbsent) {
  EXPECT_TRUE(GlobalData.m_tCountDown->get("nPlayerMobility").isNil());
  EXPECT_THROW(GlobalData.m_tCountDown->get("nPlayerMoblity"), ScriptError);
  EXPECT_THROW(GlobalData.m_tSysSetUp->set("nEnergytime", 5), ScriptError);
  EXPECT_THROW(newTaskGuideInfo()->get("type"), ScriptError);
}

}  // namespace
