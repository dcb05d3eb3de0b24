#include "UI/Stages/WndCallFriendIntoBattle.h"

#include "Battle/World/TownScene.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/StageStart.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndPopupBox.h"
#include "UI/Pay/WndPay.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Stages/StageView.h"
#include "UI/Stages/WndPointDetail.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndCallFriendIntoBattle, onBeginBattle, onBegainBattleNoFri)
SCP_METHODS(CellCallFriendIntoBattle, _onSelectFriendBegin, _onCheakPlayerInfo)

namespace {
using namespace GlobalDefine::tAudioDefine;
using MapProcess::friendHelp;

// For tutorials.
ON_LOAD(NamedFunctions::add("WndCallFriendIntoBattle:getBeginBattleBtnPos",
                            callback([] { return WndCallFriendIntoBattle::getPosition("con_BtnFightNow"); }));
        NamedFunctions::add("WndCallFriendIntoBattle:passStep",
                            callback([](const Value& needsFriend) { return needsFriend != 1; }));)
}  // namespace

void WndCallFriendIntoBattle::onOpenWnd() {
  if (!isExist()) open();
}

void WndCallFriendIntoBattle::onOpen() {
  AudioMgr::playEffectMusic(CURRENT_FANYE, false);
  if (friendHelp().m_tFriendListData) return initUi();
  regOne<&WndCallFriendIntoBattle::parse_POINTS_GetFriendCheerListOk>(
      ProtocolDefine::POINTS_GetFriendCheerListOk);
  send(ProtocolDefine::POINTS_GetFriendCheerList);
}

void WndCallFriendIntoBattle::onClose() {
  AudioMgr::playEffectMusic(CURRENT_CLOSE, false);
  if (chkClickInterval(3)) remove();
}

void WndCallFriendIntoBattle::parse_POINTS_GetFriendCheerListOk(Table& reply) {
  friendHelp() = {StageStart::assistRows(reply), reply["nFriendUseNum"].integer(),
                  reply["nFriendMaxNum"].integer()};
  if (friendHelp().m_tFriendListData->empty()) CellTeach::nextTeach();  // there is nobody to point at
  initUi();
}

void WndCallFriendIntoBattle::initUi() {
  const int allowed = std::max(0, friendHelp().m_nFriendMaxNum.value_or(0));
  const int used = std::clamp(friendHelp().m_nFriendUseNum.value_or(0), 0, allowed);
  setText("textSurplusCount_WndCallFriendIntoBattl",
          LangMgr::format("TEXT_INVITE_FRIEND_BATTLECOUNT", allowed - used, allowed));
  m_tCurSelCell = nullptr;  // a list that is asked for anew has new rows
  addRowsOneByOne("tableCon_FriendList", friendHelp().m_tFriendListData, newCell<CellCallFriendIntoBattle>,
                  0.08, [this](Cell& row, int place) {
                    if (place > 0) return;
                    select(static_cast<CellCallFriendIntoBattle&>(row));
                    CellTeach::nextTeach();
                  });
  Util::setCanClose(m_guard, 0.3);
}

void WndCallFriendIntoBattle::select(CellCallFriendIntoBattle& row) {
  AudioMgr::playClick();
  CellCallFriendIntoBattle* before = m_tCurSelCell.get();
  if (before) before->setCellStatus(false);
  m_tCurSelCell = before == &row ? nullptr : &row;
  if (m_tCurSelCell) row.setCellStatus(true);
}

// ---- the start

bool WndCallFriendIntoBattle::chkFightTap() {
  AudioMgr::playEffectMusic(BUTTON_ENTER_FIGHT, false);
  return chkClickInterval(1);
}

void WndCallFriendIntoBattle::onBeginBattle() {
  if (!chkFightTap()) return;
  if (friendHelp().m_nFriendMaxNum && friendHelp().m_nFriendUseNum >= friendHelp().m_nFriendMaxNum)
    return explainUsedUp();
  WndPointDetail::requestBattleNow(m_tCurSelCell ? m_tCurSelCell->helper() : nullptr);
}

void WndCallFriendIntoBattle::onBegainBattleNoFri() {
  if (chkFightTap()) WndPointDetail::requestBattleNow();
}

void WndCallFriendIntoBattle::explainUsedUp() {
  if (ThePlayer::vipLevel() >= GlobalData.m_tSysSetUp->get("nVipMaxLevel").integerOr(0))
    return Tips::notice(LangMgr::get("PAY_VIPFRIENDBATTLE_END"));
  WndPay::openShopWithTip(LangMgr::get("PAY_VIPFRIENDBATTLE"), callback(this, [this](int answer) {
                            if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
                              remove();
                            else if (m_root)
                              onBegainBattleNoFri();
                          }));
}

// ---- a row

void CellCallFriendIntoBattle::updateUICell() {
  StageView::showHelper(*this, m_tDataIn.table(),
                        {"imgPlayerHead", "txtStroke_UserName", "atlasTxt_Level", "txt_BattlePowerNum"});
  if (!m_tDataIn["isFriend"].truthy())
    child<HXUIImage>("imgRecommend").setFile("common/other/recommend_tuijian.png");
  auto [element, gun] = CellEquipment::createElement();
  gun->setWndData(0.9, m_tDataIn["tGunData"], GlobalDefine::ItemWndType::USEGUN,
                  callback<&WndPopupBox::showOther>(), m_tDataIn["tGunData"]);
  gun->setGun();
  child("conGun").addChild(element);
}

void CellCallFriendIntoBattle::setCellStatus(bool isSelected) {
  constexpr Color black{0, 0, 0}, white{255, 255, 255};
  show("con_BgSel", isSelected);
  show("con_BgNormal", !isSelected);
  auto& name = child<HXUIStrokeTTF>("txtStroke_UserName");
  name.setColor(isSelected ? black : white);
  name.setStrokeColor(isSelected ? white : black);
}

void CellCallFriendIntoBattle::_onSelectFriendBegin() { parent<WndCallFriendIntoBattle>()->select(*this); }

void CellCallFriendIntoBattle::_onCheakPlayerInfo() {
  if (!TownScene::current()) return;
  WndPlayerInformation::openOtherPlayInfoWnd(m_tDataIn["playerId"].integer(), nil,
                                             m_tDataIn["isRobot"].truthy(), nil);
}
