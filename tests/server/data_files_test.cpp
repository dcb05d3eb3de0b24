// The files that tell of the server's world fit together.
#include <gtest/gtest.h>

#include <set>

#include "Battle/World/SceneFile.h"
#include "Battle/World/WalkGrid.h"
#include "server/DataFiles.h"
#include "server/GameTables.h"
#include "server/Items.h"
#include "server/LevelPlan.h"

namespace {

class World : public testing::Test {
 protected:
  World() {
    const Ref<Table> templates = Tables::rows(5);
    for (const Value& row : templates->items()) sprites.insert(row["NpcTemplateId"].integer());
  }
  void checkStage(const Value& stage) {
    SCOPED_TRACE(stage["id"].toText());
    for (const Value& item : stage["drops"].table().items()) EXPECT_NO_THROW(Items::whole(item.table()));
    checkScene(
        *LevelPlan::expand(*DataFiles::read("levels/" + stage["file"].toText() + ".json"), stage.table()));
  }
  /// Everybody is known, and stands where the soldier can get to.
  void checkScene(const Table& file) {
    const SceneFile scene = SceneFile::read(file);
    const WalkGrid grid(scene);
    ASSERT_TRUE(scene.find(SceneFile::ROLE_TEMPLATE));
    std::vector<GridCell> reached{
        grid.PointToRowCol(*scene.find(SceneFile::ROLE_TEMPLATE)->baseInf.position)};
    std::set<std::pair<int, int>> seen;
    while (!reached.empty()) {
      const auto [row, col] = reached.back();
      reached.pop_back();
      if (grid.holds({row, col}) && !grid.isBlock({row, col}) && seen.insert({row, col}).second)
        reached.insert(reached.end(), {{row + 1, col}, {row - 1, col}, {row, col + 1}, {row, col - 1}});
    }
    for (const Placement& placed : scene.placements) {
      const auto [row, col] = grid.PointToRowCol(*placed.baseInf.position);
      EXPECT_TRUE(sprites.contains(placed.templateId)) << placed.templateId;
      EXPECT_TRUE(seen.contains({row, col})) << placed.templateId << " in row " << row << ", column " << col;
    }
  }

  std::set<int> sprites;
};

TEST_F(World, StagesHaveTheirMapsMonstersAndItems) {
  const Ref<Table> world = DataFiles::read("server/chapters.json");
  for (const Value& chapter : world->get("chapters").table().items())
    for (const Value& stage : chapter["stages"].table().items()) checkStage(stage);
  for (const Value& elite : world->get("elites").table().items()) checkStage(elite);
  checkScene(*DataFiles::read("scenes/scene1.json"));
}

}  // namespace
