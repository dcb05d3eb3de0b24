// The files that tell of the server's world fit together.
#include <gtest/gtest.h>

#include <set>

#include "server/DataFiles.h"
#include "server/Items.h"
#include "server/Tables.h"

namespace {

// Gathers the ids of all sprite templates once for each test, so that monsters, bosses and scene
// objects can be checked against the same set.
class World : public testing::Test {
 protected:
  World() {
    const Ref<Table> templates = Tables::rows(5);
    for (const Value& row : templates->items()) sprites.insert(row["NpcTemplateId"].integer());
  }
  // Every stage needs exactly two monsters, while a boss may be missing. Failures don't stop the
  // check, and the nested traces name both the stage and its scene.
  void checkStage(const Value& stage) {
    SCOPED_TRACE(stage["id"].toText());
    for (const Value& item : stage["drops"].table().items()) EXPECT_NO_THROW(Items::whole(item.table()));
    EXPECT_EQ(stage["monsters"].table().length(), 2);
    for (const Value& monster : stage["monsters"].table().items())
      EXPECT_TRUE(sprites.contains(monster.integer()));
    EXPECT_TRUE(stage["boss"].isNil() || sprites.contains(stage["boss"].integer()));
    checkScene(stage["file"].toText());
  }
  void checkScene(const std::string& name) {
    SCOPED_TRACE(name);
    const Ref<Table> scene = DataFiles::read("scenes/" + name + ".json");
    bool hasStart = false;
    for (const Value& object : scene->get("mapObjectLayer").table().items()) {
      // Only objects of type 3 refer to a sprite template; the others are passed over.
      if (object["type"] != Value(3)) continue;
      const int sprite = object["templateInf"]["NpcTemplateId"].integer();
      EXPECT_TRUE(sprites.contains(sprite)) << sprite;
      // Sprite 1 marks the start, and every scene needs at least one. The flag stays set once it
      // has been found, whatever objects follow.
      hasStart = hasStart || sprite == 1;
    }
    EXPECT_TRUE(hasStart);
  }

  std::set<int> sprites;
};

TEST_F(World, StagesHaveTheirMapsMonstersAndItems) {
  const Ref<Table> world = DataFiles::read("server/chapters.json");
  for (const Value& chapter : world->get("chapters").table().items())
    for (const Value& stage : chapter["stages"].table().items()) checkStage(stage);
  // Elite stages stand outside the chapters but have the same form, so they go through the same
  // check.
  for (const Value& elite : world->get("elites").table().items()) checkStage(elite);
  // Checked by its name, as a scene without the monsters and drops of a stage.
  checkScene("scene1");
}

}  // namespace
