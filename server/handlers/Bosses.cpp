// Bosses of guilds, of the war and its bonus positions, and devils: data/server/bosses.json says what there
// is. A role has its own of each, which keeps its wounds from battle to battle; when it is dead the next one
// comes.
#include <algorithm>
#include <cmath>

#include "Battle/Monsters/MonsterParams.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/GuildWar.h"
#include "server/Levels.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr int seconds = 60, secondsBetweenSubmissions = 5;

/// One of the file's lists, and the boss of that id as the role knows him.
struct Boss {
  Boss(Table& role, std::string_view kind, const Value& id)
      : row(GuildWar::boss(kind, id)),
        state(Roles::part(Roles::part(role, "bosses"), std::string(kind) + id.toText())) {}

  /// Begins a battle. Gives what all replies say of him but his life.
  Ref<Table> begin(Table& role, std::string_view kind) {
    if (state["left"].numberOr(0) <= 0) {
      state.set("level", role["nPlayerLevel"]);
      state.set("left", value("hp"));
    }
    Battles::begin(role, kind, row["id"]).set("hurt", 0);
    return table({{"nAttack", std::floor(value("attack") * mildness())},
                  {"nDefense", value("defense")},
                  {"nCrit", 300},
                  {"nAccurate", 1000},
                  {"nBattleTime", seconds}});
  }
  /// The same with his map and abilities.
  Ref<Table> begin(Table& role, std::string_view kind, const Table& request) {
    Ref<Table> reply = begin(role, kind);
    for (const Ref<Table> map = Levels::map(row.table(), GuildWar::file, request["sUpdateTime"]);
         auto [name, field] : *map)
      reply->set(name, field);
    reply->set("nBossTemplate", row["template"]);
    reply->set("sSkillList", row["skills"]);
    return reply;
  }

  double value(std::string_view name) const {
    constexpr int bossBlock = 6;
    const Ref<Table> properties = DataFiles::read("tables/npcproperties.json");
    const Value& growth = properties->get("rows")[bossBlock][name];
    return std::floor(row[name].number() *
                      (growth[1].number() + growth[2].number() * (state["level"].number() - 1)));
  }
  /// Young roles have no pet that heals them yet.
  double mildness() const {
    const Value& mild = DataFiles::kept(GuildWar::file)["mild"];
    return 1 - mild["perLevel"].number() * std::max(0.0, mild["below"].number() - state["level"].number());
  }
  double left() const { return state["left"].number(); }

  const Value row;
  Table& state;
};

/// What a submission comes to.
struct Wound {
  enum { GoesOn = 1, Settled };
  double left, hurt;  // of the boss; in this battle
  int status, gold;
};

/// At the end the client's total holds: the last hit comes twice among the single submissions.
Wound wound(Visitor& visitor, std::string_view kind, const Value& id, const Table& request) {
  constexpr int endOfBattle = 2;
  Table& role = *visitor.role;
  Boss boss(role, kind, id);
  const Value battle = Battles::finish(role, kind, id);
  const bool isEnd = request["nSubmitType"] == endOfBattle;
  const double before = battle["hurt"].number(), atStart = boss.left() + before;
  const double hurt =
      std::clamp(isEnd ? request["nTotalHurt"].number() : before + request["nHurt"].number(), 0.0, atStart);
  boss.state.set("left", atStart - hurt);
  // It stays begun until the client has ended it, too, which may be on its way by now.
  Battles::begin(role, kind, id).set("hurt", hurt);
  if (!isEnd && boss.left() > 0) return {boss.left(), hurt, Wound::GoesOn, 0};
  const int gold = static_cast<int>(boss.row["gold"].numberOr(0) * hurt / boss.value("hp"));
  if (!battle["isPaid"].truthy()) Roles::reward(visitor, gold, 0);
  role["battle"].table().set("isPaid", true);
  if (isEnd) Battles::finish(role, kind);
  return {boss.left(), hurt, Wound::Settled, gold};
}

/// Two submissions during a battle may well be alike; only the last one can come twice.
template <Handler handler>
Ref<Table> endPaidOnce(Visitor& visitor, const Table& request) {
  return request["nSubmitType"] == 1 ? handler(visitor, request) : paidOnce<handler>(visitor, request);
}

std::string text(double number) { return Value(number).toText(); }

