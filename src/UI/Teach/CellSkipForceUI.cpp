#include "UI/Teach/CellSkipForceUI.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/State/GlobalData.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/BattleHud/CellControlHint.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/Teach/CellTeach.h"

SCP_METHODS(CellSkipForceUI, onTick, onSkip)

void CellSkipForceUI::addTo(HXUIElement& scene) {
  if (!GlobalFunc::chkCanShowSkipUIForce()) return;
  constexpr int aboveTutorials = 500;
  scene.addChild(createElement().element, aboveTutorials);
}

void CellSkipForceUI::onOpen() { root().enableSchedule("onTick", 0.2); }

void CellSkipForceUI::onTick() {
  show("btnSkip", GlobalData.m_tTeach.m_bTeach || CellControlHint::isShown());
}

void CellSkipForceUI::onSkip() {
  GlobalData.m_bTaskGuide = false;
  CellTeach::closeTeach();
  if (CellOperation* pad = CellOperation::getInstance()) pad->newTeachingTouch();
  if (CellCompass* stick = CellCompass::getInstance()) stick->newTeachingTouch();
  onTick();
}
