#include "server/HeadStart.h"

#include "server/Campaign.h"
#include "server/DataFiles.h"

Ref<Table> HeadStart::role() const {
  if (level <= 0 && stage == firstStage) return table();
  Ref<Table> role = DataFiles::read("server/newrole.json");
  Campaign campaign(*role);
  campaign.advanceTo(campaign.stage(stage));
  if (level > 0) role->set("nPlayerLevel", level);
  role->set("bIsNew", false);
  return role;
}
