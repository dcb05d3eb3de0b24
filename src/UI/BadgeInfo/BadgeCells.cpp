#include "UI/BadgeInfo/BadgeCells.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/BadgeInfo/WndBadgeInfo.h"
#include "UI/Debug/QuickGm.h"
#include "UI/Item/WndChangeEquip.h"
#include "UI/Item/WndGetRareItem.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Task/TaskGuide.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

namespace {
namespace Badge = GlobalDefine::AchievementStatus;
namespace Task = GlobalDefine::AchievementTaskStatus;

/// What opens the locked badge at that position.
std::string unlockHint(int position) {
  constexpr int lastHint = 10;
  if (position < 1 || position > lastHint) return LangMgr::get("BADGE_LOCKED");
  return LangMgr::format("BADGE_UNLOCKEDBY", position + 1);
}

std::string rewardsInMarkup(const Value& items) {
  std::string markup;
  for (const Value& item : items.itemsOrNone()) {
    const std::string icon = item["m_sItemIcon"].textOr("");
    markup.append(icon.find("ico_gun") == icon.npos ? R"(<I P="1" Z="0.3">)" : R"(<I P="1" Z="0.22">)")
        .append(icon)
        .append(R"x(</I><A P="1" IMG="common/num/text_num_orange.png" W="36" H="52" CHAR="(" Z="0.3">+)x")
        .append(item["m_nItemCount"].toText())
        .append("</A>");
  }
  return markup;
}

/// Celebrates an earned badge once the rewards of its last achievement have been seen.
void playAni(const Record& badge) {
  const Ref<Table> item =
      Record::create("ItemBase", table({{"m_sItemName", LangMgr::get("BADGE_ACTIVATED")},
                                        {"m_sItemIcon", badge.get("BadgeIcon")},
                                        {"m_nItemType", GlobalDefine::ItemType::CURRENCY}}));
  const Callback rewardsSeen = callback<&WndGetReward::isClosed>();
  GlobalFuncOrder::insertRecordSpecial(
      {.sName = "WndGetReward.isExist", .bStatus = true, .fChkFinish = rewardsSeen});
  GlobalFuncOrder::insertRecordSpecial(
      {.sName = "CellTabConBadgeInfo.playAni",
       .work = callback([item] { WndGetRareItem::openWnd("RecordAll", item); }),
       .fChkFinish = rewardsSeen});
  GlobalFuncOrder::startRecordSpecial();
}

void checkAllFinished(const Record& badge) {
  const auto isClaimed = [](const Value& task) { return task["m_nTaskStatus"] == Task::COMPLETE; };
  const Table* tasks = badge.get("BadgeTaskList").tableOrNull();  // null until a new list has been looked up
  if (tasks && std::ranges::all_of(tasks->items(), isClaimed)) playAni(badge);
}
}  // namespace

// ---- a badge

SCP_METHODS(CellTabConBadgeInfoChoice, onClick)

void CellTabConBadgeInfoChoice::updateUICell() {
  const WndBadgeInfo* window = parent<WndBadgeInfo>();
  const Record& badge = record();
  const bool isOpen = badge.get("IsActivation").truthy();
  auto& icon = child<HXUIImage>("imgIco");
  icon.setFile(badge.get("BadgeIcon").textOr(""));
  icon.setGrayRender(!isOpen);
  show("txtLocked", !isOpen);
  show("imgSelectedBorder", window && window->selection() == getCellTag());
  updateNew();
  show("imgGrayBg", isOpen && badge.get("Status") == Badge::NOTPASS);
  setText("ttfProcess", LangMgr::format("TEXT_ACHIEVEMENT_PROCESS", badge.get("CurTarget").integerOr(0),
                                        badge.get("TotalTarget").integerOr(0)));
  show("txtOwned", isOpen && badge.get("Status") == Badge::ACTIVATION);
  show("conWear", badge.get("Status") == Badge::COMPLETE);
}

void CellTabConBadgeInfoChoice::updateNew() {
  const Table* dots = GlobalData.m_tIsNew->get("tNewBadgeList").tableOrNull();
  show("imgRedPoint", dots && dots->get(record().get("BadgeId")).truthy());
}

void CellTabConBadgeInfoChoice::onClick() {
  if (!record().get("IsActivation").truthy()) return Tips::notice(unlockHint(getCellTag()));
  if (WndBadgeInfo* window = parent<WndBadgeInfo>()) window->onClickCallBack(getCellTag());
}

SCP_METHODS(CellBadgeBonus)

void CellBadgeBonus::updateUICell() { setText("txtRemark", record().get("Remark")); }

// ---- an achievement

SCP_METHODS(CellTabConBadgeInfo, onGetReward, onGoto)

void CellTabConBadgeInfo::updateUICell() {
  const Record& task = record();
  child<HXUIImage>("imgIcon").setFile(task.get("TaskIcon").textOr(""));
  setText("ttfDescribe", task.get("TaskDesc"));
  setText("freeReward", rewardsInMarkup(task.get("TaskItem")));
  show("btnGoto", task.get("TaskStatus") == Task::ACCEPTED);
  show("btnReward", task.get("TaskStatus") == Task::FINISHED);
  show("imgGetRewardBg", task.get("TaskStatus") == Task::COMPLETE);
}

void CellTabConBadgeInfo::onGetReward() {
  AudioMgr::playClick();
  ask(ProtocolDefine::MEDAL_ReceiveAchievement, {{"nAchievementId", record().get("TaskId")}},
      [this](Table& reply) { parse_MEDAL_ReceiveAchievementOk(reply); });
}

void CellTabConBadgeInfo::parse_MEDAL_ReceiveAchievementOk(Table& reply) {
  parent<WndBadgeInfo>()->setTotals(reply);
  showReceived(reply);
  parseRewardBack(Task::COMPLETE);
}

void CellTabConBadgeInfo::showReceived(Table& reply) {
  constexpr int beforeAll = -9999;
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> items = PlayerProcess::formatItemList(reply);
  if (items->empty()) return;
  GlobalFuncOrder::insertRecordSpecial({.sName = "WndGetReward:onOpenGetReward",
                                        .bStatus = true,
                                        .fChkFinish = callback<&WndGetReward::isClosed>(),
                                        .nIndex = beforeAll});
  WndGetReward::onOpenGetReward()->setWndData(
      *table({{"tRewardList", items}, {"sMark", record().get("TaskDesc")}}), WndGetReward::Task);
  for (int i = 1; i <= items->length(); ++i) {
    const Ref<Table> item = &items->get(i).table();
    if (PlayerProcess::chkIsNeedShow(*item)) WndGetRareItem::openWnd("RecordAll", item);
    GlobalData.m_tStrongerList.push_back({reply["vbIsStronger"][i].truthy(), item});
  }
  GlobalFuncOrder::insertRecordSpecial(
      {.sName = "WndGetEquip:doShowGetEquip",
       .work = callback([] { WndGetEquip::doShowGetEquip("insertRecordSpecial"); }),
       .nIndex = 0});
}

/// Only a claim counts towards the badge.
void CellTabConBadgeInfo::parseRewardBack(int status) {
  WndBadgeInfo* window = parent<WndBadgeInfo>();
  if (!m_root || !window) return;
  record().set("TaskStatus", status);
  updateUICell();
  window->checkRedPoint();
  const Record* badge = WndBadgeInfo::getBadge(window->selection());
  if (status != Task::COMPLETE || !badge) return;  // a new list may lack it
  window->updateBadgeState();
  checkAllFinished(*badge);
}

void CellTabConBadgeInfo::onGoto() {
  AudioMgr::playClick();
  if (!GlobalFunc::chkQuickGm()) return doGoto();
  WndDebugQuickGmBadge::onOpenWnd(record().get("TaskId"),
                                  callback<&CellTabConBadgeInfo::parseRewardBack>(this),
                                  callback<&CellTabConBadgeInfo::doGoto>(this));
}

void CellTabConBadgeInfo::doGoto() {
  TaskProcess::doChkGuideScript(record().get("TaskGuideValue").textOr(""));
}
