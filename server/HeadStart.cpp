#include "server/HeadStart.h"

#include "core/error.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"

Ref<Table> HeadStart::role() const {
  if (level <= 0 && stage == firstStage) return table();
  Ref<Table> role = DataFiles::read("server/newrole.json");
  Campaign campaign(*role);
  try {
    campaign.advanceTo(campaign.stage(stage));
  } catch (const Refusal&) {
    fail("there is no stage " + std::to_string(stage));
  }
  if (level > 0) role->set("nPlayerLevel", level);
  role->set("bIsNew", false);
  return role;
}
