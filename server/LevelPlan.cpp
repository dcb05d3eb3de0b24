#include "server/LevelPlan.h"

#include <string>
#include <vector>

#include "Battle/BattleDefine.h"
#include "core/error.h"
#include "platform/ui/images.h"
#include "server/DataFiles.h"

namespace {
constexpr int cell = 40, tile = 512;
constexpr char plainFloor = '.', soldier = 'S';

/// A new table with the entries of all; the later ones hold.
Ref<Table> joined(std::initializer_list<Value> tables) {
  Ref<Table> all = table();
  for (const Value& one : tables)
    if (one.isTable())
      for (const auto& [key, value] : one.table()) all->set(key, value);
  return all;
}

Ref<Table> picture(const std::string& name, Point at) {
  return table({{"type", TYPE_IMAGE}, {"name", name}, {"x", at.x}, {"y", at.y}});
}

/// Lies on the ground in the size that "pictures.txt" gives it, so that it joins its neighbours.
Ref<Table> flatPicture(const std::string& name, Point at) {
  Ref<Table> item = picture(name, at);
  if (const PictureSketch* planned = pictureSketch(name)) {
    item->set("width", planned->size.w);
    item->set("height", planned->size.h);
  }
  return item;
}

/// What a wave brings where it names nothing of its own.
Ref<Table> kindsOfStage(const Table& stage) {
  auto params = table();
  for (int kind = 1; kind <= 3; ++kind) {
    params->set("template" + std::to_string(kind),
                stage.has("monsters") ? stage["monsters"][kind].integerOr(0) : 0);
    params->set("level" + std::to_string(kind), stage["level"]);
  }
  return params;
}

/// The monsters that a wave calls by name, as the kinds of a spawn point.
Ref<Table> kindsOfWave(const Table& wave, const Table& common) {
  auto params = table();
  int kinds = 0;
  auto add = [&](const Ref<Table>& kind) {
    check(kind->has("template") && ++kinds <= 3, "level: a wave brings up to three known kinds of monsters");
    for (const auto& [name, value] : *kind) params->set(name.toText() + std::to_string(kinds), value);
  };
  const Table& monsters = common["monsters"].table();
  if (const Value& elite = wave["elite"]; elite.isTable()) {
    const Ref<Table> kind = joined({common["elite"], monsters[elite["is"].toText()], elite});
    kind->set("eliteNum", kind->get("num"));
    add(kind);
  }
  for (const auto& [name, count] : wave)
    if (monsters.has(name.toText())) add(joined({monsters[name.toText()], table({{"num", count}})}));
  return params;
}

class Expansion {
 public:
  Expansion(const Table& level, const Table& stage)
      : level_(level), stageLevel_(stage["level"]), ground_(level["ground"].text()) {
    for (const Value& line : level["plan"].table().items()) plan_.emplace(plan_.begin(), line.text());
    check(!plan_.empty(), "level: the plan is empty");
    rows_ = static_cast<int>(plan_.size());
    columns_ = static_cast<int>(plan_[0].size());
    for (const std::string& line : plan_)
      check(std::ssize(line) == columns_, "level: lines of unequal length");
    const Ref<Table> common = DataFiles::read(LevelPlan::signsFile);
    signs_ = joined({common->get("signs"), level["signs"]});
    if (level.has("waves")) addWaveSigns(*common, stage);
  }

  Ref<Table> scene() {
    Ref<Table> cells = walkGrid();
    layGround();
    // From left to right, as the player meets them.
    for (int col = 0; col < columns_; ++col)
      for (int row = 0; row < rows_; ++row) {
        const Value& sign = signAt(row, col);
        if (sign.isNil()) continue;
        if (!sign["flat"].truthy()) layFloorUnder(row, col);
        sign["picture"].isNil() ? addSprite(sign, row, col) : addScenery(sign, row, col);
      }
    return table({{"sceneWidth", columns_ * cell},
                  {"sceneHeight", rows_ * cell},
                  {"specialMap", 1},
                  {"indexName", "stage"},
                  {"scrollLayerWidths", list()},
                  {"mapScrollLayer", list({list(), list()})},
                  {"mapScrollLayerFront", list()},
                  {"mapTileLayer", tiles_},
                  {"mapItemLayer", list({road_, flat_})},
                  {"mapObjectLayer", objects_},
                  {"mapBlockLayer", list()},
                  {"rectSize", cell},
                  {"noRedundancyData", true},
                  {"rectCollect", cells},
                  {"enemyNum", enemies_}});
  }

