// A battle without scene, HUD and login: a world, a spawn and a step.
//   TestWorld battle;
//   auto& monster = battle.spawn<CommonEnemy>(1001, {700, 300});
//   battle.run(2);
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"

class Role;

/// Templates of plain actors, who do nothing but take hits.
constexpr int dummyMonster = 9001, dummyCrate = 9002, dummyTrap = 9003;

/// A walker of the class that the documentation shows.
constexpr int exampleMonster = 9004;

/// Makes an entry of a scene file's object layer.
Ref<Table> placed(int templateId, Point at, Ref<Table> exparam = table());

/// A battle that runs until somebody ends it, and notes how it would settle.
class PlainBattle : public GameControllBattleBase {
  SCP_CLASS(PlainBattle, GameControllBattleBase)

 public:
  void goToResultPanel(bool cleared, bool late) override;
  void updateEnemyNum(int more) override;
  void limitTime(int seconds);
  std::vector<std::string> ends;  // "won", "lost", "left"

 private:
  void exitBattleDo() override { ends.push_back("left"); }
};

struct WorldSetUp {
  int mode = BT_MODE_NORMAL;
  /// Cells of 40, the top row first: "#" wall, "=" half wall. Without one: an open field of this size.
  std::vector<std::string> plan = {};
  Size size = {1920, 1280};
  Point soldierAt = {300, 300};
  std::vector<Ref<Table>> objects = {};
  int enemyNum = 0;  // the last of so many wins the battle
  Ref<Table> battleData = table();
  BattleHud* hud = nullptr;
  Ref<GameControllBattleBase> controller = nullptr;  // else a PlainBattle
  /// A whole map, in place of plan, size, objects and their places.
  Ref<Table> sceneFile = nullptr;
  /// The row of the soldier's gun, in place of the one that the player wears.
  int gun = 0;
  /// Whether the soldier answers hits while nobody steers him, as he does in the game.
  bool shootsBack = false;
  /// Receives the script errors, which otherwise fail the test.
  void (*onError)(const std::string& text) = nullptr;
};

/// A running battle. The soldier is the real one, armed: that of the player who has logged in (player.h), or
/// else a beginner without critical hits. The clock runs from the start. A script error in it fails the test.
class TestWorld {
 public:
  static constexpr double frameTime = 1.0 / 30;
  explicit TestWorld(WorldSetUp setUp = {});
  ~TestWorld();

  template <class Class = Actor>
  Class& spawn(int templateId, Point at, int level = -1) {
    Class* sprite = world().sprites.create<Class>(templateId, {.at = at, .level = level});
    check(sprite, "the template makes no sprite of that class");
    return *sprite;
  }
  void frame(double seconds = frameTime);
  void run(double seconds);
  /// Runs until the condition holds. Tells whether it did in that time.
  bool runUntil(const std::function<bool()>& holds, double seconds = 10);

  Actor& soldier() const { return *world().role; }
  /// Gives all of the soldier; include Role.h.
  Role& role() const;
  GameControllBattleBase& controller() const { return *controller_; }
  PlainBattle& plain() const { return objectAs<PlainBattle>(*controller_); }

 private:
  Ref<GameControllBattleBase> controller_;
  double clock_ = 0;
};
