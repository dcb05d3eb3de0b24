// The bosses of a guild. A member summons one, all members wound the same one, and he flees
// at the day's end.
#include "ClientData/Tables/VipPrivileges.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/Bosses.h"
#include "server/Features.h"
#include "server/LocalTime.h"
#include "server/Privileges.h"
#include "server/Roles.h"
#include "server/handlers/Guilds.h"
#include "server/handlers/Status.h"

namespace {
using namespace ProtocolDefine;
using namespace OwnGuild::BossType;

constexpr const char *kind = "guild", *redDot = "bIsNewConsortiaBoss", *neededLevel = "nConBossOpenLevel";

int triesPerDay() { return Guilds::rules("tries")[kind].integer(); }

/// A daily boss comes by himself each day.
Boss bossOf(Visitor& visitor, const Value& id) {
  Boss boss(*visitor.role, Guilds::needLevel(visitor, neededLevel), kind, id);
  if (boss.row["isDaily"].truthy() && !boss.cameToday()) boss.appear();
  return boss;
}

int stateOf(const Boss& boss) {
  return !boss.hasAppeared() ? NotSummoned : boss.left() <= 0 ? Killed : boss.cameToday() ? Fighting : Fled;
}

int triesLeft(Table& role) { return Battles::triesLeft(role, kind, triesPerDay()); }

/// A member who can't fight any more today may still summon for the others.
std::string summonQuestion(Table& role, const Boss& boss) {
  return "是否花费" + boss.row["price"].toText() + "钻石召唤" + boss.name().toText() +
         "？它会停留到今天结束。" + (triesLeft(role) > 0 ? "" : "您今天的挑战次数已用完。");
}

Ref<Table> describe(Table& role, const Boss& boss) {
  return table({{"nConsortiaBossId", boss.row["id"]},
                {"sBossId", boss.row["id"].toText()},
                {"sBossName", boss.name()},
                {"sBodyIcon", boss.model()},
                {"sBossIcon", ""},
                {"nBossLevel", boss.level},
                {"nBossQuality", 1},
                {"nHp", boss.full()},
                {"nRemainderHp", boss.left()},
                {"nAttackReward", boss.row["gold"]},
                {"nKillReward", boss.killRewardOf(role)},
                {"nCostTicket", boss.row["price"]},
                {"sCallTipMessage", summonQuestion(role, boss)},
                {"nBossType", stateOf(boss)},
                {"nFleeTime", stateOf(boss) == Fighting ? secondsUntilNextDay() : 0},
                {"sAddition", ""},
                {"bIsInvigorate", false},
                {"nInviPrice", 0},
                {"nHurtRank", boss.rankOf(role)},
                {"nHurtTotal", boss.hurtBy(role)},
                {"bCanFight", false}});
}

Ref<Table> bossList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  auto rows = table();
  for (const Value& row : Boss::rows(kind).items()) rows->append(describe(role, bossOf(visitor, row["id"])));
  const bool mayHook = Privileges::valueOf(role, VipProcess::VIPPRIVILAGE_JUNTUANGUAJI).has_value();
  const std::string tries = "今日剩余挑战次数：" + std::to_string(triesLeft(role));
  return table({{"bosses", rows},
                {"bIsHook", mayHook},
                {"sHookRemark", tries + (mayHook ? "（手动、自动共用）" : "")},
                {"bIsCallBoss", true}});
}

/// Whether a boss stands whom the member hasn't wounded yet, and may fight today.
bool hasNewBoss(Visitor& visitor) {
  if (!Guilds::ownOfLevel(visitor, neededLevel) || triesLeft(*visitor.role) <= 0) return false;
  for (const Value& row : Boss::rows(kind).items())
    if (const Boss boss = bossOf(visitor, row["id"]);
        stateOf(boss) == Fighting && boss.hurtBy(*visitor.role) == 0)
      return true;
  return false;
}

void tellNewBoss(Visitor& visitor, Table& reply) {
  Status::tell(visitor, reply, redDot, hasNewBoss(visitor));
}
void watchNewBoss(Visitor& visitor) {
  Status::watch(visitor, redDot, hasNewBoss(visitor), CONSORTIA_CheckConsortiaBossOk);
}

Ref<Table> checkNewBoss(Visitor& visitor, const Table&) {
  Ref<Table> reply = table();
  tellNewBoss(visitor, *reply);
  return reply;
}

Ref<Table> summon(Visitor& visitor, const Table& request) {
  Boss boss = bossOf(visitor, request["nConsortiaBossId"]);
  if (stateOf(boss) == Fighting) refuse("首领已被召唤");
  Roles::spendTickets(*visitor.role, boss.row["price"].integer());
  boss.appear();
  Roles::tell(visitor);
  return table();
}

Ref<Table> begin(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Boss boss = bossOf(visitor, request["nConsortiaBossId"]);
  if (stateOf(boss) != Fighting) refuse("首领不在，请先召唤");
  const bool isAutomatic = request["nBeginType"] == 1;
  if (isAutomatic) Privileges::require(role, VipProcess::VIPPRIVILAGE_JUNTUANGUAJI);
  Battles::spendTry(role, kind, triesPerDay());
  Ref<Table> reply = boss.begin(role, request);
  reply->set("nConsortiaBossId", boss.row["id"]);
  reply->set("nBeginType", isAutomatic ? 1 : 0);
  reply->set("nHp", boss.full());
  reply->set("nRemainderHp", boss.left());
  reply->set("nSubmitHurtTime", Boss::secondsBetweenSubmissions);
  return reply;
}

Ref<Table> wound(Visitor& visitor, const Table& request) {
  Boss boss = bossOf(visitor, request["nConsortiaBossId"]);
  const Boss::Wound now = boss.wound(visitor, request);
  return table({{"nHp", boss.left()}, {"nBossStatus", now.status}, {"nGold", now.gold}, {"nHurt", now.hurt}});
}

const Feature guildBosses({.status = tellNewBoss, .watch = watchNewBoss});

const Answers answers = {
    {CONSORTIA_GetConsortiaBossList, bossList},
    {CONSORTIA_CheckConsortiaBoss, checkNewBoss},
    {CONSORTIA_CallConsortiaBoss, summon},
    {CONSORTIA_BeginConsortiaBoss, beginsBattle<begin, CONSORTIA_SubmitBossHurt>},
    {CONSORTIA_SubmitBossHurt, endPaidOnce<wound>},
};
}  // namespace
