// Requests to the services around the game server, each with a list of addresses to try.
#pragma once

#include "core/callback.h"

namespace HttpConnect {
enum class Kind {
  IPD,              // server directory; its addresses are {serverName, serverIP, serverPort}
  UPDATE,           // update check; from here on {serverName, address}
  ACCOUNT,          // the game's own accounts: parameters `username`, `appId` and those of the operation
  RoleList,         // roles of the account
  Notice,           // notice of the servers
  AliPay,           // payment page: parameters as for ACCOUNT
  PostPlayerEvent,  // funnel event: its parameters are the event
};

struct Request {
  Kind kind;
  Ref<Table> addresses;
  /// How often the whole list is tried again.
  int retries = 0;
  /// Texts and numbers by name.
  Ref<Table> parameters = {};
};

/// Writes a value as it must stand in the query of an address.
std::string escaped(std::string_view text);

/// Tries one address after another until one answers, then calls done(failed, text) once.
void connectHttp(const Request& request, Callback done);
}  // namespace HttpConnect
