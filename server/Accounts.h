// The accounts: signing up, signing in and what the account service can do besides. A sign-in gives a session
// text; the game server lets in whoever brings the account's newest one.
#pragma once

#include <map>
#include <string>

#include "core/value.h"

class Accounts {
 public:
  /// Keeps the accounts in this table, passwords and sessions as hashes.
  explicit Accounts(Table& entries) : entries_(entries) {}

  /// The passwords of a request. Their hashes take long to work out, so that may be done on any thread.
  struct Passwords {
    std::string hash = {}, given = {};  // the account's, and what must fit it
    std::string fresh = {};             // to be set
    int turn = 0;                       // grows from request to request
    bool isRight = false;
    std::string freshHash = {};

    void work();
  };
  Passwords passwordsOf(const std::string& name, const Table& request);
  /// Answers one request of the account service, whose passwords have been worked out. "code" is 1 when it
  /// went well; else "message" says why not.
  Ref<Table> answer(const std::string& name, const Table& request, const Passwords& passwords);
  /// Makes the account when it doesn't exist and gives a session of it.
  std::string signIn(const std::string& name, const std::string& password);
  bool holdsSession(std::string_view name, std::string_view session) const;
  /// Gives the name of the account whose session it is; "" when it is nobody's.
  std::string nameOf(std::string_view session) const;

 private:
  Ref<Table> signUp(const std::string& name, const Passwords& passwords);
  std::string openSession(Table& account);

  Table& entries_;
  int turns_ = 0;
  std::map<std::string, int> signedIn_;  // the turn of each account's newest sign-in
};
