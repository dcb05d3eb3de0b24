/*
 * Gathers the player's name, icons, look and pets from the records into one table, and sends it to
 * the server with the scene, the position and the act while a town's crowd exists. The table
 * belongs to the login and is filled when the player enters; moving and leaving send it as it
 * stands. A change in the records is therefore told only after the next entering or another call
 * of setPlayerData.
 */
#include "Protocol/Stages/TownPresence.h"

#include <string>

#include "Battle/Player/TownCrowd.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"

namespace {
void setBase(Table& data) {
  const Record& player = playerRecord("PlayerInfoBase");
  data.set("nPlayerId", player.get("PlayerId"));
  data.set("sPlayerName", player.get("PlayerName"));
  data.set("nPlayerSex", player.get("PlayerSex"));
  data.set("sPlayerTitleIcon", player.get("PlayerTitleIcon"));
  data.set("sPlayerCurBadgeIcon", player.get("PlayerCurBadgeIcon"));
}

/// The plain gun is what everybody has.
std::string look() {
  // Without a record of the dress the text still describes one part, the gun with index 1, in the
  // form that a dressed player's text has.
  const Record* dressed = findPlayerRecord("PlayerDressed");
  if (!dressed)
    return Util::serialize(
        table({{"m_tGunDressed",
                table({{"m_sGun_index", "1"}, {"m_sDressPart", "gun"}, {"m_sDressAni", "ani_ui_gun001"}})}}));
  // Names the members to leave out of the copy. The list is empty unless the switch is set, and
  // the record itself keeps its outfit either way.
  std::vector<std::string> hidden;
  if (GlobalData.m_bNotShowWholeOutfit) hidden.push_back("WholeOutfit");
  return Util::serialize(dressed->copy(hidden));
}

std::string pets() {
  const Record* battle = findPlayerRecord("PlayerPetBattle");
  const Table* held = battle ? battle->get("PetList").tableOrNull() : nullptr;
  if (!held) return "";
  // A table of its own under the same keys, so that the four members are missing only from what is
  // sent and not from the player's pets.
  auto seen = table();
  for (const auto& [key, pet] : *held)
    seen->set(key, Record::from(pet)->copy({"ItemBuff", "GetGuild", "PetAllSkillList", "PetUpQualityInfo"}));
  return Util::serialize(table({{"m_tPetList", seen}}));
}

void tell(MessageId message, const Ref<Table>& fields) {
  // Writes into the caller's table, so each call needs a table made for it.
  fields->set("nScenesId", world().inf.m_nSceneId);
  ProtocolProcessorCommon::send_ProtocolProcessor(message, fields, false, true);
}

struct Presence {
  Ref<Table> m_tPlayerData;
};
}  // namespace

const Table* MapProcess::playerData() { return loginPart<Presence>().m_tPlayerData.get(); }

void MapProcess::setPlayerData() {
  Ref<Table>& data = loginPart<Presence>().m_tPlayerData;
  // Later calls fill the same table again, so a pointer that playerData gave earlier sees the new
  // values.
  if (!data) data = table();
  Table& own = *data;
  setBase(own);
  own.set("sClientAnimationIndexCode", look());
  own.set("sClientPetList", pets());
}

void MapProcess::sendPlayerMove(Act nAct) {
  if constexpr (GOLBLE_SWITCH::DEBUG_FIGHT_NOW) return;
  if (!TownCrowd::current()) return;
  // Must come before the check below: at the first entering this call makes the table, and without
  // it nothing would be sent. A move before any entering ends at that check.
  if (nAct == Act::enter) setPlayerData();
  if (!playerData()) return;
  const Table& own = *playerData();
  // The message carries whole numbers, and the cast cuts the fraction off: 120.8 is sent as 120.
  const Point place = world().role->m_position;
  tell(ProtocolDefine::MAP_Move, table({{"nPlayerId", own["nPlayerId"].integerOr(0)},
                                        {"sPlayerName", own["sPlayerName"].textOr("")},
                                        {"nPlayerSex", own["nPlayerSex"].integerOr(0)},
                                        {"sPlayerTitleIcon", own["sPlayerTitleIcon"].textOr("")},
                                        {"sPlayerMedalIcon", own["sPlayerCurBadgeIcon"].textOr("")},
                                        {"sClientAnimationIndexCode", own["sClientAnimationIndexCode"]},
                                        {"sClientPetList", own["sClientPetList"]},
                                        {"vnData", list({int(place.x), int(place.y)})},
                                        {"nAct", int(nAct)}}));
}

void MapProcess::getPlayerMove() {
  if constexpr (GOLBLE_SWITCH::DEBUG_FIGHT_NOW) return;
  if (const TownCrowd* crowd = TownCrowd::current())
    tell(ProtocolDefine::MAP_GetMoveOk, table({{"nCurrCount", crowd->count()}}));
}
