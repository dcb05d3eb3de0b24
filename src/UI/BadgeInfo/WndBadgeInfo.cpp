#include "UI/BadgeInfo/WndBadgeInfo.h"

#include <algorithm>

#include "Battle/Player/Role.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Groups.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/BadgeInfo/BadgeCells.h"
#include "UI/Player/Totals.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;
using ServerRows::fromLists;
namespace Badge = GlobalDefine::AchievementStatus;
namespace Task = GlobalDefine::AchievementTaskStatus;

OFFER(WndBadgeInfo, onOpenWnd, isExist, getBtnPos, getPosition)

constexpr double stripStep = 195;

Record& badges() { return playerRecord("PlayerBadge"); }

Table& redDots() {
  Table& dots = *GlobalData.m_tIsNew;
  if (!dots["tNewBadgeList"].isTable()) dots.set("tNewBadgeList", table());
  return dots["tNewBadgeList"].table();
}

/// The position of the first open badge that isn't owned, else of the last open one, else 0.
int positionInProgress() {
  int lastOpen = 0;
  for (int position = 0; const Record* badge = WndBadgeInfo::getBadge(position); ++position) {
    if (!badge->get("IsActivation").truthy()) continue;
    if (badge->get("Status") == Badge::NOTPASS) return position;
    lastOpen = position;
  }
  return lastOpen;
}

/// Makes the worn badge one that is only owned.
void takeOffPre() {
  for (int position = 0; Record* badge = WndBadgeInfo::getBadge(position); ++position)
    if (badge->get("Status") == Badge::COMPLETE) badge->set("Status", Badge::ACTIVATION);
}
}  // namespace

SCP_METHODS(WndBadgeInfo, onWearIt, onTakeOff, onBtnPre, onBtnNext)

WndBadgeInfo::WndBadgeInfo(const Value& index)
    : ListWindow({.cover = Cover::Scene}, "PlayerBadge",
                 {.table = "tabCell", .cell = newCell<CellTabConBadgeInfo>}),
      m_nOpenIndex(index) {}

void WndBadgeInfo::onOpenWnd(const Value& index) {
  if (WndBadgeInfo* old = instance()) old->remove();
  open(index);
}

void WndBadgeInfo::onOpen() {
  regOne<&WndBadgeInfo::parse_MEDAL_GetMedalListOk>(MEDAL_GetMedalListOk);
  // Behind the loading tip: a row that is drawn anew would miss the reply to its claim.
  regOne<&WndBadgeInfo::requestList>(MEDAL_AchievementStatusChange);
  CellTeach::nextTeach();
}

void WndBadgeInfo::onClosed() {
  if (auto* role = Role::current(); role && sceneStays()) role->initShowInf();
}

Record* WndBadgeInfo::getBadge(int position) {
  const Record* all = findPlayerRecord("PlayerBadge");
  const Table* list = all ? all->get("BadgeList").tableOrNull() : nullptr;
  return list ? Record::from(list->get(position + 1)) : nullptr;
}

// ---- drawing

void WndBadgeInfo::scheduleTimeAll() {
  ListWindow::scheduleTimeAll();
  showArrows();
}

Ref<Table> WndBadgeInfo::getDataInfoList() {
  const Record* badge = getBadge(m_nLastSelTag);
  return badge ? badge->get("BadgeTaskList").tableOrNull() : nullptr;
}

void WndBadgeInfo::updateUIWnd() {
  setBottomCellList();
  updateRightUI();
  updateLeftUI();
  showTotals();
}

void WndBadgeInfo::setBottomCellList() {
  m_tObject.clear();
  addRowsOneByOne("tabList", listOf(badges().get("BadgeList").itemsOrNone()),
                  newCell<CellTabConBadgeInfoChoice>, 0.05,
                  [this](Cell& cell, int) { m_tObject.emplace_back(&cell); });
}

void WndBadgeInfo::refreshStrip() {
  for (const Weak<Cell>& cell : m_tObject)
    if (cell) cell->updateUICell();
}

