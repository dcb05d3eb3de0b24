/*
 * Lists the elite stages, shows the selected one in detail and starts fights, sweeps and purchases
 * of tries. The server's reply is stored first and then drawn through the ListWindow, after which
 * updateUIWnd chooses a row. m_nEliteId ties the parts together: setCellSel writes it, the rows
 * compare themselves with it, and stage() finds its record. A fight runs from onStartEliteButtoon
 * through the checks in start to _gotoBattle, which looks the stage up anew because a dialog may
 * have come between.
 */
#include "UI/Elite/WndElite.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Config/Config.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/EliteStart.h"
#include "UI/Announce/WndUpgradeGuide.h"
#include "UI/Common/TextPages.h"
#include "UI/Debug/QuickGm.h"
#include "UI/Stages/StageChecks.h"
#include "UI/Stages/StageView.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndElite, onStartEliteButtoon, onWipeEliteButtoon, onAddEliteTimesButtoon, onReset,
            onAddSuggestCombat)
SCP_METHODS(CellElite, onCheakCell)

namespace {
OFFER(WndElite, onOpenWndElite, isExist, onDelayOpenWndElite, updateWndStuff, getEliteCurTotalChallengeTimes,
      getPosition, getBtnGoPos, getTeachPos)

constexpr int rulesPage = 40, rowsOnScreen = 5;

int numberOf(const Record& elite, std::string_view member) { return elite.get(member).integerOr(0); }

/// The player's level from which stages can be swept; 0 when the server names none.
int sweepLevel() {
  const auto level = GlobalData.m_tMenuOpenLevel.find("RaidsLevel");
  return level == GlobalData.m_tMenuOpenLevel.end() ? 0 : level->second;
}

bool offersSweeps() {
  // Where the server names level 30, a player of level 29 gets no offer, and one of level 30 gets
  // it unless chkNotNeedVip() is true.
  return sweepLevel() == 0 || (ThePlayer::level() >= sweepLevel() && !GlobalFunc::chkNotNeedVip());
}

/// Stages from the level of the first downloaded chapter on stand in the same resource package.
bool isInExtraPackage(const Record& elite) {
  const Table* chapters = findPlayerList("MapPassSectionList");
  // While the chapters are unknown, or the configured one is not among them, no stage counts as
  // part of the package. If that chapter needs level 40, a stage of level 40 belongs to it and one
  // of level 39 does not.
  if (!chapters) return false;
  for (const auto& [key, entry] : *chapters)
    if (const Record& chapter = *Record::from(entry);
        chapter.get("SectionId") == Config::get("m_nIncrementalPackageSectionId"))
      return numberOf(chapter, "NeedLevel") <= numberOf(elite, "BossLevel");
  return false;
}
}  // namespace

WndElite::WndElite(int eliteId)
    : ListWindow({.cover = Cover::Scene,
                  .buttons = StandardButtons{.info = true},
                  .closeAfter = 0.3,
                  .panel = "conWndElite",
                  .flyIn = Fly{{0, 0.5}},
                  .flyOut = Fly{{1, 0.5}}},
                 "PlayerElite",
                 {.table = "tabEliteList", .cell = newCell<CellElite>, .onScreen = rowsOnScreen}),
      m_nEliteId(eliteId) {}

void WndElite::onOpenWndElite(const Value& eliteId) {
  // An open window is closed first, so the new one starts from the given stage. An argument that
  // is no integer becomes 0, and if no stage has that id updateUIWnd falls back to the default
  // row.
  dealOutSide(OutSide::close);
  open(eliteId.integerOr(0));
}

void WndElite::onDelayOpenWndElite(int eliteId) {
  GlobalFuncOrder::reopenAfterBattle({popupOf("WndElite.onOpenWndElite", eliteId)});
}

void WndElite::onOpen() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_SIGNIN, false);
  regOne<&WndElite::parse_POINTS_GetEliteListOk>(ProtocolDefine::POINTS_GetEliteListOk);
}

void WndElite::onInfo() { WndExplain::openWnd(rulesPage); }

// ---- the list

void WndElite::requestList() { send(ProtocolDefine::POINTS_GetEliteList); }

void WndElite::updateWndStuff() {
  if (WndElite* window = instance()) window->requestList();
}

