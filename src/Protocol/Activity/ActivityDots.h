// The red dots of the activities: one for each that has something to claim, and one in the menu for all.
#pragma once

namespace ActivityDots {
/// Names the activity that is the fashion event; 0: none runs. It has no tab: its dot is that of its own menu
/// entry.
void setFashionEvent(int activityId);
bool isSet(int activityId);
void set(int activityId, bool canClaim);
/// Shows the menu's dot while any activity has one.
void updateMenu();
}  // namespace ActivityDots
