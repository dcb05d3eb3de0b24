#include "UI/Item/WndGetReward.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "UI/Item/CellEquipment.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

OFFER(WndGetReward, onOpenGetReward, onCloseGetReward, playGetRewardEffect, isExist)
OFFER(WndThirtyStarReward, onOpenWnd)

SCP_METHODS(WndGetReward, setWndData, onButton)

WndGetReward* WndGetReward::onOpenGetReward() {
  removeOld(instance());
  return open();
}

void WndGetReward::setWndData(const Table& data, Mode mode, const Callback& claim) {
  m_claim = claim;
  setText("txtTitle", LangMgr::get("REWARD_TITLE_" + std::to_string(mode)));
  setText("txtMark", data["sMark"].textOr(LangMgr::get("REWARD_ITEMS")));
  setText("txtButton", LangMgr::get(claim ? "REWARD_CLAIM" : "TEXT_CONFIRM"));
  showGoods(child<HXUITableContainer>("tabGoods"), data["tRewardList"].table());
}

void WndGetReward::playGetRewardEffect(int sound) {
  using namespace GlobalDefine::tAudioDefine;
  AudioMgr::playEffectMusic(sound == 1 ? FIGHT_GET_TREASURE : CURRENT_OTHER_CLICK, false);
}

void WndGetReward::onButton() {
  playGetRewardEffect(0);
  if (!m_claim) return remove();
  if (chkClickInterval(1)) m_claim();
}

void WndGetReward::dismiss(int answer) {
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
    onButton();
  else
    remove();
}

/// Nobody would close it if the claim were refused.
void WndGetReward::dismissUnattended() {
  m_claim();
  remove();
}

// ---- with a title

SCP_METHODS(WndThirtyStarReward, onButton)

void WndThirtyStarReward::onOpenWnd(const Ref<Table>& items, const Value& title, const Callback& claim) {
  removeOld(instance());
  open(items, title, claim);
}

void WndThirtyStarReward::onOpen() {
  showGoods(child<HXUITableContainer>("tabTitle"), *list({m_title}));
  showGoods(child<HXUITableContainer>("tabGoods"), *m_items);
}

void WndThirtyStarReward::dismiss(int answer) {
  if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
    leaveAndCall(m_claim);
  else
    remove();
}
