#include "Records/RecordSchema.h"

#include <algorithm>
#include <array>

#include "core/cut.h"
#include "core/error.h"

extern const char records_schema[], records_schema_end[];

namespace {

using Kind = RecordMember::Kind;

struct MemberType {
  std::string_view name;
  Kind kind;
  Value::Type type;
  std::string_view typeName;
};
constexpr MemberType types[] = {{"number", Kind::Plain, Value::Type::Number, "number"},
                                {"string", Kind::Plain, Value::Type::Text, "string"},
                                {"boolean", Kind::Plain, Value::Type::Boolean, "boolean"},
                                {"other", Kind::Plain, Value::Type::Nil, ""},
                                {"table", Kind::Child, Value::Type::Table, "table"},
                                {"tablelist", Kind::List, Value::Type::Table, "table"},
                                {"pretablelist", Kind::PreList, Value::Type::Table, "table"}};

/// One line per member: class, base class, field, key, type, child class, key field, stamped.
void readMembers(RecordSchema& schema) {
  std::string_view text(records_schema, records_schema_end - records_schema);
  cut(text, '\n');  // the head line
  while (!text.empty()) {
    std::string_view line = cut(text, '\n');
    std::array<std::string_view, 8> column;
    for (auto& part : column) part = cut(line, '\t');
    auto [className, baseName, field, key, typeName, childName, keyField, stamped] = column;

    if (schema.classes.empty() || schema.classes.back().name != className)
      schema.classes.push_back({std::string(className), std::string(baseName), {}, {}, {}, {}});
    if (key.empty()) continue;  // a class without members
    auto type = std::ranges::find(types, typeName, &MemberType::name);
    check(type != std::end(types), "unknown type in the record schema");
    schema.classes.back().members.push_back(
        {.key = std::string(key),
         .field = field,
         .kind = type->kind,
         .type = type->type,
         .typeName = type->typeName,
         .childName = std::string(childName),
         .child = nullptr,
         .keyField = keyField.empty() ? nil : Value(keyField),
         .stamp = stamped == "1" ? static_cast<int>(schema.stampCount++) : -1});
  }
}

/// A derived class holds its own members, then those of its base that it doesn't declare itself.
void addBaseMembers(RecordSchema& schema, RecordClass& one) {
  if (one.baseName.empty()) return;
  auto base = std::ranges::find(schema.classes, one.baseName, &RecordClass::name);
  one.baseName.clear();
  addBaseMembers(schema, *base);
  for (const RecordMember& member : base->members)
    if (std::ranges::find(one.members, member.key, &RecordMember::key) == one.members.end())
      one.members.push_back(member);
}

void linkMembers(RecordSchema& schema) {
  for (RecordClass& one : schema.classes) schema.classByName.add(one.name, one);
  for (RecordClass& one : schema.classes)
    for (RecordMember& member : one.members) {
      member.child = schema.classByName.find(member.childName);
      one.byKey.add(member.key, member);
      one.byField.add(member.field.text(), member);
      if (member.stamp < 0) continue;
      one.stamped.push_back(&member);
      schema.stamped.add(member.key, member);
    }
}

/// Paths to everything that single children lead to from the top class. Nearer nodes come first, and the
/// first path to a name stays.
void addPaths(RecordSchema& schema, const RecordClass& top) {
  auto add = [&](const std::string& name, QuickPath path) -> const QuickPath& {
    schema.paths.push_back(std::move(path));
    schema.pathByName.add(name, schema.paths.back());
    return schema.paths.back();
  };
  std::deque<std::pair<const RecordClass*, const QuickPath*>> open{{&top, &add(top.name, {&top, {}})}};
  for (; !open.empty(); open.pop_front()) {
    const auto [holder, above] = open.front();
    for (const RecordMember& member : holder->members) {
      if (member.kind == Kind::Plain) continue;
      QuickPath path = *above;
      path.steps.push_back(&member);
      const QuickPath& added = add(member.key, std::move(path));
      if (member.kind == Kind::Child && member.child) open.emplace_back(member.child, &added);
    }
  }
}

RecordSchema readSchema() {
  RecordSchema schema;
  readMembers(schema);
  for (RecordClass& one : schema.classes) addBaseMembers(schema, one);
  linkMembers(schema);
  addPaths(schema, *schema.classByName.find("PlayerInfo"));
  for (const RecordClass& one : schema.classes)
    for (const RecordMember& member : one.members)
      if (member.isList() && member.child) addPaths(schema, *member.child);
  return schema;
}

}  // namespace

const RecordSchema& recordSchema() {
  static const RecordSchema schema = readSchema();
  return schema;
}
