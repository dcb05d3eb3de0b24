#include "server/Arenas.h"

#include "server/Duels.h"
#include "server/handlers/Mail.h"

const Table& Arenas::prizeOf(const Value& bands, int rank) {
  int band = 1;
  while (band < bands.table().length() && bands[band]["last"].integer() < rank) ++band;
  return bands[band]["items"].table();
}

void Arenas::mailPrize(Table& role, const std::string& arena, int rank, const Table& items, int times) {
  auto prize = list();
  for (const Value& item : items.items())
    prize->append(table({{"id", item["id"]}, {"count", item["count"].integer() * times}}));
  Mail::send(role, {arena, arena + "排名奖励",
                    "您在" + arena + "中排名第" + std::to_string(rank) + "，这是您的奖励。", prize});
}

Ref<Table> Arenas::withLooks(Table& player, Ref<Table> row) {
  auto looks = list();
  for (const Value codes = Duels::looksOf(player); const Value& code : codes.table().items())
    looks->append(table({{"sAnimationIndexCode", code}}));
  row->set("nAnimationIndexCount", looks->length());
  row->set("looks", looks);
  return row;
}
