#include "Protocol/Player/ProtocolProcessorPLAYER.h"

#include <gtest/gtest.h>

#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/PostPlayerEvent.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/io/settings.h"
#include "platform/net/http.h"
#include "server/Funnel.h"
#include "server/PracticeServer.h"
#include "tests/support/controller.h"
#include "tests/support/player.h"
#include "tests/support/sdk.h"

namespace {

using namespace ProtocolDefine;
namespace Player = ProtocolProcessorPLAYER;

/// What windows and SDKs hear, "name(argument)" each.
class PlayerReplies : public testing::Test {
 protected:
  PlayerReplies() : player(logIn()) {
    for (const char* name :
         {"WndGradeUpPanel:openWnd", "WndOpenFunction:onOpenFunctionWnd", "WndArmatrueCombatUp:onOpenWnd",
          "WndChangeEquip:onOpenWnd", "CellMainMenu:_openByLevel"})
      NamedFunctions::replace(name, callback([this, name](const Value& said) {
                                told.push_back({name, said});
                              }));
    NamedFunctions::replace("CellBuyGold:isBuying", callback([this] { return isBuying; }));
  }

  Ref<Table> update(Fields more = {}) {
    Ref<Table> message = serverRecord(PLAYER_UpdatePlayerInfo, {{"nTicket", 31},
                                                                {"nGold", 401},
                                                                {"nExp", 51},
                                                                {"nLevel", 12},
                                                                {"nMobility", 91},
                                                                {"sTitleIcon", "title"},
                                                                {"nVipLevel", 2},
                                                                {"nAttack", 81},
                                                                {"nDefense", 82},
                                                                {"nHp", 83},
                                                                {"nCrit", 84},
                                                                {"nAccurate", 85},
                                                                {"nCombat", 800}});
    for (const auto& [field, value] : more) message->set(field, value);
    return message;
  }
  Record& base() { return *player.child("PlayerInfoBase"); }
  /// What was said under that name, or nil.
  Value said(std::string_view name) const {
    for (const auto& one : told)
      if (one.first == name) return one.second;
    return nil;
  }
  std::string tags() const {
    std::string text;
    for (const Bridge::Call& call : Bridge::calls())
      if (call.bridge == "XGPushInterface") text += call.method + " " + call.args->get(1).toText() + " ";
    return text;
  }
  static void stepSpecialQueue() {
    GlobalFuncOrder::startRecordSpecial();
    GlobalFuncOrder::chkRecordSpecial();
  }

  Record& player;
  std::vector<std::pair<std::string, Value>> told;
  Ref<NotingController> scene = NotingController::start();
  bool& inBattle = scene->fights;
  bool isBuying = false;
};

}  // namespace

TEST_F(PlayerReplies, TheServersAnswersRefreshTheTree) {
  PracticeServer server;
  server.admit("Bea");
  NetGlobalData.m_tLastLoginInfo->set("address", "127.0.0.1");
  NetGlobalData.m_tLastLoginInfo->set("port", std::to_string(server.gamePort()));
  Modules::call("ProtocolProcessorPLAYER:regAll");
  SocketConnect::connectSocket({});
  auto run = [&] {
    for (int i = 0; i < 30; ++i) {
      Director::frame(0.02);
      server.pump();
    }
  };
  run();
  base().set("ConsortiaId", 5);
  PlayerProcess::sendGetPlayerInfo();
  PlayerProcess::getPakcList(7);
  run();
  SocketConnect::_closeConnect();
  EXPECT_EQ(shown(&base(), {"PlayerName", "PlayerMobility", "ConsortiaId"}),
            "PlayerName=Bea PlayerMobility=90 ConsortiaId=5");
  const Record* gun = getByQuick(&player, "Gun");
  ASSERT_TRUE(gun);
  EXPECT_EQ(gun->get("ItemType"), Value(GlobalDefine::ItemType::GUN));
  EXPECT_TRUE(gun->get("ItemBuffString").isText());
  Record* pack = player.child("PlayerPack");
  ASSERT_TRUE(pack);
  EXPECT_FALSE(pack->getPreListValue("ArmPacklist").isNil() &&
               pack->getPreListValue("OtherPacklist").isNil());
  EXPECT_TRUE(pack->get("PackCount").isNil());
}

