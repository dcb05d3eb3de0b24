#include "Battle/Guns/ChangeGunManager.h"

#include <algorithm>

#include "Battle/BattleDesign.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/CarriedGuns.h"
#include "Protocol/Player/PlayerDress.h"
#include "Records/Record.h"

ChangeGunManager::ChangeGunManager() = default;
ChangeGunManager::~ChangeGunManager() = default;

namespace {
ChangeGunManager::CarriedGun gunOf(const Record& record) {
  const Record* attribute = Record::from(record.get("AttributeGun"));
  return {.DataIndex = record.get("DataIndex").integerOr(0),
          .Animation_index_code = std::string(record.get("Animation_index_code").textOr("")),
          .ItemIcon = std::string(record.get("ItemIcon").textOr("")),
          .Attack = attribute ? attribute->get("Attack").numberOr(0) : 0,
          .Defense = attribute ? attribute->get("Defense").numberOr(0) : 0,
          .weapon = nullptr};
}
}  // namespace

void ChangeGunManager::init(const Ref<Weapon>& inHand, const Table* carried) {
  guns_.clear();
  current_ = 0;
  if (!carried || !world().design.ChangeGun) return;
  for (const auto& [key, entry] : *carried)
    if (const Record* record = Record::from(entry)) guns_.push_back(gunOf(*record));
  std::ranges::sort(guns_, {}, &CarriedGun::DataIndex);
  guns_.resize(guns_.size() < 2 ? 0 : std::min<size_t>(guns_.size(), mostCarriedGuns));
  if (guns_.empty()) return;
  guns_.front().weapon = inHand;
  std::vector<std::string> icons;
  for (const CarriedGun& gun : guns_) icons.push_back(gun.ItemIcon);
  world().hud.initUIChangeGun(icons);
}

void ChangeGunManager::notifyChangeGun() {
  if (guns_.empty()) return;
  const CarriedGun& old = guns_[current_];
  Actor& owner = old.weapon->m_tRole;
  if (owner.isDying()) return;
  const size_t turn = (current_ + 1) % guns_.size();
  CarriedGun& next = guns_[turn];

  const Value code = next.Animation_index_code;
  const PlayerLook look = PlayerProcess::getPlayerDressWithChgDress(LookKind::Battle, {&code, 1});
  const bool hasRow = look.gunIndex && BattleUtil::gunFeature(*look.gunIndex);
  if (!next.weapon) next.weapon = Weapon::create(owner, hasRow ? *look.gunIndex : old.weapon->m_row.id);
  current_ = turn;
  world().hud.doChangeGun(turn);
  next.weapon->m_holder.takeCarriedGun(next.weapon, look.dressedList.at(0).sDressAni);
  owner.changePro(PRO_ATT, next.Attack - old.Attack);
  owner.changePro(PRO_DEF, next.Defense - old.Defense);
}

void ChangeGunManager::update(double clock) {
  if (guns_.empty()) return;
  for (const CarriedGun& gun : guns_)
    if (gun.weapon) gun.weapon->updateBulletNumForChange(clock);
  // While all are empty they would change in every frame.
  auto isLoaded = [](const CarriedGun& gun) { return !gun.weapon || !gun.weapon->isEmpty(); };
  if (world().ctrl.m_nBattleType == BT_TYPE_AUTO && guns_[current_].weapon->isSpent() &&
      std::ranges::any_of(guns_, isLoaded))
    notifyChangeGun();
  world().statistics.m_nCurGun = guns_[current_].DataIndex;
}
