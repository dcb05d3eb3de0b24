// The whole game against its practice server: what the player forges, learns and wears, and what it does for
// him in town and in battle.
#include <climits>
#include <set>

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Player/Role.h"
#include "Battle/World/World.h"
#include "Global/State/CarriedGuns.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/Player/PetProcess.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "Protocol/Shop/VipProcess.h"
#include "UI/Player/WndPlayerInformation.h"
#include "core/random.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/Replies.h"
#include "tests/support/fight.h"

namespace {
using namespace ProtocolDefine;
using Fields = std::initializer_list<std::pair<Value, Value>>;

class Player : public Fight {
 public:
  explicit Player(int level) : Fight(level) {
    ProtocolProcessorCommon::regOne(ERROR_ProtocolError, onRefusal_);
    role().set("nPlayerGold", 1'000'000);
  }

  /// Gives the role's own id of the last thing that it got.
  Value give(int id, int count = 1) {
    Roles::addItem(role(), id, count);
    return Items::isGear(*Items::ofKind(id)) ? role()["lastItem"]
                                             : Bag::itemOfKind(role(), id)["playerItemId"];
  }
  int has(int id) { return Bag::countOf(role(), id); }
  int gold() { return role()["nPlayerGold"].integer(); }

  /// The reply, which must come.
  Value ask(MessageId request, Fields fields = {}) {
    send(request, fields);
    EXPECT_EQ(refusal_, "") << ProtocolNote::get(request);
    EXPECT_FALSE(reply_.isNil()) << ProtocolNote::get(request);
    return reply_;
  }
  /// Why the server says no. It must leave the role's possessions as they were.
  std::string refusalOf(MessageId request, Fields fields = {}) {
    auto possessions = [this] {
      std::string all;
      for (auto part : {"nPlayerGold", "bag", "worn", "gems", "skills", "pets"}) all += toJson(role()[part]);
      return all;
    };
    const std::string before = possessions();
    send(request, fields);
    EXPECT_EQ(possessions(), before) << ProtocolNote::get(request);
    return refusal_;
  }

  /// It takes up what is put on; nobody closes it or answers questions for the player meanwhile.
  void openBag() {
    PopUp::unattended = false;
    WndPlayerInformation::openPackWnd();
    run(1);
  }
  void closeBag() {
    WndPlayerInformation::instance()->onClose();
    PopUp::unattended = true;
    run(1);
  }

  /// With no more of the role than a file would keep.
  void logInAgain() {
    const Value kept = parseJson(toJson(&role()));
    for (auto [name, value] : kept.table()) role().set(name, value);
    GlobalFunc::returnSceneLogin();
    run(1);
    ASSERT_TRUE(runUntil([this] { return isInTown(); }, 30)) << state();
    run(1);
  }

 private:
  void send(MessageId request, Fields fields) {
    reply_ = nil;
    refusal_.clear();
    ProtocolProcessorCommon::regOne(*Replies::replyTo(request), onReply_);
    ProtocolProcessorCommon::send_ProtocolProcessor(request, table(fields));
    run(0.3);
    ProtocolProcessorCommon::unregOne(*Replies::replyTo(request), onReply_);
  }

