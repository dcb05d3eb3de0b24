// The player's own settings: shot mode, screen effects, particles, bound mail address.
#include <algorithm>
#include <string>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "platform/device/utility.h"

namespace {

/// "iPhone5,2" is an iphone of major number 5 and minor number 2. From these numbers on a family shows all
/// effects.
struct Family {
  std::string_view word;
  double major, minor;
};
constexpr Family families[] = {{"iphone", 5, 0}, {"ipad", 3, 1}, {"ipod", 5, 0}};

// "iPhone5,2" becomes "iphone5,2": the major number is the text between the word and the comma, 5,
// and the minor one is what follows the comma, 2. Both reach the iphone row's 5 and 0, so the
// answer is true; "iPhone4,1" fails on the 4.
bool isStrong(std::string model) {
  std::transform(model.begin(), model.end(), model.begin(), [](unsigned char c) { return std::tolower(c); });
  size_t comma = model.find(',');
  for (const Family& family : families) {
    size_t at = model.find(family.word);
    if (at == model.npos) continue;
    at += family.word.size();
    // Without a comma behind the word there are no two numbers to cut out, and the length given to
    // substr below would be wrong.
    if (comma == model.npos || comma < at) return false;
    Value major = Value(model.substr(at, comma - at)).toNumber();
    Value minor = Value(model.substr(comma + 1)).toNumber();
    klog("device", model, major, minor);
    // A part that is no number counts as -1, which is below every minimum in the table.
    return major.numberOr(-1) >= family.major && minor.numberOr(-1) >= family.minor;
  }
  return false;
}

void chooseDefaults(PlayerSysSetUp& settings) {
  // Windows passes without a look at the model and iOS depends on it; elsewhere the project's keys
  // alone decide.
  bool strong = GlobalFunc::isWin32() || (GlobalFunc::isIOS() && isStrong(HXDeviceInfo::systemName()));
  auto isBuilt = [](std::string_view key) { return ProjectCfg::getValue(key) == "true"; };
  settings.sEffect = strong || isBuilt("IsDefaultOpenShader") ? "SPEC" : "NORMAL";
  settings.sParticly = strong || isBuilt("IsDefaultOpenParticly") ? "SPEC" : "NORMAL";
  settings.sShotMode = isBuilt("IsDefaultOpenManuShotMode") ? "MANU" : "AUTO";
}

/// The account server knows the mail address that is bound to one of the game's own accounts.
void askForBoundMail() {
  const Ref<Table>& account = NetGlobalData.m_tThirdAuthorizeInfo;
  if (!account || account->get("thirdChannel").toNumber() != GlobalDefine::ThirdChannelType::JUX) return;
  Modules::tell("LoginProcess:getAccountInfo", callback<&GlobalFunc::getAccountInfoCallBack>(),
                table({{"username", account->get("accountId")}, {"password", account->get("accountPwd")}}));
}

}  // namespace

void GlobalFunc::writePlayerSysConf() {
  const PlayerSysSetUp& settings = GlobalData.m_tPlayerSysSetUp;
  Ref<Table> saved = table(
      {{"sShotMode", settings.sShotMode}, {"sEffect", settings.sEffect}, {"sParticly", settings.sParticly}});
  // Left out while empty; readPlayerSysConf turns a missing field back into an empty text.
  if (!settings.sBindMail.empty()) saved->set("sBindMail", settings.sBindMail);
  writeFile(saved, "PlayerSysConf");
}

void GlobalFunc::readPlayerSysConf() {
  PlayerSysSetUp& settings = GlobalData.m_tPlayerSysSetUp;
  // A saved table sets all four settings, and a field it lacks becomes empty, not a default.
  // chooseDefaults runs when no table could be read, and leaves sBindMail alone.
  if (Value saved = readFile("PlayerSysConf"); saved.isTable())
    settings = {saved["sShotMode"].textOr(""), saved["sEffect"].textOr(""), saved["sParticly"].textOr(""),
                saved["sBindMail"].textOr("")};
  else
    chooseDefaults(settings);
  if (settings.sBindMail.empty()) askForBoundMail();
}

void GlobalFunc::getAccountInfoCallBack(bool success, const Value&, const Value& reply) {
  // The address is put in memory here and reaches the file with the next writePlayerSysConf. A
  // failed call changes nothing.
  if (success && reply.isTable()) GlobalData.m_tPlayerSysSetUp.sBindMail = reply["email"].textOr("");
}
