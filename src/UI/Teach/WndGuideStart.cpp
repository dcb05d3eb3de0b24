#include "UI/Teach/WndGuideStart.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "UI/BattleHud/KeyCaps.h"
#include "core/registry.h"

SCP_METHODS(WndGuideStart)

OFFER(WndGuideStart, openWnd)

void WndGuideStart::openWnd() {
  removeOld(instance());
  showKeyCaps(open()->root());
}

WndGuideStart::WndGuideStart() : PopUp({.panel = "conPanel"}) {}

void WndGuideStart::dismiss(int /*answer*/) { close(); }

void WndGuideStart::close() {
  remove();
  if (GameControllBase* battle = SpriteManage::getCurGameCtrl()) battle->endLesson();
}