 private:
  char at(int row, int col) const {
    return row >= 0 && row < rows_ && col >= 0 && col < columns_ ? plan_[row][col] : plainFloor;
  }

  /// Nil for plain floor.
  const Value& signAt(int row, int col) const {
    const std::string name(1, at(row, col));
    const Value& sign = signs_->get(name);
    if (sign.isNil() && name[0] != plainFloor) fail("level: the sign " + name + " means nothing");
    return sign;
  }

  void addWaveSigns(const Table& common, const Table& stage) {
    const Table& waves = level_["waves"].table();
    std::string before = "-1";  // the groups that must be dead
    for (int group = 1; group <= waves.length(); ++group) {
      const Table& wave = waves[group].table();
      const Ref<Table> params =
          joined({common["wave"]["exparam"], kindsOfStage(stage), waves[group], kindsOfWave(wave, common)});
      params->set("groupID", group);
      params->set("condition", before);
      if (wave.has("beside")) {
        params->set("callType", 1);
      } else {
        const std::string woken = groupsBeside(group);
        if (!woken.empty()) params->set("activation", woken.substr(1));
        before = std::to_string(group) + woken;
      }
      const Ref<Table> place = joined({common["wave"]["baseInf"]});
      if (const Value& spread = wave.has("spread") ? wave["spread"] : level_["spread"]; spread.isTable()) {
        const double w = spread[1].number() * cell, h = spread[2].number() * cell;
        place->set("acitveBox", list({-w / 2, -h / 2, w, h}));
      }
      signs_->set(std::to_string(group),
                  joined({common["wave"], table({{"baseInf", place}, {"exparam", params}})}));
    }
  }

  /// Each with a "_" in front.
  std::string groupsBeside(int main) const {
    const Table& waves = level_["waves"].table();
    std::string groups;
    for (int group = 1; group <= waves.length(); ++group)
      if (waves[group]["beside"] == main) groups += "_" + std::to_string(group);
    return groups;
  }

  int typeAt(int row, int col) const {
    const Value& sign = signAt(row, col);
    return sign.isNil() ? GRID_TYPE_NORMAL : sign["cell"].integerOr(GRID_TYPE_NORMAL);
  }

  bool isWall(int row, int col) const {
    return typeAt(row, col) == GRID_TYPE_BARRIER || typeAt(row, col) == GRID_TYPE_HALFBARRIER;
  }

  /// By cell, row after row: whether walls part it from where the soldier starts.
  std::vector<bool> cutOff() const {
    std::vector<std::pair<int, int>> open;
    for (int row = 0; row < rows_; ++row)
      if (size_t col = plan_[row].find(soldier); col != std::string::npos) open.emplace_back(row, col);
    std::vector<bool> isCutOff(rows_ * columns_, !open.empty());
    while (!open.empty()) {
      const auto [row, col] = open.back();
      open.pop_back();
      if (row < 0 || row >= rows_ || col < 0 || col >= columns_) continue;
      if (!isCutOff[row * columns_ + col] || isWall(row, col)) continue;
      isCutOff[row * columns_ + col] = false;
      open.insert(open.end(), {{row + 1, col}, {row - 1, col}, {row, col + 1}, {row, col - 1}});
    }
    return isCutOff;
  }

