#include "UI/BattleHud/CellCompass.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/GlobalData.h"
#include "UI/BattleHud/KeyCaps.h"
#include "UI/BattleHud/Knob.h"
#include "core/registry.h"
#include "platform/ui/touch.h"

SCP_METHODS(CellCompass, onTick)

namespace {
Weak<CellCompass> shown;

OFFER(CellCompass, reset)
}  // namespace

CellCompass* CellCompass::getInstance() { return shown.get(); }

void CellCompass::reset() {
  if (shown) shown->letGo();
}

bool CellCompass::getVisible() { return shown && shown->root().getVisible(); }

void CellCompass::onOpen() {
  shown = this;
  showKeyCaps(root());
  child<HXUITouchLayer>("touchStick").setSingleTouchHandler(callback<&CellCompass::onTouch>(this));
  root().enableSchedule("onTick");
}

void CellCompass::onClosed() { shown = nullptr; }

/// One finger holds it; others go to what lies below.
bool CellCompass::onTouch(std::string_view event, double x, double y) {
  if (event == "began") {
    if (m_bHeld) return false;
    m_bHeld = true;
    newTeachingTouch();
    if (SpriteManage::getRole() && !SpriteManage::isInBattleSceneEx()) {  // the player takes over
      GlobalData.m_bTaskGuide = false;
      SpriteManage::getRole()->setShowAutoRoute(false);
    }
  }
  if (!m_bHeld) return true;
  if (event == "ended" || event == "cancelled")
    letGo();
  else
    m_nAngle = pullKnob(child("conBase"), child("imgKnob"), 62, {x, y});
  return true;
}

void CellCompass::onTick() {
  Soldier* role = SpriteManage::getRole();
  if (!m_bHeld || !role) return;
  if (m_nAngle)
    role->move(*m_nAngle);
  else
    role->stand();
}

void CellCompass::letGo() {
  if (!m_bHeld) return;
  m_bHeld = false;
  m_nAngle.reset();
  child("imgKnob").setRelativePosition({0.5, 0.5});
  if (Soldier* role = SpriteManage::getRole()) role->stand();
}

void CellCompass::setNewTeaching(std::string_view text) {
  m_hint = CellControlHint::point(*this, child("conBase"), text);
}

void CellCompass::newTeachingTouch() {
  Ref<CellControlHint> hint = std::exchange(m_hint, nullptr);
  if (!hint) return;
  hint->followed();
  if (GameControllBase* battle = SpriteManage::getCurGameCtrl()) battle->endLesson();
}
