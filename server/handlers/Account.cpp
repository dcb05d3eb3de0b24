// Signing in, choosing and creating a role.
#include <charconv>

#include "Protocol/ProtocolDefine.h"
#include "core/random.h"
#include "server/Bosses.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"
#include "server/Starts.h"
#include "server/TownSquare.h"

namespace {
using namespace ProtocolDefine;

/// The server that was chosen: "CN_2" is server 2.
int serviceIdOf(std::string_view area) {
  int id = 1;
  area.remove_prefix(area.rfind('_') + 1);
  std::from_chars(area.data(), area.data() + area.size(), id);
  return id;
}

/// Lets the account in that holds the session.
void enter(Visitor& visitor, const Table& request) {
  const std::string name = request["sAccountName"].textOr("");
  if (!visitor.server.accounts().holdsSession(name, request["sUuid"].text()))
    refuse("登录已失效，请重新登录");
  TownSquare::leave(visitor);
  visitor.account = name;
  visitor.serviceId = serviceIdOf(request["sChioceAreaId"].text());
  visitor.role = nullptr;
}

Ref<Table> channelLogin(Visitor& visitor, const Table& request) {
  const Table& parameter = request["vsParameter"].table();
  const bool known = visitor.server.accounts().holdsSession(parameter[3].textOr(""), parameter[1].textOr(""));
  return table({{"sCode", known ? "0" : "1"}, {"sMessage", known ? "" : "登录已失效，请重新登录"}});
}

Ref<Table> login(Visitor& visitor, const Table& request) {
  enter(visitor, request);
  auto services = table(), names = table();
  const Ref<Table> roles = Roles::listOf(visitor.server.memory(), visitor.account);
  for (const Value& role : roles->items()) {
    services->append(role["serviceId"]);
    names->append(role["playerName"]);
  }
  return table({{"vnServiceIds", services}, {"vsPlayerNames", names}});
}

Ref<Table> roleList(Visitor& visitor, const Table&) {
  Ref<Table> role = visitor.server.memory().roleOf(visitor.account, visitor.serviceId);
  if (!role) return table({{"nPlayerCount", 0}, {"vsPlayerName", list()}});
  return table({{"nPlayerCount", 1}, {"vsPlayerName", list({role->get("sPlayerName")})}});
}

Ref<Table> createRole(Visitor& visitor, const Table& request) {
  Memory& memory = visitor.server.memory();
  const std::string_view name = request["sPlayerName"].text();
  if (!rowWhere(visitor.server.directory()[1].table(), "serviceId", visitor.serviceId))
    refuse("没有这个服务器");
  Roles::checkName(memory, name, visitor.serviceId);
  if (memory.roleOf(visitor.account, visitor.serviceId)) refuse("已有角色");
  Roles::create(memory, visitor.account, visitor.serviceId, name, request["nPlayerSex"].integer());
  return roleList(visitor, request);
}

/// The role of this name, which must be the visitor's own.
Ref<Table> ownRole(const Visitor& visitor, const Table& request) {
  Ref<Table> role = visitor.server.memory().roleOf(visitor.account, visitor.serviceId);
  if (!role || role->get("sPlayerName") != request["sPlayerName"]) refuse("没有这个角色");
  return role;
}

/// What the reply says of the role stands in the role.
Ref<Table> play(Visitor& visitor, const Ref<Table>& role) {
  visitor.role = role;
  Starts::takeBack(*role);
  Boss::payAbandoned(*role);
  // The world and the rules may have changed since it was saved.
  Campaign(*role).goOn();
  Roles::refresh(*role);
  return table({{"nMobilityCountdown", Roles::mobility(*role)->get("nMobilityTime")}});
}

Ref<Table> roleLogin(Visitor& visitor, const Table& request) {
  Ref<Table> role = ownRole(visitor, request);
  visitor.server.sendAwayOthers(visitor, role, "您的账号在别处登录");
  visitor.isLoggingIn = true;
  return play(visitor, role);
}

/// The way back after a lost connection, which the server may not have noticed yet.
Ref<Table> loginAgain(Visitor& visitor, const Table& request) {
  enter(visitor, request);
  Ref<Table> role = ownRole(visitor, request);
  visitor.server.sendAwayOthers(visitor, role, "");
  return play(visitor, role);
}

Ref<Table> randomName(Visitor& visitor, const Table&) {
  constexpr const char* first[] = {"铁", "风", "星", "夜", "雷", "霜", "火", "云", "石", "影"};
  constexpr const char* second[] = {"狼", "鹰", "狐", "刃", "虎", "雁", "豹", "隼", "熊", "鲨"};
  std::string name;
  do
    name = std::string(first[Random::whole(0, 9)]) + second[Random::whole(0, 9)] +
           std::to_string(Random::whole(1, 9999));
  while (visitor.server.memory().roleByName(name, visitor.serviceId));
  return table({{"sName", name}});
}

const Answers answers = {
    {ACCOUNT_ChannelLogin, channelLogin, After::Connecting},
    {ACCOUNT_ThirdLogin, login, After::Connecting},
    {ACCOUNT_LoginAgain, loginAgain, After::Connecting},
    {ACCOUNT_GetRoleActorList, roleList, After::AccountLogin},
    {ACCOUNT_CreateRoleActor, createRole, After::AccountLogin},
    {ACCOUNT_GetRandomName, randomName, After::AccountLogin},
    {ACCOUNT_RoleActorLogin, roleLogin, After::AccountLogin},
};

}  // namespace
