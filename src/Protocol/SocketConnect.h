// The connection to the game server: starts it, tells the login flow how that went, and keeps it alive.
#pragma once

#include "core/callback.h"

namespace SocketConnect {
enum class Outcome {
  Success,
  Fail,         // no connection came about
  FailTimeOut,  // an open connection was lost
  FailSpecil    // it was lost during a guild boss battle, which deals with that itself
};

/// Connects to the server of NetGlobalData.m_tLastLoginInfo and calls outcome(Outcome) at every change from
/// then on. Replaces an earlier request.
void connectSocket(Callback outcome);
/// Closes the connection at once and tells nobody.
void _closeConnect();

/// Gives the connection's GlobalDefine::ConnectStatus.
int _getConnectStatus();
void setConnectStatus(int status);

/// Lets the socket work every so many seconds (0: every frame) and sends a heartbeat when all is quiet.
void keepAlive(double interval = 0);
/// Ends what keepAlive does.
void killAlive();
/// Sends the heartbeat if it is due.
void doHandshake();
void setNextHandshakeTime(int64_t second);
}  // namespace SocketConnect
