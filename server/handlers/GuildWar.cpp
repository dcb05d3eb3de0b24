// The war of guilds. Each day its bosses come anew for the whole game server. Around each lie positions: one
// that is free has a guard, and the bonus of one that is held serves its holder's guild against that boss.
#include <cmath>

#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/Bosses.h"
#include "server/Duels.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/LocalTime.h"
#include "server/OtherPlayers.h"
#include "server/Roles.h"
#include "server/handlers/Guilds.h"
#include "server/handlers/Status.h"

namespace {
using namespace ProtocolDefine;
using namespace OwnGuild::BossType;

constexpr const char *kind = "war", *guards = "guards", *duel = "warduel", *redDot = "bIsNewWarBoss",
                     *neededLevel = "nConWarBossOpenLevel";

std::string text(double number) { return Value(number).toText(); }

void spendTry(Table& role, const char* mode) {
  Battles::spendTry(role, mode, Guilds::rules("tries")[mode].integer());
}

/// Today's boss.
Boss bossOf(Visitor& visitor, const Value& id) {
  Guilds::needLevel(visitor, neededLevel);
  Boss boss(*visitor.role, visitor.shared("war"), kind, id);
  if (!boss.cameToday()) boss.appear();
  return boss;
}

int stateOf(const Boss& boss) { return boss.left() > 0 ? Fighting : Killed; }

// ---- positions

/// The holders' ids by the positions' ids as texts. Each day begins with those that the data name.
Table& holders(Visitor& visitor) {
  Table& today = Roles::today(visitor.shared("war"));
  if (!today.has("holders"))
    for (const Value& guard : Boss::rows(guards).items())
      Roles::part(today, "holders").set(guard["id"].toText(), guard["holder"]);
  return Roles::part(today, "holders");
}

struct Position {
  Position(Visitor& visitor, const Value& id) : row(Boss::rowOf(guards, id)) {
    const Value holderId = holders(visitor)[id.toText()];
    if (holderId.isNil()) return;
    const Ref<Table> player = OtherPlayers::byId(visitor, holderId);
    guild = Guilds::of(*player, visitor.serviceId);
    if (guild.id == 0) return;  // who leaves his guild gives his position up
    holder = player;
    isOurs = visitor.role->get("nConsortiaId") == guild.id;
  }
  bool isHeldBy(const Value& playerId) const { return holder && holder->get("nPlayerId") == playerId; }

