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

  void burst() override {
    world().loot.lootBuffProcess(*this);
    world().loot.createLootItem(*this);
  }
};
SCP_METHODS(SceneObject)
SPRITE_CLASS(SceneObject)
}  // namespace
