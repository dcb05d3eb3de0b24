#include <gtest/gtest.h>

#include "Global/State/ThePlayer.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Shop/VipProcess.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Shop/CellBuyGold.h"
#include "UI/Shop/WndAllShop.h"
#include "platform/ui/containers.h"
#include "platform/ui/driver.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/login.h"
#include "tests/support/server.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;
using namespace GlobalDefine::MsgBoxRet;

void storePrices() {
  auto price = [](int type, const char* unit, const char* name, int amount) {
    return table({{"m_nShopItemType", type},
                  {"m_nCostTicket", 20},
                  {"m_nShopItemNum", amount},
                  {"m_nCurrBuyCount", 1},
                  {"m_nTotalBuyCount", 10},
                  {"m_sUnitMessage", unit},
                  {"m_sBuyMessage", name}});
  };
  auto gold = [](int cost) { return table({{"m_nCostTicket", cost}, {"m_nGetGold", 2100}}); };
  GlobalData.m_tPlayerInfo->set(
      "PlayerVipPrivileges",
      table({{"m_tVipPrivilegesList", list({price(0, "点", "体力", 60), price(5, "个", "金币", 2100)})},
             {"m_tVipGetGoldList", list({gold(20), gold(22), gold(24)})}}));
}

ON_LOAD(addWindows({
    {"CellBuyGold",
     [] {
       storePrices();
       Modules::call("CellBuyGold:onOpenWnd");
     }},
    {"CellBuyEnargy",
     [] {
       storePrices();
       Modules::call("CellBuyEnargy:onOpenWnd");
     }},
    {"WndAllShop", [] { Modules::call("WndAllShop:onOpenWnd", GlobalDefine::ShopType::VIPSHOPS); },
     [] {
       answerAsServer(TRATE_GetBlackMarketItemList, table({{"nMarkeShopType", 1}}));
       runFor(1);
     }},
});)

class ShopTest : public LoginFixture {};

TEST_F(ShopTest, GoodsArePaidAndPutIntoTheBag) {
  enterGame("anna");
  Table& role = *server.memory().roleByName("anna", 1);
  const int bag = role["bag"].table().length();
  std::string question;
  auto buy = [&](int page) {
    WndAllShop::onOpenWnd(page);
    run(1);
    WndAllShop::instance()->root().getChildElement("btnBuy_CellShopGoods")->tap();  // of the first goods
    ASSERT_TRUE(WndShowTip::instance());
    question = Finger::textOf("listText_WndShowTip");
    WndShowTip::instance()->dismiss(RET_CONFIRM);
    run(1);
  };
  buy(GlobalDefine::ShopType::VIPSHOPS);
  EXPECT_NE(question.find("购买补给箱×5"), std::string::npos) << question;
  EXPECT_EQ(role["nPlayerTickets"], 800);
  buy(GlobalDefine::ShopType::THRIFTSHOPS);
  EXPECT_EQ(role["nPlayerGold"], 9400);
  EXPECT_EQ(role["bag"].table().length(), bag + 1);
  // Both were the last ones.
  EXPECT_TRUE(WndAllShop::instance()->root().getChildElement("txtSold_CellShopGoods")->getVisible());
}

TEST(Shop, ShowsTheBalanceAndStaysWhereItIsAfterAPurchase) {
  Finger player(10);
  player.role().set("nCourage", 77);
  WndAllShop::onOpenWnd(0);  // which has no goods
  player.run(2);
  EXPECT_EQ(Finger::textOf("txtBalance_WndAllShop"), "钻石：1000    ");
  auto& goods = WndAllShop::instance()->child<HXUITableContainer>("tabGoods");
  goods.setContentOffsetByRowIndex(3);
  player.run(1);
  EXPECT_EQ(Finger::textOf("txtLevel_CellShopGoods", 12), "需18级");
  player.picture("shop");
  player.tap("btnBuy_CellShopGoods", 8);
  player.agree();
  EXPECT_EQ(Finger::textOf("txtBalance_WndAllShop"), "钻石：880    ");
  EXPECT_EQ(goods.getCurrentRowIndex(), 3);
  WndAllShop::onOpenWnd(GlobalDefine::ShopType::VALORSHOPS);
  player.run(1);
  EXPECT_EQ(Finger::textOf("txtBalance_WndAllShop"), "勇气勋章：77    ");
}

