// The skills that a role has learnt. Each is {id, level, slot}; one that isn't on the control pad has no
// slot.
#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Roles.h"

namespace {
Ref<Table> learntSkills(Visitor& visitor, const Table&) {
  const Ref<Table> all = DataFiles::read("tables/skills.json");
  auto ids = list(), levels = list(), types = list(), icons = list(), slots = list();
  for (const Value& skill : Roles::part(*visitor.role, "skills").items())
    for (const Value& row : all->get("rows").table().items()) {
      if (row["skillId"] != skill["id"]) continue;
      ids->append(skill["id"]);
      levels->append(skill["level"]);
      types->append(row["skillType"]);
      icons->append("skill/icon_skill_" + skill["id"].toText() + ".png");
      slots->append(skill["slot"].integerOr(0));
    }
  return table({{"vnSkillId", ids},
                {"vnSkillLevel", levels},
                {"vnSkillType", types},
                {"vsSkillIcon", icons},
                {"vnSkillSort", slots}});
}

const Answers answers = {{ProtocolDefine::SKILL_GetSkillAttribute, learntSkills}};
}  // namespace
