/*
 * Turns the parsed table of a map into a SceneFile, and refuses the whole of it at the first
 * member that fails a check. SceneFile::read tests the sizes first, then reads the cells of the
 * walk grid, the picture layers and the objects, each step filling the same scene. Small helpers
 * fetch numbers, tables and names and do most of the checking. Pictures come either from one pack
 * per layer or from single files, as specialMap says; objects split into placements of sprites and
 * mere adornment.
 */
#include "Battle/World/SceneFile.h"

#include <cmath>

#include "core/error.h"
#include "platform/ui/images.h"

namespace {
constexpr double widestMap = 50'000, mostCells = 1'000'000, largestNumber = 1e9;
constexpr int mostInLayer = 20'000;

void require(bool holds, std::string_view member) {
  if (!holds) fail("scene file: \"" + std::string(member) + "\" is missing, malformed or too large");
}

/// Numbers may stand as texts.
double numberOf(const Value& value, std::string_view member) {
  Value number = value.toNumber();
  // NaN fails here, too, because its comparison with the limit is false. What passes is finite and
  // fits an int, on which whole() relies.
  require(number.isNumber() && std::abs(number.number()) <= largestNumber, member);
  return number.number();
}

// The fallback serves only for a member that is nil. One that is there but no number fails even
// so: a scaleX of "big" isn't taken as 1.
double number(const Table& from, std::string_view member, std::optional<double> otherwise = {}) {
  return otherwise && from[member].isNil() ? *otherwise : numberOf(from[member], member);
}

int whole(const Table& from, std::string_view member, std::optional<double> otherwise = {}) {
  return static_cast<int>(number(from, member, otherwise));
}

Table& tableOf(const Value& value, std::string_view member) {
  require(value.isTable(), member);
  return value.table();
}

Table& member(const Table& from, std::string_view name) { return tableOf(from[name], name); }

/// It becomes part of a path, and must not lead out of the game's own folders.
std::string pathName(std::string name) {
  // Two dots are refused anywhere in the name, even in "a..b". An empty name passes.
  require(name.find("..") == name.npos && !name.starts_with('/'), name);
  return name;
}

// ---- sprites

BaseInf readBaseInf(const Table& from) {
  BaseInf inf{.actorId = whole(from, "actorId", 0),
              .order = number(from, "order", 0),
              .rotation = number(from, "rotation", 0),
              .scaleX = number(from, "scaleX", 1),
              .scaleY = number(from, "scaleY", 1)};
  if (from.has("x") && from.has("y")) inf.position = Point{number(from, "x"), number(from, "y")};
  if (from.has("flag")) {
    // A flag that is absent from the table counts as false, so an empty flag table turns off
    // bAlwaysActive, whose default is true. bVisible stays true, as it is negated.
    auto isSet = [&flag = member(from, "flag")](const char* name) { return flag[name].booleanOr(false); };
    // The editor's "visible" hides.
    inf.flag = SpriteFlags{isSet("alwaysActive"), isSet("cantBeActive"), !isSet("visible")};
  }
  if (from.has("acitveBox")) {
    auto at = [&box = member(from, "acitveBox")](int index) { return numberOf(box[index], "acitveBox"); };
    inf.activeBox = Rect{at(1), at(2), at(3), at(4)};
  }
  return inf;
}

Placement readPlacement(const Table& entry) {
  // Both tables are shared with the file's own data, not copied. exparam may be absent and then
  // stays the empty table of the default, while templateInf and its id are required.
  Placement placement{.templateInf = Ref(&member(entry, "templateInf"))};
  placement.templateId = whole(*placement.templateInf, "NpcTemplateId");
  if (entry.has("baseInf")) placement.baseInf = readBaseInf(member(entry, "baseInf"));
  if (entry.has("exparam")) placement.exparam = Ref(&member(entry, "exparam"));
  return placement;
}

// ---- layers

SceneItem readItem(const Table& from, int type) {
  require(from["name"].isText(), "name");
  return {static_cast<SceneItemType>(type),
          pathName(from["name"].toText()),
          {number(from, "x"), number(from, "y")},
          {number(from, "scaleX", 1), number(from, "scaleY", 1)},
          number(from, "rotation", 0),
          whole(from, "order", 0)};
}

/// Brings a picture to the size that its entry gives, whatever that of its file.
void fit(SceneItem& item, const Table& entry) {
  // Needs the final path in item.name, because the size is looked up by it. The entry's own scale
  // is kept as a factor. A picture of 100 by 50 with width 200 and no height gets twice its scale
  // on both axes; with height 50 it gets twice on x and once on y.
  const double width = number(entry, "width", 0), height = number(entry, "height", 0);
  if (item.type != TYPE_IMAGE || width <= 0) return;
  const Size own = shownImageSize(item.name);
  item.scale.x *= width / own.w;
  item.scale.y *= height > 0 ? height / own.h : width / own.w;
}

/// Calls visit(entry, type) for each entry of a layer.
template <class Visit>
void forEntries(const Table& layer, Visit visit) {
  require(layer.count() <= mostInLayer, "a layer");
  for (const auto& [key, value] : layer) {
    if (key == "width") continue;
    const Table& entry = tableOf(value, "an entry of a layer");
    visit(entry, whole(entry, "type", 0));
  }
}

/// A layer of one texture pack; an empty one is none.
std::optional<SceneLayer> readPackLayer(const Table& from, std::string pack, bool allAreImages) {
  if (from.empty()) return {};
  SceneLayer layer{.pack = std::move(pack)};
  forEntries(from, [&](const Table& entry, int type) {
    if (allAreImages || type == TYPE_IMAGE) layer.items.push_back(readItem(entry, TYPE_IMAGE));
  });
  return layer;
}

SceneLayer readFileLayer(const Table& from, const std::string& folder, bool withAnimations) {
  SceneLayer layer;
  forEntries(from, [&](const Table& entry, int type) {
    if (type != TYPE_IMAGE && !(type == TYPE_ANI && withAnimations)) return;
    SceneItem item = readItem(entry, type);
    if (type == TYPE_IMAGE && whole(entry, "mode", 0) != 0) {  // colours and mask
      // A shorter name would make size() - 4 wrap around, and one of four letters would leave no
      // base. As an example, "tree.png" in the folder "f/" becomes "f/tree.jpg,f/tree.png".
      require(item.name.size() > 4, "name");
      std::string base = folder + item.name.substr(0, item.name.size() - 4);
      item.name = base + ".jpg," + base + ".png";
    } else {
      item.name = folder + item.name;
    }
    fit(item, entry);
    layer.items.push_back(std::move(item));
  });
  return layer;
}

void readLayers(SceneFile& scene, const Table& file, std::string_view fileName) {
  using enum SceneFile::Layer;
  const bool isOfFiles = file["specialMap"].toNumber() == 1;
  std::string map = isOfFiles ? file["indexName"].textOr("") : "";
  // A pack map drops what follows the first underscore, so "town_3" uses the folder of "town"; a
  // name without one is taken whole. A map of files uses indexName, or else its full file name.
  if (map.empty()) map = isOfFiles ? fileName : fileName.substr(0, fileName.find('_'));
  const std::string root = "gameScene/" + pathName(map) + "/";
  const Table &scroll = member(file, "mapScrollLayer"), &items = member(file, "mapItemLayer"),
              &widths = member(file, "scrollLayerWidths");

  auto read = [&](SceneFile::Layer index, const Value& value, const std::string& name, int widthAt = 0) {
    const Table& from = tableOf(value, name);
    std::string folder = root + name + "/";
    auto& layer = scene.layers[index];
    layer = isOfFiles ? readFileLayer(from, folder, index != TILES)
                      : readPackLayer(from, folder + name + ".png", index == ITEMS_1 || index == ITEMS_2);
    if (!layer || !widthAt) return;
    // In a map of files the layer's own width comes before the shared list.
    const Value& width = isOfFiles && from.has("width") ? from["width"] : widths[widthAt];
    if (!width.isNil()) layer->width = numberOf(width, "width");
  };
  read(SCROLL_1, scroll[1], "scrollLayer1", 1);
  read(SCROLL_2, scroll[2], "scrollLayer2", 2);
  read(FRONT, file["mapScrollLayerFront"], "mapLayer3", 3);
  read(TILES, file["mapTileLayer"], "mapLayer1");
  read(ITEMS_1, items[1], "mapLayer2");
  read(ITEMS_2, items[2], "mapLayer3");
}

void readObjects(SceneFile& scene, const Table& objects) {
  SceneLayer& layer = scene.layers[SceneFile::OBJECTS].emplace();
  forEntries(objects, [&](const Table& entry, int type) {
    if (type == TYPE_OBJ) scene.placements.push_back(readPlacement(entry));
    if (type != TYPE_IMAGE && type != TYPE_ANI) return;
    SceneItem& item = layer.items.emplace_back(readItem(entry, type));
    // The folder must be there before fit looks up the size. Animations keep their bare name.
    if (type == TYPE_IMAGE) item.name.insert(0, "gameScene/objectLayer/");
    fit(item, entry);
  });
}

// ---- walk grid

void readCells(SceneFile& scene, const Table& cells, bool isPacked) {
  auto add = [&scene](const Value& flag, const Value& row, const Value& col) {
    auto of = [](const Value& value) { return static_cast<int>(numberOf(value, "rectCollect")); };
    int type = of(flag);
    require(type >= GRID_TYPE_NORMAL && type <= GRID_TYPE_HALFBARRIER, "rectCollect");
    scene.cells.push_back({static_cast<GridType>(type), of(row), of(col)});
  };
  if (isPacked) {
    std::span<const Value> numbers = cells.items();
    // A count above the run of items means that there are other keys as well. Each cell takes
    // three numbers, flag, row and column: f, 5, 7, g, 5, 8 gives two cells in row 5.
    require(std::ssize(numbers) == cells.count() && numbers.size() % 3 == 0, "rectCollect");
    for (size_t at = 0; at < numbers.size(); at += 3) add(numbers[at], numbers[at + 1], numbers[at + 2]);
    return;
  }
  for (const auto& [key, value] : cells) {
    const Table& cell = tableOf(value, "rectCollect");
    add(cell["flag"], cell["row"], cell["col"]);
  }
}
}  // namespace

