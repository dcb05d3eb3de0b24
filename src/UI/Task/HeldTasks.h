// The tasks that the player holds. They are kept by the task service, which is asked by name for all that is
// done with them.
#pragma once

#include <string>
#include <vector>

#include "ClientData/Record.h"

namespace HeldTasks {
std::vector<Ref<Record>> all();
/// The current task of the main line, the one that leads to a target item; null when there is none.
Record* main();
Record* goal();
bool isFinished(const Record& task);
/// What is to be done next, with its progress.
std::string nextTarget(const Record& task);
/// Leads the player to what the task needs next.
void follow(Record& task);
/// Hands in a finished task, else follows it.
void handInOrFollow(Record& task);
}  // namespace HeldTasks
