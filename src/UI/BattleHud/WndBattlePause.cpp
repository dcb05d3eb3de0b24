#include "UI/BattleHud/WndBattlePause.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Device/AudioMgr.h"
#include "UI/SetUp/WndSetUp.h"
#include "core/registry.h"

SCP_METHODS(WndBattlePause, onGoOn, onQuit)

OFFER(WndBattlePause, openWnd, isExist)

void WndBattlePause::openWnd() {
  if (isExist()) return;
  if (GameControllBase* battle = SpriteManage::getCurGameCtrl()) battle->pause();
  open();
}

void WndBattlePause::onOpen() { child("conAudio").addChild(CellAudioSwitches::createElement().element); }

void WndBattlePause::dismiss(int answer) {
  AudioMgr::playClick();
  remove();
  Ref<GameControllBase> battle = SpriteManage::getCurGameCtrl();
  if (!battle) return;
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
    battle->resume();
  else
    battle->exitBattle();
}
