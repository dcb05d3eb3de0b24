#include "UI/Activities/WndActivity.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/ArmatureManager.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/Activity/ActivityDots.h"
#include "Protocol/Activity/ActivityRequests.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/ThridSwitch.h"
#include "SDK/juxStatistic.h"
#include "UI/Activities/ActivityClicks.h"
#include "UI/Activities/ActivityRecords.h"
#include "UI/Activities/CellTabConAvtivity.h"
#include "UI/Common/CellFreeTextContainer.h"
#include "UI/Common/TextPages.h"
#include "UI/Pay/WndPay.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"
#include "platform/ui/armature.h"
#include "platform/ui/containers.h"

using namespace GlobalDefine::ActivityType;
using namespace ProtocolDefine;

namespace {
OFFER(WndActivity, onOpenWnd, onOpenRechargeWelfareWnd, setRechargeWelfareId, markChanged, showDots, isExist)

constexpr const char* pageOfStatistics = "活动面板";
constexpr double requestGuard = 0.5, closeGuard = 2, rebuildGuard = 0.2;  // seconds

struct RechargeWelfare {
  Value m_nActivitiesRechargeWelfareId;
};

/// A page with a list of rows.
struct ListPage {
  std::string_view table;
  MessageId request;
  void (*store)(Record& activity, Table& reply);
  const char* head;  // the member that is shown above the rows
  /// The record whose changes rebuild the list; none where several activities share it.
  const char* record;
};
const std::map<int, ListPage> listPages = {
    {SHARE,
     {"conTable2", ACTIVITIES_GetShareVipList, ActivityRecords::storeShareVipList, nullptr,
      "ActivityShareBliss"}},
    {TIMELIMIT,
     {"conTable3", ACTIVITIES_GetActivitiesContent, ActivityRecords::storeContent, "ActivityDesc", nullptr}},
    {RETURNED,
     {"conTable5", ACTIVITIES_GetRechargeContent, ActivityRecords::storeRechargeContent, "TotalCostInfo",
      "ActivityShareCost"}}};

/// Cuts a text before each "<BR" tag and at each caret.
Ref<Table> linesOf(std::string text) {
  for (size_t tag = text.find("<BR"); tag != text.npos; tag = text.find("<BR", tag + 2))
    text.insert(tag, 1, '^');
  return listOf(Util::Split(text, "^"));
}
}  // namespace

SCP_METHODS(WndActivity, scheduleTimeAll, onEat, onObtainMonthSur, onOpenSurvice, onShareOnWeibo,
            onShareOnWechat, onContactUs)

// ---- opening and closing

void WndActivity::onOpenWnd(const Value& type, const Value& activityId) {
  removeOld(instance());
  open(type, activityId);
}

void WndActivity::onOpenRechargeWelfareWnd() {
  onOpenWnd(nil, loginPart<RechargeWelfare>().m_nActivitiesRechargeWelfareId);
}

void WndActivity::setRechargeWelfareId(int activityId) {
  loginPart<RechargeWelfare>().m_nActivitiesRechargeWelfareId = activityId;
}

WndActivity::WndActivity(Value type, Value activityId)
    : PopUp({.cover = Cover::Sprites}),
      m_nDefaultActivitiesType(std::move(type)),
      m_nDefaultActivitiesId(std::move(activityId)),
      m_tabs(*this, {.table = "conTableBtnList", .cell = newCell<CellTabConActivityBtn>, .onScreen = 8}) {
  for (const auto& [listType, page] : listPages)
    m_pageLists.try_emplace(listType, *this,
                            ListStyle{.table = page.table, .cell = newCell<CellTabConAvtivity>});
}

void WndActivity::onOpen() {
  PListManager::loadTexturePackFile("plist/event", "event");
  regOne<&WndActivity::parse_ACTIVITIES_GetActivitiesListOk>(ACTIVITIES_GetActivitiesListOk);
  send(ACTIVITIES_GetActivitiesList);
  root().enableSchedule("scheduleTimeAll");
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_ACTIVITY, false);
  juxStatistic::beginLogPageView(pageOfStatistics);
}

