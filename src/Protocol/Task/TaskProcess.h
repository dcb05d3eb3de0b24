// The task service: keeps the player's tasks in step with the server and answers questions about them. The
// guide that leads him through a task, and the tasks' talks, are in UI/Task/TaskGuide.h.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Global/State/GlobalData.h"
#include "Records/Record.h"

namespace TaskProcess {
// ---- requests

void receiveTask(int playerId, int taskId);
/// Hands in a finished task for its reward.
void commitTask(const Record& task);
/// Reports that the player has heard the NPC of this code ("2_24") out.
void finishTalkTask(std::string_view npcCode);
/// Asks for the whole list, without the loading tip and only while there is a connection.
void requestTaskList();

// ---- replies

/// What a list or commit reply brings.
struct TaskNews {
  Ref<Table> playerTask;  // plain, as a PlayerTask record takes it
  Value mainId, goalId;   // the lowest of each type, or nil
  std::vector<int> sideIds;
  std::vector<Ref<Record>> granted;  // ItemBase
  std::vector<StrongerItem> stronger;
};
TaskNews formatPlayerTask(const Table& message);
/// Replaces all tasks by those of a list reply.
TaskNews setPlayerTaskList(const Table& message);
void receiveTaskCallBack(const Table& reply);
void commitTaskCallBack(Table& reply);
void statusChangedCallBack(const Table& push);

// ---- the tasks that the player holds

std::vector<Ref<Record>> heldTasks();
/// Finds a task that the player holds, whatever its status. Gives null when he doesn't hold it.
Record* getTaskById(const Value& taskId);
/// These give the current task of the main line, and the goal task, which leads to a big item; null when
/// there is none.
Record* mainTask();
Record* goalTask();
bool isFinished(const Record& task);
/// Tells whether there is something to do for the task, and it isn't the one of that id.
bool isAnotherToDo(const Record& task, const Value& taskId);
/// Tells whether the player holds a task of any other GlobalDefine::TaskType.
bool isOtherTaskByType(int type);

/// What an NPC is to a task: where it is taken, or where it is handed in. The task's status isn't looked at.
struct NpcRoles {
  bool CanAccept = false, Accepted = false, Finished = false;
};
std::vector<Ref<Record>> getTaskListByNpcId(std::string_view npcCode, NpcRoles roles);
/// Finds a finished task, other than a goal, to hand in at this NPC or, without a code, at any. Gives null
/// when there is none.
Record* isTaskFinishedByNpcId(std::optional<std::string_view> npcCode = {});

/// Which targets of a task aren't met: the first of them, and their number.
struct OpenTargets {
  int first = -1, count = -1;  // `first` counts from 1; both are -1 when all are met
};
OpenTargets getNotFinishIndex(const Record& task);

// ---- guide scripts and the rules that read them

/// Gives an entry of a guide script, counted from 1. Gives null when there is none, also when the script is
/// no JSON.
Ref<Table> entryOf(std::string_view script, int index = 1);
std::string scriptOf(const Record& task);
/// Gives the town of an NPC code: "2" of "2_24".
std::string townOf(std::string_view npcCode);

/// Tells whether the task's script begins with forced tutorial steps.
bool isForceTeach(const Record& task);
/// Makes weak tutorial steps keep their mask while a main task asks for that.
void isPointTask();
/// Tells whether the main task wants forced guidance.
bool isNeedGuildTask();
/// Tells whether a beginner has a finished goal task to hand in. Without a task list it asks for one.
bool isNeedGetGuildTask();
/// Tells whether the main task marks this town for a reminder at the first visit. Only tests call this so
/// far.
bool chkMainFirstSection(int sceneId);

struct MainTalk {
  int m_sNPCID;
  std::string m_sTaskNpcText, m_sTaskPlayerText;
  Value m_nTaskTextPriority;
};
/// Gives the talk with which the main task opens this stage, until the stage has been won.
std::optional<MainTalk> chkMainTalking(const Value& chapterId, const Value& stageId);
/// Tells whether the task has a talk for a meeting or before a battle.
bool hasBattleTalk(const Record& task);
}  // namespace TaskProcess
