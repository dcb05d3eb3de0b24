#include "Global/State/BattleMode.h"
#include "Protocol/Stages/MapProcess.h"

#include <gtest/gtest.h>

#include "Battle/BattleDefine.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"
#include "Protocol/Stages/TownPresence.h"
#include "UI/Item/WndGetReward.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "tests/support/errors.h"
#include "tests/support/player.h"
#include "tests/support/scene.h"

namespace {
using namespace ProtocolDefine;

/// A player who stands before stage 1002 of chapter 1.
struct MapProcessTest : testing::Test {
  MapProcessTest() {
    logIn({{"nCurrChapterId", 1}, {"nCurrPointsId", 1002}});
    server.connect();
    Modules::call("ProtocolProcessorPOINTS:regAll");
    server.take();
  }

  /// Chapters 1 to 3; the passed ones are open.
  void listChapters(int passed) {
    server.reply(POINTS_GetChapterListOk, {{"vnChapterId", list({1, 2, 3})},
                                           {"vbIsPass", list({passed > 0, passed > 1, passed > 2})},
                                           {"vnTotalStar", list({6, 6, 6})},
                                           {"vsUpdateTime", list({changedAt, changedAt, changedAt})},
                                           {"vnOpenFunctionCount", list({1, 0, 2})},
                                           {"vsOpenFunctionNumberIcon", list({"3", "1", "5"})}});
  }
  /// Of chapter 1 those up to the second, of chapter 2 whatever is left.
  void listStages() {
    server.reply(POINTS_GetPointsListOk, {{"vnChapterId", list({1, 2})},
                                          {"vnGroupNum", list({2, 9})},
                                          {"vnHasStar", list({3, 2})},
                                          {"vbIsFullStar", list({false, false})},
                                          {"vnPointsId", list({1001, 1002, 2001})},
                                          {"vsName", list({"gate", "yard", "mill"})},
                                          {"vnStar", list({3, 0, 2})},
                                          {"vbIsReceive", list({false, false, false})}});
  }
  /// "63/5 1002" for each request of the group since the last call.
  std::string asked() {
    std::string text;
    for (const auto& request : server.take()) {
      if (request.message.main != MAIN_POINTS) continue;
      text += (text.empty() ? "63/" : " 63/") + std::to_string(request.message.sub);
      if (request.message == POINTS_GetPointsInfo) text += " " + request.fields->get("nPointsId").toText();
    }
    return text;
  }
  static std::string stage(int section, int point) {
    return shown(MapProcess::getPoint(section, point), {"Name", "Star", "IsReceive", "IsClearance"});
  }
  static std::string current() {
    return shown(&playerRecord("MapSectionData"), {"MapCurSection", "MapCurPoint"});
  }

  TestServer server;
  std::string changedAt = "monday";
};
}  // namespace

// ---- chapters and stages after the login

TEST_F(MapProcessTest, AFreshInstallationLearnsAllThatThePlayerHasReached) {
  listChapters(0);
  EXPECT_EQ(asked(), "63/3");
  EXPECT_EQ(shown(MapProcess::getSection(1), {"IsShow", "HasStar"}), "IsShow=true HasStar=0");
  EXPECT_EQ(shown(MapProcess::getSection(2), {"IsShow"}), "IsShow=false");
  EXPECT_EQ(MapProcess::getSection(3)->get("SectionOpenFuncList").table().length(), 2);

  listStages();
  EXPECT_EQ(asked(), "63/5 1002");
  EXPECT_EQ(shown(MapProcess::getPoint(1, 1001), {"IsRecievePointAward"}), "IsRecievePointAward=true");
  EXPECT_EQ(stage(1, 1002), "Name=yard Star=0 IsReceive=false IsClearance=nil");
  EXPECT_EQ(stage(2, 2001), "Name=mill Star=2 IsReceive=false IsClearance=nil");
}

TEST_F(MapProcessTest, TheNextChapterOpensOnceTheCurrentOneIsPassed) {
  listChapters(1);
  EXPECT_EQ(shown(MapProcess::getSection(2), {"IsShow"}), "IsShow=true");
  EXPECT_EQ(shown(MapProcess::getSection(3), {"IsShow"}), "IsShow=false");
}

TEST_F(MapProcessTest, TheChapterAfterAPassedOneKeepsItsStages) {
  listChapters(1);
  listStages();
  GlobalFunc::writeWaitingFiles();
  listChapters(1);
  EXPECT_TRUE(MapProcess::getPoint(2, 2001));
}

