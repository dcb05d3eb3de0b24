#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "UI/Award/WndOpenFund.h"
#include "platform/ui/widgets.h"
#include "tests/support/scene.h"
#include "tests/support/server.h"

class OpenFundTest : public testing::Test {
 protected:
  OpenFundTest() {
    showScene("SceneTown");
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    GlobalData.m_tPlayerInfo->set("PlayerInfoBase",
                                  table({{"m_nPlayerLevel", 20}, {"m_nPlayerVipLevel", 3}}));
  }
  /// Packs 1 to 4 for the levels 30, 10, 20 and 5; the last one is collected.
  WndOpenFund& open(bool bought) {
    WndOpenFund::onOpenWnd();
    ProtocolProcessorCommon::dispatch(ProtocolDefine::ACTIVITIES_GetOpenFundInfoOk,
                                      table({{"nNeedVipLevel", 3},
                                             {"bBought", bought},
                                             {"nNeedTicket", 500},
                                             {"vnFlagNum", list({1, 2, 3, 4})},
                                             {"vnTicket", list({100, 200, 300, 400})},
                                             {"vnNeedPlayerLevel", list({30, 10, 20, 5})},
                                             {"vbReceived", list({false, false, false, true})}}));
    runFor(0.5);
    return *WndOpenFund::instance();
  }
  HXUIElement& cell(WndOpenFund& window, int tag) {
    return *window.child<HXUITableContainer>("conTable").getCellElement(tag)->getChildByTag(tag);
  }
  std::string pack(WndOpenFund& window, int tag) {
    return dynamic_cast<HXUILabel*>(cell(window, tag).getChildElement("txtDiamond_CellTabConOpenFund"))
        ->getText();
  }
  void tapGet(WndOpenFund& window, int tag) {
    cell(window, tag).getChildElement("btnGet_CellTabConOpenFund")->tap();
  }
  /// All texts of the topmost view of that name in the window layer; closes it.
  std::string shown(std::string_view name) {
    std::string texts;
    auto read = [&](auto& again, const HXUIElement& element) -> void {
      if (auto* label = dynamic_cast<const HXUILabel*>(&element)) texts += label->getText();
      for (const auto& child : element.getChildren()) again(again, *child);
    };
    const auto& open = GlobalFunc::getWndParentNode().getChildren();
    for (auto view = open.rbegin(); view != open.rend(); ++view) {
      if ((*view)->getName() != name) continue;
      read(read, **view);
      (*view)->removeFromParentAndCleanup();
      break;
    }
    return texts;
  }
};

TEST_F(OpenFundTest, ShowsWhatCanBeCollectedFirst) {
  WndOpenFund& window = open(true);
  std::string packs;
  for (int tag = 0; tag < 4; ++tag) packs += pack(window, tag) + " ";
  EXPECT_EQ(packs, "200钻石 300钻石 100钻石 400钻石 ");
  EXPECT_FALSE(window.child("conBottom").getVisible());
}

TEST_F(OpenFundTest, OnlyThePackThatAskedIsCollected) {
  WndOpenFund& window = open(true);
  auto isCollected = [&](int tag) {
    return cell(window, tag).getChildElement("conEndGet_CellTabConOpenFund")->getVisible();
  };
  TestServer server;
  server.connect();
  auto claim = [&](int tag) {
    tapGet(window, tag);
    server.reply(ProtocolDefine::ACTIVITIES_ReceiveOpenFundOk);
  };
  tapGet(window, 2);
  EXPECT_EQ(shown("WndShowAutoTip"), "等级不足,无法领取");
  claim(0);
  EXPECT_TRUE(isCollected(0));
  EXPECT_FALSE(isCollected(1));
  claim(1);
  EXPECT_TRUE(isCollected(1));
}

TEST_F(OpenFundTest, TheRedDotTellsWhetherAPackWaits) {
  open(true).onClose();
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewOpenFund").truthy());
  open(false).onClose();
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewOpenFund").truthy());
}

TEST_F(OpenFundTest, AsksBeforeItBuys) {
  WndOpenFund& window = open(false);
  tapGet(window, 0);
  EXPECT_EQ(shown("WndShowAutoTip"), "购买后才能领取");
  HXUIElement& buy = window.child("btnShop");
  buy.tap();
  EXPECT_NE(shown("WndShowTip").find("需要500钻石，您的钻石不足，是否前往充值？"), std::string::npos);
  GlobalData.m_tPlayerInfo->child("PlayerInfoBase")->set("PlayerTickets", 500);
  buy.tap();
  EXPECT_NE(shown("WndShowTip").find("是否花费500钻石购买开服基金？"), std::string::npos);
  GlobalData.m_tPlayerInfo->child("PlayerInfoBase")->set("PlayerVipLevel", 2);
  buy.tap();
  EXPECT_NE(shown("WndShowTip").find("VIP等级达到3级才能购买，是否前往充值？"), std::string::npos);
}

TEST_F(OpenFundTest, ClosesBeforeItsListHasCome) {
  GlobalData.m_tIsNew->set("bNewOpenFund", true);
  WndOpenFund::onOpenWnd();
  WndOpenFund::instance()->child("btnShop").tap();
  WndOpenFund::instance()->onClose();
  EXPECT_TRUE(WndOpenFund::isClosed());
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewOpenFund").truthy());
}
