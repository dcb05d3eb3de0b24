#include "UI/Results/WndBattleResultStarType.h"

#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Results/WndAddRecommendFriend.h"
#include "UI/Stages/StageView.h"
#include "UI/Stages/WndPointDetail.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndBattleResultStarType, _runProg, _setMaterialCon, onTouchBox)

namespace {
/// Who has helped in this battle, if he is no friend and has not been asked to become one.
Value strangerWhoHelped() {
  const GameControllBase* battle = SpriteManage::getCurGameCtrl();
  const Value helper = battle ? battle->inf().m_tBattleData->get("tInviteFrindData") : nil;
  if (!helper.isTable() || !helper["playerId"].isNumber() || helper["isFriend"].truthy()) return nil;
  return GlobalData.m_tPointAddFriendList.contains(helper["playerId"].integer()) ? nil : helper;
}
}  // namespace

void WndBattleResultStarType::onOpenWnd(const Ref<Table>& tFallItem, const Ref<Table>& tResultInfo,
                                        std::string_view sType) {
  if (isExist()) return;
  open(tFallItem ? tFallItem : list(), tResultInfo,
       sType == "EXTREME" ? Extreme
       : sType == "ELITE" ? Elite
                          : Normal);
}

void WndBattleResultStarType::onOpen() {
  queueFollowUps();
  endControls();
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::EFFECT_FIGHT_WIN, false);
  child<HXUIFrameElement>("conStarDes").ShowFrameElement(m_kind);
  if (m_kind == Extreme) showCondition("", 1);
  for (int number = 1; m_kind == Normal && number <= 3; ++number)
    showCondition(std::to_string(number), number);
  showExperience(*m_tResultInfo);
  showStatistics();
  drawChest();
}

void WndBattleResultStarType::onClosed() { GlobalFuncOrder::reSetRecordSpecial(); }

void WndBattleResultStarType::showCondition(const std::string& row, int number) {
  auto entry = [&](std::string_view name) {
    const Table* all = m_tResultInfo->has(name) ? m_tResultInfo->get(name).tableOrNull() : nullptr;
    return all ? all->get(number) : nil;
  };
  StageView::showCondition(*this, "imgStar" + row, "ttfStar" + row, entry("vsFinishContent"),
                           entry("vbFinishStatus").truthy());
}

// ---- what follows, one after the other

void WndBattleResultStarType::queueFollowUps() {
  using GlobalFuncOrder::insertRecordSpecial;
  if (const Value stranger = strangerWhoHelped(); stranger.isTable())
    insertRecordSpecial({.sName = "WndAddRecommendFriend.onOpenWnd",
                         .work = callback<&WndAddRecommendFriend::onOpenWnd>(),
                         .DataIn = stranger,
                         .fChkFinish = callback<&WndAddRecommendFriend::isClosed>()});
  if (!GlobalData.m_bNoNotice || WndPointDetail::last().m_bNoNotice)
    insertRecordSpecial({.sName = "chkNoNotice",
                         .work = callback<&WndBattleResultStarType::chkNoNotice>(this),
                         .fChkFinish = callback<&WndShowTip::isClosed>()});
  if (chest() == Chest::Claimable)
    insertRecordSpecial(
        {.sName = "delayChkShowThird", .work = callback<&WndBattleResultStarType::onTouchBox>(this)});
  insertRecordSpecial(
      {.sName = "setCanBackTown", .work = callback<&WndBattleResultStarType::setCanBackTown>(this)});
}

void WndBattleResultStarType::chkNoNotice() {
  if (chest() != Chest::Locked) return;
  StageView::adviseToGrow(LangMgr::get("POINT_NOTICE_TIPS"), "POINT_TXT_NONOTICE",
                          callback([] { GlobalData.m_bNoNotice = true; }));
}

void WndBattleResultStarType::_setMaterialCon() {
  showDrops(*m_tFallItem, callback<&WndBattleResultStarType::_showBackTown>(this));
}

void WndBattleResultStarType::_showBackTown() {
  const int mode = SpriteManage::getCurBattleMode();
  show("btnBackTown");
  show("btnAgain", mode == BT_MODE_NORMAL || mode == BT_MODE_ELITE);
}

void WndBattleResultStarType::setCanBackTown() {
  for (auto button : {"btnBackTown", "btnAgain"}) child(button).setTouchEnable(true);
}

// ---- the chest for three stars

WndBattleResultStarType::Chest WndBattleResultStarType::chest() const {
  if (m_kind != Normal) return Chest::None;
  if (const Table* conditions = m_tResultInfo->get("vbFinishStatus").tableOrNull())
    for (const Value& isMet : conditions->items())
      if (!isMet.truthy()) return Chest::Locked;
  const Record* point = WndPointDetail::stage();
  return point && point->get("IsRecievePointAward").truthy() ? Chest::Claimed : Chest::Claimable;
}

void WndBattleResultStarType::drawChest() {
  if (!m_root || m_kind != Normal) return;
  const Chest state = chest();
  const std::string look = state == Chest::Locked ? "_nor" : state == Chest::Claimed ? "_sel" : "";
  child<HXUIImage>("imgBoxState").setFile("settlement/ico_sanxingbaoxiang" + look + ".png");
  show("conBoxLight", state == Chest::Claimable);
}

void WndBattleResultStarType::onTouchBox() {
  if (chest() != Chest::Claimable) return;
  ProtocolProcessorPOINTS::getRewardInfo(callback<&WndBattleResultStarType::drawChest>(this),
                                         WndPointDetail::last().m_nSectionId,
                                         WndPointDetail::last().m_nPointsId);
}
