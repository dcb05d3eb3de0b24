#include "tests/support/world.h"

#include <gtest/gtest.h>

#include "Battle/World/SpriteFactory.h"
#include "ClientData/Tables/ServerTables.h"
#include "platform/containers.h"
#include "platform/director.h"
#include "server/LocalData.h"
#include "server/Tables.h"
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

// WIRE(role): goes with the real soldier
class StandIn : public Dummy {
  void initByTemplateId(const NpcTemplate& row) override {
    world().role = this;
    Dummy::initByTemplateId(row);
  }
};

void takeUpTables() {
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
  BattleUtil::UpdateNpcTemplateConfig(templates, "");
  Ref<Table> lines = listOf(Tables::rows(paramsTable)->items());
  lines->append(table({{"id", params}, {"content", "Dummy"}}));
  BattleUtil::UpdateNpcExParamConfig(lines, "");
  if (!Factory<GameSprite>::has("Role"))
    Factory<GameSprite>::add("Role", []() -> Ref<GameSprite> { return make<StandIn>(); });
}

Ref<Table> sceneFileOf(const WorldSetUp& setUp) {
  const int rows = static_cast<int>(setUp.plan.size());
  const Size size = rows ? Size{setUp.plan[0].size() * 40.0, rows * 40.0} : setUp.size;
  auto cells = list();
  for (int row = 1; row <= rows; ++row)
    for (int col = 1; char sign : setUp.plan[rows - row]) {
      if (sign == '#' || sign == '=')
        cells->append(table(
            {{"row", row}, {"col", col}, {"flag", sign == '#' ? GRID_TYPE_BARRIER : GRID_TYPE_HALFBARRIER}}));
      ++col;
    }
  Ref<Table> objects = listOf(setUp.objects);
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
  m_bIsLastMonster |= m_nAllEnemyCount == 1;
}

void PlainBattle::limitTime(int seconds) {
  m_nOverTime = seconds;
  m_bCheckTimeOut = true;
}

TestWorld::TestWorld(WorldSetUp setUp)
    : controller_(setUp.controller ? setUp.controller : make<PlainBattle>()) {
  static bool taken = false;
  if (!std::exchange(taken, true)) takeUpTables();
  setErrorHook([](const std::string& text) { ADD_FAILURE() << text; });
  auto mapContainer = HXUIContainer::create();
  showScene("TestWorld").addChild(mapContainer, -1);
  controller_->start({.m_sFileName = "test", .m_nBattleMode = setUp.mode, .m_tBattleData = setUp.battleData},
                     setUp.hud);
  controller_->initData(*sceneFileOf(setUp), *mapContainer);
  controller_->m_bIsLastMonster |= setUp.enemyNum == 1;
  soldier().m_bVisible = true;
  soldier().m_element->setVisible(true);
  controller_->m_bPause = false;
}

TestWorld::~TestWorld() {
  showScene("TestWorld");
  std::exchange(controller_, nullptr)->leaveScene();
  Director::frame(frameTime);
}

void TestWorld::frame() {
  if (!controller_->m_bPause) controller_->update(clock_ += frameTime);
  Director::frame(frameTime);
}

void TestWorld::run(double seconds) {
  runUntil([] { return false; }, seconds);
}

bool TestWorld::runUntil(const std::function<bool()>& holds, double seconds) {
  for (double passed = 0; passed < seconds - frameTime / 2 && !holds(); passed += frameTime) frame();
  return holds();
}
