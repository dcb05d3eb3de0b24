// Records of the client data tree: tables with a class, linked to their holder, whose changes leave stamps at the root.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"

struct RecordNode;

/// As a table a record holds its members under their field names ("m_nPlayerId"); get and set take the member key
/// ("PlayerId"). A key that the class does not declare is a script error.
class Record : public Table {
 public:
  /// Record::create("ItemBase", data): the data table, keyed by field names, is taken over. An unknown class is a
  /// script error.
  static Ref<Record> create(std::string_view className, const Ref<Table>& data = nullptr);
  static Record* from(const Value& value) { return dynamic_cast<Record*>(value.tableOrNull()); }

  /// Live member; nil when no writer set it.
  const Value& get(std::string_view memberKey) const;
  /// Child record, or null.
  Record* child(std::string_view memberKey) const;
  /// Deep copy in plain tables.
  Value getWithOutCrypt(std::string_view memberKey) const;
  Ref<Table> copy(const std::vector<std::string>& notMembers = {}) const;
  /// Nil removes the member. With cover, members of the current child that the value lacks are kept.
  void set(std::string_view memberKey, const Value& value, bool cover = false);

  /// Gives a table from input key to stored index.
  Ref<Table> insertList(std::string_view memberKey, const Ref<Table>& elements);
  void reSortList(std::string_view memberKey);
  void removeData(std::string_view memberKey, const std::vector<Value>& keys);
  void replaceData(std::string_view memberKey, const Value& key, const Ref<Table>& element);
  /// The stored list, or with a key a working copy of one element.
  Value getPreListValue(std::string_view memberKey, const Value& key = nil) const;

  const std::string& getRecordName() const;
  Record* getParentNode() const;
  double getRecordTime() const;

  struct Stamp {
    double time = 0, clock = 0;
  };
  /// Last stamped change under that key at this root, or null. See hasStamps for a root without any.
  const Stamp* stamp(std::string_view key) const;
  bool hasStamps() const;

  ~Record() override;

 protected:
  void onAbsent(std::string_view fieldName) const override;

 private:
  friend class ClientDataDeal;
  Record();
  struct Links;
  Links* links_;
};

/// The node of that name below the start record, or null when one on the way is missing.
Record* getByQuick(const Record* start, std::string_view nodeName);
