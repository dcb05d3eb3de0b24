// The roles of the accounts: one on each game server.
#pragma once

#include "server/Memory.h"

namespace Roles {
/// A new role with the values of data/server/newrole.json.
Ref<Table> create(Memory& memory, std::string_view account, int serviceId, std::string_view name, int sex);
/// [{"serviceId", "playerName", "playerLevel"}] of one account.
Ref<Table> listOf(const Memory& memory, std::string_view account);
}  // namespace Roles
