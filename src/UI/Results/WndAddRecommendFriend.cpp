#include "UI/Results/WndAddRecommendFriend.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Stages/StageView.h"

SCP_METHODS(WndAddRecommendFriend, _onAdd)

WndAddRecommendFriend::WndAddRecommendFriend(Ref<Table> helper)
    : PopUp({.closeAfter = 0.3,
             .panel = "conWndAddRecommendFriend",
             .flyIn = Fly{{0, 0.5}},
             .flyOut = Fly{{1, 0.5}}}),
      m_tData(std::move(helper)) {}

void WndAddRecommendFriend::onOpen() {
  AudioMgr::playClick();
  setText("ttfAddFriendTip", LangMgr::get("TEXT_FRIEND_ISADD"));
  StageView::showHelper(*this, *m_tData, {"img_Icon", "txt_UserName", "atlasTxt_Level", "atlasTxt_Power"});
}

void WndAddRecommendFriend::_onAdd() {
  AudioMgr::playClick();
  if (!chkClickInterval(1)) return;
  ask(ProtocolDefine::FRIEND_AddFriend,
      {{"vnPlayerId", list({m_tData->get("playerId")})}, {"vbIsRobot", list({m_tData->get("isRobot")})}},
      [this](const Table& reply) { parse_FRIEND_AddFriendOk(reply); });
}

void WndAddRecommendFriend::parse_FRIEND_AddFriendOk(const Table& reply) {
  Tips::notice(reply["sMessage"].text());
  GlobalData.m_tPointAddFriendList[m_tData->get("playerId").integer()] = true;
  onClose();
}

void WndAddRecommendFriend::onClose() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_CLOSE, false);
  close();
}
