/*
 * Leads a game from its start into the town, from there into a battle, and through the battle's
 * end to the result window or back to the town. Each step starts something and then runs frames
 * until the state it waits for shows or a time limit passes. The steps build on each other: a
 * battle must run before fight() or end(), and its result window must show before backToTown().
 */
#include "tests/support/fight.h"

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/Util/Modules.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Results/ResultWindow.h"
#include "UI/Stages/WndPointDetail.h"
#include "server/Growth.h"

namespace {
// A world that is gone counts as ended, because the battle may have been left in the meantime.
// This must be asked first, before world() is used.
bool hasEnded() { return !World::current() || world().isBattleEnd(); }

// One blow needn't be enough: the callers repeat it until the battle or the victim shows the end.
void strikeDown(Actor& attacker, Actor& victim) {
  AttInf blow = attacker.getAttInf();
  blow.nAtt = 1e12;
  victim.beAttack(blow, victim.m_nObjectHp);
}
}  // namespace

Fight::Fight(int level) : Fight([level](Table& role) { role.set("nPlayerLevel", level); }) {}

Fight::Fight(const std::function<void(Table&)>& prepare) {
  // Robots in town would use up the chance that the fight was seeded with.
  server.setReply(ProtocolDefine::MAP_MoveOk, table({{"vnPlayerId", list()}}));
  if (!prepare) return;  // there is no role to prepare: he begins at the splash screen
  prepare(role());
  Growth::trainVeteran(role());
  // The role is complete before the first frame runs, so the login already finds the level, the
  // training and the refreshed values.
  Roles::refresh(role());
  EXPECT_TRUE(runUntil([&] { return isInTown(); }, 20)) << state();
  run(2);
}

bool Fight::enter(const std::string& name) {
  Modules::call("Enter:" + name);
  return awaitBattle();
}

bool Fight::enterStage(int stageId) {
  // The first argument is the stage's thousands: stage 3007 is opened with 3. The second that
  // follows lets the window appear before the battle is requested.
  WndPointDetail::onOpenWnd(stageId / 1000, stageId);
  run(1);
  WndPointDetail::requestBattleNow();
  return awaitBattle();
}

bool Fight::isInBattle() const {
  return SpriteManage::isInBattleSceneEx() && World::current() && world().clock > 0;
}

bool Fight::awaitBattle() {
  // A battle that is over may still be on the screen. Without the second condition it would pass
  // for the new one.
  return runUntil([&] { return isInBattle() && !hasEnded(); }, 30).has_value();
}

void Fight::fight(double atMost) {
  // Switched only when needed, since the same call in automatic mode would change that mode.
  if (world().ctrl.m_nBattleType != BT_TYPE_AUTO) CellOperation::getInstance()->onChangeBattleMode();
  EXPECT_TRUE(runUntil(hasEnded, atMost)) << "the battle goes on";
}

void Fight::end(End how) {
  const Ref<Actor> held = world().role;  // a battle may be left as it ends
  Actor& soldier = *held;
  switch (how) {
    case End::Won:
      soldier.m_bIsInvincible = true;
      CellOperation::getInstance()->onChangeBattleMode();  // he walks to where more of them wait
      // Gives up after 3000 rounds of 0.2 seconds, ten minutes of play. Each round goes through a
      // copy of the target list, as a death may change the list itself.
      for (int tries = 0; tries < 3000 && !hasEnded(); ++tries, run(0.2))
        for (Actor* target : std::vector(world().sprites.getActiveRoleTargetList()))
          if (target->m_nCamp == CAMP_MONSTER || target->m_nCamp == CAMP_PVP_PLAYER)
            strikeDown(soldier, *target);
      break;
    case End::Dead:
      for (int tries = 0; tries < 100 && !soldier.isDying(); ++tries, run(0.1)) strikeDown(soldier, soldier);
      break;
    case End::TimeOut:
      // Sets the limit to the next full second: at 12.7 it becomes 13, and the battle runs into it
      // by itself.
      world().ctrl.m_nOverTime = static_cast<int>(world().clock) + 1;
      break;
    case End::Quit:
      WndBattlePause::openWnd();
      // Returns without the wait below, so the caller has to wait for what follows, for instance
      // with awaitResult().
      return WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL);
  }
  EXPECT_TRUE(runUntil(hasEnded, 10)) << "the battle goes on";
}

std::string Fight::resultWindow() {
  for (const auto& element : GlobalFunc::getWndParentNode().getChildren())
    if (auto* window = dynamic_cast<ResultWindow*>(element->getScpObjectIndex()))
      return std::string(window->className());
  return {};
}

std::string Fight::awaitResult() {
  runUntil([&] { return isInTown() || (isInBattle() && !resultWindow().empty()); }, 60);
  return isInTown() ? "town" : isInBattle() ? resultWindow() : "";
}

bool Fight::backToTown() {
  // The name is put together once, from the window that shows now: btnBackTown_WndBattleFailed,
  // for example. The condition taps it at each check and yields false after a tap, so tapping goes
  // on until the town is there.
  const std::string button = "btnBackTown_" + resultWindow();
  return runUntil([&] { return isInTown() || (Driver::tap(button), false); }, 30).has_value();
}

std::vector<Ref<Table>> Fight::settlements(MessageId request) {
  auto all = server.received(request);
  // Requests without nSubmitType stay in the list; only those that carry it with the value 1 are
  // dropped.
  std::erase_if(all, [](const auto& one) { return one->has("nSubmitType") && one->get("nSubmitType") == 1; });
  return all;
}
