/*
 * Makes all parts of a running town or battle in one hidden holder and gives them out through the
 * references of `World`. Only when all of them stand does the constructor make this the world that
 * `world()` finds.
 */
#include "Battle/World/World.h"

#include "Battle/BattleDesign.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/GridManager.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/SpriteManage.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"

// The order of the fields matters: the map is built from the stored file, and the camera and the
// grid from the map. Bullets and sprites end before the map does.
struct World::Members {
  Members(SceneFile read, HXUIElement& mapContainer) : file(std::move(read)), map(file, mapContainer) {}

  BattleUtil::HeldRows rows;
  SceneFile file;
  GameMap map;
  Camera camera{map};
  GridManager grid{map.getMapSize()};
  BattleLootManager loot;
  SpriteFactory factory;
  SpriteManage sprites;
  BulletManage bullets;
  PassPointStatistics statistics;
};

// `members_` is declared first in the class, so the references below bind to parts that exist
// already.
World::World(GameControllBase& controller, const SceneInf& inf, BattleHud& hud, SceneFile file,
             HXUIElement& mapContainer)
    : members_(std::make_unique<Members>(std::move(file), mapContainer)),
      ctrl(controller),
      battle(dynamic_cast<GameControllBattleBase*>(&controller)),
      inf(inf),
      design(BattleDesign::of(inf.m_bIsTown ? BT_MODE_NORMAL : inf.m_nBattleMode)),
      hud(hud),
      file(members_->file),
      map(members_->map),
      camera(members_->camera),
      grid(members_->grid),
      loot(members_->loot),
      factory(members_->factory),
      sprites(members_->sprites),
      bullets(members_->bullets),
      statistics(members_->statistics) {
  current_ = this;
}

World::~World() {
  // Another world may have taken over by now, and its entry must stay. This runs before the
  // members end, so they no longer find this world.
  if (current_ == this) current_ = nullptr;
}

bool World::isBattleEnd() const { return !battle || battle->m_bBattleEnd; }

void World::playSound(std::string_view file) const {
  AudioMgr::playEffectMusicExcludePrice(file, false, battle && battle->m_bIsShowingWarn);
}
