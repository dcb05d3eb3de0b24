// Which activities the player has looked at in their present run. It is kept in a file of the role.
#pragma once

#include "core/value.h"

namespace ActivityClicks {
/// Takes up the runs of a list of activities: one whose time text has changed is new again. In the very
/// first list the activity that is shown counts as looked at.
void takeUp(const Table& ids, const Table& times, int shownId);
/// Marks an activity as looked at.
void setOpen(int activityId);
/// Gives the picture on an activity's tab: "newly opened" or "in progress".
const char* markOf(int activityId);
}  // namespace ActivityClicks
