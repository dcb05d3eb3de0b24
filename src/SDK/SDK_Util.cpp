#include "SDK/SDK_Util.h"

#include "platform/device/bridges.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {
/// Reads the file afresh. One that is missing or damaged lists nothing.
std::vector<Ref<Table>> entries() {
  std::vector<Ref<Table>> all;
  const Value file = tryParseJson(HXFileUtil::getFileContent("SDK.conf").value_or(""));
  if (!file.isTable()) return all;
  for (const Value& entry : file["SDKConfig"].itemsOrNone())
    if (entry.isTable() && entry["SDKName"].isText()) all.emplace_back(&entry.table());
  return all;
}
}  // namespace

std::vector<std::string> SDK_Util::getSDKsByTypeFromConfigFile(std::string_view kind) {
  std::vector<std::string> names;
  for (const Ref<Table>& entry : entries())
    if (entry->get("SDKType") == kind) names.emplace_back(entry->get("SDKName").text());
  return names;
}

Ref<Table> SDK_Util::loadConfigFile(std::string_view name) {
  for (const Ref<Table>& entry : entries())
    if (entry->get("SDKName") == name) return entry;
  return nullptr;
}

SDKObject::SDKObject() = default;
SDKObject::~SDKObject() { destroy(); }

bool SDKObject::initSDKTable(std::string_view name) {
  m_tConfig = SDK_Util::loadConfigFile(name);
  if (m_tConfig) m_cppPlAdapter = JuxPlAdapterManager::createAdapter(name);
  return bool(m_cppPlAdapter);
}

void SDKObject::destroy() {
  if (m_cppPlAdapter) JuxPlAdapterManager::destroyAdapter(m_cppPlAdapter->getId());
  m_cppPlAdapter = nullptr;
  m_tConfig = nullptr;
}

const Value& SDKObject::otherConfig(std::string_view key) const {
  const Value& other = m_tConfig->get("SDKOtherConfig");
  return other.isTable() ? other[key] : nil;
}

int SDKObject::channelId() const { return m_tConfig->get("SDKchannelId").toNumber().integerOr(0); }

void SDKObject::initSDK(Done done) { extraInterfaceAccess("initSDK", toJson(m_tConfig), done); }

void SDKObject::extraInterfaceAccess(std::string_view method, Json json, Done done) {
  m_cppPlAdapter->callMethodByName(method, done, json);
}

std::string SDKObject::extraInterfaceAccessReturn(std::string_view method, Json json) {
  return m_cppPlAdapter->callMethodByNameReturn(method, json);
}

void SDKObject::setCallbackByName(std::string_view method, Done standing) {
  m_cppPlAdapter->setCallbackByName(method, standing);
}
