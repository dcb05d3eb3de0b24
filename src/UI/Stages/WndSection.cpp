#include "UI/Stages/WndSection.h"

#include "Battle/World/TownScene.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/Util/Timer.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Stages/CellPointList.h"
#include "UI/Stages/CellSectionPage.h"
#include "UI/Stages/StageView.h"
#include "UI/Stages/WndChapterForecast.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/action.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndSection, _onUpSection, _onDownSection, _getCurPageIndex, _hideArrow, _onBtnSectionTreasure,
            onForecast)

namespace {
using namespace ProtocolDefine;

OFFER(WndSection, onOpenWnd, isExist, showProgress)
ON_LOAD(NamedFunctions::add("WndSection:getSceneBoxPos",
                            callback([] { return WndSection::getPosition("btn_SectionTreasure"); }));)

/// A member of a chapter's record; nil for a chapter that there isn't.
const Value& ofSection(int sectionId, std::string_view member) {
  const Record* section = MapProcess::getSection(sectionId);
  return section ? section->get(member) : nil;
}

int currentSection() { return playerRecord("MapSectionData").get("MapCurSection").integerOr(1); }

bool isLevelTooLowFor(int sectionId) {
  return ThePlayer::level() < ofSection(sectionId, "NeedLevel").integerOr(0);
}

/// The last stage of these chapters that the player has won or may try; 0 when there is none.
int furthestStage(int lastSection) {
  for (int sectionId = lastSection; sectionId >= 1; --sectionId) {
    const Table* stages = ofSection(sectionId, "PassPointsList").tableOrNull();
    if (!stages) continue;
    for (const auto& [id, stage] : Util::pairsByKeys(*stages, false))
      if (const Record& point = *Record::from(stage);
          point.get("IsClearance").truthy() || !CellPointList::lacksTask(point))
        return id.integer();
  }
  return 0;
}

/// True once there is nothing more to wait for.
bool _delayOpenWnd(bool bKeepPos) {
  if (!findPlayerList("MapPassSectionList")) return false;
  if (WndSection::isClosed() && !GlobalFunc::isInBattle()) WndSection::open(bKeepPos);
  return true;
}

bool isTitle(const Value& item) {
  return item["m_nItemType"] == GlobalDefine::ItemType::CURRENCY &&
         item["m_nItemSubType"] == GlobalDefine::ItemSubType::THIRTEEN;
}
}  // namespace

void WndSection::onOpenWnd(bool bKeepPos) {
  if (_delayOpenWnd(bKeepPos)) return;
  MapProcess::_requestGetSectionList();
  GlobalChkRecordScheduler::insertRecordScheduler("WndSection waits for the chapters",
                                                  callback<&_delayOpenWnd>(), bKeepPos, 0.1);
  GlobalChkRecordScheduler::startRecordScheduler();
}

WndSection::WndSection(bool bKeepPos)
    : Window({.cover = Cover::Scene, .closeAfter = std::nullopt}), m_bKeepPos(bKeepPos) {}

void WndSection::onOpen() {
  constexpr std::string_view mark = "icon/ico_tran_tixing.png";
  setText("freeTextTipUp", LangMgr::format("TEXT_FB_TIPUP", mark, StageView::star));
  setText("freeTextTipDown", LangMgr::format("TEXT_FB_TIPDOWN", mark, StageView::star));
  _createMap();
  MapProcess::_requestGetAllPointsProcess();  // he may have won more stars on another device
  if (!GlobalData.m_tTeach.m_bTeach) return;

  child<HXUIPageContainer>("pagecon_CellList").setEnableMoveHorizontal(false);
  constexpr int pointsAtChest = 1002;  // which must have been built by then
  if (GlobalData.m_tTaskGuideInfo && GlobalData.m_tTaskGuideInfo->get("nPointsId") == pointsAtChest)
    after(0.25, [] { CellTeach::nextTeach(); });
  else
    CellTeach::nextTeach();
}

void WndSection::onClose() {
  AudioMgr::playClick();
  if (TownScene* town = TownScene::current(); town && !m_bKeepPos) town->placeAtPortal();
  remove();
}

void WndSection::onClosed() { MapProcess::release(); }

// ---- pages

void WndSection::_createMap() {
  while (ofSection(m_nSectionCount + 1, "IsShow").truthy() && !isLevelTooLowFor(m_nSectionCount + 1))
    ++m_nSectionCount;
  auto& pages = child<HXUIPageContainer>("pagecon_CellList");
  const int furthest = furthestStage(m_nSectionCount);
  for (int sectionId = 1; sectionId <= m_nSectionCount; ++sectionId)
    pages.setPageElement(sectionId - 1, CellSectionPage::createElement(sectionId, furthest).element);

  const int guided = StageGuide::current().sectionId;
  _changePageDataLogic(std::max(1, std::min(guided > 0 ? guided : currentSection(), m_nSectionCount)));
  pages.setDefaultCenterPage(m_nSectionId - 1);
}

CellSectionPage* WndSection::getSectionPageById(int sectionId) {
  const WndSection* map = instance();
  return map ? boundTo<CellSectionPage>(
                   map->child<HXUIPageContainer>("pagecon_CellList").getPageElement(sectionId - 1))
             : nullptr;
}

