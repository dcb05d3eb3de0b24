#include "UI/Stages/WndPointDetail.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Debug/Switches.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"
#include "Protocol/Stages/StageStart.h"
#include "UI/Announce/WndUpgradeGuide.h"
#include "UI/Common/TextPages.h"
#include "UI/Debug/QuickGm.h"
#include "UI/Stages/CellPointList.h"
#include "UI/Stages/CellSectionPage.h"
#include "UI/Stages/StageChecks.h"
#include "UI/Stages/StageView.h"
#include "UI/Stages/WndCallFriendIntoBattle.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndPointDetail, _onBattleNow, onAddChanllengeTime, onAddSuggestCombat, _onExplain, _onCheakAward,
            _onJumpBattle, _onJumpEightTimes, showGetRaidsWnd, followPower)

namespace {

/// A member of the stage's record.
const Value& ofStage(std::string_view member) {
  const Record* point = WndPointDetail::stage();
  return point ? point->get(member) : nil;
}

/// Then it can be swept, and its chest be opened.
bool hasAllStars() { return ofStage("Star") == MapProcess::POINT_STAR_DEFEINE; }

void offerPosition(const std::string& function, const char* button) {
  NamedFunctions::add("WndPointDetail:" + function,
                      callback([button] { return WndPointDetail::getPosition(button); }));
}

OFFER(WndPointDetail, resetPointDetailData, updateWndStuff, chkNeedSuggest)
ON_LOAD(NamedFunctions::add("WndPointDetail:getCurTotalChallengeTimes",
                            callback([] { return ofStage("TotalChallengingTimes").integerOr(0); }));
        offerPosition("getBtnJumpPos", "btn_Jump");
        offerPosition("getBtnJumpEgihtTimesPos", "btn_JumpEgihtTimes");
        offerPosition("getBtnGoPos", "btn_BattleNow");)
}  // namespace

WndPointDetail::Shown& WndPointDetail::last() { return loginPart<Shown>(); }

Record* WndPointDetail::stage() {
  return findPlayerRecord("MapSectionData") ? MapProcess::getPoint(last().m_nSectionId, last().m_nPointsId)
                                            : nullptr;
}

void WndPointDetail::onOpenWnd(int sectionId, int pointId) {
  dealOutSide(OutSide::close);
  last().m_nSectionId = sectionId;
  last().m_nPointsId = pointId;
  open();
}

void WndPointDetail::onOpen() {
  AudioMgr::playClick();
  setText("txt_Wipe", LangMgr::get("TEXT_WNDPOINTDETAIL_WIPE"));
  updateWndStuff();
  CellTeach::nextTeach();
}

void WndPointDetail::onClose() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_CLOSE, false);
  remove();
}

void WndPointDetail::updateWndStuff() {
  const bool isOffered = isExist() || (GlobalFunc::isInBattle() && stage());
  if (isOffered) MapProcess::requestGetPointsInfo(last().m_nSectionId, last().m_nPointsId);
}

Value WndPointDetail::chkNeedSuggest() {
  const WndPointDetail* window = instance();
  return window && window->m_bWarns ? Value(false) : Value("92-6");
}

// ---- what it shows

void WndPointDetail::resetPointDetailData(const Value& point, int suggested, int suggestedForStars,
                                          const Value& dropRemark) {
  WndPointDetail* window = instance();
  if (!window || Record::from(point) != stage()) return;
  window->m_nSuggestCombat = suggested;
  window->m_nSuggestCombatStar = suggestedForStars;
  window->setText("ftDropDes", dropRemark);
  window->initUi(*stage());
}

