// From the map through a stage to its result, against the practice server. The battle itself is left out.
#include <gtest/gtest.h>

#include "Global/Util/Modules.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "Protocol/Stages/StageStart.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Results/WndAddRecommendFriend.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"
#include "UI/Results/WndBattleResultStarType.h"
#include "UI/Stages/CellPointList.h"
#include "UI/Stages/CellSectionPage.h"
#include "UI/Stages/WndCallFriendIntoBattle.h"
#include "UI/Stages/WndChapterForecast.h"
#include "UI/Stages/WndPointDetail.h"
#include "UI/Stages/WndSection.h"
#include "UI/Sweep/WndWipeUpEightTimes.h"
#include "UI/WindowKeys.h"
#include "platform/ui/driver.h"
#include "platform/ui/images.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"
#include "server/DataFiles.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/login.h"
#include "tests/support/settling.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

/// Has won the stages before this one with three stars, but for every third.
void advanceTo(Table& role, int stage, int level) {
  role.set("nCurrPointsId", stage);
  role.set("nCurrChapterId", stage / 1000);
  role.set("nPlayerLevel", level);
  for (int chapter = 1000; chapter < stage; chapter += 1000)
    for (int id = chapter + 1; id <= chapter + 10 && id < stage; ++id)
      role["stars"].table().set(std::to_string(id), id % 3 == 0 ? 2 : 3);
  Roles::refresh(role);
}

// ---- how they look

/// The windows as a player has them who stands before the first boss.
void answerVeteran(MessageId request, const Ref<Table>& fields = table()) {
  AnsweredPlayer player;
  advanceTo(player.role(), 1010, 20);
  player.role().set("claimed", table({{"1001", true}, {"1003", true}, {"1004", true}}));
  Modules::call("ProtocolProcessorPOINTS:regAll");
  player.answer(request, fields);
  Modules::call("ProtocolProcessorPOINTS:unregAll");
}

void knowChapters() {
  GlobalData.m_tPlayerInfo->set("MapSectionData", table({{"m_nMapCurSection", 1}, {"m_nMapCurPoint", 1010}}));
  GlobalData.m_tMenuOpenLevel["RaidsLevel"] = 0;
  GlobalData.m_tMenuOpenStatus["Skill"] = true;
  answerVeteran(POINTS_GetChapterList);
  answerVeteran(POINTS_GetPointsList);
}

Ref<Table> someResult() {
  return table({{"nExpBonus", 480},
                {"nExpVipAdd", 48},
                {"sExpVipText", "(VIP3+10%)"},
                {"nCurExp", 300},
                {"nUpgradeExp", 1320},
                {"nPlayerLevel", 6},
                {"vbFinishStatus", list({true, false, true})},
                {"vsFinishContent", list({"通关", "剩余生命不低于一半", "用时不超过150秒"})}});
}

Ref<Table> someDrops() {
  return list({table({{"m_sItemIcon", "item/item_gold.png"}, {"m_nItemCount", 60}, {"m_nItemQuality", 1}}),
               table({{"m_sItemIcon", "item/item_gun2.png"}, {"m_nItemQuality", 3}})});
}

ON_LOAD(addWindows({
    {"WndSection", [] { knowChapters(), WndSection::onOpenWnd(); }},
    {"WndChapterForecast", [] { knowChapters(), WndChapterForecast::onOpenWnd(1); }, [] { runFor(1); }},
    {"WndPointDetail", [] { knowChapters(), WndPointDetail::onOpenWnd(1, 1010); },
     [] {
       answerVeteran(POINTS_GetPointsInfo, table({{"nPointsId", 1010}}));
     }},
    {"WndCallFriendIntoBattle", [] { MapProcess::release(), WndCallFriendIntoBattle::onOpenWnd(); },
     [] { answerVeteran(POINTS_GetFriendCheerList), runFor(0.5); }},
    {"WndAddRecommendFriend",
     [] {
       WndAddRecommendFriend::onOpenWnd(
           table({{"name", "星雁"}, {"sex", 1}, {"level", 12}, {"combat", 2840}}));
     }},
    {"WndBattleResultStarType", [] { WndBattleResultStarType::onOpenWnd(someDrops(), someResult()); },
     [] { runFor(1); }},
    {"WndBattleResultCharType",
     [] {
       using Typed = WndBattleResultCharType;
       const Ref<Table> result = someResult();
       result->set("tFallItem", someDrops());
       ProtocolProcessorBattleRelate::setNumberLine(*result, "jishaboshu", 12);
       Typed::open(result, Typed::Prog | Typed::FTBox);
     },
     [] { runFor(1); }},
    {"WndBattleFailed", [] { knowChapters(), WndBattleFailed::open(""); }, [] { runFor(1); }},
});)

