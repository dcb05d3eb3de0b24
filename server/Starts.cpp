#include "server/Starts.h"

#include "Global/Util/Tables.h"

namespace {
/// {changes, mode, proof: the request that is waited for, as "main_sub", isTakenBack}
constexpr const char* member = "start";

std::string keyOf(MessageId request) {
  return std::to_string(request.main) + "_" + std::to_string(request.sub);
}

Value copied(const Value& value) {
  if (!value.isTable()) return value;
  const Ref<Table> copy = table();
  Util::copyTableNew(*copy, value);
  return copy;
}

/// Adds each difference as {at: the names that lead to it, before, after}.
void addChanges(const Table& before, const Table& after, const Value& at, Table& changes) {
  Table names;
  for (const Table* one : {&before, &after})
    for (const auto& [name, value] : *one) names.set(name, true);
  for (const auto& [name, isThere] : names) {
    const Value &old = before[name], &now = after[name], there = copied(at);
    there.table().append(name);
    if (old.isTable() && now.isTable())
      addChanges(old.table(), now.table(), there, changes);
    else if (old != now)
      changes.append(table({{"at", there}, {"before", old}, {"after", copied(now)}}));
  }
}

/// Others may have changed a number meanwhile: only the difference is made.
void change(Table& role, const Value& one, const char* from, const char* to) {
  const auto names = one["at"].table().items();
  Table* owner = &role;
  for (const Value& name : names.first(names.size() - 1)) {
    owner = owner->get(name).tableOrNull();
    if (!owner) return;
  }
  const Value &now = owner->get(names.back()), &old = one[from], &wanted = one[to];
  const bool areNumbers = now.isNumber() && old.isNumber() && wanted.isNumber();
  owner->set(names.back(), areNumbers ? Value(now.number() + wanted.number() - old.number()) : wanted);
}
}  // namespace

Ref<Table> Starts::copyOf(const Table& role) {
  auto copy = table();
  for (const auto& [name, value] : role)
    if (name != member) copy->set(name, copied(value));
  return copy;
}

void Starts::note(Table& role, const Table& before, MessageId proof) {
  role.remove(member);
  auto changes = table();
  addChanges(before, role, table(), *changes);
  const Value& battle = role["battle"];
  role.set(member, table({{"changes", changes},
                          {"mode", battle.isTable() ? battle["mode"] : nil},
                          {"proof", proof.main ? Value(keyOf(proof)) : nil}}));
}

void Starts::hear(Table& role, MessageId request) {
  const Value& start = role[member];
  if (!start.isTable() || start["isTakenBack"].truthy()) return;
  if (start["proof"].isNil() || start["proof"] == keyOf(request)) role.remove(member);
}

void Starts::takeBack(Table& role) {
  const Value start = role[member];
  if (!start.isTable() || start["isTakenBack"].truthy()) return;
  for (const Value& one : start["changes"].table().items()) change(role, one, "after", "before");
  start.table().set("isTakenBack", true);
}

void Starts::restore(Table& role, std::string_view mode) {
  const Value start = role[member];
  if (!start.isTable() || start["mode"] != mode) return;
  if (start["isTakenBack"].truthy())
    for (const Value& one : start["changes"].table().items()) change(role, one, "before", "after");
  role.remove(member);
}
