// A battle with nothing on its map, for tests of its controls: a soldier who notes what he is told.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "Battle/BattleDefine.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/BattleMode.h"
#include "Protocol/Login/LoginProcess.h"
#include "Scenes/GameSceneBase.h"
#include "UI/BattleHud/CellControlHint.h"
#include "platform/ui/director.h"
#include "platform/ui/uisystem.h"
#include "tests/support/scene.h"

// Commands go into one list of words, in the order they come, while angles and the shot mode are
// kept in fields of their own. A test therefore reads the order from take() and the aim from
// `moved`, `faces` and `shotMode`.
class TestFighter : public Object, public Fighter {
  SCP_CLASS(TestFighter, Object)

 public:
  void move(double angle) override { moved.push_back(angle); }
  void stand() override { note("stand"); }
  void walkTo(Point) override {}
  Point position() const override { return {}; }
  void setShowAutoRoute(bool) override {}
  void setShotMode(ShotMode mode) override { shotMode = mode; }
  void setFaceAngle(double angle) override { faces = angle; }
  void attack() override {
    // Only the first call of a burst is noted: attack, attack, attackStop leaves "attack",
    // "attackStop". Repeated calls in each frame don't fill the list.
    if (!std::exchange(fires, true)) note("attack");
  }
  void attackStop() override {
    // Every stop is noted, even without a burst before it, and the next attack() is noted again.
    fires = false;
    note("attackStop");
  }
  bool useSkill(int slot) override {
    note("skill" + std::to_string(slot));
    return true;
  }
  // Slots other than 1 are ready at any time, whatever `coolDown` says.
  double getSkillCDLeft(int slot) const override { return slot == 1 ? coolDown : 0; }
  void useCallFriSkill() override { note("friend"); }
  void setAutoBattle(bool on) override { note(on ? "auto" : "hand"); }
  void notifyChangeGun() override { note("gun"); }

  /// Gives what he was told since the last call.
  std::vector<std::string> take() { return std::exchange(told, {}); }

  std::vector<double> moved;
  ShotMode shotMode = ShotMode::Auto;
  double faces = 0;
  double coolDown = 0;  // of the first slot

 private:
  void note(std::string what) { told.push_back(std::move(what)); }

  bool fires = false;
  std::vector<std::string> told;
};
inline SCP_METHODS(TestFighter);

class TestController : public GameControllBase {
  SCP_CLASS(TestController, GameControllBase)

 public:
  void initData(const Table&, HXUIElement&) override {}
  void update(double) override { ++frames; }
  void setAllSpriteVisible(bool) override {}
  // The hint pauses the battle by showing, without a call of pause(). So resume() alone doesn't
  // end the pause while the hint is there.
  bool isPaused() const override { return paused || CellControlHint::isShown(); }
  void pause() override { paused = true; }
  void resume() override { paused = false; }
  void exitBattle() override { left = true; }
  void endLesson() override { ++lessons; }
  bool isFriendHelpExist() const override { return hasFriend; }

  int frames = 0, lessons = 0;
  bool paused = false, left = false, hasFriend = false;
};
inline SCP_METHODS(TestController);

class TestBattleScene : public GameSceneBase {
  SCP_CLASS(TestBattleScene, GameSceneBase)

 public:
 private:
  Ref<GameControllBase> newController() override { return make<TestController>(); }
  void initUI() override {}
  std::string_view backgroundMusic() const override { return GlobalDefine::tAudioDefine::BG_FIGHT; }
};
inline SCP_METHODS(TestBattleScene);

/// A running battle scene with a TestController and a TestFighter.
struct TestBattle {
  // The frame, its mapContainer, the loading flag and the data of the next scene are all in place
  // before onEnter. The soldier exists by then too, as members are made before this body runs.
  explicit TestBattle(int mode = BattleMode::BT_MODE_NORMAL) {
    showScene("SceneBattle");
    getRunningFrame()->addChild(HXUIContainer::create());
    getRunningFrame()->getChildren().back()->setName("mapContainer");
    LoginProcess::m_bLoadXmlScpBattleEnd = true;
    nextScene() = {{.m_nBattleMode = mode}, table()};
    Ref<Bindable> scene = make<TestBattleScene>();
    getRunningFrame()->setScpObjectIndex(scene);
    scene->onEnter(*getRunningFrame());
    Playing::setSoldier(soldier.get());
    runFor(0.5);
    // Drops what the soldier was told during the start, so that the first take() of a test holds
    // only what the test has caused.
    soldier->take();
  }
  // The cast holds because TestBattleScene makes no other controller. It needs a current
  // controller, so call it only while this battle is the running one.
  TestController& controller() const { return static_cast<TestController&>(*SpriteManage::getCurGameCtrl()); }

  Ref<TestFighter> soldier = make<TestFighter>();
};