// ---- parts that reckon

TEST(ChapterForecast, NamesTheChapterAsTheMapDoes) {
  showScene("SceneTown");
  const Ref<Table> campaign = DataFiles::read("server/chapters.json");
  for (const Value& chapter : campaign->get("chapters").table().items()) {
    const auto& title = WndChapterForecast::open(chapter["id"].integer())->child<HXUIImage>("imgChapterName");
    EXPECT_EQ(pictureSketch(title.getFile())->words, chapter["name"].text());
  }
}

TEST(StageTrail, HasAnArrowEveryTwentyUnits) {
  for (auto [length, places] : {std::pair(20, ""), {35, "30 "}, {40, "30 "}, {100, "30 50 70 90 "}}) {
    std::string found;
    for (Point place : CellSectionPage::trail({5, 0}, {5, 1.0 * length}))
      found += std::to_string(std::lround(place.y)) + " ";
    EXPECT_EQ(found, places) << length;
  }
}

TEST(ExperienceRun, FillsTheBarAndTellsWhenPopUpsMayFollow) {
  struct Case {
    int gain, vip, needed, toldAt;
    const char* end;
  };
  for (auto [gain, vip, needed, toldAt, end] : {Case{40, 0, 5000, 60, "7: 140/5000"},
                                                {900, 100, 5000, 24, "7: 1100/5000"},
                                                {0, 0, 5000, 20, "7: 100/5000"},
                                                {400, 0, 500, 24, "8: 0/800"},
                                                {600, 0, 500, 23, "8: 200/800"},
                                                {9000, 0, 500, 21, "8: 800/800"},
                                                {400, 0, 0, 24, "7: 500/0"}}) {
    ExperienceRun run(*table({{"nExpBonus", gain},
                              {"nExpVipAdd", vip},
                              {"nCurExp", 100},
                              {"nUpgradeExp", needed},
                              {"nNextUpgradeExp", 800},
                              {"nPlayerLevel", 7}}));
    int tick = 0;
    for (run.tick(); !run.isTold && tick < 999; ++tick) run.tick();
    EXPECT_EQ(tick, toldAt) << end;
    for (; !run.isOver && tick < 999; ++tick) run.tick();
    EXPECT_EQ(std::to_string(run.level) + ": " + std::to_string(run.value) + "/" + std::to_string(run.needed),
              end);
    EXPECT_LE(run.percentage(), 100);
  }
}

TEST(DefeatTips, FollowTheirLevelRules) {
  const auto entries = list();
  for (auto [name, feature, rule] : {std::tuple("plain", "", "1-9,0|"),
                                     {"closed", "Gem", "1-99,2"},
                                     {"once", "", "5-9,1"},
                                     {"always", "", "7,2"}})
    entries->append(table({{"name", name}, {"sOpenStatus", feature}, {"sLevelInfo", rule}}));
  auto tipsAt = [&](int level) {
    std::string names;
    for (const auto& tip : WndBattleFailed::getCombatUpList(*entries, level))
      names += tip.entry["name"].toText() + (tip.isForced ? "! " : " ");
    return names;
  };
  EXPECT_EQ(tipsAt(7), "always! once! plain ");
  EXPECT_EQ(tipsAt(7), "always! plain once ");
  EXPECT_EQ(tipsAt(8), "once! plain ");
  EXPECT_EQ(tipsAt(10), "");
}

