// A phone: its platform, with the channel's SDK, and its wide screen.
#pragma once

#include "platform/ui/director.h"
#include "server/PracticeSDK.h"
#include "tests/support/sdk.h"

/// Makes the device a phone. It must be there before the game starts: as a base class or member ahead of the
/// player.
struct Phone {
  explicit Phone(bool isPhone = true) {
    if (!isPhone) return;
    runOn(GlobalDefine::Platform::PLATFORM_ANDROID);
    PracticeSDK::install();
    Director::setFrameSize({2340, 1080});
  }
};
