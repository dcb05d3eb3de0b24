/*
 * Builds a battle in memory and steps it by hand. The first TestWorld adds the test templates to
 * the game's tables; each one then makes sure of a player, turns the set-up into a scene file and
 * starts the controller with it. From there frame() drives the battle and the director together,
 * and run() and runUntil() repeat it. The destructor leaves the battle, so that the next one can
 * start.
 */
#include "tests/support/world.h"

#include <gtest/gtest.h>

#include "Battle/Player/Role.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/SpriteFactory.h"
#include "ClientData/Tables/ServerTables.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "server/GameTables.h"
#include "server/LocalData.h"
#include "tests/support/player.h"
#include "tests/support/scene.h"

namespace {
class Dummy : public Actor {
  SCP_CLASS(Dummy, Actor)

 public:
  Dummy() { m_bIsAddObjToGrid = true; }
  /// A blow takes 0.3 s, a fall as long.
  SpriteAction getActionId(int state, double) override {
    return {state == ST_HURT ? 9 : state == ST_DIE ? 10 : 0};
  }
};
SCP_METHODS(Dummy)
SPRITE_CLASS(Dummy)

void takeUpTables() {
  // Each template points by ExParam to a line of the other table, whose content names the class:
  // 9000 leads to Dummy, 9001 to ExampleBerserker. That 9001 is also the id of a template doesn't
  // matter, as the tables are separate. The new rows are appended to the game's own, and the whole
  // lists are handed over.
  constexpr int templatesTable = 5, paramsTable = 6, params = 9000;
  LocalData::takeUp();
  Ref<Table> templates = listOf(Tables::rows(templatesTable)->items());
  for (auto [id, camp] :
       {std::pair{dummyMonster, CAMP_MONSTER}, {dummyCrate, CAMP_ATTACKABLE_ITEM}, {dummyTrap, CAMP_MID}})
    templates->append(table({{"NpcTemplateId", id},
                             {"NpcModel", "ani_chara_mon001_1"},
                             {"NpcCamp", camp},
                             {"NpcAttribute", 3},
                             {"MoveSpeed", 100},
                             {"IsBlock", int(id == dummyCrate)},
                             {"ExParam", params}}));
  templates->append(table({{"NpcTemplateId", exampleMonster},
                           {"NpcModel", "ani_chara_mon001_1"},
                           {"NpcCamp", CAMP_MONSTER},
                           {"NpcAttribute", 3},
                           {"MoveSpeed", 90},
                           {"ExParam", params + 1}}));
  BattleUtil::UpdateNpcTemplateConfig(templates, "");
  Ref<Table> lines = listOf(Tables::rows(paramsTable)->items());
  lines->append(table({{"id", params}, {"content", "Dummy"}}));
  lines->append(table({{"id", params + 1}, {"content", "ExampleBerserker"}}));
  BattleUtil::UpdateNpcExParamConfig(lines, "");
}

void preparePlayer(int gun) {
  // A player who is already there is kept; the beginner's values come from the property for 1, 1.
  if (const NpcProperty* beginner = BattleUtil::npcProperty(1, 1); !GlobalData.m_tPlayerInfo)
    logIn({{"nPlayerLevel", 1},
           {"nPlayerSex", 0},
           {"nAttack", beginner->attack},
           {"nDefense", beginner->defense},
           {"nHp", beginner->hp},
           {"nCrit", 0},
           {"nAccurate", beginner->accurate}});
  // Gun 0 leaves the player's clothes as they are; 3 dresses him with "ani_ui_gun003" and
  // gun_index 3.
  if (!gun) return;
  const std::string row = std::to_string(gun);
  const Value code = R"([{"dressedType":7,"dressedPart":"gun","dressedAni":"ani_ui_gun00)" + row +
                     R"(","gun_index":)" + row + "}]";
  GlobalData.m_tPlayerInfo->set("PlayerDressed", PlayerProcess::formatDressed({&code, 1}).dressed);
}

