// The server's tables come as lists of rows, and stay on the device as copies with the time of their last
// change.
#pragma once

#include <functional>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>

#include "core/value.h"

namespace ServerRows {
/// Gives the table in a value. It raises unless that is a list of rows.
const Table& check(const Value& value);

// These copy a column of the row into the member. The member stays as it is when the row lacks the column or
// has something of another kind there.
void take(const Table& row, std::string_view column, int& member);
void take(const Table& row, std::string_view column, double& member);
void take(const Table& row, std::string_view column, std::optional<double>& member);
void take(const Table& row, std::string_view column, bool& member);
void take(const Table& row, std::string_view column, std::string& member);

/// A field of a message and the member that it becomes. One name is enough where the rule holds: "nHp", and
/// the list "vnHp", become "m_nHp".
struct Column {
  constexpr Column(const char* field, const char* member = nullptr) : from(field), to(member) {}
  std::string member() const { return to ? to : "m_" + std::string(from.substr(from.starts_with('v'))); }
  std::string_view from;
  const char* to;
};
/// Gives a row that has these columns only, under their new names.
Ref<Table> renamed(const Table& row, std::span<const Column> columns);
inline Ref<Table> renamed(const Table& row, std::initializer_list<Column> columns) {
  return renamed(row, std::span(columns.begin(), columns.size()));
}

/// Makes rows of the lists that a message has side by side: fromLists(reply, {{"vnMineId", "id"},
/// {"vsMineName", "name"}}). The first list tells how many there are. Rows that are given get these members,
/// too.
Ref<Table> fromLists(const Table& message, std::initializer_list<Column> lists, Ref<Table> rows = nullptr);

/// Hands the device's copy of a server table to `install`. Gives its update time, which may be empty; none
/// when there is no copy or `install` refuses it.
std::optional<std::string> readCopy(std::string_view fileType, std::string_view timeMember,
                                    const std::function<void(const Ref<Table>& copy)>& install);
}  // namespace ServerRows
