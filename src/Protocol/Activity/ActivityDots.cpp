/*
 * Keeps a flag for each activity in the shared table m_tIsNew and sums the flags up for the menu.
 * The fashion event's flag goes to bNewFashion instead and so does not count for the menu's dot.
 * Setting a flag leaves that dot alone until updateMenu is called.
 */
#include "Protocol/Activity/ActivityDots.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"

namespace {
struct FashionEvent {
  int id = 0;
};

Table& byActivity() {
  Table& dots = *GlobalData.m_tIsNew;
  if (!dots["tNewActivities"].isTable()) dots.set("tNewActivities", table());
  return dots["tNewActivities"].table();
}
}  // namespace

void ActivityDots::setFashionEvent(int activityId) { loginPart<FashionEvent>().id = activityId; }

bool ActivityDots::isSet(int activityId) { return byActivity()[activityId].truthy(); }

void ActivityDots::set(int activityId, bool canClaim) {
  if (activityId > 0 && activityId == loginPart<FashionEvent>().id)
    GlobalData.m_tIsNew->set("bNewFashion", canClaim);
  else
    byActivity().set(activityId, canClaim);
}

void ActivityDots::updateMenu() {
  bool any = false;
  for (const auto& [id, canClaim] : byActivity()) any = any || canClaim.truthy();
  GlobalFunc::chgNew("bNewActivitiesAll", any);
}
