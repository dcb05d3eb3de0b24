/*
 * Holds a scene's world from its start to its end and fixes the order of work in a frame. start()
 * must come before initData(), because the world is built from the scene data and HUD stored
 * there. Each update() then moves the sprites, the camera and the mode's own part, in that order.
 */
#include "Battle/World/GameControllBase.h"

#include "Battle/Effects/AttackEffect.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Scene/PopupQueue.h"
#include "Protocol/Player/PlayTimeLimits.h"
#include "platform/ui/director.h"

SCP_METHODS(GameControllBase)

namespace {
double currentSpeed(const GameSprite& sprite) {
  return sprite.m_tMoveCtrl.getSpeed() * sprite.m_tMoveCtrl.m_nScale;
}
}  // namespace

GameControllBase::GameControllBase() = default;
GameControllBase::~GameControllBase() = default;

void GameControllBase::start(const SceneInf& inf, BattleHud* hud) {
  // One empty HUD serves all controllers started without their own, so hud() can be used without a
  // null test after start().
  static BattleHud none;
  inf_ = inf;
  hud_ = hud ? hud : &none;
  Playing::setController(this);
  init();
}

void GameControllBase::initData(const Table& sceneFile, HXUIElement& mapContainer) {
  world_ =
      std::make_unique<World>(*this, inf_, *hud_, SceneFile::read(sceneFile, inf_.m_sFileName), mapContainer);
  world_->sprites.initSprite();
  initSprites();
  world_->sprites.rebuildActiveSet();
  initFinish();
}

void GameControllBase::initSprites() {
  if (world_->role) world_->role->updateCamera();
  // Without a speed the camera jumps to its goal, so it is in place before the first sprites are
  // activated.
  world_->camera.update();
}

void GameControllBase::update(double clock) {
  World& w = *world_;
  w.clock = clock;
  PlayerProcess::doIndulgeChk();
  w.sprites.update(clock);
  const bool followsRole = w.role && w.role->m_bUpdateCamera;
  // The camera comes after the sprites, so it follows where the soldier stands in this frame.
  w.camera.update(clock, followsRole ? std::optional(currentSpeed(*w.role)) : std::nullopt);
  if (followsRole) w.camera.showWhole(w.role->m_position);
  AttackEffect::update();
  updateOwn(clock);
  GlobalFuncOrder::chkRecordSpecial();
}

void GameControllBase::leaveScene() {
  Playing::setController(nullptr);
  // The controller stays alive until the frame ends, since its own methods may still be running.
  Director::keepUntilFrameEnd(this);
}

bool GameControllBase::isRunning() const { return Playing::controller() == this; }

void GameControllBase::setAllSpriteVisible(bool visible) {
  m_bHideSpirteWhenDialogShowed = !visible;
  if (!world_) return;
  // A sprite that is hidden for its own reasons stays hidden when the others are shown again.
  for (GameSprite* sprite : world_->sprites.getActiveSpriteList())
    if (sprite->m_nState != ST_DEAD) sprite->m_element->setVisible(visible && sprite->m_bVisible);
}

void GameControllBase::setRoleStand() {
  if (Soldier* role = SpriteManage::getRole()) role->stand();
}
