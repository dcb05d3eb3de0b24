// The red dots of the activities: one for each that has something to claim, and one in the menu for all.
#pragma once

namespace ActivityDots {
bool isSet(int activityId);
void set(int activityId, bool canClaim);
/// Shows the menu's dot while any activity has one.
void updateMenu();
}  // namespace ActivityDots
