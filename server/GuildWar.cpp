#include "server/GuildWar.h"

#include "server/DataFiles.h"

Value GuildWar::boss(std::string_view kind, const Value& id) {
  for (const Ref<Table> all = DataFiles::read(file); const Value& one : all->get(kind).table().items())
    if (one["id"] == id) return one;
  refuse("没有这个首领");
}

Ref<Table> GuildWar::settlePosition(const Value& id, bool won) {
  const Value guard = boss("guards", id);
  return table({{"bHoldFlag", won},
                {"sHolderMsg", won ? "" : "没能夺下这个据点"},
                {"nBossId", 1},
                {"nEffectType", guard["effectType"]},
                {"nEffectValue", guard["effectValue"]}});
}
