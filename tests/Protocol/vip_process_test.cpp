/*
 * Drives the purchase flow of VipProcess against a scripted server and checks, as one string, what
 * the player would see and what is sent. The fixture swaps boxes, panels and windows for recorders
 * that append to seen, and happened() adds the pending requests and empties it, so the order
 * inside an expected string is part of the check. A test first loads a price list with sell(),
 * then starts a purchase, then may feed the server's answer back in. The last test uses none of
 * this: it taps through a running game in town.
 */
#include "Protocol/Shop/VipProcess.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "tests/support/play.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;
using namespace VipProcess;

/// Writes down the boxes and windows that open and the requests that go out. Each box is agreed to.
class VipProcessTest : public testing::Test {
 protected:
  VipProcessTest() {
    server.connect();
    // Both processors have to be registered before a reply is fed in, because the tests answer
    // with VIP, TRATE and PLAYER messages and expect the game's state to change.
    Modules::tell("ProtocolProcessorVIP:regAll");
    Modules::tell("ProtocolProcessorPLAYER:regAll");
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    // Level 15 is the ceiling that the tests for the highest VIP level set the player to; a
    // different number here would make those tests offer a higher level again.
    GlobalData.m_tSysSetUp->set("nVipMaxLevel", 15);
    GlobalData.m_tMenuOpenStatus["Gold"] = true;
    setPlayer(100, 3);
    // The box is answered inside the call that opens it, so a whole chain of question, window and
    // request has run by the time doBuy() returns.
    Tips::screen().openBox = [this](Tips::Kind, std::string_view text, const Callback& answered,
                                    const Value&) {
      // The text goes in before the answer is given, since the answer itself appends whatever
      // follows from it. The other way round, the question would stand after its own result.
      seen += "[" + std::string(text) + "] ";
      answered(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    };
    // Boxes with two buttons press the one that takesLeft names, so a test picks the branch before
    // it starts the purchase.
    Tips::screen().choose = [this](std::string_view text, const Tips::Button& left,
                                   const Tips::Button& right) {
      seen += "[" + std::string(text) + "] ";
      (takesLeft ? left : right).pressed();
    };
    for (const char* panel : {"CellBuyGold", "CellBuyEnargy"}) {
      NamedFunctions::replace(panel + std::string(":isExistWnd"), callback([this] { return isPanelOpen; }));
      NamedFunctions::replace(panel + std::string(":onOpenWnd"),
                              callback([this, panel](const Callback& bought) {
                                // Whether a callback came along is written down too: a panel
                                // opened without one shows as "(nobody waits)", which tells apart
                                // two ways of opening the same panel.
                                seen += panel + std::string(bought ? " " : "(nobody waits) ");
                              }));
    }
    for (const char* window : {"WndPay:onOpenWnd", "WndPay:onOpenVipWnd", "WndUseOrSale:openWnd"})
      NamedFunctions::replace(window, callback([this, window] { seen += window + std::string(" "); }));
  }

  void setPlayer(int tickets, int vipLevel) {
    // The base record is replaced as a whole, so tickets and VIP level are always given together.
    GlobalData.m_tPlayerInfo->set("PlayerInfoBase",
                                  table({{"m_nPlayerTickets", tickets}, {"m_nPlayerVipLevel", vipLevel}}));
  }
  /// Everything costs 20 and gives 5. Gold is a little dearer each time.
  void sell(int bought, std::initializer_list<Value> types = {0, 1, 2, 5, 6, 7, 9, 18}) {
    const int count = static_cast<int>(types.size());
    // The price list is sent as parallel columns: entry i of each column belongs to entry i of
    // types. All columns therefore get as many values as there are types.
    auto each = [&](const Value& value) {
      auto values = table();
      for (int i = 0; i < count; ++i) values->append(value);
      return values;
    };
    // With a total of 3, sell(3) means that nothing is left and sell(2) that one purchase is. Each
    // {0} in a template takes the next value in turn, so cost 20, number 5, the unit, the name and
    // 2 bought give "20钻石=5次挑战 已购2". Gold has its own prices per purchase: 20, 45, then 50.
    server.reply(VIP_GetVipStatusDataOk, {{"vnShopItemType", list(types)},
                                          {"vnCostTicket", each(20)},
                                          {"vnShopItemNum", each(5)},
                                          {"vnCurrBuyCount", each(bought)},
                                          {"vnTotalBuyCount", each(3)},
                                          {"vsUnitMessage", each("次")},
                                          {"vsBuyMessage", each("挑战")},
                                          {"sBuyTipMessage", "{0}钻石={0}{0}{0} 已购{0}"},
                                          {"sVipTipMessage", "{0}已购{0}"},
                                          {"sArenaTimeMessage", "竞技场冷却"},
                                          {"sDevilTimeMessage", "还有{0}"},
                                          {"vnMultiGoldTicket", list({20, 45, 50})},
                                          {"vnMultiGoldGet", list({500, 500, 500})}});
  }
  /// What was seen and sent since the last call.
  std::string happened() {
    // A request is written as main/sub, followed by those of the two fields that it carries:
    // buying type 1 with subtype 0 reads "61/5 1 0". Requests come after all boxes and windows,
    // whatever the real order between them was.
    for (const auto& request : server.take()) {
      seen += std::to_string(request.message.main) + "/" + std::to_string(request.message.sub);
      for (const char* field : {"nShopItemType", "nShopItemSubType"})
        if (request.fields->has(field)) seen += " " + request.fields->get(field).toText();
    }
    // Returning and emptying in one step keeps one case's events out of the next comparison.
    return std::exchange(seen, {});
  }

  TestServer server;
  std::string seen;
  bool isPanelOpen = false, takesLeft = false;
  const Callback bought = callback([this](int type, const Value& amount, const Value& price, const Value&) {
    seen += std::to_string(type) + " gave " + amount.toText() + " for " + price.toText();
  });
};

TEST_F(VipProcessTest, WhatIsLeftAndOwnedDecides) {
  // The three settings are: panel not open, panel open, and m_bIsAudit switched on. The last one
  // turns the offer of a higher VIP level into a plain notice without a window.
  enum Where { town, panel, review };
  const std::string used = "[" + LangMgr::get("TEXT_NOTNEEDVIP_CANNOTBUY") + "] ",
                    poor = "[" + LangMgr::get("PAY_TICKETSLACK") + "] WndPay:onOpenWnd ",
                    toGold = "[" + LangMgr::get("TEXT_ISTOGETGOLD") + "] ",
                    toStamina = "[" + LangMgr::get("TEXT_ISTOGETENARGY") + "] ";
  // The cases sit on the borders: 20 tickets pay for a price of 20 and 19 do not; 2 of 3 bought
  // still sells and 3 of 3 does not, except for types 7 and 9, which still order. For type 5 the
  // subtype is the number of purchases, so 3 cost 20 + 45 + 50 = 115, and 114 tickets are too few.
  // Types 0 and 5 lead to their panel first and order without a box once it is open.
  const struct {
    int type, subType, bought, tickets;
    Where where;
    std::string expected;
  } cases[] = {
      {1, 0, 2, 20, town, "[20钻石=5次挑战 已购2] 61/5 1 0"},
      {1, 0, 2, 19, town, "[20钻石=5次挑战 已购2] " + poor},
      {1, 0, 3, 20, town, "[挑战已购3] WndPay:onOpenVipWnd "},
      {1, 0, 3, 20, review, used},
      {18, 1001, 0, 20, town, "[20钻石=0次挑战 已购0] 61/5 18 1001"},  // no stage is open
      {7, 0, 3, 20, town, "[竞技场冷却] 61/5 7 0"},
      {9, 0, 3, 20, town, "[还有01:02:05] 61/5 9 0"},
      {5, 0, 0, 20, town, toGold + "CellBuyGold "},
      {5, 1, 0, 20, panel, "61/5 5 1"},
      {5, 3, 0, 115, panel, "61/5 5 3"},
      {5, 3, 0, 114, panel, poor},
      {5, 1, 3, 20, panel, "[挑战已购3] WndPay:onOpenVipWnd "},
      {0, 0, 0, 20, town, toStamina + "CellBuyEnargy "},
      {0, 0, 3, 20, town, toStamina + "CellBuyEnargy(nobody waits) "},
      {0, 0, 3, 20, review, toStamina + used},
      {0, 0, 0, 20, panel, "61/5 0 0"},
      {3, 0, 0, 20, town, "[" + LangMgr::get("TEXT_CANNOTRECEIVE") + "] "},  // not sold
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.expected);
    // Every input is set again for each case, because counts, tickets and switches left by the
    // case before would otherwise decide the outcome.
    sell(c.bought);
    setPlayer(c.tickets, 3);
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds, which type 9 shows as 01:02:05.
    GlobalData.m_tPlayerInfo->set(
        "PlayerDevil",
        table({{"m_tPlayerDevilInfo", table({{"m_nCoolDownTime", Clock::seconds() + 3725}})}}));
    GlobalData.m_tSysSetUp->set("m_bIsAudit", c.where == review);
    isPanelOpen = c.where == panel;
    doBuy(c.type, c.subType, bought);
    EXPECT_EQ(happened(), c.expected);
  }
  // At the ceiling of 15 the sold-out text still appears, but no window follows it.
  setPlayer(100, 15);
  GlobalData.m_tSysSetUp->set("m_bIsAudit", false);
  sell(3);
  doBuy(1, 0, bought);
  EXPECT_EQ(happened(), "[挑战已购3] ");  // no VIP level is higher
  EXPECT_THROW(doBuy(ShopItem::NotForSale, 0, bought), ScriptError);
}