// ---- played

class StagesTest : public LoginFixture {
 protected:
  void enterAt(int stage, int level) {
    role = Roles::create(server.memory(), "anna", 1, "anna", 1);
    role->set("bIsNew", false);
    advanceTo(*role, stage, level);
    enterGame("anna");
    entered = {};
    GlobalData.m_tMenuOpenStatus["Friend"] = false;
    openMap();
  }
  void openMap() {
    WndSection::onOpenWnd();
    run(1);
  }
  void tap(std::string_view element, double seconds = 1.1) {
    EXPECT_TRUE(Driver::tap(element)) << element;
    run(seconds);
  }
  static HXUIElement& find(std::string_view name) {
    HXUIElement* found = GlobalFunc::getWndParentNode().getChildElement(name);
    check(found, std::string(name) + " isn't there");
    return *found;
  }
  static std::string textOf(std::string_view name) { return dynamic_cast<HXUILabel&>(find(name)).getText(); }

  /// The battle that has been announced runs.
  void arrive() {
    ASSERT_TRUE(GlobalFunc::isSceneRunning("SceneBattle"));
    showScene("SceneBattle");
    battle.emplace(std::exchange(entered, {}).inf);
    battle->controller->onResult = [](const Ref<Table>& reply) {
      WndBattleResultStarType::onOpenWnd(ProtocolProcessorBattleRelate::processMoreStronger(*reply), reply);
    };
  }
  void sendVictory(int hp) {
    const auto won = table({{"nPointsId", battle->controller->inf().m_nSceneId},
                            {"nHp", hp},
                            {"bIsSend", true},
                            {"vnItemId", list({6001})},
                            {"vnItemNum", list({1})}});
    for (const auto& [name, type] : ProtocolCToS::get(POINTS_PassPoints)->fields)
      if (!won->has(name)) won->set(name, MessageFormat::emptyValue(type));
    const auto takeUp = [stage = battle->controller->inf().m_tBattleData](Table& reply) {
      ProtocolProcessorBattleRelate::takeVictory(*stage, reply);
    };
    ProtocolProcessorCommon::ask(POINTS_PassPoints, won, callback(takeUp));
  }
  /// With the queue of pop-ups, as battles have it.
  void play(double seconds) {
    for (double passed = 0; passed < seconds; passed += 0.1) {
      run(0.1);
      GlobalFuncOrder::chkRecordSpecial();
    }
  }

  Ref<Table> role;
  std::optional<Settling> battle;
};

TEST_F(StagesTest, AStageIsWonItsChestClaimedAndFoughtAgain) {
  enterAt(1001, 1);
  EXPECT_TRUE(find("conTaskGuide_CellPointList").getVisible()) << "a new player is shown where to tap";
  tap("1_1001");
  EXPECT_EQ(textOf("ttfID_WndPointDetail"), "1-1");
  tap("btn_BattleNow_WndPointDetail");
  ASSERT_TRUE(entered.map);
  const Value data = entered.inf.m_tBattleData;
  EXPECT_EQ(data["bIsClearance"], false);
  EXPECT_EQ(data["tLootItemData"][2]["itemId"], 6001);
  EXPECT_TRUE(data["tInviteFrindData"].isNil());
  EXPECT_EQ(WndPointDetail::stage()->get("CurChallengingTimes"), 9);
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerMobility"), 114);

  arrive();
  sendVictory(1000);
  play(0.4);
  EXPECT_FALSE(find("btnBackTown_WndBattleResultStarType").getTouchEnable());
  play(2);
  EXPECT_EQ(playerRecord("MapSectionData").get("MapCurPoint"), 1002);
  EXPECT_TRUE(MapProcess::getPoint(1, 1002));
  ASSERT_TRUE(PopUp::top());
  for (int popUps = 0; popUps < 5 && PopUp::top() && !WndGetReward::isExist();
       ++popUps) {  // of the new level
    PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
    play(0.5);
  }
  tap("btnClaim_WndGetReward");
  EXPECT_EQ(role->get("nRaidsVolume"), 8);
  EXPECT_EQ(WndPointDetail::stage()->get("IsRecievePointAward"), true);
  tap("imgBoxState_WndBattleResultStarType");
  EXPECT_TRUE(WndGetReward::isClosed());

  GlobalData.m_tMenuOpenStatus["Friend"] = false;
  server.forgetReceived();
  tap("btnAgain_WndBattleResultStarType");
  EXPECT_EQ((*entered.inf.m_tBattleData)["bIsClearance"], true);
  EXPECT_TRUE(entered.map) << "from the device";
  EXPECT_EQ(server.received(POINTS_BeginPoints).at(0)->get("sUpdateTime"),
            MapProcess::_readPointCacheData(1001)["sUpdateTime"]);
}

