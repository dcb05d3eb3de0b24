#include "Protocol/ProtocolProcessorCommon.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/SocketConnect.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/net/gamesocket.h"

namespace {

namespace Define = ProtocolDefine;

/// Server messages that nobody waits for behind the loading tip; so are all of the map and chat groups.
constexpr MessageId silent[] = {
    Define::SYSTEM_ShakeHands,
    Define::SYSTEM_TopHands,
    Define::PLAYER_PlayerUpLevelInfo,
    Define::PLAYER_UpdatePlayerInfo,
    Define::PLAYER_GetAllGunListOk,
    Define::PLAYER_StrongerEquipmentList,
    Define::PLAYER_GetEffectInfoListOk,
    Define::SKILL_GetSkillAttributeOk,
    Define::ACTIVITIES_GetActivitiesStatusOk,
    Define::TASK_StatusChanged,
    Define::ACTIVITIES_ActivitiesStatusChanged,
    Define::ACCOUNT_SetTokenOk,
    Define::TASK_GetTaskListOk,
    Define::VIP_GetVipStatusDataOk,
    Define::ACCOUNT_GetAllStatusOk,
    Define::PET_GetPetSkillAttributeOk,
};

struct Sent {
  Request request;
  MessageId reply;  // the request itself, when endWait tells of it
  double at;
  bool isRefresh;  // of what the screen shows: nobody has asked for it
};
/// Replies don't say what they answer, but those of one kind come in the order of their requests.
std::vector<Sent> unanswered;
/// The latest look-up of each kind by each view for which the player has waited.
std::vector<Request> lookedUp;
/// Seconds after which an answer isn't waited for any more.
constexpr double patience = 15;

using Handlers = std::vector<Callback>;
std::map<MessageId, std::shared_ptr<Handlers>> handlersOf;

/// Filled before the program starts.
std::set<std::string>& processors() {
  static std::set<std::string> names;
  return names;
}

bool contains(const Handlers& handlers, const Callback& handler) {
  return std::find(handlers.begin(), handlers.end(), handler) != handlers.end();
}

bool isSilent(MessageId message) {
  return message.main == Define::MAIN_MAP || message.main == Define::MAIN_CHAT ||
         std::find(std::begin(silent), std::end(silent), message) != std::end(silent);
}

/// One line for each message but those that come and go all the time. Never its fields: some are secrets.
void logMessage(std::string_view what, MessageId message) {
  if (!DebugUnit::isPrinted(DebugUnit::Kind::general) || message.main == Define::MAIN_MAP ||
      message.main == Define::MAIN_CHAT || message == Define::SYSTEM_ShakeHands ||
      message == Define::SYSTEM_TopHands)
    return;
  char time[32];
  const std::time_t now = Clock::seconds();
  std::strftime(time, sizeof time, "%m-%d %H:%M:%S", std::localtime(&now));
  tlog(what, ProtocolNote::get(message), time);
}

/// Without a full connection nothing goes out but the repeated login, once.
bool mayGoOut(MessageId message) {
  const int status = SocketConnect::_getConnectStatus();
  return status == GlobalDefine::ConnectStatus::CONNECTED ||
         (status == GlobalDefine::ConnectStatus::RECONNECTING && message == Define::ACCOUNT_LoginAgain);
}

/// None for the few that other messages answer, or none at all.
std::optional<MessageId> replyTo(MessageId request) {
  if (request == Define::PLAYER_ChangeEquipment) return Define::PLAYER_ChangeAllEquipmentOk;
  if (request == Define::CHAT_SendMessage) return request;  // his line comes back among those of others
  const bool isIrregular = request.main == Define::MAIN_MAP || request.main == Define::MAIN_CHAT ||
                           request == Define::SYSTEM_ShakeHands || request == Define::POINTS_QuickPassPoints;
  const MessageId next{request.main, request.sub + 1};
  return !isIrregular && ProtocolSToC::get(next) ? std::optional(next) : std::nullopt;
}

void remember(const Request& request, bool isRefresh) {
  const std::optional<MessageId> reply = replyTo(request.message);
  if (!reply) return;
  const double now = Clock::steady();
  std::erase_if(unanswered, [&](const Sent& old) {
    const bool isMissed = bool(old.request.refused);  // whoever has sent it is told when it got lost
    return old.request.message == request.message && now - old.at >= patience && !isMissed;
  });
  unanswered.push_back({request, *reply, now, isRefresh});
  if (!request.view || !request.showLoading || !ProtocolProcessorCommon::isLookUp(request)) return;
  std::erase_if(lookedUp, [&](const Request& old) {
    return !old.view || (old.view == request.view && old.message == request.message);
  });
  lookedUp.push_back(request);
}

/// Whether the same has been asked and may still be answered.
bool isOut(const Request& request) {
  return std::ranges::any_of(unanswered, [&, now = Clock::steady()](const Sent& sent) {
    return sent.request.message == request.message && now - sent.at < patience &&
           Util::chkIsTheSame(sent.request.fields, request.fields, 2);
  });
}

/// Ends the wait for the request that the message answers or refuses, and gives it.
std::optional<Request> takeAnswered(MessageId message, const Ref<Table>& record) {
  const bool isRefusal = message == Define::ERROR_ProtocolError && record;
  const MessageId refused =
      isRefusal ? MessageId{record->get("nErrorType").integerOr(0), record->get("nErrorSubType").integerOr(0)}
                : MessageId{};
  const auto found = std::ranges::find_if(unanswered, [&](const Sent& sent) {
    return isRefusal ? sent.request.message == refused : sent.reply == message;
  });
  if (found == unanswered.end()) return {};
  Request request = std::move(found->request);
  // An order may have made the look-up senseless, and the player can't help it.
  if (isRefusal && found->isRefresh) record->set("sCause", "");
  unanswered.erase(found);
  return request;
}

bool isPlayerWaiting() {
  return std::ranges::any_of(unanswered, [now = Clock::steady()](const Sent& sent) {
    return sent.request.showLoading && now - sent.at < patience;
  });
}

}  // namespace

