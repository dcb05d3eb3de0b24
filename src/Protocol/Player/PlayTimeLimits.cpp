#include "Protocol/Player/PlayTimeLimits.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace {

constexpr const char* fileType = "PlayerPreventIndulge";

/// Seconds of play or rest.
struct Rule {
  int nReNoticeTime;  // rest after which counting starts afresh
  int nFirstNoticeTime, nSecNoticeTime;
  int nFirstNoticeIntervalTime, nSecNoticeIntervalTime;
  const char *sNoticeMsg, *sNoticeLoginMsg;  // texts of the build's rule
};
constexpr Rule rules[] = {{18000, 10800, 18000, 1800, 900, "TEXT_INDULGE_END_1", "TEXT_INDULGE_REST_1"},
                          {120, 120, 300, 60, 60, "TEXT_INDULGE_END_2", "TEXT_INDULGE_REST_2"},
                          {1200, 600, 900, 60, 60, "TEXT_INDULGE_END_3", "TEXT_INDULGE_REST_3"}};

/// The build's rule counts before that of the SDK, which is the first.
const Rule& ruleInForce() {
  const auto level = GlobalFunc::chkNeedIndulge();
  return level == "2" ? rules[1] : level == "3" ? rules[2] : rules[0];
}

int64_t since(int64_t moment) { return std::max<int64_t>(0, Clock::seconds() - moment); }

/// What is counted of a player, as the save file has it.
struct PlayTime {
  int64_t nLastOnLineRecordTime = Clock::seconds();   // up to when play is counted
  int64_t nLastOffLineRecordTime = Clock::seconds();  // up to when rest is counted
  int64_t nOnLineTime = 0, nOffLineTime = 0;

  static std::optional<PlayTime> from(const Table* saved) {
    if (!saved || saved->empty()) return std::nullopt;
    auto seconds = [saved](const char* name) { return static_cast<int64_t>(saved->get(name).numberOr(0)); };
    return PlayTime{seconds("nLastOnLineRecordTime"), seconds("nLastOffLineRecordTime"),
                    seconds("nOnLineTime"), seconds("nOffLineTime")};
  }
  void keep() const {
    GlobalData.m_tPlayerPreventIndulge = table({{"nLastOnLineRecordTime", nLastOnLineRecordTime},
                                                {"nLastOffLineRecordTime", nLastOffLineRecordTime},
                                                {"nOnLineTime", nOnLineTime},
                                                {"nOffLineTime", nOffLineTime}});
    GlobalFunc::writeFile(GlobalData.m_tPlayerPreventIndulge, fileType);
  }
  bool isInPlay() const { return nLastOnLineRecordTime >= nLastOffLineRecordTime; }
  /// While the phone sleeps or shows another app nothing is counted, so a long gap was rest.
  void countPlay() {
    constexpr int longestGap = 300;
    const int64_t passed = since(nLastOnLineRecordTime);
    (passed > longestGap ? nOffLineTime : nOnLineTime) += passed;
    nLastOnLineRecordTime = Clock::seconds();
  }
  void countRest() {
    nOffLineTime += since(nLastOffLineRecordTime);
    nLastOffLineRecordTime = Clock::seconds();
  }
};

std::optional<PlayTime> savedTime() {
  const Value saved = GlobalFunc::readFile(fileType);
  return PlayTime::from(saved.tableOrNull());
}
std::optional<PlayTime> currentTime() { return PlayTime::from(GlobalData.m_tPlayerPreventIndulge.get()); }

// ---- notices

/// Checks come every minute, so one falls into the minute around each moment.
constexpr int aroundNotice = 30;

/// Whether a notice that comes at `first` and then at every interval is due.
bool isDue(int64_t played, int first, int interval) {
  const double steps = std::max(0.0, std::ceil(static_cast<double>(played - first) / interval - 0.5));
  const double late = static_cast<double>(played - first) - steps * interval;
  return late > -aroundNotice && late <= aroundNotice;
}

void sendToRest(const Rule& rule) {
  Tips::tellOnTop(LangMgr::get(rule.sNoticeMsg), callback<&LoginProcess::doReturnSceneLogin>());
}

/// Gives true when he is sent to rest.
bool notifyOf(int64_t played, const Rule& rule) {
  const bool isSecond = played > rule.nSecNoticeTime - aroundNotice;
  const bool due = isSecond ? isDue(played, rule.nSecNoticeTime, rule.nSecNoticeIntervalTime)
                            : isDue(played, rule.nFirstNoticeTime, rule.nFirstNoticeIntervalTime);
  if (!due || GlobalData.m_tTeach.m_bTeach) return false;
  if (GlobalFunc::chkNeedIndulge()) {
    sendToRest(rule);
    return true;
  }
  GlobalFunc::getNeedIndulge(callback<&PlayerProcess::showNoticeMsg>(),
                             LangMgr::get(isSecond ? "TEXT_INDULGE_NO_GAIN" : "TEXT_INDULGE_HALF_GAIN"));
  return false;
}

}  // namespace

void PlayerProcess::doIndulgeLoginIn() {
  PlayTime time;
  if (auto saved = savedTime()) {
    time.nOnLineTime = saved->nOnLineTime;
    time.nOffLineTime = saved->nOffLineTime + since(saved->isInPlay() ? saved->nLastOnLineRecordTime
                                                                      : saved->nLastOffLineRecordTime);
  }
  if (time.nOffLineTime >= ruleInForce().nReNoticeTime) time = {};
  time.keep();
}

void PlayerProcess::doIndulgeLoginOut() {
  auto time = savedTime();
  if (!time) return;
  time->countPlay();
  time->nLastOffLineRecordTime = time->nLastOnLineRecordTime + 1;
  time->keep();
}

void PlayerProcess::doIndulgeChk() {
  const int64_t now = Clock::seconds();
  std::optional<double>& next = GlobalData.m_nLastRecordeTime;
  constexpr int interval = 60;
  const bool clockWentBack = next > static_cast<double>(now + interval);
  if (next > static_cast<double>(now) && !clockWentBack) return;
  next = static_cast<double>(now + interval);
  if (!GlobalFunc::chkNeedIndulge() && !GlobalFunc::chkNeedIndulge360()) return;
  const auto last = currentTime();
  if (!last) return PlayTime().keep();

  const Rule& rule = ruleInForce();
  const bool isInPlay = last->isInPlay();
  PlayTime time = *last;
  isInPlay ? time.countPlay() : time.countRest();
  if (time.nOffLineTime >= rule.nReNoticeTime)
    time = PlayTime{now, isInPlay ? now : now + 1, 0, 0};
  else if (isInPlay && notifyOf(time.nOnLineTime, rule))
    // The notice may come half a minute early. The next login must know of it, or it lets him in again.
    time.nOnLineTime = std::max<int64_t>(time.nOnLineTime, rule.nFirstNoticeTime);
  else if (since(last->nLastOnLineRecordTime) < 50)
    return;
  time.keep();
}

bool PlayerProcess::doIndulgeChkLogin() {
  const auto time = currentTime();
  const Rule& rule = ruleInForce();
  if (!time) return true;
  if (time->nOffLineTime >= rule.nReNoticeTime) {
    PlayTime().keep();
    return true;
  }
  if (time->nOnLineTime < rule.nFirstNoticeTime) return true;
  const int64_t minutes = (rule.nReNoticeTime - time->nOffLineTime + 59) / 60;
  showNoticeMsg(LangMgr::format(rule.sNoticeLoginMsg, minutes));
  return false;
}

void PlayerProcess::showNoticeMsg(std::string_view text) { Tips::tellOnTop(text); }
