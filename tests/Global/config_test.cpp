#include "Global/Config/Config.h"

#include <gtest/gtest.h>

#include <set>

#include "Global/Config/VersionFiles.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "core/error.h"
#include "platform/io/settings.h"
#include "tests/support/files.h"

namespace {

const std::vector<std::string_view> fileTypes{
    // settings, sign-in, the player's own
    "AudioConf", "PlayerSysConf", "ThirdAuthorizeInfo", "LastLoginInfo", "RoleInfo", "PlayerPreventIndulge",
    "LocalPushInfo", "ChatInfo", "PayInfo", "LastPayInfo", "ActivityClickFile",
    // server tables
    "NpcTemplateFile", "NpcExParamFile", "NpcPropertyFile", "GunFeatureFile", "BulletGroupFile", "BulletFile",
    "BarrageListFile", "MineEnemyFile", "SkillBuffTotalFile", "SkillBuffDateFile", "BufferListFile",
    "SkillFile", "EquipSuitListFile", "PlayerVipPrivilegesMax",
    // level data
    "MapSaveSectionFile", "MapSavePointFile", "MapSaveSectionDataFile", "BioPointFile", "ArenaPointFile",
    "TDPointFile", "ConsortiaPointFile", "RollPointFile", "ElitePointFile", "PVPPointFile", "MinePointFile",
    "WarBossPointFile", "WarSubBossPointFile", "WarBuffPointFile", "ArenaChallengePointFile",
    "MyStarPointFile",
    // and when it changed
    "MapSaveSectionDataUpdateTime", "BioPointUpdateTime", "ArenaPointUpdateTime", "TDPointUpdateTime",
    "ConsortiaPointUpdateTime", "RollPointUpdateTime", "ElitePointUpdateTime", "PVPUpdateTime",
    "MineUpdateTime", "WarBossUpdateTime", "WarSubBossUpdateTime", "WarBuffUpdateTime",
    "ArenaChallengeUpdateTime", "MyStarUpdateTime"};

std::string pathOf(std::string_view type, const std::vector<std::string>& names = {},
                   const std::vector<std::string>& paths = {}) {
  auto info = Config::getSaveFileInfo(type, names, paths);
  return info ? info->sFilePath + "/" + info->sFileName : "";
}

TEST(SaveFileInfo, NoTwoTypesShareAFile) {
  std::set<std::string> paths;
  for (std::string_view type : fileTypes)
    EXPECT_TRUE(paths.insert(pathOf(type, {"1", "1"}, {"1"})).second) << type;
  EXPECT_FALSE(paths.contains(""));
}

TEST(SaveFileInfo, ArgumentsFillNameAndFolder) {
  EXPECT_EQ(pathOf("AudioConf"), "SaveData/Aunf9_AudioConf.dat");
  EXPECT_EQ(pathOf("SkillFile", {"101", "3"}, {"101"}), "SaveData/skill/101/Skle9_SkillFile_101_3.dat");
  EXPECT_EQ(pathOf("SkillFile", {"%s", "3"}, {"101"}), "SaveData/skill/101/Skle9_SkillFile_%s_3.dat");
}

TEST(SaveFileInfo, EachRoleHasItsOwnFiles) {
  EXPECT_EQ(pathOf("PlayerSysConf"), "SaveData/Plnf13_PlayerSysConf.dat");
  NetGlobalData.m_tLastLoginInfo = table({{"serviceId", 12}});
  GlobalData.m_tPlayerInfo =
      Record::create("PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerId", 345}})}}));
  EXPECT_EQ(pathOf("PlayerSysConf"), "SaveData/12/345/Plnf13_PlayerSysConf.dat");
  EXPECT_EQ(pathOf("AudioConf"), "SaveData/Aunf9_AudioConf.dat");
}

