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
/// Null unless he holds it, whatever its status.
Record* getTaskById(const Value& taskId);
/// The current task of the main line, and the one that leads to a big item; null when there is none.
Record* mainTask();
Record* goalTask();
bool isFinished(const Record& task);
bool isOtherTaskByType(int type);

/// What an NPC is to a task: where it is taken, or where it is handed in. The task's status isn't looked at.
struct NpcRoles {
  bool CanAccept = false, Accepted = false, Finished = false;
};
std::vector<Ref<Record>> getTaskListByNpcId(std::string_view npcCode, NpcRoles roles);
/// A finished task, other than a goal, to hand in at this NPC or, without a code, at any; else null.
Record* isTaskFinishedByNpcId(std::optional<std::string_view> npcCode = {});

struct OpenTargets {
  int first = -1, count = -1;  // from 1; both -1 when all are met
};
OpenTargets getNotFinishIndex(const Record& task);

// ---- guide scripts and the rules that read them

/// An entry of a guide script, from 1. Null when there is none, also when the script is no JSON.
Ref<Table> entryOf(std::string_view script, int index = 1);
std::string scriptOf(const Record& task);
/// The town of an NPC code: "2" of "2_24".
std::string townOf(std::string_view npcCode);

/// Whether the task's script begins with forced tutorial steps.
bool isForceTeach(const Record& task);
/// Makes weak tutorial steps keep their mask while a main task asks for that.
void isPointTask();
/// Whether the main task wants forced guidance.
bool isNeedGuildTask();
/// Whether a beginner has a finished goal task to hand in. Without a task list it asks for one.
bool isNeedGetGuildTask();
/// Whether the main task marks this town for a reminder at the first visit.
bool chkMainFirstSection(int sceneId);

struct MainTalk {
  int m_sNPCID;
  std::string m_sTaskNpcText, m_sTaskPlayerText;
  Value m_nTaskTextPriority;
};
/// The talk with which the main task opens this stage, until the stage has been won.
std::optional<MainTalk> chkMainTalking(const Value& chapterId, const Value& stageId);
/// Whether the task has a talk for a meeting or before a battle.
bool hasBattleTalk(const Record& task);
}  // namespace TaskProcess
