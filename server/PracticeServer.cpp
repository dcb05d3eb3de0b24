#include "server/PracticeServer.h"

#include <algorithm>

#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"
#include "server/ContentCheck.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Funnel.h"
#include "server/Replies.h"
#include "server/Roles.h"
#include "server/Starts.h"
#include "server/TownSquare.h"

namespace {

constexpr const char *accountsPath = "/api/user", *eventsPath = "/zorquel_feedback/novicelog";
constexpr const char* cannotSave = "服务器暂时无法保存，请稍后再试";
/// In bytes. The longest that a game sends tells the look and the pets of a role; the work of many handlers
/// grows with what they are sent.
constexpr size_t longestRequest = 1 << 16;

/// Whether what the request changes may wait for room on the disk: the player has ordered nothing, or he
/// reports a battle, which would be lost, or others have heard him already. A paid order stays with his
/// client until it is confirmed.
bool mayWait(MessageId request) {
  using namespace ProtocolDefine;
  if (request == PURCHASE_CheckProductInfo) return false;
  return ProtocolCToS::isLookUp(request) || ProtocolCToS::isReport(request) || request.main == MAIN_ACCOUNT ||
         request.main == MAIN_SYSTEM || request.main == MAIN_MAP || request.main == MAIN_CHAT;
}

/// Whether the reply itself says which of its items are better than what the role wears.
bool tellsWhatIsBetter(std::optional<MessageId> reply) {
  const MessageFormat* format = reply ? ProtocolSToC::get(*reply) : nullptr;
  return format && std::ranges::count(format->fields, "vbIsStronger", &MessageFormat::Field::name) > 0;
}

std::unique_ptr<PacketServer> listen(int port, bool onAllAddresses) {
  auto on = [onAllAddresses](int wanted) {
    return std::make_unique<PacketServer>(ProtocolCToS::get, ProtocolSToC::get, wanted, onAllAddresses);
  };
  try {
    return on(port);
  } catch (const ScriptError&) {
    return on(0);
  }
}

}  // namespace

PracticeServer::PracticeServer(Options options)
    : memory_(std::move(options.file)),
      accounts_(memory_.accounts()),
      http_(options.httpPort, options.isOpenToOthers,
            [this](const HttpService::Request& request) { return serveHttp(request); }),
      game_(listen(options.gamePort, options.isOpenToOthers)),
      keepsRequests_(options.keepsRequests),
      isOpenToOthers_(options.isOpenToOthers) {
  game_->setLongest(longestRequest);
  game_->onMessage = [this](int client, MessageId request, const Ref<Table>& fields) {
    answer(client, request, fields);
  };
  game_->onLeave = [this](int client) {
    TownSquare::leave(visitor(client));
    visitors_.erase(client);
  };

  ContentCheck::requireSoundFiles();
  Replies::fromFiles({});  // a mistake in these files shows at once, too
  // The rules may have changed since they were saved, and others meet them before they log in.
  for (const Value& role : memory_.roles().items()) guarded([&] { Roles::refresh(role.table()); });
  directory_ = DataFiles::read("server/directory.json");
  nameAddresses(*directory_, "127.0.0.1:" + std::to_string(httpPort()));
}

void PracticeServer::nameAddresses(Table& directory, const std::string& host) const {
  for (const Value& server : directory[1].table().items()) {
    server.table().set("address", host.substr(0, host.find(':')));
    server.table().set("port", std::to_string(gamePort()));
  }
  directory[2].table().set("noticeUrl", "http://" + host + "/notice");
  directory[2].table().set("roleListUrl", "http://" + host + "/roles");
}

PracticeServer::~PracticeServer() {
  guarded([&] { memory_.save(); });
}

void PracticeServer::pump() {
  if (!silent_) http_.pump();
  game_->pump();
}

void PracticeServer::leadClientTo(const std::string& name, int httpPort) {
  const std::string host = name + ":" + std::to_string(httpPort), http = "http://" + host;
  const auto only = [](const char* name, const Value& address) {
    return list({table({{"serverName", "practice"}, {name, address}})});
  };
  Ref<Table> directory = only("serverIP", name);
  directory->get(1).table().set("serverPort", httpPort);
  Settings::set("m_tIpdServList", directory);
  Settings::set("m_tUpdateServList", only("address", http + "/update"));
  Settings::set("m_tAcctServList", only("address", host));
  for (const char* events : {"m_sEventUrl", "m_sEventUrlDebug"}) Settings::set(events, http + eventsPath);
}

// ---- The game server