TEST_F(MapProcessTest, ChaptersComeFromTheDeviceUnlessOneIsBehind) {
  listChapters(0);
  listStages();
  GlobalFunc::writeWaitingFiles();
  asked();

  listChapters(0);
  EXPECT_EQ(asked(), "");
  EXPECT_EQ(stage(1, 1002), "Name=yard Star=0 IsReceive=false IsClearance=nil");

  // On another device he has got further in the same chapter ...
  playerRecord("MapSectionData").set("MapCurPoint", 1003);
  listChapters(0);
  EXPECT_EQ(asked(), "63/3");

  // ... or into the next one, whose copy is of a time when it was closed.
  playerRecord("MapSectionData").set("MapCurSection", 2);
  playerRecord("MapSectionData").set("MapCurPoint", 2001);
  listChapters(1);
  EXPECT_EQ(asked(), "63/3");
}

TEST_F(MapProcessTest, ChaptersThatTheServerHasChangedComeAnew) {
  listChapters(0);
  listStages();
  GlobalFunc::writeWaitingFiles();
  asked();
  changedAt = "tuesday";
  listChapters(0);
  EXPECT_EQ(asked(), "63/3");
}

TEST_F(MapProcessTest, WhatWasWonAndClaimedOnAnotherDeviceShowsAndWhatElseIsKnownStays) {
  listChapters(0);
  listStages();
  Record& won = *MapProcess::getPoint(1, 1001);
  won.set("Star", 1);
  won.set("IsReceive", true);
  won.set("IsRecievePointAward", false);
  won.set("Remark", "known");
  MapProcess::getSection(1)->removeData("PassPointsList", {1002});  // he has got so far there
  listStages();
  EXPECT_EQ(shown(MapProcess::getPoint(1, 1001),
                  {"Star", "IsClearance", "IsReceive", "IsRecievePointAward", "Remark"}),
            "Star=3 IsClearance=true IsReceive=false IsRecievePointAward=true Remark=known");
  EXPECT_EQ(stage(1, 1002), "Name=yard Star=0 IsReceive=false IsClearance=nil");
}

TEST_F(MapProcessTest, AFormerRolesChapterIsDroppedWhenItsIdBeginsAgainOnANewServer) {
  listChapters(0);
  listStages();
  GlobalFunc::writeWaitingFiles();
  asked();
  playerRecord("MapSectionData").set("MapCurPoint", 1001);
  listChapters(0);
  EXPECT_EQ(asked(), "63/3");
  EXPECT_FALSE(MapProcess::getPoint(1, 1002));
}

TEST_F(MapProcessTest, APassedChapterOfAnotherRoleIsDropped) {
  playerRecord("MapSectionData").set("MapCurSection", 2);
  playerRecord("MapSectionData").set("MapCurPoint", 2001);
  listChapters(1);
  listStages();  // 1002 isn't won
  GlobalFunc::writeWaitingFiles();
  asked();
  listChapters(1);
  EXPECT_EQ(asked(), "63/3");
  EXPECT_FALSE(MapProcess::getPoint(1, 1002));
  EXPECT_TRUE(MapProcess::getPoint(2, 2001));
}

// ---- one stage

