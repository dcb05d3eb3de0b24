// State of the connection and of the login, shared by the game socket, the send gate and the login flow.
#pragma once

#include "core/value.h"

struct NetGlobalDataTable {
  /// A lost login is being restored: the next connection logs in again instead of afresh.
  bool m_bReConnect = false;
  /// The account was taken over by another device: the loss of this connection is final.
  bool m_bNoReConnect = false;
  /// A lost connection is announced at once, not only when a request needs the server.
  bool m_bConnAllTheTime = false;
  /// The player switches the server from inside the game: the next server list chooses none.
  bool m_bChgServer = false;
  /// Attempts made silently after failures.
  int m_nReConnectTimes = 0;

  /// The chosen server, with its `address` and `port`, and the role last played there; null until one is
  /// chosen.
  Ref<Table> m_tLastLoginInfo;
};

extern NetGlobalDataTable NetGlobalData;
