/*
 * Runs the common life of what stands on the map: setup from a template row, movement, states with
 * their animations, and removal at death. initByTemplateId builds the element and the body and
 * ends in ST_STAND; after that updateLogic takes over a frame's clock and updateMove moves the
 * sprite, and both give up at ST_DEAD. setState is the hub: it sets the speed and starts the
 * animation, whose end comes back through handleActionOver as the next state. m_position is the
 * place that counts; the element, the grid, the camera and the drawing order follow it.
 */
#include "Battle/Sprite/GameSprite.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/AutoMoveCtrl.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/GridManager.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/Switches.h"
#include "core/whole.h"

SCP_METHODS(GameSprite)

GameSprite::GameSprite() = default;
GameSprite::~GameSprite() = default;

// ---- coming to be

void GameSprite::initBaseInf(const BaseInf& inf) {
  // Parts that are not set keep their defaults. This has to run before initByTemplateId, which
  // creates the element from these fields; setPosition would need that element already.
  if (inf.position) m_position = m_initPosition = m_lastPosition = *inf.position;
  if (inf.activeBox) m_tActiveBox = *inf.activeBox;
  if (!inf.flag) return;
  m_bAlwaysActive = inf.flag->bAlwaysActive;
  m_bCantBeActive = inf.flag->bCantBeActive;
  m_bVisible = inf.flag->bVisible;
}

void GameSprite::initByTemplateId(const NpcTemplate& row) {
  // Only a pointer is kept, so the row must outlive the sprite.
  m_row = &row;
  m_nCamp = Camp(row.NpcCamp);
  m_nMoveSpeed = row.MoveSpeed;
  m_bCanBeAttack = row.CanBeAttack != 0;
  if (row.FindPath == 1) m_tAutoMoveCtrl = make<AutoMoveCtrl>(*this);
  initPro();
  // An element that exists is used again with its children, which is why body, shadow and light
  // are looked up by tag before they are made.
  if (!m_element) {
    m_element = HXUIElement::create();
    world().map.getObjLayer().addChild(m_element);
  }
  m_element->setPosition(m_position);
  m_element->setVisible(m_bVisible && !world().ctrl.m_bHideSpirteWhenDialogShowed);
  initAni();
  initAfterAddToMap();
  orderByHeight();
  // Comes last because the blocked area is taken from the collision box, which initAfterAddToMap
  // has just measured.
  changeBlockToMap(true);
}

void GameSprite::initAni() {
  if (!m_row->NpcModel.empty()) initArmature(m_row->NpcModel);
}

void GameSprite::initArmature(std::string_view model) {
  m_armature = HXArmature::scpTo(m_element->getChildByTag(armatureTag));
  if (!m_armature) {
    m_armature = Effects::addArmature(*m_element, model);
    m_armature->setTag(armatureTag);
  } else if (m_armature->getArmatureName() != model) {
    Effects::loadArmature(model);
    m_armature->setArmatureName(model);
  }
  m_armature->setPosition({});
}

void GameSprite::initAfterAddToMap() {
  // Measured before the shadow, whose size depends on the box's width.
  _initColBox();
  showShadow();
  if (m_armature) m_armature->play(0);
  setState(ST_STAND);
}

void GameSprite::_initColBox() {
  // Without a body, or without that bone, m_colSize keeps the value it had.
  if (auto box = m_armature ? m_armature->GetBoneRect("col_box") : std::nullopt)
    m_colSize = {box->high.x - box->low.x, box->high.y - box->low.y};
}

void GameSprite::showShadow() {
  if (!m_bHasShadow || m_colSize.w <= 0) return;
  m_imgShadow = m_element->getChildByTag(shadowTag);
  if (!m_imgShadow) {
    m_imgShadow = Effects::addImage(*m_element, "battle/yingzi.png", {}, -1);
    m_imgShadow->setTag(shadowTag);
  }
  // A box 80 wide with an m_nShadowScaleWidth of 100 gives a scale of 0.8.
  m_imgShadow->setScale(m_colSize.w / m_nShadowScaleWidth);
}

// Only prepares the light and hides it. setState plays it when the sprite enters or leaves
// ST_APPEAR, provided m_armatureAppear is set by then.
void GameSprite::initAppearAni() {
  m_armatureAppear = HXArmature::scpTo(m_element->getChildByTag(appearTag));
  if (!m_armatureAppear) {
    m_armatureAppear = Effects::addArmature(*m_element, "ani_effect_ef005");
    m_armatureAppear->setTag(appearTag);
  }
  m_armatureAppear->setVisible(false);
}

