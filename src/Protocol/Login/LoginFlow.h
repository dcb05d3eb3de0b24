// What the files of LoginProcess share: how far the login has got, and what is being done for a connection.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"

namespace LoginFlow {

enum class Stage {
  Idle,     // nobody logs in
  Channel,  // each of these waits for the server's answer to it
  Account,
  RoleList,
  CreateRole,  // the player makes a role
  RoleLogin,
  Sync,         // settings, tables and lists arrive
  FirstBattle,  // of a new player
  LeavingFirstBattle,
  InGame
};

enum class Road {
  Free,  // nothing is done: connected, or lost and not missed yet
  Directory,
  Maintenance,  // waits for a server to open
  Question,     // the player must say that he wants to try again
  Connecting,
  LoginAgain  // the server is asked to take the lost login up again
};

struct Flow {
  Stage stage = Stage::Idle;
  Road road = Road::Free;
  /// Changes with every login. Work that was put off in one must not touch the next.
  int run = 0;
  /// Changes with every question of the sign-in and once its answer has been dealt with.
  int question = 0;
  /// Counts how often the server was asked to take the login up again.
  int repeats = 0;
  /// Requests that go out when the lost login is restored.
  std::vector<Request> waiting{};
  /// Requests that got lost with the connection and aren't repeated: they may have been carried out.
  std::vector<Request> lost{};
};
extern Flow flow;

/// Tells whether the player is still in the login scene, so that a lost connection ends the login.
bool isLoggingIn();
bool isConnected();
/// Tells whether the player stands in the game without a login, and nothing is under way that leads him on.
bool isStranded();

/// Does the work later, unless the login has ended by then.
void after(double seconds, std::function<void()> work);
/// Shows a message box. The work is done when the player confirms it, unless the login has ended by then.
void showTip(Tips::Kind kind, std::string_view text, std::function<void()> confirmed = {});
/// Shows or hides the cover that keeps the player from tapping while he is logged in.
void showLoginCover(bool visible);
/// Tells the player what has failed, and does `again` when he confirms.
void askToRetry(std::string_view text, std::function<void()> again);
/// Does that after a failed try to connect. A loss that nobody has noticed yet stays unnoticed, and is
/// repaired when a request needs the server.
void retryIfMissed(std::function<void()> again);

/// Asks the server directory for the servers, then connects to the chosen one.
void askDirectory();
void connectServer();
/// Counts the connection as lost, since the server does not answer.
void giveUpConnection();
/// Ends a login that can't go on. The player may start it anew.
void loginFailed();
/// Ends the login if the server still owes an answer after so long.
constexpr int secondsWithoutProgress = 15;
void expectAnswer(std::function<bool()> isWaiting);
/// Clears the global state that a left game still needs while its scene fades.
void clearOldState();

/// Signs the player's account in on a new connection.
void signIn();
/// Fetches what the game needs of the server once the role has logged in, and enters the game; see
/// TableSync.h.
void startSync(const Ref<Table>& role);
/// Asks the server to take the lost login up again. loginRestored takes its consent.
void loginAgain();
void loginRestored(const Ref<Table>& role);
/// Notes the role and server of this login.
void rememberLogin(const Ref<Table>& fields);

/// Loads the layouts that town and battles need while the login goes on.
void loadInBackground();

/// Registers the reply handlers of these processors, named like "TASK".
void regAll(std::initializer_list<const char*> groups);

bool isOwnAccount();
bool isPublisherEdition();
/// Gives a value as text, nil as "": messages need every field.
std::string textOf(const Value& value);

}  // namespace LoginFlow
