#include "Global/View/ItemView.h"

#include <gtest/gtest.h>

#include "Global/State/CarriedGuns.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/State/RedDots.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Wings.h"
#include "Records/Record.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/ui/armature.h"
#include "platform/ui/uisystem.h"

namespace {
using namespace std::string_literals;

Ref<Record> itemWith(const char* bonusText, int rank = 0) {
  return Record::create("ItemBase", table({{"m_sItemBuffString", bonusText},
                                           {"m_nItemRank", rank},
                                           {"m_nItemId", 7},
                                           {"m_nItemSalePrice", 50},
                                           {"m_sItemDesc", "own"}}));
}
}  // namespace

TEST(ItemView, RedDotReachesTheMainMenuAtOnce) {
  int redraws = 0;
  NamedFunctions::replace("CellMainMenu:_updataNewMain", callback([&] { ++redraws; }));
  GlobalFunc::chgNew("bNewMail", true);
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewMail").truthy());
  EXPECT_EQ(redraws, 1);
  EXPECT_THROW(GlobalFunc::chgNew("bNewMial", true), ScriptError);
}

TEST(ItemView, UnpacksTheBonusTextsOfAMessage) {
  auto unpack = [](const std::string& packed) {
    auto message = table({{"vbyOtherInfo", Value::bytes(packed)}});
    GlobalFunc::dealItemBuffOtherInfo(*message);
    EXPECT_TRUE(message->get("vbyOtherInfo").isNil());
    std::string texts;
    for (const Value& text : message->get("vsOtherInfo").table().items()) texts += "[" + text.toText() + "]";
    return texts;
  };
  EXPECT_EQ(unpack("a^^b\0"s), "[a][][b]");
  EXPECT_EQ(unpack("a"), "[a]");
  auto without = table();
  GlobalFunc::dealItemBuffOtherInfo(*without);
  EXPECT_TRUE(without->empty());
}

TEST(ItemView, ReadsAnItemsPropertiesFromItsBonusText) {
  auto item = itemWith(R"({"salePrice":-1,"desc":"text","maxHurt":90,"attack":5,"baseEffectRemark":"",
                          "hideEffectStar":[1,2,3],"hideEffectRemark":["one","","three"]})",
                       2);
  EXPECT_EQ(GlobalFunc::getItemBuff(*item, ItemBuffKind::ItemSalePrice), Value(-1));
  EXPECT_EQ(GlobalFunc::getItemBuff(*item, ItemBuffKind::ItemDesc), Value("text"));
  EXPECT_EQ(GlobalFunc::getItemBuff(*item, ItemBuffKind::MaxHurt), Value(90));

  Ref<Record> buff = Record::from(GlobalFunc::getItemBuff(*item, ItemBuffKind::ItemBuff));
  EXPECT_EQ(buff->child("AttrbuteBuff")->get("Attack"), Value(5));
  const Table& effects = buff->get("SpecilBuffList").table();
  ASSERT_EQ(effects.length(), 2);
  auto effect = [&](int i) { return Record::from(effects[i]); };
  EXPECT_EQ(effect(1)->get("NeedCount"), Value(1));
  EXPECT_EQ(effect(1)->get("BuffStatus"), Value(true));
  EXPECT_EQ(effect(2)->get("NeedCount"), Value(3));
  EXPECT_EQ(effect(2)->get("BuffStatus"), Value(false));
}

TEST(ItemView, DamagedBonusTextCountsAsNone) {
  auto item = itemWith("{\"desc\":");
  EXPECT_EQ(GlobalFunc::getItemBuff(*item, ItemBuffKind::ItemDesc), Value("own"));
  EXPECT_EQ(GlobalFunc::getItemBuff(*item, ItemBuffKind::ItemSalePrice), Value(50));
}

TEST(ItemView, GainIsDescribedAndCounted) {
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  GlobalData.m_tPlayerInfo->set("PlayerInfoBaseExtend", table({{"m_nRaidsVolume", 3}}));
  auto items = list({table({{"m_nItemId", GlobalDefine::tPlayerExtendItemId::RAIDSVOLUME},
                            {"m_sItemName", "ticket"},
                            {"m_nItemCount", 2}})});
  NamedFunctions::replace("PlayerProcess:formatItemList", callback([&](Table&) { return items; }));
  auto message = table();
  std::string text = GlobalFunc::formatItemInExtendReturnDes(*message).toText();
  EXPECT_NE(text.find("ticket * 2</T><BR>0</BR>"), std::string::npos);
  EXPECT_EQ(GlobalData.m_tPlayerInfo->child("PlayerInfoBaseExtend")->get("RaidsVolume"), Value(5));
  items->clear();
  EXPECT_TRUE(GlobalFunc::formatItemInExtendReturnDes(*message).isNil());
}

TEST(ItemView, QualityGivesColourAndFrames) {
  struct {
    int quality;
    bool gun;
    const char *normal, *selected;
  } cases[] = {{GlobalDefine::QulityType::BLUE, true, "blue_bg_200", "blue_bg_sel_200"},
               {GlobalDefine::QulityType::Legendary3, false, "other04_bg", "other04_bg_sel"},
               {0, false, "gray_bg", "gray_bg"}};
  for (const auto& c : cases) {
    QualityFrames frames = GlobalFunc::_getQulityImgPath(c.quality, c.gun);
    EXPECT_EQ(frames.normal, "shopitems/btn_item_" + std::string(c.normal) + ".png");
    EXPECT_EQ(frames.selected, "shopitems/btn_item_" + std::string(c.selected) + ".png");
    EXPECT_EQ(frames.disabled, frames.normal);
  }
  Color purple = GlobalFunc::getColorByQuality(GlobalDefine::QulityType::PURPLE);
  EXPECT_EQ(GlobalFunc::getColorText(purple), "C=\"220,35,255\"");
}

TEST(ItemView, FindsTheCarriedGuns) {
  auto gun = itemWith("{}");
  EXPECT_EQ(GlobalFunc::chkGunPos(*gun), std::nullopt);
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  GlobalData.m_tPlayerInfo->set("ChgGunInfoList", list({table({{"m_nDataIndex", 1}, {"m_nItemId", 5}}),
                                                        table({{"m_nDataIndex", 3}, {"m_nItemId", 7}})}));
  EXPECT_EQ(GlobalFunc::chkGunPos(*gun), 3);
  EXPECT_EQ(GlobalFunc::getPosGunItemIdList(), (std::vector<Value>{5, nil, 7}));
}

TEST(ItemView, WingsAreMadeOnceForADress) {
  HXUISystem::loadLayouts(R"(<Layouts>
    <Container name="wingA"><Image name="imgWing_0"/></Container>
    <Container name="wingB"><Image name="imgWing_3"/></Container></Layouts>)");
  auto figure = HXArmature::create();
  WingEffect wings;
  GlobalFunc::initWingEffect(nullptr, *figure, wings, {"wingA", "wingB&10,20,30"});
  HXUIElement *back = wings.back.element.get(), *front = wings.front.element.get();
  ASSERT_TRUE(back && front);
  EXPECT_EQ(back->getZOrder(), -1);
  EXPECT_EQ(front->getChildElement("imgWing_3")->getColor(), (Color{10, 20, 30}));
  EXPECT_EQ(back->getChildElement("imgWing_0")->getColor(), Color());
  GlobalFunc::initWingEffect(nullptr, *figure, wings, {"wingA", "wingB&10,20,30"});
  EXPECT_EQ(wings.back.element.get(), back);
  GlobalFunc::initWingEffect(nullptr, *figure, wings, {});
  EXPECT_TRUE(figure->getChildren().empty());
}
