/*
 * Draws one row or head of the activity window and handles its buttons. updateUICell picks one of
 * five layouts from the activity's type, the cell's tag and, in the shared fortune, the row's
 * type; the fields come from the row's record. A claim or a share goes to the server, and its
 * reply changes the stored row, after which the dots are updated and the window is refreshed. The
 * cell thus shows what the records say and keeps no state of a claim itself.
 */
#include "UI/Activities/CellTabConAvtivity.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Activity/ActivityRequests.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Activities/ActivityRecords.h"
#include "UI/Activities/WndActivity.h"
#include "UI/Activities/WndActivityVip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndChangeEquip.h"
#include "UI/Item/WndPopupBox.h"
#include "platform/ui/action.h"
#include "platform/ui/uisystem.h"

using namespace ActivityRecords;
using namespace GlobalDefine::ActivityType;

namespace {
constexpr double pressInterval = 0.15;
constexpr std::string_view claimedMark = "conGotten_CellTabActivity";

/// Whether a progress text such as "3/5" has reached its goal.
bool isReached(std::string_view progress) {
  // "3/5" is not reached and "5/5" is. A text without a slash gives a single part and counts as
  // not reached.
  const std::vector<std::string> counts = Util::Split(progress, "/");
  return counts.size() > 1 && std::atoi(counts[0].c_str()) >= std::atoi(counts[1].c_str());
}

void setBlinking(HXUIElement& label, bool blinks) {
  constexpr Color white{255, 255, 255}, grey{96, 96, 96};
  // Cells are drawn repeatedly, so the old loop is stopped before another starts. The colour is
  // reset because a tint may have been stopped halfway to grey.
  label.stopAllActions();
  label.setColor(white);
  if (!blinks) return;
  auto tints =
      HXUIActionSequence::create(HXUIActionTintTo::create(1, white), HXUIActionTintTo::create(1, grey));
  tints->setIsLoop(true);
  label.runUIAction(tints);
}

/// Shows all that came with a claimed row, which may pay its items several times.
void showGains(const Record& row) {
  const Value gains = row.getWithOutCrypt("ItemList");
  if (!gains.isTable()) return;
  // An item count of 2 with a MultAward of 3 is shown as 6; a missing number counts as 1.
  for (const Value& item : gains.table().items())
    item.table().set("m_nItemCount", item["m_nItemCount"].integerOr(1) * row.get("MultAward").integerOr(1));
  WndChangeEquip::onOpenWnd(Ref(&gains.table()), "ShowGet");
}

void showChangeOf(int activityId) {
  // Both steps read the stored row, so the row must have been changed before this is called.
  updateDots(activityId);
  WndActivity::refresh(activityId);
}
}  // namespace

SCP_METHODS(CellTabConAvtivity, onClick, onShareClickBack, onMore)

// ---- drawing

void CellTabConAvtivity::updateUICell() {
  m_nType = parent<WndActivity>()->selectedType();
  m_nCurActivityID = parent<WndActivity>()->selectedId();
  const bool isHead = root().getTag() == 0;
  // The shared fortune is settled before the head is considered, so there even a cell with tag 0
  // is drawn from its record.
  if (m_nType == SHARE)
    return record().get("SubActivitiesType") == vipTier ? updateBlissInfo() : updateCountInfo();
  if (!isHead) return updateLimitInfo();
  if (m_nType == RETURNED) return showRebateHead();
  useLayout("NormalTypeHead");
  // For this head m_tDataIn is the text itself and not a record.
  setText("ftDes", m_tDataIn);
}

/// Builds the row's layout at its first drawing, and then gives true.
bool CellTabConAvtivity::useLayout(std::string_view name) {
  // The first layout stays for the life of the cell; a later call with another name adds nothing.
  // Drawing code must therefore keep to one kind of row per cell.
  if (std::exchange(m_hasLayout, true)) return false;
  root().setName("CellTabConActivity");  // as the elements of all five layouts end
  root().addChild(HXUISystem::createElement(name));
  return true;
}

void CellTabConAvtivity::showRewards(std::string_view places) {
  constexpr int mostShown = 5;
  const Table* items = record().get("ItemList").tableOrNull();
  for (int i = 1; i <= mostShown; ++i) {
    HXUIElement& place = child(std::string(places) + std::to_string(i));
    // Icons from the last drawing are removed first, also in places that stay empty now. Items
    // after the fifth are not shown.
    place.removeAllChildrenWithCleanup();
    if (!items || i > items->length()) continue;
    auto [element, icon] = CellEquipment::createElement();
    icon->setWndData(0.7, items->get(i), GlobalDefine::ItemWndType::GOODSCOUNT,
                     callback<&WndPopupBox::showOther>(), items->get(i));
    place.addChild(element);
  }
}

