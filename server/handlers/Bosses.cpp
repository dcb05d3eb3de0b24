// The battles against devils. A role has its own of each; when he is dead the next one comes.
#include "server/Bosses.h"

#include "Battle/Monsters/MonsterParams.h"
#include "Protocol/ProtocolDefine.h"

namespace {
using namespace ProtocolDefine;

// Opens a battle with one of the role's devils and later books the damage done to him; both
// handlers find him by nPlayerDevilId among the role's "devils". One with nothing left is replaced
// before the battle begins, so the reply describes the newcomer.
Ref<Table> beginDevil(Visitor& visitor, const Table& request) {
  Boss boss(*visitor.role, "devils", request["nPlayerDevilId"]);
  if (boss.left() <= 0) boss.appear(visitor.role->get("nPlayerLevel"));
  Ref<Table> reply = boss.begin(*visitor.role);
  auto skills = list();
  for (auto [id, level] : parseFeatureSkills(boss.row["skills"]))
    skills->append(table({{"nSkillIds", id}, {"nSkillLevels", level}}));
  reply->set("skills", skills);
  reply->set("bIsSuccess", true);
  reply->set("nDevilTemplate", boss.row["template"]);
  reply->set("nHp", boss.full());
  reply->set("nRemainderHp", boss.left());
  return reply;
}

Ref<Table> woundDevil(Visitor& visitor, const Table& request) {
  Boss boss(*visitor.role, "devils", request["nPlayerDevilId"]);
  // left() is read after the wound. Here nHp is what remains, while in beginDevil's reply it is
  // the full amount.
  const Boss::Wound now = boss.wound(visitor, request);
  return table({{"nHp", boss.left()}, {"nDevilStatus", now.status}});
}

const Answers answers = {
    {DEVIL_BeginDevil, beginsBattle<beginDevil>},
    {DEVIL_SubmitDevilHurt, endPaidOnce<woundDevil>},
};
}  // namespace
