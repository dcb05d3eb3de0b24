#include "server/Accounts.h"

#include <gtest/gtest.h>

namespace {
/// A request whose passwords have been worked out, and that waits for its answer.
struct Asked {
  Asked(Accounts& accounts, std::initializer_list<std::pair<Value, Value>> fields)
      : accounts(accounts), request(table(fields)), passwords(accounts.passwordsOf("anna", *request)) {
    passwords.work();
  }
  Ref<Table> answer() { return accounts.answer("anna", *request, passwords); }

  Accounts& accounts;
  Ref<Table> request;
  Accounts::Passwords passwords;
};

TEST(Passwords, ThatTookLongerUndoNothingThatCameAfterThem) {
  const Ref<Table> entries = table();
  Accounts accounts(*entries);
  accounts.signIn("anna", "one");
  const auto login = [&] { return Asked(accounts, {{"type", "login"}, {"password", "one"}}); };
  Asked slow = login(), quick = login();
  const std::string session = quick.answer()->get("uuId").toText();
  EXPECT_EQ(slow.answer()->get("code"), 0);
  EXPECT_TRUE(accounts.holdsSession("anna", session));

  const auto change = [&](const char* fresh) {
    return Asked(accounts, {{"type", "changePassword"}, {"oldPassword", "one"}, {"newPassword", fresh}});
  };
  Asked waiting = login(), first = change("two"), second = change("three");
  EXPECT_EQ(first.answer()->get("code"), 1);
  EXPECT_EQ(second.answer()->get("code"), 0);
  EXPECT_EQ(waiting.answer()->get("code"), 0);
  EXPECT_NE(accounts.signIn("anna", "two"), "");
}
}  // namespace
