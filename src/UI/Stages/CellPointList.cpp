#include "UI/Stages/CellPointList.h"

#include "Global/Config/Config.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/ProtocolProcessorPOINTS.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Stages/StageChecks.h"
#include "UI/Stages/StageView.h"
#include "UI/Stages/WndPointDetail.h"
#include "UI/Task/TaskGuide.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellPointList, _onTouchBegin, _onOpenPointDetail, _onTreasure)

namespace {
void ask(std::string_view question, void (*agreed)()) {
  WndShowTip::openWnd(Tips::YesOrNo, question, callback([agreed](int answer) {
                        if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM) agreed();
                      }));
}

void followMainTask() {
  Record* task = TaskProcess::mainTask();
  if (!task) return;
  GlobalFunc::clearAllWnd();
  TaskProcess::doTask(task);
}
}  // namespace

StageGuide StageGuide::current() {
  if (!GlobalData.m_bTaskGuide || !GlobalData.m_tTaskGuideInfo || TaskProcess::isGuideFulfilled()) return {};
  const Table& guide = *GlobalData.m_tTaskGuideInfo;
  auto is = [&](int type, int subType) { return guide["nType"] == type && guide["nSubType"] == subType; };
  const bool toStage = guide["nType"] == 1, isForced = is(3, 92), toMap = is(9, 10), toChest = is(9, 95);
  if (!toStage && !isForced && !toMap && !toChest) return {};
  const int sectionId = guide["nChapterId"].integerOr(0), pointId = guide["nPointsId"].integerOr(0);
  const bool isForStage = toStage || isForced || (toMap && !guide["nPointsId"].isNil());
  return {sectionId, isForStage && MapProcess::getPoint(sectionId, pointId), pointId, isForced};
}

// ---- the stage

Record* CellPointList::stage() const { return MapProcess::getPoint(m_nSectionId, m_nPointsId); }

/// A stage with a place that can't be read, or lies off the page, is shown on it all the same.
Point CellPointList::placeOf(const Record& point) {
  auto numbers = Util::Split(point.get("Coordinate").textOr(""), "_");
  numbers.resize(2);
  auto within = [](const std::string& text, double most) {
    return std::clamp(Value(text).toNumber().numberOr(most / 2), 0.0, most);
  };
  return {within(numbers[0], page.w), within(numbers[1], page.h)};
}

bool CellPointList::lacksTask(const Record& point) {
  const int task = point.get("NeedTaskId").integerOr(-1);
  return task >= 0 && !TaskProcess::getTaskById(task);
}

bool CellPointList::canClaim(const Record& point) {
  return point.get("IsReceive").truthy() && !point.get("IsRecievePointAward").truthy();
}

// ---- its look

void CellPointList::onOpen() {
  const Record& point = *stage();
  root().setName(std::to_string(m_nSectionId) + "_" + std::to_string(m_nPointsId));
  root().setPosition(placeOf(point));
  drawName(point);
  drawMarks(point);
  drawProgress();
  GlobalFunc::doCellScaleEffect(child("conMain_CellPointList"));
}

void CellPointList::drawName(const Record& point) {
  const std::string name = point.get("Name").textOr("");
  auto& label = child<HXUILabel>("txt_PointName_CellPointList");
  label.setText(name);
  label.setFontSize(label.getFontSize() * (name.size() >= 18 ? 0.7 : name.size() >= 15 ? 0.85 : 1));
  setText("txtNumber_CellPointList", StageView::numberInChapter(m_nPointsId));
  setText("txtTip_CellPointList", LangMgr::get("TEXT_MAP_TEACH"));
}

void CellPointList::drawMarks(const Record& point) {
  const StageGuide guide = StageGuide::current();
  const bool isBoss = point.get("MonsterRemark").toNumber() == 1;
  const bool isLit = guide.namesStage ? guide.sectionId == m_nSectionId && guide.pointId == m_nPointsId
                                      : m_nPointsId == m_nExtraMaxPointId;
  show("con_Boss_WndSection", isBoss);
  show("txtNumber_CellPointList", !isBoss);
  show("ArmCurPointBossLight_CellPointList", isBoss && isLit);
  show("armPointBossLight_CellPointList", isBoss && !isLit);
  show("ArmCurPointLight_CellPointList", !isBoss && isLit);
  show("img_CurPoint_CellPointList", !isBoss && !isLit);
  show("conTaskGuide_CellPointList", isLit && (guide.namesStage ? !guide.isForced : !lacksTask(point)));
}

void CellPointList::drawProgress() {
  const Record* point = m_root ? stage() : nullptr;
  if (!point) return;
  const int stars = point->get("Star").integerOr(0);
  for (int star = 1; star <= MapProcess::POINT_STAR_DEFEINE; ++star)
    child<HXUIImage>("img9_Star" + std::to_string(star) + "_CellPointList")
        .setFile(star <= stars ? StageView::star : StageView::missedStar);
  drawChest();
}

HXUIImage& CellPointList::_getImgTreasureElement() const {
  return child<HXUIImage>("img_Treasure_CellPointList");
}

void CellPointList::drawChest() {
  const Record* point = m_root ? stage() : nullptr;
  if (!point) return;
  const bool isEarned = point->get("Star") == MapProcess::POINT_STAR_DEFEINE;
  const bool isClaimed = point->get("IsRecievePointAward").truthy();
  HXUIImage& chest = _getImgTreasureElement();
  chest.setVisible(isEarned || isClaimed);
  chest.setFile(StageView::chestFile(isClaimed));
  chest.setTouchEnable(!isClaimed);
  show("imgAwardHint_CellPointList", isEarned && !isClaimed);
  if (!isClaimed) return;
  chest.stopAllActions();
  chest.setScale(0.4);
}

// ---- taps

/// It springs back by itself, since a finger may leave it with the dragged page.
void CellPointList::_onTouchBegin() {
  child("con_CellPointList").setScale(0.9);
  after(0.15, [this] { child("con_CellPointList").setScale(1); });
}

void CellPointList::_onOpenPointDetail() {
  const Record* point = m_root ? stage() : nullptr;
  if (!point || !chkExtraPackage()) return;
  const int level = point->get("NeedLevel").integerOr(0);
  if (ThePlayer::level() < level) return Tips::notice(LangMgr::format("POINTDETAIL_LEVELNOTENOUGH", level));
  const bool isNew = point->get("Star").integerOr(0) < 1 &&
                     m_nPointsId >= playerRecord("MapSectionData").get("MapCurPoint").integerOr(0);
  if (isNew && lacksTask(*point))
    return ::ask(LangMgr::format("POINTDETAIL_TASKTIPFONT", point->get("TaskName")), followMainTask);
  WndPointDetail::onOpenWnd(m_nSectionId, m_nPointsId);
}

/// The later chapters stand in a resource package of their own. While it isn't known whether that is here,
/// the tap waits for the answer.
bool CellPointList::chkExtraPackage() {
  return m_nSectionId < Config::get("m_nIncrementalPackageSectionId").integer() ||
         StageChecks::chkExtraPackage(callback<&CellPointList::_onOpenPointDetail>(this));
}

void CellPointList::_onTreasure() {
  if (const Record* point = stage(); point && canClaim(*point))
    ProtocolProcessorPOINTS::getRewardInfo(callback<&CellPointList::drawChest>(this), m_nSectionId,
                                           m_nPointsId);
}
