// What every record class holds, read once from data/schema/records.tsv.
#pragma once

#include <algorithm>
#include <deque>
#include <string>
#include <utility>
#include <vector>

#include "core/value.h"

struct RecordClass;

/// Finds things by their names. Filled once and read all the time; names and things must outlive it.
template <class T>
class ByName {
 public:
  /// Adds a thing, unless another one has its name.
  void add(std::string_view name, const T& thing) {
    if (find(name)) return;
    if (++count_ * 4 > slots_.size())
      for (const Slot& slot :
           std::exchange(slots_, std::vector<Slot>(std::max<size_t>(16, slots_.size() * 2))))
        if (slot.thing) place(slot);
    place({hashText(name), name, &thing});
  }
  /// Finds a thing. Gives null when nothing bears the name.
  const T* find(std::string_view name) const { return find(name, hashText(name)); }
  const T* find(std::string_view name, size_t hash) const {
    if (slots_.empty()) return nullptr;
    size_t at = hash & (slots_.size() - 1);
    while (slots_[at].thing && (slots_[at].hash != hash || slots_[at].name != name)) at = next(at);
    return slots_[at].thing;
  }

 private:
  struct Slot {
    size_t hash;
    std::string_view name;
    const T* thing;
  };
  size_t next(size_t at) const { return (at + 1) & (slots_.size() - 1); }
  void place(const Slot& slot) {
    size_t at = slot.hash & (slots_.size() - 1);
    while (slots_[at].thing) at = next(at);
    slots_[at] = slot;
  }

  std::vector<Slot> slots_;  // at most a quarter is taken, so nearly every search ends at its first look
  size_t count_ = 0;
};

struct RecordMember {
  /// The elements of a PreList, such as a tab of the bag, are kept as plain tables instead of records.
  enum class Kind { Plain, Child, List, PreList };

  std::string key;  // "ItemCount"; also the name of the records below it
  Value field;      // "m_nItemCount"
  Kind kind;
  Value::Type type;  // what a value must be; Nil: any
  std::string_view typeName;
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
  ByName<RecordMember> byKey, byField;
};

/// The way from a top record down to a child or list.
struct QuickPath {
  const RecordClass* top;
  std::vector<const RecordMember*> steps;
};

struct RecordSchema {
  std::vector<RecordClass> classes;
  std::deque<QuickPath> paths;
  ByName<RecordClass> classByName;
  ByName<QuickPath> pathByName;
  ByName<RecordMember> stamped;
  size_t stampCount = 0;
};

const RecordSchema& recordSchema();
