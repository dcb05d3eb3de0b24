/*
 * Checks how a role login message turns into the player's record tree. roleLogin builds the
 * message, PlayerProcess::formatPlayerInfo rearranges it into nested tables, and Record::create
 * makes the tree that shown() reads back as text. The formatted tables use prefixed keys such as
 * m_tMapSectionData, whereas records are asked without the prefix. Formatting also writes to the
 * countdown table in GlobalData, so its effect is not limited to the value it returns.
 */
#include <gtest/gtest.h>

#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Protocol/PlayerProcess.h"
#include "platform/clock.h"
#include "tests/support/server.h"

namespace {

using namespace ProtocolDefine;

// JSON text that a gun carries along. It holds commas and quotes but neither | nor #, the
// separators of the gun text it is embedded in below.
constexpr const char* gunCode =
    R"([{"dressedType":7,"dressedAni":"ani_ui_gun005","dressedPart":"gun","gun_index":"5"}])";

// A login with plausible defaults. The attributes run from 71 to 75, so two that were swapped on
// the way would show.
Ref<Table> roleLogin(Fields more = {}) {
  Ref<Table> message = serverRecord(ACCOUNT_RoleActorLoginOk, {{"nPlayerId", 7},
                                                               {"sPlayerName", "Ann"},
                                                               {"nPlayerLevel", 12},
                                                               {"nPlayerSex", 1},
                                                               {"nPlayerVipLevel", 2},
                                                               {"nPlayerTickets", 30},
                                                               {"nPlayerGold", 400},
                                                               {"sPlayerTitleIcon", "title"},
                                                               {"nCurrentExp", 50},
                                                               {"nNextExp", 60},
                                                               {"nAttack", 71},
                                                               {"nDefense", 72},
                                                               {"nHp", 73},
                                                               {"nCrit", 74},
                                                               {"nAccurate", 75},
                                                               {"nCombat", 800},
                                                               {"sMapId", "12"},
                                                               {"nMobility", 90},
                                                               {"nMobilityCountdown", 100},
                                                               {"nCurrPointsId", 3},
                                                               {"nCurrChapterId", 2},
                                                               {"nWorldHornFreeCount", 4},
                                                               {"nWorldVoiceFreeCount", 5},
                                                               {"nGeneStar", 6},
                                                               {"sPlayerMedalIcon", "medal"}});
  // Applied last, so a field given by a test wins over the default of the same name.
  for (const auto& [field, value] : more) message->set(field, value);
  return message;
}

/// The members of a record as they are written down, "Key=value" in the order asked for.
std::string shown(const Record* record, std::initializer_list<const char*> keys) {
  // A missing record becomes a text too, so a comparison fails with a readable message instead of
  // crashing on a null pointer.
  if (!record) return "no record";
  std::string text;
  // A member without a value is written as "nil", which lets the tests tell "not set" from 0 or an
  // empty text.
  for (const char* key : keys) text += std::string(key) + "=" + record->get(key).toText() + " ";
  return text;
}

}  // namespace