TEST_F(PlayerReplies, AnUpdateChangesTheCurrentValues) {
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nMobilityTime", 60}, {"nCombat", 790}}));
  EXPECT_EQ(
      shown(&base(), {"PlayerTickets", "PlayerGold", "PlayerCurrentExp", "PlayerMobility", "PlayerCombat"}),
      "PlayerTickets=31 PlayerGold=401 PlayerCurrentExp=51 PlayerMobility=91 PlayerCombat=790");
  EXPECT_EQ(
      shown(getByQuick(&player, "PlayerAttributebase"), {"Attack", "Defense", "Hp", "Crit", "Accurate"}),
      "Attack=81 Defense=82 Hp=83 Crit=84 Accurate=85");
  EXPECT_EQ(GlobalData.m_tCountDown->get("nPlayerMobility"), Value(Clock::seconds() + 60));
  Player::parse_PLAYER_UpdatePlayerInfo(update());
  EXPECT_EQ(GlobalData.m_tCountDown->get("nPlayerMobility"), Value(Clock::seconds() + 60));
  EXPECT_EQ(tags(), "");

  GlobalData.m_tPlayerInfo = nullptr;  // after the return to login
  EXPECT_THROW(Player::parse_PLAYER_UpdatePlayerInfo(update()), ScriptError);
}

TEST_F(PlayerReplies, UpdatesWaitForARunningPurchase) {
  isBuying = true;
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nGold", 500}}));
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nGold", 600}, {"nTicket", 1}}));
  EXPECT_EQ(base().get("PlayerGold"), Value(400));
  stepSpecialQueue();
  EXPECT_EQ(base().get("PlayerGold"), Value(400));
  GlobalFuncOrder::reSetRecordSpecial();  // they are no pop-up
  isBuying = false;
  Player::takeUpPurchase();
  EXPECT_EQ(shown(&base(), {"PlayerGold", "PlayerTickets"}), "PlayerGold=600 PlayerTickets=1");
}

TEST_F(PlayerReplies, ARiseOfTheCombatPowerIsShownOutsideBattles) {
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nCombat", 950}}));
  EXPECT_EQ(said("WndArmatrueCombatUp:onOpenWnd")[2], Value(150));
  told.clear();
  inBattle = true;
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nCombat", 960}}));
  inBattle = false;
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nCombat", 900}}));
  EXPECT_TRUE(told.empty());
  GlobalFuncOrder::insertRecordSpecial({.sName = "other"});
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nCombat", 1000}}));
  EXPECT_TRUE(told.empty());
  stepSpecialQueue();
  EXPECT_EQ(said("WndArmatrueCombatUp:onOpenWnd")[2], Value(100));
}

TEST_F(PlayerReplies, AHigherVipLevelIsAnnounced) {
  bindChannel({"isNeedSDKUpdatePlayerInfo"});
  GlobalData.m_tSysSetUp->set("nCurVipActivities", 5);
  GlobalData.m_tSysSetUp->set("nVipMaxLevel", 15);
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nVipLevel", 3}}));
  EXPECT_EQ(tags(), "delTag VipLevel_2 setTag VipLevel_3 ");
  EXPECT_EQ(lastAsked("Channel", "accountOthers"),
            R"({"funcode":"updatePlayerInfo","player":{"roleId":"7","roleName":"Ann","roleLevel":"12",)"
            R"("vipLevel":"3","serverId":"s1","serverName":"First"}})");
  GlobalFuncOrder::chkRecordSpecial();
  EXPECT_EQ(said("WndOpenFunction:onOpenFunctionWnd")[5], Value(false));

  told.clear();
  GlobalData.m_tIsNew->set("bNewVipActivities", true);
  inBattle = true;
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nVipLevel", 4}}));
  GlobalFuncOrder::chkRecordSpecial();
  EXPECT_TRUE(said("WndOpenFunction:onOpenFunctionWnd").isNil());
  EXPECT_TRUE(GlobalData.m_bDelayRecordToDo);
  GlobalFuncOrder::startRecord(false);
  GlobalFuncOrder::chkRecord();
  EXPECT_EQ(said("WndOpenFunction:onOpenFunctionWnd")[5], Value(true));

  told.clear();
  GlobalData.m_tSysSetUp->set("m_bIsAudit", true);
  Player::parse_PLAYER_UpdatePlayerInfo(update({{"nVipLevel", 9}}));
  EXPECT_FALSE(GlobalFuncOrder::chkIsExistRecord("WndOpenFunction.onOpenFunctionWnd"));
  EXPECT_EQ(base().get("PlayerVipLevel"), Value(9));
}

