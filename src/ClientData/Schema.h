// What every record class holds, read once from data/schema/records.tsv.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "core/value.h"

struct RecordClass;

struct TextHash {
  size_t operator()(std::string_view text) const { return hashText(text); }
};
template <class T>
using ByName = std::unordered_map<std::string_view, T, TextHash>;

struct RecordMember {
  enum class Kind { Plain, Child, List, PreList };

  std::string key;  // "ItemCount"; also the name of the records below it
  Value field;      // "m_nItemCount"
  Kind kind;
  Value::Type type;          // that a value must have; Nil: any
  std::string childName;     // class of the child or of the elements
  const RecordClass* child;  // null when no such class is declared
  Value keyField;            // the element field that keys a list; nil for a list kept by index
  int stamp;                 // place of its stamp at a root; -1 for a member whose changes leave none

  bool isList() const { return kind == Kind::List || kind == Kind::PreList; }
};

struct RecordClass {
  std::string name, baseName;
  std::vector<RecordMember> members;
  std::vector<const RecordMember*> stamped;
  ByName<const RecordMember*> byKey, byField;

  const RecordMember* find(std::string_view key) const;
  const RecordMember* findField(std::string_view field) const;
};

/// The way from a top record down to a child or list.
struct QuickPath {
  const RecordClass* top;
  std::vector<const RecordMember*> steps;
};

struct RecordSchema {
  std::vector<RecordClass> classes;
  ByName<const RecordClass*> classByName;
  ByName<QuickPath> paths;
  ByName<int> stamps;  // stamped member key to its place at a root
};

const RecordSchema& recordSchema();