Ref<Table> beginGuildBoss(Visitor& visitor, const Table& request) {
  Boss boss(*visitor.role, "guild", request["nConsortiaBossId"]);
  Ref<Table> reply = boss.begin(*visitor.role, "guild", request);
  reply->set("nConsortiaBossId", boss.row["id"]);
  reply->set("nHp", boss.value("hp"));
  reply->set("nRemainderHp", boss.left());
  reply->set("nSubmitHurtTime", secondsBetweenSubmissions);
  return reply;
}

Ref<Table> woundGuildBoss(Visitor& visitor, const Table& request) {
  const Wound now = wound(visitor, "guild", request["nConsortiaBossId"], request);
  return table({{"nHp", now.left}, {"nBossStatus", now.status}, {"nGold", now.gold}, {"nHurt", now.hurt}});
}

Ref<Table> beginWarBoss(Visitor& visitor, const Table& request) {
  Boss boss(*visitor.role, "war", request["nBossId"]);
  Ref<Table> reply = boss.begin(*visitor.role, "war", request);
  reply->set("nBossId", boss.row["id"]);
  reply->set("nBossLevel", boss.state["level"]);
  reply->set("sHp", text(boss.value("hp")));
  reply->set("sRemainderHp", text(boss.left()));
  reply->set("nSubmitHurtTime", secondsBetweenSubmissions);
  return reply;
}

Ref<Table> woundWarBoss(Visitor& visitor, const Table& request) {
  const Wound now = wound(visitor, "war", request["nBossId"], request);
  return table(
      {{"sHp", text(now.left)}, {"nBossStatus", now.status}, {"nGold", now.gold}, {"sHurt", text(now.hurt)}});
}

Ref<Table> beginDevil(Visitor& visitor, const Table& request) {
  Boss boss(*visitor.role, "devils", request["nPlayerDevilId"]);
  Ref<Table> reply = boss.begin(*visitor.role, "devils");
  auto skills = list();
  for (auto [id, level] : parseFeatureSkills(boss.row["skills"]))
    skills->append(table({{"nSkillIds", id}, {"nSkillLevels", level}}));
  reply->set("skills", skills);
  reply->set("bIsSuccess", true);
  reply->set("nDevilTemplate", boss.row["template"]);
  reply->set("nHp", boss.value("hp"));
  reply->set("nRemainderHp", boss.left());
  return reply;
}

Ref<Table> woundDevil(Visitor& visitor, const Table& request) {
  const Wound now = wound(visitor, "devils", request["nPlayerDevilId"], request);
  return table({{"nHp", now.left}, {"nDevilStatus", now.status}});
}

/// A guard is always fresh.
Ref<Table> beginGuard(Visitor& visitor, const Table& request) {
  Boss boss(*visitor.role, "guards", request["nBossSubId"]);
  boss.state.remove("left");
  Ref<Table> reply = boss.begin(*visitor.role, "guards", request);
  reply->set("nSubBossId", boss.row["id"]);
  reply->set("nBossSubLevel", boss.state["level"]);
  reply->set("sHp", text(boss.left()));
  reply->set("vbyPropertyAjust", "0|0|0");
  return reply;
}

Ref<Table> finishGuard(Visitor& visitor, const Table& request) {
  const Value& id = request["nBossSubId"];
  Battles::finish(*visitor.role, "guards", id);
  const bool won = request["bResult"].truthy();
  Ref<Table> reply = GuildWar::settlePosition(id, won);
  if (won) reply->set("items", Roles::give(*visitor.role, GuildWar::boss("guards", id)["drops"].table()));
  return reply;
}

const Answers answers = {
    {CONSORTIA_BeginConsortiaBoss, beginsBattle<beginGuildBoss>},
    {CONSORTIA_SubmitBossHurt, endPaidOnce<woundGuildBoss>},
    {WARBOSS_BeginWarBoss, beginsBattle<beginWarBoss>},
    {WARBOSS_SubmitWarBossHurt, endPaidOnce<woundWarBoss>},
    {DEVIL_BeginDevil, beginsBattle<beginDevil>},
    {DEVIL_SubmitDevilHurt, endPaidOnce<woundDevil>},
    {WARBOSS_BeginWarBossSub, beginsBattle<beginGuard>},
    {WARBOSS_FinishWarBossSub, paidOnce<finishGuard>},
};
}  // namespace