TEST_F(PlayerReplies, ANewLevelIsShownAndCounted) {
  GlobalData.m_tSysSetUp->set("nTotalMobility", 100);
  player.set(
      "PlayerVipPrivileges",
      table({{"m_tVipPrivilegesList", list({table({{"m_nShopItemType", 5}, {"m_nShopItemNum", 1}})})},
             {"m_tVipGetGoldList", list({table({{"m_nCostTicket", 1}}), table({{"m_nCostTicket", 2}})})}}));
  auto reach = [](int level, int gold) {
    Player::parse_PLAYER_PlayerUpLevelInfo(
        *serverRecord(PLAYER_PlayerUpLevelInfo, {{"nCurrLevel", level - 1},
                                                 {"nUpLevel", level},
                                                 {"nUpMobility", 95},
                                                 {"nMaxMobility", 100 + level},
                                                 {"nNextExp", 70},
                                                 {"nCombat", 900},
                                                 {"nBuyGoldCount", gold},
                                                 {"vnMultiGoldTicket", list({10, 20, 30})},
                                                 {"vnMultiGoldGet", list({100, 200, 300})}}));
  };
  int events = 0;
  Settings::set("m_sEventUrl", "http://feedback");
  HttpTask::setScript(callback(
      [&](std::string_view address) { events += Funnel::take(address.substr(address.find('=') + 1)); }));
  PostPlayerEvent::init();
  reach(5, -1);
  EXPECT_EQ(tags(), "delTag PlayerLevel_4 setTag PlayerLevel_5 ");
  ASSERT_EQ(events, 1);
  EXPECT_EQ(Funnel::events().back()["eventid"], PostPlayerEvent::event_level5);
  EXPECT_EQ(said("CellMainMenu:_openByLevel"), Value(5));
  EXPECT_EQ(shown(&base(), {"PlayerLevel", "PlayerMobility", "PlayerNextExp", "PlayerCombat"}),
            "PlayerLevel=5 PlayerMobility=95 PlayerNextExp=70 PlayerCombat=900");
  const Record& shop = *player.child("PlayerVipPrivileges");
  auto price = [&](int i) {
    return shown(Record::from(shop.get("VipGetGoldList")[i]), {"CostTicket", "GetGold"});
  };
  EXPECT_EQ(price(2), "CostTicket=2 GetGold=nil");

  told.clear();
  reach(6, 5000);
  EXPECT_EQ(events, 1);
  EXPECT_EQ(price(2), "CostTicket=20 GetGold=200");
  EXPECT_EQ(Record::from(shop.get("VipPrivilegesList")[5])->get("ShopItemNum"), Value(5000));

  stepSpecialQueue();
  const Value shownLevel = said("WndGradeUpPanel:openWnd");
  EXPECT_EQ(shownLevel["nUpLevel"], Value(5));  // the first that was reached
  EXPECT_EQ(shownLevel["nCurrMaxMobility"], Value(100));
  EXPECT_EQ(shownLevel["nUpMaxMobility"], Value(105));
}

