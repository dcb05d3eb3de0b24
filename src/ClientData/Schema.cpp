/*
 * Turns the tab-separated schema text within the program into classes, their members and quick
 * paths to nodes, once, at the first call of `recordSchema`. The steps build on each other: lines
 * are read, members of base classes are copied, then names are linked by pointers, and last the
 * paths are laid along those links. Since the lookups and paths point at classes and members, both
 * lists must be complete before `linkMembers` runs.
 */
#include "ClientData/Schema.h"

#include <algorithm>
#include <array>
#include <deque>

#include "core/error.h"

extern const char records_schema[], records_schema_end[];

namespace {

using Kind = RecordMember::Kind;

template <class T>
const T* findIn(const ByName<const T*>& names, std::string_view name) {
  auto found = names.find(name);
  return found == names.end() ? nullptr : found->second;
}

// Cuts off the part before `end` and drops the separator too: "a,b" cut at a comma gives "a" and
// leaves "b". Without a separator the whole rest is the part, and the text becomes empty.
std::string_view cutAt(std::string_view& text, char end) {
  size_t at = std::min(text.find(end), text.size());
  std::string_view part = text.substr(0, at);
  text.remove_prefix(std::min(at + 1, text.size()));
  return part;
}

struct TypeName {
  std::string_view name;
  Kind kind;
  Value::Type type;
};
constexpr TypeName types[] = {
    {"number", Kind::Plain, Value::Type::Number},       {"string", Kind::Plain, Value::Type::Text},
    {"boolean", Kind::Plain, Value::Type::Boolean},     {"other", Kind::Plain, Value::Type::Nil},
    {"table", Kind::Child, Value::Type::Table},         {"tablelist", Kind::List, Value::Type::Table},
    {"pretablelist", Kind::PreList, Value::Type::Table}};

/// One line per member: class, base class, field, key, type, child class, key field, stamped.
void readMembers(RecordSchema& schema) {
  std::string_view text(records_schema, records_schema_end - records_schema);
  cutAt(text, '\n');  // the head line
  int stamps = 0;
  while (!text.empty()) {
    std::string_view line = cutAt(text, '\n');
    // Columns missing at the end of a line come out empty.
    std::array<std::string_view, 8> column;
    for (auto& part : column) part = cutAt(line, '\t');
    auto [className, baseName, field, key, typeName, childName, keyField, stamped] = column;

    // A new class begins wherever the name changes, so the lines of one class must stand together.
    if (schema.classes.empty() || schema.classes.back().name != className)
      schema.classes.push_back({std::string(className), std::string(baseName), {}, {}, {}, {}});
    if (key.empty()) continue;  // a class without members
    auto type = std::ranges::find(types, typeName, &TypeName::name);
    check(type != std::end(types), "unknown type in the record schema");
    // Stamped members are numbered 0, 1, 2 in the order of their lines; -1 means not stamped.
    schema.classes.back().members.push_back(
        {std::string(key), field, type->kind, type->type, std::string(childName), nullptr,
         keyField.empty() ? nil : Value(keyField), stamped == "1" ? stamps++ : -1});
  }
}

/// A derived class holds its own members, then those of its base that it doesn't declare itself.
void addBaseMembers(RecordSchema& schema, RecordClass& one) {
  if (one.baseName.empty()) return;
  auto base = std::ranges::find(schema.classes, one.baseName, &RecordClass::name);
  // The empty name marks the class as done. The recursion may complete a base before the loop in
  // `readSchema` reaches it, and its members must not be added twice.
  one.baseName.clear();
  // The base is completed first, so that its members already include those of its own base.
  addBaseMembers(schema, *base);
  for (const RecordMember& member : base->members)
    if (std::ranges::find(one.members, member.key, &RecordMember::key) == one.members.end())
      one.members.push_back(member);
}

void linkMembers(RecordSchema& schema) {
  // All names must be known before the second loop, since a member may name a child class that
  // comes later.
  for (RecordClass& one : schema.classes) schema.classByName.emplace(one.name, &one);
  for (RecordClass& one : schema.classes)
    for (RecordMember& member : one.members) {
      member.child = findIn(schema.classByName, member.childName);
      one.byKey.emplace(member.key, &member);
      one.byField.emplace(member.field.text(), &member);
      if (member.stamp < 0) continue;
      one.stamped.push_back(&member);
      // An inherited member keeps the number of its base. Where several classes stamp the same
      // key, the first one's number stays.
      schema.stamps.emplace(member.key, member.stamp);
    }
}

/// Paths to everything that single children lead to from the top class. Nearer nodes come first, and the
/// first path to a name stays.
void addPaths(RecordSchema& schema, const RecordClass& top) {
  // The top class is reached from itself without a step.
  schema.paths.try_emplace(top.name, QuickPath{&top, {}});
  std::deque<std::pair<const RecordClass*, QuickPath>> open{{&top, {&top, {}}}};
  for (; !open.empty(); open.pop_front()) {
    // These refer into the queue's front. Adding at the back of a deque leaves them valid, and the
    // front is removed only after the loop's body.
    const auto& [holder, path] = open.front();
    for (const RecordMember& member : holder->members) {
      if (member.kind == Kind::Plain) continue;
      QuickPath below = path;
      below.steps.push_back(&member);
      schema.paths.try_emplace(member.key, below);
      // Lists get a path but aren't entered, as a path can't tell which element is meant. Single
      // children must not lead back to a class above them, or the queue would never empty.
      if (member.kind == Kind::Child && member.child) open.emplace_back(member.child, std::move(below));
    }
  }
}

RecordSchema readSchema() {
  RecordSchema schema;
  readMembers(schema);
  for (RecordClass& one : schema.classes) addBaseMembers(schema, one);
  linkMembers(schema);
  // The player's tree goes first, so its paths win over those that start at the class of a list's
  // elements.
  addPaths(schema, *schema.classByName.at("PlayerInfo"));
  for (const RecordClass& one : schema.classes)
    for (const RecordMember& member : one.members)
      if (member.isList() && member.child) addPaths(schema, *member.child);
  return schema;
}

}  // namespace

const RecordMember* RecordClass::find(std::string_view key) const { return findIn(byKey, key); }
const RecordMember* RecordClass::findField(std::string_view field) const { return findIn(byField, field); }

const RecordSchema& recordSchema() {
  static const RecordSchema schema = readSchema();
  return schema;
}