TEST_F(StagesTest, ALostLevelIsFetchedAnew) {
  enterAt(1001, 1);
  tap("1_1001");
  WndPointDetail::stage()->set("DataUpdateTime", "long ago");
  server.setReply(POINTS_BeginPointsOk, table({{"bHasData", false}}));
  tap("btn_BattleNow_WndPointDetail");
  EXPECT_NE(server.received(POINTS_BeginPoints).at(0)->get("sUpdateTime"), "long ago");
  EXPECT_FALSE(entered.map);
  EXPECT_EQ(boxes.size(), 1u);
}

TEST_F(StagesTest, AResultCountsOnceWheneverTheConnectionGoes) {
  enterAt(1002, 20);
  server.setDelay(0.06);
  for (int frames = 0; frames < 8; ++frames) {
    SCOPED_TRACE(frames);
    StageStart::request(1, 1001);
    run(1);
    arrive();
    const double gold = role->get("nPlayerGold").number();
    sendVictory(1);
    run(frames * 0.02);
    loseConnection();
    if (!boxes.empty()) confirm();
    run(3);
    EXPECT_TRUE(WndBattleResultStarType::isExist());
    EXPECT_EQ(role->get("nPlayerGold"), gold + 120);
  }
}

TEST_F(StagesTest, AStrangerHelpsAndBecomesAFriend) {
  enterAt(1002, 20);
  GlobalData.m_tMenuOpenStatus["Friend"] = true;
  tap("1_1002");
  tap("btn_BattleNow_WndPointDetail");
  EXPECT_EQ(textOf("textSurplusCount_WndCallFriendIntoBattl"), "剩余助战次数：5/5");
  tap("con_BtnFightNow_WndCallFriendIntoBattle");
  const Value helper = (*entered.inf.m_tBattleData)["tInviteFrindData"];
  ASSERT_TRUE(helper.isTable());
  EXPECT_EQ(helper["name"], "铁狼");
  EXPECT_GT(helper["nAttack"].number(), 100);
  EXPECT_EQ(StageStart::lookOf(helper.table()).gunIndex, 2);

  arrive();
  sendVictory(1);
  play(2);
  WindowKeys::take(Keyboard::enter);
  run(0.3);
  EXPECT_TRUE(role->get("friends")["900001"].truthy());
  play(0.5);
  ASSERT_TRUE(WndShowTip::isExist()) << "a star was missed";
  EXPECT_FALSE(find("btnBackTown_WndBattleResultStarType").getTouchEnable());
  WndShowTip::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  play(0.5);
  tap("btnBackTown_WndBattleResultStarType");
  EXPECT_TRUE(WndBattleResultStarType::isClosed());
  EXPECT_EQ(battle->controller->told, "takeSettlement onClickBackTownPro ");
}