TEST(PlayerInfo, RoleLoginBecomesThePlayersTree) {
  // The extra fields add a guild, one dressed gun and one carried gun. The same gun code is used
  // in both places, once as a list element and once inside the separated text.
  const Ref<Record> player = Record::create(
      "PlayerInfo", PlayerProcess::formatPlayerInfo(
                        *roleLogin({{"vsAnimationIndexCode", list({gunCode})},
                                    {"nConsortiaId", 9},
                                    {"sTakingGuns", std::string("1|1,2,3,4,5|") + gunCode + "|icon|500"}})));

  // HasConsortia is not sent; it follows from the guild id 9. Members the login says nothing
  // about, such as IsFriend, stay nil and are not given a default.
  EXPECT_EQ(shown(player->child("PlayerInfoBase"),
                  {"PlayerId", "PlayerName", "PlayerLevel", "PlayerSex", "PlayerVipLevel", "PlayerTickets",
                   "PlayerGold", "PlayerTitleIcon", "PlayerCurrentExp", "PlayerNextExp", "PlayerCombat",
                   "PlayerMobility", "PlayerGeneStar", "PlayerCurBadgeIcon", "ConsortiaId", "HasConsortia",
                   "IsFriend", "PlayerGuildName"}),
            "PlayerId=7 PlayerName=Ann PlayerLevel=12 PlayerSex=1 PlayerVipLevel=2 PlayerTickets=30 "
            "PlayerGold=400 PlayerTitleIcon=title PlayerCurrentExp=50 PlayerNextExp=60 PlayerCombat=800 "
            "PlayerMobility=90 PlayerGeneStar=6 PlayerCurBadgeIcon=medal ConsortiaId=9 HasConsortia=true "
            "IsFriend=nil PlayerGuildName=nil ");
  EXPECT_EQ(
      shown(getByQuick(player.get(), "PlayerAttributebase"), {"Attack", "Defense", "Hp", "Crit", "Accurate"}),
      "Attack=71 Defense=72 Hp=73 Crit=74 Accurate=75 ");
  // The names change on the way: nCurrPointsId 3 becomes MapCurPoint, nCurrChapterId 2 becomes
  // MapCurSection and sMapId becomes PlayerLastSceneId.
  EXPECT_EQ(shown(player->child("MapSectionData"), {"MapCurPoint", "MapCurSection", "PlayerLastSceneId"}),
            "MapCurPoint=3 MapCurSection=2 PlayerLastSceneId=12 ");
  // The record itself exists while its members are nil; a missing one would read "no record".
  EXPECT_EQ(shown(player->child("PlayerEquipment"), {"Gun", "Helmet", "Dressed"}),
            "Gun=nil Helmet=nil Dressed=nil ");
  // Here the JSON text has been taken apart: dressedAni gives DressAni and gun_index gives
  // Gun_index.
  EXPECT_EQ(shown(player->child("PlayerDressed")->child("GunDressed"), {"DressAni", "Gun_index"}),
            "DressAni=ani_ui_gun005 Gun_index=5 ");

  // The carried gun is stored under the index in its first part, here 1. The parts after it are
  // attributes, code, icon and item id.
  const Record* gun = Record::from(player->get("ChgGunInfoList")[1]);
  EXPECT_EQ(shown(gun, {"DataIndex", "ItemId", "ItemIcon"}), "DataIndex=1 ItemId=500 ItemIcon=icon ");
  // In the list of carried guns the code is kept as the raw text.
  EXPECT_EQ(gun->get("Animation_index_code"), gunCode);
  // The attribute numbers in a gun text come in the order attack, defense, crit, accurate, hp. The
  // login fields above list hp in third place, so the two orders must not be mixed up.
  EXPECT_EQ(shown(gun->child("AttributeGun"), {"Attack", "Defense", "Crit", "Accurate", "Hp"}),
            "Attack=1 Defense=2 Crit=3 Accurate=4 Hp=5 ");

  // The countdown of 100 seconds is stored as the moment it ends, measured on the game's clock.
  // The two free counts in the same table are plain numbers and get no time added.
  EXPECT_EQ(GlobalData.m_tCountDown->get("nPlayerMobility"), Value(Clock::seconds() + 100));
  EXPECT_EQ(GlobalData.m_tCountDown->get("nWorldHornFreeCount"), Value(4));
  EXPECT_EQ(GlobalData.m_tCountDown->get("nWorldVoiceFreeCount"), Value(5));
}

TEST(PlayerInfo, WithoutASceneThePlayerStartsInTheFirst) {
  // Both an empty map id and "0" mean that there is no last scene, and both lead to scene "1".
  for (const char* none : {"", "0"})
    EXPECT_EQ(PlayerProcess::formatPlayerInfo(*roleLogin({{"sMapId", none}}))
                  ->get("m_tMapSectionData")["m_sPlayerLastSceneId"],
              "1");
  // Whether there is a guild stays open, so a record that is refreshed keeps it.
  EXPECT_TRUE(
      PlayerProcess::formatPlayerInfo(*roleLogin())->get("m_tPlayerInfoBase")["m_bHasConsortia"].isNil());
}

TEST(PlayerInfo, CarriedGunsComeFromOneText) {
  // Guns are separated by # and their parts by |. Index 2 occurs twice, and the last two pieces
  // name no gun, so two entries remain.
  const Ref<Table> guns = PlayerProcess::formatPlayerChgGunInfo("1|1,x,3|a|i|5#2|1|b||6#2|1|c|#|||#");
  EXPECT_EQ(guns->count(), 2);
  // The "x" is no number, so this one attribute stays nil and the gun is still accepted.
  EXPECT_TRUE(guns->get(1)["m_tAttributeGun"]["m_nDefense"].isNil());
  // The later gun with index 2 replaces the earlier one as a whole. Its icon is empty and its item
  // id is missing, and the 6 of the earlier gun does not shine through.
  EXPECT_EQ(guns->get(2)["m_sAnimation_index_code"], "c");
  EXPECT_EQ(guns->get(2)["m_sItemIcon"], "");
  EXPECT_TRUE(guns->get(2)["m_nItemId"].isNil());
  EXPECT_TRUE(PlayerProcess::formatPlayerChgGunInfo("")->empty());
}