Visitor& PracticeServer::visitor(int client) {
  auto [at, isNew] =
      visitors_.try_emplace(client, Visitor{.server = *this, .client = client, .day = Roles::day()});
  Visitor& visitor = at->second;
  if (isNew && admitted_) {
    visitor.role = admitted_;
    visitor.account = admitted_->get("sAccount").text();
    visitor.serviceId = admitted_->get("nServiceId").integer();
  }
  return visitor;
}

void PracticeServer::answer(int client, MessageId request, const Ref<Table>& fields) {
  constexpr size_t kept = 1000;
  if (received_.size() == kept) received_.erase(received_.begin(), received_.begin() + kept / 2);
  if (keepsRequests_) received_.push_back({request, fields});
  if (silent_) return;

  Visitor& asking = visitor(client);
  asking.pushed.clear();
  asking.ahead.clear();
  Refusal refusal;
  try {
    return answer(asking, request, *fields);
  } catch (const Refusal& refused) {
    refusal = refused;
  } catch (const std::exception& error) {
    reportError(error.what());
    refusal.text = "练习服务器出错: " + ProtocolNote::get(request);
  }
  if (!refusal.followUp) refusal.followUp = answeringOf(request).followUp;
  send(asking, ProtocolDefine::ERROR_ProtocolError,
       table({{"nCode", 1},
              {"sCause", refusal.text},
              {"nErrorType", request.main},
              {"nErrorSubType", request.sub},
              {"nSubmitErrorType", refusal.followUp}}));
}

void PracticeServer::answer(Visitor& visitor, MessageId request, const Table& fields) {
  if (auto refused = refusals_.find(request); refused != refusals_.end()) throw refused->second;
  const Answering answering = answeringOf(request);
  if (answering.needs >= After::AccountLogin && visitor.account.empty()) ::refuse("请先登录");
  if (answering.needs == After::RoleLogin && !visitor.role) ::refuse("请先选择角色");

  const std::optional<MessageId> replyId = Replies::replyTo(request);
  if (!answering.handler && replyId && !Replies::fromFiles(*replyId))
    reportError("the practice server doesn't play " + ProtocolCToS::get(request)->name);

  if (visitor.role) endDay(visitor.serviceId);
  // What comes while the start's reply is on its way doesn't show that it has arrived.
  if (visitor.role && !game_->isSendingTo(visitor.client)) Starts::hear(*visitor.role, request);
  visitor.isRepeat = false;
  const Ref<Table> role = visitor.role;
  const int lastItem = role ? role->get("lastItem").integerOr(0) : 0;
  Ref<Table> reply = answering.handler ? answering.handler(visitor, fields) : table();
  if (role && role == visitor.role && !tellsWhatIsBetter(replyId)) Roles::offerBetterGear(visitor, lastItem);
  if (visitor.role && (answering.needs == After::RoleLogin || request == ProtocolDefine::SYSTEM_ShakeHands)) {
    if (!visitor.isRepeat) Deeds::noteRequest(*visitor.role, request);
    Features::call(&Hooks::watch, visitor);
  }
  // What is confirmed is kept.
  if (!guarded([&] { memory_.save(mayWait(request)); })) {
    for (auto& [message, known] : visitor.followed) known.last.clear();  // the client doesn't hear of it
    ::refuse(cannotSave);
  }
  for (const auto& [message, early] : std::exchange(visitor.ahead, {})) send(visitor, message, early);
  if (replyId && reply) send(visitor, *replyId, reply);  // null: another message has answered
  for (const auto& [message, pushed] : std::exchange(visitor.pushed, {})) send(visitor, message, pushed);
}

/// Days on which nobody came end together with the last one on which somebody did. A day that begins again,
/// since the clock has been set back, has ended nothing.
void PracticeServer::endDay(int serviceId) {
  Table& gameServer = memory_.gameServer(serviceId);
  const int today = Roles::day();
  const Value last = gameServer["day"];
  gameServer.set("day", today);
  if (last.integerOr(today) >= today || gameServer["paidOn"] == today) return;
  gameServer.set("paidOn", today);
  Features::call(&Hooks::dayEnd, *this, serviceId);
}

Table& Visitor::shared(std::string_view name) const {
  return Roles::part(server.memory().gameServer(serviceId), name);
}

Visitor* PracticeServer::visitorOf(const Table& role) {
  for (auto& [client, visitor] : visitors_)
    if (visitor.role.get() == &role) return &visitor;
  return nullptr;
}

void PracticeServer::send(const Visitor& visitor, MessageId message, const Ref<Table>& fields) {
  const MessageFormat* format = ProtocolSToC::get(message);
  check(format, "the server sends no such message");
  auto scripted = replies_.find(message);
  const Table* first = scripted == replies_.end() ? nullptr : scripted->second.get();
  game_->send(
      visitor.client, message,
      *Replies::complete(*format, {first, fields.get(), Replies::fromFiles(message)}, visitor.role.get()));
}