TEST_F(StagesTest, TheHelpersAreAskedForOnceADayAndNeedNotBeTaken) {
  enterAt(1002, 20);
  Roles::today(*role).set("assists", 5);
  GlobalData.m_tMenuOpenStatus["Friend"] = true;
  tap("1_1002");
  tap("btn_BattleNow_WndPointDetail");
  WndCallFriendIntoBattle::dealOutSide(OutSide::close);
  tap("btn_BattleNow_WndPointDetail");
  EXPECT_EQ(server.received(POINTS_GetFriendCheerList).size(), 1u);
  WndCallFriendIntoBattle::dealOutSide(OutSide::close);
  server.push(VIP_GetVipStatusDataOk);  // as on a new day
  run(0.3);
  tap("btn_BattleNow_WndPointDetail");
  EXPECT_EQ(server.received(POINTS_GetFriendCheerList).size(), 2u);
  ProtocolProcessorCommon::sendRequest({VIP_GetVipStatusData, table()});  // as the stamina panel does
  run(0.3);
  GlobalData.m_tSysSetUp->set("nVipMaxLevel", 0);
  tap("con_BtnFightNow_WndCallFriendIntoBattle");
  EXPECT_TRUE(server.received(POINTS_BeginPoints).empty());
  tap("btnAlone_WndCallFriendIntoBattle");
  EXPECT_EQ(server.received(POINTS_BeginPoints).at(0)->get("nFriendId"), 0);
}

TEST_F(StagesTest, ADefeatShowsLaterAndOnlyInItsBattle) {
  enterAt(1001, 1);
  tap("1_1001");
  tap("btn_BattleNow_WndPointDetail");
  arrive();
  WndBattleFailed::onOpenWnd("first");
  WndBattleFailed::onOpenWnd("second");
  run(1.4);
  EXPECT_TRUE(WndBattleFailed::isClosed());
  run(2);
  EXPECT_EQ(textOf("ttfTipOther_WndBattleFailed"), "first");
  tap("btnAgain_WndBattleFailed");
  arrive();
  WndBattleFailed::onOpenWnd();
  battle.reset();
  showScene("SceneTown");
  run(2);
  EXPECT_TRUE(WndBattleFailed::isClosed());
}

TEST(DefeatTips, LeadABeginnerToHisBag) {
  Finger player(1);
  for (int level : {1, 2, 3}) {
    player.role().set("nPlayerLevel", level);
    player.logInAgain();
    ASSERT_TRUE(player.enterStage(1001));
    player.end(End::Dead);
    ASSERT_EQ(player.awaitResult(), Outcomes::failed);
    player.run(3);
    player.tap("btnLeft_WndBattleFailed");
    EXPECT_TRUE(player.runUntil([] { return Finger::shows("conPack_WndPlayerInformation"); }, 20)) << level;
  }
}

TEST_F(StagesTest, WhatStandsBeforeAStart) {
  enterAt(1010, 7);
  tap("1_1010");
  EXPECT_TRUE(WndPointDetail::isClosed()) << "needs level 8";
  playerRecord("PlayerInfoBase").set("PlayerLevel", 8);
  MapProcess::getPoint(1, 1010)->set("NeedTaskId", 5);
  tap("1_1010");
  ASSERT_TRUE(WndShowTip::isExist()) << "needs a task";
  WndShowTip::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  MapProcess::getPoint(1, 1010)->set("NeedTaskId", -1);
  tap("1_1010");
  EXPECT_EQ(textOf("ttfID_WndPointDetail"), "1-10");
  sent();
  tap("btn_BattleNow_WndPointDetail");
  EXPECT_TRUE(WndShowTip::isExist()) << "too weak";
  EXPECT_EQ(WndPointDetail::chkNeedSuggest(), false);
  EXPECT_EQ(sent(), "");
}

