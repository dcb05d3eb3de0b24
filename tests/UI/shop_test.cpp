#include <gtest/gtest.h>

#include "Global/Modules.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Shop/WndAllShop.h"
#include "tests/support/answers.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;
using namespace GlobalDefine::MsgBoxRet;

ON_LOAD(addWindows({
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
  auto buy = [&](int page) {
    WndAllShop::onOpenWnd(page);
    run(1);
    WndAllShop::instance()->root().getChildElement("btnBuy_CellShopGoods")->tap();  // of the first goods
    ASSERT_TRUE(WndShowTip::instance());
    WndShowTip::instance()->dismiss(RET_CONFIRM);
    run(1);
  };
  buy(GlobalDefine::ShopType::VIPSHOPS);
  EXPECT_EQ(role["nPlayerTickets"], 800);
  buy(GlobalDefine::ShopType::THRIFTSHOPS);
  EXPECT_EQ(role["nPlayerGold"], 9400);
  EXPECT_EQ(role["bag"].table().length(), bag + 1);
  // Both were the last ones.
  EXPECT_TRUE(WndAllShop::instance()->root().getChildElement("txtSold_CellShopGoods")->getVisible());
}
}  // namespace
