// Tables: copying, comparing, ordering by key and sorting; and the time texts that windows show. Only tests
// call releaseTableMemery, reSortData, getMaxKey, chkIsAllInTable, reorderTableList, ItemHourToTimeString and
// DateFormatFromStringToDateTableWithFormatString so far.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "core/value.h"

namespace Util {
/// Tells whether a table holds nothing but functions, which are no data. Nothing calls this yet.
bool isEmptyTable(const Table& table);
int getTableCount(const Table& table);

/// Copies all entries of a table, nested tables as tables of their own. A nested table that stands in several
/// places is copied at the first one only. Without cover, plain values that are already there stay.
void copyTableNew(Table& to, const Value& from, bool cover = true);
/// Clears a table but for its functions and the spared keys: plain values go, nested tables become empty
/// ones.
void releaseTableMemery(Table& table, std::initializer_list<Value> spared = {});

// These need number keys; any other is a script error.
/// Gives the entries in the order of their keys.
std::vector<Table::Entry> pairsByKeys(const Table& table, bool up = true);
/// Moves the entries, in the order of their keys, to start, start + 1 ... Gives the old key of each new one.
std::map<int, int> reSortData(Table& table, int start = 1);
/// These give the lowest and the highest key; -9999999 for an empty table.
int getMinKey(const Table& table);
int getMaxKey(const Table& table);

/// Tells whether two tables have the same keys and equal values, down to so many levels below the top; what
/// lies deeper counts as equal. Keys to skip are skipped at the top only.
bool chkIsTheSame(const Value& a, const Value& b, int depth = 10,
                  const std::set<std::string, std::less<>>& skip = {});
/// Tells whether every element of the second list occurs in the first; plain values are compared.
bool chkIsAllInTable(const Value& all, const Value& some);

enum class SortType { up, down, upBool, downBool };
struct SortKey {
  SortType sortType;
  std::string key;
};
/// Makes one list of all elements of the lists, sorted by the first key, ties by the next. Complete ties keep
/// their order.
Ref<Table> reorderTableList(const Table& lists, const std::vector<SortKey>& keys);

/// Writes a duration like 01:02:05 or 02:05; with showHour always with hours.
std::string chgTimeFormat(double seconds, bool showHour = false);
struct TimeAgo {
  std::string ago;       // "3小时前"
  std::string status;    // rich text: online, or offline for how long
  std::string duration;  // "3小时"
};
/// Gives these texts for the seconds since a player went offline; -1: he is online.
TimeAgo chgTimeFormatReckon(double seconds);
/// Writes the lifetime of an item in hours or days; -1: for ever.
std::string ItemHourToTimeString(int hours);

struct MonthDayTime {
  int month, day, hour, min;
};
/// Reads "12-31 23:59" from anywhere in a text.
std::optional<MonthDayTime> DateFormatFromStringToDateTableWithFormatString(const std::string& text);
}  // namespace Util
