/*
 * Plays tasks through the real client against the practice server and then checks the task data
 * itself. The first tests follow one daily task from refusal through reward to its return on the
 * next day, and look at roles that begin further on in the story. The last one walks through the
 * whole task book and looks up every person, item, stage and guide that a task names. Progress
 * made on the server reaches the client with the next request, so the tests send one and let some
 * time run before they look at the client's side.
 */
#include <set>

#include "ClientData/Tables/NpcData.h"
#include "Global/Text/Text.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "platform/io/json.h"
#include "server/Campaign.h"
#include "server/Deeds.h"
#include "server/Items.h"
#include "server/TaskBook.h"
#include "tests/support/finger.h"

namespace {
using namespace ProtocolDefine;
using TaskProcess::getTaskById;

/// Asks for far more than the task pays.
void commit(Finger& player, int taskId) {
  // The request itself names the reward, 999999 of item 1003, while the test below expects 500
  // gold. The server must therefore pay from its own data.
  ProtocolProcessorCommon::send_ProtocolProcessor(TASK_CommitTask, table({{"nPlayerId", 1},
                                                                          {"nTaskId", taskId},
                                                                          {"vnItemId", list({1003})},
                                                                          {"vsItemName", list({""})},
                                                                          {"vsItemIcon", list({""})},
                                                                          {"vnDays", list({-1})},
                                                                          {"vnCount", list({999999})}}));
  player.run(0.5);
}

TEST(ServerTasks, PayOnceFromTheServersDataAndDailyOnesComeAgain) {
  constexpr int patrol = 601;
  Finger player(3);
  const int gold = player.role()["nPlayerGold"].integer();
  // The patrol exists but isn't finished yet; the other two can't be handed in by this role
  // either. Each must bring up a message.
  for (int notReady : {patrol, 312, 9999}) {
    commit(player, notReady);
    EXPECT_NE(player.agree(), "") << notReady;
  }
  // Three won stages finish the patrol. The deed is noted on the server alone, so the client needs
  // the request after it to learn of that.
  Deeds::note(player.role(), "won stage", 3);
  player.ask();
  player.run(0.5);
  EXPECT_TRUE(TaskProcess::isFinished(*getTaskById(patrol)));
  // The notice of a waiting reward has to be there right after a login, not only when progress
  // comes in during play.
  player.logInAgain();
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewTaskNotice").truthy()) << "a reward waits";
  commit(player, patrol);
  // Handed in a second time, the task must pay nothing more: the gold rises by 500 once, and the
  // experience is 100 and not 200.
  commit(player, patrol);
  EXPECT_EQ(player.role()["nPlayerGold"], gold + 500);
  EXPECT_EQ(player.role()["nCurrentExp"], 100);
  EXPECT_FALSE(getTaskById(patrol));

  // A new day brings the task back with its progress cleared; yesterday's three stages no longer
  // count.
  player.passDays(1);
  player.ask();
  player.run(0.5);
  ASSERT_TRUE(getTaskById(patrol));
  EXPECT_FALSE(TaskProcess::isFinished(*getTaskById(patrol)));
}

TEST(ServerTasks, FitARoleThatStartsFurtherOn) {
  // The role is advanced before the player logs in, without a single task handed in. The tasks and
  // the opened features must follow from the stage alone.
  Finger player([](Table& role) {
    Campaign campaign(role);
    campaign.advanceTo(campaign.stage(2001));
  });
  EXPECT_EQ(TaskProcess::mainTask()->get("TaskName"), "踏入丛林");
  EXPECT_EQ(TaskProcess::goalTask()->get("TaskName"), "喷火器");
  EXPECT_TRUE(GlobalData.isOpen("Gold"));
  EXPECT_FALSE(TaskProcess::isNeedGuildTask());
}

TEST(ServerTasks, AChaptersFirstStageWaitsForItsTask) {
  Finger player(9);
  // Moves only the stage number. The stage then names the task that stands in its way, and asking
  // to play it is refused with an exception.
  player.role().set("nCurrPointsId", 2001);
  Campaign campaign(player.role());
  EXPECT_EQ(campaign.detail(campaign.stage(2001))->get("sTaskName"), "踏入丛林");
  EXPECT_THROW(campaign.playable(2001), Refusal);
}

TEST(ServerTasks, NameOnlyWhatExists) {
  Finger player(60);
  Campaign campaign(player.role());
  // A person is written as town and number joined by "_", and the second part is looked up: "2_15"
  // would ask for 15. No code at all is allowed, but one without "_" makes at(1) throw and fails
  // the test.
  auto isPerson = [](const Value& code) {
    return code.isNil() ||
           !BattleUtil::getNpcDataByScene(std::stoi(Util::Split(code.text(), "_").at(1))).name.empty();
  };
  // Every column that a task may have. A misspelt one would otherwise go unnoticed, as the code
  // that reads it would just find nothing.
  const std::set<std::string> columns = {"id",      "type",   "name",  "desc",    "level",
                                         "after",   "from",   "to",    "gate",    "opens",
                                         "targets", "reward", "offer", "meeting", "handIn"};
  for (const Value& task : TaskBook::all()) {
    SCOPED_TRACE(task["id"].toText());
    // The look-up yields one row for an id, so a second row with the same id has another address
    // and fails here.
    EXPECT_EQ(TaskBook::find(task["id"]), &task.table()) << "an id is given twice";
    for (auto [column, value] : task.table()) EXPECT_TRUE(columns.contains(column.toText())) << column;
    EXPECT_TRUE(task["after"].isNil() || TaskBook::find(task["after"]));
    EXPECT_TRUE(isPerson(task["from"]) && isPerson(task["to"]));
    // A task given by somebody of a town must mention that town in its description. The "_"
    // belongs to the comparison, as town 1 would otherwise also match a code that begins with
    // "12_".
    for (const Value& town : campaign.chapters())
      EXPECT_TRUE(!task["from"].textOr("").starts_with(town["id"].toText() + "_") ||
                  task["desc"].text().find(town["name"].text()) != std::string::npos)
          << "each town has one of that name";
    EXPECT_TRUE(task["type"] != "main" || task["to"].isText()) << "the task button leads to who takes it";
    // The result isn't used: the look-up is made for the exception that fails the test. The calls
    // for progress and stage below serve in the same way.
    for (const Value& item : task["reward"].table().items()) Items::ofKind(item["id"]);

    const Ref<Table> script = TaskBook(player.role()).scriptOf(task.table());
    // Counts along with the targets and is raised in the call of doWhat, so that it is 1 for the
    // first target, as the rows of the script are numbered.
    for (int index = 0; const Value& target : task["targets"].itemsOrNone()) {
      TaskBook(player.role()).progressOf(task.table(), target.table());
      if (!target["stage"].isNil()) campaign.stage(target["stage"]);
      EXPECT_TRUE(target["talk"].isNil() || target["talk"] == task["to"]) << "only he reports a talk";
      EXPECT_FALSE(TaskProcess::doWhat(toJson(script), ++index));
      if (script->get(index)["type"] != 3) continue;
      TaskProcess::doGuide();
      EXPECT_NE(CellTeach::currentStep(), "") << "its chain of steps is missing";
      // Closed before the next target, whose check would otherwise be met by the step left over
      // from this one.
      CellTeach::closeTeach();
    }
  }
}
}  // namespace
