#include "SDK/BrimlowAppStoreProcess.h"

#include "Global/Config/VersionFiles.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Net/HttpConnect.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "SDK/DeviceText.h"
#include "SDK/ThridSwitch.h"
#include "platform/device/bridges.h"
#include "platform/device/utility.h"
#include "platform/io/json.h"
#include "platform/net/http.h"

namespace {
bool m_bSwitch = false;

Value fieldOf(const Ref<Table>& record, std::string_view name) { return record ? record->get(name) : nil; }

Ref<Table> offerWallReport() {
  constexpr long firstSystemWithIdfa = 7;
  const std::string system = DeviceText::systemVersion(PoktaCmUtil::getDeviceInfo()).value_or("0.0");
  const bool usesIdfa = std::strtol(system.c_str(), nullptr, 10) >= firstSystemWithIdfa;
  const Record* player = findPlayerRecord("PlayerInfoBase");
  return table({{"UDID", PoktaCmUtil::GetOldUDID()},
                {"IDFA", Bridge::call("IosToolInterface", "getIDFA")},
                {"OSVERSION", system},
                {"USEFLAG", usesIdfa ? "IDFA" : "MAC"},
                {"MAC", usesIdfa ? "00:00:00:00" : PoktaCmUtil::getMacAddr()},
                {"AppVersion", PoktaCmUtil::getAppVersion()},
                {"AppUpdateVersion", InstallVersionInfo::getUpdateXmlUpdateVersion()},
                {"OPENUDID", Bridge::call("IosToolInterface", "getOpenUdid")},
                {"OSMODEL", PoktaCmUtil::GetDeviceModel()},
                {"PlayerId", player ? player->get("PlayerId") : nil},
                {"DEVICE", GlobalData.getDevice()},
                {"Account", fieldOf(NetGlobalData.m_tThirdAuthorizeInfo, "accountId")},
                {"ServerId", fieldOf(NetGlobalData.m_tLastLoginInfo, "serviceId")},
                {"BundleIdentifier", PoktaCmUtil::GetBundleIdentifier()}});
}
}  // namespace

void BrimlowAppStoreProcess::setSwitch(bool on) {
  klog("BrimlowAppStoreProcess:setSwitch", on);
  m_bSwitch = on;
}

bool BrimlowAppStoreProcess::isBrimlowAppstore() { return m_bSwitch; }

void BrimlowAppStoreProcess::sendJiFenQiangToserver() {
  const std::string& address = ThridSwitch::getJiFenQiangRequestUrl();
  if (!m_bSwitch || address.empty()) return;
  klog("BrimlowAppStoreProcess:sendJiFenQiangToserver", address);
  HttpTask::send(address + HttpConnect::escaped(toJson(offerWallReport())));
}

void BrimlowAppStoreProcess::sendActivitySession(const Ref<Table>& activation) {
  if (!m_bSwitch) return;
  klog("BrimlowAppStoreProcess:sendActivitySession");
  Bridge::call("InMobiInterface", "trackingActive", activation);
  Bridge::call("ChartboostInterface", "activitySession", activation);
}

void BrimlowAppStoreProcess::sendPaySession(const Ref<Table>& payment) {
  if (!m_bSwitch) return;
  klog("BrimlowAppStoreProcess:sendPaySession");
  Bridge::call("AppCpaInterface", "onPay", payment);
  Bridge::call("GoogleTracking", "googlePayTracking", payment);
  Bridge::call("InMobiInterface", "trackingPay", payment);
  Bridge::call("ChartboostInterface", "trackingPay", payment);
}
