/*
 * Works on script tables by walking their entries, and builds the time texts from counts of whole
 * units. The functions that depend on key order all go through pairsByKeys, which sorts a separate
 * list of the entries. reorderTableList sorts elements by value instead, with standsBefore as its
 * comparison. Where entries are moved or removed, the keys or entries are collected first, so that
 * no table changes while it is being walked.
 */
#include "Global/Util/Tables.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Global/Text/LangMgr.h"
#include "core/error.h"
#include "core/whole.h"

namespace {

constexpr int noKey = -9999999;

// The set of copied tables is shared by the whole recursion, which also ends it when nested tables
// contain each other. A table met again is left out, and its key in the target stays untouched.
void copyEntries(Table& to, const Table& from, bool cover, std::set<const Table*>& copied) {
  for (auto [key, value] : from) {
    const Table* inner = value.tableOrNull();
    if (!inner) {
      if (cover || !to.has(key)) to.set(key, value);
    } else if (copied.insert(inner).second) {
      auto copy = make<Table>();
      copyEntries(*copy, *inner, cover, copied);
      // Nested tables replace what stands under the key even without cover; the two are not
      // merged.
      to.set(key, copy);
    }
  }
}

// Two texts are compared as texts, so "10" comes before "9"; any other pair is compared by number.
bool isLess(const Value& a, const Value& b) {
  return a.isText() && b.isText() ? a.text() < b.text() : a.number() < b.number();
}

bool comesBefore(const Value& a, const Value& b, Util::SortType type) {
  switch (type) {
    case Util::SortType::up:
      return isLess(a, b);
    case Util::SortType::down:
      return isLess(b, a);
    case Util::SortType::upBool:
      return !a.truthy() && b.truthy();
    case Util::SortType::downBool:
      return a.truthy() && !b.truthy();
  }
  return false;
}

/// By the first key under which the two differ.
bool standsBefore(const Value& a, const Value& b, const std::vector<Util::SortKey>& keys) {
  for (const auto& [type, key] : keys) {
    const Value& left = a.isTable() ? a[key] : a;
    const Value& right = b.isTable() ? b[key] : b;
    // Unequal values can still tie: under downBool 1 and 2 are both true, neither comes first, and
    // the next key decides.
    if (left == right) continue;
    if (comesBefore(left, right, type)) return true;
    if (comesBefore(right, left, type)) return false;
  }
  // A complete tie must give false in both directions, as a sort's comparison requires.
  return false;
}

}  // namespace

int Util::getTableCount(const Table& table) {
  int count = 0;
  for (auto [key, value] : table) count += !value.isFunction();
  return count;
}

bool Util::isEmptyTable(const Table& table) { return getTableCount(table) == 0; }

void Util::copyTableNew(Table& to, const Value& from, bool cover) {
  std::set<const Table*> copied;
  if (from.isTable()) copyEntries(to, from.table(), cover, copied);
}

void Util::releaseTableMemery(Table& table, std::initializer_list<Value> spared) {
  std::vector<Value> keys;
  for (auto [key, value] : table)
    if (!value.isFunction() && std::find(spared.begin(), spared.end(), key) == spared.end())
      keys.push_back(key);
  // A nested table is replaced, not emptied, so whoever still holds the old one keeps its
  // contents.
  for (const Value& key : keys) table.set(key, table[key].isTable() ? Value(make<Table>()) : nil);
}

std::vector<Table::Entry> Util::pairsByKeys(const Table& table, bool up) {
  std::vector<Table::Entry> entries;
  for (auto entry : table) {
    check(entry.key.isNumber(), "need number keys, got " + entry.key.toText());
    entries.push_back(std::move(entry));
  }
  std::sort(entries.begin(), entries.end(), [up](const Table::Entry& a, const Table::Entry& b) {
    return up ? a.key.number() < b.key.number() : b.key.number() < a.key.number();
  });
  return entries;
}

// With start 1, entries under 3 and 7 move to 1 and 2, and the result maps 1 to 3 and 2 to 7. The
// keys are checked before the table is cleared, so a wrong key raises its error while the entries
// are still in place.
std::map<int, int> Util::reSortData(Table& table, int start) {
  std::vector<Table::Entry> entries = pairsByKeys(table);
  std::map<int, int> oldKeys;
  table.clear();
  for (const auto& [key, value] : entries) {
    table.set(start, value);
    oldKeys[start++] = key.integer();
  }
  return oldKeys;
}

int Util::getMinKey(const Table& table) {
  auto entries = pairsByKeys(table);
  return entries.empty() ? noKey : entries.front().key.integer();
}

int Util::getMaxKey(const Table& table) {
  auto entries = pairsByKeys(table);
  return entries.empty() ? noKey : entries.back().key.integer();
}