// ---- a frame

bool GameSprite::updateLogic(double clock) {
  if (m_nState == ST_DEAD) return false;
  // The previous clock moves to m_nLastTimeStamp, so the two stamps span the frame: 10.00 and
  // 10.02 after a frame of 0.02 s.
  m_nLastTimeStamp = std::exchange(m_nTimeStamp, clock);
  if constexpr (GOLBLE_SWITCH::DEBUG_SHOW_ACTOR_INF) updateDebugInf();
  return true;
}

void GameSprite::updateDebugInf() {
  constexpr int tag = 1112;
  if (!m_element->getChildByTag(tag)) m_element->addChild(HXUILabelTTF::create("", 20, {}), 100, tag);
  HXUILabelTTF::scpTo(m_element->getChildByTag(tag))
      ->setText("x=" + std::to_string(int(m_position.x)) + ",y=" + std::to_string(int(m_position.y)));
}

void GameSprite::updateMove(double clock) {
  if (m_nState == ST_DEAD) return;
  m_lastPosition = m_position;
  const bool stepped = m_tMoveCtrl.update(clock);
  if (m_nState == ST_DEAD) return;  // of arriving
  if (m_bUpdateCamera) updateCamera();
  updateZOrder(clock);
  // A sprite that stands still keeps its grid entry. A negative entry means that it has none yet,
  // so it is entered even without a step.
  if (stepped || m_gridRange.entry < 0) updateGrid();
}

void GameSprite::updateZOrder(double clock) {
  constexpr double UPDATE_Z_ORDER_INTERVAL = 0.3;
  // The drawing order may lag behind the position by up to 0.3 s, which spares reordering in every
  // frame.
  if (clock - m_nUpdateZOrderStamp < UPDATE_Z_ORDER_INTERVAL) return;
  m_nUpdateZOrderStamp = clock;
  orderByHeight();
}

/// Who stands lower is in front.
void GameSprite::orderByHeight() {
  // On a map 2000 high, a sprite at y 300 gets 1700 and one at y 500 gets 1500, so the first is
  // drawn over the second. m_nForceZOrder, if set, overrides this.
  const int byHeight = wholeOf(world().map.getMapSize().h - m_element->getPositionY());
  m_element->setZOrder(m_nForceZOrder.value_or(byHeight));
}

void GameSprite::updateCamera() { world().camera.lookAt(m_position); }

void GameSprite::updateGrid() {
  if (m_bIsAddObjToGrid) world().grid.addSpriteToGridTable(*this);
}

void GameSprite::beActive() {
  m_bIsActive = true;
  // Without fresh stamps the first frame after waking would count all the time the sprite was
  // inactive.
  setTimeStamp(world().clock);
}

void GameSprite::setTimeStamp(double clock) {
  m_nTimeStamp = m_nLastTimeStamp = m_tMoveCtrl.m_nStamp = clock;
}

void GameSprite::setHideSwitch(bool hide) {
  const GameControllBase& ctrl = world().ctrl;
  // While a dialog hides the sprites or m_bNewTeaching is set, the element is left as it is.
  // Otherwise hide = false still doesn't show a sprite whose m_bVisible is false.
  if (!ctrl.m_bHideSpirteWhenDialogShowed && !ctrl.m_bNewTeaching) m_element->setVisible(!hide && m_bVisible);
}

// ---- states and animations

void GameSprite::setState(int state) {
  // ST_DEAD is final, so dead() can't run twice through here. Setting the present state again
  // restarts neither speed nor animation.
  if (state == m_nState || m_nState == ST_DEAD) return;
  const bool appeared = m_nState == ST_APPEAR;
  m_nState = state;
  // Entering a state overwrites the speed, so a caller that wants another one has to set it after
  // setState.
  setCurSpeed(_getCurSpeedByState(state));
  if (state == ST_DEAD) return dead();
  if (m_armatureAppear && (appeared || state == ST_APPEAR)) playAppearAction();
  updateActionId();
}

/// The light hides it while it appears, and fades once it is there.
void GameSprite::playAppearAction() {
  const bool appears = m_nState == ST_APPEAR;
  if (m_armature) m_armature->setVisible(!appears);
  m_armatureAppear->setVisible(true);
  m_armatureAppear->play(appears ? 0 : 1);
  m_armatureAppear->setAnimationFinishScpCallback(callback<&GameSprite::onAppearActionOver>(this));
}

