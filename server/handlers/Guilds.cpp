// Founding, joining and leaving guilds; their members, donations and technologies.
#include "server/handlers/Guilds.h"

#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/LocalTime.h"
#include "server/Names.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"
#include "server/handlers/Friends.h"

namespace {
using namespace ProtocolDefine;
using Guilds::rules;

constexpr int hour = 60 * 60;

/// The guilds by their ids as texts. Those of the passers-by are there from the start.
Table& allGuilds(Visitor& visitor) {
  Table& all = visitor.shared("guilds");
  for (const Value& row : rules("standing").table().items())
    if (!all.has(row["id"].toText()))
      all.set(row["id"].toText(), table({{"id", row["id"]},
                                         {"name", row["name"]},
                                         {"leader", row["passersBy"][1]},
                                         {"level", row["level"]},
                                         {"exp", 0}}));
  return all;
}

/// The row of a guild of passers-by; null for one that a player has founded.
const Table* standingRow(const Table& guild) {
  return rowWhere(rules("standing").table(), "id", guild["id"]);
}

bool hasGuild(const Table& role) { return role["nConsortiaId"].integerOr(0) != 0; }
int roomOf(int guildId) { return guildId == 0 ? 0 : 1000 + guildId; }
int highestLevel() { return rules("levels").table().length(); }
const Value& levelRow(int level) { return rules("levels")[std::min(level, highestLevel())]; }
int mostMembers(const Table& guild) { return levelRow(guild["level"].integer())["members"].integer(); }

// ---- members

/// The ids of the passers-by and rivals in a guild of the data.
std::vector<int> madeUpMembers(const Table& row, int serviceId) {
  std::vector<int> ids =
      OtherPlayers::rivalsNear(serviceId, row["rivals"]["level"].integer(), row["rivals"]["count"].integer());
  for (const Value& id : row["passersBy"].table().items()) ids.push_back(id.integer());
  return ids;
}

/// The leader first, then by combat power.
Ref<Table> membersOf(Visitor& visitor, const Table& guild) {
  auto members = list();
  for (const Value& role : visitor.server.memory().roles().items())
    if (role["nServiceId"] == visitor.serviceId && role["nConsortiaId"] == guild["id"]) members->append(role);
  if (const Table* row = standingRow(guild))
    for (int id : madeUpMembers(*row, visitor.serviceId)) members->append(OtherPlayers::byId(visitor, id));
  const auto rank = [&](const Value& one) {
    return std::pair(one["nPlayerId"] == guild["leader"], one["nCombat"].number());
  };
  members->sort([&](const Value& a, const Value& b) { return rank(a) > rank(b); });
  return members;
}

/// Writes a guild, or with null none, into the role.
void setGuild(Table& role, const Table* guild) {
  const int id = guild ? guild->get("id").integer() : 0;
  role.set("nConsortiaId", id);
  role.set("nConsortiaRoomId", roomOf(id));
  role.set("sPlayerGuildName", guild ? guild->get("name") : Value(""));
  Roles::part(role, "guild").remove("given");
}

/// The same, and tells the client; technologies count only in a guild.
void changeGuild(Visitor& visitor, const Table* guild) {
  Table& role = *visitor.role;
  setGuild(role, guild);
  visitor.ahead.push_back(
      {CONSORTIA_GetJoinConsortiaStatus,
       table({{"bStatus", guild != nullptr}, {"nChatRoomId", role["nConsortiaRoomId"]}})});
  Roles::tell(visitor);
}

/// The seconds until he may join a guild again; 0 when he may.
int waitAfterLeaving(Table& role) {
  const double wait = rules("hoursToRejoin").number() * hour;
  return secondsUntil(Roles::part(role, "guild")["leftAt"].numberOr(0) + wait, wait);
}

void checkMayJoin(Table& role) {
  Roles::checkLevel(role, Roles::setting("nPlayerLevelMin"));
  if (hasGuild(role)) refuse("您已经有军团了");
  if (waitAfterLeaving(role) > 0) refuse("退出军团" + rules("hoursToRejoin").toText() + "小时后才能再次加入");
}

enum Standing { Closed, Joined, Open, Full = 4 };

Standing standingOf(const Table& role, const Table& guild, int members) {
  if (role["nConsortiaId"] == guild["id"]) return Joined;
  if (const Table* row = standingRow(guild); row && row->get("isClosed").truthy()) return Closed;
  return members >= mostMembers(guild) ? Full : Open;
}

Ref<Table> guildList(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  auto rows = table();
  for (auto [id, guild] : allGuilds(visitor)) {
    if (guild["name"].text().find(request["sContent"].text()) == std::string::npos) continue;
    const Ref<Table> members = membersOf(visitor, guild.table());
    int combat = 0;
    for (const Value& member : members->items()) combat += member["nCombat"].integer();
    const Standing standing = standingOf(role, guild.table(), members->length());
    rows->append(table({{"nConsortiaId", guild["id"]},
                        {"sConsortiaName", guild["name"]},
                        {"sConsortiaHeadName", members->get(1)["sPlayerName"]},
                        {"nConsortiaLevel", guild["level"]},
                        {"nConsortiaCurCount", members->length()},
                        {"nConsortiaMaxCount", mostMembers(guild.table())},
                        {"nConsortiaCombat", combat},
                        {"nPlayerApprovalStatus", standing},
                        {"nAutoAllow", standing == Closed ? 0 : 1},
                        {"nAllowLevel", Roles::setting("nPlayerLevelMin")}}));
  }
  rows->sort(
      [](const Value& a, const Value& b) { return a["nConsortiaId"].number() < b["nConsortiaId"].number(); });
  return table({{"guilds", rows}, {"nPlayerLeaveTime", waitAfterLeaving(role)}});
}

/// Refuses a name that is taken or no name.
void checkName(const Table& all, std::string_view name) {
  constexpr size_t longest = 24;  // bytes: eight Chinese characters
  if (!Names::isName(name, longest)) refuse("军团名字不可用");
  for (auto [id, guild] : all)
    if (guild["name"] == name) refuse("军团名字已被使用");
}

Ref<Table> create(Visitor& visitor, const Table& request) {
  constexpr int firstFounded = 101;
  Table &role = *visitor.role, &all = allGuilds(visitor), &counts = visitor.shared("guildCounts");
  checkMayJoin(role);
  checkName(all, request["sConsortiaName"].text());
  Roles::spendTickets(role, Roles::setting("nCreateSpanAmount"));
  const int id = counts["nextId"].integerOr(firstFounded);
  counts.set("nextId", id + 1);
  const auto guild = table({{"id", id},
                            {"name", request["sConsortiaName"]},
                            {"leader", role["nPlayerId"]},
                            {"level", 1},
                            {"exp", 0}});
  all.set(std::to_string(id), guild);
  changeGuild(visitor, guild.get());
  return table();
}

/// A guild that is open takes whoever applies.
Ref<Table> apply(Visitor& visitor, const Table& request) {
  checkMayJoin(*visitor.role);
  const Table* guild = Guilds::find(visitor, request["nConsortiaId"]);
  if (!guild) refuse("没有这个军团");
  const Standing standing = standingOf(*visitor.role, *guild, membersOf(visitor, *guild)->length());
  if (standing != Open) refuse(standing == Full ? "军团人数已满" : "该军团不招收成员");
  changeGuild(visitor, guild);
  return table({{"bIsAutoJoinConsortia", true}});
}

/// The strongest member follows a leader who leaves; the guild ends with its last member.
Ref<Table> leave(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &guild = Guilds::own(visitor);
  if (request["nPlayerId"] != role["nPlayerId"]) refuse("不能开除其他成员");
  changeGuild(visitor, nullptr);
  Roles::part(role, "guild").set("leftAt", Clock::seconds());
  if (const Ref<Table> others = membersOf(visitor, guild); others->empty())
    allGuilds(visitor).remove(guild["id"].toText());
  else
    guild.set("leader", others->get(1)["nPlayerId"]);
  return table();
}

Ref<Table> guildInfo(Visitor& visitor, const Table&) {
  const Table& guild = Guilds::own(visitor);
  const Ref<Table> members = membersOf(visitor, guild);
  const Table* row = standingRow(guild);
  return table(
      {{"sConsortiaName", guild["name"]},
       {"sConsortiaHeadName", members->get(1)["sPlayerName"]},
       {"nConsortiaLevel", guild["level"]},
       {"nConsortiaCurCount", members->length()},
       {"nConsortiaMaxCount", mostMembers(guild)},
       {"sConsortiaNotice", row ? row->get("notice") : rules("notice")},
       {"sExitInfo", std::string(members->length() == 1 ? "军团将会解散，" : "") + "退出后军团科技失效，" +
                         rules("hoursToRejoin").toText() + "小时内不能加入军团。确定退出吗？"},
       {"sWarBossNotOpenMsg",
        "军团达到" + std::to_string(Roles::setting("nConWarBossOpenLevel")) + "级后开启军团战"}});
}

/// The contribution that a member has earned in this guild. Made-up ones have as much as fits their level.
int contributionOf(const Value& member) {
  constexpr int perLevel = 40;
  return member.table().has("sAccount") ? Roles::part(member.table(), "guild")["given"].integerOr(0)
                                        : perLevel * member["nPlayerLevel"].integer();
}

Ref<Table> memberList(Visitor& visitor, const Table& request) {
  const Table* guild = Guilds::find(visitor, request["nConsortiaId"]);
  if (!guild) refuse("没有这个军团");
  const auto positionOf = [&](const Value& id) {
    constexpr int leader = 1, member = 3;
    return id == guild->get("leader") ? leader : member;
  };
  auto rows = table();
  for (const Ref<Table> members = membersOf(visitor, *guild); const Value& member : members->items())
    rows->append(table({{"nPlayerId", member["nPlayerId"]},
                        {"nPlayerSex", member["nPlayerSex"]},
                        {"sPlayerName", member["sPlayerName"]},
                        {"nPlayerLevel", member["nPlayerLevel"]},
                        {"nPlayerCombat", member["nCombat"]},
                        {"nPlayerPosition", positionOf(member["nPlayerId"])},
                        {"nPlayerOffTime", Friends::secondsAway(visitor.server, member.table())},
                        {"nDonate", contributionOf(member)}}));
  return table({{"members", rows}, {"nMyPosition", positionOf(visitor.role->get("nPlayerId"))}});
}

/// No application ever waits.
Ref<Table> applicants(Visitor&, const Table&) { return table({{"bStatus", false}}); }

// ---- donations

/// Of the kind "gold" or "diamonds".
int donationsToday(Table& role, const std::string& kind) {
  return Roles::today(role)["donated " + kind].integerOr(0);
}

/// What both replies about donations say.
Ref<Table> progressOf(Table& role, const Table& guild) {
  const int level = guild["level"].integer();
  return table({{"nConsortiaLevel", level},
                {"nNeedConsortiaExp", levelRow(level)["exp"]},
                {"nCurrMaxCount", mostMembers(guild)},
                {"nNextMaxCount", levelRow(level + 1)["members"]},
                {"nConsortiaMaxLevel", highestLevel()},
                {"nUseDonateTimes", donationsToday(role, "gold")},
                {"nUseDonateAmountTimes", donationsToday(role, "diamonds")}});
}

Ref<Table> donationInfo(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Table& guild = Guilds::own(visitor);
  const Value &gold = rules("donations")["gold"], &diamonds = rules("donations")["diamonds"];
  Ref<Table> reply = progressOf(role, guild);
  for (const auto& [name, value] : std::initializer_list<std::pair<const char*, Value>>{
           {"nConsortiaExp", guild["exp"]},
           {"nGold", gold["price"]},
           {"nAmount", diamonds["price"]},
           {"nGoldMobility", gold["earns"]},
           {"nAmountMobility", diamonds["earns"]},
           {"sGoldInfo", gold["remark"]},
           {"sAmountInfo", diamonds["remark"]},
           {"bGoldDonateStatus", donationsToday(role, "gold") < gold["perDay"].integer()},
           {"nMaxDonateTimes", gold["perDay"]},
           {"nMaxDonateAmountTimes", diamonds["perDay"]},
           {"nMyDonate", role["nDonate"].integerOr(0)},
           {"nGoldDonateMultiple", 1}})
    reply->set(name, value);
  return reply;
}

void addExperience(Table& guild, int more) {
  int level = guild["level"].integer(), exp = guild["exp"].integer() + more;
  while (level < highestLevel() && exp >= levelRow(level)["exp"].integer())
    exp -= levelRow(level++)["exp"].integer();
  guild.set("level", level);
  guild.set("exp", std::min(exp, levelRow(level)["exp"].integer()));
}

/// The request only chooses between gold and diamonds; how much they are, the server says.
Ref<Table> donate(Visitor& visitor, const Table& request) {
  Table &role = *visitor.role, &guild = Guilds::own(visitor), &membership = Roles::part(role, "guild");
  const bool isGold = request["nGold"].number() > 0;
  if (isGold == (request["nAmount"].number() > 0)) refuse("请选择一种捐献");
  const std::string kind = isGold ? "gold" : "diamonds";
  const Value& rule = rules("donations")[kind];
  const int made = donationsToday(role, kind), earned = rule["earns"].integer();
  if (made >= rule["perDay"].integer()) refuse("今日捐献次数已用完");
  isGold ? Bag::pay(role, rule["price"].integer()) : Roles::spendTickets(role, rule["price"].integer());
  Roles::today(role).set("donated " + kind, made + 1);
  role.set("nDonate", role["nDonate"].integerOr(0) + earned);
  membership.set("given", membership["given"].integerOr(0) + earned);
  addExperience(guild, earned);
  Roles::tell(visitor);
  Ref<Table> reply = progressOf(role, guild);
  reply->set("nCurrConsortiaExp", guild["exp"]);
  reply->set("nAddMobility", earned);
  return reply;
}

// ---- technologies, which each member studies for himself

int levelIn(Table& role, const Value& technology) {
  return Roles::part(role, "technologies")[technology["type"].toText()].integerOr(0);
}
int priceOfNext(Table& role, const Value& technology) {
  return technology["price"].integer() * (levelIn(role, technology) + 1);
}

/// What both replies about technologies say of one.
Ref<Table> stateOf(Table& role, const Value& technology) {
  const int level = levelIn(role, technology), step = technology["step"].integer();
  return table({{"nTechnologyBonusesNum", step * level},
                {"nTechnologyNextBonusesNum", step * std::min(level + 1, technology["most"].integer())},
                {"nTechnologyCurLevel", level},
                {"nTechnologySpanGold", priceOfNext(role, technology)}});
}

Ref<Table> technologyList(Visitor& visitor, const Table&) {
  Guilds::own(visitor);
  auto rows = table();
  for (const Value& technology : rules("technologies").table().items()) {
    const Ref<Table> row = stateOf(*visitor.role, technology);
    row->set("nTechnologyBonusesType", technology["type"]);
    row->set("nTechnologyMaxLevel", technology["most"]);
    row->set("nTechnologyOpenLevel", technology["opens"]);
    rows->append(row);
  }
  return table({{"technologies", rows}});
}

Ref<Table> study(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Table& guild = Guilds::own(visitor);
  Table* row = rowWhere(rules("technologies").table(), "type", request["nTechnologyBonusesType"]);
  if (!row) refuse("没有这项科技");
  const Value technology = row;
  const int level = levelIn(role, technology),
            left = role["nDonate"].integerOr(0) - priceOfNext(role, technology);
  if (guild["level"].number() < technology["opens"].number()) refuse("军团等级不足");
  if (level >= technology["most"].integer()) refuse("已达到最高等级");
  if (left < 0) refuse("贡献不足");
  role.set("nDonate", left);
  Roles::part(role, "technologies").set(technology["type"].toText(), level + 1);
  Roles::tell(visitor);
  return stateOf(role, technology);
}

// ---- beyond the requests

void addTechnologies(Table& role, Bonus& bonus) {
  if (!hasGuild(role)) return;
  for (const Value& technology : rules("technologies").table().items())
    bonus.add(table({{technology["raises"], technology["step"]}}), levelIn(role, technology));
}

void joinPassersBy(Table& role) {
  if (role["nPlayerLevel"].number() >= Roles::setting("nPlayerLevelMin"))
    setGuild(role, &rules("standing")[1].table());
}

const Feature guilds({.bonus = addTechnologies, .veteran = joinPassersBy});

const Answers answers = {
    {CONSORTIA_GetConsortiaList, guildList},
    {CONSORTIA_CreateConsortia, create},
    {CONSORTIA_ApplyJoinConsortia, apply},
    {CONSORTIA_ExitConsortia, leave},
    {CONSORTIA_GetConsortiaInfo, guildInfo},
    {CONSORTIA_GetMemberList, memberList},
    {CONSORTIA_GetNewMemberStatus, applicants},
    {CONSORTIA_GetDonateInfo, donationInfo},
    {CONSORTIA_Donate, donate},
    {CONSORTIA_GetTechnology, technologyList},
    {CONSORTIA_UpgradeTechnology, study},
};
}  // namespace