void WndPointDetail::initUi(const Record& point) {
  const Table* conditions = point.get("FinishStarList").tableOrNull();
  for (int i = 1; conditions && i <= std::min(conditions->length(), MapProcess::POINT_STAR_DEFEINE); ++i) {
    const Record& condition = *Record::from(conditions->get(i));
    StageView::showCondition(*this, "img9_Star" + std::to_string(i), "ttf_Star" + std::to_string(i),
                             condition.get("FinishContent"), condition.get("FinishStatus").truthy());
  }
  setText("ttfID", std::to_string(last().m_nSectionId) + "-" +
                       std::to_string(StageView::numberInChapter(last().m_nPointsId)));
  child<HXUIImage>("imgHead").setFile(StageView::getSectionHeadFile(last().m_nSectionId));
  setText("txt_PointName", point.get("Name"));
  setText("lableMobility", point.get("Consume"));
  setText("txt_PointContent", StageView::asMarkup(point.get("Remark").textOr(""), 22));
  showPower(point.get("Star").integerOr(0));
  showTries();
  showSweeps();
  drawChest();
  showDrops(point.get("PointDropItem"));
  root().enableSchedule("followPower");
}

/// The player may grow stronger in windows above this one.
void WndPointDetail::followPower() {
  if (chkNeedUpdate("PlayerInfoBase").changed) showPower(ofStage("Star").integerOr(0));
}

void WndPointDetail::showPower(int stars) {
  const int own = ThePlayer::combat(), wanted = stars == 0 ? m_nSuggestCombat : m_nSuggestCombatStar;
  const bool lacksStars = stars < MapProcess::POINT_STAR_DEFEINE;
  last().m_bNoNotice = lacksStars && wanted <= own;
  m_bWarns = stars == 0 && wanted > own;
  setText("freeTextMySuggestCombat", StageView::powerRow("POINT_SUGGEST_MYCOMBAT", own, false));
  if (!lacksStars) return;
  show("conSuggestCombat");
  setText("freeTextSuggestCombat",
          StageView::powerRow(stars == 0 ? "POINT_SUGGEST_COMBAT" : "POINT_SUGGEST_COMBAT_THREESTAR", wanted,
                              wanted > own));
}

void WndPointDetail::showTries() {
  setText("ttfChanllengeTimes", StageView::triesOf(*stage()));
  show("btnAddChanllengeTime", ofStage("CurChallengingTimes").integerOr(0) == 0);
}

void WndPointDetail::showSweeps() {
  const auto opensAt = GlobalData.m_tMenuOpenLevel.find("RaidsLevel");
  const bool isOffered = opensAt != GlobalData.m_tMenuOpenLevel.end() && !GlobalFunc::chkNotNeedVip();
  const bool isOpen = isOffered && ThePlayer::level() >= opensAt->second;
  show("conWipe", isOpen);
  setText("txtSweepsLater",
          isOffered && !isOpen ? LangMgr::format("POINT_SWEEPS_LATER", opensAt->second) : "");
  setText("txt_WipeKey", StageChecks::sweepTickets());
  setText("ttfWipeTip", LangMgr::get("TEXT_MAPNOTPASSPOINTWIPETIP"));
  show("conWipeTip", GlobalData.m_bRaidsLevel && hasAllStars());
}

void WndPointDetail::showDrops(const Value& items) {
  child<HXUITableContainer>("tabConDropList").cleanTable();
  oneByOne("tabConDropList", std::ssize(items.itemsOrNone()), 0.08, [this, items](int place) {
    StageView::addDrop(child<HXUITableContainer>("tabConDropList"), items[place + 1], 0.85);
  });
}

void WndPointDetail::drawChest() {
  const bool isClaimed = ofStage("IsRecievePointAward").truthy();
  child<HXUIImage>("img_NorBox").setFile(StageView::chestFile(isClaimed));
  show("imgAwardHint", !isClaimed && hasAllStars());
  show("btn_ThreeStarAward");
}

void WndPointDetail::_onCheakAward() {
  if (ofStage("IsRecievePointAward").truthy()) return;
  auto claimed = [](const Table& ids) {
    if (WndPointDetail* window = instance()) window->drawChest();
    if (CellPointList* button =
            CellSectionPage::buttonOf(ids["nSectionId"].integer(), ids["nPointsId"].integer()))
      button->drawChest();
  };
  ProtocolProcessorPOINTS::getRewardInfo(callback(claimed), last().m_nSectionId, last().m_nPointsId);
}