TEST_F(MapProcessTest, ADetailTellsWhatIsNewOfTheStage) {
  listChapters(0);
  listStages();
  MapProcess::requestGetPointsInfo(1, 1002);
  const Ref<Table> first = server.take().back().fields;
  EXPECT_EQ(first->get("sUpdateTime"), Value(MapProcess::_getCurTime()));

  server.reply(POINTS_GetPointsInfoOk, {{"bHasData", true},
                                        {"nChapterId", 1},
                                        {"sName", "orchard"},
                                        {"sUpdateTime", "monday"},
                                        {"nStar", 1},
                                        {"nChapterHasStar", 6},
                                        {"nRestTimes", 4},
                                        {"vnItemId", list({9001, 9002})},
                                        {"vbFinishStatus", list({true, false})},
                                        {"vsFinishContent", list({"win", "be quick"})}});
  const Record& point = *MapProcess::getPoint(1, 1002);
  EXPECT_EQ(shown(&point, {"Name", "Star", "CurChallengingTimes", "IsRecievePointAward"}),
            "Name=orchard Star=1 CurChallengingTimes=4 IsRecievePointAward=false");
  EXPECT_EQ(point.get("PointDropItem").table().length(), 2);
  EXPECT_EQ(point.get("FinishStarList")[2]["m_sFinishContent"], "be quick");
  EXPECT_EQ(shown(MapProcess::getSection(1), {"HasStar", "IsFullStar"}), "HasStar=6 IsFullStar=true");
  EXPECT_TRUE(MapProcess::getPoint(1, 1001)) << "the others stay";

  MapProcess::requestGetPointsInfo(1, 1002);
  EXPECT_EQ(server.take().back().fields->get("sUpdateTime"), "monday");
  server.reply(POINTS_GetPointsInfoOk, {{"nChapterId", 1}, {"nStar", 2}, {"nRestTimes", 3}});
  EXPECT_EQ(shown(MapProcess::getPoint(1, 1002), {"Name", "Star", "CurChallengingTimes"}),
            "Name=orchard Star=2 CurChallengingTimes=3");

  // A claim of the chest whose answer was lost: only the server knows of it.
  MapProcess::getPoint(1, 1002)->set("Star", 3);
  MapProcess::getPoint(1, 1002)->set("IsReceive", true);
  MapProcess::requestGetPointsInfo(1, 1002);
  server.reply(POINTS_GetPointsInfoOk, {{"nChapterId", 1}, {"nStar", 3}, {"bIsStarReceive", false}});
  EXPECT_EQ(shown(MapProcess::getPoint(1, 1002), {"IsReceive", "IsRecievePointAward"}),
            "IsReceive=false IsRecievePointAward=true");

  server.reply(POINTS_GetPointsInfoOk, {{"bHasData", true}, {"nChapterId", 8}, {"sName", "nowhere"}});
  EXPECT_FALSE(MapProcess::getSection(8));
}

TEST_F(MapProcessTest, EachDetailIsStoredUnderTheStageThatWasAskedFor) {
  Modules::call("ProtocolProcessorERROR:regAll");
  listChapters(0);
  listStages();  // asks for 1002
  asked();
  for (int point : {1002, 1001}) MapProcess::requestGetPointsInfo(1, point);
  MapProcess::reconnectChkNewestPointData(*roleLogin({{"nCurrChapterId", 1}, {"nCurrPointsId", 1003}}));
  EXPECT_EQ(asked(), "63/5 1002 63/5 1001 63/5 1003");
  auto answer = [&](const char* name) {
    server.reply(POINTS_GetPointsInfoOk, {{"bHasData", true}, {"nChapterId", 1}, {"sName", name}});
  };
  answer("second");
  server.reply(ERROR_ProtocolError,
               {{"nErrorType", MAIN_POINTS}, {"nErrorSubType", POINTS_GetPointsInfo.sub}});
  for (const char* name : {"first", "third", "unasked"}) answer(name);
  for (int point = 1001; const char* name : {"first", "second", "third"})
    EXPECT_EQ(MapProcess::getPoint(1, point++)->get("Name"), name);
}

TEST_F(MapProcessTest, AVictoryCountsAndOpensTheNextStage) {
  listChapters(0);
  listStages();
  auto win = [&](int stars, int chapter, int next) {
    const Ref<Table> reply = serverRecord(POINTS_PassPointsOk, {{"nStar", stars},
                                                                {"nMobility", 70},
                                                                {"nMobilityTime", 30},
                                                                {"nCurrChapterId", chapter},
                                                                {"nCurrPointsId", next}});
    MapProcess::setSectionDataPassPoint(*reply, 1, 1002);
  };
  win(2, -1, -1);
  EXPECT_EQ(current(), "MapCurSection=1 MapCurPoint=1002") << "there is no next stage yet";
  EXPECT_EQ(stage(1, 1002), "Name=yard Star=2 IsReceive=false IsClearance=true");
  EXPECT_EQ(shown(MapProcess::getSection(1), {"HasStar", "IsFullStar"}), "HasStar=5 IsFullStar=false");
  EXPECT_EQ(shown(&playerRecord("PlayerInfoBase"), {"PlayerMobility"}), "PlayerMobility=70");
  EXPECT_EQ(GlobalData.m_tCountDown->get("nPlayerMobility"), Value(Clock::seconds() + 30));

  win(1, 1, 1003);
  EXPECT_EQ(current(), "MapCurSection=1 MapCurPoint=1002") << "it was won before";
  win(3, 1, 1003);
  EXPECT_EQ(stage(1, 1002), "Name=yard Star=3 IsReceive=true IsClearance=true");
  EXPECT_EQ(shown(MapProcess::getSection(1), {"HasStar", "IsFullStar"}), "HasStar=6 IsFullStar=true");

  MapProcess::getPoint(1, 1002)->set("IsClearance", false);
  win(3, 1, 1003);
  EXPECT_EQ(current(), "MapCurSection=1 MapCurPoint=1003");
}