void CellTabConAvtivity::updateLimitInfo() {
  useLayout("CellActivityLimit");
  const Record& row = record();
  const bool isShared = row.get("IsShareActivities").truthy();
  const int claims = row.get("ReceiveNum").integerOr(0);
  // Plain rows are translated into a ShareStatus. With no claims left, "5/5" means claimed and
  // "3/5" means notMet; with claims left it is toClaim whatever the progress says.
  const int status = isShared                                  ? claims
                     : claims > 0                              ? toClaim
                     : isReached(row.get("NumberDesc").text()) ? claimed
                                                               : notMet;
  // An unmet goal still shows its button, to share or to claim by the kind of row, but the button
  // can't be touched. When neither button is shown, the claimed mark takes their place.
  const bool showsShare = isShared && (status == notMet || status == toShare);
  const bool showsClaim = status == toClaim || (!isShared && status == notMet);
  setText("txtName", row.get("SubActivitiesContent"));
  setText("txtCount", row.get("NumberDesc"));
  setText("txtTip", LangMgr::get("ACTIVITY_LIMIT_TIP"));
  show("txtTip", status == notMet);
  show("btnShare", showsShare);
  show("btnObtain", showsClaim);
  for (const char* button : {"btnShare", "btnObtain"}) child(button).setTouchEnable(status != notMet);
  show(claimedMark, !showsShare && !showsClaim);
  show("imgDoubleReward", row.get("MultAward").integerOr(1) > 1);
  showRewards("conReward");
}

void CellTabConAvtivity::updateBlissInfo() {
  useLayout("CellActivityShare");
  const Record& row = record();
  const std::string names = row.get("EntendDesc").textOr("");
  setText("txtDescribe", row.get("SubActivitiesContent"));
  // Names are separated by "|", and the row shows the first. Without a separator find gives npos,
  // and substr then takes the whole text.
  setText("txtPlayerName1", names.substr(0, names.find('|')));
  show("conName1", !names.empty());
  child("btnMore").setTouchEnable(!names.empty());

  const bool isVip = ThePlayer::vipLevel() > 0;
  // A player without VIP sees the button, though disabled, and a blinking remark. The claimed mark
  // is for VIPs with no claims left.
  const bool hasAll = isVip && row.get("ReceiveNum").integerOr(0) <= 0;
  setText("txtGottenCount", row.get("ReceiveRemark"));
  setBlinking(child("txtGottenCount"), !isVip);
  show(claimedMark, hasAll);
  show("btnGotten", !hasAll);
  child("btnGotten").setTouchEnable(isVip);
  showRewards("conRewardShare");
}

void CellTabConAvtivity::updateCountInfo() {
  // This label blinks regardless of the row's state, so the loop is started once and redrawing
  // doesn't restart it.
  if (useLayout("CellActivityShareCount")) setBlinking(child("txtGottenCount"), true);
  setText("txtDescribe", record().get("SubActivitiesContent"));
  setText("txtGottenCount", record().get("ReceiveRemark"));
  child("btnGotten").setTouchEnable(record().get("ReceiveNum").integerOr(0) > 0);
  showRewards("conRewardShareCount");
}

void CellTabConAvtivity::showRebateHead() {
  if (!useLayout("ReturnedTypeHead")) return;  // the countdown goes on
  setText("ttfCurDia", record().get("TotalCost"));
  // The end is the moment the reply was stored plus the time left then. Told at 1000 with 600
  // seconds left, it ends at 1600, and a head built at 1200 starts with 400.
  showCountdown(
      "ttfLeftTime",
      record().get("TotalCostToldAt").numberOr(0) + record().get("TotalCostLeftTime").numberOr(0),
      [this] { show("ttfLeftTime", false); },
      [](double left) { return std::string(LangMgr::get("ACTIVITY_RETURNED")) + Util::chgTimeFormat(left); });
}

// ---- buttons. The row may be gone when the reply comes, so they remember ids.

void CellTabConAvtivity::onClick() {
  if (!chkClickInterval(pressInterval)) return;
  AudioMgr::playClick();
  const int rowId = record().get("SubActivitiesId").integer();
  ActivityRequests::claim(m_nType, rowId,
                          [rowId, type = m_nType, activityId = m_nCurActivityID](Table& reply) {
                            Tips::notice(LangMgr::get("ACTIVITY_GETREWARD"));
                            Record* row = findRow(activityId, rowId);
                            if (!row) return;
                            // The row must take in the reply before the dots and the window are
                            // refreshed from it. If a new list has dropped the row, the notice is
                            // all the player gets.
                            storeClaim(type, *row, reply);
                            showChangeOf(activityId);
                            if (type == TIMELIMIT && WndActivity::isExist()) showGains(*row);
                          });
}

void CellTabConAvtivity::onShareClickBack() {
  if (!chkClickInterval(pressInterval)) return;
  AudioMgr::playClick();
  const int rowId = record().get("SubActivitiesId").integer();
  auto onShared = [rowId, activityId = m_nCurActivityID] {
    Tips::notice(LangMgr::get("TEXT_CELLACTIVITYSHARE_SHARE"));
    // Sharing earns the right to claim. With toClaim the refreshed row shows the claim button
    // instead of the share button.
    if (Record* row = findRow(activityId, rowId)) row->set("ReceiveNum", toClaim);
    showChangeOf(activityId);
  };
  ProtocolProcessorCommon::ask(ProtocolDefine::ACTIVITIES_ShareContent, table({{"nContentId", rowId}}),
                               callback(std::move(onShared)));
}

void CellTabConAvtivity::onMore() {
  AudioMgr::playClick();
  if (!chkClickInterval(pressInterval)) return;
  WndActivityVip::openWnd(record().get("SubActivitiesId").integer(),
                          record().get("SubActivitiesVipLevel").integerOr(0));
}
