#include "SDK/PostPlayerEvent.h"

#include "Global/Config/Config.h"
#include "Global/Config/VersionFiles.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Debug/Switches.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "SDK/DeviceText.h"
#include "core/error.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/net/http.h"

using namespace PostPlayerEvent;

namespace {
constexpr int m_nErrorLogMax = 20;
constexpr const char *fileType = "PostPlayerEvent", *fileName = "Pont15d1232352352351.db",
                     *fileFolder = "zorQuel", *fileCrypt = "simpleCrypt";

struct Reporter {
  std::string m_sAddress;  // empty: nothing is sent
  int64_t m_batchId = 0;
  Ref<Table> m_tPostRecord;  // 1 under the id of each sent event; those of a server in a table under its name
  std::string m_sServiceName;
  int m_nTotalErrorLogNum = 0;
  Ref<Table> answers = table();  // of the device, by name
} reporter;

// ---- which events go out

bool isBetween(Event event, Event first, Event last) { return first <= event && event <= last; }

bool _isOnceEvent(Event event) {
  return isBetween(event, event_startgame, event_loadscpSuccess) ||
         isBetween(event, event_sdkloginUIShow, event_sdkloginCancle) ||
         isBetween(event, event_startIpdConnect, event_finishIpdConnect) ||
         isBetween(event, event_sdkVerityStart, event_sdkVerityEnd);
}
bool _isOnceEventPerCount(Event event) { return isBetween(event, event_clickStart, event_level50); }
/// No request runs beside the download of an update.
bool isOfDownload(Event event) { return isBetween(event, event_downloadTipOpen, event_downloadFail); }

/// The table that remembers whether the event was sent; null for one that goes out every time.
Table* recordOf(Event event) {
  Table& record = *reporter.m_tPostRecord;
  if (_isOnceEvent(event)) return &record;
  if (!_isOnceEventPerCount(event)) return nullptr;
  const std::string& server = reporter.m_sServiceName;
  if (server.empty()) {
    klog("exception! PostPlayerEvent:_record(nEventId),self.m_sServiceName is nil");
    return nullptr;
  }
  if (!record[server].isTable()) record.set(server, table());
  return &record[server].table();
}

bool mayLogError() {
  const bool may = ++reporter.m_nTotalErrorLogNum <= m_nErrorLogMax;
  if (!may) klog("##### error log out of range");
  return may;
}

// ---- what an event says

/// Asks the device once in a run; an empty answer is asked for again.
std::string cached(const char* name, std::string (*ask)()) {
  if (reporter.answers->get(name).textOr("").empty()) reporter.answers->set(name, ask());
  return reporter.answers->get(name).toText();
}

std::string deviceValue(std::string_view name) {
  return DeviceText::word(cached("info", PoktaCmUtil::getDeviceInfo), name).value_or("unknown");
}

void addExtras(Table& dict, Event event, const Ref<Table>& extra) {
  auto addText = [&](const char* name) { dict.set(name, extra && extra->has(name) ? extra->get(name) : ""); };
  auto addTruth = [&](const char* name) {
    dict.set(name, !extra ? "" : extra->get(name).truthy() ? "true" : "false");
  };
  if (event == event_startgame) {
    dict.set("osversion", DeviceText::systemVersion(PoktaCmUtil::getDeviceInfo()).value_or("unknown"));
    dict.set("net", deviceValue("netType"));
  }
  if (event == event_sdkloginOK)
    for (const char* name : {"account", "accountId", "accountName"}) addText(name);
  if (event == event_sdkloginFail || event == event_sdkloginCancle) addText("reason");
  if (event == event_finishIpdConnect || event == event_checkUpdateFinish) addTruth("isSuccess");
  if (event == event_checkUpdateFinish) addTruth("isJson");
  if (event == event_errorlog) addText("errorlog");
}

std::string channelOfBuild() { return HXFileUtil::getNodeValueFromXml("ChannelId").value_or(""); }
std::string advertisingId() { return Bridge::call("IosToolInterface", "getIDFA").textOr(""); }

Ref<Table> _stuffPostData(Event event, const Ref<Table>& extra) {
  const Record* player = findPlayerRecord("PlayerInfoBase");
  const auto dict = table({{"os", deviceValue("systemName")},
                           {"device", deviceValue("model")},
                           {"channelid", cached("channel", channelOfBuild)},
                           {"bundleid", cached("bundle", PoktaCmUtil::GetBundleIdentifier)},
                           {"playerId", player ? player->get("PlayerId") : nil},
                           {"version", getVersion()}});
  addExtras(*dict, event, extra);
  const bool isPhone = GlobalFunc::isIOS() || GlobalFunc::isAndroid();
  return table({{"udid", cached("udid", PoktaCmUtil::GetOldUDID)},
                {"mac", isPhone ? cached("mac", PoktaCmUtil::getMacAddr) : ""},
                {"idfa", GlobalFunc::isIOS() ? cached("idfa", advertisingId) : ""},
                {"eventid", event},
                {"time", Clock::seconds()},
                {"batchid", reporter.m_batchId},
                {"dict", dict}});
}

std::string _getPostPlayerEventAddress(const Ref<Table>& payload) {
  const auto bytes = PoktaCmUtil::EnCrypt(toJson(payload), Config::get("m_sEventKey").text());
  check(bytes.has_value(), "PostPlayerEvent:_getPostPlayerEventAddress(),EnCrypt() fail");
  return reporter.m_sAddress + "?data=" + PoktaCmUtil::transformBytesToString(*bytes);
}
}  // namespace

void PostPlayerEvent::init() {
  if (!GOLBLE_SWITCH::DEBUG_POST_PLAYER_EVENT) return;
  reporter = {};
  reporter.m_sAddress = Config::get(Config::getIsDebugMode() ? "m_sEventUrlDebug" : "m_sEventUrl").textOr("");
  reporter.m_batchId = Clock::seconds();
  const Value record = Util::readFileToTable(fileType, fileName, fileFolder, fileCrypt);
  reporter.m_tPostRecord = record.isTable() ? Ref<Table>(&record.table()) : table();
}

void PostPlayerEvent::setServiceName(const Value& serverId) {
  if (!serverId.isNil()) reporter.m_sServiceName = "service" + serverId.toText();
}

void PostPlayerEvent::postEvent(Event event, const Ref<Table>& extra) {
  if (reporter.m_sAddress.empty() || isOfDownload(event)) return;
  if (event == event_errorlog && !mayLogError()) return;
  Table* record = recordOf(event);
  if (record && record->has(event)) return;
  guarded([&] {  // a full disk must not stop the step of the game that reports
    HttpTask::send(_getPostPlayerEventAddress(_stuffPostData(event, extra)));
    if (!record) return;
    record->set(static_cast<int>(event), 1);
    Util::writeTableToFile(fileType, reporter.m_tPostRecord, fileName, fileFolder, fileCrypt);
  });
}

Value PostPlayerEvent::getVersion() {
  const std::string version = cached("version", InstallVersionInfo::getInstallVersion);
  return version.empty() ? nil : Value(version);
}