bool ProtocolProcessorCommon::m_bReConnectSend = false;

static void send(const Request& request, bool isRefresh) {
  const MessageId message = request.message;
  const MessageFormat* format = ProtocolCToS::get(message);
  check(format, "there is no request " + std::to_string(message.main) + "/" + std::to_string(message.sub));
  check(bool(request.fields), format->name + " needs a table of fields");
  // Written first, so that a wrong field shows at once and not when a queued request goes out.
  std::string packet;
  Packet::write(packet, *format, *request.fields);
  if (NetGlobalData.m_bNoReConnect) return;  // another device has the role, and the player knows
  logMessage("send", message);

  if (!mayGoOut(message)) {
    if (!request.noReconnect) {
      NetGlobalData.m_bReConnect = true;
      LoginProcess::startGame(request);
    } else if (NetGlobalData.m_bConnAllTheTime) {
      Tips::tell(LangMgr::get("TEXT_RECONNECT"));
    }
    return;
  }
  if (message == Define::ACCOUNT_LoginAgain && std::exchange(ProtocolProcessorCommon::m_bReConnectSend, true))
    return;

  KScpMutiRegSocket::getInstance().send(packet);
  if (request.showLoading && message != Define::SYSTEM_ShakeHands) Tips::showLoading();
  remember(request, isRefresh);
}

void ProtocolProcessorCommon::sendRequest(const Request& request) { send(request, false); }

void ProtocolProcessorCommon::send_ProtocolProcessor(MessageId message, const Ref<Table>& fields,
                                                     bool showLoading, bool noReconnect) {
  sendRequest({message, fields, showLoading, noReconnect});
}

void ProtocolProcessorCommon::ask(MessageId message, const Ref<Table>& fields, Callback answered) {
  const Request request{.message = message, .fields = fields, .answered = std::move(answered)};
  if (!isOut(request)) sendRequest(request);
}

void ProtocolProcessorCommon::endWait(MessageId request) { takeAnswered(request, nullptr); }

