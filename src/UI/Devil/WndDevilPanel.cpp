/*
 * Keeps the list of devils current, lets the player choose one and starts the fight with it.
 * _scheduleTime watches the record PlayerDevilInfo; a change leads to _updataView, which fills the
 * texts and has showDevils rebuild the rows. The rows report back through the callback methods.
 * The selection is kept as an id in m_nDefaultSelectID, so it survives a rebuild. A challenge
 * stopped by cool-down or energy offers a purchase, whose callback returns to onBtnChallenge.
 */
#include "UI/Devil/WndDevilPanel.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/BossEntry.h"
#include "Records/Record.h"
#include "UI/Common/TextPages.h"
#include "UI/Devil/WndDevilJY.h"
#include "UI/Devil/WndDevilRank.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;
namespace ShopItem = VipProcess::ShopItem;

SCP_METHODS(WndDevilPanel, _scheduleTime, onBtnChallenge, onAddCount, onBtnRank, onBtnExchange)
SCP_METHODS(DevilPage)
OFFER(WndDevilPanel, onOpenWnd, isExist, getPosition)
// Tasks know the panel as the devil list.
ON_LOAD(NamedFunctions::add("WndDevilList:openDevilList", callback<&WndDevilPanel::onOpenWnd>());
        NamedFunctions::add("WndDevilList:isExist", callback<&WndDevilPanel::isExist>());)

namespace {
constexpr double secondsBetweenRefreshes = 20;

Record* devilInfo() { return findPlayerRecord("PlayerDevilInfo"); }

int energy() { return playerRecord("PlayerInfoBaseExtend").get("PlayerEnergy").integerOr(0); }

// CoolDownTime is a moment on the clock, not a duration: 1060 at second 1000 leaves 60. The result
// turns negative once the moment has passed, so callers test for more than 0.
double coolDownLeft() {
  const Record* info = devilInfo();
  return info ? info->get("CoolDownTime").numberOr(0) - static_cast<double>(Clock::seconds()) : 0;
}

// Comparing as text lets -1 match whether it is held as a number or as text.
Value damageText(const Value& damage) { return damage.toText() == "-1" ? Value("--") : damage; }

std::string rankText(const Value& rank) {
  return rank.numberOr(0) > 0 ? LangMgr::format("TEXT_DEVILRANK", rank)
                              : std::string(LangMgr::get("TEXT_DEVILNOTINRANK"));
}
}  // namespace

WndDevilPanel::WndDevilPanel()
    : Window({.cover = Cover::Scene,
              .buttons = StandardButtons{.info = true},
              .closeAfter = std::nullopt,
              .panel = "conParent",
              .flyIn = Fly{{-0.5, 0.5}, 0.25},
              .flyOut = Fly{{1.5, 0.5}, 0.25}}) {}

void WndDevilPanel::onShowWnd() {
  // A hidden panel is only made visible, so it keeps its rows and selection and onOpen does not
  // run a second time.
  if (WndDevilPanel* panel = instance()) return panel->root().setVisible(true);
  open();
}

void WndDevilPanel::onOpen() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_DEVIL, false);
  chkNeedUpdate("PlayerDevilInfo");  // only what changes from now on is drawn
  m_refreshAt = Util::getClockTime() + secondsBetweenRefreshes;
  requestList();
}

void WndDevilPanel::requestList() { send(DEVIL_GetDevilList); }

void WndDevilPanel::onEntered() {
  root().enableSchedule("_scheduleTime", 0.2);
  CellTeach::nextTeach();
}

void WndDevilPanel::onClosed() {
  if (Record* devils = findPlayerRecord("PlayerDevil")) devils->set("PlayerDevilInfo", nil);
}

// Each tick does at most one of three things, in this order: draw a changed record, ask at once
// because a new devil was flagged, or ask quietly after 20 seconds without a change. The cool-down
// is redrawn on every tick, whichever branch was taken.
void WndDevilPanel::_scheduleTime() {
  const double now = Util::getClockTime();
  if (chkNeedUpdate("PlayerDevilInfo").changed) {
    m_refreshAt = now + secondsBetweenRefreshes;
    _updataView();
  } else if (GlobalData.m_tIsNew->get("bNewDevil").truthy()) {
    // Cleared before the request, or the next tick would ask again.
    GlobalFunc::chgNew("bNewDevil", false);
    send(DEVIL_GetDevilList, {}, false);
  } else if (now > m_refreshAt) {
    // Moved on at the request and not at the reply; otherwise each tick would send another one
    // until the answer came.
    m_refreshAt = now + secondsBetweenRefreshes;
    constexpr bool showLoading = false, withoutConnecting = true;
    ProtocolProcessorCommon::send_ProtocolProcessor(DEVIL_GetDevilList, table(), showLoading,
                                                    withoutConnecting);
  }
  updataCoolDownTime();
}

