#include <gtest/gtest.h>

#include "Global/State/CarriedGuns.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/Player/ProtocolProcessorFRIEND.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/WndUseOrSale.h"
#include "UI/Player/CellEquipmentSubPopupBox.h"
#include "UI/Player/WndPlayerInformation.h"
#include "platform/ui/driver.h"
#include "platform/ui/widgets.h"
#include "server/Bag.h"
#include "server/Items.h"
#include "tests/support/answers.h"
#include "tests/support/finger.h"
#include "tests/support/login.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

Ref<Table> gun() {
  return table({{"m_nItemIndexId", 3},
                {"m_nItemId", 9005},
                {"m_sItemName", "激光枪"},
                {"m_sItemIcon", "item/item_gun5.png"},
                {"m_nItemType", GlobalDefine::ItemType::GUN},
                {"m_nItemQuality", 4},
                {"m_nItemNeedLevel", 15},
                {"m_nItemCombat", 160},
                {"m_sItemBuffString", R"({"salePrice":1000,"desc":"激光枪","attack":160})"}});
}

/// A role that has a good deal.
void showRichPlayer() {
  AnsweredPlayer player;
  for (int item : {9002, 9003, 9004, 9005, 8011, 8012, 8013, 8015, 8016, 6001, 6002, 7001, 7002, 5001, 4001})
    Roles::addItem(player.role(), item, item < 8000 ? 20 : 1);
  for (int item : {8001, 8002, 8003, 8014, 8005, 8006})
    player.role()["worn"].table().append(table({{"playerItemId", item}, {"id", item}}));
  Roles::refresh(player.role());
  Modules::call("ProtocolProcessorPLAYER:regAll");
  player.answer(PLAYER_GetPlayerInfo);
  player.answer(PLAYER_GetPackList);
  Modules::call("ProtocolProcessorPLAYER:unregAll");
  runFor(1);
}

ON_LOAD(addWindows({
    {"WndPlayerInformation", [] { Modules::call("WndPlayerInformation:openPackWnd"); },
     [] { showRichPlayer(); }},
    {"CellEquipmentSubPopupBox",
     [] {
       GlobalData.m_tMenuOpenStatus["GunMulti1"] = true;
       CellEquipmentSubPopupBox::openWnd(gun(), false);
     }},
});)

class PlayerWindowTest : public LoginFixture {
 protected:
  PlayerWindowTest() {
    enterGame("anna");
    role = server.memory().roleByName("anna", 1);
  }
  /// Taps the icon of the first item on the page.
  void open(const char* place) {
    HXUIElement* icon =
        WndPlayerInformation::instance()->child(place).getChildElement("imgFrame_CellEquipment");
    ASSERT_TRUE(icon) << place;
    icon->tap();
    run(0.5);
    ASSERT_TRUE(CellEquipmentSubPopupBox::isExist());
  }
  Ref<Table> role;
};

TEST_F(PlayerWindowTest, TheOpenItemShowsWhatHasComeIn) {
  auto askForBag = [this](int more) {
    Roles::addItem(*role, 6001, more);
    PlayerProcess::getPakcList(playerRecord("PlayerInfoBase").get("PlayerId").integer());
    run(1);
  };
  auto shownCount = [] {
    HXUIElement* count =
        CellEquipmentSubPopupBox::instance()->root().getChildElement("txtCount_CellEquipment");
    return dynamic_cast<HXUILabel&>(*count).getText().substr(1);  // "x20"
  };
  askForBag(20);
  const Value others = playerRecord("PlayerPack").getPreListValue("OtherPacklist");
  for (const auto& [key, item] : others.table())
    if (item["m_nItemId"] == 6001) CellEquipmentSubPopupBox::openWnd(item, false);
  ASSERT_TRUE(CellEquipmentSubPopupBox::isExist());
  const int before = std::stoi(shownCount());
  askForBag(5);
  GlobalFunc::updateWndStuff();
  EXPECT_EQ(std::stoi(shownCount()), before + 5);
}

TEST_F(PlayerWindowTest, FragmentsAreUsedTogetherAndBoxesOneByOne) {
  constexpr int laser = 9005, fragments = 4001, box = 5001;
  Roles::addItem(*role, fragments, 45);
  Roles::addItem(*role, box, 7);
  for (int item : {fragments, box}) {
    Ref<Table> owned = Items::whole(Bag::itemOfKind(*role, item));
    WndUseOrSale::openWnd("USE", table({{"m_nItemIndexId", owned->get("playerItemId")},
                                        {"m_nItemId", item},
                                        {"m_nItemType", owned->get("type")},
                                        {"m_nItemCount", owned->get("count")}}));
    WndUseOrSale::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
    run(1);
  }
  EXPECT_EQ(Bag::countOf(*role, laser), 2);
  EXPECT_EQ(Bag::countOf(*role, fragments), 5);
  EXPECT_EQ(Bag::countOf(*role, box), 6);
}