  Value reply_;
  std::string refusal_;
  const Callback onReply_ = callback([this](const Value& reply) { reply_ = reply; });
  const Callback onRefusal_ = callback([this](const Value& error) { refusal_ = error["sCause"].text(); });
};

int attribute(const char* key) { return playerRecord("PlayerAttributebase").get(key).integer(); }
Role& soldier() { return *Role::current(); }
const Value firstGun = 1;

/// The ids on the control pad, or of the pets that follow.
std::string pad() {
  std::string ids;
  for (const auto& [slot, skill] : RoleKit::ofPlayer().skills) ids += std::to_string(skill.id) + " ";
  return ids;
}
std::string pets() {
  std::string ids;
  for (const Ref<Record>& pet : PetProcess::getPetList()) ids += pet->get("ItemId").toText() + " ";
  return ids;
}

TEST(Growth, GearIsForgedStepByStepAndStaysSo) {
  Player player(12);
  const Value helmet = 2;
  const Fields it = {{"nPlayerItemId", helmet}};
  player.ask(PLAYER_ChangeAllEquipment, {{"vnPlayerItemId", list({helmet})}, {"bIsInherit", false}});
  const int plain = attribute("Hp"), gold = player.gold();

  const Value next = player.ask(SMITHY_GetUpgradeInfo, it);
  const Value once = player.ask(SMITHY_Upgrade, {{"nPlayerItemId", helmet}, {"bIsOneKey", false}});
  EXPECT_EQ(once["sNowOtherInfo"], next["sOtherInfo"]);
  EXPECT_EQ(player.gold(), gold - next["nNeedGold"].integer());
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerGold"), player.gold());
  EXPECT_EQ(attribute("Hp"), plain + 12);
  EXPECT_EQ(player.refusalOf(SMITHY_Advanced, it), "该装备还不能进阶");
  EXPECT_EQ(player.ask(SMITHY_Upgrade, {{"nPlayerItemId", helmet}, {"bIsOneKey", true}})["nNowLevel"], 12);
  EXPECT_EQ(player.refusalOf(SMITHY_Upgrade, {{"nPlayerItemId", helmet}, {"bIsOneKey", true}}),
            "强化等级不能超过角色等级");

  player.give(6001, 200);
  EXPECT_EQ(toJson(player.ask(SMITHY_GetUpQualityInfo, it)["vnMitemCount"]), "[200,0]");
  EXPECT_EQ(player.refusalOf(SMITHY_UpQuality, it), "材料不足");
  player.give(6002, 20);
  player.give(6003, 3);
  EXPECT_NE(player.refusalOf(SMITHY_Gilding, it), "");
  for (int rank = 2; rank <= 5; ++rank) EXPECT_EQ(player.ask(SMITHY_UpQuality, it)["nItemRank"], rank);
  EXPECT_EQ(player.has(6002), 0);
  EXPECT_EQ(player.refusalOf(SMITHY_UpQuality, it), "已达到最高星级");
  player.role().set("nPlayerGold", 4999);
  EXPECT_EQ(player.refusalOf(SMITHY_Gilding, it), "金币不足");
  player.role().set("nPlayerGold", 50000);
  EXPECT_EQ(player.ask(SMITHY_Gilding, it)["nMaxRank"], 8);
  EXPECT_EQ(player.ask(SMITHY_Advanced, it)["nItemId"], 8014);

  const int forged = attribute("Hp");
  EXPECT_EQ(forged, plain - 150 + 1624);  // 450 * 1.88 * 1.6 * 1.2
  player.logInAgain();
  EXPECT_EQ(attribute("Hp"), forged);
  player.ask(PLAYER_GetPlayerInfo);
  EXPECT_EQ(playerRecord("Helmet").get("ItemCurLevel"), 12);
  EXPECT_EQ(soldier().m_kit.look.dressedList.back().sDressAni, "ani_dress_helmet002");
}

TEST(Growth, FragmentsMakeAGunAndSpareGearIsTakenApart) {
  Player player(20);
  const Value fragments = player.give(4001, 45), carried = player.give(9002), spare = player.give(9003);
  for (int tooMany : {0, 3, INT_MAX})
    EXPECT_NE(
        player.refusalOf(SMITHY_FragmentsCompose, {{"nPlayerItemId", fragments}, {"nComposeNum", tooMany}}),
        "");
  player.ask(SMITHY_FragmentsCompose, {{"nPlayerItemId", fragments}, {"nComposeNum", 1}});
  player.ask(PLAYER_UseItem, {{"nPlayerItemId", 0}, {"nItemId", 4001}, {"nUseNum", 25}});
  EXPECT_EQ(player.has(9005), 2);
  EXPECT_EQ(player.has(4001), 5);

  player.ask(PLAYER_UseEquipment, {{"nPlayerItemId", carried}, {"bIsInherit", false}, {"nTakeStatus", 2}});
  for (const Value& inUse : {carried, firstGun, fragments})
    EXPECT_EQ(player.refusalOf(SMITHY_Decompose, {{"vnPlayerItemId", list({spare, inUse})}}),
              "该物品不能分解");
  player.ask(SMITHY_Decompose, {{"vnPlayerItemId", list({spare, spare})}});
  EXPECT_EQ(player.has(9003), 0);
  EXPECT_EQ(player.has(6001), 6);
}

TEST(Growth, ANewGunInheritsWhenThePlayerAgreesAndCarriedOnesGoIntoBattle) {
  Player player(20);
  player.ask(SMITHY_Upgrade, {{"nPlayerItemId", firstGun}, {"bIsOneKey", true}});
  const Value rockets = player.give(9003), laser = player.give(9005);
  player.openBag();
  ProtocolProcessorPLAYER::chkInherit(GlobalDefine::ItemType::GUN, rockets, 9003);
  player.run(1);
  ASSERT_TRUE(Driver::tap("btnRight_WndShowTip"));
  player.run(1);
  EXPECT_EQ(playerRecord("Gun").get("ItemCurLevel"), 20);
  EXPECT_EQ(Bag::item(player.role(), firstGun)["level"], 1);
  EXPECT_EQ(soldier().m_kit.look.gunIndex, 3);

  ProtocolProcessorPLAYER::chkInherit(GlobalDefine::ItemType::GUN, laser, 9005, 3);
  ProtocolProcessorPLAYER::chkInherit(GlobalDefine::ItemType::GUN, firstGun, 9001, 2);
  player.run(1);
  EXPECT_EQ(toJson(listOf(GlobalFunc::getPosGunItemIdList())), "[9003,9001,9005]");
  player.closeBag();

  ASSERT_TRUE(player.enterStage(1001));
  player.run(3);
  const double attack = soldier().getPro(PRO_ATT);
  EXPECT_GE(attack, attribute("Attack"));
  soldier().notifyChangeGun();
  player.run(1);
  EXPECT_EQ(soldier().getPro(PRO_ATT), attack - 277 + 50);  // 110 * 2.52
}

TEST(Growth, ACarriedGunIsForgedForTheNextBattleAndSoldOnlyOnceItIsPutAway) {
  Player player(20);
  const Value second = player.give(9002), third = player.give(9003);
  player.openBag();
  ProtocolProcessorPLAYER::chkInherit(GlobalDefine::ItemType::GUN, second, 9002, 2);
  ProtocolProcessorPLAYER::chkInherit(GlobalDefine::ItemType::GUN, third, 9003, 3);
  player.run(1);
  auto attack = [] {
    return playerRecord("PlayerInfo").get("ChgGunInfoList")[2]["m_tAttributeGun"]["m_nAttack"].number();
  };
  const double plain = attack();
  player.ask(SMITHY_Upgrade, {{"nPlayerItemId", second}, {"bIsOneKey", true}});
  EXPECT_GT(attack(), plain);

  const auto slotsWith = [&](const Value& inHand) {
    player.ask(PLAYER_UseEquipment, {{"nPlayerItemId", inHand}, {"bIsInherit", false}, {"nTakeStatus", 0}});
    return toJson(listOf(GlobalFunc::getPosGunItemIdList()));
  };
  EXPECT_EQ(slotsWith(second), "[9002,9001,9003]") << "the two change places";
  EXPECT_EQ(slotsWith(third), "[9003,9001,9002]");
  EXPECT_EQ(slotsWith(firstGun), "[9001,9003,9002]");

  const Fields sale = {{"nPlayerItemId", second}, {"nItemId", 0}, {"nSaleNum", 1}};
  EXPECT_EQ(player.refusalOf(PLAYER_SaleItem, sale), "请先卸下携带的枪械");
  player.ask(PLAYER_UnloadEquipment,
             {{"nEquipmentType", 9}, {"nPlayerItemId", second}, {"nItemId", 0}, {"nTakeStatus", 0}});
  EXPECT_EQ(GlobalFunc::getPosGunItemIdList()[1], 9003);
  EXPECT_EQ(Bag::carriedAt(player.role(), third), 2);
  player.ask(PLAYER_SaleItem, sale);
}

TEST(Growth, AFullBagTakesNoMoreGoodsUntilACellIsBought) {
  Player player(20);
  const Value shop = DataFiles::read("server/shop.json");
  int serial = 1;
  while (!Items::isGear(*Items::ofKind(shop["bargains"][serial]["id"]))) ++serial;
  const Fields gun = {{"nSerial", serial},
                      {"nItemId", shop["bargains"][serial]["id"]},
                      {"nItemType", 0},
                      {"nItemSubType", 0},
                      {"nItemNum", 1}};
  player.role().set("nPlayerTickets", 100'000);
  player.give(8004, player.role()["nCanUseCount"].integer() - Bag::of(player.role()).length());
  EXPECT_EQ(player.refusalOf(TRATE_BuyItem, gun), "背包已满");
  player.ask(PLAYER_UnlockPack, {{"nUnlockCount", 1}});
  player.ask(TRATE_BuyItem, gun);
}

TEST(Growth, StaminaComesBackWhileThePlayerWaitsInTown) {
  Player player(30);
  player.role().set("nMobility", 0);
  player.role().set("mobilityAt", Clock::seconds() - 3 * Roles::setting("nMobilityTime"));
  player.ask(TDDEKARON_BeginDodgeDekaron,
             {{"nDifficulty", 1}, {"sUpdateTime", ""}});  // it costs none and tells none
  EXPECT_TRUE(player.runUntil([] { return playerRecord("PlayerInfoBase").get("PlayerMobility") == 3; }, 90));
}

TEST(Growth, WhatCannotBeWornIsRefused) {
  Player player(4);
  const Value laser = player.give(9005), shotgun = player.give(9002), drink = 3, helmet = 2,
              outfit = player.give(10001);
  const struct {
    Value item;
    int position;
    const char* why;
  } cases[] = {{laser, 0, "需要角色达到15级"}, {drink, 0, "该物品不能装备"},   {helmet, 2, "只能携带枪械"},
               {shotgun, 2, "该功能尚未开放"}, {shotgun, 7, "该功能尚未开放"}, {99, 0, "没有这个物品"}};
  for (const auto& [item, position, why] : cases)
    EXPECT_EQ(player.refusalOf(PLAYER_UseEquipment,
                               {{"nPlayerItemId", item}, {"bIsInherit", true}, {"nTakeStatus", position}}),
              why);
  EXPECT_NE(player.refusalOf(PLAYER_ChangeAllEquipment,
                             {{"vnPlayerItemId", list({helmet, laser})}, {"bIsInherit", false}}),
            "");
  EXPECT_EQ(player.refusalOf(
                PLAYER_UnloadEquipment,
                {{"nEquipmentType", 9}, {"nPlayerItemId", firstGun}, {"nItemId", 0}, {"nTakeStatus", 0}}),
            "不能卸下主武器");
  EXPECT_EQ(player.refusalOf(PLAYER_SaleItem, {{"nPlayerItemId", outfit}, {"nItemId", 0}, {"nSaleNum", 1}}),
            "该物品不能出售");
}

TEST(Growth, GemsAreSetComposedAndTakenOut) {
  constexpr int gun = GlobalDefine::InlayBodyType::GUN, boots = GlobalDefine::InlayBodyType::BOOTS;
  Player player(16);
  const int plain = attribute("Attack");
  player.give(7001, 4);
  player.give(7002, 1);
  EXPECT_EQ(player.refusalOf(SMITHY_Inlay, {{"nBodyType", gun}, {"vnGemId", list({7002})}}),
            "这个孔不能镶嵌该宝石");
  EXPECT_EQ(player.refusalOf(SMITHY_Inlay, {{"nBodyType", 0}, {"vnGemId", list({7003, 7002})}}),
            "没有这个物品");
  EXPECT_EQ(player.refusalOf(SMITHY_Inlay, {{"nBodyType", boots}, {"vnGemId", list({7002, 7001})}}),
            "需要角色达到26级");
  EXPECT_EQ(player.refusalOf(SMITHY_GemsCompound, {{"nBodyType", gun}, {"nIndex", -1}}), "这里没有宝石");
  player.ask(SMITHY_Inlay, {{"nBodyType", gun}, {"vnGemId", list({7001})}});
  EXPECT_EQ(attribute("Attack"), plain + 20);
  EXPECT_EQ(player.ask(SMITHY_GemsCompound, {{"nBodyType", gun}, {"nIndex", 0}})["nTargetAttack"], 40);
  EXPECT_EQ(player.refusalOf(SMITHY_GemsCompound, {{"nBodyType", gun}, {"nIndex", 0}}), "材料不足");

  player.logInAgain();
  EXPECT_EQ(attribute("Attack"), plain + 40);
  player.ask(SMITHY_GetInlayList);
  player.ask(SMITHY_GetGemsList);
  player.ask(PLAYER_GetPlayerInfo);
  const Record& inlays = playerRecord("PlayerInlayList");
  EXPECT_EQ(inlays.get("InlayGun")[1]["m_nItemId"], 7011);
  EXPECT_EQ(inlays.get("InlayHelmet")[2]["m_sItemName"], "蓝宝石");
  EXPECT_EQ(inlays.get("GemstoneList")[7001]["m_nItemCount"], 1);
  EXPECT_EQ(
      playerRecord("PlayerGemsList").get("GemstoneComposeList")[7002]["m_tNextGemstoneInfo"]["m_nItemId"],
      7012);
  EXPECT_EQ(playerRecord("Gun").get("GemstoneList")[1]["m_nItemId"], 7011);

  player.ask(SMITHY_Inlay, {{"nBodyType", gun}, {"vnGemId", list({-1})}});
  EXPECT_EQ(attribute("Attack"), plain);
  EXPECT_EQ(player.has(7011), 1);
}

TEST(Growth, GenesAreMadeInTheirOrderAndEvolvingShows) {
  Player player(15);
  const int plain = attribute("Attack");
  EXPECT_EQ(player.refusalOf(PLAYER_CompoundGene, {{"nGeneId", 101}}), "材料不足");
  player.give(6004, 20);
  EXPECT_EQ(player.refusalOf(PLAYER_CompoundGene, {{"nGeneId", 102}}), "该基因还未激活");
  player.ask(PLAYER_CompoundGene, {{"nGeneId", 101}});
  EXPECT_EQ(attribute("Attack"), plain + 10);
  EXPECT_EQ(player.refusalOf(PLAYER_CompoundGene, {{"nGeneId", 101}}), "该基因已合成");
  EXPECT_NE(player.refusalOf(PLAYER_EvolveGene), "");

  const Ref<Record> genes = Record::create(
      "PlayerGenes", PlayerProcess::formatGeneData(player.ask(PLAYER_GetGeneList, {{"nStar", 0}}).table()));
  const Value nodes = genes->get("GenesPartList")[1]["m_tGenesNodeList"];
  EXPECT_EQ(nodes[101]["m_nNextNodeId2"], 102);
  EXPECT_EQ(nodes[102]["m_nNextNodeId5"], 101);
  EXPECT_EQ(nodes[102]["m_nGeneStatus"], 2);
  EXPECT_EQ(genes->get("MaterialList")[6004]["m_nItemCount"], 19);

  for (int gene = 102; gene <= 106; ++gene) player.ask(PLAYER_CompoundGene, {{"nGeneId", gene}});
  EXPECT_EQ(player.refusalOf(PLAYER_CompoundGene, {{"nGeneId", 201}}), "该基因还未激活");
  player.ask(PLAYER_EvolveGene);
  EXPECT_EQ(player.refusalOf(PLAYER_CompoundGene, {{"nGeneId", 201}}), "需要角色达到20级");
  EXPECT_EQ(playerRecord("PlayerEffectPool").get("EffectPoolList")[7]["m_nEffectValue"], 500);
  EXPECT_EQ(soldier().m_kit.look.body, "ani_chara_girl002");
  player.logInAgain();
  EXPECT_EQ(soldier().m_kit.look.body, "ani_chara_girl002");
  EXPECT_EQ(attribute("Attack"), plain + 10);
}

TEST(Growth, EveryLevelAndStarOfGearAddsToItsCombatPower) {
  for (const Value& kind : Items::kinds().items()) {
    if (!Items::isGear(kind.table())) continue;
    for (auto [step, top] : {std::pair("level", "maxLevel"), {"rank", "maxRank"}}) {
      auto at = [&, step = step](int reached) {
        return Items::whole(*table({{"id", kind["id"]}, {step, reached}}));
      };
      for (int reached = at(1)->get(top).integer(); reached > 1; --reached)
        ASSERT_GT(at(reached)->get("combat").number(), at(reached - 1)->get("combat").number())
            << kind["id"].toText() << " " << step << " " << reached;
    }
  }
}

TEST(Growth, SkillsAreLearntRaisedAndPutOnThePad) {
  Player player(5);
  EXPECT_EQ(pad(), "101 125 ");
  EXPECT_EQ(player.ask(SKILL_CheckSkillStatus)["bIsNew"], true);
  EXPECT_EQ(player.refusalOf(SKILL_UpSkill, {{"nSkillId", 102}, {"nLevel", 0}, {"bIsStudy", true}}),
            "需要角色达到8级");
  EXPECT_EQ(player.refusalOf(SKILL_UpSkill, {{"nSkillId", 217}, {"nLevel", 0}, {"bIsStudy", true}}),
            "没有这个技能");
  const int gold = player.gold();
  player.ask(SKILL_UpSkill, {{"nSkillId", 103}, {"nLevel", 0}, {"bIsStudy", true}});
  EXPECT_EQ(
      player.ask(SKILL_UpSkill, {{"nSkillId", 101}, {"nLevel", 1}, {"bIsStudy", false}})["nCurrSkillCount"],
      18);
  EXPECT_EQ(player.gold(), gold - 300 - 600);
  EXPECT_EQ(player.refusalOf(SKILL_UpSkill, {{"nSkillId", 101}, {"nLevel", 1}, {"bIsStudy", false}}),
            "技能等级已变化");
  player.role().set("nCurrSkillCount", 0);
  EXPECT_EQ(player.refusalOf(SKILL_UpSkill, {{"nSkillId", 101}, {"nLevel", 2}, {"bIsStudy", false}}),
            "技能点不足");
  EXPECT_EQ(pad(), "101 125 103 ");

  const Value skills = player.ask(SKILL_GetSkillListInfo), slots = skills["vnSkillSort"];
  const auto ids = skills["vnSkillId"].table().items();
  const int storm = 1 + static_cast<int>(std::ranges::find(ids, Value(101)) - ids.begin());
  slots.table().set(storm, 2);
  EXPECT_EQ(player.refusalOf(SKILL_SaveSkillSort, {{"vnSkillSort", slots}}), "技能位置不对");
  slots.table().set(storm, 4);
  player.ask(SKILL_SaveSkillSort, {{"vnSkillSort", slots}});
  EXPECT_EQ(pad(), "125 103 101 ");

  player.logInAgain();
  ASSERT_TRUE(player.enterStage(1001));
  player.run(3);
  EXPECT_EQ(soldier().m_kit.skills.at(4).level, 2);
  EXPECT_FALSE(soldier().useSkill(1));
  EXPECT_TRUE(soldier().useSkill(3));
}

TEST(Growth, PetsAreCalledRaisedAndTakenAlong) {
  Player player(10);
  const Fields turtle = {{"nPetId", 2002}};
  auto attack = [] {
    return PetProcess::getPetList()[0]->get("ItemBuff")["m_tAttrbuteBuff"]["m_nAttack"].integer();
  };
  EXPECT_EQ(pets(), "2001 ");
  EXPECT_EQ(player.refusalOf(PET_CallPet, turtle), "材料不足");
  player.give(12002, 20);
  player.ask(PET_CallPet, turtle);
  EXPECT_EQ(player.refusalOf(PET_CallPet, turtle), "已经拥有这只宠物");
  EXPECT_EQ(player.refusalOf(PET_DispatchPet, turtle), "没有空的出战位");
  player.ask(PET_UnloadPet, {{"nPetId", 2001}});
  EXPECT_EQ(toJson(player.ask(PET_DispatchPet, turtle)["vnUsePetId"]), "[2002,-1,-1,-1]");
  EXPECT_EQ(pets(), "2002 ");

  player.give(6002, 3);
  player.give(6006, 1);
  player.give(6007, 99);
  const Fields skill = {{"nPetId", 2002}, {"nSkillNum", 1}, {"nSkillId", 213}};
  const Fields potions = {{"nPetId", 2002}, {"nShopItemId", 6007}, {"nUseNum", 99}};
  EXPECT_EQ(player.refusalOf(PET_UpPetSkill, skill), "宠物等级不足");
  int before = attack();
  for (auto [request, fields] :
       {std::pair(PET_UsePetPotion, potions), {PET_UpQualityPet, turtle}, {PET_EvolutionPet, turtle}}) {
    player.ask(request, fields);
    EXPECT_LT(std::exchange(before, attack()), attack());
    EXPECT_NE(player.refusalOf(request, fields), "");
  }
  EXPECT_EQ(player.has(6007), 99 - 23);
  player.ask(PET_UpPetSkill, skill);

  player.logInAgain();
  EXPECT_EQ(PetProcess::getPetList()[0]->get("PetBattleSkillList")[1]["m_nCurrLevel"], 2);
  ASSERT_TRUE(player.enterStage(1001));
  ASSERT_EQ(soldier().m_tPetManager.m_tPetList.size(), 1u);
  EXPECT_GT(soldier().getPro(PRO_DEF), attribute("Defense"));  // the turtle shares its shell
}

TEST(Growth, OutfitWingsAndMountShowInTownAndTheMountSpeedsHimUp) {
  Random::seed(3);
  Player player(30);
  auto speed = [&player, start = soldier().m_position] {
    soldier().resetPosition(start);
    soldier().move(0);
    player.run(0.5);
    const double way = soldier().m_position.x - start.x;
    soldier().stand();
    return way;
  };
  const double onFoot = speed();
  ASSERT_GT(onFoot, 50);
  const int plain = attribute("Attack");
  EXPECT_EQ(player.ask(PLAYER_ActivationFashion, {{"nItemId", 10001}})["nAllAttack"], 15);
  for (int id : {10001, 13001, 77})
    EXPECT_NE(player.refusalOf(PLAYER_ActivationFashion, {{"nItemId", id}}), "");
  player.openBag();
  for (int id : {10002, 13001})
    player.ask(PLAYER_ChangeEquipment, {{"nShopItemId", id}, {"bIsInherit", false}});
  player.closeBag();
  EXPECT_EQ(toJson(player.ask(PLAYER_GetFashionList)["vnStatus"]), "[3,4,1,1,1]");
  EXPECT_EQ(attribute("Attack"), plain + 15 + 30);
  EXPECT_EQ(soldier().m_kit.look.body, "ani_chara_girl012");
  EXPECT_TRUE(soldier().m_element->getChildElement("imgWing_1"));
  EXPECT_TRUE(soldier().m_look.rides());
  EXPECT_NEAR(speed(), onFoot * 1.1, 1);

  EXPECT_EQ(player.refusalOf(PLAYER_AdvancedHorse, {{"nItemId", 13001}}), "材料不足");
  player.give(6005, 10);
  for (int tries = 0; tries < 5; ++tries)
    if (player.ask(PLAYER_AdvancedHorse, {{"nItemId", 13001}})["bIsSuccess"].truthy()) break;
  EXPECT_NEAR(speed(), onFoot * 1.2, 1);
  EXPECT_EQ(soldier().m_kit.look.vehicle, "ani_mount_mount002_1");
  player.logInAgain();
  EXPECT_EQ(soldier().m_kit.look.vehicle, "ani_mount_mount002_1");
  ASSERT_TRUE(player.enterStage(1001));
  EXPECT_TRUE(soldier().m_look.rides());
  EXPECT_DOUBLE_EQ(soldier().getEffPoolProperty(EP_CHANGE_SPEED), 0.2);
}

TEST(Growth, ALevelBringsItsGiftButNoPetOrSkill) {
  Player player(7);
  player.role().set("nCurrentExp", Roles::experienceFor(7) - 1);
  auto goldOffered = [] {
    return VipProcess::offerOf(VipProcess::ShopItem::Gold)->get("ShopItemNum").integer();
  };
  player.ask(VIP_GetVipStatusData);
  const int offered = goldOffered();
  ASSERT_TRUE(player.enterStage(1001));
  EXPECT_EQ(pets(), "");
  player.end(End::Won);
  ASSERT_NE(player.awaitResult(), "");
  EXPECT_EQ(player.has(12001), 10);  // with which he calls his first pet himself
  EXPECT_EQ(pets(), "");
  EXPECT_FALSE(RoleKit::ofPlayer().passiveSkills.contains(109));
  EXPECT_EQ(goldOffered(), offered + 100);
}

TEST(Growth, EveryGunMaterialGemAndFragmentCanBeBought) {
  std::set<int> sold = {6001};  // which every stage drops
  for (const Value& item : DataFiles::kept("server/shop.json")["markets"][2]["goods"].table().items())
    sold.insert(item["id"].integer());
  for (const Value& pet : DataFiles::kept("server/pets.json")["pets"].table().items())
    EXPECT_TRUE(sold.contains(pet["fragment"].integer())) << pet["name"].toText();
  for (int id : {6002, 6003, 6004, 6005, 6006, 6007, 7001, 7002, 7003}) EXPECT_TRUE(sold.contains(id)) << id;

  std::set<int> guns = {1, 62};  // everybody's first, and the one that is lent for the first battle
  const Value shop = DataFiles::read("server/shop.json");
  for (const Value& goods : {shop["bargains"], shop["markets"][2]["goods"]})
    for (const Value& item : goods.table().items())
      if (auto gun = PlayerProcess::getGunInfo(Items::ofKind(item["id"])->get("animationIndexCode").text()))
        guns.insert(gun->gunIndex);
  for (const Value& row : DataFiles::kept("tables/guns.json")["rows"].table().items())
    EXPECT_TRUE(guns.contains(row["id"].integer())) << row["id"].toText();
}

TEST(Growth, AnOpponentBringsHisSkillsAndPets) {
  Player player(20);
  ASSERT_TRUE(player.enter("mineduel"));
  const Role& opponent = dynamic_cast<const Role&>(*world().pvpRole);
  EXPECT_EQ(opponent.m_kit.skills.size(), 5u);
  EXPECT_TRUE(opponent.m_kit.passiveSkills.contains(109));
  EXPECT_EQ(opponent.m_tPetManager.m_tPetList.size(), 2u);
}

TEST(Tries, ARefusedDuelCostsNothingAndPaysNothing) {
  Player player(30);
  const Value stamina = Roles::mobility(player.role())->get("nMobility");
  EXPECT_NE(
      player.refusalOf(TREASURE_FightMine,
                       {{"nPointsId", 101}, {"sUpdateTime", ""}, {"nPlayerId", player.role()["nPlayerId"]}}),
      "");
  EXPECT_EQ(Roles::mobility(player.role())->get("nMobility"), stamina);

  const Value star = player.ask(TREASURE_SearchOtherStar);
  Roles::part(player.role(), "starBattle").set("energy", 0);
  EXPECT_EQ(player.refusalOf(TREASURE_BeginPlunderStar, {{"nPlayerId", star["nPlayerId"]},
                                                         {"nAreaId", star["nAreaId"]},
                                                         {"bIsRobot", true},
                                                         {"nPointsId", star["nPointsId"]},
                                                         {"sUpdateTime", ""}}),
            "能量不足");
  EXPECT_FALSE(Battles::hasBegun(player.role(), "plunder"));
}

TEST(Tries, OneThatIsBoughtCanBeUsed) {
  Player player(30);
  player.role().set("nPlayerTickets", 1000);
  for (auto [type, mode] : {std::pair{3, "endless"}, {4, "dodge"}}) {
    Roles::today(player.role()).set(Roles::triesKey(mode), 5);
    player.ask(TRATE_BuySingleItem, {{"nShopItemType", type}, {"nShopItemSubType", 0}});
    EXPECT_EQ(Battles::triesLeft(player.role(), mode, 5), 1) << mode;
  }
}

TEST(Growth, TheGoldThatAMineDropsShowsAtOnce) {
  Player player(30);
  ASSERT_TRUE(player.enter("mine"));
  player.end(End::Won);
  player.awaitResult();
  EXPECT_EQ(playerRecord("PlayerInfoBase").get("PlayerGold"), player.gold());
}

TEST(Growth, RolesOfOneModelShareNothing) {
  Player player(1);
  Memory& memory = player.server.memory();
  memory.newRoles = &player.role();
  const Ref<Table> first = Roles::create(memory, "a", 1, "A", 0),
                   second = Roles::create(memory, "b", 1, "B", 0);
  Roles::addItem(*first, 6001, 7);
  EXPECT_EQ(Bag::countOf(*first, 6001), Bag::countOf(*second, 6001) + 7);
}

TEST(Growth, AVeteranHasItAllAndFightsWithIt) {
  Player player(40);
  Growth::makeVeteran(player.role());
  player.logInAgain();
  const Value gun = Bag::wornOfType(player.role(), GlobalDefine::ItemType::GUN)->get("playerItemId");
  const Fields asked = {{"nPlayerItemId", gun}, {"nPetId", 2004},
                        {"nGeneId", 306},       {"nStar", 3},
                        {"nBodyType", 0},       {"nIndex", 1},
                        {"bIsRobot", false},    {"nPlayerId", player.role()["nPlayerId"]}};
  const std::pair<MessageId, const char*> lists[] = {{SMITHY_GetMasterUpgradeInfo, "sCurNeedRankName"},
                                                     {SMITHY_GetMasterGemInfo, "sNextEffectContent"},
                                                     {SMITHY_GetDecomposeList, "vsDecomposeItemName"},
                                                     {SMITHY_GetGemInfo, "sTargetItemName"},
                                                     {SMITHY_GetUpQualityInfo, "sNextOtherInfo"},
                                                     {PLAYER_GetEquipmentGrowList, "vnAdvancedItemIds2"},
                                                     {PLAYER_GetFullSuitRankList, "nNowFullSuitRankId"},
                                                     {PLAYER_GetAllGunList, "vsGunName"},
                                                     {PLAYER_GetGeneInfo, "vsMaterialName"},
                                                     {PLAYER_GetGeneList, "nGeneTotalCombat"},
                                                     {PLAYER_GetHorseInfo, "sMitemName"},
                                                     {PET_GetPetList, "vbIsInUse"},
                                                     {PET_GetPetInfo, "nAttack"},
                                                     {PET_GetPetUpQualityInfo, "vnMitemNeedCount"},
                                                     {PET_GetPetPotionList, "vsShopItemName"},
                                                     {PET_GetPetSkillList, "vsSkillBookName"}};
  for (const auto& [request, field] : lists) {
    const Value told = player.ask(request, asked)[field];
    EXPECT_TRUE(told.isTable() ? !told.table().empty() : told.truthy() && told != 0 && told != "") << field;
  }

  ASSERT_TRUE(player.enterStage(1001));
  EXPECT_EQ(soldier().m_kit.carriedGuns->length(), 3);
  EXPECT_EQ(soldier().m_tPetManager.m_tPetList.size(), 4u);
  EXPECT_DOUBLE_EQ(soldier().getEffPoolProperty(EP_ADD_FIRE_HURT), 0.1);  // the whole suit
  EXPECT_GE(soldier().getPro(PRO_MAX_HP), player.role()["nHp"].number());
  player.fight();
  EXPECT_EQ(player.awaitResult(), "WndBattleResultStarType");
}
}  // namespace