void WndPointDetail::onAddSuggestCombat() {
  AudioMgr::playClick();
  WndUpgradeGuide::onOpenWnd(WndUpgradeGuide::Stronger);
}

void WndPointDetail::_onExplain() {
  AudioMgr::playClick();
  WndPassport::openWnd();
}

// ---- into the battle

void WndPointDetail::_onBattleNow() {
  if (!chkClickInterval(1)) return;
  if (GlobalFunc::chkQuickGm())
    WndDebugQuickGmNormal::onOpenWnd(last().m_nSectionId, last().m_nPointsId, callback<&_gotoBattle>());
  else if (m_bWarns)
    StageView::adviseToGrow(LangMgr::format("POINT_SUGGEST_TIPS", m_nSuggestCombat),
                            "POINT_TXT_CONTINUE_BATTLE", callback<&_gotoBattle>());
  else
    _gotoBattle();
}

void WndPointDetail::_gotoBattle() {
  if (ofStage("CurChallengingTimes") == 0) return buyTries();
  if (GlobalData.isOpen("Friend") && !GOLBLE_SWITCH::DEBUG_FIGHT_NOW)
    return WndCallFriendIntoBattle::onOpenWnd();
  AudioMgr::playClick();
  if (!chkStamina(1)) return;
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::BUTTON_ENTER_FIGHT, false);
  requestBattleNow();
}

void WndPointDetail::requestBattleNow(const Ref<Table>& helper) {
  if (chkStamina(1)) StageStart::request(last().m_nSectionId, last().m_nPointsId, helper);
}

// ---- purchases; none of them goes on with what needed it

void WndPointDetail::onAddChanllengeTime() {
  AudioMgr::playClick();
  buyTries();
}

void WndPointDetail::buyTries() {
  VipProcess::doBuyWnd(VipProcess::ShopItem::StageTries, last().m_nPointsId, callback<&_callBackBuy>());
}

/// Offers more when it doesn't last for so many runs.
bool WndPointDetail::chkStamina(int runs) {
  constexpr int usualCost = 5;
  return StageChecks::chkStamina(ofStage("Consume").integerOr(usualCost) * runs);
}

void WndPointDetail::_callBackBuy() {
  if (!stage()) return;
  stage()->set("CurChallengingTimes", ofStage("TotalChallengingTimes"));
  if (WndPointDetail* window = instance()) window->showTries();
}

// ---- sweeps

void WndPointDetail::_onJumpBattle() { _jumpBattleProcess(1); }

void WndPointDetail::_onJumpEightTimes() {
  constexpr int mostRuns = 10;
  _jumpBattleProcess(std::min(ofStage("CurChallengingTimes").integerOr(0), mostRuns));
}

void WndPointDetail::showGetRaidsWnd() { VipProcess::showGetRaidsWnd(); }

void WndPointDetail::_jumpBattleProcess(int runs) {
  AudioMgr::playClick();
  if (hasAllStars() && std::exchange(GlobalData.m_bRaidsLevel, false))
    GlobalFunc::writeFile(false, "SweepHintFile");
  show("conWipeTip", false);
  const Value& tries = ofStage("CurChallengingTimes");
  if (!chkClickInterval(0.15) || tries.isNil()) return;  // the server has yet to tell
  if (tries.integer() < std::max(runs, 1)) return buyTries();
  if (!chkStamina(runs)) return;

  const int privilege =
      runs == 1 ? VipProcess::VIPPRIVILAGE_NORMALRAIDS : VipProcess::VIPPRIVILAGE_SAODANGBACI;
  if (const auto right = VipProcess::getShowText(privilege); runs > 1 && !right.isReached)
    StageChecks::offerRecharge(*this, right.tip);
  else
    StageChecks::sweep(*this, last().m_nPointsId, runs, privilege);
}
