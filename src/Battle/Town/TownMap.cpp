#include "Battle/Town/TownMap.h"

#include <algorithm>
#include <cmath>

#include "Battle/BattleDefine.h"
#include "platform/armature.h"
#include "platform/containers.h"
#include "platform/director.h"
#include "platform/widgets.h"

namespace {
constexpr Point middleOfView{0.5, 0.4};
constexpr int widestMap = 20000, smallestCell = 8;

double number(const Value& value, double otherwise = 0) { return value.toNumber().numberOr(otherwise); }

/// Null for what can't be shown.
Ref<HXUIElement> makeItem(const Table& item, const std::string& folder) {
  std::string name = item["name"].textOr("");
  int type = static_cast<int>(number(item["type"]));
  if (type == SceneItemType::TYPE_IMAGE) return HXUIImage::createSprite(folder + name);
  if (type != SceneItemType::TYPE_ANI) return nullptr;
  Ref<HXArmature> animation = HXArmature::create(name);
  if (animation) {
    animation->useBasePoint();
    animation->play(0);
  }
  return animation;
}

Ref<HXUIElement> layerOf(HXUIElement& container) {
  auto layer = HXUIContainer::create();
  layer->setContentSize(container.getContentSize());
  container.addChild(layer);
  return layer;
}

void place(HXUIElement& layer, const Value& entry, const std::string& folder, bool standing) {
  const Table* item = entry.tableOrNull();
  Ref<HXUIElement> element = item ? makeItem(*item, folder) : nullptr;
  if (!element) return;
  if (standing && HXUIImage::scpTo(element.get())) element->setAnchorPointScpTo(0.5, 0);
  element->setPosition(number(item->get("x")), number(item->get("y")));
  element->setScaleX(number(item->get("scaleX"), 1));
  element->setScaleY(number(item->get("scaleY"), 1));
  element->setRotation(number(item->get("rotation")));
  layer.addChild(element, static_cast<int>(number(item->get("order"))));
}
}  // namespace

TownMap::TownMap(const Table& sceneFile, const std::string& fileName, HXUIElement& container)
    : size_{std::clamp(number(sceneFile["sceneWidth"]), Director::windowSize().w, double(widestMap)),
            std::clamp(number(sceneFile["sceneHeight"]), Director::windowSize().h, double(widestMap))},
      container_(&container) {
  container.setContentSize(size_);
  std::string folder = "gameScene/" + sceneFile["indexName"].textOr(fileName) + "/mapLayer";
  addLayer(sceneFile["mapTileLayer"], folder + "1/");
  if (const Table* decoration = sceneFile["mapItemLayer"].tableOrNull()) {
    addLayer(decoration->get(1), folder + "2/");
    addLayer(decoration->get(2), folder + "3/");
  }
  objects_ = layerOf(container);
  if (const Table* objects = sceneFile["mapObjectLayer"].tableOrNull())
    for (const auto& [key, object] : *objects) place(*objects_, object, "gameScene/objectLayer/", true);
  readWalls(sceneFile);
}

void TownMap::addLayer(const Value& items, const std::string& folder) {
  Ref<HXUIElement> layer = layerOf(*container_);
  if (const Table* all = items.tableOrNull())
    for (const auto& [key, item] : *all) place(*layer, item, folder, false);
}

// ---- walls

void TownMap::readWalls(const Table& sceneFile) {
  double edge = std::max(number(sceneFile["rectSize"]), double(smallestCell));
  cell_ = {edge, edge};
  grid_.rows = static_cast<int>(std::ceil(size_.h / edge));
  grid_.columns = static_cast<int>(std::ceil(size_.w / edge));
  grid_.closed = [this](int row, int col) { return isWall(row, col); };
  walls_.assign(static_cast<size_t>(grid_.rows) * grid_.columns, false);
  const Table* cells = sceneFile["rectCollect"].tableOrNull();
  if (!cells || !sceneFile["noRedundancyData"].truthy()) return;
  // Packed: kind, row and column of one cell after another.
  for (int at = 1; at + 2 <= cells->length(); at += 3) {
    int kind = cells->get(at).integerOr(0), row = cells->get(at + 1).integerOr(0),
        col = cells->get(at + 2).integerOr(0);
    bool blocks = kind == GridType::GRID_TYPE_BARRIER || kind == GridType::GRID_TYPE_HALFBARRIER;
    if (blocks && row >= 1 && row <= grid_.rows && col >= 1 && col <= grid_.columns)
      walls_[static_cast<size_t>(row - 1) * grid_.columns + col - 1] = true;
  }
}

bool TownMap::isWall(int row, int col) const {
  if (row < 1 || row > grid_.rows || col < 1 || col > grid_.columns) return true;
  return walls_[static_cast<size_t>(row - 1) * grid_.columns + col - 1];
}

bool TownMap::isOpen(Point place) const {
  GridCell cell = cellAt(place, cell_);
  return Rect{0, 0, size_.w, size_.h}.contains(place) && !isWall(cell.row, cell.col);
}

std::vector<Point> TownMap::findWay(Point from, Point to) const {
  std::vector<Point> way;
  for (GridCell cell : findPath(grid_, cellAt(from, cell_), cellAt(to, cell_)))
    way.push_back({(cell.col - 0.5) * cell_.w, (cell.row - 0.5) * cell_.h});
  if (!way.empty()) way.erase(way.begin());  // he stands on it
  if (isOpen(to)) {
    if (!way.empty()) way.pop_back();
    way.push_back(to);
  }
  return way;
}

// ---- view

void TownMap::lookAt(Point place) {
  Size view = Director::windowSize();
  container_->setPosition(-std::clamp(place.x - view.w * middleOfView.x, 0.0, size_.w - view.w),
                          -std::clamp(place.y - view.h * middleOfView.y, 0.0, size_.h - view.h));
}