SceneFile SceneFile::read(const Table& file, std::string_view fileName) {
  SceneFile scene{.size = {number(file, "sceneWidth"), number(file, "sceneHeight")},
                  .rectSize = number(file, "rectSize"),
                  .enemyNum = whole(file, "enemyNum", 0)};
  auto [width, height] = scene.size;
  require(width >= 1 && width <= widestMap, "sceneWidth");
  require(height >= 1 && height <= widestMap, "sceneHeight");
  // The bound on rectSize comes first, so the divisions can't meet zero. A map of 4000 by 2000
  // with cells of 40 has 100 * 50 = 5000 cells; with cells of 1 it has 8,000,000 and is refused.
  require(scene.rectSize >= 1 && (width / scene.rectSize) * (height / scene.rectSize) <= mostCells,
          "rectSize");
  readCells(scene, member(file, "rectCollect"), file["noRedundancyData"].booleanOr(false));
  readLayers(scene, file, fileName);
  readObjects(scene, member(file, "mapObjectLayer"));
  if (file.has("sceneData"))
    for (const Value& picture : member(file, "sceneData").items())
      scene.sceneData.push_back(pathName(picture.textOr("")));
  return scene;
}

const Placement* SceneFile::find(int templateId) const {
  for (const Placement& placement : placements)
    if (placement.templateId == templateId) return &placement;
  return nullptr;
}
