#include "server/Bosses.h"

#include <algorithm>

#include "platform/device/clock.h"
#include "server/Battles.h"
#include "server/BossStrength.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Levels.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

Ref<Table> Boss::rows(std::string_view kind) { return &DataFiles::read(file)->get(kind).table(); }

Value Boss::rowOf(std::string_view kind, const Value& id) {
  const Ref<Table> all = rows(kind);
  Table* row = rowWhere(*all, "id", id);
  if (!row) refuse("没有这个首领");
  return row;
}

Boss::Boss(Table& keeper, std::string_view kind, const Value& id)
    : row(rowOf(kind, id)),
      state(Roles::part(Roles::part(keeper, "bosses"), std::string(kind) + id.toText())),
      kind_(kind) {}

void Boss::appear(const Value& level) {
  state.set("level", level);
  state.set("left", full());
  state.set("day", Roles::day());
  state.set("life", state["life"].integerOr(0) + 1);
  state.remove("wounds");
}

bool Boss::cameToday() const { return state["day"] == Roles::day(); }

Table& Boss::wounds() const { return Roles::part(state, "wounds"); }

double Boss::full() const { return BossStrength::value(row, "hp", state["level"].integerOr(1)); }

Value Boss::monster() const {
  return rowWhere(DataFiles::kept("tables/npctemplates.json")["rows"].table(), "NpcTemplateId",
                  row["template"]);
}

Ref<Table> Boss::begin(Table& role, const Table& request) const {
  Table& battle = Battles::begin(role, kind_, row["id"]);
  battle.set("hurt", 0);
  battle.set("life", state["life"]);
  Ref<Table> reply = BossStrength::forBattle(row, state["level"].integer());
  for (const Ref<Table> map = Levels::map(row.table(), file, request["sUpdateTime"]);
       auto [name, field] : *map)
    reply->set(name, field);
  reply->set("nBossTemplate", row["template"]);
  reply->set("sSkillList", row["skills"]);
  return reply;
}

Boss::Wound Boss::wound(Visitor& visitor, const Table& request) {
  constexpr int endOfBattle = 2;
  Table& role = *visitor.role;
  const Value battle = Battles::finish(role, kind_, row["id"]);
  const bool isEnd = request["nSubmitType"] == endOfBattle;
  // It stays begun until the client has ended it, too, which may be on its way by now.
  if (!isEnd) role.set("battle", battle);
  const double before = battle["hurt"].number();
  if (battle["gold"].isNumber()) return {before, Wound::Settled, battle["gold"].integer(), false};

  // At the end the client's total holds: the last hit comes twice among the single submissions.
  const double told = isEnd ? request["nTotalHurt"].number() - before : request["nHurt"].number();
  const double mayTake = battle["life"] == state["life"] ? left() : 0;  // others may have called the next one
  const double more = std::clamp(told, 0.0, mayTake), hurt = before + more;
  const bool hasKilled = more > 0 && more == mayTake;
  if (const std::string id = role["nPlayerId"].toText(); more > 0)
    wounds().set(id, wounds()[id].numberOr(0) + more);
  state.set("left", left() - more);
  battle.table().set("hurt", hurt);
  if (hasKilled) Deeds::noteVictory(role, kind_, row["id"]);
  if (!isEnd && more < mayTake) return {hurt, Wound::GoesOn, 0, false};

  const int gold = static_cast<int>(row["gold"].numberOr(0) * std::min(1.0, hurt / full()));
  battle.table().set("gold", gold);
  Roles::reward(visitor, gold, 0);
  return {hurt, Wound::Settled, gold, hasKilled};
}

void Boss::payKill(Visitor& killer) const {
  for (auto [id, hurt] : wounds()) {
    Table& role = *killer.server.memory().roleById(id.toNumber());
    role.set("nPlayerGold", role["nPlayerGold"].number() + row["killReward"].number());
  }
  Roles::tell(killer);
}

int Boss::secondsUntilNextDay() {
  constexpr int secondsPerDay = 24 * 60 * 60;
  return static_cast<int>(secondsPerDay - Clock::seconds() % secondsPerDay);
}
