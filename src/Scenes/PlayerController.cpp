/*
 * Turns gamepad events and keys into calls on the battle's on-screen controls. The gamepad
 * handlers are registered by name at load and get JSON texts; read logs and parses each one, and a
 * damaged text changes nothing. Skills, the friend, the gun change and the pause first check that
 * a control is within reach, while steering and firing go straight to CellCompass and
 * CellOperation. Two things outlast an event: the held cross keys, and whether the gun trigger is
 * armed.
 */
#include "Scenes/PlayerController.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Debug/DebugUnit.h"
#include "UI/BattleHud/CellBattleChangeGun.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WithinReach.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "core/registry.h"
#include "platform/io/json.h"
#include "platform/ui/touch.h"

namespace {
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

/// Null where its controls show nowhere, or a finger couldn't use them now.
CellOperation* padInReach() {
  CellOperation* shown = CellOperation::getInstance();
  return shown && isWithinReach(*shown) ? shown : nullptr;
}

void playSkill(int slot) {
  if (CellOperation* pad = padInReach()) pad->playSkillByHandShank(slot);
}

void callFriend() {
  if (CellOperation* pad = padInReach()) pad->callFriHelpByHandShank();
}

// Needs the gun cell and also a pad within reach; the reach of the gun cell itself isn't tested.
void changeGun() {
  if (auto* guns = CellBattleChangeGun::getInstance(); guns && padInReach()) guns->onChangeGun();
}

void pauseGame() {
  const CellCompass* stick = CellCompass::getInstance();
  const GameControllBase* battle = SpriteManage::getCurGameCtrl();
  // The scene is tested first because battle is dereferenced last, with no null test of its own. A
  // battle already paused opens no second window.
  if (SpriteManage::isInBattleSceneEx() && stick && isWithinReach(*stick) && !battle->isPaused())
    WndBattlePause::openWnd();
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
  const int count = held.up + held.down + held.left + held.right;
  // Opposite keys cancel out: up and right give (1, 1), and holding left as well gives (0, 1).
  const Point way{double(held.right - held.left), double(held.up - held.down)};
  const bool areOpposite = count == 2 && way == Point{};  // he goes on as before
  // When the last key is let go, count is 0 and steer gets an empty optional, the same as for a
  // stick let go.
  if (!areOpposite) CellCompass::steer(count ? std::optional(way) : std::nullopt);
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
  // One missing coordinate drops the whole event, so the last steering or aim stays instead of
  // being taken for a release.
  if (!x.isNumber() || !y.isNumber()) return {};
  return Point{x.number(), y.number()};
}
}  // namespace

void PlayerController::responseOnButtonDown(std::string_view event) {
  Ref<Table> button = read("responseOnButtonDown", event);
  std::string key = button ? button->get("Key").textOr("") : "";
  // The cross is handled first and ends the event. An unreadable text leaves key empty, which
  // matches none of the branches.
  if (setCross(key, true)) return;
  if (key == "A") playSkill(4);
  if (key == "B") playSkill(1);
  if (key == "X") playSkill(3);
  if (key == "Y") playSkill(2);
  if (key == "R1") playSkill(5);
  if (key == "L1") callFriend();
  if (key == "Back") pauseGame();
  if (key == "Start" && WndBattlePause::isExist())
    WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
}

void PlayerController::responseOnButtonUp(std::string_view event) {
  Ref<Table> button = read("responseOnButtonUp", event);
  std::string key = button ? button->get("Key").textOr("") : "";
  // Pressing R1 plays skill 5, and letting go of it releases the trigger. Apart from the cross, no
  // other button does anything on its release.
  if (!setCross(key, false) && key == "R1") CellOperation::releaseTrigger();
}

void PlayerController::responseOnButtonPressure(std::string_view event) {
  constexpr double pulled = 0.2;
  static bool isArmed = false;  // the gun trigger has been let go since the last change
  Ref<Table> button = read("responseOnButtonPressure", event);
  Value pressure = button ? button->get("Pressure").toNumber() : nil;
  if (!pressure.isNumber()) return;
  bool isPulled = pressure.number() > pulled;
  if (button->get("Key") == "L2") {
    // Pressure is reported repeatedly, so one pull must change the gun once. For 0.1, 0.5, 0.9,
    // 0.1, 0.6 the gun changes at 0.5 and at 0.6. As isArmed starts false, a report of 0.2 or less
    // has to come first.
    if (isPulled && isArmed) changeGun();
    isArmed = !isPulled;
  } else if (button->get("Key") == "R2") {
    // There is no arming here: each report above 0.2 pulls the trigger again, and the first one at
    // or below it lets go.
    isPulled ? CellOperation::pullTrigger(ShotMode::Auto) : CellOperation::releaseTrigger();
  }
}

void PlayerController::responseLeftStick(std::string_view event) {
  if (auto stick = readStick("responseLeftStick", event))
    CellCompass::steer(*stick == Point{} ? std::nullopt : stick);
}

void PlayerController::responseRightStick(std::string_view event) {
  if (auto stick = readStick("responseRightStick", event))
    *stick == Point{} ? CellOperation::releaseTrigger()
                      : CellOperation::pullTrigger(ShotMode::Manual, angleOf(*stick));
}

void PlayerController::responseOnKey(int key, bool isDown) {
  // Space is handled on both press and release; the keys below act on the press alone.
  if (key == ' ')
    isDown ? CellOperation::pullTrigger(CellOperation::aimsHimself() ? ShotMode::Manual : ShotMode::Auto)
           : CellOperation::releaseTrigger();
  if (!isDown) return;
  if (key == Keyboard::escape) pauseGame();
  if (key >= '1' && key <= '9') playSkill(key - '0');
  if (key == 'F') callFriend();
  if (key == 'Q') changeGun();
}
