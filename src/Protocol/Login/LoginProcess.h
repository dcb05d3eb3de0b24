// The road from the server directory to the town, and back after a lost connection.
#pragma once

#include <string_view>

#include "Protocol/ProtocolProcessorCommon.h"
#include "core/callback.h"

namespace LoginProcess {

// ---- before the login

/// Asks whether the game must be updated and whether an extra resource package waits. Calls done() when the
/// game may go on; an update takes the screen instead.
void chkIsNeedUpdate(Callback done = {});
/// Fetches the server list and chooses the server of the last login, then calls done(). The player sees why
/// when that doesn't work, and may try again.
void connectIpd(Callback done);

// ---- login

/// Logs the signed-in account in to the chosen server, and on into the game.
void startGame();
/// A request found no connection: it goes out once the lost login is restored.
void startGame(const Request& request);
/// Restores a lost login now, without waiting for a request.
void restoreConnection();

/// What the role-creation scene has made.
struct NewRole {
  std::string_view name;
  int sex, headIcon;
};
void createRole(const NewRole& role);
bool isCreatingRole();

/// The first battle of a new player is over.
void goTownFromNewTeach();

// ---- replies of the sign-in, from ProtocolProcessorACCOUNT

void thirdChannelLoginCallBack(bool success, std::string_view message);
void gameAccountLoginCallBack(const Table& reply);
void getGameRoleListCallBack(const Table& reply);
void gamePlayerLoginCallBack(const Ref<Table>& role);
/// The server refuses a request. True when the player has been told already.
bool onRefused(MessageId request, std::string_view text);

// ---- back to the login scene

/// Tells why, then leads there.
void noticeReLogin(std::string_view message);
/// Leads there; a channel's SDK signs the account out.
void doReturnSceneLogin();
/// The player signs out, so that somebody else can sign in.
void logOut();
/// Ends the login or game as far as the server is concerned: connection, waiting requests, deferred work.
void endLogin();
/// The same, and clears the global state half a second later, when the old scene has faded.
void leaveGame();

// ---- the account server and others

/// One operation of GlobalDefine::ConnetAcctType with its fields; `username` is among them. Calls
/// done(success, message, reply).
void connectAccount(std::string_view operation, const Ref<Table>& fields, Callback done);
/// Asks the account server for "info" of {`username`, `password`} and never shows anything.
void getAccountInfo(Callback done, const Ref<Table>& account);
/// These call done(failed, text).
void connectRoleList(std::string_view address, Callback done);
void connectSeverNotice(std::string_view address, Callback done);
/// Brand and model of the device as a JSON text: the server knows the best scale for it.
void _callbackGetMachineScreenFix(std::string_view device);

/// Whether the layouts of town windows and of battles are loaded; scenes wait for them.
extern bool m_bLoadXmlScpUIEnd, m_bLoadXmlScpBattleEnd;

}  // namespace LoginProcess
