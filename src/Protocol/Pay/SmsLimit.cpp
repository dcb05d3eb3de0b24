// Limits how often and how much a mobile-carrier card pays by SMS. Each payment adds a weight, which drains
// by one a second; the sum of the amounts drains in proportion.
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Pay/PayProcess.h"
#include "platform/device/clock.h"

namespace {
constexpr const char* fileType = "LastPayInfo";

struct Spending {
  std::optional<double> nLastPayTime, nLockLastTime, nSumPower, nSumGold;
};
constexpr std::pair<const char*, std::optional<double> Spending::*> members[] = {
    {"nLastPayTime", &Spending::nLastPayTime},
    {"nLockLastTime", &Spending::nLockLastTime},
    {"nSumPower", &Spending::nSumPower},
    {"nSumGold", &Spending::nSumGold}};

// They belong to the telephone card, whichever role plays.
Spending committed;
std::optional<Spending> pending;

bool isLimited() {
  constexpr int mobileCarrier = 2;
  return GlobalData.m_tDeviceInfo.nCardType == mobileCarrier;
}

void save() {
  const auto file = table();
  for (auto [name, member] : members)
    if (committed.*member) file->set(name, *(committed.*member));
  GlobalFunc::writeFile(file, fileType);
}

std::string waitText(double seconds, int moreMinutes = 0) {
  return LangMgr::format("PAY_LIMIT", static_cast<int>(seconds / 60) + moreMinutes);
}
}  // namespace

void PayProcess::readLastPayInfoFile() {
  const Value file = GlobalFunc::readFile(fileType);
  if (!file.isTable()) return;
  for (auto [name, member] : members)
    committed.*member = file[name].isNumber() ? std::optional(file[name].number()) : std::nullopt;
}

std::optional<std::string> PayProcess::chkPayAndRecord(double amount) {
  const Table& settings = *GlobalData.m_tSysSetUp;
  if (settings["nOpenSMSCode"] != 1) return LangMgr::get("PAY_CANNOTPAY");
  if (!isLimited()) return {};
  for (const char* limit : {"nSMSWeights", "nSMSTime", "nSMSGold", "nSMSLockTime"})
    if (!settings[limit].isNumber()) return LangMgr::get("PAY_CANNOTPAY");

  const double now = static_cast<double>(Clock::seconds()), lockTime = settings["nSMSLockTime"].number();
  const double passed = now - committed.nLastPayTime.value_or(0);
  double power = settings["nSMSWeights"].number(), gold = amount;
  const bool clockWentBack = passed < 0;  // nobody waits longer for that
  if (committed.nSumPower && passed < lockTime && !clockWentBack) {
    if (committed.nLockLastTime > now) return waitText(*committed.nLockLastTime - now, 1);
    if (*committed.nSumPower > passed) {
      power += *committed.nSumPower - passed;
      gold += committed.nSumGold.value_or(0) * (1 - passed / *committed.nSumPower);
    }
  }
  if (power > settings["nSMSTime"].number() || gold > settings["nSMSGold"].number()) {
    committed.nLockLastTime = now + lockTime;
    save();
    return waitText(lockTime);
  }
  pending = {now, {}, power, gold};
  return {};
}

void PayProcess::doPaySuc() {
  if (!isLimited() || !pending) return;
  committed = *std::exchange(pending, {});
  save();
}
