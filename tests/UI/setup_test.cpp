#include <gtest/gtest.h>

#include "Global/Device/AudioMgr.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "UI/SetUp/WndSetUp.h"
#include "platform/ui/driver.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
ON_LOAD(addWindows({{"WndSetUp", WndSetUp::openWnd}});)

using SetUpTest = LoginFixture;

TEST_F(SetUpTest, WhatIsSwitchedHoldsAtTheNextStart) {
  AudioMgr::init();
  enterGame("anna");
  WndSetUp::openWnd();
  for (const char* box : {"checkAim_WndSetUp", "checkParticles_WndSetUp", "checkMusic_CellAudioSwitches"})
    ASSERT_TRUE(Driver::tap(box));
  GlobalFunc::writeWaitingFiles();

  GlobalData.m_tPlayerSysSetUp = {};
  AudioMgr::setMusicOpen(true);
  GlobalFunc::readPlayerSysConf();
  GlobalFunc::readAudioConf();
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sShotMode, "MANU");
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sEffect, "SPEC");
  EXPECT_EQ(GlobalData.m_tPlayerSysSetUp.sParticly, "NORMAL");
  EXPECT_FALSE(AudioMgr::getIsMusicOpened());
}
}  // namespace
