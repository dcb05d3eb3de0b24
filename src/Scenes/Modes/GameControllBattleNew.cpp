/*
 * Carries a scripted battle: m_script decides what comes next, and this class does it to the
 * soldier, the camera, the controls and the cast. Talks, and the callbacks for the opening and for
 * the end of a lesson, come back through m_script.setNextStep(), which moves the script on. Each
 * frame update() runs the script until the battle has ended, and then turns the guide arrow. When
 * no enemy is left the battle is won, and win and defeat alike lead to the town without a result
 * window.
 */
#include "Scenes/Modes/GameControllBattleNew.h"

#include "Battle/Effects/AttackEffect.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Pets/Pet.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/Tutorial/NewTeachingBoss.h"
#include "Battle/Tutorial/NewTeachingCar.h"
#include "Battle/Tutorial/NewTeachingDoor.h"
#include "Battle/Tutorial/NewTeachingEnemy.h"
#include "Battle/Tutorial/NewTeachingLocation.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/BattleMode.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/PostPlayerEvent.h"
#include "Scenes/PlayerController.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/Teach/TeachingTalk.h"
#include "UI/Teach/WndGuideStart.h"

SCP_METHODS(GameControllBattleNew)
BATTLE_MODE(BT_MODE_NEW, GameControllBattleNew)

GameControllBattleNew* GameControllBattleNew::current() {
  return dynamic_cast<GameControllBattleNew*>(SpriteManage::getCurGameCtrl());
}

// ---- setting up

void GameControllBattleNew::init() {
  // While m_bUnConjure holds, guideTarget() passes over the monsters and points only to the
  // script's goal.
  m_bNewTeaching = m_bUnConjure = true;
  m_nOverTime = 0;
}

void GameControllBattleNew::initSprites() {
  Super::initSprites();
  // The methods below use the car, the location, the light door and the boss without a null test,
  // so a map without one of them has to stop here.
  check(cast().isComplete(), "the first battle's map lacks one who plays in it");
  m_nGoldGroupID = 0;
  // The opening belongs to the car: the soldier must not pull the camera to himself, and it has to
  // jump to the car instead of gliding there. canControl(true) gives the camera back to him.
  world().role->m_bUpdateCamera = world().camera.m_bSmoothly = false;
  cast().m_roleCar->updateCamera();
  world().camera.update();
}

void GameControllBattleNew::initFinish() {
  Super::initFinish();
  World& w = world();
  Role::current()->m_tPetManager.setPetVisible(false);
  cast().m_location->m_element->setVisible(false);
  w.sprites.m_bShowTargetArrow = false;
  w.loot.m_tCar = cast().m_roleCar;
  // A sprite that is no NewTeachingEnemy leaves nothing. One that is leaves nothing either while
  // m_bIsCollide is set and the loot manager still has its car; otherwise it drops its loot.
  w.loot.m_leavesNothing = [](const GameSprite& fallen) {
    const auto* zombie = dynamic_cast<const NewTeachingEnemy*>(&fallen);
    return !zombie || (zombie->m_bIsCollide && world().loot.m_tCar);
  };
}

// ---- a frame

void GameControllBattleNew::update(double clock) {
  Super::update(clock);
  // Super goes on after the end, but the script must not start further steps in a battle that is
  // over.
  if (!m_bBattleEnd) m_script.update();
  hud().updateLeftTime(static_cast<int>(clock));
  const auto target = guideTarget();
  if (!target) return hud().hideMonsterGuide();
  // The guide counts its degrees the other way round: an angle of 90 is shown as 270.
  hud().showMonsterGuide(
      360 - BattleUtil::toDegrees(BattleUtil::GetAngleBetweenPoint(world().role->m_position, *target)));
}

namespace {
/// Leads him before the gate first, clear of the lamps at the wall, and then straight through it. On a
/// straight way he would hang on them.
Point wayThrough(Point gate, Point here) {
  // With the gate at (400, 1000), a soldier at (600, 900) is 200 aside, so he is sent to (400,
  // 910) on his own side. At (420, 900) he is within 50 of the middle and is sent to (400, 1090),
  // beyond the gate. From the other side the signs turn round.
  constexpr double halfGap = 50, away = 90;
  const bool isBelow = here.y < gate.y, isBefore = std::abs(here.x - gate.x) < halfGap;
  return gate + Point{0, isBelow == isBefore ? away : -away};
}
}  // namespace

/// To the monsters while none is in sight, else to where the script wants him; by way of the gates.
std::optional<Point> GameControllBattleNew::guideTarget() const {
  const World& w = world();
  if (!m_script.m_goal || m_bBattleEnd) return {};
  Point target = *m_script.m_goal;
  // One living monster in the picture is enough to hide the arrow. If none is, the last living one
  // in the list becomes the target.
  if (!m_bUnConjure)
    for (const Actor* monster : w.sprites.getActiveMonsterList()) {
      // A dying monster neither hides the arrow nor draws it to itself.
      if (monster->isDying()) continue;
      if (w.camera.isSpriteInCamera(monster->m_position)) return {};
      target = monster->m_position;
    }
  const Point here = w.role->m_position;
  // The second gate is tested against a target that the first may have moved, which leads to the
  // nearer one in either order. Were they at y 500 and 1000, with him at 100 and the goal at 1200,
  // the first would give 410 or 590, and the second no longer lies between.
  for (Point gate : {cast().m_location->m_position, cast().m_lightdoor->m_position})
    if ((here.y < gate.y) != (target.y < gate.y)) target = wayThrough(gate, here);
  return target;
}