void PracticeServer::sendAwayOthers(const Visitor& stays, const Ref<Table>& role, std::string_view why) {
  for (int client : game_->clients()) {
    Visitor& other = visitor(client);
    if (other.role != role || client == stays.client) continue;
    TownSquare::leave(other);
    if (why.empty()) {
      game_->cut(client);
      visitors_.erase(client);
    } else {
      send(other, ProtocolDefine::ACCOUNT_RoleActorRepeat, table({{"sMessage", why}}));
      other.account.clear();
      other.role = nullptr;
    }
  }
}

// ---- For tests

Table& PracticeServer::admit(std::string_view roleName) {
  admitted_ = memory_.roleByName(roleName, 1);
  if (!admitted_) admitted_ = Roles::create(memory_, roleName, 1, roleName, 0);
  return *admitted_;
}

void PracticeServer::cut() {
  for (auto& [client, visitor] : visitors_) TownSquare::leave(visitor);
  for (int client : game_->clients()) game_->cut(client);
  visitors_.clear();
}

void PracticeServer::push(MessageId message, const Ref<Table>& fields) {
  for (int client : game_->clients()) send(visitor(client), message, fields);
}

void PracticeServer::sendBytes(std::string_view bytes) {
  for (int client : game_->clients()) game_->sendBytes(client, bytes);
}

void PracticeServer::refuse(MessageId request, std::string_view text, int followUp) {
  if (text.empty())
    refusals_.erase(request);
  else
    refusals_[request] = {std::string(text), followUp};
}

std::vector<Ref<Table>> PracticeServer::received(MessageId message) const {
  std::vector<Ref<Table>> found;
  for (const Received& entry : received_)
    if (entry.message == message) found.push_back(entry.fields);
  return found;
}

// ---- HTTP

namespace {
/// What the account service is asked for; nil when it can't be read.
Value accountFields(const HttpService::Request& request) {
  const auto text = PoktaCmUtil::DeCrypt(PoktaCmUtil::transformStringToBytes(request.given("data")),
                                         Settings::secret("m_sSecretKey1"));
  return text ? tryParseJson(*text) : nil;
}
}  // namespace

Accounts::Passwords PracticeServer::passwordsOf(const HttpService::Request& request) {
  const Value fields = request.path == accountsPath ? accountFields(request) : nil;
  if (!fields.isTable()) return {};
  return accounts_.passwordsOf(request.given("username"), fields.table());
}

/// Runs on the request's own thread, so that nobody's game waits while passwords are worked out.
std::optional<std::string> PracticeServer::serveHttp(const HttpService::Request& request) {
  Accounts::Passwords passwords;
  if (request.path == accountsPath) {
    http_.inPump([&] { passwords = passwordsOf(request); });
    http_.besidePump([&] { passwords.work(); });
  }
  std::optional<std::string> reply;
  http_.inPump([&] { reply = answerHttp(request, passwords); });
  return reply;
}

std::optional<std::string> PracticeServer::get(std::string_view address) {
  const auto request = HttpService::Request::of(address);
  Accounts::Passwords passwords = passwordsOf(request);
  passwords.work();
  return answerHttp(request, passwords);
}

std::optional<std::string> PracticeServer::answerHttp(const HttpService::Request& request,
                                                      const Accounts::Passwords& passwords) {
  if (request.path == "/") {
    const Value directory = parseJson(toJson(directory_));
    if (isOpenToOthers_ && !request.host.empty()) nameAddresses(directory.table(), request.host);
    return toJson(directory);
  }
  if (request.path == "/update") return toJson(table({{"updateRet", false}, {"extUpdateRet", false}}));
  if (request.path == "/notice") return HXFileUtil::getFileContent("server/notice.txt").value_or("");
  if (request.path == "/roles")
    return toJson(Roles::listOf(memory_, accounts_.nameOf(request.given("udid"))));
  if (request.path == eventsPath && Funnel::take(request.given("data"))) return "";
  if (request.path == "/offerwall") return "";
  if (request.path == accountsPath) {
    const Value fields = accountFields(request);
    if (!fields.isTable()) return toJson(table({{"code", 0}, {"message", "请求无法读取"}}));
    const Ref<Table> reply = accounts_.answer(request.given("username"), fields.table(), passwords);
    const bool setsPassword = !passwords.freshHash.empty();
    const bool isSaved = guarded([&] { memory_.save(!setsPassword); });
    return toJson(isSaved ? reply : table({{"code", 0}, {"message", cannotSave}}));
  }
  return {};
}