void GameSprite::onAppearActionOver() {
  // The light ends twice. The first end leads to ST_STAND, and setState then plays its second
  // animation; the end of that one gets past this line and puts the light away.
  if (m_nState == ST_APPEAR) return handleActionOver();
  if (m_nState == ST_DEAD || !m_armatureAppear) return;
  // Letting go of the pointer keeps later state changes from playing the light again. The hidden
  // child stays in the element, where initAppearAni finds it by its tag.
  std::exchange(m_armatureAppear, nullptr)->setVisible(false);
  m_nBornStamp = m_nTimeStamp;
}

// Attack, hurt and appearing fall back to standing, while ST_DIE goes on to ST_DEAD and so to
// dead(). Other states don't end with an animation.
void GameSprite::handleActionOver() {
  if (m_nState == ST_ATTACK || m_nState == ST_HURT || m_nState == ST_APPEAR)
    setState(ST_STAND);
  else if (m_nState == ST_DIE)
    setState(ST_DEAD);
}

void GameSprite::updateActionId() {
  if (m_nState == ST_DEAD || !m_armature) return;
  const SpriteAction action = getActionId(m_nState, m_nFaceAngle);
  // Tells a new state from a mere turn. A sprite that turns while walking gets another action id
  // in the same state, and its animation is carried on instead of begun anew. The negative id
  // stands for nothing played yet.
  const bool entersState = std::exchange(shownState_, m_nState) != m_nState || m_nActionId < 0;
  if (std::exchange(m_nActionId, action.id) != action.id) entersState ? playAction() : continueAction();
  // Set even when the id is unchanged, since two face angles may share an animation and differ
  // only in this scale.
  m_armature->setScaleX(action.scaleX);
}

void GameSprite::playAction() {
  m_armature->play(m_nActionId, m_nAniPlayScale);
  // These are the states that handleActionOver has to end. ST_APPEAR is absent because its end is
  // reported by the light.
  if (m_nState == ST_ATTACK || m_nState == ST_HURT || m_nState == ST_DIE) reportActionOver(*m_armature);
}

void GameSprite::reportActionOver(HXArmature& armature) {
  armature.setAnimationFinishScpCallback(callback<&GameSprite::onActionOver>(this));
}

/// While it appears only the light's end counts.
void GameSprite::onActionOver() {
  if (m_nState != ST_DEAD && !(m_nState == ST_APPEAR && m_armatureAppear)) handleActionOver();
}

void GameSprite::setFaceAngle(double angle) {
  if (std::exchange(m_nFaceAngle, angle) != angle) updateActionId();
}

void GameSprite::setFaceToRole() {
  if (const Actor* role = world().role) setFaceAngle(getAngleToTarget(*role));
}

void GameSprite::stopAni() {
  if (m_bCtrlArmaturePlay && m_armature) m_armature->stop();
}

void GameSprite::resumeAni() {
  // A stunned actor stays frozen, whoever asks for the animation to resume; m_bIsStun must be
  // cleared first.
  if (const Actor* actor = asActor(); actor && actor->m_bIsStun) return;
  if (m_bCtrlArmaturePlay && m_armature) m_armature->resume();
}

void GameSprite::setOpacity(double opacity) {
  if (m_armature) m_armature->setOpacity(opacity);
  if (m_imgShadow) m_imgShadow->setOpacity(opacity);
}

void GameSprite::runAfter(double seconds, Callback work) {
  Effects::runAfter(*m_element, seconds, std::move(work));
}

// ---- moving

void GameSprite::setPosition(Point place) {
  m_position = place;
  m_element->setPosition(place);
}

// Height is drawn as a shift by half its value: ground y 100 and height 40 put the sprite at y
// 120. The move controller keeps ground and height apart, as m_position no longer tells them.
void GameSprite::setPosition(Point ground, double height) {
  m_tMoveCtrl.m_nY = ground.y;
  m_tMoveCtrl.m_nZ = height;
  setPosition(ground + Point{0, height / 2});
}

void GameSprite::move(double angle) {
  setState(ST_WALK);
  setMoveAngle(angle);
  setFaceAngle(angle);
}