// ---- drawing

void WndDevilPanel::_updataView() {
  const Record* info = devilInfo();
  if (!info) return;
  setText("txtOnceDamage", damageText(info->get("CurrHurt")));
  setText("txtOnceDamageRank", rankText(info->get("CurrHurtRank")));
  setText("txtTotaldamage", damageText(info->get("TotalHurt")));
  setText("txtTotalDamageRank", rankText(info->get("TotalHurtRank")));
  updataEnergy();
  showDevils();
}

void WndDevilPanel::updataEnergy() {
  setText("txtChallengeCount", std::to_string(energy()) + "/" +
                                   std::to_string(GlobalData.m_tSysSetUp->get("nTotalEnergy").integerOr(0)));
  show("btnAddCount", energy() <= 0);
}

void WndDevilPanel::updataCoolDownTime() {
  const double left = coolDownLeft();
  show("txtCoolTime", left > 0);
  if (left > 0) setText("txtCoolTime", LangMgr::format("TEXT_DEVILCOOLDOWNTIME", Util::chgTimeFormat(left)));
  child<HXUIImage>("imgTextChallengeNor")
      .setFile(left > 0 ? "common/text/button/text_tiaozhanlengquezhong.png"
                        : "common/text/button/text_tiaozhan.png");
}

/// The selected devil keeps his place on the screen. When he is gone the first one is selected.
void WndDevilPanel::showDevils() {
  auto& cells = child<HXUITableContainer>("tbconDevilList");
  // Taken before the table is cleared, because both numbers belong to the old rows. With row 7
  // selected and row 5 as the current one this is 2; if the devil stands in row 6 afterwards, the
  // list is set to row 4. The std::max below keeps the target from falling under row 1.
  const int rowsAboveSelected = selectedRow() - cells.getCurrentRowIndex();
  cells.cleanTable();
  m_rows.clear();
  // devilInfo() must not be null here; _updataView has checked that before it calls this method.
  if (const Table* devils = devilInfo()->get("DevilList").tableOrNull())
    for (const Value& devil : devils->items()) {
      auto [element, row] = CellDevilInfo::createElement();
      row->setDataInfoCell(this, devil);
      cells.setCellElement(element);
      row->updateUICell();
      m_rows.push_back(row);
    }
  setText("txtNoneDevil", LangMgr::get("TEXT_DEVILNOTHAVE"));
  show("txtNoneDevil", m_rows.empty());
  cells.optimizetionHandOperate();
  cells.setContentOffsetByRowIndex(selectedRow() > 0 ? std::max(1, selectedRow() - rowsAboveSelected) : 1);
  // selectedRow() now searches the new rows. If the old id is not among them the first devil is
  // chosen, and an empty list gives nil.
  selectCallBack(selectedRow() > 0 ? m_nDefaultSelectID : m_rows.empty() ? nil : m_rows.front()->id());
}

int WndDevilPanel::selectedRow() const {
  // The lambda is the projection: std::ranges::find compares each row's id with the selected one.
  // A match in the second row gives 2, which leaves 0 free for no match.
  const auto found = std::ranges::find(m_rows, m_nDefaultSelectID, [](auto& row) { return row->id(); });
  return found == m_rows.end() ? 0 : static_cast<int>(found - m_rows.begin()) + 1;
}

// ---- what the rows ask for

void WndDevilPanel::selectCallBack(const Value& id) {
  m_nDefaultSelectID = id;
  for (const auto& row : m_rows) {
    const bool isSelected = row->id() == id;
    // The selected row takes no taps, as selecting it again would change nothing.
    row->setCellBtnEnable(!isSelected);
    row->setCellBtnVisible(isSelected);
    row->setCellFontColor(isSelected);
  }
}

void WndDevilPanel::gainCallBack(const Value& id) {
  // The id is captured by value, since the row that passed it may have been replaced before the
  // reply comes.
  ask(DEVIL_GetDevilReward, {{"nPlayerDevilId", id}}, [this, id](Table&) { removeDevil(id); });
}

