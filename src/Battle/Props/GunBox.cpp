// A crate with a gun in it, which the soldier uses until it is empty.
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Props/Breakable.h"
#include "Battle/Props/Trap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"

namespace {
class GunBox : public Breakable {
  SCP_CLASS(GunBox, Breakable)

  void initExtendParams(const Table& params) override {
    // A gunId that is no whole number becomes 0.
    gun_ = {params["gunId"].toNumber().integerOr(0), params["animation"]};
    // Without a positive count the loot keeps its own default number of bullets.
    if (const double count = numberOf(params, "bulletCount"); count > 0) gun_.nGunBulletCount = count;
  }

  Kind kind() const override {
    Kind crate = kindOf(CRATE);
    // Neither its creation nor its breaking then changes the statistics' count of buildings; hits,
    // blocking and sound stay those of a crate.
    crate.isBuilding = false;
    return crate;
  }

  std::optional<BattleTeachManager::Hint> hint() const override { return BattleTeachManager::TEACH_GUN_BOX; }

  void burst() override {
    world().loot.lootGun(*this, gun_);
    world().loot.createLootItem(*this);
  }

  LootGunInfo gun_;
};
SCP_METHODS(GunBox)
SPRITE_CLASS(GunBox)
}  // namespace