void GameSprite::moveTo(Point place) {
  m_tMoveCtrl.setMoveToPos(place);
  // Closer than about 1 there is no walk, as the direction to a point that near means little.
  if (!BattleUtil::isWithin(m_position, place, 1)) move(BattleUtil::GetAngleBetweenPoint(m_position, place));
}

void GameSprite::moveToDone() {
  setState(ST_STAND);
  if (m_tAutoMoveCtrl) m_tAutoMoveCtrl->_resetFindPathTableAndCount();
}

void GameSprite::setMoveAngle(double angle) {
  m_nMoveAngle = angle;
  m_tMoveCtrl.setAngle(angle);
}

void GameSprite::setCurSpeed(double speed) { m_tMoveCtrl.setSpeed(speed); }

// Includes the controller's scale, whereas _getCurSpeedByState gives the plain m_nMoveSpeed that
// is handed to the controller.
double GameSprite::getMoveSpeed() const { return m_nMoveSpeed * m_tMoveCtrl.m_nScale; }

double GameSprite::_getCurSpeedByState(int state) const {
  return state == ST_WALK || state == ST_RUN ? m_nMoveSpeed : 0;
}

double GameSprite::getAngleToTarget(const GameSprite& target) const {
  return BattleUtil::GetAngleBetweenPoint(m_position, target.m_position);
}

double GameSprite::getDisFromTarget(const GameSprite& target) const {
  return BattleUtil::GetDisBetweenPoint(m_position, target.m_position);
}

bool GameSprite::isWithin(const GameSprite& other, double reach) const {
  return BattleUtil::isWithin(m_position, other.m_position, reach);
}

bool GameSprite::isNearerThan(const GameSprite& other, double reach) const {
  return BattleUtil::isNearerThan(m_position, other.m_position, reach);
}

void GameSprite::changeBlockToMap(bool block) {
  // The old block is removed by the rectangle stored when it was set, because the sprite may have
  // moved since. Clearing blocked_ also makes a second call with false harmless.
  if (blocked_) world().map.deleteObjectHalfBlock(*std::exchange(blocked_, std::nullopt));
  if (!block || !m_row || m_row->IsBlock != 1) return;
  blocked_ = colRect();
  blocked_->h /= 2;
  world().map.createObjectHalfBlock(*blocked_);
}

// ---- fighting

bool GameSprite::isMyAttackTarget(const GameSprite& target) const {
  const Camp theirs = target.m_nCamp;
  // m_bCanBeAttack opens a target of any camp, but only to the soldier and the pets; the other
  // camps go by the target's camp alone. The relation isn't mutual: a pet may attack a monster,
  // while a monster's targets are in CAMP_ROLE only.
  const bool fairGame = theirs == CAMP_MONSTER || theirs == CAMP_ATTACKABLE_ITEM ||
                        theirs == CAMP_PVP_PLAYER || target.m_bCanBeAttack;
  switch (m_nCamp) {
    case CAMP_ROLE:
      return fairGame || theirs == CAMP_FRIENDLY_STUPID;
    case CAMP_PET:
      return fairGame;
    case CAMP_MONSTER:
    case CAMP_MONSTER_ITEM:
    case CAMP_PVP_PLAYER:
    case CAMP_ARENA_OTHER_PET:
    case CAMP_HOSTILE:
      return theirs == CAMP_ROLE;
    case CAMP_FRIEND:
    case CAMP_FRIENDLY:
      return theirs == CAMP_MONSTER;
    case CAMP_FRIENDLY_STUPID:
      return theirs == CAMP_MONSTER || theirs == CAMP_FRIENDLY_STUPID;
    case CAMP_MID:
      return theirs == CAMP_MONSTER || theirs == CAMP_ROLE || theirs == CAMP_MID;
    default:
      return false;
  }
}

// The wish is stored as well, so that a later setHideSwitch(false) respects it.
void GameSprite::setVisible(bool visible) { m_element->setVisible(m_bVisible = visible); }

void GameSprite::dead() {
  // Loot is handed out first, while the sprite is still in the grid and in the list of sprites.
  // spriteDie comes last, when the map and the grid have let go of it.
  world().loot.distributeLoot(*this);
  world().loot.createLootItem(*this);
  stopAni();
  m_element->setVisible(false);
  world().grid.removeSpriteFromGridTable(*this);
  changeBlockToMap(false);
  world().sprites.spriteDie(*this);
}