/// An arrow shows while there are badges beyond its end of the strip.
void WndBadgeInfo::showArrows() {
  const auto& view = child<HXUITableContainer>("tabList");
  const HXUIElement& strip = *view.getMoveElement();
  show("btnPre_WndGene", strip.getPositionX() < -1);
  show("btnNext_WndGene", strip.getPositionX() + strip.getContentSize().w > view.getContentSize().w + 1);
}

void WndBadgeInfo::updateLeftUI() {
  const Record* badge = getBadge(m_nLastSelTag);
  show("conBadge", badge != nullptr);
  if (!badge) return;
  auto& title = child<HXUIImage>("imgLeftTitle");
  title.setFile(badge->get("BadgeName").textOr(""));
  title.setGrayRender(badge->get("IsActivation").truthy());
  child<HXUIImage>("imgLeftIcon").setFile(badge->get("BadgeIcon").textOr(""));
  showRows(*this, "tabDescribe", *listOf(badge->get("AttrbuteAdd").itemsOrNone()), newCell<CellBadgeBonus>);
  show("btnWear", badge->get("Status") == Badge::ACTIVATION);
  show("btnTakeOff", badge->get("Status") == Badge::COMPLETE);
  show("txtHowToEarn", badge->get("Status") == Badge::NOTPASS);
}

void WndBadgeInfo::showTotals() {
  constexpr std::pair<const char*, const char*> attributes[] = {{"Attack", "ATTR_ATTACK"},
                                                                {"Defense", "ATTR_DEFENSE"},
                                                                {"Hp", "ATTR_HP"},
                                                                {"Crit", "ATTR_CRIT"},
                                                                {"Accurate", "ATTR_ACCURATE"}};
  setText("labelAttackTitle", LangMgr::get("TEXT_ACHIEVEMENT_ATTRIBUTE"));
  const Record* totals = badges().child("TotalAttrbuteBuff");
  std::string line;
  for (auto [member, name] : attributes)
    if (totals && !totals->get(member).isNil())
      line += LangMgr::format("TEXT_ACHIEVEMENT_ATTRIBUTEFORMAT", LangMgr::get(name),
                              totals->get(member).toText());
  setText("ttfTotalAttrbuteBuff", line);
}

/// Lists the selected badge's achievements, or asks for them the first time.
void WndBadgeInfo::updateRightUI() {
  const Ref<Table> achievements = getDataInfoList();
  m_list.reCreateCellAll(achievements);
  const Record* badge = getBadge(m_nLastSelTag);
  if (badge && !achievements)
    ask(MEDAL_GetAchievementList, {{"nMedalId", badge->get("BadgeId")}},
        [this, position = m_nLastSelTag](const Table& reply) { storeAchievements(position, reply); });
}

// ---- taps

void WndBadgeInfo::onClickCallBack(int position) {
  if (position == m_nLastSelTag) return;
  m_list.moveToSelTag(0);
  m_nOpenIndex = m_nLastSelTag = position;  // a new list keeps it
  refreshStrip();
  updateLeftUI();
  updateRightUI();
}

void WndBadgeInfo::onBtnPre() {
  child<HXUITableContainer>("tabList").slideToPosition(0.1, stripStep, 0, 0.8, "");
}

void WndBadgeInfo::onBtnNext() {
  child<HXUITableContainer>("tabList").slideToPosition(0.1, -stripStep, 0, 0.8, "");
}

// ---- after a claim

void WndBadgeInfo::setTotals(const Table& reply) {
  badges().set("TotalAttrbuteBuff", totalsOf(reply));
  showTotals();
}

void WndBadgeInfo::checkRedPoint() {
  const Ref<Table> achievements = getDataInfoList();
  if (!achievements) return;
  redDots().set(getBadge(m_nLastSelTag)->get("BadgeId"),
                std::ranges::any_of(achievements->items(), [](const Value& achievement) {
                  return Record::from(achievement)->get("TaskStatus") == Task::FINISHED;
                }));
  bool anyWaits = false;
  for (const auto& [id, waits] : redDots()) anyWaits |= waits.truthy();
  GlobalFunc::chgNew("bNewBadgesAll", anyWaits);
  refreshStrip();
}