void WndActivity::onClose() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_CLOSE, false);
  if (chkClickInterval(closeGuard)) remove();
}

void WndActivity::onClosed() {
  PListManager::unloadTexturePackFile("plist/event", "event");
  juxStatistic::endLogPageView(pageOfStatistics);
  ActivityDots::updateMenu();
}

void WndActivity::scheduleTimeAll() {
  if (const double now = Util::getClockTime(); m_isPageDue && m_nLastIn <= now) {
    m_nLastIn = now + rebuildGuard;
    checkPage();
  }
  m_tabs.scheduleStep();
  if (LazyList* rows = pageList()) rows->scheduleStep();
}

void WndActivity::markChanged(int activityId) {
  WndActivity* panel = instance();
  if (!panel) return;
  panel->m_tNewReceived.insert(activityId);
  panel->m_isPageDue |= panel->m_nActivityId == activityId;
  panel->m_tabs.refreshCellAll();
}

void WndActivity::showDots() {
  if (WndActivity* panel = instance()) panel->m_tabs.refreshCellAll();
}

void WndActivity::refresh(int activityId) {
  WndActivity* panel = instance();
  if (!panel) return;
  panel->m_tabs.refreshCellAll();
  if (panel->m_nActivityId != activityId) return;
  panel->updateUIWnd();
  if (LazyList* rows = panel->pageList()) rows->refreshCellAll();
}

// ---- tabs

int WndActivity::initialId(const Table& reply) const {
  const Table& ids = reply["vnActivitiesId"].table();
  for (int i = 1; i <= ids.length(); ++i)
    if (m_nDefaultActivitiesId.isNil() ? reply["vnActivitiesType"][i] == m_nDefaultActivitiesType
                                       : ids[i] == m_nDefaultActivitiesId)
      return ids[i].integer();
  return ids[1].integerOr(none);
}

void WndActivity::parse_ACTIVITIES_GetActivitiesListOk(const Table& reply) {
  const int shownId = m_nActivityId == none ? initialId(reply) : m_nActivityId;
  ActivityClicks::takeUp(reply["vnActivitiesId"].table(), reply["vsTitleTime"].table(), shownId);
  ActivityRecords::storeList(reply);
  m_withRows.clear();
  m_tNewReceived.erase(m_nActivityId);
  showTabs(shownId);
}

void WndActivity::showTabs(int selectedId) {
  const Ref<Table> activities = ActivityRecords::all();
  m_tabs.reCreateCellAll(activities);
  m_nClickType = m_nActivityId = m_nLastSelTag = none;
  show("frame", !activities->empty());
  show("txtNone", activities->empty());
  if (activities->empty()) return;
  int initial = 0;
  for (int tag = 0; tag < m_tabs.getCount(); ++tag)
    if (m_tabs.getCellDataByTag(tag)["m_nActivitiesId"] == selectedId) initial = tag;
  setCellSel(initial);
  constexpr int lastWithoutScrolling = 3;
  if (initial > lastWithoutScrolling) m_tabs.moveToSelTag(initial);
}

void WndActivity::setCellSel(int tag) {
  if (tag == m_nLastSelTag) return;
  const int previous = std::exchange(m_nLastSelTag, tag);
  const Value activity = m_tabs.getCellDataByTag(tag);
  m_nClickType = activity["m_nActivitiesType"].integer();
  m_nActivityId = activity["m_nActivitiesId"].integer();
  if (previous != none) m_tabs.refreshCellByTag(previous);
  m_tabs.refreshCellByTag(tag);
  checkPage();
  if (LazyList* rows = pageList()) rows->moveToSelTag(0);
  child<HXUIFrameElement>("frame").ShowFrameElement(m_nClickType);
}

SCP_METHODS(CellTabConActivityBtn, onClick)