TEST_F(PlayerWindowTest, WhatIsPutOnIsWornAndCanBeTakenOff) {
  WndPlayerInformation::openPackWnd();
  run(1);
  const double combat = playerRecord("PlayerInfoBase").get("PlayerCombat").number();
  open("conPack");
  Driver::tap("btnWear_CellEquipmentSubPopupBox");
  run(1);
  EXPECT_EQ(role->get("worn").table().length(), 2);
  EXPECT_GT(playerRecord("PlayerInfoBase").get("PlayerCombat").number(), combat);
  open("conHelmet");
  Driver::tap("btnTakeOff_CellEquipmentSubPopupBox");
  run(1);
  EXPECT_EQ(role->get("worn").table().length(), 1);
  EXPECT_FALSE(
      WndPlayerInformation::instance()->child("conHelmet").getChildElement("imgFrame_CellEquipment"));
}

TEST_F(PlayerWindowTest, ASecondGunIsCarriedIntoBattle) {
  role->set("nPlayerLevel", 5);
  Roles::addItem(*role, 9002, 1);
  playerRecord("PlayerInfoBase").set("PlayerLevel", 5);
  GlobalData.m_tMenuOpenStatus["GunMulti1"] = true;
  WndPlayerInformation::openPackWnd();
  run(1);
  open("conPack");
  Driver::tap("btnCarry_CellEquipmentSubPopupBox");
  run(1);
  EXPECT_EQ(GlobalFunc::getPosGunItemIdList()[1], 9002);
  EXPECT_EQ(GlobalFunc::getPosGunList()->length(), 2);

  open("conPack");
  Driver::tap("btnTakeOff_CellEquipmentSubPopupBox");
  run(1);
  EXPECT_EQ(GlobalFunc::getPosGunList()->length(), 1);
}

TEST_F(PlayerWindowTest, AGunCanBeCarriedBesideOneOfItsKindAndPutAwayByAnyOfThem) {
  constexpr int kind = 9001;  // he wears one
  Roles::addItem(*role, kind, 2);
  role->set("nPlayerLevel", 5);
  GlobalData.m_tMenuOpenStatus["GunMulti1"] = true;
  WndPlayerInformation::openPackWnd();
  run(1);
  const auto tap = [this](int gun, const std::string& button) {
    const Value guns = playerRecord("PlayerPack").getPreListValue("ArmPacklist");
    CellEquipmentSubPopupBox::openWnd(guns[gun], false);
    run(0.5);
    EXPECT_TRUE(Driver::tap(button + "_CellEquipmentSubPopupBox"));
    run(1);
  };
  for (int gun : {1, 2}) {
    tap(1, "btnCarry");
    EXPECT_EQ(GlobalFunc::getPosGunItemIdList()[1], kind);
    tap(gun, "btnTakeOff");
    EXPECT_EQ(GlobalFunc::getPosGunItemIdList()[1], nil);
  }
}

TEST_F(PlayerWindowTest, OfGunsOfOneKindAllButTheCarriedOneCanBeSold) {
  constexpr int kind = 9002;
  Roles::addItem(*role, kind, 3);
  const Value forged = Bag::itemOfKind(*role, kind)["playerItemId"];
  Bag::item(*role, forged).set("level", 5);
  role->set("nPlayerLevel", 5);
  GlobalData.m_tMenuOpenStatus["GunMulti1"] = true;
  WndPlayerInformation::openPackWnd();
  run(1);
  // Opens the guns of the bag one after another, and names the buttons of each.
  const auto buttons = [this] {
    std::string shown;
    const Value guns = playerRecord("PlayerPack").getPreListValue("ArmPacklist");
    for (const Value& gun : guns.itemsOrNone()) {
      CellEquipmentSubPopupBox::openWnd(gun, false);
      run(0.5);
      for (const char* button : {"TakeOff", "Carry", "Sell"})
        if (CellEquipmentSubPopupBox::instance()->child(std::string("btn") + button).getVisible())
          shown += std::string(button) + " ";
      shown += "| ";
    }
    return shown;
  };
  EXPECT_EQ(buttons(), "Carry Sell | Carry Sell | Carry Sell | ");
  Driver::tap("btnCarry_CellEquipmentSubPopupBox");
  run(1);
  EXPECT_EQ(buttons(), "Carry Sell | TakeOff Sell | TakeOff Sell | ") << "nobody can tell the two apart";
  Driver::tap("btnSell_CellEquipmentSubPopupBox");  // of the carried one
  run(0.5);
  WndUseOrSale::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  run(1);
  EXPECT_EQ(buttons(), "Carry Sell | TakeOff | ");
  EXPECT_EQ(Bag::item(*role, forged)["level"], 5);
}