TEST_F(PlayerReplies, EffectsGunsAndItems) {
  Player::parse_PLAYER_GetEffectInfoListOk(
      *serverRecord(PLAYER_GetEffectInfoListOk, {{"vnEffectType", list({4, 9})},
                                                 {"vnEffectValue", list({10, 20})},
                                                 {"vsEffectAddValue", list({"", "30"})},
                                                 {"vnValueType", list({1, 2})}}));
  EXPECT_TRUE(TableSync::isReady(TableSync::bPLAYER_GetEffectInfoList));
  EXPECT_EQ(shown(Record::from(player.child("PlayerEffectPool")->get("EffectPoolList")[9]),
                  {"EffectValue", "EffectAddValue", "ValueType"}),
            "EffectValue=20 EffectAddValue=30 ValueType=2");

  Player::parse_PLAYER_GetAllGunListOk(
      *serverRecord(PLAYER_GetAllGunListOk, {{"vnGunSubType", list({3})},
                                             {"vsGunName", list({"gun"})},
                                             {"vsAcquireScript", list({"shop^open^1"})}}));
  const Record* gun = Record::from(player.child("PlayerAllGun")->get("GunList")[1]);
  EXPECT_EQ(shown(gun, {"ItemSubType", "ItemName"}), "ItemSubType=3 ItemName=gun");
  EXPECT_EQ(shown(Record::from(gun->get("GetGuild")[1]), {"DirectName"}), "DirectName=shop");
}

TEST_F(PlayerReplies, BetterEquipmentIsShownInTown) {
  auto gain = [](const Ref<Table>& ids) {
    Player::parse_PLAYER_StrongerEquipmentList(
        *serverRecord(PLAYER_StrongerEquipmentList, {{"vnItemId", ids}}));
  };
  gain(list());
  EXPECT_EQ(GlobalFuncOrder::getCountRecordSpecial(), 0);
  gain(list({5}));
  stepSpecialQueue();
  EXPECT_EQ(said("WndChangeEquip:onOpenWnd")[1]["m_nItemId"], Value(5));
  inBattle = true;
  gain(list({6}));
  EXPECT_TRUE(GlobalFuncOrder::chkIsExistRecord("WndChangeEquip:onOpenWnd"));
}

/// What the client asks of the server when the player puts something on.
TEST(PlayerEquip, ANewGunMayInherit) {
  TestServer server;
  server.connect();
  Modules::call("ProtocolProcessorPLAYER:regAll");
  auto asked = [&] {
    std::string text;
    for (const auto& [message, fields] : server.take()) {
      text += std::to_string(message.sub) + ":";
      for (const MessageFormat::Field& field : ProtocolCToS::get(message)->fields)
        text += " " + fields->get(field.name).toText();
    }
    return text;
  };
  Callback decline, agree;
  Tips::screen().choose = [&](std::string_view, const Tips::Button& left, const Tips::Button& right) {
    decline = callback([=] { left.pressed(left.data); });
    agree = callback([=] { right.pressed(right.data); });
  };
  server.take();

  constexpr int gun = GlobalDefine::ItemType::GUN, outfit = GlobalDefine::ItemType::DRESSED;
  Player::chkInherit(outfit, nil, 55);
  EXPECT_EQ(asked(), "45: 55 false");
  Player::chkInherit(gun, 8, 55, 3);
  EXPECT_EQ(asked(), "9: 8 false 3");
  Player::chkInherit(gun, 8, nil);
  EXPECT_EQ(asked(), "23: 8 0");
  server.reply(PLAYER_IsInheritEquipmentOk, {{"bIsInherit", false}});
  EXPECT_EQ(asked(), "9: 8 false 0");
  Player::chkInherit(gun, 9, nil);
  EXPECT_EQ(asked(), "23: 9 0");
  server.reply(PLAYER_IsInheritEquipmentOk, {{"bIsInherit", true}, {"sTipMessages", "level 5"}});
  EXPECT_EQ(asked(), "");
  agree();
  EXPECT_EQ(asked(), "9: 9 true 0");
  decline();
  EXPECT_EQ(asked(), "9: 9 false 0");
}