TEST_F(StagesTest, SweepsUseUpTriesAndTicketsAndTriesAreBought) {
  enterAt(1003, 20);
  role->set("nRaidsVolume", 11);
  role->set("nPlayerVipLevel", 2);
  playerRecord("PlayerInfoBase").set("PlayerVipLevel", 2);
  tap("1_1001");
  for (auto button : {"btn_Jump_WndPointDetail", "btn_JumpEgihtTimes_WndPointDetail"}) {
    tap(button);
    ASSERT_TRUE(WndWipeUpEightTimes::isExist());
    WndWipeUpEightTimes::dealOutSide(OutSide::close);
  }
  EXPECT_EQ(server.received(POINTS_RaidsPoints).at(1)->get("nRaidsNum"), 9);
  EXPECT_EQ(textOf("ttfChanllengeTimes_WndPointDetail"), "0/10");
  EXPECT_EQ(textOf("txt_WipeKey_WndPointDetail"), "1");
  tap("btn_ThreeStarAward_WndPointDetail");
  tap("btnClaim_WndGetReward");
  EXPECT_EQ(textOf("txt_WipeKey_WndPointDetail"), "4") << "the chest holds tickets";

  tap("btn_BattleNow_WndPointDetail");
  confirm();
  run(1);
  EXPECT_EQ(textOf("ttfChanllengeTimes_WndPointDetail"), "10/10");
  tap("btn_JumpEgihtTimes_WndPointDetail");
  const std::string price = "每次花费" + std::to_string(Roles::setting("nRaidsCostTicket")) + "钻石";
  EXPECT_NE(Finger::textOf("listText_WndShowTip").find(price), std::string::npos);
  WndShowTip::instance()->close();
  tap("btn_BattleNow_WndPointDetail");
  EXPECT_TRUE(entered.map);
}

TEST_F(StagesTest, TwoStagesAskedForQuicklyAreNotMixedUp) {
  enterAt(1004, 20);
  server.setDelay(0.3);
  const Value first = MapProcess::getPoint(1, 1001)->get("Name"),
              second = MapProcess::getPoint(1, 1002)->get("Name");
  WndPointDetail::onOpenWnd(1, 1001);
  WndPointDetail::onOpenWnd(1, 1002);
  for (int step = 0; step < 20; ++step) {
    run(0.1);
    EXPECT_EQ(MapProcess::getPoint(1, 1001)->get("Name"), first);
    EXPECT_EQ(MapProcess::getPoint(1, 1002)->get("Name"), second);
  }
  EXPECT_EQ(textOf("txt_PointName_WndPointDetail"), second.toText());
}

TEST_F(StagesTest, PagesTurnAsFarAsTheLevelAllows) {
  enterAt(3001, 12);
  auto shown = [] { return WndSection::instance()->m_nSectionId; };
  EXPECT_EQ(shown(), 2);
  EXPECT_FALSE(CellSectionPage::buttonOf(1, 1001)) << "a page is built when it is seen";
  tap("btn_DownSection_WndSection");
  EXPECT_EQ(shown(), 2);
  tap("btn_UpSection_WndSection");
  EXPECT_EQ(shown(), 1);
  EXPECT_FALSE(find("btn_UpSection_WndSection").getVisible());
  tap("1_1010");
  EXPECT_EQ(WndPointDetail::last().m_nPointsId, 1010);
  WndPointDetail::dealOutSide(OutSide::close);
  Driver::drag({700, 330}, {300, 330});
  run(1);
  EXPECT_EQ(shown(), 2);
}

TEST_F(StagesTest, ATaskWhoseStageIsStillAheadLeadsToTheOneToPlayNow) {
  enterAt(1004, 5);
  for (auto [chapter, stage] : {std::pair(1, 1009), {2, 2003}}) {
    WndSection::dealOutSide(OutSide::close);
    GlobalData.m_bTaskGuide = true;
    GlobalData.m_tTaskGuideInfo = table({{"nType", 1}, {"nChapterId", chapter}, {"nPointsId", stage}});
    openMap();
    EXPECT_TRUE(CellSectionPage::buttonOf(1, 1004)->child("conTaskGuide_CellPointList").getVisible())
        << stage;
  }
}

