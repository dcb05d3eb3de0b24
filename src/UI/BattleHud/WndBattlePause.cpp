#include "UI/BattleHud/WndBattlePause.h"

#include "Battle/Scene/GameController.h"
#include "Battle/Scene/SpriteManage.h"
#include "Global/AudioMgr.h"
#include "core/registry.h"
#include "platform/widgets.h"

SCP_METHODS(WndBattlePause, onGoOn, onQuit, onMusic, onEffects)

OFFER(WndBattlePause, openWnd, isExist)

void WndBattlePause::openWnd() {
  if (isExist()) return;
  if (GameController* battle = SpriteManage::getCurGameCtrl()) battle->pause();
  open();
}

void WndBattlePause::onOpen() {
  child<HXUICheckBox>("checkMusic").setIndex(AudioMgr::getIsMusicOpened());
  child<HXUICheckBox>("checkEffects").setIndex(AudioMgr::getIsEffectOpened());
}

void WndBattlePause::dismiss(int answer) {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_OTHER_CLICK, false);
  remove();
  Ref<GameController> battle = SpriteManage::getCurGameCtrl();
  if (!battle) return;
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
    battle->resume();
  else
    battle->exitBattle();
}

void WndBattlePause::onMusic() {
  AudioMgr::setMusicOpen(child<HXUICheckBox>("checkMusic").getIndex() == 1);
  GlobalFunc::writeAudioConf();
}

void WndBattlePause::onEffects() {
  AudioMgr::setEffectOpen(child<HXUICheckBox>("checkEffects").getIndex() == 1);
  GlobalFunc::writeAudioConf();
}