TEST_F(VipProcessTest, GuidesOpenThePanelsWithoutAQuestion) {
  sell(0);
  seen.clear();
  // The first call passes a callback and the second does not, and the panels must get exactly
  // that. Neither puts a box in front, unlike doBuy() for the same two types.
  doWndBuyGoldOrEnargy(ShopItem::Gold, callback([] {}));
  doWndBuyGoldOrEnargy(ShopItem::Stamina);
  EXPECT_EQ(seen, "CellBuyGold CellBuyEnargy(nobody waits) ");
}

TEST_F(VipProcessTest, AHigherVipLevelIsOfferedWhileThereIsOne) {
  // Without an argument the standard question is used, and a given text takes its place. At level
  // 15 the given text is dropped for a notice, and no window opens.
  showPayTip();
  showPayTip("more?");
  setPlayer(0, 15);
  showPayTip("more?");
  EXPECT_EQ(seen, "[" + LangMgr::get("PAY_VIPBUY") + "] WndPay:onOpenVipWnd [more?] WndPay:onOpenVipWnd [" +
                      LangMgr::get("TEXT_CHALLENGE_TDDONE") + "] ");
}

TEST_F(VipProcessTest, SomethingInTheBagMayServeInstead) {
  sell(0);
  // Two steps of the same privilege: 5 from level 2 and 10 from level 6. A player at level 1 is
  // offered the step of level 6, not the nearer one. At level 3 the step of level 2 counts, so the
  // notice says 5, and at level 6 it says 10.
  GlobalData.m_tPlayerInfo->set(
      "PlayerVipPrivilegesMax",
      table({{"m_tVipPrivilegesMaxList", list({table({{"m_nVipType", 2},
                                                      {"m_nVipLevelNeed", 2},
                                                      {"m_nFuncValue", 5},
                                                      {"m_sMessageTips", "VIP{0}+{0}"},
                                                      {"m_sMessageTipsFinal", "{0}已用完"}}),
                                               table({{"m_nVipType", 2},
                                                      {"m_nVipLevelNeed", 6},
                                                      {"m_nFuncValue", 10},
                                                      {"m_sMessageTips", "VIP{0}+{0}"},
                                                      {"m_sMessageTipsFinal", "{0}已用完"}})})}}));
  // One owned item brings up the choice between using and buying, none goes straight on. Type 2
  // ends at WndUseOrSale although takesLeft is false, and without an item it depends on the VIP
  // level alone.
  const struct {
    int type, owned, vipLevel;
    bool takesLeft;
    std::string expected;
  } cases[] = {
      {0, 1, 3, true, "[" + LangMgr::format("TEXT_ISUSEORBUYENARGY", "饮料") + "] WndUseOrSale:openWnd "},
      {0, 1, 3, false,
       "[" + LangMgr::format("TEXT_ISUSEORBUYENARGY", "饮料") + "] CellBuyEnargy(nobody waits) "},
      {0, 0, 3, false, "[" + LangMgr::get("TEXT_ISTOGETENARGY") + "] CellBuyEnargy "},
      {6, 1, 3, false,
       "[" + LangMgr::format("TEXT_ISUSEORBUYSKILL", "饮料") + "] [20钻石=5次挑战 已购0] 61/5 6 0"},
      {2, 1, 3, false, "[" + LangMgr::format("TEXT_ISUSEORBUYARENA", "饮料") + "] WndUseOrSale:openWnd "},
      {2, 0, 1, false, "[VIP6+10] WndPay:onOpenVipWnd "},
      {2, 0, 3, false, "[5已用完] "},
      {2, 0, 6, false, "[10已用完] "},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.expected);
    setPlayer(100, c.vipLevel);
    takesLeft = c.takesLeft;
    doBuyWnd(c.type, 0, bought);
    // Nothing may open yet: first the server is asked how many fitting items the player owns. This
    // check also empties the record, so the next one sees only what the reply set off.
    EXPECT_EQ(happened(), "21/61 " + std::to_string(c.type));
    server.reply(PLAYER_GetPlayerItemOk, {{"nCount", c.owned}, {"sItemName", "饮料"}});
    EXPECT_EQ(happened(), c.expected);
  }
}

