#include "Protocol/Activity/ActivityDots.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"

namespace {
Table& byActivity() {
  Table& dots = *GlobalData.m_tIsNew;
  if (!dots["tNewActivities"].isTable()) dots.set("tNewActivities", table());
  return dots["tNewActivities"].table();
}
}  // namespace

bool ActivityDots::isSet(int activityId) { return byActivity()[activityId].truthy(); }

void ActivityDots::set(int activityId, bool canClaim) { byActivity().set(activityId, canClaim); }

void ActivityDots::updateMenu() {
  bool any = false;
  for (const auto& [id, canClaim] : byActivity()) any = any || canClaim.truthy();
  GlobalFunc::chgNew("bNewActivitiesAll", any);
}
