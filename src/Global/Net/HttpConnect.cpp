/*
 * Sends a request by HTTP GET to one address after another until one serves it. connectHttp packs
 * the request into an Attempt, which builds the address for the request's kind, sends it and
 * judges the answer. A failure leads to the next address or the next round while any is left;
 * otherwise the caller's callback gets the result. The address is built anew for each try from the
 * configuration, the device data and the sign-in record in NetGlobalData, so a later try carries
 * the state of that moment.
 */
#include "Global/Net/HttpConnect.h"

#include <string>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/json.h"
#include "platform/net/http.h"

using HttpConnect::escaped;
using HttpConnect::Kind;
using HttpConnect::Request;

// ---- addresses

std::string HttpConnect::escaped(std::string_view text) {
  constexpr char digits[] = "0123456789ABCDEF";
  std::string result;
  // Unsigned, because a negative char is no valid argument for isalnum and would give an index
  // outside digits. Each byte of a UTF-8 letter is written by itself: 0xC3 becomes %C3, since 0xC3
  // >> 4 is 12 (C) and 0xC3 & 15 is 3.
  for (unsigned char c : text) {
    if (std::isalnum(c) || c == '-' || c == '.' || c == '_' || c == '~')
      result += static_cast<char>(c);
    else
      result += {'%', digits[c >> 4], digits[c & 15]};
  }
  return result;
}

namespace {

// The leading & means that the address must already have its question mark. Only the value is
// escaped, so the name has to be fit for a query as it stands.
std::string parameter(std::string_view name, const Value& value) {
  return "&" + std::string(name) + "=" + escaped(value.toText());
}

std::string serverData(std::string_view name) { return parameter(name, Config::getServerData(name)); }

// Takes the name of a configuration entry, not the key itself. A failed encryption stops the
// request here, so the text never goes out in plain form instead.
std::string enciphered(std::string_view text, std::string_view key) {
  auto bytes = PoktaCmUtil::EnCrypt(text, Config::get(key).text());
  check(bytes.has_value(), "a request can't be enciphered");
  return PoktaCmUtil::transformBytesToString(*bytes);
}

/// Addresses of a list may name their scheme.
std::string withScheme(std::string_view address) {
  const bool hasOne = address.find("://") != address.npos;
  return (hasOne ? "" : "http://") + std::string(address);
}

/// Tests and development can stand in for any account.
void useTestAccount() {
  const std::string test = Config::get("m_sTestThirdUuid").textOr("");
  // Without a sign-in record there is nothing to stand in for. Otherwise the shared record itself
  // is changed, so the test account stays in it after this request.
  if (test.empty() || !NetGlobalData.m_tThirdAuthorizeInfo) return;
  NetGlobalData.m_tThirdAuthorizeInfo->set("sessionId", test);
  NetGlobalData.m_tThirdAuthorizeInfo->set("uuId", enciphered(test, "m_sSecretKey1"));
}

// Gives nil while nobody is signed in; callers then leave the parameter out rather than send an
// empty one.
Value signInResult() {
  useTestAccount();
  return NetGlobalData.m_tThirdAuthorizeInfo ? NetGlobalData.m_tThirdAuthorizeInfo->get("uuId") : nil;
}

std::string directoryAddress(const Table& server) {
  const bool sendsBuild = GlobalFunc::isIOS() && Config::getServerData("serverType") == "1";
  std::string address = "http://" + std::string(server["serverIP"].text()) + ":" +
                        std::to_string(server["serverPort"].toNumber().integer()) +
                        "?appId=" + escaped(Config::get("m_sAppId").text());
  // iOS builds on server type 1 report the build version, all others the version from the server
  // data.
  address += sendsBuild ? parameter("version", PoktaCmUtil::getBuildVersion()) : serverData("version");
  address += parameter("device", GlobalData.getDevice()) + serverData("serverType");
  address += parameter("mac", enciphered(GlobalData.m_tDeviceInfo.sUDId, "m_sSecretKey1"));
  address += serverData("channel") + serverData("language") + serverData("area");
  // While a lost login is being restored the directory is asked without the account, and the test
  // account is not put in here either.
  if (!NetGlobalData.m_bReConnect)
    if (Value account = signInResult(); !account.isNil()) address += parameter("uuid", account);
  return address;
}

std::string updateAddress(const Table& server, const Table& parameters) {
  std::string address =
      std::string(server["address"].text()) + "?channelId=" + escaped(Config::getServerData("channel")) +
      parameter("device", GlobalData.getDevice()) + parameter("appId", Config::get("m_sPackageId"));
  // The caller's own parameters come last, in the order of the table.
  for (const auto& [name, value] : parameters) address += parameter(name.text(), value);
  return address;
}

std::string roleListAddress(const Table& server) {
  std::string address(server["address"].text());
  // Each parameter brings its own &, so "roles" becomes "roles?&serverType=1", and "roles?a=1"
  // simply goes on with "&serverType=1".
  if (address.find('?') == address.npos) address += "?";
  address += serverData("serverType");
  if (Value account = signInResult(); !account.isNil()) address += parameter("udid", account);
  return address;
}

/// What only the account servers may read: all parameters but the two that say who asks.
std::string secretPart(const Table& parameters) {
  // Checked before anything is enciphered: both names are left out of the secret part below, so
  // their absence would otherwise go unnoticed.
  for (const char* name : {"username", "appId"})
    check(!parameters[name].isNil(), std::string("an account request needs the parameter ") + name);
  auto secret = make<Table>();
  // Values are written as texts, so the number 5 reaches the server as "5".
  for (const auto& [name, value] : parameters)
    if (name != "username" && name != "appId") secret->set(name, value.toText());
  // An empty table is written out by hand, so that the server gets an object whatever toJson makes
  // of a table without entries.
  return enciphered(secret->empty() ? "{}" : toJson(secret), "m_sSecretKey1");
}

std::string accountAddress(const Table& server, const Table& parameters) {
  // Kept as the list gives it, without an added scheme. When several addresses are tried, the last
  // one tried remains.
  NetGlobalData.m_sAccountAddress = server["address"].text();
  return withScheme(NetGlobalData.m_sAccountAddress) +
         "/api/user?appId=" + escaped(parameters["appId"].toText()) +
         parameter("username", parameters["username"]) + parameter("data", secretPart(parameters));
}

// Follows the parameters without a null check; connectHttp puts an empty table where the caller
// gave none.
std::string addressOf(const Request& request, const Table& server) {
  const Table& parameters = *request.parameters;
  switch (request.kind) {
    case Kind::IPD:
      return directoryAddress(server);
    case Kind::UPDATE:
      return updateAddress(server, parameters);
    case Kind::ACCOUNT:
      return accountAddress(server, parameters);
    case Kind::RoleList:
      return roleListAddress(server);
    case Kind::Notice:
      return std::string(server["address"].text());
    case Kind::AliPay:
      return withScheme(server["address"].text()) + "/juxpay/input?key=" + secretPart(parameters);
    case Kind::PostPlayerEvent:
      return std::string(server["address"].text()) +
             "?data=" + enciphered(toJson(request.parameters), "m_sEventKey");
  }
  fail("unknown kind of request");
}

// ---- tries

const char* remarkOf(Kind kind) {
  switch (kind) {
    case Kind::IPD:
      return "TEXT_LOADINGNOTICE_IPD";
    case Kind::UPDATE:
      return "TEXT_LOADINGNOTICE_UPDATE";
    case Kind::ACCOUNT:
      return "TEXT_LOADINGNOTICE_ACCOUNT";
    case Kind::Notice:
      return "TEXT_LOADINGNOTICE_Notice";
    default:
      return nullptr;
  }
}

void showLoadingTip(Kind kind) {
  if (kind == Kind::PostPlayerEvent || kind == Kind::RoleList) return;
  Tips::showLoading(60);
  // Payment is the one kind that gets here without a remark; it shows the plain loading tip.
  if (const char* remark = remarkOf(kind)) Tips::setLoadingRemark(LangMgr::get(remark));
}

/// A directory under maintenance answers, but does not serve.
bool isClosedDirectory(std::string_view text) {
  // An answer that is no table, or whose second entry is none, does not count as closed.
  Value answer = tryParseJson(text);
  return answer.isTable() && answer[2].isTable() && answer[2]["maintance"] == true;
}

/// The query carries who signs in; host and path tell enough.
std::string_view withoutQuery(std::string_view address) { return address.substr(0, address.find('?')); }

// One request on its way through the address list. The callback of the running HTTP task holds a
// reference to it, which keeps it alive between connectHttp's return and the answer.
struct Attempt : Shared {
  Request request;
  Callback done;
  // The place counts from 1, as tables do; the round counts the passes after the first.
  int place = 1, round = 0;

