#include "Global/State/CarriedGuns.h"

#include <algorithm>
#include <array>

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Records/Record.h"

namespace {
/// Slot and item id of each, in the order of the list.
std::vector<std::pair<int, Value>> carriedGuns() {
  std::vector<std::pair<int, Value>> guns;
  const Value& carried = GlobalData.m_tPlayerInfo ? GlobalData.m_tPlayerInfo->get("ChgGunInfoList") : nil;
  if (!carried.isTable()) return guns;
  for (const auto& [key, entry] : carried.table()) {
    const Record* gun = Record::from(entry);
    guns.emplace_back(gun->get("DataIndex").integerOr(0), gun->get("ItemId"));
  }
  return guns;
}

/// Whether a carried gun is of the other one's kind and equally forged.
bool isLike(const Record& carried, const Record& gun) {
  if (carried.get("ItemId") != gun.get("ItemId")) return false;
  const Value& own = carried.get("AttributeGun");
  const Value bonus = GlobalFunc::getItemBuff(gun, ItemBuffKind::ItemBuff);
  if (!own.isTable() || !bonus.isTable()) return true;
  constexpr std::array attributes = {"m_nAttack", "m_nDefense", "m_nCrit", "m_nAccurate", "m_nHp"};
  return std::ranges::all_of(attributes, [&](const char* one) {
    return own[one].numberOr(0) == bonus["m_tAttrbuteBuff"][one].numberOr(0);
  });
}
}  // namespace

std::optional<int> GlobalFunc::chkGunPos(const Record& item) {
  const Value& id = item.get("ItemId");
  if (id.isNil()) return std::nullopt;
  for (const auto& [slot, gun] : carriedGuns())
    if (gun.toText() == id.toText()) return slot;
  return std::nullopt;
}

int GlobalFunc::countCarriedBeside(const Record& gun) {
  const Value carried = GlobalData.m_tPlayerInfo ? GlobalData.m_tPlayerInfo->get("ChgGunInfoList") : nil;
  return static_cast<int>(std::ranges::count_if(carried.itemsOrNone(), [&](const Value& entry) {
    const Record& other = *Record::from(entry);
    return other.get("DataIndex").integerOr(0) > 1 && isLike(other, gun);
  }));
}

std::vector<Value> GlobalFunc::getPosGunItemIdList() {
  std::vector<Value> ids(mostCarriedGuns);
  for (const auto& [slot, gun] : carriedGuns())
    if (slot >= 1 && slot <= mostCarriedGuns) ids[slot - 1] = gun;
  return ids;
}

Ref<Table> GlobalFunc::getPosGunList() {
  auto guns = list();
  Record* pack = findPlayerRecord("PlayerPack");
  if (!pack || pack->getPreListValue("ArmPacklist").isNil()) return guns;

  // The equipped gun is a record of its own; the others are known to the open bag window only.
  Value inBag = Modules::tell("WndBackpack:getGunList");
  auto find = [&](const Value& id) -> Ref<Table> {
    if (!inBag.isTable()) return nullptr;
    for (const auto& [key, gun] : inBag.table())
      if (gun["m_nItemId"] == id) return &gun.table();
    return nullptr;
  };
  for (const auto& [slot, id] : carriedGuns()) {
    const Record* equipped = slot == 1 ? findPlayerRecord("Gun") : nullptr;
    Ref<Table> gun = slot != 1 ? find(id) : equipped ? equipped->copy() : nullptr;
    if (!gun) continue;
    gun->set("m_nDataIndex", slot);
    guns->append(gun);
  }
  return guns;
}
