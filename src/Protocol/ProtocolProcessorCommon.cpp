#include "Protocol/ProtocolProcessorCommon.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <memory>
#include <set>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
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

/// Of a boss's damage only the submission at the end matters: it tells the whole.
bool isLastSubmission(const Table& fields) { return fields["nSubmitType"] == 2; }

/// Requests that must not get lost with the connection, and the reply that each waits for.
struct Important {
  MessageId request, reply;
  bool (*onlyIf)(const Table& fields) = nullptr;
};
constexpr Important important[] = {
    {Define::POINTS_GetPointsInfo, Define::POINTS_GetPointsInfoOk},
    {Define::POINTS_SendNewTeaching, Define::POINTS_SendNewTeachingOk},
    {Define::POINTS_GetEliteList, Define::POINTS_GetEliteListOk},
    {Define::POINTS_GetBiochemistryList, Define::POINTS_GetBiochemistryListOk},
    {Define::POINTS_GetChapterInfo, Define::POINTS_GetChapterInfoOk},
    {Define::ARENA_GetArenaList, Define::ARENA_GetArenaListOk},
    {Define::TDDEKARON_GetTdDekaronInfo, Define::TDDEKARON_GetTdDekaronInfoOk},
    {Define::ACTIVITIES_GetSignAwardList, Define::ACTIVITIES_GetSignAwardListOk},
    {Define::CONSORTIA_GetConsortiaBossList, Define::CONSORTIA_GetConsortiaBossListOk},
    {Define::TASK_GetTaskList, Define::TASK_GetTaskListOk},
    {Define::TASK_CommitTask, Define::TASK_CommitTaskOk},
    {Define::SKILL_GetSkillListInfo, Define::SKILL_GetSkillListInfoOk},
    {Define::POINTS_PassPoints, Define::POINTS_PassPointsOk},
    {Define::POINTS_PassBiochemistryPoints, Define::POINTS_PassBiochemistryPointsOk},
    {Define::TDDEKARON_FinishEndlessDekaron, Define::TDDEKARON_FinishEndlessDekaronOk},
    {Define::TDDEKARON_FinishDodgeDekaron, Define::TDDEKARON_FinishDodgeDekaronOk},
    {Define::TDDEKARON_FinishUltimate, Define::TDDEKARON_FinishUltimateOk},
    {Define::ARENA_GameOver, Define::ARENA_GameOverOk},
    {Define::ARENA_ChallengeGameOver, Define::ARENA_ChallengeGameOverOk},
    {Define::TREASURE_PassMine, Define::TREASURE_PassMineOk},
    {Define::TREASURE_FightMineOver, Define::TREASURE_FightMineOverOk},
    {Define::TREASURE_PlunderStarOver, Define::TREASURE_PlunderStarOverOk},
    {Define::WARBOSS_FinishWarBossSub, Define::WARBOSS_FinishWarBossSubOk},
    {Define::WARBOSS_FightHoldOver, Define::WARBOSS_FightHoldOverOk},
    {Define::DEVIL_SubmitDevilHurt, Define::DEVIL_SubmitDevilHurtOk, isLastSubmission},
};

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

void remember(const Request& request) {
  auto isIt = [&](const Important& entry) { return entry.request == request.message; };
  auto entry = std::find_if(std::begin(important), std::end(important), isIt);
  if (entry == std::end(important) || (entry->onlyIf && !entry->onlyIf(*request.fields))) return;
  auto& awaited = ProtocolProcessorCommon::m_tSpecialDealWaitBack;
  std::erase_if(awaited, [&](const auto& old) { return old.reply == entry->reply; });
  awaited.push_back({entry->reply, request});
}

}  // namespace

std::vector<ProtocolProcessorCommon::AwaitedReply> ProtocolProcessorCommon::m_tSpecialDealWaitBack;
bool ProtocolProcessorCommon::m_bReConnectSend = false;

void ProtocolProcessorCommon::send_ProtocolProcessor(MessageId message, const Ref<Table>& fields,
                                                     bool showLoading, bool noReconnect) {
  const MessageFormat* format = ProtocolCToS::get(message);
  check(format, "there is no request " + std::to_string(message.main) + "/" + std::to_string(message.sub));
  check(bool(fields), format->name + " needs a table of fields");
  std::string
      packet;  // written first, so that a wrong field shows at once and not when a queued request goes out
  Packet::write(packet, *format, *fields);
  logMessage("send", message);

  const Request request{message, fields, showLoading};
  if (!mayGoOut(message)) {
    if (!noReconnect) {
      NetGlobalData.m_bReConnect = true;
      LoginProcess::startGame(request);
    } else if (NetGlobalData.m_bConnAllTheTime) {
      Tips::tell(LangMgr::get("TEXT_RECONNECT"));
    }
    return;
  }
  if (message == Define::ACCOUNT_LoginAgain && std::exchange(m_bReConnectSend, true)) return;

  KScpMutiRegSocket::getInstance().send(packet);
  if (showLoading && message != Define::SYSTEM_ShakeHands) Tips::showLoading();
  remember(request);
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
  return handlersOf.contains(message) ? ProtocolSToC::get(message) : nullptr;
}

void ProtocolProcessorCommon::dispatch(MessageId message, const Ref<Table>& record) {
  logMessage("received", message);
  const int64_t now = Clock::seconds();
  std::erase_if(m_tSpecialDealWaitBack,
                [&](const AwaitedReply& awaited) { return awaited.reply == message; });
  SocketConnect::setNextHandshakeTime(now + Config::get("m_nHandshakeInterval").integer());
  if (!isSilent(message)) Tips::hideLoading();

  auto found = handlersOf.find(message);
  if (found == handlersOf.end()) return;
  // A handler may remove others, which are then no longer called, and add some, which wait for the next
  // message. When one takes the message over by removing them all, those that were registered still get this
  // one.
  const auto handlers = found->second;
  for (const Callback& handler : Handlers(*handlers))
    if (contains(*handlers, handler)) handler(record);
}