TEST_F(VipProcessTest, TheBuyerHearsWhatCameAndTheNextPriceIsKept) {
  sell(0);
  doBuy(1, 0, bought);
  happened();
  // The reply already carries the terms of the next purchase, 6 for 30, while the buyer must hear
  // the terms that were paid, 5 for 20.
  server.reply(TRATE_BuySingleItemOk, {{"nShopItemType", 1},
                                       {"nCostTicket", 30},
                                       {"nCurrBuyCount", 1},
                                       {"nShopItemNum", 6},
                                       {"vnMultiGoldTicket", list({22})},
                                       {"vnMultiGoldGet", list({600})}});
  EXPECT_EQ(happened(), "1 gave 5 for 20");
  // No callback is passed this time, so the next reply must leave no "gave" text at the front of
  // the last comparison.
  doBuy(1, 0, {});
  EXPECT_EQ(happened(), "[30钻石=6次挑战 已购1] 61/5 1 0");
  // A cost of -1 leaves the known price alone: the box still says 30, while the count moves on to
  // 2.
  server.reply(TRATE_BuySingleItemOk,
               {{"nShopItemType", 1}, {"nCostTicket", -1}, {"nCurrBuyCount", 2}, {"nShopItemNum", 6}});
  doBuy(1, 0, bought);
  EXPECT_EQ(happened(), "[30钻石=6次挑战 已购2] 61/5 1 0");
  // The reply held one gold entry, so the first became 600 and the second kept its 500. List keys
  // start at 1.
  const Table& gold = *getListByQuick(GlobalData.m_tPlayerInfo.get(), "VipGetGoldList");
  EXPECT_EQ(Record::from(gold[1])->get("GetGold"), 600);
  EXPECT_EQ(Record::from(gold[2])->get("GetGold"), 500);
}

