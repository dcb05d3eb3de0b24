#include "server/Accounts.h"

#include <sodium.h>

#include "core/error.h"
#include "core/utf8.h"
#include "platform/device/utility.h"

namespace {

Ref<Table> refused(std::string_view message) { return table({{"code", 0}, {"message", message}}); }
Ref<Table> done() { return table({{"code", 1}, {"message", ""}}); }

std::string hashOfPassword(const std::string& password) {
  char hash[crypto_pwhash_STRBYTES];
  check(crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          crypto_pwhash_MEMLIMIT_INTERACTIVE) == 0,
        "no memory to hash a password");
  return hash;
}

/// Sessions are long random texts, so a plain hash protects them.
std::string hashOfSession(std::string_view session) {
  unsigned char hash[crypto_generichash_BYTES];
  crypto_generichash(hash, sizeof hash, reinterpret_cast<const unsigned char*>(session.data()),
                     session.size(), nullptr, 0);
  return PoktaCmUtil::transformBytesToString({reinterpret_cast<const char*>(hash), sizeof hash});
}

bool isName(std::string_view name) {
  return !name.empty() && name.size() <= 64 && wellFormedSize(name) == name.size() &&
         std::all_of(name.begin(), name.end(), [](unsigned char c) { return c > ' ' && c != 0x7f; });
}

}  // namespace

void Accounts::Passwords::work() {
  isRight = !hash.empty() && crypto_pwhash_str_verify(hash.c_str(), given.data(), given.size()) == 0;
  if (!fresh.empty() && (isRight || hash.empty())) freshHash = hashOfPassword(fresh);
}

Accounts::Passwords Accounts::passwordsOf(const std::string& name, const Table& request) {
  auto given = [&](const char* field) { return request[field].textOr(""); };
  const std::string type = given("type");
  const Table* account = entries_[name].tableOrNull();
  if (type == "register") return {.fresh = account ? "" : given("password")};
  if (!account || type == "checkUsername" || type == "forgetPassword") return {};
  const std::string hash = account->get("sPassword").textOr("");
  if (type == "changePassword")
    return {.hash = hash, .given = given("oldPassword"), .fresh = given("newPassword")};
  return {.hash = hash, .given = given("password"), .turn = ++turns_};
}

Ref<Table> Accounts::answer(const std::string& name, const Table& request, const Passwords& passwords) {
  auto given = [&](const char* field) { return request[field].textOr(""); };
  const std::string type = given("type");
  Table* account = entries_[name].tableOrNull();

  if (type == "checkUsername") return !isName(name) || account ? refused("用户名不可用") : done();
  if (type == "register") return signUp(name, passwords);
  if (type == "forgetPassword") return refused("练习服务器不发送邮件");
  const bool isChanged = account && account->get("sPassword") != passwords.hash;  // by another request since
  if (!account || !passwords.isRight || isChanged) return refused("用户名或密码错误");

  Ref<Table> reply = done();
  if (type == "login" || type == "checkLogin") {
    // A later one that took less time has got the session.
    int& newest = signedIn_[name];
    if (passwords.turn < newest) return refused("您的账号在别处登录");
    newest = passwords.turn;
    const std::string session = openSession(*account);
    reply->set("sessionId", session);
    reply->set("uuId", session);
  } else if (type == "info") {
    reply->set("username", name);
    reply->set("email", account->get("sEmail").textOr(""));
    reply->set("phone", account->get("sPhone").textOr(""));
  } else if (type == "bindEmail") {
    account->set("sEmail", given("email"));
    if (request.has("phone")) account->set("sPhone", given("phone"));
  } else if (type == "changePassword") {
    if (passwords.fresh.empty()) return refused("密码不能为空");
    account->set("sPassword", passwords.freshHash);
  } else {
    return refused("未知的请求");
  }
  return reply;
}

Ref<Table> Accounts::signUp(const std::string& name, const Passwords& passwords) {
  if (!isName(name)) return refused("用户名不可用");
  if (entries_.has(name)) return refused("用户名已存在");
  if (passwords.fresh.empty()) return refused("密码不能为空");
  auto account = table({{"sPassword", passwords.freshHash}});
  entries_.set(name, account);
  Ref<Table> reply = done();
  const std::string session = openSession(*account);
  reply->set("sessionId", session);
  reply->set("uuId", session);
  return reply;
}

std::string Accounts::signIn(const std::string& name, const std::string& password) {
  const auto request = table({{"type", entries_.has(name) ? "login" : "register"}, {"password", password}});
  Passwords passwords = passwordsOf(name, *request);
  passwords.work();
  auto reply = answer(name, *request, passwords);
  check(reply->get("code") == 1, reply->get("message").toText());
  return reply->get("uuId").toText();
}

std::string Accounts::openSession(Table& account) {
  unsigned char random[24];
  randombytes_buf(random, sizeof random);
  std::string session =
      PoktaCmUtil::transformBytesToString({reinterpret_cast<const char*>(random), sizeof random});
  account.set("sSession", hashOfSession(session));
  return session;
}

std::string Accounts::nameOf(std::string_view session) const {
  const Value hash = hashOfSession(session);
  for (auto [name, account] : entries_)
    if (account["sSession"] == hash) return name.toText();
  return {};
}

bool Accounts::holdsSession(std::string_view name, std::string_view session) const {
  return !name.empty() && nameOf(session) == name;
}
