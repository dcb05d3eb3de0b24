/*
 * Registers a catalogue of common windows, each with sample data and, where it needs one, a
 * made-up server reply, and then tests how some of them behave. The helpers build the tables that
 * the catalogue and the tests share. Replies usually go straight to the protocol dispatcher; only
 * the test about wearing equipment connects to a TestServer. The fixture opens the town and
 * gathers what callbacks and replaced named functions report in one string, so a test can tell
 * which way was taken and how often.
 */
#include <gtest/gtest.h>

#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "UI/Announce/WndGradeUpPanel.h"
#include "UI/Announce/WndOpenFunction.h"
#include "UI/Announce/WndUpgradeGuide.h"
#include "UI/Common/CellFreeTextContainer.h"
#include "UI/Common/TextPages.h"
#include "UI/Common/WndShowAutoTip.h"
#include "UI/Common/WndShowLoadingTip.h"
#include "UI/Common/WndShowLog.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/CellRankItem.h"
#include "UI/Item/WndChangeEquip.h"
#include "UI/Item/WndGetRareItem.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Item/WndPlunderAward.h"
#include "UI/Item/WndPopupBox.h"
#include "UI/Item/WndUseOrSale.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"
#include "tests/support/server.h"
#include "tests/support/windows.h"

namespace {
using namespace GlobalDefine::MsgBoxRet;
using namespace ProtocolDefine;

// Attack, hit points and sale price travel as JSON text inside the table, not as fields of their
// own. All items share the index 77, which WhatIsPutOnCountsAtOnce expects to find again in the
// request.
Ref<Table> item(const char* name, const char* icon, int quality = 1, int count = 1) {
  return table({{"m_nItemIndexId", 77},
                {"m_nItemId", 8001},
                {"m_sItemName", name},
                {"m_sItemIcon", icon},
                {"m_nItemType", GlobalDefine::ItemType::EQUIPMENT},
                {"m_nItemQuality", quality},
                {"m_nItemCount", count},
                {"m_nItemNeedLevel", 12},
                {"m_nItemCombat", 340},
                {"m_sItemBuffString",
                 R"({"salePrice":100,"desc":"新兵装备，由指挥中心统一配发","attack":10,"hp":50})"}});
}
// Mixes qualities 0, 2, 3 and 4, counts of 1, 2 and 500 and a long name, so that one list shows
// these variants side by side.
Ref<Table> items() {
  return list({item("金币", "item/item_gold.png", 0, 500), item("新兵手套", "item/item_gloves1.png", 2),
               item("指挥官的专属战术头盔", "item/item_helmet1.png", 4),
               item("补给箱", "item/item_box.png", 3, 2)});
}
// The handler runs within this call, so a test may check the window on the next line without
// letting time pass.
void answer(MessageId message, const Ref<Table>& reply) { ProtocolProcessorCommon::dispatch(message, reply); }

// The lists are parallel: index 0 of each describes the same way, here type 3 with five stars and
// the script "[1]". Whoever adds a way has to extend all of them.
Ref<Table> guides() {
  return table({{"vsDirectName", list({"强化装备", "镶嵌宝石", "挑战关卡"})},
                {"vnDirectType", list({3, 3, 1})},
                {"vnStar", list({5, 3, 2})},
                {"vsRemark", list({"强化装备可以大幅提升战斗力", "宝石能增加攻击和防御", "通关获得经验"})},
                {"vsGuideScript", list({"[1]", "[2]", R"([{"type": 9, "subType": 22}])"})}});
}

// The data is positional: a number, the table, then the function behind the first button. That
// function receives nDefauleIndex, so a tap reports "open2 ".
Ref<Table> newMedal() {
  return list({3,
               table({{"nDefauleIndex", 2},
                      {"sTitlePath", "common/text/others/text_others_jiesuoxindexunzhang.png"},
                      {"sIconPath", "mainscreen/btn_ico_xunzhang.png"},
                      {"sBtnTextPath", "common/text/button/text_btn_chakanxunzhang.png"}}),
               "WndTest:open"});
}
// Names one function for each of two buttons and gives no nDefauleIndex, so both are called with
// nil.
Ref<Table> higherVip() {
  return list(
      {2, table({{"sIcoRemark", "前往vip等级界面查看"}}), "WndTest:open", "WndTest:openSecond", true});
}

// An entry holds the window's name, the step that opens it, then optionally a step for the open
// window, such as a reply, and one that gets rid of it. Empty braces skip the third part where
// only the last is needed.
ON_LOAD(addWindows({
    {"WndShowTip",
     [] { WndShowTip::openWnd(Tips::YesOrNo, "钻石不足，是否前往充值？", callback([](int) {})); }},
    {"WndShowAutoTip", [] { WndShowAutoTip::openWnd("购买成功"); }, {}, [] { runFor(3); }},
    {"WndShowLoadingTip", [] { WndShowLoadingTip::openWnd(); },
     [] { WndShowLoadingTip::chgRemark("正在连接服务器……"); }, [] { WndShowLoadingTip::closWndOut(); }},
    {"WndShowLog",
     [] {
       // Something that looks like an unclosed tag, and 5000 characters without a space: text that
       // would upset a parser of markup or a breaker of lines.
       WndShowLog::openWnd(list({"error <T>", std::string(5000, 'x')}));
     }},
    {"WndExplain",
     [] {
       // Rules once read are kept by their number, so the store is emptied first. Otherwise a text
       // for rule 9 from an earlier run could stand there before the reply below comes.
       GlobalData.m_tExplainText->clear();
       Modules::call("WndExplain:openWnd", 9);
     },
     [] {
       // The reply carries no rule number; it can only belong to the rule opened just before, so
       // this step has to follow the opening.
       answer(RULE_GetDirectionsInfoOk,
              table({{"sTitle", "挑战规则"},
                     {"vsContent", list({"每天可以挑战三次。", "次数每天零点恢复。"})}}));
     }},
    {"WndPassport", [] { Modules::call("WndPassport:openWnd"); }},
    {"WndContactUs", [] { Modules::call("WndContactUs:openWnd", 1); }},
    {"WndSeeWhere",
     [] {
       Modules::call("WndSeeWhere:openWndCurrency", "扫荡券", "shopitems/ico_saodangquan.png",
                     "通关精英副本可以获得。");
     }},
    {"WndPopupBox",
     [] { Modules::call("WndPopupBox:openWnd", item("新兵手套", "item/item_gloves1.png", 2)); }},
    {"WndGetReward",
     [] {
       WndGetReward::onOpenGetReward()->setWndData(*table({{"tRewardList", items()}}), WndGetReward::Chapter);
     }},
    {"WndThirtyStarReward",
     [] {
       Modules::call("WndThirtyStarReward:onOpenWnd", items(), item("沙场老兵", "item/item_title.png", 4),
                     Callback());
     }},
    {"WndGetRareItem",
     [] { Modules::call("WndGetRareItem:openWnd", "Record", item("激光枪", "item/item_gun1.png", 4)); }},
    {"WndUseOrSale",
     [] {
       Modules::call("WndUseOrSale:openWnd", "USE", item("体力饮料", "item/item_drink.png", 1, 20), nil,
                     true);
     },
     {},
     [] { WndUseOrSale::instance()->dismiss(RET_CANCEL); }},
    {"WndChangeEquip", [] { Modules::call("WndChangeEquip:onOpenWnd", items()); }},
    {"WndPlunderAward",
     [] {
       Modules::call("WndPlunderAward:onDelayOpenWndHistoryRanking",
                     table({{"nPlunderAddScore", 30},
                            {"nItemId", 5001},
                            {"sItemName", "补给箱"},
                            {"sItemIcon", "item/item_box.png"},
                            {"nItemNum", 2},
                            {"nItemQualityType", 3}}));
       // The call above opens its window with a delay, so time has to pass before this step may
       // end.
       runFor(2);
     }},
    {"WndOpenFunction", [] { Modules::call("WndOpenFunction:onOpenFunctionWnd", higherVip()); }},
    {"WndGradeUpPanel",
     [] {
       // The nCurr and nUp fields are pairs of before and after: level 19 becomes 20, mobility 35
       // becomes 55 and its maximum rises from 120 to 122.
       Modules::call("WndGradeUpPanel:openWnd", table({{"nCurrLevel", 19},
                                                       {"nUpLevel", 20},
                                                       {"nCurrMobility", 35},
                                                       {"nUpMobility", 55},
                                                       {"nCurrMaxMobility", 120},
                                                       {"nUpMaxMobility", 122},
                                                       {"nHp", 3400},
                                                       {"nAttack", 520},
                                                       {"nDefense", 130},
                                                       {"nCrit", 44},
                                                       {"nAccurate", 61},
                                                       {"sCurrUnLock", "竞技场"}}));
     }},
    {"WndArmatrueCombatUp",
     [] {
       Modules::call("WndArmatrueCombatUp:onOpenWnd", list({1, 150}));
     },
     {},
     [] { runFor(3); }},
    {"WndUpgradeGuide", [] { Modules::call("WndUpgradeGuide:onOpenWnd", 3); },
     [] { answer(ACTIVITIES_GetDirectListOk, guides()); }},
});)

class CommonWindowsTest : public testing::Test {
 protected:
  // Gives the windows a scene to stand in and replaces the two functions that the sample
  // announcements name. Each replacement notes its name, its argument as text and a space.
  CommonWindowsTest() {
    showScene("SceneTown");
    for (const char* function : {"open", "openSecond"})
      NamedFunctions::replace(std::string("WndTest:") + function, callback([=, this](const Value& index) {
                                // The name is captured as a pointer to a literal, which outlives
                                // the loop. The fixture is captured as a pointer too, so these
                                // functions may run only while it lives.
                                seen += std::string(function) + index.toText() + " ";
                              }));
  }
  // The trailing space keeps calls apart: two calls of noted("a") leave "a a ", so a repeated call
  // shows up in the comparison.
  Callback noted(std::string what) {
    return callback([=, this] { seen += what + " "; });
  }
  // Grows in the order of the calls and is emptied only where a test does so itself; later checks
  // in a test therefore expect the earlier notes as well.
  std::string seen;
};

// With a claim callback the tap only reports, and the window waits for onCloseGetReward. Without
// one there is nothing to wait for, and the tap itself closes the window.
TEST_F(CommonWindowsTest, AClaimLeavesTheRewardsOpenUntilTheReply) {
  auto open = [&](const Callback& claim) {
    WndGetReward::onOpenGetReward()->call("setWndData", table({{"tRewardList", items()}}), 1, claim);
    runFor(0.6);
  };
  open(noted("claimed"));
  Driver::tap("btnClaim_WndGetReward");
  // No reply has come yet, so this second tap must not claim again; otherwise seen would hold
  // "claimed " twice.
  Driver::tap("btnClaim_WndGetReward");
  EXPECT_EQ(seen, "claimed ");
  EXPECT_TRUE(WndGetReward::isExist());
  Modules::call("WndGetReward:onCloseGetReward");
  // A repeated close finds no window any more and has to pass quietly.
  Modules::call("WndGetReward:onCloseGetReward");
  EXPECT_FALSE(WndGetReward::isExist());

  open({});
  Driver::tap("btnClaim_WndGetReward");
  EXPECT_FALSE(WndGetReward::isExist());

  // Nobody taps in this mode, yet the claim has to happen within the 0.6 seconds that open lets
  // pass. The flag is static and would carry over into other tests, so it is set back below.
  PopUp::unattended = true;
  open(noted("alone"));
  EXPECT_EQ(seen, "claimed alone ");
  PopUp::unattended = false;
}

// Both items are handed over at once, but the second has to wait until a tap has dismissed the
// first.
TEST_F(CommonWindowsTest, RareItemsComeOneAfterAnother) {
  for (const char* name : {"激光枪", "火箭筒"})
    WndGetRareItem::openWnd("Record", item(name, "item/item_gun1.png"));
  // Looks the window up anew at each call, as the one for the second item may be another object.
  auto shown = [] { return WndGetRareItem::instance()->child<HXUILabel>("txtName").getText(); };
  runFor(0.6);
  EXPECT_EQ(shown(), "激光枪");
  tap({480, 320});
  runFor(0.6);
  EXPECT_EQ(shown(), "火箭筒");
  tap({480, 320});
  EXPECT_FALSE(WndGetRareItem::isExist());
}

// A button has to call its own function with the right argument and close the announcement,
// whichever of the two it is.
TEST_F(CommonWindowsTest, AnAnnouncementLeadsToItsWindow) {
  struct {
    Ref<Table> data;
    const char* button;
    const char* opened;
  } const cases[] = {{newMedal(), "btnFirst_WndOpenFunction", "open2 "},
                     {higherVip(), "btnFirst_WndOpenFunction", "opennil "},
                     {higherVip(), "btnSecond_WndOpenFunction", "openSecondnil "}};
  for (const auto& c : cases) {
    // The fixture lives through all cases, so the note of the previous one has to go.
    seen.clear();
    WndOpenFunction::onOpenFunctionWnd(c.data);
    runFor(0.5);
    Driver::tap(c.button);
    EXPECT_EQ(seen, c.opened);
    EXPECT_FALSE(WndOpenFunction::isExist());
  }
}

// Rule 4 is answered once and shown again later without a second reply.
TEST_F(CommonWindowsTest, RulesOnceReadAreKept) {
  auto text = [] { return WndExplain::instance()->child<HXUILabel>("txtTitle").getText(); };
  WndExplain::openWnd(4);
  answer(RULE_GetDirectionsInfoOk, table({{"sTitle", "魔神规则"}, {"vsContent", list({"一"})}}));
  EXPECT_EQ(text(), "魔神规则");
  WndExplain::openWnd(9);
  // Rule 9 has no reply yet; the empty title proves that the text of rule 4 doesn't stay behind
  // under another number.
  EXPECT_EQ(text(), "");
  WndExplain::openWnd(4);
  EXPECT_EQ(text(), "魔神规则");
}

TEST_F(CommonWindowsTest, AWayLeadsThereOnceTheGuideIsClosed) {
  // Checks the order from within: the note tells whether the guide still existed at the moment the
  // next window was asked for.
  NamedFunctions::replace("WndPay:onOpenWnd",
                          callback([this] { seen += WndUpgradeGuide::isExist() ? "too early" : "opened"; }));
  WndUpgradeGuide::onOpenWnd(nil);
  answer(ACTIVITIES_GetDirectListOk, guides());
  runFor(0.3);
  Driver::tap("btnGo_CellUpgradeGuide");
  EXPECT_EQ(seen, "opened");
}

TEST_F(CommonWindowsTest, AnIconShowsItsItemAndTakesATapOnlyIfSomebodyWantsIt) {
  auto [element, icon] = CellEquipment::createElement();
  GlobalFunc::getWndParentNode().addChild(element);
  // At scale 0.5 the icon measures 40 by 40, so its full side is 80. The last argument, 5, is what
  // the callback receives: the tap and the call by name each add a "5", which gives "55".
  icon->setWndData(0.5, item("金币", "item/item_gold.png", 1, 20), GlobalDefine::ItemWndType::GOODSCOUNT,
                   callback([this](const Value& data) { seen += data.toText(); }), 5);
  EXPECT_EQ(element->getContentSize(), (Size{40, 40}));
  EXPECT_EQ(icon->child<HXUILabel>("txtCount").getText(), "x20");
  tap({20, 20});
  icon->call("onButton");
  EXPECT_EQ(seen, "55");
  // The same icon is filled again, now without a callback. Tap and button must both stay silent,
  // so seen remains "55", and the old callback must not survive.
  icon->setWndData(1, item("金币", "item/item_gold.png"), GlobalDefine::ItemWndType::USEGUN);
  // A gun takes a wide frame: at scale 1 the element grows to 200 by 80.
  icon->setGun();
  tap({20, 20});
  icon->onButton();
  EXPECT_EQ(seen, "55");
  EXPECT_EQ(element->getContentSize(), (Size{200, 80}));
}

TEST_F(CommonWindowsTest, OnlyBetterEquipmentIsOfferedAndOnlyOnce) {
  // The flag decides: of these two only the first is offered, hence the single cell below.
  GlobalData.m_tStrongerList = {{true, item("火箭筒", "item/item_gun1.png")}, {false, item("金币", "")}};
  // Inserted before the offer and still run after it: seen is empty while the offer is open.
  GlobalFuncOrder::insertRecord({.sName = "other", .work = noted("other")});
  Modules::call("WndGetEquip:doShowGetEquip", "insertRecord");
  // Asking twice must not queue two offers; otherwise the step after the dismissal would show the
  // window again instead of reaching "other".
  Modules::call("WndGetEquip:doShowGetEquip", "insertRecord");
  GlobalData.m_tRecordToDo.start();
  GlobalData.m_tRecordToDo.step();
  ASSERT_TRUE(WndChangeEquip::isExist());
  EXPECT_EQ(WndChangeEquip::instance()->child<HXUITableContainer>("tabItems").getCellCount(), 1);
  EXPECT_EQ(seen, "");
  WndChangeEquip::instance()->dismiss(RET_CANCEL);
  GlobalData.m_tRecordToDo.step();
  EXPECT_EQ(seen, "other ");
  EXPECT_TRUE(GlobalData.m_tStrongerList.empty());
}

TEST_F(CommonWindowsTest, WhatIsPutOnCountsAtOnce) {
  // The handler of the reply writes into these records, so they have to exist before it comes. The
  // combat of 100 must become 150.
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  GlobalData.m_tPlayerInfo->set("PlayerInfoBase", table({{"m_nPlayerCombat", 100}}));
  GlobalData.m_tPlayerInfo->set("PlayerAttribute",
                                table({{"m_tPlayerAttributebase", table({{"m_nAttack", 1}})}}));
  // Registers the handlers for the player's messages; without them the reply would reach nobody.
  Modules::call("ProtocolProcessorPLAYER:regAll");
  TestServer server;
  server.connect();
  WndChangeEquip::onOpenWnd(list({item("新兵手套", "item/item_gloves1.png")}), nil);
  runFor(0.5);
  Driver::tap("btnWear_CellChangeEquip");
  const auto requests = server.take();
  ASSERT_EQ(requests.size(), 1u);
  EXPECT_EQ(requests[0].message, PLAYER_UseEquipment);
  // The request names the item by its m_nItemIndexId, 77, and not by its m_nItemId, 8001.
  EXPECT_EQ(requests[0].fields->get("nPlayerItemId"), Value(77));
  server.reply(PLAYER_UseEquipmentOk, {{"nPlayerCombat", 150}, {"nPlayerAttack", 12}, {"sSuitTip", "套装"}});
  EXPECT_EQ(GlobalData.m_tPlayerInfo->child("PlayerInfoBase")->get("PlayerCombat"), Value(150));
  // A tap returns false when it finds no such button: the row is gone once the item is worn.
  EXPECT_FALSE(Driver::tap("btnWear_CellChangeEquip"));
}

TEST_F(CommonWindowsTest, LinesStandOneBelowTheOther) {
  auto [element, text] = CellFreeTextContainer::createElement();
  text->updataWndData(*list({"<T S=\"20\">一</T>", "<BR>10</BR><T S=\"20\">二</T>"}), 270);
  // A line of size 20 is 24 high and the break adds 10: 24 + 10 + 24 = 58. Positions count from
  // the bottom, so the first line stands at 58 - 24 = 34.
  EXPECT_EQ(element->getContentSize(), (Size{270, 58}));
  EXPECT_EQ(element->getChildren()[0]->getPositionY(), 34);
  // Filling it again replaces the old lines; the height falls back to that of one line, 24.
  text->updataWndData(*list({"<T S=\"20\">三</T>"}), 270);
  EXPECT_EQ(element->getContentSize(), (Size{270, 24}));
}

TEST_F(CommonWindowsTest, APlaceOfARankingFitsItsRow) {
  auto [element, row] = CellRankItem::createElement();
  // The size is set before the data, and filling the row must not change it.
  row->setConSize(345, 74);
  row->setWndData(
      Record::create("RankingInfo", table({{"m_nSort", 2}, {"m_sPlayerName", "阿飞"}, {"m_sValue", "99"}})));
  EXPECT_EQ(element->getContentSize(), (Size{345, 74}));
  EXPECT_EQ(row->child<HXUILabel>("txtName").getText(), "阿飞");
}
}  // namespace
