#include "platform/device/bridges.h"

#include <gtest/gtest.h>

#include "platform/device/audio.h"
#include "platform/ui/director.h"

TEST(Bridge, RecordsCallsAndGivesWhatTheScriptSays) {
  // A call without a scripted answer returns nil but is recorded all the same.
  EXPECT_TRUE(Bridge::call("JuxQinJiaIMInterface", "login", "{}", nil, 3).isNil());
  const Bridge::Call* login = Bridge::lastCall("JuxQinJiaIMInterface", "login");
  ASSERT_TRUE(login);
  EXPECT_EQ(login->args->get(1).text(), "{}");
  // Arguments count from 1 and a nil keeps its place, so the 3 after it is the third.
  EXPECT_EQ(login->args->get(3).integer(), 3);
  EXPECT_FALSE(Bridge::lastCall("JuxQinJiaIMInterface", "logout"));

  Bridge::answer("IosToolInterface", "getIDFA", "id");
  // An answer may be a plain value or a function, which is run with the arguments of the call.
  Bridge::answer("Sum", "of", callback([](int a, int b) { return a + b; }));
  EXPECT_EQ(Bridge::call("IosToolInterface", "getIDFA").text(), "id");
  EXPECT_EQ(Bridge::call("Sum", "of", 2, 3).integer(), 5);
  Bridge::reset();
  EXPECT_EQ(Bridge::call("IosToolInterface", "getIDFA").text(), "");
  // The reset dropped the recorded calls as well as the answers; only the call just above is left.
  EXPECT_EQ(Bridge::calls().size(), 1u);
}

TEST(Bridge, WhoeverWaitsIsAnsweredInTheNextFrame) {
  int ended = 0;
  Bridge::call("JuxMediaPlayerInterface", "playLocalVideo", "video/video.mp4", true, false,
               callback([&] { ++ended; }));
  EXPECT_EQ(ended, 0);
  Director::frame(0.1);
  // The second frame shows that the callback runs once and is not kept.
  Director::frame(0.1);
  EXPECT_EQ(ended, 1);
}

TEST(Bridge, PendingNotificationsEndWithCancelAll) {
  auto notify = [](int id) {
    Bridge::call("JuxLocalPushInterface", "createNotify", id, "title", "body", 1,
                 JuxLocalPushInterface::pushTypeDay, "12:00:00", JuxLocalPushInterface::cycleDay);
  };
  notify(1);
  Bridge::call("JuxLocalPushInterface", "cancelAll");
  notify(2);
  notify(3);
  ASSERT_EQ(JuxLocalPushInterface::pending().size(), 2u);
  // Only the notifications made after cancelAll are left, in order of creation; argument 1 is the
  // id.
  EXPECT_EQ(JuxLocalPushInterface::pending()[0]->get(1).integer(), 2);
}

TEST(SdkAdapter, ExistsOnlyWhenOfferedAndAnswersByScript) {
  EXPECT_FALSE(JuxPlAdapterManager::createAdapter("Channel"));
  Bridge::answer("JuxPlAdapterManager", "createAdapter",
                 callback([](std::string name) { return name == "Channel"; }));
  EXPECT_FALSE(JuxPlAdapterManager::createAdapter("Other"));
  Ref<PlAdapter> sdk = JuxPlAdapterManager::createAdapter("Channel");
  ASSERT_TRUE(sdk);

  std::vector<std::string> answers;
  auto keep = callback([&](const std::string& json) { answers.push_back(json); });
  // A later answer goes to the callback of the call, while a plain one is what
  // callMethodByNameReturn returns at once.
  Bridge::answerLater("Channel", "login", R"({"Return":"success"})");
  Bridge::answer("Channel", "getVersion", "1.2");
  sdk->callMethodByName("login", keep, "{}");
  sdk->callMethodByName("logout", Callback(), "");
  sdk->setCallbackByName("switched", keep);
  sdk->report("switched", "a");
  sdk->report("switched", "b");
  // No callback is set under this name, so the report is dropped.
  sdk->report("unknown", "c");
  EXPECT_EQ(sdk->callMethodByNameReturn("getVersion", ""), "1.2");
  EXPECT_TRUE(answers.empty());
  Director::frame(0.1);
  // The login answer and both reports wait for the frame and then arrive in the order in which
  // they were made.
  EXPECT_EQ(answers, (std::vector<std::string>{R"({"Return":"success"})", "a", "b"}));

  EXPECT_EQ(JuxPlAdapterManager::find("Channel"), sdk.get());
  JuxPlAdapterManager::destroyAdapter(sdk->getId());
  // The local reference still holds the adapter, but the manager no longer finds it.
  EXPECT_FALSE(JuxPlAdapterManager::find("Channel"));
}

TEST(Audio, WhatIsSwitchedOffIsSilent) {
  KScpAudio::playBackgroundMusic("town.mp3", true);
  KScpAudio::setMusicOpen(false);
  EXPECT_EQ(KScpAudio::currentMusic(), "");
  // Music requested while switched off is remembered, so switching on starts this piece and not
  // the earlier one.
  KScpAudio::playBackgroundMusic("battle.mp3", true);
  KScpAudio::setMusicOpen(true);
  EXPECT_EQ(KScpAudio::currentMusic(), "battle.mp3");
  KScpAudio::pauseBackgroundMusic();
  EXPECT_EQ(KScpAudio::currentMusic(), "");

  int rain = KScpAudio::playEffect("rain.mp3", true);
  int shot = KScpAudio::playEffect("shot.mp3", false);
  KScpAudio::setEffectOpen(false);
  // A muted effect still gets a new, higher id, but it is not listed: two played effects remain
  // below, not three.
  EXPECT_GT(KScpAudio::playEffect("shot.mp3", false), shot);
  KScpAudio::setEffectOpen(true);
  EXPECT_EQ(KScpAudio::playedEffects().size(), 2u);
  // The looping effect outlasts switching off and on; it ends only when stopped by its id.
  EXPECT_EQ(KScpAudio::loopingEffects().size(), 1u);
  KScpAudio::stopEffect(rain);
  EXPECT_TRUE(KScpAudio::loopingEffects().empty());
}