void WndSection::_changePageDataLogic(int sectionId) {
  m_nSectionId = sectionId;
  setText("txt_GetStar", ofSection(sectionId, "HasStar"));
  setText("txtTotalStar", "/" + std::to_string(ofSection(sectionId, "TotalStar").integerOr(0)));
  setText("txtChapterName", ofSection(sectionId, "ChapterName"));
  child<HXUIImage>("img_SectionName").setFile(StageView::getSectionHeadFile(sectionId));
  child<HXUIImage>("img_Sea").setFile("pve/bg_sea" + std::to_string(sectionId) + ".jpg");
  show("btn_UpSection", sectionId > 1);
  show("btn_DownSection", sectionId < std::max(m_nSectionCount, currentSection()));
  setTreasureImgOpen();
  if (CellSectionPage* page = getSectionPageById(sectionId)) page->initPointList();
}

void WndSection::turnPage(int by) {
  AudioMgr::playClick();
  if (!chkClickInterval(0.13)) return;
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_FANYE, false);
  const int next = m_nSectionId + by;
  if (next > m_nSectionCount && isLevelTooLowFor(next))
    Tips::notice(LangMgr::format("TEXT_MAPLEVELNOENOUGH", ofSection(next, "NeedLevel")));
  if (next < 1 || next > m_nSectionCount) return;
  _changePageDataLogic(next);
  setArrowsTouchable(false);
  auto& pages = child<HXUIPageContainer>("pagecon_CellList");
  pages.slideToPosition(0.5, -by * pages.getContentSize().w, 0, 0.8, "_hideArrow");
}

void WndSection::_getCurPageIndex(int page) {
  _changePageDataLogic(page + 1);
  setArrowsTouchable(true);
}

void WndSection::setArrowsTouchable(bool touchable) {
  for (auto arrow : {"btn_UpSection", "btn_DownSection"}) child(arrow).setTouchEnable(touchable);
}

void WndSection::onForecast() {
  AudioMgr::playClick();
  WndChapterForecast::onOpenWnd(m_nSectionId);
}

// ---- the chests

void WndSection::showProgress() {
  WndSection* map = instance();
  if (!map) return;
  map->setText("txt_GetStar", ofSection(map->m_nSectionId, "HasStar"));
  map->setTreasureImgOpen();
  if (CellSectionPage* page = getSectionPageById(map->m_nSectionId)) page->showProgress();
}

void WndSection::setTreasureImgOpen() {
  const bool isFull = ofSection(m_nSectionId, "IsFullStar").truthy();
  const bool isClaimed = isFull && ofSection(m_nSectionId, "IsGetSectionAward").truthy();
  child<HXUIImage>("img_SectionTreasureNor")
      .setFile(isClaimed ? "items/item_box_open_1.png" : "items/item_box_1.png");
  show("imgAwardHint", isFull && !isClaimed);
  HXUIElement& chest = child("btn_SectionTreasure");
  chest.stopAllActions();
  chest.setScale(1);
  if (!isFull || isClaimed) return;
  auto pulse =
      HXUIActionSequence::create(HXUIActionScaleTo::create(1, 1.25), HXUIActionScaleTo::create(1, 1));
  pulse->setIsLoop(true);
  chest.runUIAction(pulse);
}

void WndSection::_onBtnSectionTreasure() {
  AudioMgr::playClick();
  if (ofSection(m_nSectionId, "IsGetSectionAward").truthy())
    return Tips::notice(LangMgr::get("POINT_HAVEGET"));
  ask(POINTS_GetChapterReward, {{"nChapterId", m_nSectionId}},
      [this, chapter = m_nSectionId](Table& reply) { showChest(chapter, reply); });
}

void WndSection::showChest(int chapter, Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> all = PlayerProcess::formatItemList(reply), items = list();
  Value title;
  for (const Value& item : all->items())
    if (isTitle(item))
      title = item;
    else
      items->append(item);
  const Callback claim = callback(this, [this, chapter] { claimChest(chapter); });
  if (title.isNil())
    WndGetReward::onOpenGetReward()->setWndData(*table({{"tRewardList", items}}), WndGetReward::Chapter,
                                                claim);
  else
    WndThirtyStarReward::onOpenWnd(items, title, claim);
}

void WndSection::claimChest(int chapter) {
  const bool isFull = ofSection(chapter, "IsFullStar").truthy();
  if (isFull && !ofSection(chapter, "IsGetSectionAward").truthy()) {
    ask(POINTS_ReceiveChapterReward, {{"nChapterId", chapter}},
        [this, chapter](Table& reply) { takeUpChest(chapter, reply); });
    return MapProcess::_requestGetSectionList();  // tells it should the reply get lost
  }
  AudioMgr::playClick();
  Tips::notice(
      LangMgr::get(isFull ? "POINTDETAIL_GETSECTIONDAWARDED" : "POINTDETAIL_CANOT_GETSECTIONDAWARD"));
}

void WndSection::takeUpChest(int chapter, Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  ProtocolProcessorBattleRelate::processMoreStronger(reply);
  WndGetReward::playGetRewardEffect(1);
  WndGetReward::onCloseGetReward();
  if (Record* section = MapProcess::getSection(chapter)) {
    section->set("IsFullStar", true);
    section->set("IsGetSectionAward", true);
    MapProcess::_writeSectionCacheData(*section);
  }
  setTreasureImgOpen();
  Tips::notice(LangMgr::get("POINTDETAIL_CANOT_GETSECTIONAEAREDSUC"));
}
