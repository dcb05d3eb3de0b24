#include "server/Bosses.h"

#include <algorithm>
#include <cmath>

#include "ClientData/Tables/VipPrivileges.h"
#include "server/Battles.h"
#include "server/BossStrength.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Levels.h"
#include "server/PracticeServer.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/handlers/Mail.h"

namespace {
void mailGold(Table& role, const char* subject, const std::string& text, int amount) {
  constexpr int gold = 1003;
  Mail::send(role, {"军团", subject, text, list({table({{"id", gold}, {"count", amount}})})});
}
}  // namespace

const Table& Boss::rows(std::string_view kind) { return DataFiles::kept(file)[kind].table(); }

Value Boss::rowOf(std::string_view kind, const Value& id) {
  Table* row = rowWhere(rows(kind), "id", id);
  if (!row) refuse("没有这个首领");
  return row;
}

Boss::Boss(const Table& role, Table& keeper, std::string_view kind, const Value& id)
    : row(rowOf(kind, id)),
      level(role["nPlayerLevel"].integer()),
      state_(Roles::part(Roles::part(keeper, "bosses"), std::string(kind) + id.toText())),
      kind_(kind) {
  // He stays when the clock has been set back.
  if (state_["day"].integerOr(0) > Roles::day()) state_.set("day", Roles::day());
}

void Boss::appear() {
  state_.set("share", 1);
  state_.set("day", Roles::day());
  state_.set("life", state_["life"].integerOr(0) + 1);
  state_.remove("shares");
}

bool Boss::cameToday() const { return state_["day"] == Roles::day(); }

double Boss::full() const { return BossStrength::value(row, "hp", level); }

double Boss::pointsOf(const Value& share) const {
  return share.numberOr(0) > 0 ? std::max(1.0, std::round(share.number() * full())) : 0;
}

double Boss::left() const { return pointsOf(state_["share"]); }

Table& Boss::wounds() const { return Roles::part(state_, "shares"); }

double Boss::hurtBy(const Table& role) const { return pointsOf(wounds()[role["nPlayerId"].toText()]); }

int Boss::rankOf(const Table& role) const {
  const double own = wounds()[role["nPlayerId"].toText()].numberOr(0);
  if (own == 0) return 0;
  int rank = 1;
  for (auto [id, share] : wounds()) rank += share.number() > own;
  return rank;
}

void Boss::take(const Table& role, double damage) {
  const std::string id = role["nPlayerId"].toText();
  wounds().set(id, wounds()[id].numberOr(0) + damage / full());
  state_.set("share", (left() - damage) / full());
}

Value Boss::monster() const {
  return rowWhere(DataFiles::kept("tables/npctemplates.json")["rows"].table(), "NpcTemplateId",
                  row["template"]);
}

/// The battle's note also gets "unpaid", the gold that its damage has earned and nobody has paid, "mailed",
/// what has been paid by mail, and "gold", the sum, once it is settled.
Ref<Table> Boss::begin(Table& role, const Table& request) const {
  Table& battle = Battles::begin(role, kind_, row["id"]);
  battle.set("hurt", 0);
  battle.set("life", state_["life"]);
  Ref<Table> reply = BossStrength::forBattle(row, level);
  for (const Ref<Table> map = Levels::map(row.table(), request["sUpdateTime"]); auto [name, field] : *map)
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
  if (battle["gold"].isNumber()) return {before, Wound::Settled, battle["gold"].integer()};

  // At the end the client's total holds: the last hit comes twice among the single submissions.
  const double told = isEnd ? request["nTotalHurt"].number() - before : request["nHurt"].number();
  const double mayTake =
      battle["life"] == state_["life"] ? left() : 0;  // others may have called the next one
  const double more = std::clamp(told, 0.0, mayTake), hurt = before + more;
  const bool hasKilled = more > 0 && more == mayTake;
  if (more > 0) take(role, more);
  battle.table().set("hurt", hurt);
  if (hasKilled) {
    Deeds::noteVictory(role, kind_, row["id"]);
    mailKillReward(visitor.server.memory());
  }

  const int gold = static_cast<int>(row["gold"].numberOr(0) * std::min(1.0, hurt / full()));
  const int unpaid = gold - battle["mailed"].integerOr(0);
  if (!isEnd && more < mayTake) {
    battle.table().set("unpaid", unpaid);
    return {hurt, Wound::GoesOn, 0};
  }
  battle.table().set("gold", gold);
  battle.table().remove("unpaid");
  Roles::reward(visitor, unpaid, 0);
  return {hurt, Wound::Settled, gold};
}

void Boss::payAbandoned(Table& role) {
  Table* battle = role["battle"].tableOrNull();
  const int unpaid = battle ? battle->get("unpaid").integerOr(0) : 0;
  if (unpaid == 0) return;
  mailGold(role, "首领战斗奖励", "您与首领的战斗中断了，这是您造成伤害的奖励。", unpaid);
  battle->set("mailed", battle->get("mailed").integerOr(0) + unpaid);
  battle->remove("unpaid");
}

int Boss::killRewardOf(const Table& role) const {
  const int percent = Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_PAIMINGJIANGLI).value_or(100);
  return row["killReward"].integer() * percent / 100;
}

void Boss::mailKillReward(const Memory& memory) const {
  for (auto [id, share] : wounds()) {
    const Ref<Table> role = memory.roleById(id.toNumber());
    mailGold(*role, "首领击杀奖励", name().toText() + "已被击杀，这是您参战的奖励。", killRewardOf(*role));
  }
}