// Works only while a frame is running and the element is a label: the cast to a reference throws
// std::bad_cast for another kind of element.
std::string shownText(const char* element) {
  return dynamic_cast<HXUILabel&>(*getRunningFrame()->getChildElement(element)).getText();
}

TEST(BuyingInTown, DiamondsBecomeGoldAndStaminaAtATap) {
  Play play;
  ASSERT_TRUE(play.runUntil([&] { return play.isInTown(); }, 10));
  play.run(3);
  // The box after the gold purchase has to stay up, because the test dismisses it itself further
  // down.
  PopUp::unattended = false;
  // This refers to the server's own row, so reading it after the taps gives the current value, to
  // be compared with what the labels show.
  const Table& role = *play.server.memory().roleByName("anna", 1);
  auto tap = [&](const char* element) {
    EXPECT_TRUE(Driver::tap(element)) << element;
    // The game gets time to handle a tap before the next one needs the panel that it opens.
    play.run(1.5);
  };
  tap("txtGold_CellGoldCount");
  tap("btnOne_CellBuyGold");
  PopUp::top()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  play.run(0.5);
  tap("txtMobility_CellGoldCount");
  tap("btnBuy_CellBuyEnargy");
  EXPECT_EQ(role["nPlayerTickets"], 970);
  EXPECT_EQ(shownText("txtGold_CellGoldCount"), "12,100");
  EXPECT_EQ(shownText("txtTickets_CellGoldCount"), "970");
  // Stamina may exceed the number after the slash: buying is not cut off at 120.
  EXPECT_EQ(shownText("txtMobility_CellGoldCount"), "180/120");
}
}  // namespace
