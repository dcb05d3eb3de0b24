// A bin, road obstacle, drum, crate or fence. Each holds ammunition, and some a medikit for a soldier in
// need.
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Props/Breakable.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"

namespace {
class SceneObject : public Breakable {
  SCP_CLASS(SceneObject, Breakable)

  Kind kind() const override { return kindOf(m_row->ExParam); }

  std::optional<BattleTeachManager::Hint> hint() const override {
    constexpr int crate = 201, supplyCrate = 206, weaponCrate = 222;
    if (m_nNpcTemplateId == crate || m_nNpcTemplateId == supplyCrate)
      return BattleTeachManager::TEACH_MUXIANG;
    if (m_nNpcTemplateId == weaponCrate) return BattleTeachManager::TEACH_GUN_BOX;
    return {};
  }

  void burst() override {
    world().loot.lootBuffProcess(*this);
    world().loot.createLootItem(*this);
  }
};
SCP_METHODS(SceneObject)
SPRITE_CLASS(SceneObject)
}  // namespace