TEST_F(MapProcessTest, TheServerTellsOfANewStageAndItsMap) {
  listChapters(0);
  for (int type : {MapProcess::POINT_TYPE_ELITE, MapProcess::POINT_TYPE_NORMAL})
    server.reply(POINTS_SendPointsInfoOk, {{"nPointsId", type == 1 ? 2001 : 77},
                                           {"nPointsType", type},
                                           {"nChapterId", 2},
                                           {"sName", "mill"},
                                           {"sInfoUpdateTime", "monday"},
                                           {"sDataUpdateTime", "tuesday"},
                                           {"bHasData", true},
                                           {"vbyPointsData", table({{"rows", 3}})}});
  EXPECT_FALSE(MapProcess::getPoint(2, 77)) << "elite stages are no part of a chapter";
  EXPECT_EQ(shown(MapProcess::getPoint(2, 2001), {"Name", "UpdateTime", "OpenPointAnimation"}),
            "Name=mill UpdateTime=monday OpenPointAnimation=false");
  EXPECT_EQ(shown(MapProcess::getSection(2), {"IsShow"}), "IsShow=true");
  GlobalFunc::writeWaitingFiles();
  const Value kept = MapProcess::_readPointCacheData(2001);
  EXPECT_EQ(parseJson(kept["sPointsDataDecrypt"].text())["rows"], Value(3));
  EXPECT_EQ(kept["sUpdateTime"], "tuesday");
}

TEST_F(MapProcessTest, AfterALostConnectionOnlyWhatIsMissingIsAskedFor) {
  listChapters(0);
  listStages();
  MapProcess::requestGetPointsInfo(1, 1001);
  asked();
  for (int replies = 0; replies < 2; ++replies) server.reply(POINTS_GetPointsInfoOk, {{"nChapterId", 1}});
  asked();
  auto loginAgain = [&](int section, int point) {
    MapProcess::reconnectChkNewestPointData(
        *roleLogin({{"nCurrChapterId", section}, {"nCurrPointsId", point}}));
    return asked();
  };
  EXPECT_EQ(loginAgain(1, 1002), "");
  EXPECT_EQ(loginAgain(9, 9001), "") << "a chapter that nobody knows";
  EXPECT_EQ(loginAgain(1, 1005), "63/3");
  EXPECT_EQ(loginAgain(1, 1003), "63/5 1003");
  EXPECT_EQ(current(), "MapCurSection=1 MapCurPoint=1003");
  server.reply(POINTS_GetPointsInfoOk, {{"bHasData", true}, {"nChapterId", 1}, {"sName", "tower"}});
  EXPECT_EQ(stage(1, 1003), "Name=tower Star=0 IsReceive=false IsClearance=false");
  EXPECT_EQ(shown(MapProcess::getPoint(1, 1001), {"Name"}), "Name=gate");
}

TEST_F(MapProcessTest, AfterALostConnectionChaptersShowThatWereReachedOnAnotherDevice) {
  listChapters(0);
  listStages();
  MapProcess::reconnectChkNewestPointData(*roleLogin({{"nCurrChapterId", 3}, {"nCurrPointsId", 3001}}));
  for (int chapter : {2, 3})
    EXPECT_EQ(shown(MapProcess::getSection(chapter), {"IsShow"}), "IsShow=true") << chapter;
}

// ---- the chest of a stage

TEST_F(MapProcessTest, TheChestOfAStageIsClaimedOnceThePlayerHasAllStars) {
  showScene("SceneTown");
  listChapters(0);
  listStages();
  asked();
  std::string claimed;
  auto open = [&] {
    ProtocolProcessorPOINTS::getRewardInfo(
        callback([&](const Table& stage) { claimed += stage["nPointsId"].toText(); }), 1, 1002);
    return asked();
  };
  auto press = [&] {
    server.run(1.5);  // no button takes two taps at once
    WndGetReward::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    return asked();
  };
  EXPECT_EQ(open(), "63/22");
  server.reply(POINTS_GetStarRewardInfoOk, {{"items", list({table({{"id", 9002}, {"count", 1}})})}});
  ASSERT_TRUE(WndGetReward::isExist());
  EXPECT_EQ(press(), "") << "he has no stars there";
  MapProcess::getPoint(1, 1002)->set("IsReceive", true);
  EXPECT_EQ(press(), "63/12 63/5 1002");
  server.reply(POINTS_GetStarRewardOk);
  EXPECT_FALSE(WndGetReward::isExist());
  EXPECT_EQ(claimed, "1002");

  EXPECT_EQ(open(), "") << "what is in it is known by now";
  EXPECT_TRUE(WndGetReward::isExist());
}