TEST_F(StagesTest, ATaskLeadsToItsStage) {
  enterAt(2002, 12);
  WndSection::dealOutSide(OutSide::close);
  GlobalData.m_bTaskGuide = true;
  GlobalData.m_tTaskGuideInfo = table({{"nType", 1}, {"nChapterId", 1}, {"nPointsId", 1003}});
  openMap();
  for (int id : {1003, 1010})
    EXPECT_EQ(CellSectionPage::buttonOf(1, id)->child("conTaskGuide_CellPointList").getVisible(), id == 1003);
  EXPECT_EQ(CellSectionPage::chkLastPointChestById(*list({1, 1003})), "92-2");
  EXPECT_EQ(CellSectionPage::chkLastPointChestById(*list({1, 1003, true})), false);
  EXPECT_TRUE(CellSectionPage::getLastPointChestById(*list({1, 1001})).isNil());

  const Value place = CellSectionPage::getLastPointChestById(*list({1, 1002}));
  Driver::tap(
      Point{place[1].number() * Director::windowSize().w, place[2].number() * Director::windowSize().h});
  run(1);
  tap("btnClaim_WndGetReward");
  EXPECT_EQ(CellSectionPage::buttonOf(1, 1001)->_getImgTreasureElement().getFile(),
            "items/item_box_open_2.png");
}

TEST_F(StagesTest, AChaptersChestBelongsToTheChapterThatAsked) {
  enterAt(2001, 12);
  tap("btn_UpSection_WndSection");
  tap("btn_SectionTreasure_WndSection");
  tap("btnClaim_WndGetReward");
  EXPECT_TRUE(server.received(POINTS_ReceiveChapterReward).empty()) << "stars are missing";

  for (int id = 1001; id <= 1010; ++id) role->get("stars").table().set(std::to_string(id), 3);
  MapProcess::getSection(1)->set("IsFullStar", true);
  Driver::tap("btnClaim_WndGetReward");
  WndSection::instance()->call("_onDownSection");
  run(1);
  EXPECT_EQ(MapProcess::getSection(1)->get("IsGetSectionAward"), true);
  EXPECT_EQ(MapProcess::getSection(2)->get("IsGetSectionAward"), false);
  EXPECT_TRUE(WndGetReward::isClosed());
}

/// The server has given what is in them, but the player doesn't hear of it.
TEST(Chests, WhoseClaimsReplyIsLostShowAsClaimed) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 12);
    role.set("nCurrChapterId", 2);
    role.set("nCurrPointsId", 2001);
    for (int id = 1001; id <= 1010; ++id) role["stars"].table().set(std::to_string(id), 3);
  });
  player.tapMenu("Section");
  player.tap("btn_UpSection_WndSection");
  player.run(2);
  const auto claim = [&](const char* chest) {
    player.tap(chest);
    player.server.setDelay(5);
    Driver::tap("btnClaim_WndGetReward");
    player.run(0.5);
    player.server.cut();
    player.server.setDelay(0);
    player.run(0.5);
    player.agree();  // to reconnect
    player.run(3);
    if (WndGetReward::isExist()) WndGetReward::onCloseGetReward();
    player.run(1);
  };
  claim("img_Treasure_CellPointList");
  EXPECT_EQ(CellSectionPage::buttonOf(1, 1001)->_getImgTreasureElement().getFile(),
            "items/item_box_open_2.png");
  claim("btn_SectionTreasure_WndSection");
  EXPECT_FALSE(player.shows("imgAwardHint_WndSection"));
}

TEST_F(StagesTest, TheMapWaitsForTheChapters) {
  enterAt(1001, 1);
  WndSection::dealOutSide(OutSide::close);
  playerRecord("MapSectionData").set("MapPassSectionList", nil);
  WndSection::onOpenWnd();
  EXPECT_TRUE(WndSection::isClosed());
  run(2);
  EXPECT_TRUE(WndSection::isExist());
}
}  // namespace
