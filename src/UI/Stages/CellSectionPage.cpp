#include "UI/Stages/CellSectionPage.h"

#include <cmath>

#include "Global/Util/Tables.h"
#include "Protocol/Stages/MapProcess.h"
#include "UI/Stages/CellPointList.h"
#include "UI/Stages/WndSection.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellSectionPage, _delayDoInitUiPoint)

namespace {
OFFER(CellSectionPage, getRelativePositionById, getPointPosById, chkLastPointChestById, getLastPointChestById)

/// In ascending order.
std::deque<int> stageIdsOf(const Value& sectionId) {
  std::deque<int> ids;
  const Record* section = MapProcess::getSection(sectionId);
  if (const Table* stages = section ? section->get("PassPointsList").tableOrNull() : nullptr)
    for (const auto& [id, stage] : Util::pairsByKeys(*stages)) ids.push_back(id.integer());
  return ids;
}

std::deque<int> stagesBefore(const Table& ids) {
  std::deque<int> before = stageIdsOf(ids[1]);
  std::erase_if(before, [&](int id) { return id >= ids[2].integerOr(0); });
  return before;
}
}  // namespace

void CellSectionPage::onOpen() {
  child<HXUIImage>("img_Bg").setFile(MapProcess::getSection(m_nSectionId)->get("Icon").textOr(""));
}

void CellSectionPage::initPointList() {
  if (std::exchange(m_bInit, true)) return;
  m_tWaitDoInitUiPoint = stageIdsOf(m_nSectionId);
  root().enableSchedule("_delayDoInitUiPoint");
}

void CellSectionPage::_delayDoInitUiPoint() {
  if (m_tWaitDoInitUiPoint.empty()) return root().disableSchedule();
  const WndSection* map = WndSection::instance();
  if (!map || map->m_nSectionId != m_nSectionId) return;
  const int id = m_tWaitDoInitUiPoint.front();
  m_tWaitDoInitUiPoint.pop_front();
  const Record *point = MapProcess::getPoint(m_nSectionId, id),
               *next = MapProcess::getPoint(m_nSectionId, id + 1);
  if (!point) return;
  root().addChild(CellPointList::createElement(m_nSectionId, id, m_nExtraMaxPointId).element, id, id);
  if (!next) m_bTrailEnded = true;
  if (!m_bTrailEnded) drawTrail(CellPointList::placeOf(*point), CellPointList::placeOf(*next));
}

void CellSectionPage::showProgress() {
  for (const auto& element : root().getChildren())
    if (auto* button = boundTo<CellPointList>(element.get())) button->drawProgress();
}

CellPointList* CellSectionPage::buttonOf(int sectionId, int pointId) {
  const CellSectionPage* page = WndSection::getSectionPageById(sectionId);
  return page ? boundTo<CellPointList>(page->root().getChildByTag(pointId)) : nullptr;
}

// ---- the trail

std::vector<Point> CellSectionPage::trail(Point from, Point to) {
  constexpr double apart = 20;
  const Point way = to - from;
  const double length = std::hypot(way.x, way.y);
  const int count = length <= apart ? 0 : std::max(1, static_cast<int>(length / apart) - 1);
  std::vector<Point> places;
  for (int k = 1; k <= count; ++k) places.push_back(from + way * ((k + 0.5) * apart / length));
  return places;
}

void CellSectionPage::drawTrail(Point from, Point to) {
  const double rotation = std::fmod(450 - std::atan2(to.y - from.y, to.x - from.x) * 180 / M_PI, 360);
  for (Point place : trail(from, to)) {
    auto arrow = HXUIImage::create();
    arrow->setFile("pve/pve_arrow_blue_pve.png");
    arrow->setRotation(rotation);
    arrow->setPosition(place);
    root().addChild(arrow);
  }
}

// ---- for tutorials

Value CellSectionPage::getRelativePositionById(const Table& ids) {
  const Record* point = MapProcess::getPoint(ids[1], ids[2]);
  if (!point) return nil;
  const Point place = CellPointList::placeOf(*point);
  return list({place.x / CellPointList::page.w, place.y / CellPointList::page.h});
}

Value CellSectionPage::getPointPosById(const Table& ids) {
  const CellPointList* button = buttonOf(ids[1].integerOr(0), ids[2].integerOr(0));
  return button ? Util::getElementPos(&button->root()) : nil;
}

Value CellSectionPage::chkLastPointChestById(const Table& ids) {
  if (ids[3].truthy() && WndSection::getSectionPageById(ids[1].integerOr(0)))
    for (int id : stagesBefore(ids))
      if (CellPointList::canClaim(*MapProcess::getPoint(ids[1], id))) return false;
  return "92-2";
}

Value CellSectionPage::getLastPointChestById(const Table& ids) {
  const std::deque<int> before = stagesBefore(ids);
  const CellPointList* button = before.empty() ? nullptr : buttonOf(ids[1].integer(), before.back());
  return button ? Util::getElementPos(&button->_getImgTreasureElement()) : nil;
}
