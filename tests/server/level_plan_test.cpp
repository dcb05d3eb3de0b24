/*
 * Expands small text plans into scenes and checks the blocked tiles, pictures, start position and
 * waves that come out. sceneOf completes the plan's JSON, has LevelPlan::expand combine it with a
 * fixed stage and passes the result through SceneFile::read. Tests about walking then build a
 * WalkGrid from that scene. Cells are 40 units wide and rows count from the bottom.
 */
#include "server/LevelPlan.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "Battle/World/SceneFile.h"
#include "Battle/World/WalkGrid.h"
#include "core/error.h"
#include "platform/io/json.h"
#include "platform/ui/images.h"
#include "tests/support/files.h"

namespace {
// Takes JSON members without the outer braces, since they are spliced in after the ground.
SceneFile sceneOf(const std::string& members) {
  const Value stage = parseJson(R"({"level": 7, "monsters": [1001, 1002]})");
  return SceneFile::read(
      *LevelPlan::expand(parseJson(R"({"ground": "sand",)" + members + "}").table(), stage.table()));
}
}  // namespace

TEST(LevelPlan, WhatBlocksIsAlsoShown) {
  const SceneFile scene = sceneOf(R"("plan": ["WWW...",
                                              "WWW:.=",
                                              ".S...."])");
  const WalkGrid grid(scene);
  // Draws the grid as text, top row first like the plan: flag -1 becomes a dot, 0 to 5 their
  // digit.
  std::string flags;
  for (int row = 3; row >= 1; --row)
    for (int col = 1; col <= 6; ++col) flags += ".012345"[grid.tile({row, col}).flag + 1];
  EXPECT_EQ(flags,
            "1112.2"
            "111425"
            "222..2");
  const std::vector<SceneItem>& shown = scene.layers[SceneFile::OBJECTS]->items;
  // The six W make one picture, 3 * 40 = 120 wide with its foot at (60, 40); the other two signs
  // add one each.
  ASSERT_EQ(shown.size(), 3u);
  EXPECT_EQ(shown[0].position, (Point{60, 40}));
  EXPECT_EQ(shown[0].scale.x, 120.0 / 200);
  EXPECT_EQ(scene.find(SceneFile::ROLE_TEMPLATE)->baseInf.position, (Point{60, 20}));
}

TEST(LevelPlan, APictureHasTheSizeOfItsPlaceWhateverThatOfItsFile) {
  using namespace std::string_literals;
  // The s suffix keeps the zero bytes, at which a plain C string would end.
  const std::string wide = "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\1\x02\0\0\0\x14\x08\6\0\0\0"s;  // 258 x 20
  for (const char* folder : {"gameScene/objectLayer", "gameScene/stage/mapLayer1"})
    std::filesystem::create_directories(KEngine::getWritablePath() + folder);
  // Every look gets the same file, so it does not matter which one is picked. The s also keeps the
  // terminating zero out of the loop.
  for (char look : "12345"s) {
    putFile("gameScene/objectLayer/map_house_sand"s + look + ".png", wide);
    putFile("gameScene/stage/mapLayer1/map_ground_sand"s + look + ".png", wide);
  }
  const SceneFile scene = sceneOf(R"("plan": ["HHH", "S.."])");
  auto shownSize = [&](SceneFile::Layer layer) {
    const SceneItem& item = scene.layers[layer]->items.at(0);
    const Size file = imageSize(item.name).value();
    return Size{std::round(file.w * item.scale.x), std::round(file.h * item.scale.y)};
  };
  // The house keeps its proportions, 20 * 120 / 258 = 9.3, while the ground is stretched to a
  // square.
  EXPECT_EQ(shownSize(SceneFile::OBJECTS), (Size{120, 9}));
  EXPECT_EQ(shownSize(SceneFile::TILES), (Size{512, 512}));
}

TEST(LevelPlan, NobodyIsPutWhereTheSoldierCannotGo) {
  const WalkGrid grid(sceneOf(R"("plan": ["S..=..."])"));
  EXPECT_FALSE(grid.IsBarrier({60, 20}));
  // This cell is open in the plan but lies behind the =, out of reach from S.
  EXPECT_TRUE(grid.IsBarrier({260, 20}));
}

TEST(LevelPlan, AWaveWaitsForTheOneBeforeAndForThoseBesideThat) {
  const SceneFile scene = sceneOf(R"("plan": ["1.2.3"], "waves": [{"num1": 4}, {"hound": 2, "beside": 1},
      {"walker": 5, "elite": {"is": "charger", "skill": "51_1"}, "spread": [4, 2]}])");
  const Table &first = *scene.placements.at(0).exparam, &beside = *scene.placements.at(1).exparam,
              &last = *scene.placements.at(2).exparam;
  // 4 + 2 + 5 walkers and the elite make 12, which the spread of 4 and 2 divides up.
  EXPECT_EQ(scene.enemyNum, 12);
  EXPECT_TRUE(first["condition"] == "-1" && first["template1"] == 1001 && first["level1"] == 7);
  EXPECT_TRUE(first["activation"] == "2" && beside["callType"] == 1 && beside["template1"] == 1007);
  // The second wave stands beside the first, so the third waits for both. Its elite takes the
  // first template and pushes the walkers to the second.
  EXPECT_TRUE(last["condition"] == "1_2" && last["template2"] == 1001 && last["eliteNum2"] == 0);
  EXPECT_TRUE(last["template1"] == 1051 && last["eliteNum1"] == 1 && last["skill1"] == "51_1");
}

TEST(LevelPlan, AMistakeInThePlanIsAnError) {
  // In turn: no rows, rows of unequal length, an unknown sign, a place without its wave and an
  // unknown elite.
  for (const char* plan : {R"("plan": [])", R"("plan": ["..", "."])", R"("plan": ["?"])", R"("plan": ["1"])",
                           R"("plan": ["1"], "waves": [{"elite": {"is": "dragon"}}])"})
    EXPECT_THROW(sceneOf(plan), ScriptError) << plan;
}