void WndElite::parse_POINTS_GetEliteListOk(Table& reply) {
  // Must come before openSch(), because the rows are drawn from the stored list and not from this
  // reply.
  EliteStart::storeList(reply);
  openSch();
}

Ref<Table> WndElite::getDataInfoList() { return findPlayerList("EliteaList"); }

void WndElite::updateUIWnd() {
  // Both flags are set anew with each update: m_bHasList lets stage() give out a record, and
  // m_bAwaitsRows makes the following ticks look for the rows.
  m_bHasList = m_bAwaitsRows = m_list.getCount() > 0;
  show("conDetail", m_bHasList);
  if (!m_bHasList) return;
  const int tag = tagOf(m_nEliteId).value_or(getDefaultSelIndex());
  // Tags 0 to 3 leave the list where it is. From 4 on it moves to the row two above the selected
  // one, so tag 6 moves it to 4.
  if (tag >= rowsOnScreen - 1) m_list.moveToSelTag(tag - 2);
  setCellSel(tag);
}

void WndElite::scheduleTimeAll() {
  ListWindow::scheduleTimeAll();
  // Sweep tickets and combat power can change while the window is open. Only the texts that depend
  // on them are redrawn, which leaves the drop list alone.
  if (chkNeedUpdate("PlayerInfoBaseExtend").changed) setText("txt_WipeKey", StageChecks::sweepTickets());
  if (const Record* elite = chkNeedUpdate("PlayerInfoBase").changed ? stage() : nullptr) showPower(*elite);
  if (m_bAwaitsRows) teachOnceRowsShow();
}

/// A tutorial points at a row, so it waits for the rows on screen and holds the list still.
void WndElite::teachOnceRowsShow() {
  auto& rows = child<HXUITableContainer>("tabEliteList");
  // The row index counts from 1 and tags from 0, hence the - 1, and std::max catches an index of
  // 0. With index 3 and 20 stages, end is 2 + 5 = 7, so the cell with tag 6 must exist before the
  // tutorial goes on. With only 4 stages, end is 4 and tag 3 is awaited.
  const int end = std::min(std::max(0, rows.getCurrentRowIndex() - 1) + rowsOnScreen, m_list.getCount());
  if (!m_list.getCell(end - 1)) return;
  m_bAwaitsRows = false;
  if (!GlobalData.m_tTeach.m_bTeach) return;
  rows.setEnableMoveVertical(false);
  CellTeach::nextTeach();
}

std::optional<int> WndElite::tagOf(int eliteId) const {
  for (int tag = 0; tag < m_list.getCount(); ++tag)
    if (m_list.getCellDataByTag(tag)["m_nBossId"] == eliteId) return tag;
  return std::nullopt;
}

int WndElite::getDefaultSelIndex() const {
  // Needs at least one stage, which updateUIWnd has made sure of. A first stage above the player's
  // level gives way to the second, if there is one.
  const bool isLocked = m_list.getCellDataByTag(0)["m_nBossLevel"].integerOr(0) > ThePlayer::level();
  return isLocked && m_list.getCount() > 1 ? 1 : 0;
}

// Gives nil when the window is closed, the stage is not in the list or its row has no cell yet, so
// a caller must be ready for nil.
Value WndElite::getTeachPos(int eliteId) {
  const WndElite* window = instance();
  const std::optional<int> tag = window ? window->tagOf(eliteId) : std::nullopt;
  const Cell* row = tag ? window->m_list.getCell(*tag) : nullptr;
  return row ? Util::getElementPos(row->findChild("btnControl")) : nil;
}

// ---- the selected stage

Record* WndElite::stage() {
  // Without a window this is the stage last noted by EliteStart, so static callers still find a
  // record after the window has closed. With a window it is null until the list has come, even
  // though m_nEliteId may already be set.
  const WndElite* window = instance();
  if (!window) return EliteStart::find(EliteStart::lastId());
  return window->m_bHasList ? EliteStart::find(window->m_nEliteId) : nullptr;
}

bool WndElite::isSelected(const Record& elite) const { return elite.get("BossId") == m_nEliteId; }

void WndElite::setCellSel(int tag) {
  // The id has to change before the two calls below: the refreshed rows ask isSelected, and the
  // details come from stage(), and both read it.
  m_nEliteId = m_list.getCellDataByTag(tag)["m_nBossId"].integerOr(0);
  m_list.refreshCellAll();
  updateEliteInfoUI();
}