  /// Nobody is to be put right beside a wall, nor where the soldier can't get at him.
  Ref<Table> walkGrid() const {
    const std::vector<bool> isCutOff = cutOff();
    Table::Items cells;
    for (int row = 0; row < rows_; ++row)
      for (int col = 0; col < columns_; ++col) {
        int type = typeAt(row, col);
        if (!isWall(row, col) && (isCutOff[row * columns_ + col] || isWall(row + 1, col) ||
                                  isWall(row - 1, col) || isWall(row, col + 1) || isWall(row, col - 1)))
          type = type == GRID_TYPE_SHADOW ? GRID_TYPE_SHADOWBUFFER : GRID_TYPE_BUFFER;
        if (type != GRID_TYPE_NORMAL) cells.insert(cells.end(), {type, row + 1, col + 1});
      }
    return make<Table>(std::move(cells));
  }

  /// Each picture comes in a few looks, which suit the ground.
  std::string fileOf(std::string_view kind, int row, int col) const {
    const uint32_t look = hashText(std::to_string(row * 1000 + col)) % 5 + 1;
    return std::string(kind) + "_" + ground_ + std::to_string(look) + ".png";
  }

  void layGround() {
    for (int col = 0; col * tile < columns_ * cell; ++col) {
      const double x = (col + 0.5) * tile;
      for (int row = 0; row * tile < rows_ * cell; ++row)
        tiles_->append(flatPicture(fileOf("map_ground", row, col), {x, (row + 0.5) * tile}));
      if (level_.has("road")) road_->append(flatPicture("map_road.png", {x, level_["road"].number()}));
    }
  }

  /// What stands amid paving or water stands on that.
  void layFloorUnder(int row, int col) {
    int left = col, right = col;
    auto stands = [&](int x) {
      return at(row, x) == at(row, col) || (!signAt(row, x).isNil() && signAt(row, x)["picture"].isNil());
    };
    while (stands(left)) --left;
    while (stands(right)) ++right;
    const Value& floor = signAt(row, left);
    if (at(row, left) == at(row, right) && !floor.isNil() && floor["flat"].truthy())
      addScenery(floor, row, col);
  }

  void addScenery(const Value& sign, int row, int col) {
    const std::string file = fileOf(sign["picture"].text(), row, col);
    if (sign["flat"].truthy()) return flat_->append(flatPicture(file, Point{col + 0.5, row + 0.5} * cell));
    int width = 1;
    const bool isWhole = sign["whole"].truthy();
    if (isWhole && (at(row - 1, col) == at(row, col) || at(row, col - 1) == at(row, col))) return;
    while (isWhole && at(row, col + width) == at(row, col)) ++width;
    Ref<Table> item = picture(file, Point{col + width / 2.0, double(row)} * cell);
    item->set("order", (rows_ - row) * cell);
    const PictureSketch* planned = pictureSketch(file);
    if (isWhole || planned) item->set("width", isWhole ? width * cell : planned->size.w);
    objects_->append(item);
  }

  void addSprite(const Value& sign, int row, int col) {
    const Ref<Table> params = joined({table({{"level", stageLevel_}}), sign["exparam"]});
    for (const char* count : {"num1", "num2", "num3"}) enemies_ += params->get(count).integerOr(0);
    const Ref<Table> place = table({{"x", (col + 0.5) * cell}, {"y", (row + 0.5) * cell}});
    objects_->append(table({{"type", TYPE_OBJ},
                            {"templateInf", table({{"NpcTemplateId", sign["template"]}})},
                            {"baseInf", joined({place, sign["baseInf"]})},
                            {"exparam", params}}));
  }

  const Table& level_;
  Value stageLevel_;  // that of its traps
  std::string ground_;
  std::vector<std::string> plan_;  // the bottom row first
  int rows_, columns_, enemies_ = 0;
  Ref<Table> signs_, tiles_ = list(), road_ = list(), flat_ = list(), objects_ = list();
};
}  // namespace

Ref<Table> LevelPlan::expand(const Table& level, const Table& stage) {
  return Expansion(level, stage).scene();
}