void WndBadgeInfo::updateBadgeState() {
  Record& badge = *getBadge(m_nLastSelTag);
  const int total = badge.get("TotalTarget").integerOr(0);
  const int done = std::min(badge.get("CurTarget").integerOr(0) + 1, total);
  badge.set("CurTarget", done);
  if (done == total) badge.set("Status", Badge::ACTIVATION);
  updateLeftUI();
  refreshStrip();
}

// ---- messages

void WndBadgeInfo::requestList() { send(MEDAL_GetMedalList); }

void WndBadgeInfo::onWearIt() {
  if (const Record* badge = getBadge(m_nLastSelTag)) wear(badge->get("BadgeId"));
}

void WndBadgeInfo::wear(const Value& badgeId) {
  ask(MEDAL_AdornMedal, {{"nMedalId", badgeId}},
      [this, position = m_nLastSelTag](const Table& reply) { onWorn(position, reply); });
}

void WndBadgeInfo::parse_MEDAL_GetMedalListOk(const Table& reply) {
  const Ref<Table> all = fromLists(reply, {{"vnMedalId", "m_nBadgeId"},
                                           {"vsMedalNameIcon", "m_sBadgeName"},
                                           {"vsMedalIcon", "m_sBadgeIcon"},
                                           {"vbMedalIsActivation", "m_bIsActivation"},
                                           {"vnMedalStatus", "m_nStatus"},
                                           {"vnMedalFinishCount", "m_nCurTarget"},
                                           {"vnMedalAllCount", "m_nTotalTarget"}});
  Groups bonuses(fromLists(reply, {{"vsMedalAddValue", "m_sRemark"}}));
  for (int i = 1; i <= all->length(); ++i)
    all->get(i).table().set("m_tAttrbuteAdd", bonuses.next(reply["vnMedalAddCount"][i]));
  playerRecord("PlayerInfo")
      .set("PlayerBadge", table({{"m_tTotalAttrbuteBuff", totalsOf(reply)}, {"m_tBadgeList", all}}));

  const int wanted = m_nOpenIndex.isNumber() ? m_nOpenIndex.integer() : positionInProgress();
  m_nOpenIndex = m_nLastSelTag = getBadge(wanted) ? wanted : 0;  // a new list keeps it
  openSch();
}

/// Achievements that can be claimed come first, claimed ones last.
void WndBadgeInfo::storeAchievements(int position, const Table& reply) {
  Record* badge = getBadge(position);
  if (!badge) return;
  const Ref<Table> all = fromLists(reply, {{"vnAchievementId", "m_nTaskId"},
                                           {"vsAchievementIcon", "m_sTaskIcon"},
                                           {"vsAchievementRemark", "m_sTaskDesc"},
                                           {"vsAchievementGuideScript", "m_sTaskGuideValue"},
                                           {"vnAchievementStatus", "m_nTaskStatus"}});
  Groups rewards(fromLists(reply, {{"vnAchievementItemId", "m_nItemId"},
                                   {"vsAchievementItemName", "m_sItemName"},
                                   {"vsAchievementItemIcon", "m_sItemIcon"},
                                   {"vnAchievementItemNums", "m_nItemCount"}}));
  for (int i = 1; i <= all->length(); ++i)
    all->get(i).table().set("m_tTaskItem", rewards.next(reply["vnAchievementItemCount"][i]));

  auto sorted = list();
  for (int status : {Task::FINISHED, Task::ACCEPTED, Task::COMPLETE})
    for (const Value& achievement : all->items())
      if (achievement["m_nTaskStatus"] == status) sorted->append(achievement);
  badge->set("BadgeTaskList", sorted);
  m_list.reCreateCellAll(getDataInfoList());
}

void WndBadgeInfo::onWorn(int position, const Table& reply) {
  const std::string icon = reply["sPlayerMedalIcon"].textOr("");
  playerRecord("PlayerInfoBase").set("PlayerCurBadgeIcon", icon);
  takeOffPre();
  if (Record* badge = getBadge(position); badge && !icon.empty()) badge->set("Status", Badge::COMPLETE);
  refreshStrip();
  updateLeftUI();
}
