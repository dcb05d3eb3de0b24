#include "server/Roles.h"

#include "platform/files.h"
#include "platform/json.h"

Ref<Table> Roles::create(Memory& memory, std::string_view account, int serviceId, std::string_view name,
                         int sex) {
  Value fresh = parseJson(HXFileUtil::getFileContent("server/newrole.json").value_or("{}"));
  Ref role(&fresh.table());
  role->set("nPlayerId", 10001 + memory.roles().length());
  role->set("sAccount", account);
  role->set("nServiceId", serviceId);
  role->set("sPlayerName", name);
  role->set("nPlayerSex", sex);
  memory.roles().append(role);
  return role;
}

Ref<Table> Roles::listOf(const Memory& memory, std::string_view account) {
  auto roles = table();
  for (const Value& role : memory.roles().items())
    if (role["sAccount"] == Value(account))
      roles->append(table({{"serviceId", role["nServiceId"]},
                           {"playerName", role["sPlayerName"]},
                           {"playerLevel", role["nPlayerLevel"]}}));
  return roles;
}
