#include "Global/State/CarriedGuns.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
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
}  // namespace

std::optional<int> GlobalFunc::chkGunPos(const Record& item) {
  const Value& id = item.get("ItemId");
  if (id.isNil()) return std::nullopt;
  for (const auto& [slot, gun] : carriedGuns())
    if (gun.toText() == id.toText()) return slot;
  return std::nullopt;
}

bool GlobalFunc::isCarriedBeside(const Value& itemId) {
  return std::ranges::any_of(carriedGuns(),
                             [&](const auto& gun) { return gun.first > 1 && gun.second == itemId; });
}

std::vector<Value> GlobalFunc::getPosGunItemIdList() {
  std::vector<Value> ids(3);
  for (const auto& [slot, gun] : carriedGuns())
    if (slot >= 1 && slot <= 3) ids[slot - 1] = gun;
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
