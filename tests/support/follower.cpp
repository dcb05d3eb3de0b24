/*
 * Plays the game by looking at its state and reacting once per move. playUntil alternates moves
 * with running time until its condition holds, the moves run out or a test assertion has failed.
 * Within a move, talk comes before battle, battle before the guide's target, the target before an
 * open window, and the town's task button last. followSteps skips that order and taps only what
 * the guide points at.
 */
#include "tests/support/follower.h"

#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellTeach.h"
#include "UI/WindowKeys.h"
#include "server/TaskBook.h"

Window* Follower::topWindow() { return WindowKeys::topWindow(); }

bool Follower::hasDone(int taskId) { return TaskBook(role()).isDone(*TaskBook::find(taskId)); }

bool Follower::playUntil(const std::function<bool()>& holds, int mostMoves) {
  for (int moves = 0; moves < mostMoves && !holds() && !testing::Test::HasFailure(); ++moves) {
    move();
    run(0.6);
  }
  return holds();
}

bool Follower::followSteps() {
  constexpr int mostWaits = 20;  // fewer than a step waits for its target
  // A tap sets the count back to 0, so the limit applies to misses in a row: 20 misses at run(0.6)
  // each make 12 before he gives up.
  for (int waits = 0; waits < mostWaits && GlobalData.m_tTeach.m_bTeach; run(0.6))
    waits = tapPointedAt() ? 0 : waits + 1;
  return !GlobalData.m_tTeach.m_bTeach;
}

void Follower::move() {
  if (WndTalking::isExist()) return void(Driver::tap("txtTalk_WndTalking"));
  if (isInBattle()) return moveInBattle();
  if (GlobalData.m_tTeach.m_bTeach) run(0.5);  // a window that has just opened builds its rows
  if (!isInTown() || tapPointedAt()) return;
  if (GlobalData.m_tTeach.m_bTeach && !PopUp::top()) return;
  if (Window* window = topWindow()) return answerWindow(*window);
  const Point before = world().role->m_position;
  // Running briefly shows whether the soldier still walks. It may also bring up a window, talk or
  // lesson, so these are looked up afresh afterwards.
  run(0.1);
  const bool isAddressed = topWindow() || WndTalking::isExist() || GlobalData.m_tTeach.m_bTeach;
  if (isInTown() && world().role->m_position == before && !isAddressed) moveInTown();
}

void Follower::moveInTown() { Driver::tap("conMain_CellHeadAndTaskBtn"); }

void Follower::moveInBattle() {
  // Each call takes one step: this one ends the battle, and later moves close pop-ups and then
  // leave.
  if (!world().isBattleEnd()) return end(End::Won);
  if (PopUp* popUp = PopUp::top()) return popUp->onClose();
  Driver::tap("btnBackTown_" + awaitResult());
}

bool Follower::tapPointedAt() {
  const std::optional<Point> target = CellTeach::pointedAt();
  if (!target) return false;
  if (tappedSteps.insert(CellTeach::currentStep()).second) picture("step_" + CellTeach::currentStep());
  Driver::tap(*target);
  return true;
}

void Follower::answerWindow(Window& window) {
  const std::string_view name = window.className();
  if (name == "WndSection") return tapBeside("conTaskGuide_CellPointList");
  if (name == "WndSelectBigMap") return tapBeside("conGuided_CellSelectBigMap");
  if (name == "WndPointDetail") return tap("btn_BattleNow_WndPointDetail");
  if (name == "WndCallFriendIntoBattle") return tap("btnAlone_WndCallFriendIntoBattle");
  if (name == "WndShowTip") return tap("btnLeft_WndShowTip");  // he fights though he is told to grow first
  if (name == "WndTaskGuide" && TaskProcess::isFinished(*TaskProcess::goalTask()))
    return tap("btnGo_WndTaskGuide");
  close(window);
}

/// Taps the stage or town that bears this mark, once it shows. A map without a mark is left.
void Follower::tapBeside(std::string_view mark) {
  run(0.5);
  runUntil([&] { return shows(mark) || CellTeach::pointedAt(); }, 3);
  const auto marks = shown(mark);
  if (CellTeach::pointedAt() || !topWindow()) return;
  if (marks.empty()) return close(*topWindow());
  // Entries 1 and 2 are fractions of the screen: 0.5 at a width of 960 gives 480.
  const Value middle = CellTeach::middleOf(*marks.front()->getParentElement());
  const Size screen = Director::windowSize();
  Driver::tap(Point{middle[1].number() * screen.w, middle[2].number() * screen.h});
}
