// Records of the client data tree: tables with a class and a holder, whose changes leave stamps at the root.
#pragma once

#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

#include "core/value.h"

struct RecordClass;
struct RecordMember;

/// A table with the members that its class declares. It holds them under their field names ("m_nPlayerId");
/// get and set take the member key ("PlayerId"). A key that the class does not declare is a script error.
class Record final : public Table {
 public:
  /// Whether the types of plain members are checked too when a record is built. That costs time, so only
  /// developers switch it on.
  inline static bool (*checksPlainMembers)() = [] { return false; };

  /// Builds a record from a table keyed by field names, or from another record: Record::create("ItemBase",
  /// data). An unknown class is a script error.
  static Ref<Record> create(std::string_view className, const Ref<Table>& data = nullptr);
  /// Casts a table to a record. Gives null for anything else.
  static Record* from(Table* table) {
    return table && typeid(*table) == typeid(Record) ? static_cast<Record*>(table) : nullptr;
  }
  static Record* from(const Value& value) { return from(value.tableOrNull()); }

  /// Gives a member as it is stored, or nil when it was never set.
  const Value& get(std::string_view memberKey) const;
  /// Gives a child record, or null. A set of that member puts a new record in its place; whoever keeps the
  /// old one in a Ref has a detached record.
  Record* child(std::string_view memberKey) const;
  /// These copy one member, or all but the named ones, into plain tables without links to the tree. The plain
  /// elements of a bag's tab are shared.
  Value getWithOutCrypt(std::string_view memberKey) const;
  Ref<Table> copy(const std::vector<std::string>& notMembers = {}) const;
  /// Sets a member. Nil removes it, as an empty table does with a child or list. With cover, members of the
  /// current child that the value lacks are kept.
  void set(std::string_view memberKey, const Value& value, bool cover = false);
  /// Sets a member of a child and makes the child when there is none.
  void setIn(std::string_view childKey, std::string_view memberKey, const Value& value);

  /// Adds elements to a list or replaces those of the same key. Gives a table from input key to stored key.
  Ref<Table> insertList(std::string_view memberKey, const Ref<Table>& elements);
  /// Closes the gaps of a list kept by index.
  void reSortList(std::string_view memberKey);
  void removeData(std::string_view memberKey, const std::vector<Value>& keys);
  /// Puts an element in place of the one under that key. Null removes that one.
  void replaceData(std::string_view memberKey, const Value& key, const Ref<Table>& element);
  /// Gives a list of plain elements, such as a tab of the bag, or with a key one of its elements as a record.
  /// That record is a copy: replaceData writes it back.
  Value getPreListValue(std::string_view memberKey, const Value& key = nil);

  /// Gives the class name, or for a child or list element the member key under which it hangs.
  const std::string& getRecordName() const;
  Record* getParentNode() const { return parent_.get(); }
  double getRecordTime() const { return time_; }

  struct Stamp {
    double time = 0, clock = 0;
  };
  /// Gives the last change under a key, such as "PlayerInfoBase", or null when there was none. Only the root
  /// of a tree has stamps.
  const Stamp* stamp(std::string_view key) const;
  bool hasStamps() const { return own_.has_value(); }

 protected:
  void onAbsent(std::string_view fieldName) const override;
  void onAdd(std::string_view fieldName) const override { onAbsent(fieldName); }

 private:
  struct Change;
  friend Record* getByQuick(Record* start, std::string_view nodeName);
  friend Table* getListByQuick(Record* start, std::string_view listName);

  Record(const RecordClass& recordClass, const RecordMember* member, Record* parent, double time);
  const RecordMember& member(std::string_view key, const char* operation) const;
  const RecordMember& childMember(std::string_view key, const char* operation) const;
  const RecordMember& listMember(std::string_view key, const char* operation) const;
  const Value& stored(const RecordMember& member) const;
  Table* reach(std::string_view nodeName, bool isList);

  void fill(const Table& data, const Change& change);
  Value build(const RecordMember& member, const Value& value, const Change& change);
  Value buildElement(const RecordMember& member, const Value& element, const Change& change);
  Ref<Record> buildRecord(const RecordMember& member, const Table& data, const Change& change);
  void addElements(const RecordMember& member, Table& list, const Table& elements, const Change& change,
                   Table* places = nullptr);
  static void detach(const Value& value);

  Record& root();
  void mark(const RecordMember& member, const Stamp& now);
  void changed(const RecordMember& member, const Stamp& now);

  const RecordClass& class_;
  const RecordMember* member_;  // under which it hangs; null when built on its own
  Weak<Record> parent_;
  double time_;
  std::optional<Stamp> own_;                  // of a root
  std::vector<std::optional<Stamp>> stamps_;  // of the members below it
};

/// Finds the record of that name below the start record. Gives null when one on the way is missing.
Record* getByQuick(Record* start, std::string_view nodeName);
/// Finds the list of that name below the start record. Gives null when one on the way is missing.
Table* getListByQuick(Record* start, std::string_view listName);
