/*
 * Checks the server's tables and brings them into the form that the program's own records use. A
 * caller passes a message through check, then copies columns into members with take, or builds
 * renamed tables with renamed and fromLists. readCopy gets a table saved earlier and lets the
 * caller's function accept or refuse it.
 */
#include "Global/Save/ServerRows.h"

#include <algorithm>
#include <cmath>

#include "Global/Save/SaveFile.h"
#include "core/error.h"

// A count above the length means keys outside 1, 2, 3 and so on, so such a table is refused. An
// empty table passes.
const Table& ServerRows::check(const Value& value) {
  const Table* rows = value.tableOrNull();
  ::check(rows && rows->length() == rows->count() &&
              std::all_of(rows->items().begin(), rows->items().end(),
                          [](const Value& row) { return row.isTable(); }),
          "the server's table is no list of rows");
  return *rows;
}

void ServerRows::take(const Table& row, std::string_view column, int& member) {
  member = row[column].toNumber().integerOr(member);
}

// Goes through the optional overload to share its limits; no number there means that the member
// keeps its value.
void ServerRows::take(const Table& row, std::string_view column, double& member) {
  std::optional<double> number;
  take(row, column, number);
  member = number.value_or(member);
}

void ServerRows::take(const Table& row, std::string_view column, std::optional<double>& member) {
  constexpr double largest = 1e12;  // products of a few of them are still numbers
  // NAN stands for "no number", so a real NaN is ignored as well. Larger values are cut: 5e13
  // becomes 1e12.
  if (const double number = row[column].toNumber().numberOr(NAN); !std::isnan(number))
    member = std::clamp(number, -largest, largest);
}

void ServerRows::take(const Table& row, std::string_view column, bool& member) {
  const Value& value = row[column];
  // A boolean counts first, then a number, where 0 is false. For anything else the member itself
  // passes through as 1 or 0 and comes out unchanged.
  member = value.booleanOr(value.toNumber().numberOr(member) != 0);
}

void ServerRows::take(const Table& row, std::string_view column, std::string& member) {
  const Value& value = row[column];
  if (value.isText() || value.isNumber()) member = value.toText();
}

Ref<Table> ServerRows::renamed(const Table& row, std::span<const Column> columns) {
  auto result = make<Table>();
  for (const Column& column : columns) result->set(column.member(), row[column.from]);
  return result;
}

Ref<Table> ServerRows::fromLists(const Table& message, std::initializer_list<Column> lists, Ref<Table> rows) {
  if (!rows) rows = make<Table>();
  // The list of columns must not be empty, since its first entry is read here. With a count of 2
  // and 3 given rows, nothing is appended and the third row stays as it is.
  const int count = message[lists.begin()->from].table().length();
  while (rows->length() < count) rows->append(table());
  for (const Column& list : lists) {
    const Value member = list.member();
    for (int i = 1; i <= count; ++i) rows->get(i).table().set(member, message[list.from][i]);
  }
  return rows;
}

std::optional<std::string> ServerRows::readCopy(std::string_view fileType, std::string_view timeMember,
                                                const std::function<void(const Ref<Table>& copy)>& install) {
  const Ref<Table> copy = GlobalFunc::readFile(fileType).tableOrNull();
  // An error raised by `install` is caught here, and the copy's time is withheld, so a refused
  // copy doesn't pass for a current one.
  if (!copy || !guarded([&] { install(copy); })) return std::nullopt;
  return copy->get(timeMember).textOr("");
}
