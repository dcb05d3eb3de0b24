#include "server/Arenas.h"

#include "platform/device/clock.h"
#include "server/Features.h"
#include "server/Roles.h"

namespace {
void tellOfPrize(Visitor& visitor) {
  if (!visitor.role->has("prizeUntold")) return;
  visitor.role->remove("prizeUntold");
  Roles::tell(visitor);
}

const Feature prizes({.watch = tellOfPrize});
}  // namespace

const Table& Arenas::prizeOf(const Value& bands, int rank) {
  int band = 1;
  while (band < bands.table().length() && bands[band]["last"].integer() < rank) ++band;
  return bands[band]["items"].table();
}

void Arenas::payPrize(Table& role, const Table& items, int times) {
  for (const Value& item : items.items())
    Roles::addItem(role, item["id"].integer(), item["count"].integer() * times);
  role.set("prizeUntold", true);
}

Ref<Table> Arenas::withLooks(const Table& player, Ref<Table> row) {
  auto looks = list();
  for (const Value& code : player["vsAnimationIndexCode"].table().items())
    looks->append(table({{"sAnimationIndexCode", code}}));
  row->set("nAnimationIndexCount", looks->length());
  row->set("looks", looks);
  return row;
}

int Arenas::secondsUntil(const Value& time) {
  return static_cast<int>(std::max(0.0, time.numberOr(0) - static_cast<double>(Clock::seconds())));
}
