#include "Scenes/PlayerController.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/State/GlobalData.h"
#include "UI/BattleHud/CellBattleChangeGun.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Talk/WndTalking.h"
#include "core/registry.h"
#include "platform/io/json.h"
#include "platform/ui/containers.h"
#include "platform/ui/touch.h"

PlayerController::TutorialRights PlayerController::tutorialRights;

namespace {
using PlayerController::tutorialRights;

ON_LOAD(NamedFunctions::add("PlayerController:responseOnButtonDown",
                            callback<&PlayerController::responseOnButtonDown>());
        NamedFunctions::add("PlayerController:responseOnButtonUp",
                            callback<&PlayerController::responseOnButtonUp>());
        NamedFunctions::add("PlayerController:responseOnButtonPressure",
                            callback<&PlayerController::responseOnButtonPressure>());
        NamedFunctions::add("PlayerController:responseLeftStick",
                            callback<&PlayerController::responseLeftStick>());
        NamedFunctions::add("PlayerController:responseRightStick",
                            callback<&PlayerController::responseRightStick>());)

// ---- who may act

Fighter* fighter() { return dynamic_cast<Fighter*>(SpriteManage::getRole()); }
bool isTutorial() { return SpriteManage::getCurGameCtrl()->m_bNewTeaching; }

/// The battle's result is on the screen.
bool isSettled() {
  for (auto window :
       {"WndArenaResult", "WndBattleFailed", "WndBattleResultCharType", "WndBattleResultStarType"})
    if (GlobalFunc::getWndParentNode().getChildElement(window)) return true;
  return false;
}

enum class Gate { Open, Paused, Closed };
Gate gate() {
  const GameControllBase* controller = SpriteManage::getCurGameCtrl();
  if (!controller || !SpriteManage::getRole()) return Gate::Closed;
  if (controller->m_bPause) return Gate::Paused;
  bool isBusy = GlobalData.m_tTeach.m_bTeach || WndTalking::isExist() || isSettled();
  return isBusy ? Gate::Closed : Gate::Open;
}

/// In a pause actions are still passed on; the soldier knows what to do with them. The scripted battle pauses
/// to wait for one of them.
bool mayAct(bool tutorialAllows) {
  Gate now = gate();
  return now == Gate::Open || (now == Gate::Paused && (!isTutorial() || tutorialAllows));
}
bool isAwaited() { return gate() == Gate::Paused && isTutorial(); }

// ---- what it does

void roleMove(double angle) {
  if (!mayAct(tutorialRights.m_bHandleSdkCanMove)) return;
  if (isAwaited() && CellCompass::getInstance()) CellCompass::getInstance()->newTeachingTouch();
  if (GlobalFunc::isSceneCovered() || !CellCompass::getVisible()) return;
  SpriteManage::getRole()->move(angle);
  SpriteManage::getRole()->setShowAutoRoute(false);
}

void roleStop() {
  if (gate() == Gate::Open) SpriteManage::getRole()->stand();
}

/// With manual aim he shoots towards the angle, and without one where he faces.
void roleAttack(ShotMode mode, std::optional<double> angle = {}) {
  CellOperation* pad = CellOperation::getInstance();
  Fighter* soldier = fighter();
  if (!pad || !soldier || !mayAct(tutorialRights.m_bHandleSdkCanShot)) return;
  if (isTutorial() && !tutorialRights.m_bHandleSdkCanShot) return;
  if (isAwaited() && pad->isTeachingShot()) pad->newTeachingTouch();
  soldier->setShotMode(mode);
  if (angle) soldier->setFaceAngle(*angle);
  pad->roleAttack();
}

void roleStopAttack() {
  if (gate() == Gate::Open && CellOperation::getInstance()) CellOperation::getInstance()->roleAttackStop();
}

void playSkill(int button) {
  CellOperation* pad = CellOperation::getInstance();
  if (!pad || !mayAct(tutorialRights.m_bHandleSdkCanSkill)) return;
  if (isAwaited() && button == 1 && pad->isTeachingSkill()) pad->newTeachingTouch();
  pad->playSkillByHandShank(button);
}

void callFriend() {
  if (gate() == Gate::Open && !isTutorial() && CellOperation::getInstance())
    CellOperation::getInstance()->callFriHelpByHandShank();
}

void changeGun() {
  if (Fighter* soldier = fighter()) soldier->notifyChangeGun();
}

void pauseGame() {
  if (gate() != Gate::Open || !SpriteManage::isInBattleSceneEx()) return;
  bool isTaught = getRunningFrame()->getChildElement("con_TeachingFinger") ||
                  (isTutorial() && !tutorialRights.m_bHandleSdkCanMove);
  if (!isTaught) WndBattlePause::openWnd();
}

void resumeGame() {
  if (SpriteManage::isInBattleSceneEx() && WndBattlePause::isExist())
    WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
}

// ---- the cross; held keys stay so from one scene to the next

struct {
  bool up = false, down = false, left = false, right = false;
} held;

bool setCross(std::string_view key, bool down) {
  bool* direction = key == "Up"      ? &held.up
                    : key == "Down"  ? &held.down
                    : key == "Left"  ? &held.left
                    : key == "Right" ? &held.right
                                     : nullptr;
  if (!direction) return false;
  *direction = down;
  int count = held.up + held.down + held.left + held.right;
  int x = held.right - held.left, y = held.up - held.down;
  if (count == 0 || count == 4) {
    if (Soldier* role = SpriteManage::getRole()) role->stand();
  } else if (x != 0 || y != 0) {
    roleMove(angleOf({double(x), double(y)}));
  }
  return true;
}

// ---- events

/// Every event is logged. Null for a text that is no object.
Ref<Table> read(const char* handler, std::string_view event) {
  xlog("PlayerController:" + std::string(handler), event);
  return tryParseJson(event).tableOrNull();
}

/// 0, 0 when it was let go; none for a damaged text.
std::optional<Point> readStick(const char* handler, std::string_view event) {
  Ref<Table> stick = read(handler, event);
  if (!stick) return {};
  Value x = stick->get("x").toNumber(), y = stick->get("y").toNumber();
  if (!x.isNumber() || !y.isNumber()) return {};
  return Point{x.number(), y.number()};
}
}  // namespace