void WndElite::updateEliteInfoUI() {
  const Record* elite = stage();
  if (!elite) return;
  setText("freeTextEliteName", LangMgr::format("ELITE_NAME", elite->get("BossName")));
  setText("ttfEliteExplain", StageView::asMarkup(elite->get("BossRemark").textOr(""), 20));
  setText("ftDropDes", elite->get("MaybeDropRemark"));
  setText("ttfSaoDangQuan", LangMgr::get("TEXT_WNDPOINTDETAIL_WIPE"));
  setText("txt_WipeKey", StageChecks::sweepTickets());
  show("conWipe", elite->get("BossStatus").truthy() && offersSweeps());
  showPower(*elite);
  setText("ttfDrainFatgue", elite->get("CostMobility"));
  setText("ttfChallengeCount", StageView::triesOf(*elite));
  show("btnReset", elite->get("CurChallengingTimes") == 0);

  const Value drops = elite->get("DropItemList");
  child<HXUITableContainer>("tabDropList").cleanTable();
  // The drops appear one after another, so the lambda holds its own Value and does not depend on
  // the local one. Its places count from 0 and the list's from 1, hence the + 1.
  oneByOne("tabDropList", std::ssize(drops.itemsOrNone()), 0.15, [this, drops](int place) {
    StageView::addDrop(child<HXUITableContainer>("tabDropList"), drops[place + 1], 0.9);
  });
}

void WndElite::showPower(const Record& elite) {
  const bool isCleared = elite.get("BossStatus").truthy();
  const int suggested = numberOf(elite, "SuggestCombat"), own = ThePlayer::combat();
  // start() reads this flag to decide on a warning. A suggested 5000 against an own 4200 sets it;
  // equal power or a cleared stage does not.
  m_bIsNeedSuggest = !isCleared && suggested > own;
  show("conSuggestCombat", !isCleared);
  show("conMySuggestCombat", !isCleared);
  show("txtCleared", isCleared);
  setText("freeTextSuggestCombat", StageView::powerRow("POINT_SUGGEST_COMBAT", suggested, m_bIsNeedSuggest));
  setText("freeTextMySuggestCombat", StageView::powerRow("POINT_SUGGEST_MYCOMBAT", own, false));
}

void WndElite::onAddSuggestCombat() {
  AudioMgr::playClick();
  WndUpgradeGuide::onOpenWnd(WndUpgradeGuide::Stronger);
}

// ---- tries

int WndElite::getEliteCurTotalChallengeTimes() {
  const Record* elite = stage();
  return elite ? numberOf(*elite, "TotalChallengingTimes") : 0;
}

/// The sub type is the stage; 0 stands for all of them, and the server then tells what each has.
void WndElite::buyTries(int subType) {
  VipProcess::doBuyWnd(
      VipProcess::ShopItem::EliteTries, subType, callback([subType](int, const Value& tries) {
        // The callback captures only the sub type and looks up stage and window when the purchase
        // is done, because the window may be closed by then.
        if (Record* elite = stage())
          elite->set("CurChallengingTimes", numberOf(*elite, "CurChallengingTimes") + tries.integerOr(0));
        if (WndElite* window = instance()) window->updateEliteInfoUI();
        if (subType == 0) updateWndStuff();
      }));
}

void WndElite::onAddEliteTimesButtoon() {
  AudioMgr::playClick();
  buyTries(0);
}

void WndElite::onReset() {
  AudioMgr::playClick();
  buyTries(m_nEliteId);
}

/// Offers the stamina or the tries that are lacking.
bool WndElite::chkCanFight(const Record& elite) {
  // Stamina is checked before the tries, so a player who lacks both meets the stamina check first.
  // A negative level is refused without an offer.
  if (numberOf(elite, "BossLevel") < 0 || !StageChecks::chkStamina(numberOf(elite, "CostMobility")))
    return false;
  if (numberOf(elite, "CurChallengingTimes") > 0) return true;
  // The purchase does not resume the fight: its callback only updates the numbers, and the player
  // has to tap again.
  buyTries(numberOf(elite, "BossId"));
  return false;
}

// ---- fighting and sweeping

void WndElite::onStartEliteButtoon() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::BUTTON_ENTER_GAME, false);
  if (!chkClickInterval(0.3)) return;
  // Notes that this tap still wants its fight, for the case that start() has to stop for the
  // package check.
  m_bIsStartDue = true;
  start();
}