void CellTabConActivityBtn::updateUICell() {
  const int id = record().get("ActivitiesId").integer();
  show("imgSel", parent<WndActivity>()->selectedId() == id);
  if (const Value& name = record().get("Name"); !name.isNil())
    for (const char* label : {"ttfName", "ttfName1"}) setText(label, name);
  show("actionTip", ActivityDots::isSet(id));
  child<HXUIImage>("imgBg").setFile(record().get("BgImg").textOr(""));
  child<HXUIImage>("imgStatus").setFile(record().get("Ico").text());
}

void CellTabConActivityBtn::onClick() {
  AudioMgr::playClick();
  parent<WndActivity>()->setCellSel(root().getTag());
  const int id = record().get("ActivitiesId").integer();
  ActivityClicks::setOpen(id);
  record().set("Ico", ActivityClicks::markOf(id));
}

// ---- pages

Record* WndActivity::selected() const { return Record::from(m_tabs.getCellDataByTag(m_nLastSelTag)); }

LazyList* WndActivity::pageList() {
  const auto found = m_pageLists.find(m_nClickType);
  return found == m_pageLists.end() ? nullptr : &found->second;
}

/// Shows the selected page, and asks for what it lacks or what has changed.
void WndActivity::checkPage() {
  m_isPageDue = false;
  if (!selected()) return;
  const bool hasChanged = m_tNewReceived.erase(m_nActivityId);
  if (LazyList* rows = pageList()) return checkList(*rows, *selected(), hasChanged);
  updateUIWnd();
  if (hasChanged && chkClickInterval(requestGuard)) send(ACTIVITIES_GetActivitiesList);
}

void WndActivity::checkList(LazyList& rows, const Record& activity, bool hasChanged) {
  if (hasChanged) m_withRows.erase(m_nActivityId);
  if (!m_withRows.contains(m_nActivityId)) {
    rows.reCreateCellAll(nullptr);
    return requestRows();
  }
  const ListPage& page = listPages.at(m_nClickType);
  if (page.record && !chkNeedUpdate(page.record).changed && rows.getCount() > 0) return;
  const Ref<Table> shown = page.head ? list({activity.get(page.head)}) : list();
  for (const Ref<Table> stored = ActivityRecords::rowsOf(activity); const Value& row : stored->items())
    shown->append(row);
  rows.reCreateCellAll(shown);
}

void WndActivity::requestRows() {
  m_isPageDue = !chkClickInterval(requestGuard);  // too soon after the last request: a later tick asks
  if (m_isPageDue) return;
  const ListPage& page = listPages.at(m_nClickType);
  const Ref<Table> fields = m_nClickType == SHARE ? table() : table({{"nActivitiesId", m_nActivityId}});
  auto onRows = [&page, id = m_nActivityId, type = m_nClickType](Table& reply) {
    Record* activity = ActivityRecords::find(id);
    if (!activity || activity->get("ActivitiesType") != type) return;
    page.store(*activity, reply);
    WndActivity* panel = instance();
    if (!panel) return;
    panel->m_withRows.insert(id);
    panel->m_tNewReceived.erase(id);
    panel->m_isPageDue |= panel->m_nActivityId == id;
    panel->m_tabs.refreshCellAll();
  };
  ProtocolProcessorCommon::ask(page.request, fields, callback(std::move(onRows)));
}

void WndActivity::updateUIWnd() {
  const Record& activity = *selected();
  switch (m_nClickType) {
    case MONTH:
      return showMonthCard(activity);
    case CHICKEN:
      return showMeal(activity);
    case DAILYSHARE:
      setText("ftDailyShareDes", activity.get("ShareRemark"));
      return setText("ttfDailyShareReward", activity.get("ShareAwardRemark"));
    case TEXT:
      return showText(activity.get("ActivityDesc").textOr(""));
    case TEXTCONTACT:
      return setText("tfDescriBtn", activity.get("ActivityDesc"));
  }
}