void WndDevilPanel::removeDevil(const Value& id) {
  Record* info = devilInfo();
  const Table* devils = info ? info->get("DevilList").tableOrNull() : nullptr;
  for (int i = 1; devils && i <= devils->length(); ++i) {
    // Places count from 1. An id that is no longer in the list falls through the loop without a
    // redraw, so a second removal does no harm.
    if (devils->get(i)["m_nDevilId"] != id) continue;
    info->removeData("DevilList", {i});
    info->reSortList("DevilList");
    // Leaves at once, because the removal has changed the length and the places that the loop
    // counts on.
    return _updataView();
  }
}

// ---- the challenge

void WndDevilPanel::onBtnChallenge() {
  // The conditions are tested in turn: a selected devil, his status, the cool-down, then the
  // energy. The first that fails ends the call. After a purchase the method starts from the top
  // again, so a devil that fled in the meantime is noticed.
  if (!chkClickInterval(2)) return;
  if (selectedRow() == 0) return Tips::notice(LangMgr::get("TEXT_DEVILPLEASESELECTONE"));
  const Record& devil = m_rows[selectedRow() - 1]->devil();
  const Value& status = devil.get("DevilStatus");
  if (status == DevilStatus::fled) return Tips::ask(LangMgr::get("TEXT_DEVILRUNAWAY"));
  if (status == DevilStatus::killed) return Tips::ask(LangMgr::get("TEXT_DEVILDEATH"));
  if (status != DevilStatus::active) return;
  if (coolDownLeft() > 0) {
    AudioMgr::playClick();
    return VipProcess::doBuyWnd(ShopItem::DevilCooldown, 0,
                                callback<&WndDevilPanel::buyCoolDownTimeSuccess>(this));
  }
  if (energy() <= 0) {
    // Only this path sets the flag. Energy bought through onAddCount leaves it false, so that
    // purchase starts no fight.
    m_bFight = true;
    return buyEnergy();
  }
  BossEntry::requestDevil(
      devil.get("DevilId").integer(), devil.get("DevilLevel").integerOr(1), devil.get("DevilName"),
      callback([] { GlobalFuncOrder::reopenAfterBattle({popupOf("WndDevilPanel.onOpenWnd")}); }));
}

void WndDevilPanel::buyCoolDownTimeSuccess(int type) {
  if (!m_root) return;
  // Setting the end to the present second makes coolDownLeft() 0 or less, which lets the challenge
  // below pass that test.
  if (Record* info = devilInfo(); info && type == ShopItem::DevilCooldown)
    info->set("CoolDownTime", Clock::seconds());
  onBtnChallenge();
}

void WndDevilPanel::onAddCount() {
  AudioMgr::playClick();
  buyEnergy();
}

void WndDevilPanel::buyEnergy() {
  VipProcess::doBuyWnd(ShopItem::DevilEnergy, 0, callback<&WndDevilPanel::buyCountSuccess>(this));
}

void WndDevilPanel::buyCountSuccess(int type, const Value& amount) {
  if (!m_root) return;
  if (type == ShopItem::DevilEnergy)
    playerRecord("PlayerInfoBaseExtend").set("PlayerEnergy", energy() + amount.integerOr(0));
  updataEnergy();
  // std::exchange clears the flag while reading it, so one waiting challenge is taken up once and
  // later purchases do not repeat it.
  if (std::exchange(m_bFight, false)) onBtnChallenge();
}

// ---- other windows

void WndDevilPanel::onBtnRank() {
  AudioMgr::playClick();
  // Hidden and not removed, so that DevilPage::onBack can bring the same panel back.
  root().setVisible(false);
  WndDevilRank::onOpenWnd();
}

void WndDevilPanel::onBtnExchange() {
  root().setVisible(false);
  WndDevilJY::onOpenWnd();
}

void WndDevilPanel::onInfo() {
  constexpr int devilRules = 4;
  AudioMgr::playClick();
  WndExplain::openWnd(devilRules);
}

void DevilPage::onBack() {
  WndDevilPanel::onShowWnd();
  remove();
}

// The panel is still open, only invisible, so it has to be closed along with the page.
void DevilPage::close() {
  WndDevilPanel::onCloseWnd();
  remove();
}
