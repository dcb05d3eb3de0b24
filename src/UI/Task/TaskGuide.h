// The task guide: leads the player to what a task needs next, and builds the tasks' talks. A guide script is
// a JSON list with an entry for each target (docs/formats.md); the entry that was taken last is
// GlobalData.m_tTaskGuideInfo.
#pragma once

#include "Protocol/Task/TaskProcess.h"
#include "core/callback.h"

namespace TaskProcess {
/// Leads the player to the NPC who offers the task, to its next target, or to the NPC who takes it. For null
/// it does nothing.
void doTask(const Record* task);
/// Hands in a finished task at once; follows any other.
void handInOrFollow(const Record& task);
/// Gives the text that says what is to be done next, with its progress.
std::string nextTargetText(const Record& task);

/// Runs a script's first entry, for a "go there" button. When that isn't open yet, it tells the player and
/// gives false. With bOpenNewMenu it runs behind the pop-ups that are queued.
bool doChkGuideScript(std::string_view script, bool bOpenNewMenu = false);
/// Tells whether doChkGuideScript would run the script.
bool canRunGuideScript(std::string_view script);
/// Makes an entry the current guide. When something is missing for that, it gives its name, for the text
/// STRONGER_NORIGHT.
std::optional<std::string> doWhat(std::string_view script, int index = 1);
/// Carries the current guide out.
void doGuide();
/// Tells whether the target is met to which the current guide leads. It stays the current one nevertheless.
bool isGuideFulfilled();
/// Ends a walk and closes all windows. Only tests call this so far.
void stopGuide();
/// Queues the tutorial steps that point at the task button, where the player needs them.
void queueTaskHints();
/// Gives a function that tells a pop-up queue when the window of the current guide has been closed. Only
/// tests call this so far.
Callback getExistCondition();

struct NeededFeature {
  std::string menuKey, name;
};
/// Gives the feature that must be open for an entry that opens a window.
std::optional<NeededFeature> getWhickWndToOpen(const Table& entry);

/// Tells whether the task's next target is a walk to an NPC. Replaces the current guide.
bool isNextTargetAnNpc(const Record& task);
/// Finds the accepted task whose next target is a talk with this NPC, or gives null. Replaces the current
/// guide.
Record* getComeToNpcTaskInfo(std::string_view npcCode);

struct SpokenLine {
  bool isPlayer;
  std::string text;
};
/// Gives the talk that fits the task's status. May replace the current guide.
std::vector<SpokenLine> setSpeakText(const Record* task);
/// Plays the main task's talk before this stage, if there is one, then calls `done`.
void showMainTalking(const Value& chapterId, const Value& stageId, const Callback& done);
}  // namespace TaskProcess
