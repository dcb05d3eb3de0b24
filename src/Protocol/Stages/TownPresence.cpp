#include "Protocol/Stages/TownPresence.h"

#include <string>

#include "Global/GlobalData.h"
#include "Global/SaveFile.h"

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
  const Record* dressed = findPlayerRecord("PlayerDressed");
  if (!dressed)
    return Util::serialize(
        table({{"m_tGunDressed",
                table({{"m_sGun_index", "1"}, {"m_sDressPart", "gun"}, {"m_sDressAni", "ani_ui_gun001"}})}}));
  std::vector<std::string> hidden;
  if (GlobalData.m_bNotShowWholeOutfit) hidden.push_back("WholeOutfit");
  return Util::serialize(dressed->copy(hidden));
}

std::string pets() {
  const Record* battle = findPlayerRecord("PlayerPetBattle");
  const Table* held = battle ? battle->get("PetList").tableOrNull() : nullptr;
  if (!held) return "";
  auto seen = table();
  for (const auto& [key, pet] : *held)
    seen->set(key, Record::from(pet)->copy({"ItemBuff", "GetGuild", "PetAllSkillList", "PetUpQualityInfo"}));
  return Util::serialize(table({{"m_tPetList", seen}}));
}
}  // namespace

Ref<Table> MapProcess::m_tPlayerData;

void MapProcess::setPlayerData() {
  for (auto part : {PlayerPart::PlayerInfoBase, PlayerPart::PlayerDressed, PlayerPart::PlayerPet})
    setPlayerData(part);
}

void MapProcess::setPlayerData(PlayerPart part) {
  if (!m_tPlayerData) m_tPlayerData = make<Table>();
  switch (part) {
    case PlayerPart::PlayerInfoBase:
      return setBase(*m_tPlayerData);
    case PlayerPart::PlayerDressed:
      return m_tPlayerData->set("sClientAnimationIndexCode", look());
    case PlayerPart::PlayerPet:
      return m_tPlayerData->set("sClientPetList", pets());
  }
}
