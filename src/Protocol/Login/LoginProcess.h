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
/// Restores a lost login for a request that found no connection, and sends it then.
void startGame(const Request& request);
/// Restores a lost login now, without waiting for a request.
void restoreConnection();

/// Takes up the account that the channel's SDK has signed in, which it may do late, twice or unasked: each
/// sign-in ends the session of the last. A login begins anew; a game goes on under the new session, or ends
/// when it is another account's.
void takeAccount(const Ref<Table>& account);

/// The role that the player has made in the role-creation scene.
struct NewRole {
  std::string_view name;
  int sex, headIcon;
};
void createRole(const NewRole& role);
bool isCreatingRole();

/// Leads a new player to the town after his first battle.
void goTownFromNewTeach();

// ---- replies of the sign-in, from ProtocolProcessorACCOUNT

void thirdChannelLoginCallBack(bool success, std::string_view message);
void gameAccountLoginCallBack(const Table& reply);
void getGameRoleListCallBack(const Table& reply);
void gamePlayerLoginCallBack(const Ref<Table>& role);
/// Is told that the server refuses a request. Gives true when the player knows already.
bool onRefused(MessageId request, std::string_view text);

// ---- back to the login scene

/// Ends login or game, tells the player why and leads him to the login scene.
void noticeReLogin(std::string_view message);
/// Leads to the login scene. A channel's SDK signs the account out.
void doReturnSceneLogin();
/// Signs the player out, so that somebody else can sign in.
void logOut();
/// Ends the login or game as far as the server is concerned: connection, waiting requests, deferred work.
void endLogin();
/// Ends login or game like endLogin, and clears the global state half a second later, when the old scene has
/// faded.
void leaveGame();

// ---- the account server and others

/// Asks the account server for an operation of GlobalDefine::ConnetAcctType. `username` is among its fields.
/// Calls done(success, message, reply).
void connectAccount(std::string_view operation, const Ref<Table>& fields, Callback done);
/// Asks the account server for "info" of {`username`, `password`} and never shows anything.
void getAccountInfo(Callback done, const Ref<Table>& account);
/// These fetch the account's roles and the notice of the servers. They call done(failed, text). Nothing calls
/// them yet.
void connectRoleList(std::string_view address, Callback done);
void connectSeverNotice(std::string_view address, Callback done);
/// Takes the device's brand and model as a JSON text, and asks the server for the screen's best scale.
void _callbackGetMachineScreenFix(std::string_view device);

/// These tell whether the layouts of town windows and of battles are loaded. Scenes wait for them.
extern bool m_bLoadXmlScpUIEnd, m_bLoadXmlScpBattleEnd;

}  // namespace LoginProcess