  void start() {
    showLoadingTip(request.kind);
    const std::string address = addressOf(request, request.addresses->get(place).table());
    tlog("request", withoutQuery(address));
    HttpTask::get(address, callback([self = Ref(this)](int, std::string_view text, int, bool failed) {
                    self->onAnswer(failed, text);
                  }));
  }

  void onAnswer(bool failed, std::string_view text) {
    // A closed directory is treated like a failed connection, so the next address gets its turn.
    // If all are closed, the caller receives failed together with the text of the last answer.
    if (request.kind == Kind::IPD && !failed) failed = isClosedDirectory(text);
    // Logged before moveOn, which changes the place.
    if (failed) klog("request failed", place, request.addresses->get(place)["serverName"]);
    if (failed && moveOn()) return start();
    if (request.kind != Kind::PostPlayerEvent) Tips::hideLoading();
    done(failed, text);
  }

  /// To the next address, or back to the first. False when none is left.
  bool moveOn() {
    // With two addresses and one retry the places are 1, 2, 1, 2: after the first 2 the round
    // becomes 1 and is still allowed, after the second it becomes 2 and ends the request. That
    // makes at most length * (retries + 1) tries.
    if (++place <= request.addresses->length()) return true;
    place = 1;
    return ++round <= request.retries;
  }
};

}  // namespace

// An empty address list is refused here, because the first try reads place 1 without looking at
// the length.
void HttpConnect::connectHttp(const Request& request, Callback done) {
  check(request.addresses && request.addresses->length() > 0, "connectHttp: no address");
  auto attempt = make<Attempt>();
  attempt->request = request;
  // Set on the attempt's own copy, so the caller's request stays unchanged.
  if (!request.parameters) attempt->request.parameters = make<Table>();
  attempt->done = std::move(done);
  attempt->start();
}