void PlayerController::responseOnButtonDown(std::string_view event) {
  Ref<Table> button = read("responseOnButtonDown", event);
  std::string key = button ? button->get("Key").textOr("") : "";
  if (setCross(key, true)) return;
  if (key == "A") playSkill(4);
  if (key == "B") playSkill(1);
  if (key == "X") playSkill(3);
  if (key == "Y") playSkill(2);
  if (key == "R1") playSkill(5);
  if (key == "L1") callFriend();
  if (key == "Back") pauseGame();
  if (key == "Start") resumeGame();
}

void PlayerController::responseOnButtonUp(std::string_view event) {
  Ref<Table> button = read("responseOnButtonUp", event);
  std::string key = button ? button->get("Key").textOr("") : "";
  if (!setCross(key, false) && key == "R1") roleStopAttack();
}

void PlayerController::responseOnButtonPressure(std::string_view event) {
  constexpr double pulled = 0.2;
  static bool isArmed = false;  // the gun trigger has been let go since the last change
  Ref<Table> button = read("responseOnButtonPressure", event);
  Value pressure = button ? button->get("Pressure").toNumber() : nil;
  if (!pressure.isNumber()) return;
  bool isPulled = pressure.number() > pulled;
  if (button->get("Key") == "L2") {
    if (isPulled && isArmed) changeGun();
    isArmed = !isPulled;
  } else if (button->get("Key") == "R2") {
    isPulled ? roleAttack(ShotMode::Auto) : roleStopAttack();
  }
}

void PlayerController::responseLeftStick(std::string_view event) {
  auto stick = readStick("responseLeftStick", event);
  if (!stick) return;
  *stick == Point{} ? roleStop() : roleMove(angleOf(*stick));
}

void PlayerController::responseRightStick(std::string_view event) {
  auto stick = readStick("responseRightStick", event);
  if (!stick || !SpriteManage::isInBattleSceneEx()) return;
  *stick == Point{} ? roleStopAttack() : roleAttack(ShotMode::Manual, angleOf(*stick));
}

void PlayerController::responseOnKey(int key, bool isDown) {
  CellOperation* pad = CellOperation::getInstance();
  if (!pad) return;
  if (key == ' ' && !isDown) pad->roleAttackStop();
  if (!isDown) return;
  if (key == Keyboard::escape) WndBattlePause::isExist() ? resumeGame() : pauseGame();
  // What no finger could reach now has no key either.
  if (!pad->root().getVisible() || WndBattlePause::isExist() || GlobalFunc::isSceneCovered()) return;
  if (key == ' ') roleAttack(CellOperation::aimsHimself() ? ShotMode::Manual : ShotMode::Auto);
  if (const HXUIElement* button = pad->getSkillConByIndex(key - '0');
      button && button->getVisible() && pad->_getSkillButtonCon().getVisible())
    playSkill(key - '0');
  if (key == 'F') callFriend();
  if (auto* guns = CellBattleChangeGun::getInstance(); guns && key == 'Q' && gate() == Gate::Open)
    guns->onChangeGun();
}
