#include "app/beginner.h"

#include <algorithm>

#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/Camera.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Scenes/Modes/GameControllBattleNew.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellControlHint.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/WndGuideStart.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"

namespace {
using Driver::middleOf;

Point stick() { return middleOf(*CellCompass::getInstance()->root().getChildElement("conBase_CellCompass")); }
Point trigger() {
  return middleOf(*CellOperation::getInstance()->root().getChildElement("conFire_CellOperation"));
}

void followHint() {
  const CellOperation& pad = *CellOperation::getInstance();
  Driver::tap(pad.isTeachingSkill()  ? middleOf(*pad.getSkillConByIndex(1))
              : pad.isTeachingShot() ? trigger()
                                     : stick());
}

bool seesMonster() {
  return std::ranges::any_of(world().sprites.getActiveMonsterList(), [](const Actor* monster) {
    return monster->canBeAttack() && world().camera.isSpriteInCamera(monster->m_position);
  });
}
}  // namespace

void Beginner::play() {
  constexpr int framesToRead = 20;
  if (!WndTalking::isExist() && !WndGuideStart::isExist() && !CellControlHint::isShown()) {
    framesWaited_ = 0;
    return fight();
  }
  letGo();
  if (++framesWaited_ % framesToRead != 0) return;
  if (CellControlHint::isShown())
    followHint();
  else
    Driver::tap(WndTalking::isExist() ? "txtTalk_WndTalking" : "btnStart_WndGuideStart");
}

void Beginner::letGo() {
  left_.put({});
  right_.put({});
}

void Beginner::fight() {
  const GameControllBattleNew* battle = GameControllBattleNew::current();
  const bool hasControls = battle && battle->m_script.m_nStep > 0 && CellCompass::getVisible();
  const auto target = hasControls ? battle->guideTarget() : std::nullopt;
  if (target)
    left_.put(stick() +
              BattleUtil::direction(BattleUtil::GetAngleBetweenPoint(world().role->m_position, *target)) *
                  50);
  else
    left_.put({});
  right_.put(hasControls && seesMonster() ? std::optional(trigger()) : std::nullopt);
}

void Beginner::Finger::put(std::optional<Point> at) {
  const bool wasDown = std::exchange(isDown, at.has_value());
  if (at) wasDown ? Touch::move(id, *at) : Touch::begin(id, *at);
  if (!at && wasDown) Touch::cancel(id);
}