TEST_F(PlayerWindowTest, ItemsAreSoldFromTheBagAndForgedOnesAfterAQuestion) {
  using namespace GlobalDefine::MsgBoxRet;
  Table& helmet = Bag::of(*role)[1].table();
  helmet.set("level", 17);
  helmet.set("rank", 3);
  Roles::addItem(*role, 8001, 1);
  WndPlayerInformation::openPackWnd();
  run(1);
  const auto sell = [&] {
    open("conPack");
    Driver::tap("btnSell_CellEquipmentSubPopupBox");
    run(0.5);
    WndUseOrSale::instance()->dismiss(RET_CONFIRM);
    run(1);
  };
  for (int answer : {RET_CANCEL, RET_CONFIRM}) {
    sell();
    EXPECT_EQ(role->get("nPlayerGold"), 10000);
    ASSERT_EQ(boxes.size(), 1u);
    EXPECT_EQ(boxes[0].text, "新兵头盔已锻造到Lv.17  3星，是否出售？");
    std::exchange(boxes, {})[0].answer(answer);
    run(1);
  }
  sell();
  EXPECT_EQ(role->get("nPlayerGold"), 10200);
  EXPECT_FALSE(WndPlayerInformation::instance()->child("conPack").getChildElement("imgFrame_CellEquipment"));
}

TEST_F(PlayerWindowTest, ABagGrowsForDiamonds) {
  WndPlayerInformation::openPackWnd();
  run(1);
  Driver::tap("btnUnlock_WndBackpack");
  WndShowTip::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
  run(1);
  EXPECT_EQ(role->get("nCanUseCount"), 41);
}

TEST_F(PlayerWindowTest, OthersAreShownWhenTheirInformationHasCome) {
  role->set("nPlayerVipLevel", 7);
  Modules::call("WndPlayerInformation:openOtherPlayInfoWnd", 900002, nil, true);
  EXPECT_FALSE(WndPlayerInformation::isExist());
  run(0.5);
  ASSERT_TRUE(WndPlayerInformation::isExist());
  const WndPlayerInformation& window = *WndPlayerInformation::instance();
  EXPECT_EQ(window.child<HXUILabel>("txtName").getText(), "星雁");
  EXPECT_EQ(window.child<HXUILabel>("txtLevel").getText(), LangMgr::format("PLAYER_LEVEL", 3, 0));
  EXPECT_FALSE(window.child("groupPage").getVisible());
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerName"), "anna");
}

/// All markup below that element, one text after another.
std::string markupIn(HXUIElement& element) {
  const HXUIFreeTextBox* box = HXUIFreeTextBox::scpTo(&element);
  std::string markup = box ? box->getShowText() : "";
  if (!box)
    for (const auto& child : element.getChildren()) markup += markupIn(*child);
  return markup;
}

TEST(Suits, ThePartsThatCountAndWhatTheyGiveShowInAPiecesDetails) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 24);
    for (int id : {8021, 8022, 8023}) {
      Roles::addItem(role, id, 1);
      Bag::putOn(role, role["lastItem"]);
    }
  });
  const auto expectSuitIn = [](const WndPopupBox& box) {
    const std::string details = markupIn(box.child("listText"));
    const auto colourOf = [&](const char* text) {
      const size_t run = details.rfind("<T ", details.find(text));
      return details.substr(run + 6, 11);
    };
    ASSERT_NE(details.find("套装：钢铁卫士"), details.npos) << details;
    EXPECT_EQ(colourOf("护腿"), colourOf("3件：生命提高5%")) << details;
    EXPECT_EQ(colourOf("战靴"), colourOf("6件：防御提高10%")) << details;
    EXPECT_NE(colourOf("护腿"), colourOf("战靴"));
  };
  // One that a stage may bring, before he has looked at himself.
  WndPopupBox::showOther(
      table({{"m_nItemId", 8021}, {"m_sItemIcon", "item/item_gloves3.png"}, {"m_nSuitId", 1}}));
  player.run(1);
  expectSuitIn(*WndPopupBox::instance());
  player.closeWindows();

  Modules::tell("WndPlayerInformation:openPlayInfoWnd");
  player.run(1);
  player.tap("conGloves_WndPlayerInformation");
  expectSuitIn(*CellEquipmentSubPopupBox::instance());
}
}  // namespace
