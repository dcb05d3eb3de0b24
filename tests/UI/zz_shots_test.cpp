/*
 * Draws the loading, talk and teaching windows over a plain town and saves a picture of each
 * state. It compares nothing itself, so the pictures have to be looked at; only a script error
 * would fail it. Each scene starts with town(), which replaces the one before, and a short run
 * precedes each screenshot.
 */
#include <gtest/gtest.h>
#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "UI/Loading/WndLoading.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellBattleTeach.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Teach/WndGuideStart.h"
#include "core/registry.h"
#include "platform/screen.h"
#include "platform/widgets.h"
#include "tests/support/scene.h"

namespace {
void town() {
  Screen::useFont();
  showScene("SceneTown");
  // An opaque layer as large as the scene gives the map a flat ground.
  GlobalFunc::getMapNode().addChild(HXUIColorLayer::create({96, 130, 90}, {960, 640}, 255));
}
TEST(Shots, All) {
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_sPlayerName", "安娜"}, {"m_nPlayerSex", 1}})}}));
  town();
  auto* loading = WndLoading::onOpenWnd(*getRunningFrame(), {}, false);
  loading->setProgressPercentage(62);
  runFor(0.1);
  Screen::screenshot("/tmp/lu/loading.png");
  town();
  GlobalData.m_tNPCTalkInfo = NPCTalkInfo{"1_5", "李队长", "npc/halfbody_npc032.png", list({"欢迎来到前线，士兵。最近城外的怪物越来越多，我们需要你的帮助，请先去东边的哨站看看情况，再回来向我报告。", "去吧。"})};
  WndTalking::onOpenWndShort();
  runFor(0.1);
  Screen::screenshot("/tmp/lu/short.png");
  tap({320, 120});
  runFor(0.1);
  Screen::screenshot("/tmp/lu/talk.png");
  tap({320, 120});
  tap({320, 120});
  GlobalData.m_tNPCTalkInfo = NPCTalkInfo{};
  // Registered before the window opens, it supplies one pair of speaker and line.
  NamedFunctions::add("TaskProcess:setSpeakText", callback([](const Value&) { return list({list({"Player", "雷达有反应，前方有敌人！"})}); }));
  WndTalking::onOpenWndDetailForNew(nil, {});
  runFor(0.1);
  Screen::screenshot("/tmp/lu/player.png");
  town();
  WndGuideStart::openWnd();
  runFor(0.1);
  Screen::screenshot("/tmp/lu/guide.png");
  town();
  NamedFunctions::add("CellHeadAndTaskBtn:getBtnMainPos", callback([] { return list({0.95, 0.93}); }));
  CellTeach::openWnd("1-5");
  // Three cells share one picture: one with default settings and two whose last numbers have
  // opposite signs.
  CellBattleTeach::openWnd({200, 300}, {"TEXT_NEWTEACHING_MUXIANG"}, GlobalFunc::getMapNode());
  CellBattleTeach::openWnd({200, 300}, {"TECT_NEWTEACHING_CHANGEGUN", -1, 1.5}, GlobalFunc::getMapNode());
  CellBattleTeach::openWnd({600, 300}, {"TEXT_NEWTEACHING_POWERSHIELD", 1, -1.5}, GlobalFunc::getMapNode());
  runFor(0.1);
  Screen::screenshot("/tmp/lu/teach.png");
}
}  // namespace
