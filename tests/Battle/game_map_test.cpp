/*
 * Checks how a scene file is read, how the map's layers move, which cells can be walked on, and
 * where the camera may go. Scene files are made from a small JSON text with members replaced, or
 * from a bare SceneFile with only a size. View joins a map and a camera: the camera takes a wished
 * corner, limits it on update and moves the map's container the opposite way, while scroll layers
 * slide in proportion to their width. WalkGrid is tested without a view.
 */
#include "Battle/World/GameMap.h"

#include <gtest/gtest.h>

#include "Battle/World/Camera.h"
#include "core/error.h"
#include "platform/io/json.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "tests/support/plan.h"

namespace {
/// The smallest file, with these members in place of its own.
SceneFile fileWith(const std::string& members) {
  // The given members are added at the end, so a key that occurs twice counts with its later
  // value: "rectSize": 0 overrides the 40. The map's name matters too, since the picture paths are
  // made from it.
  Value file = parseJson(R"({"sceneWidth": 2880, "sceneHeight": 800, "scrollLayerWidths": [],
      "mapScrollLayer": [[], []], "mapScrollLayerFront": [], "mapTileLayer": [], "mapItemLayer": [[], []],
      "mapObjectLayer": [], "rectSize": 40, "rectCollect": [])" +
                         (members.empty() ? "" : "," + members) + "}");
  return SceneFile::read(file.table(), "map05_02");
}

struct View {
  explicit View(const SceneFile& file) : map(file, *container) {}
  // Makes the wish and a single update, then returns where the camera really ended up, which
  // differs from the wish at the map's edges.
  Point lookFrom(Point corner) {
    camera.setNextCameraPos(corner);
    camera.update();
    return camera.getPosition();
  }
  // The order of these members is needed: the map is built on the container and the camera on the
  // map.
  Ref<HXUIElement> container = HXUIElement::create();
  GameMap map;
  Camera camera{map};
};
}  // namespace

TEST(SceneFile, RefusesWhatIsMalformedOrTooLarge) {
  // Shows that the base text itself is accepted, so each refusal below is due to the one member
  // added. Among them are a grid of over two million cells (2880 x 800 at size 1), lists that
  // don't divide into threes, and a 1 where true is required.
  EXPECT_NO_THROW(fileWith(""));
  for (const char* member :
       {R"("rectSize": 0)", R"("sceneWidth": 1e12)", R"("sceneHeight": "high")", R"("rectSize": 1)",
        R"("mapScrollLayer": [[]])", R"("mapObjectLayer": [7])", R"("mapObjectLayer": [{"type": 3}])",
        R"("mapTileLayer": [{"type": 1, "name": "../../secret", "x": 0, "y": 0}])",
        R"("noRedundancyData": true, "rectCollect": [1, 2])",
        R"("noRedundancyData": true, "rectCollect": [1, 2, 3, null, 1, 1])",
        R"("noRedundancyData": true, "rectCollect": [9, 2, 3])",
        R"("noRedundancyData": 1, "rectCollect": [1, 2, 3])"})
    EXPECT_THROW(fileWith(member), ScriptError) << member;
}

TEST(SceneFile, ReadsCellsInBothFormsAndPlacements) {
  // The flat list holds flag, row and column in turn, so 1, 3, 4 blocks row 3, column 4. The
  // second triple, row 0 and column 9999, lies off the grid and is passed over without an error.
  for (const char* cells : {R"("noRedundancyData": true, "rectCollect": [1, 3, 4, 1, 0, 9999])",
                            R"("rectCollect": {"a": {"row": 3, "col": 4, "flag": 1}})"})
    EXPECT_TRUE(WalkGrid(fileWith(cells)).isBlock({3, 4})) << cells;

  // Numbers may come as strings, even inside the box. The portal's "visible" member doesn't set
  // bVisible, and the soldier with an x but no y gets no position at all.
  SceneFile file = fileWith(R"("mapObjectLayer": [
      {"type": "3", "templateInf": {"NpcTemplateId": "50"}, "exparam": {"level": 2},
       "baseInf": {"x": "10", "y": 20, "flag": {"visible": true}, "acitveBox": [1, 2, "3", 4]}},
      {"type": 3, "templateInf": {"NpcTemplateId": 1}, "baseInf": {"x": 5}}])");
  const BaseInf &portal = file.find(50)->baseInf, &soldier = file.find(1)->baseInf;
  EXPECT_EQ(portal.position, (Point{10, 20}));
  EXPECT_FALSE(portal.flag->bAlwaysActive || portal.flag->bVisible);
  EXPECT_EQ(portal.activeBox->w, 3);
  EXPECT_FALSE(soldier.position || soldier.flag);
}

