/*
 * Builds the map's sprites, steps the active ones in each frame and forgets the dead. Placements
 * from the scene file and spawns during play both end in build, which puts them into all_;
 * rebuildActiveSet and _activeSprite draw the shorter lists of active sprites, monsters and the
 * soldier's targets. A death only marks the sprite and hands it over, and the lists drop it at the
 * start of the next update. initSprite must place the soldier first, as build requires him for all
 * others.
 */
#include "Battle/World/SpriteManage.h"

#include "Battle/Sprite/Actor.h"
#include "Battle/Sprite/FetchAhead.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SceneFile.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Debug/Switches.h"
#include "Global/Text/Text.h"

namespace {
constexpr double UPDATE_ACTIVE_SPRITE_INTERVAL = 0.5;
/// Beyond the view: how far the active stay so, and how far anybody is drawn.
constexpr Size activeMargin{200, 150}, shownMargin{100, 100};
}  // namespace

SpriteManage::SpriteManage() = default;
SpriteManage::~SpriteManage() = default;

// ---- making

void SpriteManage::initSprite() {
  initPropertyAjust();
  const SceneFile& file = world().file;
  if (const Placement* role = file.find(SceneFile::ROLE_TEMPLATE)) place(*role);
  check(world().role, "the scene file has no place for the soldier");
  for (const Placement& placement : file.placements)
    if (placement.templateId != SceneFile::ROLE_TEMPLATE &&
        placement.templateId != SceneFile::DODGE_POINT_TEMPLATE)
      place(placement);
}

/// "15|-5|0": attack, life, critical rate.
void SpriteManage::initPropertyAjust() {
  if (world().isTown()) return;
  const auto pieces = Util::Split(world().battleData()["sPropertyAjust"].textOr(""), "|");
  // Pieces that are absent or no number count as 0: "15|-5" gives 15, -5 and 0.
  auto piece = [&](size_t i) { return i < pieces.size() ? Value(pieces[i]).toNumber().numberOr(0) : 0; };
  m_tEnemyPropertyAjust = {piece(0), piece(1), piece(2)};
}

void SpriteManage::place(const Placement& entry) {
  const NpcTemplate* row = BattleUtil::npcTemplate(entry.templateId);
  if (!row) return xlog("the scene file places an unknown template:", entry.templateId);
  if (entry.templateId != SceneFile::ROLE_TEMPLATE) {
    // Each placement gets its own copy of the row, so its changes don't reach others of the
    // template. The pointer keeps the copy's address steady while placedRows_ grows, since build
    // hands the sprite that very row.
    placedRows_.push_back(std::make_unique<NpcTemplate>(*row));
    placedRows_.back()->take(*entry.templateInf);
    row = placedRows_.back().get();
  }
  build(*row, {.level = row->NpcLevel}, &entry);
}

GameSprite* SpriteManage::createSprite(int templateId, const Spawn& spawn) {
  const NpcTemplate* row = BattleUtil::npcTemplate(templateId);
  if (!row) return nullptr;
  // The level is remembered for each template. With 3 in the row, a spawn of level 0 gets 3, one
  // of 7 gets 7, and a later one of 0 gets 7 again.
  int& level = lastLevels_.try_emplace(templateId, row->NpcLevel).first->second;
  if (spawn.level >= 1) level = spawn.level;
  return build(*row, {spawn.at, level, spawn.bExEnemy}, nullptr);
}

GameSprite* SpriteManage::build(const NpcTemplate& row, const Spawn& spawn, const Placement* placed) {
  const Profiled cost(BattleProfile::spriteCreate);
  const int id = row.NpcTemplateId;
  if (GOLBLE_SWITCH::DEBUG_HIDE_OTHER_ACTOR && id != SceneFile::ROLE_TEMPLATE &&
      id != SceneFile::PORTAL_TEMPLATE)
    return nullptr;
  const Table* params = BattleUtil::npcExParam(row.ExParam);
  const Value& name = params ? params->get("ScpTableName") : nil;
  Ref<GameSprite> sprite = name.isText() ? world().factory.createSprite(name.text(), id, !placed) : nullptr;
  if (!sprite) {
    xlog(">>>>>>>>>>>>>>>>>>>> SpriteManage:createSprite() exception, scp name=", name);
    return nullptr;
  }
  check(world().role || name == "Role",
        "the soldier's template is of another class");  // all others count on him
  sprite->m_nTag = m_nSpriteTagCounter++;
  sprite->m_nNpcLevel = spawn.level;
  sprite->m_bExEnemy = spawn.bExEnemy;
  sprite->m_position = sprite->m_initPosition = sprite->m_lastPosition = spawn.at;
  sprite->setTimeStamp(world().clock);
  all_.push_back(sprite);

  auto takeRows = [&] {
    if (placed) sprite->initBaseInf(placed->baseInf);
    sprite->initByTemplateId(row);
    sprite->initExtendParams(*params);
    if (placed) sprite->initExtendParams(*placed->exparam);
  };
  if (placed) {
    takeRows();  // a level that is no good isn't played
  } else if (!guarded(takeRows)) {
    // The sprite is already in all_, so a failed spawn must be taken out again; play goes on
    // without it.
    if (sprite->m_element) sprite->m_element->removeFromParentAndCleanup();
    std::erase(all_, sprite);
    return nullptr;
  }
  if (sprite->m_nCamp == CAMP_MONSTER) sprite->initAppearAni();
  world().ctrl.addSpriteToMap(*sprite);
  // A spawned sprite joins the active ones at once; one from the file waits for the next
  // rebuildActiveSet.
  if (!placed) _activeSprite(*sprite);
  sprite->onCreated();
  return sprite.get();
}