// ---- talks and lessons

/// A hint holds the battle until it is followed.
bool GameControllBattleNew::isPaused() const {
  return Super::isPaused() || isTalking_ || CellControlHint::isShown();
}

std::function<void()> GameControllBattleNew::holdForTalk() {
  holdSoldier();
  isTalking_ = true;
  // The flag falls before the next step starts. That step may be a talk too and raise it again; in
  // the other order its pause would be lost at once.
  return callback(this, [this] {
    isTalking_ = false;
    m_script.setNextStep();
  });
}

void GameControllBattleNew::soldierSays(std::string_view text) {
  _talking(Speaker::Soldier, text, holdForTalk());
}
void GameControllBattleNew::petSays(std::string_view text) { _talking(Speaker::Pet, text, holdForTalk()); }

// isTalking_ stays as it is, so isPaused() does not hold the battle for these words.
void GameControllBattleNew::soldierCries(std::string_view text, double seconds) {
  _talking(Speaker::Soldier, text, callback(this, [this] { m_script.setNextStep(); }), seconds);
}

void GameControllBattleNew::announceLessons() { WndGuideStart::openWnd(); }

void GameControllBattleNew::teachWalking() {
  hud().setCompassVisible(true);
  CellCompass::getInstance()->setNewTeaching(LangMgr::get("TEXT_NEWTEACHING_COMPASS"));
}

void GameControllBattleNew::teachShooting() {
  hud().setCompassVisible(true);
  hud().setOperationVisible(true);
  CellOperation& pad = *CellOperation::getInstance();
  pad.chageCompassButton();
  pad.setNewTeachingShot(LangMgr::get("TEXT_NEWTEACHING_OPERATION"));
}

void GameControllBattleNew::teachSkill() {
  CellOperation::getInstance()->setNewTeachingSkill(LangMgr::get("TEXT_NEWTEACHING_MISSILE"));
}

// ---- what the script does to the battle

void GameControllBattleNew::holdSoldier() {
  Role::current()->attackStop();
  Role::current()->stand();
}

// Before the controls go he is stopped, so that a walk or a burst the player has begun does not
// run on without him.
void GameControllBattleNew::canControl(bool can) {
  if (!can) holdSoldier();
  setControlsVisible(can);
  world().role->m_bUpdateCamera = can;
  world().camera.m_bSmoothly = false;
}

void GameControllBattleNew::killHitbackPet(int group) {
  Role& soldier = *Role::current();
  const auto& pets = soldier.m_tPetManager.m_tPetList;
  // A soldier without a pet is named as the attacker himself. The cast gives both branches the one
  // type Actor*.
  Actor* attacker = pets.empty() ? static_cast<Actor*>(&soldier) : pets.front().get();
  world().sprites.forEach<NewTeachingEnemy>([&](NewTeachingEnemy& zombie) {
    if (zombie.m_nEnemyGroupID != group) return;
    // The number is only shown: it is the zombie's full health, as a critical hit. toDie() kills
    // it whatever health it has left.
    AttackEffect::showJumpString(zombie,
                                 {.tAttacker = attacker, .nAtt = zombie.getPro(PRO_MAX_HP), .bIsCri = true});
    zombie.toDie();
  });
}

/// Only the boss is left, and the soldier is well inside its yard.
bool GameControllBattleNew::checkLighthouseCanFallDown() const {
  // Both limits are strict: at (1479, 1341) it may fall, at (1480, 1341) or (1479, 1340) not yet.
  const Point here = world().role->m_position;
  return m_nEnemyNum == 1 && here.y > 1340 && here.x < 1480;
}

bool GameControllBattleNew::checkBossShow() const { return world().role->m_position.y > 1530; }

void GameControllBattleNew::showLightPower() {
  // Kept in energyRing_, because fighterBombProcess() has to take it away again. The script
  // therefore calls this one first.
  energyRing_ = Effects::addLayout(world().map.getObjLayer(), "ani_effect_par042_1",
                                   cast().m_boss->m_position + Point{0, 30}, GameMap::Z_ORDER_HIT_EFFECT);
}

void GameControllBattleNew::fighterBombProcess() {
  Effects::remove(energyRing_);
  cast().m_boss->setState(ST_DIE);
  shakeScreen(0.02, 70);
}

// ---- the end: the town, whichever it is

void GameControllBattleNew::spriteDie(GameSprite& sprite) {
  // The count is read after Super has dealt with the death.
  Super::spriteDie(sprite);
  if (m_nEnemyNum == 0) battleEnd(BT_END_BATTLE_WIN);
}

/// The server hears only of a win; any other player gets the battle again when he next logs in.
void GameControllBattleNew::goToResultPanel(bool cleared, bool late) {
  // The reports go out before the way to the town is taken, since that leaves this battle behind.
  Super::goToResultPanel(cleared, late);
  BattleReport::ended(cleared);
  if (cleared) {
    PostPlayerEvent::postEvent(PostPlayerEvent::event_NewBattleSendSettle);
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::POINTS_SendNewTeaching, table());
  }
  roleDisappearCallback();
}

void GameControllBattleNew::roleDisappearCallback() { LoginProcess::goTownFromNewTeach(); }