const Value& Guilds::rules(std::string_view topic) { return DataFiles::kept("server/guilds.json")[topic]; }

Table* Guilds::find(Visitor& visitor, const Value& id) {
  return id.isNumber() ? allGuilds(visitor)[id.toText()].tableOrNull() : nullptr;
}

Table& Guilds::own(Visitor& visitor) {
  Table* guild = find(visitor, visitor.role->get("nConsortiaId"));
  if (!guild) refuse("您还没有加入军团");
  return *guild;
}

Table* Guilds::ownOfLevel(Visitor& visitor, std::string_view setting) {
  Table* guild = find(visitor, visitor.role->get("nConsortiaId"));
  return guild && guild->get("level").number() >= Roles::setting(setting) ? guild : nullptr;
}

Table& Guilds::needLevel(Visitor& visitor, std::string_view setting) {
  Table& guild = own(visitor);
  if (!ownOfLevel(visitor, setting)) refuse("需要军团达到" + std::to_string(Roles::setting(setting)) + "级");
  return guild;
}

Guilds::Membership Guilds::of(const Table& player, int serviceId) {
  if (player.has("sAccount"))
    return {player["nConsortiaId"].integerOr(0), player["sPlayerGuildName"].textOr("")};
  for (const Value& row : rules("standing").table().items())
    for (int id : madeUpMembers(row.table(), serviceId))
      if (player["nPlayerId"] == id) return {row["id"].integer(), row["name"].toText()};
  return {};
}
