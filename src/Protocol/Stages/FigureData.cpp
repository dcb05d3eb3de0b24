#include "Protocol/Stages/FigureData.h"

#include <algorithm>
#include <cctype>

#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/Text.h"
#include "Protocol/Groups.h"
#include "core/utf8.h"

namespace {
/// One line of limited length.
std::string nameOf(const Value& text) {
  constexpr int mostCharacters = 20, mostBytes = 4 * mostCharacters;
  std::string name = mendUtf8(text.textOr("").substr(0, mostBytes));
  std::erase_if(name, [](unsigned char byte) { return byte < ' ' || byte == 0x7F; });
  return name.empty() ? name : Util::getSubUTF8String(name, mostCharacters)[0];
}

bool isWord(std::string_view text, std::string_view signs) {
  constexpr size_t longest = 80;
  return text.size() <= longest && std::ranges::all_of(text, [signs](unsigned char byte) {
           return (byte < 0x80 && std::isalnum(byte)) || signs.find(static_cast<char>(byte)) != signs.npos;
         });
}

/// One of the game's own pictures, or none.
std::string iconOf(const Value& text) {
  const std::string file = text.textOr("");
  const bool isOurs = isWord(file, "_-/.") && file.ends_with(".png") && !file.starts_with('/') &&
                      file.find("..") == file.npos;
  return isOurs ? file : "";
}

bool isArmature(std::string_view name) { return name.starts_with("ani_") && isWord(name, "_"); }

int sexOf(const Value& sex) { return sex == 0 ? GlobalDefine::RoleSex::MALE : GlobalDefine::RoleSex::FEMALE; }

/// Without what is no piece of clothing: wings are layouts, and so is every window and banner.
PlayerLook harmless(PlayerLook look, int sex) {
  constexpr size_t mostParts = 24, mostWings = 2;
  if (!isArmature(look.body) || !look.body.starts_with("ani_chara_") ||
      look.body.starts_with("ani_chara_mon"))
    look.body = PlayerProcess::getPlayerDress(LookKind::Battle, nullptr, sex).body;
  std::erase_if(look.dressedList, [](const DressPart& part) {
    return !isWord(part.sDressPart, "_") || !isArmature(part.sDressAni);
  });
  look.dressedList.resize(std::min(look.dressedList.size(), mostParts));
  look.wings.resize(std::min(look.wings.size(), mostWings));
  for (std::string& wing : look.wings)
    if (!wing.starts_with("ani_effect_par045_") || !isWord(wing, "_&,")) wing.clear();
  if (!isArmature(look.vehicle)) look.vehicle.clear();
  return look;
}

std::optional<std::vector<Ref<Record>>> petsOf(const Value& text) {
  constexpr size_t mostPets = 4;
  const Value battle = Util::unserialize(text.textOr(""));
  if (!battle.isTable()) return {};
  std::vector<Ref<Record>> pets;
  for (const Value& pet : battle["m_tPetList"].itemsOrNone()) {
    if (!pet.isTable() || pets.size() == mostPets) continue;
    auto shown = table({{"m_sItemName", nameOf(pet["m_sItemName"])}});
    for (const char* field : {"m_nItemId", "m_nNpcType", "m_nItemQuality", "m_nItemQualityLevel"})
      shown->set(field, pet[field].integerOr(0));
    pets.push_back(Record::create("PetInfo", shown));
  }
  return pets;
}

/// Of the player at that position of a message, from 1.
Point placeOf(const Table& message, int i) {
  const Table& numbers = message["vnData"].table();
  return {numbers[2 * i - 1].numberOr(0), numbers[2 * i].numberOr(0)};
}
}  // namespace

FigureData FigureData::of(const Table& message) {
  const int sex = sexOf(message["nPlayerSex"]);
  const Value dressed = Util::unserialize(message["sClientAnimationIndexCode"].textOr(""));
  return {.nId = message["nPlayerId"].integerOr(0),
          .sName = nameOf(message["sPlayerName"]),
          .sTitle = iconOf(message["sPlayerTitleIcon"]),
          .sBadgeIcon = iconOf(message["sPlayerMedalIcon"]),
          .look = harmless(PlayerProcess::getPlayerDress(LookKind::Battle, dressed.tableOrNull(), sex), sex),
          .tPetList = petsOf(message["sClientPetList"]),
          .place = placeOf(message, 1)};
}

std::vector<FigureData> FigureData::listOf(const Table& message, bool dressUp) {
  constexpr int most = 30;
  const auto robots = std::ranges::count_if(message["vbIsMachine"].table().items(), &Value::truthy);
  auto toDressUp = dressUp ? (robots + 1) / 2 : 0;
  Groups codes(&message["vsAnimationIndexCode"].table());
  std::vector<FigureData> players;
  for (int i = 1; i <= std::min(most, message["vnPlayerId"].table().length()); ++i) {
    const int sex = sexOf(message["vnPlayerSex"][i]);
    const bool isRobot = message["vbIsMachine"][i].truthy();
    const Ref<Table> dressed =
        PlayerProcess::formatDressed(codes.next(message["vnAnimationIndexCount"][i])->items()).dressed;
    PlayerLook look = isRobot && toDressUp-- > 0
                          ? PlayerProcess::getSpecialDress(LookKind::Battle, dressed.get(), sex)
                          : PlayerProcess::getPlayerDress(LookKind::Battle, dressed.get(), sex);
    players.push_back({.nId = message["vnPlayerId"][i].integerOr(0),
                       .sName = nameOf(message["vsPlayerName"][i]),
                       .sTitle = iconOf(message["vsPlayerTitleIcon"][i]),
                       .sBadgeIcon = iconOf(message["vsPlayerMedalIcon"][i]),
                       .look = harmless(std::move(look), sex),
                       .tPetList = {},
                       .bIsMachine = isRobot,
                       .place = placeOf(message, i)});
  }
  return players;
}