// ---- maps

TEST_F(MapProcessTest, MapsAreKeptWithTheirTimes) {
  const std::string now = MapProcess::_getCurTime();
  EXPECT_EQ(MapProcess::knownUpdateTime(5, BT_MODE_ELITE), Value(now));
  const Ref<Table> reply =
      serverRecord(POINTS_BeginPointsOk,
                   {{"bHasData", true}, {"vbyPointsData", table({{"rows", 3}})}, {"sUpdateTime", "monday"}});
  for (int boss : {5, 6})
    EXPECT_EQ(MapProcess::mapOfReply(*reply, "vbyPointsData", boss, boss, BT_MODE_ELITE)["rows"], Value(3));
  server.run(0.5);
  for (int boss : {5, 6}) EXPECT_EQ(MapProcess::knownUpdateTime(boss, BT_MODE_ELITE), "monday");

  const Ref<Table> unchanged = table({{"bHasData", false}});
  EXPECT_EQ(MapProcess::mapOfReply(*unchanged, "vbyPointsData", 5, 5, BT_MODE_ELITE)["rows"], Value(3));
  EXPECT_TRUE(MapProcess::mapOfReply(*unchanged, "vbyPointsData", 7, 7, BT_MODE_ELITE).isNil());
  EXPECT_TRUE(MapProcess::_readGeneralPointInfo(5, BT_MODE_ARENA).isNil()) << "each mode has its own";

  MapProcess::_writeGeneralPointInfo(reply->get("vbyPointsData"), 5, BT_MODE_ULTIMATE);
  server.run(0.5);
  EXPECT_TRUE(MapProcess::_readGeneralPointInfo(5, BT_MODE_ULTIMATE).isNil()) << "a mode without copies";
}

TEST_F(MapProcessTest, ALostMapOfATownIsFetchedAnew) {
  MapProcess::_writeGeneralUpdateTime(3, "monday", BattleMode::BT_MODE_NORMAL);
  server.run(0.5);
  GlobalFunc::returnSceneTown(3);
  server.take();
  server.reply(POINTS_GetChapterInfoOk, {{"nChapterId", 3}, {"bHasData", false}});
  const auto requests = server.take();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].message, POINTS_GetChapterInfo);
  EXPECT_NE(requests[0].fields->get("sUpdateTime"), "monday");
  const auto& errors = expectErrors();
  server.reply(POINTS_GetChapterInfoOk, {{"nChapterId", 3}, {"bHasData", false}});
  EXPECT_TRUE(server.take().empty()) << "a server that has none isn't asked for ever";
  EXPECT_EQ(errors.size(), 1u);
}

// ---- what others see

TEST_F(MapProcessTest, OthersSeeTheLookAndThePetsOfThePlayer) {
  MapProcess::setPlayerData();
  const Table& data = *MapProcess::playerData();
  EXPECT_EQ(data["sPlayerName"], "Ann");
  EXPECT_EQ(data["sClientPetList"], "");
  EXPECT_EQ(Util::unserialize(data["sClientAnimationIndexCode"].text())["m_tGunDressed"]["m_sDressAni"],
            "ani_ui_gun001");

  playerRecord("PlayerInfo")
      .set("PlayerDressed", table({{"m_tWholeOutfit", table({{"m_sDressAni", "coat"}})},
                                   {"m_tHelmetDressed", table({{"m_sDressAni", "hat"}})}}));
  playerRecord("PlayerInfo")
      .set("PlayerPetBattle",
           table({{"m_tPetList", list({table({{"m_nItemId", 7}, {"m_tItemBuff", table({{"x", 1}})}})})}}));
  GlobalData.m_bNotShowWholeOutfit = true;
  MapProcess::setPlayerData();
  const Value look = Util::unserialize(data["sClientAnimationIndexCode"].text());
  EXPECT_TRUE(look["m_tWholeOutfit"].isNil());
  EXPECT_EQ(look["m_tHelmetDressed"]["m_sDressAni"], "hat");
  const Value pet = Util::unserialize(data["sClientPetList"].text())["m_tPetList"][1];
  EXPECT_EQ(pet["m_nItemId"], Value(7));
  EXPECT_TRUE(pet["m_tItemBuff"].isNil());
}
