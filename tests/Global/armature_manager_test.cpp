#include "Global/Scene/ArmatureManager.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/device/bridges.h"
#include "platform/io/files.h"
#include "tests/support/files.h"

namespace {

int callsOf(std::string_view method) {
  int count = 0;
  for (const Bridge::Call& call : Bridge::calls()) count += call.method == method;
  return count;
}

TEST(ArmatureManager, SceneFilesGoWithTheSceneAndOthersStay) {
  ArmatureManager::loadSceneArmature("a.xml", "a.plist");
  ArmatureManager::loadSceneArmature("a.xml", "a.plist");
  ArmatureManager::loadSceneArmature("b.xml", "b.plist");
  ArmatureManager::loadGlobalArmature("b.xml", "b.plist");
  ArmatureManager::loadSceneArmature("b.xml", "b.plist");
  EXPECT_EQ(callsOf("loadArmatureFile"), 2);
  ArmatureManager::unloadSceneArmature();
  EXPECT_EQ(callsOf("unloadArmatureFile"), 1);
  EXPECT_FALSE(ArmatureManager::isInSceneList("a.xml"));
  EXPECT_TRUE(ArmatureManager::isInGlobalList("b.xml"));
}

TEST(PListManager, RemembersTheFirstMissingPart) {
  std::filesystem::create_directories(KEngine::getWritablePath() + "plist");
  for (const char* part : {"plist/gun1.plist", "plist/gun2.plist", "plist/gun4.plist"}) putFile(part, "x");
  PListManager::loadTexturePackFile("plist", "gun");
  EXPECT_EQ(callsOf("loadTexturePackFile"), 2);
  putFile("plist/gun3.plist", "x");
  PListManager::unloadTexturePackFile("plist", "gun");
  EXPECT_EQ(callsOf("unloadTexturePackFile"), 2);
}

}  // namespace