  Value row;
  Ref<Table> holder;  // null while it is free
  Guilds::Membership guild;
  bool isOurs = false;
};

std::vector<Position> positionsOf(Visitor& visitor, const Boss& boss) {
  std::vector<Position> positions;
  for (const Value& guard : Boss::rows(guards).items())
    if (guard["boss"] == boss.row["id"]) positions.emplace_back(visitor, guard["id"]);
  return positions;
}

bool holdsOne(Visitor& visitor) {
  for (auto [position, holder] : holders(visitor))
    if (holder == visitor.role->get("nPlayerId")) return true;
  return false;
}

/// Gives the position to the visitor, who leaves the one that he held.
void take(Visitor& visitor, const Position& position) {
  Table& all = holders(visitor);
  const Value own = visitor.role->get("nPlayerId");
  for (const Value& guard : Boss::rows(guards).items())
    if (all[guard["id"].toText()] == own) all.remove(guard["id"].toText());
  all.set(position.row["id"].toText(), own);
}

/// Settles a battle against a position's guard or its holder. `isUnchanged`: nobody has taken it meanwhile.
Ref<Table> settle(Visitor& visitor, const Position& position, bool won, bool isUnchanged) {
  const bool isTaken = won && isUnchanged;
  if (isTaken) take(visitor, position);
  return table({{"bHoldFlag", isTaken},
                {"sHolderMsg", isTaken ? ""
                               : won   ? "据点已经易主"
                                       : "没能夺下这个据点"},
                {"nBossId", position.row["boss"]},
                {"nEffectType", position.row["effectType"]},
                {"nEffectValue", position.row["effectValue"]}});
}

/// A guard is always fresh.
Ref<Table> beginGuard(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Guilds::needLevel(visitor, neededLevel);
  if (Position(visitor, request["nBossSubId"]).holder) refuse("据点已被占领");
  spendTry(role, guards);
  Boss guard(role, role, guards, request["nBossSubId"]);
  guard.appear();
  Ref<Table> reply = guard.begin(role, request);
  reply->set("nSubBossId", guard.row["id"]);
  reply->set("nBossSubLevel", guard.level);
  reply->set("sHp", text(guard.left()));
  reply->set("vbyPropertyAjust", "0|0|0");
  return reply;
}

Ref<Table> finishGuard(Visitor& visitor, const Table& request) {
  const Value& id = request["nBossSubId"];
  const Position position(visitor, id);
  const bool won = request["bResult"].truthy();
  (won ? Battles::win : Battles::finish)(*visitor.role, guards, id);
  Ref<Table> reply = settle(visitor, position, won, !position.holder);
  if (!won) return reply;
  const Ref<Table> items = Roles::give(*visitor.role, position.row["drops"].table());
  reply->set("items", items);
  // A result without the position shows no items, so the message names them.
  if (position.holder)
    reply->set("sHolderMsg", position.holder->get("sPlayerName").toText() + "抢先占领了据点，您获得" +
                                 Items::inWords(*items));
  return reply;
}

Ref<Table> beginHold(Visitor& visitor, const Table& request) {
  Guilds::needLevel(visitor, neededLevel);
  const Position position(visitor, request["nBossSubId"]);
  if (!position.isHeldBy(request["nPlayerId"])) refuse("据点已经易主");
  if (position.isOurs) refuse("不能攻打本军团的据点");
  return Duels::begin(visitor, duel, request, position.row["id"], [&] { spendTry(*visitor.role, guards); });
}

Ref<Table> finishHold(Visitor& visitor, const Table& request) {
  const Position position(visitor, request["nBossSubId"]);
  const auto [won, loserId] = Duels::finish(visitor, duel, request, position.row["id"]);
  return settle(visitor, position, won, !position.holder || position.isHeldBy(loserId));
}

// ---- bosses

Ref<Table> warInfo(Visitor& visitor, const Table&) {
  constexpr int fullSize = 100;
  auto rows = table();
  for (const Value& row : Boss::rows(kind).items()) {
    const Boss boss = bossOf(visitor, row["id"]);
    rows->append(table({{"nBossId", row["id"]},
                        {"sBossName", boss.name()},
                        {"sBossBodyIcon", boss.model()},
                        {"nBossState", stateOf(boss)},
                        {"sCurrHp", text(boss.left())},
                        {"sFullHp", text(boss.full())},
                        {"nAppearRestTime", 0},
                        {"sBossPng", ""},
                        {"nScale", fullSize},
                        {"bConsortiaBoxOpen", false},
                        {"bPersonBoxOpen", false},
                        {"nBossQuality", 1},
                        {"bCanFight", false}}));
  }
  return table({{"bosses", rows}, {"nMyActiveNum", -Battles::triesLeft(*visitor.role, kind, 0)}});
}

Ref<Table> describe(const Position& position) {
  const Table none, &holder = position.holder ? *position.holder : none;
  return table({{"nBossSubId", position.row["id"]},
                {"nHolderId", holder["nPlayerId"].integerOr(0)},
                {"sBossSubIcon", position.row["icon"]},
                {"sHolderName", holder["sPlayerName"].textOr("")},
                {"sHolderConsortiaName", position.guild.name},
                {"bIsMyConsortia", position.isOurs},
                {"nHolderCombat", holder["nCombat"].integerOr(0)},
                {"nHolderSex", holder["nPlayerSex"].integerOr(0)},
                {"nProtectRestTime", 0},
                {"nEffectType", position.row["effectType"]},
                {"nEffectValue", position.row["effectValue"]}});
}

Ref<Table> bossInfo(Visitor& visitor, const Table& request) {
  const Boss boss = bossOf(visitor, request["nBossId"]);
  auto positions = table(), ours = table();
  for (const Position& position : positionsOf(visitor, boss)) {
    positions->append(describe(position));
    if (position.isOurs)
      ours->append(table({{"nOurEffectType", position.row["effectType"]},
                          {"nOurEffectValue", position.row["effectValue"]}}));
  }
  return table({{"sBossName", boss.name()},
                {"nBossLevel", boss.level},
                {"nRestTime", secondsUntilNextDay()},
                {"sCurrHp", text(boss.left())},
                {"sFullHp", text(boss.full())},
                {"positions", positions},
                {"ours", ours},
                {"bAlreadyHold", holdsOne(visitor)},
                {"nBossState", stateOf(boss)}});
}

/// Lets the guild's bonuses count. The client applies none of them. Damage is what an attack has above a
/// defence, so what the role would have more of either, the boss gets less of the other.
void applyBonuses(Visitor& visitor, const Boss& boss, Table& reply) {
  constexpr int attack = 1;
  constexpr double whole = 10000;
  auto effects = table();
  for (const Position& position : positionsOf(visitor, boss)) {
    if (!position.isOurs) continue;
    const Value &type = position.row["effectType"], &value = position.row["effectValue"];
    const auto [strengthened, weakened] =
        type == attack ? std::pair("nAttack", "nDefense") : std::pair("nDefense", "nAttack");
    const double more = visitor.role->get(strengthened).number() * value.number() / whole;
    reply.set(weakened, std::max(0.0, std::floor(reply[weakened].number() - more)));
    effects->append(table({{"nEffectType", type}, {"nEffectValue", value}}));
  }
  reply.set("effects", effects);
}

Ref<Table> beginBoss(Visitor& visitor, const Table& request) {
  const Boss boss = bossOf(visitor, request["nBossId"]);
  if (stateOf(boss) != Fighting) refuse("首领已被击杀");
  spendTry(*visitor.role, kind);
  Ref<Table> reply = boss.begin(*visitor.role, request);
  applyBonuses(visitor, boss, *reply);
  reply->set("nBossId", boss.row["id"]);
  reply->set("nBossLevel", boss.level);
  reply->set("sHp", text(boss.full()));
  reply->set("sRemainderHp", text(boss.left()));
  reply->set("nSubmitHurtTime", Boss::secondsBetweenSubmissions);
  return reply;
}

Ref<Table> woundBoss(Visitor& visitor, const Table& request) {
  Boss boss = bossOf(visitor, request["nBossId"]);
  const Boss::Wound now = boss.wound(visitor, request);
  return table({{"sHp", text(boss.left())},
                {"nBossStatus", now.status},
                {"nGold", now.gold},
                {"sHurt", text(now.hurt)}});
}

/// Whether a boss stands, and the player hasn't fought any today.
bool hasNewBoss(Visitor& visitor) {
  if (!Guilds::ownOfLevel(visitor, neededLevel) || Battles::triesLeft(*visitor.role, kind, 0) < 0)
    return false;
  for (const Value& row : Boss::rows(kind).items())
    if (stateOf(bossOf(visitor, row["id"])) == Fighting) return true;
  return false;
}

void tellNewBoss(Visitor& visitor, Table& reply) {
  Status::tell(visitor, reply, redDot, hasNewBoss(visitor));
}
void watchNewBoss(Visitor& visitor) {
  Status::watch(visitor, redDot, hasNewBoss(visitor), WARBOSS_CheckWarBossOk);
}

Ref<Table> checkNewBoss(Visitor& visitor, const Table&) {
  Ref<Table> reply = table();
  tellNewBoss(visitor, *reply);
  return reply;
}

const Feature war({.status = tellNewBoss, .watch = watchNewBoss});

const Answers answers = {
    {WARBOSS_GetWarInfo, warInfo},
    {WARBOSS_GetBossInfo, bossInfo},
    {WARBOSS_CheckWarBoss, checkNewBoss},
    {WARBOSS_BeginWarBoss, beginsBattle<beginBoss, WARBOSS_SubmitWarBossHurt>},
    {WARBOSS_SubmitWarBossHurt, endPaidOnce<woundBoss>},
    {WARBOSS_BeginWarBossSub, beginsBattle<beginGuard>},
    {WARBOSS_FinishWarBossSub, paidOnce<finishGuard>},
    {WARBOSS_FightHold, beginsBattle<beginHold>},
    {WARBOSS_FightHoldOver, paidOnce<finishHold>},
};
}  // namespace