TEST(Shop, SellsLimitedGoodsAgainWithTheirDayOrWeekWhileItIsOpen) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 20);
    for (const char* money : {"nPlayerTickets", "nPlayerGold", "nSoulStone"}) role.set(money, 9000);
  });
  constexpr int vip = GlobalDefine::ShopType::VIPSHOPS, bargains = GlobalDefine::ShopType::THRIFTSHOPS,
                soulStones = 4;
  const auto buy = [&](int page, size_t goods, int times) {
    player.closeWindows();
    WndAllShop::onOpenWnd(page);
    player.run(1);
    for (; times > 0; --times) {
      player.tap("btnBuy_CellShopGoods", goods);
      player.agree();
    }
  };
  const auto isSoldOut = [] { return Finger::shows("txtSold_CellShopGoods"); };
  const auto awaitNextDay = [&] {
    player.passDays(1);
    player.run(2);
  };
  struct {
    int page, times, days;
    size_t goods;
  } cases[] = {{vip, 3, 1, 1}, {bargains, 1, 1, 0}, {soulStones, 1, 4, 0}};  // from Thursday to Monday
  for (const auto& [page, times, days, goods] : cases) {
    buy(page, goods, times);
    for (int day = 0; day < days; ++day) {
      EXPECT_TRUE(isSoldOut()) << "page " << page << ", day " << day;
      awaitNextDay();
    }
    EXPECT_FALSE(isSoldOut()) << "page " << page;
  }
  buy(vip, 0, 1);  // once for each role
  for (int day = 0; day < 7; ++day) awaitNextDay();
  EXPECT_TRUE(isSoldOut());
}

TEST(BuyPanelTest, BuysWithWhatItsOpenerWantsToHear) {
  showScene("SceneTown");
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  GlobalData.m_tPlayerInfo->set("PlayerInfoBase", table({{"m_nPlayerTickets", 300}}));
  TestServer server;
  server.connect();
  std::string seen;
  const Callback bought = callback([&] { seen += "bought "; });
  const auto lastPurchase = [&] {
    auto sent = server.take();
    std::erase_if(sent, [](const auto& one) { return one.message != ProtocolDefine::TRATE_BuySingleItem; });
    return sent.at(0).fields;
  };
  const auto buy = [&](const char* button) {
    runFor(0.6);
    Driver::tap(button);
    const Ref<Table> asked = lastPurchase();
    seen += asked->get("nShopItemType").toText() + "," + asked->get("nShopItemSubType").toText() + " ";
    server.reply(ProtocolDefine::TRATE_BuySingleItemOk, {{"nShopItemType", -1}});
  };
  storePrices();
  Modules::call("CellBuyGold:onOpenWnd", bought);
  buy("btnOne_CellBuyGold");
  buy("btnMany_CellBuyGold");
  Modules::call("CellBuyEnargy:onOpenWnd", bought);
  buy("btnBuy_CellBuyEnargy");
  EXPECT_EQ(seen, "5,1 bought 5,3 bought 0,0 bought ");
}

TEST(BuyPanelTest, TakesWhatItShowsAfterALostPurchaseAndOverMidnight) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 20);
    role.set("nPlayerTickets", 5000);
  });
  const auto expectPrice = [&](int price) {
    const std::string offer = Finger::textOf("txtOffer_CellBuyGold");
    EXPECT_NE(offer.find("花费" + std::to_string(price) + "钻石"), offer.npos) << offer;
    const int before = player.role()["nPlayerTickets"].integer();
    player.tap("btnOne_CellBuyGold");
    EXPECT_EQ(before - player.role()["nPlayerTickets"].integer(), price);
  };
  CellBuyGold::onOpenWnd();
  player.run(1);
  expectPrice(10);
  player.server.setDelay(2);
  Driver::tap("btnOne_CellBuyGold");
  player.run(0.5);
  for (int loss = 0; loss < 2; ++loss) {  // of the purchase, then of what it costs now
    player.server.cut();
    player.run(1);
    player.agree();
    ASSERT_TRUE(player.runUntil(LoginFlow::isConnected, 30));
  }
  while (Finger::shows("WndShowLoadingTip")) player.run(1 / 30.);
  expectPrice(14);

  player.server.setDelay(0);
  player.run(2);
  player.passDays(1);
  player.run(2);
  expectPrice(10);
}

TEST(BuyPanelTest, SellsNoMoreThanIsLeftAndShowsWhatLuckBrings) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 30);
    role.set("nPlayerTickets", 5000);
    role.set("nPlayerVipLevel", 5);  // luck always comes, and so often can he buy
    Roles::part(Roles::today(role), "bought").set("single5", 33);
  });
  const int before = player.role()["nPlayerGold"].integer(), one = 5000;
  player.tap("txtGold_CellGoldCount");
  ASSERT_TRUE(Driver::tap("btnMany_CellBuyGold"));
  player.run(0.4);
  EXPECT_EQ(Finger::textOf("txtGain_CellBuyGold"), "暴击×2！+20000");
  EXPECT_EQ(ThePlayer::gold(), before) << "the new value waits until the purchase has been shown";
  player.run(2);
  EXPECT_EQ(ThePlayer::gold(), before + 2 * 2 * one);
  EXPECT_FALSE(Finger::shows("btnMany_CellBuyGold"));
}
}  // namespace