TEST(GameMap, LayersOfOnePackSlideByTheirWidth) {
  View view(fileWith(R"("scrollLayerWidths": [1920],
      "mapScrollLayer": [[{"type": 1, "name": "sky.png", "x": 0, "y": 0}, {"type": 2}],
                         [{"type": 1, "name": "hills.png", "x": 0, "y": 0}]])"));
  HXUIElement& sky = *view.map.getLayer(SceneFile::SCROLL_1);
  auto* batch = HXUIBatchNode::scpTo(sky.getChildren().at(0).get());
  EXPECT_EQ(batch->getTexture(), "gameScene/map05/scrollLayer1/scrollLayer1.png");
  EXPECT_EQ(batch->getChildren().size(), 1u);
  EXPECT_EQ(view.map.getLayer(SceneFile::TILES), nullptr);
  // The map can slide 2880 - 960 = 1920 and the sky 1920 - 960 = 960, half as far, so 400 becomes
  // 200. Height follows in full. The second layer has no width in the list and stays put.
  view.lookFrom({400, 100});
  EXPECT_EQ(view.map.getRootContainer().getPosition(), (Point{-400, -100}));
  EXPECT_EQ(sky.getPosition(), (Point{-200, -100}));
  EXPECT_EQ(view.map.getLayer(SceneFile::SCROLL_2)->getPosition(), Point{});
}

TEST(GameMap, LayersOfFilesNameTheirWidthAndMayJoinColoursAndMask) {
  SceneFile file = fileWith(R"("specialMap": "1", "sceneWidth": 960, "scrollLayerWidths": [1, 1, 1],
      "mapScrollLayerFront": {"width": "1500", "a": {"type": 1, "name": "fog.png", "mode": 1, "x": 0, "y": 0}})");
  const SceneLayer& front = *file.layers[SceneFile::FRONT];
  EXPECT_EQ(front.width, 1500);
  // An item with mode 1 names two pictures joined by a comma, the jpg for the colours and the png
  // for the mask.
  EXPECT_EQ(front.items.at(0).name,
            "gameScene/map05_02/mapLayer3/fog.jpg,gameScene/map05_02/mapLayer3/fog.png");
  View view(file);
  view.lookFrom({});
  EXPECT_EQ(view.map.getLayer(SceneFile::FRONT)->getPositionX(), 0);  // the map leaves no way to slide
}

// Blocks are counted per cell: after two creations and one removal both cells are still blocked.
// One more removal than creations does no harm. Cells are 40 wide and counted from 1 as row and
// column, so x = 200 is the outer edge of column 5 and still blocks it.
TEST(WalkGrid, HalfBlocksAreCountedAndLeaveNoTrace) {
  WalkGrid grid({.size = {200, 200}});
  constexpr Rect box{40, 50, 10, 10};  // its left edge lies between two cells
  grid.createObjectHalfBlock(box);
  grid.createObjectHalfBlock(box);
  grid.deleteObjectHalfBlock(box);
  EXPECT_TRUE(grid.isBlock({2, 1}) && grid.isBlock({2, 2}));
  EXPECT_FALSE(grid.tile({2, 2}).blocks(false));
  for (int i = 0; i < 2; ++i) grid.deleteObjectHalfBlock(box);
  EXPECT_FALSE(grid.IsBarrier({45, 55}));
  grid.createObjectHalfBlock({200, 0, 50, 10});
  EXPECT_TRUE(grid.isBlock({1, 5}));
}

TEST(WalkGrid, AWallGetsBuffersWhichShadowsKeep) {
  WalkGrid grid(planned({"...", ":.=", "..."}));
  grid.createObjectHalfBlock({50, 90, 1, 1});
  grid.createObjectBlock({50, 50, 1, 1});
  grid.createObjectBlockShadow({0, 0, 70, 120});
  // Rows are read from the top, as in the plan, with a dot for -1. The wall's cell is 1 and
  // shadows are 3. The cells left of and below the wall lie in the shadow's rectangle too, yet are
  // 4 and remain barriers. The half block above it leaves the flag at -1.
  std::string flags;
  for (int row = 3; row >= 1; --row)
    for (int col = 1; col <= 3; ++col) flags += ".012345"[grid.tile({row, col}).flag + 1];
  EXPECT_EQ(flags, "3..41234.");
  EXPECT_TRUE(grid.IsBarrier({10, 50}) && !grid.IsShadow({10, 50}));
  EXPECT_TRUE(grid.IsShadow({10, 10}) && !grid.IsBarrier({10, 10}));
}

TEST(Camera, WhatTheScreenShowsStaysOnTheMap) {
  View view({.size = {2000, 1000}});
  // The second value is how much of the 960x640 view the screen cuts off at each side. At
  // 1920x1080 only 540 of the 640 are seen, so 50 are lost above and below, and the corner may go
  // 50 past the map. At 2048x1536 about 853 of 960 are seen, which gives 53.
  for (auto [screen, cut] : {std::pair<Size, Point>{{960, 640}, {0, 0}},
                             {{1920, 1080}, {0, 50}},
                             {{1136, 640}, {0, 49}},
                             {{2048, 1536}, {53, 0}}}) {
    Director::setFrameSize(screen);
    EXPECT_EQ(view.lookFrom({-999, -999}), cut * -1);
    EXPECT_EQ(view.lookFrom({9999, 9999}), (Point{1040, 360} + cut));
  }
  // A map narrower than the view is centred whatever the wish: (800 - 960) / 2 = -80.
  EXPECT_EQ(View({.size = {800, 1000}}).lookFrom({300, 5}), (Point{-80, 5}));
}

TEST(Camera, AGlideEndsAtItsGoalOrAtTheEdgeUnlessItIsCalledOff) {
  View view({.size = {1060, 1000}});
  int ends = 0;
  auto updatesOfGlide = [&](Point goal) {
    int updates = 0, before = ends;
    // The glide covers 30 per update. The map leaves 1060 - 960 = 100 to go, so a goal of 900 ends
    // at the edge after 30, 60, 90 and 100: four updates. The limit of 99 keeps a glide that never
    // ends from hanging the test.
    view.camera.setNextCameraPos(goal, Camera::Glide{30, [&ends] { ++ends; }});
    for (; ends == before && updates < 99; ++updates) view.camera.update();
    return updates;
  };
  EXPECT_EQ(updatesOfGlide({0, 0}), 1);
  EXPECT_EQ(updatesOfGlide({900, 0}), 4);
  EXPECT_EQ(view.camera.getPosition(), (Point{100, 0}));
  EXPECT_EQ(updatesOfGlide({100, 100}), 4);  // along the edge
  view.camera.setNextCameraPos({100, 110}, Camera::Glide{30, [&ends] { ++ends; }});
  // A plain wish replaces the glide, whose callback must then never run: the count stays at the
  // three finished glides.
  view.lookFrom({});
  EXPECT_EQ(ends, 3);
}

TEST(Camera, FollowsSmoothlyOnlyWhileTheSoldierWalks) {
  View view({.size = {2000, 1000}});
  view.camera.m_bSmoothly = true;
  view.camera.setNextCameraPos({500, 0});
  view.camera.update(0.5, 0);
  EXPECT_EQ(view.camera.getPosition().x, 0);
  view.camera.update(1, 200);
  EXPECT_EQ(view.camera.getPosition().x, 125);
  // The view spans x from 125 to 1085, and the box starts at 1095 - 10 = 1085, so touching the
  // edge is enough. With -150 as the last argument the limits draw in, and the same x is outside.
  EXPECT_TRUE(view.camera.checkActiveBoxInCamera({-10, 0, 5, 5}, {1095, 0}));
  EXPECT_FALSE(view.camera.checkActiveBoxInCamera({-10, 0, 5, 5}, {1095, 300}, {-150, -150}));
}