bool Util::chkIsTheSame(const Value& a, const Value& b, int depth,
                        const std::set<std::string, std::less<>>& skip) {
  // Comes before the depth test, so a table and a plain value differ at any depth.
  if (!a.isTable() || !b.isTable()) return a == b;
  // With depth 0 the plain values at the top are still compared, but two nested tables under one
  // key count as equal. The limit also ends the recursion for tables that contain themselves.
  if (depth < 0) return true;
  auto skipped = [&](const Value& key) { return key.isText() && skip.contains(key.text()); };
  for (auto [key, value] : a.table())
    if (!skipped(key) && (!b.table().has(key) || !chkIsTheSame(value, b[key], depth - 1))) return false;
  // The values were compared in the first walk; this one only looks for keys that the first table
  // lacks.
  for (auto [key, value] : b.table())
    if (!skipped(key) && !a.table().has(key)) return false;
  return true;
}

// An empty second list gives true. Repeated elements need only one match in the first list.
bool Util::chkIsAllInTable(const Value& all, const Value& some) {
  if (!all.isTable() || !some.isTable()) return all == some;
  for (auto [index, wanted] : some.table()) {
    bool found = false;
    for (auto [at, value] : all.table()) found = found || value == wanted;
    if (!found) return false;
  }
  return true;
}

Ref<Table> Util::reorderTableList(const Table& lists, const std::vector<SortKey>& keys) {
  auto sorted = make<Table>();
  for (auto [at, list] : lists)
    for (auto [index, element] : list.table()) sorted->append(element);
  sorted->sort([&](const Value& a, const Value& b) { return standsBefore(a, b, keys); });
  return sorted;
}

std::string Util::chgTimeFormat(double seconds, bool showHour) {
  // Fractions are dropped, so 59.9 gives 00:59. The minutes are taken modulo 60, which loses
  // nothing when the hours are left out, as they are 0 then.
  auto whole = static_cast<long long>(std::floor(seconds));
  auto part = [](long long number) { return (number < 10 ? "0" : "") + std::to_string(number); };
  long long hours = whole / 3600;
  return (hours > 0 || showHour ? part(hours) + ":" : "") + part(whole / 60 % 60) + ":" + part(whole % 60);
}

Util::TimeAgo Util::chgTimeFormatReckon(double seconds) {
  auto grey = [](const std::string& text) { return "<T  C=\"170,170,170\" S=\"22\">" + text + "</T>"; };
  auto offline = [&](int count, const char* unit) {
    return grey(LangMgr::get("FRIEND_OFFLINE")) + grey(std::to_string(count)) + grey(LangMgr::get(unit));
  };
  auto lasting = [](int count, const char* unit) { return std::to_string(count) + LangMgr::get(unit); };
  // Each unit is cut to whole numbers and the largest one above 0 picks the texts: 200000 seconds
  // are 3333 minutes, 55 hours, 2 days and 0 weeks, so the texts speak of 2 days.
  int minutes = wholeOf(seconds / 60);
  int hours = minutes / 60, days = hours / 24, weeks = days / 7;

  TimeAgo result;
  if (weeks > 0)
    result = {LangMgr::format("TEXT_WEEKBEFORE", weeks), grey(LangMgr::get("FRIEND_OFFLINE_WEEK")),
              lasting(weeks, "TEXT_WEEK")};
  else if (days > 0)
    result = {LangMgr::format("TEXT_DAYBEFORE", days), offline(days, "TEXT_DAY"), lasting(days, "TEXT_DAY")};
  else if (hours > 0)
    result = {LangMgr::format("TEXT_HOURBEFORE", hours), offline(hours, "TEXT_HOUR"),
              lasting(hours, "TEXT_HOUR")};
  else
    result = {LangMgr::get("TEXT_RECENTLY"), grey(LangMgr::get("FRIEND_OFFLINE_JUSTNOW")),
              lasting(std::max(minutes, 1), "TEXT_MINUTE")};
  // -1 falls into the branch for less than an hour, so ago and duration read as for a player who
  // has just left, with 1 minute; only the status is replaced.
  if (seconds == -1) result.status = "<T  C=\"0,255,255\" S=\"22\">" + LangMgr::get("FRIEND_ONLINE") + "</T>";
  return result;
}

std::string Util::ItemHourToTimeString(int hours) {
  if (hours == -1) return LangMgr::get("TEXT_YONGJIU");
  // Whole days only: 49 hours show as 2 days.
  return hours < 24 ? std::to_string(hours) + LangMgr::get("TEXT_HOUR")
                    : std::to_string(hours / 24) + LangMgr::get("TEXT_DAY");
}

std::optional<Util::MonthDayTime> Util::DateFormatFromStringToDateTableWithFormatString(
    const std::string& text) {
  MonthDayTime time;
  // Tries every starting position until one yields all four numbers. In "2024-12-31 23:59" the
  // attempts within the year fail, and the one at index 5 succeeds. Failed attempts may leave
  // numbers in time, but it is returned only after all four have been written anew.
  for (size_t at = 0; at < text.size(); ++at)
    if (std::sscanf(text.c_str() + at, "%2d-%2d %2d:%2d", &time.month, &time.day, &time.hour, &time.min) == 4)
      return time;
  return {};
}
