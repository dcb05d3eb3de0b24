#include "UI/BattleHud/CellCompass.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/GlobalData.h"
#include "UI/BattleHud/KeyCaps.h"
#include "UI/BattleHud/Knob.h"
#include "UI/BattleHud/WithinReach.h"
#include "platform/ui/touch.h"

SCP_METHODS(CellCompass, onTick)

namespace {
Weak<CellCompass> shown;
}

CellCompass* CellCompass::getInstance() { return shown.get(); }
bool CellCompass::getVisible() { return shown && shown->root().getVisible(); }

void CellCompass::onOpen() {
  shown = this;
  showKeyCaps(root());
  child<HXUITouchLayer>("touchStick").setSingleTouchHandler(callback<&CellCompass::onTouch>(this));
  root().enableSchedule("onTick");
}

void CellCompass::onClosed() { shown = nullptr; }

void CellCompass::steer(std::optional<Point> way) {
  if (!shown) return;
  shown->m_way = way;
  if (way && isWithinReach(*getInstance())) shown->newTeachingTouch();
}

/// One finger holds it; others go to what lies below.
bool CellCompass::onTouch(std::string_view event, double x, double y) {
  if (event == "began" && std::exchange(m_bHeld, true)) return false;
  m_bHeld = event == "began" || event == "moved";
  if (m_bHeld) {
    steer(pullKnob(child("conBase"), child("imgKnob"), 62, {x, y}));
  } else {
    steer({});
    child("imgKnob").setRelativePosition({0.5, 0.5});
  }
  return true;
}

void CellCompass::onTick() {
  Soldier* role = SpriteManage::getRole();
  if (!role) return;
  const bool inBattle = SpriteManage::isInBattleSceneEx();
  if (inBattle && !m_bHeld && isWithinReach(*this))  // in a town it would end a guided walk
    Touch::offerTo(child<HXUITouchLayer>("touchStick"));
  const bool steers = m_way && isWithinReach(*this);
  if (steers) newTeachingTouch();
  if (steers && *m_way != Point{})
    role->move(angleOf(*m_way));
  else if (steers || m_bSteers)
    role->stand();
  m_bSteers = steers;
  if (steers && !inBattle) GlobalData.m_bTaskGuide = false;  // the player takes over
}

void CellCompass::setNewTeaching(std::string_view text) {
  m_hint = CellControlHint::point(*this, child("conBase"), text);
  onTick();  // who walks already needs no hint
}

void CellCompass::newTeachingTouch() {
  Ref<CellControlHint> hint = std::exchange(m_hint, nullptr);
  if (!hint) return;
  hint->followed();
  if (GameControllBase* battle = SpriteManage::getCurGameCtrl()) battle->endLesson();
}