// ---- dying

void SpriteManage::spriteDie(GameSprite& sprite) {
  // Stops the sprite's remaining steps in the running update. The lists keep it until
  // forgetTheDead, so their indices hold, and the factory or fallen_ keeps the object itself
  // alive.
  sprite.m_bIsActive = false;
  someoneDied_ = true;
  if (sprite.m_bIsExSprite)
    world().factory.recovery(&sprite);
  else
    fallen_.push_back(&sprite);
  world().ctrl.spriteDie(sprite);
}

void SpriteManage::discard(GameSprite& sprite) {
  xlog("template", sprite.m_nNpcTemplateId, "is of an unexpected class:", sprite.className());
  sprite.setState(ST_DEAD);
}

void SpriteManage::setExEnemyDie() {
  // The count is fixed beforehand, so sprites that join active_ through a death aren't struck in
  // this pass.
  for (size_t i = 0, count = active_.size(); i < count; ++i)
    if (active_[i]->m_bExEnemy) active_[i]->setState(ST_DIE);
}

void SpriteManage::forgetTheDead() {
  auto isDead = [](const auto& sprite) { return sprite->m_nState == ST_DEAD; };
  // Must come before the sweep: active_ holds plain pointers, and isDead reads through them, so
  // the objects must still exist.
  if (std::exchange(someoneDied_, false)) {
    std::erase_if(active_, isDead);
    std::erase_if(monsters_, isDead);
    std::erase_if(roleTargets_, isDead);
    std::erase_if(all_, isDead);
  }
  world().factory.sweep();
}

// ---- a frame

void SpriteManage::update(double clock) {
  const Profiled cost(BattleProfile::spriteUpt);
  forgetTheDead();
  if (clock - m_nUpdateActiveSpriteStamp >= UPDATE_ACTIVE_SPRITE_INTERVAL) rebuildActiveSet();
  for (size_t i = 0; i < active_.size(); ++i) {  // those who join meanwhile are stepped, too
    fetchAhead(active_, i);
    GameSprite& sprite = *active_[i];
    if (sprite.m_bIsActive) sprite.updateLogic(clock);
    // Asked again, since updateLogic may have ended the sprite's life.
    if (sprite.m_bIsActive) sprite.updateMove(clock);
  }
  updateTargetEffect();
}

void SpriteManage::rebuildActiveSet() {
  m_nUpdateActiveSpriteStamp = world().clock;
  // Without this reset _activeSprite would take the sprites for listed and leave them out of the
  // emptied lists. m_bIsActive stays, so beActive isn't called again for those who remain.
  for (GameSprite* sprite : active_) sprite->m_bListed = false;
  active_.clear();
  monsters_.clear();
  roleTargets_.clear();
  m_bExistHumenEnemy = false;
  forEach([&](GameSprite& sprite) {
    _canActive(sprite) ? _activeSprite(sprite) : sprite.beUnActive();
    const bool shows = world().camera.isSpriteInCamera(sprite.m_position, shownMargin);
    if (shows) sprite.resumeAni();
    sprite.setHideSwitch(!shows);
    m_bExistHumenEnemy |= sprite.m_nCamp == CAMP_MONSTER && sprite.m_row->NpcType == NPC_TYPE_HUMAN;
  });
}

bool SpriteManage::_canActive(const GameSprite& sprite) const {
  if (sprite.m_bCantBeActive) return false;
  const Camera& camera = world().camera;
  // A placed sprite wakes when its box meets the view, and then stays active within the wider
  // margin, so it doesn't flip at the edge. At 150 pixels beyond the side an active one goes on,
  // while a sleeping one still waits for its box. Spawned ones need only the margin.
  return sprite.m_bAlwaysActive || camera.checkActiveBoxInCamera(sprite.m_tActiveBox, sprite.m_position) ||
         ((sprite.m_bIsExSprite || sprite.m_bIsActive) &&
          camera.isSpriteInCamera(sprite.m_position, activeMargin));
}

void SpriteManage::_activeSprite(GameSprite& sprite) {
  if (sprite.m_nState == ST_DEAD) return;
  if (!sprite.m_bIsActive) sprite.beActive();
  if (std::exchange(sprite.m_bListed, true)) return;
  active_.push_back(&sprite);
  Actor* actor = sprite.asActor();
  if (!actor) return;
  if (actor->m_nCamp == CAMP_MONSTER) monsters_.push_back(actor);
  if (world().role && world().role->isMyAttackTarget(*actor)) roleTargets_.push_back(actor);
}

GameSprite* SpriteManage::getNPCSpriteById(int npcId) const {
  // The dead may remain in all_ until the next frame, hence the test. Of several with one id the
  // first wins.
  for (const auto& sprite : all_)
    if (sprite->m_nState != ST_DEAD && sprite->m_row->NpcID == npcId) return sprite.get();
  return nullptr;
}
