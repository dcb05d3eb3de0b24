// Reminders that the device shows while the game is closed.
#include <algorithm>
#include <ctime>
#include <optional>
#include <string>
#include <vector>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Protocol/Login/SystemProcess.h"
#include "core/random.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"

namespace push = JuxLocalPushInterface;

namespace {

constexpr int64_t day = 86'400;
constexpr int64_t yearOfDays = 366;

std::string title() {
  std::string name = ProjectCfg::getValue("AppName").textOr("");
  return name.empty() ? LangMgr::get("TEXT_APP_NAME") : name;
}

/// The server's list of reminders; null when there is none.
Table* rows() {
  auto inTree = [] {
    Record* push = findPlayerRecord("PlayerLocalPush");
    return push ? push->get("LocalPushList").tableOrNull() : nullptr;
  };
  Table* list = inTree();
  if (list && !list->empty()) return list;
  SystemProcess::readLocalPushFile();
  return inTree();
}

/// Seconds until the stamina is full; nil when it is, or when that isn't known.
Value untilStaminaIsFull(int64_t now) {
  const Table& settings = *GlobalData.m_tSysSetUp;
  const Value& cap = settings["nTotalMobility"];
  const Value& next = GlobalData.m_tCountDown->get("nPlayerMobility");
  Record* player = findPlayerRecord("PlayerInfoBase");
  if (!player || !cap.isNumber() || !next.isNumber()) return nil;
  double missing = cap.number() - player->get("PlayerMobility").numberOr(cap.number());
  if (missing <= 0) return nil;
  return missing * settings["nMobilityTime"].numberOr(0) + next.number() - static_cast<double>(now);
}

Value untilFreeDraw(int64_t now) {
  double deadline = GlobalData.m_tCountDown->get("nFreeTicketLottery").numberOr(0);
  return deadline > 0 ? Value(deadline - static_cast<double>(now)) : nil;
}

/// The server counts from Monday, the device from Sunday. -1 when the row names no day.
int deviceWeekday(const Value& weekday) {
  int number = weekday.integerOr(-1);
  return number == 7 ? 1 : number >= 1 && number <= 6 ? number + 1 : number;
}

/// "12:30:00" on "2024-03-01" in local time, without the seconds; none when a number is missing.
std::optional<int64_t> momentOf(const Value& date, const Value& time) {
  std::tm moment{};
  moment.tm_isdst = -1;
  std::vector<std::string> days = Util::Split(date.text(), "-"), hours = Util::Split(time.textOr(""), ":");
  if (days.size() < 3 || hours.size() < 2) return std::nullopt;
  Value parts[] = {days[0], days[1], days[2], hours[0], hours[1]};
  for (Value& part : parts)
    if (part = part.toNumber(); part.isNil()) return std::nullopt;
  moment.tm_year = parts[0].integer() - 1900;
  moment.tm_mon = parts[1].integer() - 1;
  moment.tm_mday = parts[2].integer();
  moment.tm_hour = parts[3].integer();
  moment.tm_min = parts[4].integer();
  return std::mktime(&moment);
}

void logMoment(const char* title, int64_t moment) {
  std::time_t time = moment;
  char text[32];
  std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::localtime(&time));
  tlog(title, text);
}

/// Local noon, so many days from today, a year at most.
int64_t noonAfter(double days, int64_t now) {
  days = std::clamp<double>(days, 0, yearOfDays);
  std::time_t time = now;
  std::tm today = *std::localtime(&time);
  today.tm_hour = today.tm_min = today.tm_sec = 0;
  today.tm_isdst = -1;
  return std::mktime(&today) + static_cast<int64_t>((days + 1) * day) - day / 2;
}

/// One rebuild of all reminders. Each row takes a number, whether it gives a notification or not.
class Rebuild {
 public:
  void add(Record& row) {
    ++id_;
    const std::string type = row.get("PushType").textOr("");
    const Value& time = row.get("PushTime");
    if (type == "a")
      notify(row, push::pushTypeDay, push::cycleDay, time, "-1");
    else if (type == "b1")
      notify(row, push::pushTypeDelay, push::cycleEra, untilStaminaIsFull(now_), "-1");
    else if (type == "b3")
      notify(row, push::pushTypeDelay, push::cycleEra, untilFreeDraw(now_), "-1");
    else if (type == "d" && !time.toNumber().isNil())
      comeBack_.emplace_back(&row);
    else if (type == "e")
      dated_.emplace_back(&row);
    else if (int weekday = deviceWeekday(row.get("PushWeekday")); type == "f" && weekday >= 1 && weekday <= 7)
      notify(row, push::pushTypeWeek, push::cycleWeek, time, std::to_string(weekday));
  }

  /// Those that take their numbers behind all rows.
  void finish() {
    if (!comeBack_.empty()) addComeBack(*comeBack_[Random::whole(0, static_cast<int>(comeBack_.size()) - 1)]);
    for (const Ref<Record>& row : dated_)
      if (!addDated(*row)) break;
  }

 private:
  void notify(Record& row, int type, int cycle, const Value& time, const Value& extra) {
    if (!time.isNil())
      Bridge::call("JuxLocalPushInterface", "createNotify", id_, title_, row.get("PushBody"), 1, type, time,
                   cycle, extra);
  }

  void addComeBack(Record& row) {
    ++id_;
    int64_t noon = noonAfter(row.get("PushTime").toNumber().number(), now_);
    logMoment("typeD time", noon);
    notify(row, push::pushTypeDelay, push::cycleDay, noon - now_, nil);
  }

  /// One for each day that is left of an event which has begun, the last day first. False: a date is missing,
  /// and no further dated row counts.
  bool addDated(Record& row) {
    const Value &first = row.get("PushTimeBeginData"), &last = row.get("PushTimeEndData");
    if (first.textOr("").empty() || last.textOr("").empty()) return false;
    auto begin = momentOf(first, row.get("PushTime")), end = momentOf(last, row.get("PushTime"));
    if (!begin || !end || *begin >= now_) return true;
    int64_t farthest = now_ + yearOfDays * day;  // events without a real end name a day far away
    if (*end > farthest) *end -= (*end - farthest + day - 1) / day * day;
    for (; *end > now_; *end -= day) {
      ++id_;
      logMoment("typeE time", *end);
      notify(row, push::pushTypeDelay, push::cycleEra, *end - now_, id_);
    }
    return true;
  }

  int64_t now_ = Clock::seconds();
  std::string title_ = title();
  int id_ = 1;
  std::vector<Ref<Record>> comeBack_, dated_;
};

}  // namespace

void GlobalDataTable::localPush() {
  if (GlobalFunc::isWin32()) return;
  Bridge::call("JuxLocalPushInterface", "cancelAll");
  if (!m_tPlayerInfo) return;
  Ref<Table> list = rows();
  if (!list) return;
  Rebuild rebuild;
  for (int i = 1; i <= list->length(); ++i)
    if (Record* row = Record::from(list->get(i))) rebuild.add(*row);
  rebuild.finish();
}