TEST(SaveFileInfo, WhatIsKeptOfAJoinedServerLiesApart) {
  const std::string own = pathOf("MapSaveSectionFile", {"1"}), sound = pathOf("AudioConf");
  for (const auto& [server, folder] : {std::pair{"192.168.1.20:8080", "192.168.1.20_8080"},
                                       {"[fe80::1]:8080", "[fe80__1]_8080"},
                                       {"../../x:1", ".._.._x_1"}}) {
    Settings::set("joinedServer", server);
    EXPECT_EQ(pathOf("MapSaveSectionFile", {"1"}), "joined/" + std::string(folder) + "/" + own);
    EXPECT_EQ(pathOf("AudioConf"), sound) << "it is the device's";
  }
}

/// Map names come from the server.
TEST(SaveFileInfo, ArgumentsStayBelowTheFolder) {
  for (const char* name : {"../../x", "a/b", "a\\b", ".."}) {
    EXPECT_FALSE(Config::getSaveFileInfo("ElitePointFile", {name})) << name;
    EXPECT_FALSE(Config::getSaveFileInfo("SkillFile", {"1", "1"}, {name})) << name;
  }
  EXPECT_FALSE(Config::getSaveFileInfo("NoSuchType"));
}

TEST(Config, KnowsItsKeys) {
  EXPECT_EQ(Config::get("m_nHandshakeInterval"), Value(10));
  EXPECT_EQ(Config::get("m_sSecretKey2").text().size() % 4, 0u);
  EXPECT_TRUE(Config::get("m_sTestThirdUuid").isNil());
  EXPECT_THROW(Config::get("m_nHandShakeInterval"), ScriptError);
  EXPECT_GE(Config::getIpdServList()->length(), 1);
}

TEST(Config, ANeededKeyIsMissedAtTheStart) {
  EXPECT_NO_THROW(Config::checkKeys());
  for (const char* key : {"m_sProtocolKey", "m_sBlobKey"}) {
    const Value usual = Settings::get(key);
    Settings::set(key, "");
    EXPECT_THROW(Config::checkKeys(), ScriptError) << key;
    Settings::set(key, usual);
  }
}

/// They can redirect the client, so a shipped build ignores them.
TEST(Config, OverridesCountInDevelopmentBuildsOnly) {
  putFile("debug.conf", R"({"chgServerType": "3", "UPDATE": [{"address": "http://x"}]})");
  Config::isDevelopmentBuild = false;
  EXPECT_TRUE(Config::getTestInfo("chgServerType").isNil());
  Config::isDevelopmentBuild = true;
  EXPECT_EQ(Config::getServerData("serverType"), "3");
  EXPECT_EQ(Config::getUpdateServList()->get(1)["address"], "http://x");
}

TEST(VersionFiles, TheUpdateCountsBeforeTheInstallation) {
  putFile("InstallVersion.xml", R"(<v installversion="1.2.3.4" updateversion="1.2.3" channelid=""/>)");
  EXPECT_EQ(InstallVersionInfo::getInstallVersion(), "1.2.3");
  EXPECT_EQ(InstallVersionInfo::getUpdateXmlUpdateVersion(), "1.2.3");
  EXPECT_EQ(InstallVersionInfo::getChannelId(), "0");
  EXPECT_EQ(InstallVersionInfo::getExtVersions().install, "");
  putFile("UpdateVersion.xml", R"(<v installversion="" updateversion="1.4.0" channelid="1230"/>)");
  EXPECT_EQ(Config::getServerData("version"), "1.4.0");
  EXPECT_EQ(Config::getServerData("channel"), "1230");
}

TEST(LangMgr, FormatsAnything) {
  EXPECT_EQ(LangMgr::format("TEXT_OPENMSG_MATCH", "宠物", 12), "宠物将在12级开启");
  EXPECT_EQ(LangMgr::format("no such text %d", 3), "no such text 3");
  EXPECT_EQ(LangMgr::formatValues("%d% 100%% %s %s", std::vector<Value>{2.9, nil}), "2% 100% nil %s");
  EXPECT_EQ(LangMgr::wndName("Arena"), "竞技场");
}

}  // namespace