Ref<Table> sceneFileOf(const WorldSetUp& setUp) {
  // Rows are counted from the bottom and from 1, while the plan is written from the top: of three
  // lines, row 1 reads plan[2]. The first line sets the width, so 20 signs in 10 lines make 800 by
  // 400. An empty plan gives no cells and the size of the set-up.
  const int rows = static_cast<int>(setUp.plan.size());
  const Size size = rows ? Size{setUp.plan[0].size() * 40.0, rows * 40.0} : setUp.size;
  auto cells = list();
  for (int row = 1; row <= rows; ++row)
    for (int col = 1; char sign : setUp.plan[rows - row]) {
      if (sign == '#' || sign == '=')
        cells->append(table(
            {{"row", row}, {"col", col}, {"flag", sign == '#' ? GRID_TYPE_BARRIER : GRID_TYPE_HALFBARRIER}}));
      // Open cells are counted too, or the walls after them would move to the left.
      ++col;
    }
  Ref<Table> objects = listOf(setUp.objects);
  // The soldier is an object like the others, made from template 1.
  objects->append(placed(1, setUp.soldierAt));
  return table({{"sceneWidth", size.w},
                {"sceneHeight", size.h},
                {"rectSize", 40},
                {"rectCollect", cells},
                {"mapObjectLayer", objects},
                {"mapScrollLayer", list({list(), list()})},
                {"mapItemLayer", list({list(), list()})},
                {"mapTileLayer", list()},
                {"mapScrollLayerFront", list()},
                {"scrollLayerWidths", list()},
                {"enemyNum", setUp.enemyNum}});
}
}  // namespace

Ref<Table> placed(int templateId, Point at, Ref<Table> exparam) {
  return table({{"type", TYPE_OBJ},
                {"templateInf", table({{"NpcTemplateId", templateId}})},
                {"baseInf", table({{"x", at.x}, {"y", at.y}})},
                {"exparam", exparam}});
}

SCP_METHODS(PlainBattle)

void PlainBattle::goToResultPanel(bool cleared, bool late) {
  Super::goToResultPanel(cleared, late);
  ends.push_back(cleared ? "won" : "lost");
}

void PlainBattle::updateEnemyNum(int more) {
  Super::updateEnemyNum(more);
  // The flag stays set once a single enemy has been counted, even when the number changes later.
  m_bIsLastMonster |= m_nAllEnemyCount == 1;
}

void PlainBattle::limitTime(int seconds) {
  m_nOverTime = seconds;
  m_bCheckTimeOut = true;
}

TestWorld::TestWorld(WorldSetUp setUp)
    : controller_(setUp.controller ? setUp.controller : make<PlainBattle>()) {
  static bool taken = false;
  // The tables outlast a single world, so they are extended once per process; a second time would
  // append the same ids again.
  if (!std::exchange(taken, true)) takeUpTables();
  if (setUp.onError) setErrorHook(setUp.onError);
  preparePlayer(setUp.gun);
  auto mapContainer = HXUIContainer::create();
  showScene("TestWorld").addChild(mapContainer, -1);
  controller_->start({.m_sFileName = "test", .m_nBattleMode = setUp.mode, .m_tBattleData = setUp.battleData},
                     setUp.hud);
  controller_->initData(*(setUp.sceneFile ? setUp.sceneFile : sceneFileOf(setUp)), *mapContainer);
  // A set-up with one enemy begins at the last one, whether or not updateEnemyNum() is called.
  controller_->m_bIsLastMonster |= setUp.enemyNum == 1;
  soldier().m_bVisible = true;
  soldier().m_element->setVisible(true);
  controller_->endOpening();
  if (setUp.shootsBack) return;
  role().attack();  // a finger on the fire button keeps him from it
  role().setShotSwitch(false);
  // Cleared after attack(), so that the battle begins with the gun noted as unused.
  world().statistics.m_bIsUseGun = false;
}

Role& TestWorld::role() const { return *Role::current(); }

TestWorld::~TestWorld() {
  showScene("TestWorld");
  // The member is emptied before the battle is left, while the temporary reference keeps the
  // controller alive until leaveScene() returns.
  std::exchange(controller_, nullptr)->leaveScene();
  Director::frame(frameTime);
}

void TestWorld::frame(double seconds) {
  // During a pause the battle's clock stands still, but the director goes on, so windows over the
  // battle keep moving.
  if (!controller_->isPaused()) guarded([&] { controller_->update(clock_ += seconds); });
  Director::frame(seconds);
}

void TestWorld::run(double seconds) {
  runUntil([] { return false; }, seconds);
}

bool TestWorld::runUntil(const std::function<bool()>& holds, double seconds) {
  // The condition is asked before each frame, so one that already holds costs none, and once more
  // at the end, so the last frame counts. Half a frame of slack absorbs rounding: 2 seconds are 60
  // frames.
  for (double passed = 0; passed < seconds - frameTime / 2 && !holds(); passed += frameTime) frame();
  return holds();
}