void WndActivity::showMonthCard(const Record& card) {
  child<HXUIImage>("imgMonth").setFile(card.get("CardIcon").text());
  setText("txtLeftTime", card.get("CardDayDesc"));
  setText("txtContent", card.get("CardContent"));
  const Value& status = card.get("CardReceive");
  show("btnObtain", status != ActivityRecords::notOpened);
  child("btnObtain").setTouchEnable(status != ActivityRecords::collected);
  show("btnOpenSur", status == ActivityRecords::notOpened);
  show("btnRenewal_WndAvtivity", card.get("CardContinuation").truthy());
}

void WndActivity::showMeal(const Record& meal) {
  setText("txtDes", meal.get("ActivityDesc"));
  const VipProcess::ShowText privilege = VipProcess::getShowText(VipProcess::VIPPRIVILAGE_JITUI);
  setText("ttfVIPTip", privilege.show);
  child("ttfVIPTip").setColor(privilege.color);
}

void WndActivity::showText(const std::string& text) {
  constexpr double width = 460;
  auto [element, block] = CellFreeTextContainer::createElement();
  block->updataWndData(*linesOf(text), width);
  auto& holder = child<HXUIFreeListContainer>("conDescriInfo");
  holder.removeAll();
  holder.pushBack(element);
  holder.update();
}

// ---- buttons of the pages

/// Claims the reward of the month card, the meal or the daily share.
void WndActivity::claim(int type, int receiveId, int activityId) {
  ActivityRequests::claim(type, receiveId, [=](Table& reply) {
    if (Record* card = findPlayerRecord("ActivityMonthCard"); card && type == MONTH)
      card->set("CardReceive", ActivityRecords::collected);
    if (Record* meal = findPlayerRecord("ActivitySupplementaryMobility"); meal && type == CHICKEN) {
      meal->set("IsSupple", reply["nReceiveNum"].integer() > 0);
      if (isExist()) instance()->playEating();
    }
    Tips::notice(LangMgr::get(type == MONTH     ? "ACTIVITY_GETMONTH"
                              : type == CHICKEN ? "ACTIVITY_GET_MOBILITY"
                                                : "ACTIVITY_GETREWARD"));
    ActivityDots::set(activityId, false);
    ActivityDots::updateMenu();
    refresh(activityId);
  });
}

void WndActivity::playEating() {
  enum { idle, eating };
  auto& meal = child<HXArmature>("actionEat_WndActivitiy");
  meal.setAnimationFinishScpCallback(callback(this, [&meal] {
    if (meal.getPlayingIndex() == eating) meal.play(idle);
  }));
  meal.play(eating);
}

void WndActivity::onEat() {
  AudioMgr::playClick();
  if (!selected()->get("IsSupple").truthy()) return Tips::notice(LangMgr::get("ACTIVITY_EAT_TIMELIMIT"));
  claim(CHICKEN, m_nActivityId, m_nActivityId);
}

void WndActivity::onObtainMonthSur() {
  constexpr int firstCard = 1;
  AudioMgr::playClick();
  claim(MONTH, firstCard, m_nActivityId);
}

void WndActivity::onOpenSurvice() {
  WndPay::onOpenWnd();
  remove();
}

void WndActivity::onContactUs() { WndContactUs::openWnd(); }

/// The reward is claimed once the platform reports the share, though the panel may have closed by then.
void WndActivity::share(std::string_view platform) {
  const Ref<Table> request = table({{"socialPlatform", platform},
                                    {platform, "true"},
                                    {"screenShot", "false"},
                                    {"shareText", selected()->get("ShareRemark")},
                                    {"shareUrl", selected()->get("SharePicUrl")}});
  Bridge::callValues("UmengSocialInterface", "init", ThridSwitch::getInitSocialPlatform());
  Bridge::call("UmengSocialInterface", "shareData", toJson(request),
               callback([id = m_nActivityId](const Value& isShared) {
                 if (isShared.truthy() && GlobalData.m_tPlayerInfo) claim(DAILYSHARE, id, id);
               }));
}