std::vector<Request> ProtocolProcessorCommon::takeUnanswered() {
  std::vector<Request> requests;
  for (Sent& sent : std::exchange(unanswered, {})) requests.push_back(std::move(sent.request));
  return requests;
}

bool ProtocolProcessorCommon::isLookUp(const Request& request) {
  return ProtocolCToS::isLookUp(request.message) && !request.fields->get("bIsRefresh").truthy() &&
         !request.fields->get("bRefresh").truthy();
}

void ProtocolProcessorCommon::refreshScreen() {
  if (GlobalData.m_tTeach.m_bTeach) return;  // it would take the redrawn window for its next step
  for (const Request& request : std::vector(lookedUp))
    if (request.view && !isOut(request)) send(request, true);
  Modules::tell("WndPointDetail:updateWndStuff");  // the map looks its stage up
}

void ProtocolProcessorCommon::regOne(MessageId message, Callback handler) {
  check(ProtocolSToC::get(message),
        "regOne: the server sends no " + std::to_string(message.main) + "/" + std::to_string(message.sub));
  check(bool(handler), "regOne: no handler");
  auto& handlers = handlersOf[message];
  if (!handlers) handlers = std::make_shared<Handlers>();
  std::erase_if(*handlers, [](const Callback& old) { return !old; });  // their owners are gone
  if (!contains(*handlers, handler)) handlers->push_back(std::move(handler));
}

void ProtocolProcessorCommon::unregOne(MessageId message, const Callback& handler) {
  auto found = handlersOf.find(message);
  if (found == handlersOf.end()) return;
  std::erase(*found->second, handler);
  if (found->second->empty()) handlersOf.erase(found);
}

void ProtocolProcessorCommon::unregOne(MessageId message) { handlersOf.erase(message); }

void ProtocolProcessorCommon::addProcessor(const std::string& topic,
                                           std::vector<std::pair<MessageId, Callback>> handlers) {
  const std::string name = "ProtocolProcessor" + topic;
  processors().insert(name);
  NamedFunctions::add(name + ":unregAll", callback([handlers] {
                        for (const auto& [message, handler] : handlers) unregOne(message, handler);
                      }));
  NamedFunctions::add(name + ":regAll", callback([handlers = std::move(handlers)] {
                        for (const auto& [message, handler] : handlers) regOne(message, handler);
                      }));
}

void ProtocolProcessorCommon::regAllProcessors() {
  for (const std::string& name : processors()) Modules::tell(name + ":regAll");
}

const MessageFormat* ProtocolProcessorCommon::wantedFormat(MessageId message) {
  const bool isAskedFor = std::ranges::any_of(
      unanswered, [&](const Sent& sent) { return sent.reply == message && sent.request.answered; });
  return isAskedFor || handlersOf.contains(message) ? ProtocolSToC::get(message) : nullptr;
}

void ProtocolProcessorCommon::dispatch(MessageId message, const Ref<Table>& record) {
  logMessage("received", message);
  SocketConnect::setNextHandshakeTime(Clock::seconds() + Config::get("m_nHandshakeInterval").integer());
  const std::optional<Request> asked = takeAnswered(message, record);
  if (!isPlayerWaiting() && (!isSilent(message) || (asked && asked->showLoading))) Tips::hideLoading();

  if (auto found = handlersOf.find(message); found != handlersOf.end()) {
    // A handler may remove others, which are then no longer called, and add some, which wait for the next
    // message. When one takes the message over by removing them all, those that were registered still get
    // this one.
    const auto handlers = found->second;
    for (const Callback& handler : Handlers(*handlers))
      if (contains(*handlers, handler)) handler(record);
  }
  if (!asked) {
    // A new day or VIP level, with which this comes unasked, brings tries, gifts and goods.
    if (message == Define::VIP_GetVipStatusDataOk) refreshScreen();
    return;
  }
  if (message != Define::ERROR_ProtocolError) {
    asked->answered(record);
    return;
  }
  asked->refused();
  // An order that is refused was often given from a screen that no longer told the truth.
  if (!isLookUp(*asked)) refreshScreen();
}