void WndElite::start() {
  // The package check may call back after the window has closed, which is why m_root is tested
  // before stage() is used.
  const Record* elite = m_root ? stage() : nullptr;
  if (!elite) return;
  if (const int level = numberOf(*elite, "BossLevel"); ThePlayer::level() < level)
    return Tips::ask(LangMgr::format("ELITE_TIP_NOGO", level),
                     callback([] { WndUpgradeGuide::onOpenWnd(nil); }));
  // When the check returns false this run ends here. onPackageKnown later calls start() again,
  // which goes through all conditions from the top.
  if (isInExtraPackage(*elite) && !StageChecks::chkExtraPackage(callback<&WndElite::onPackageKnown>(this)))
    return;
  // Each of the three branches leads to _gotoBattle, either directly or as the callback of the
  // window that is shown first.
  if (GlobalFunc::chkQuickGm())
    WndDebugQuickGmElite::onOpenWnd(m_nEliteId, callback<&_gotoBattle>());
  else if (m_bIsNeedSuggest)
    StageView::adviseToGrow(LangMgr::format("POINT_SUGGEST_TIPS", elite->get("SuggestCombat")),
                            "POINT_TXT_CONTINUE_BATTLE", callback<&_gotoBattle>());
  else
    _gotoBattle();
}

/// Each tap has asked the update check, but only one start may follow.
void WndElite::onPackageKnown() {
  if (std::exchange(m_bIsStartDue, false)) start();
}

void WndElite::_gotoBattle() {
  // Tries and stamina are tested here and not in start(), so they are checked right before the
  // request, after any dialog has been answered.
  if (const Record* elite = stage(); elite && chkCanFight(*elite))
    EliteStart::request(numberOf(*elite, "BossId"));
}

void WndElite::onWipeEliteButtoon() {
  AudioMgr::playClick();
  const Record* elite = stage();
  if (!chkClickInterval(0.15) || !elite || !chkCanFight(*elite)) return;
  const int vipLevel = GlobalData.m_tSysSetUp->get("nRaidsLowLevel").integerOr(0);
  // A lacking player level only brings a message, whereas a lacking VIP level brings an offer to
  // raise it. The sweep itself is for one run of the selected stage.
  if (ThePlayer::level() < sweepLevel())
    Tips::openBox(Tips::Yes, LangMgr::format("TEXT_WIPEOUT_OPENLEVEL", sweepLevel()), {}, true);
  else if (ThePlayer::vipLevel() < vipLevel)
    VipProcess::offerVip(LangMgr::format("TEXT_WIPEOUT_OPEN", vipLevel));
  else
    StageChecks::sweep(*this, m_nEliteId, 1, VipProcess::VIPPRIVILAGE_NORMALRAIDS);
}

// ---- a row

void CellElite::updateUICell() {
  const Record& elite = record();
  const WndElite* window = parent<WndElite>();
  // A row without a WndElite above it counts as not selected.
  const bool isSelected = window && window->isSelected(elite);
  const bool isOpen = numberOf(elite, "BossLevel") <= ThePlayer::level();
  show("conCellSelected", isSelected);
  show("conCellNormal", !isSelected);
  child<HXUIImage>("imgEliteHead").setFile(elite.get("BossIcon").textOr(""));
  // A stage above the player's level keeps its picture but is drawn grey, and conLock takes the
  // place of conOpen.
  child<HXUIImage>("imgEliteHead").setGrayRender(!isOpen);
  setText("old_ttfEliteName", elite.get("BossName"));
  setText("ttfRaidsNoRewards", LangMgr::get("ELITE_LEVEL_TIP"));
  setText("old_ttfEliteLevel", elite.get("BossLevel"));
  setText("freeTextOpenCondition", LangMgr::format("ELITE_OPENS_AT", numberOf(elite, "BossLimitLevel")));
  show("conOpen", isOpen);
  show("conLock", !isOpen);
  show("conFellow", elite.get("BossType") == 1);
}

void CellElite::onCheakCell() {
  AudioMgr::playClick();
  // Tapping the selected row again changes no selection, which spares a refresh of all rows and a
  // restart of the drop list. The tutorial moves on in both cases.
  if (WndElite* window = parent<WndElite>(); window && !window->isSelected(record()))
    window->setCellSel(root().getTag());
  CellTeach::nextTeach();
}
