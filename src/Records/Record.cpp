/*
 * Builds trees of typed tables and notes at their root when members change. Data enters through
 * fill and build, which follow the class declaration and turn children and list elements into new
 * records linked to their holder; PreList elements stay plain. A write finds the member's
 * declaration, builds the new value, unlinks what it displaces and calls changed, which stamps the
 * way up to the root. Stamps therefore live in the topmost record, and a record cut off from its
 * holder becomes a root itself.
 */
#include "Records/Record.h"

#include <algorithm>

#include "Records/RecordSchema.h"
#include "core/error.h"
#include "platform/device/clock.h"

using Kind = RecordMember::Kind;

/// All that one operation builds and stamps carries the same time.
struct Record::Change {
  Stamp now;
  Record* root = nullptr;            // where the built records leave stamps of their own; null: nowhere
  bool elementsLeaveStamps = false;  // records inside lists do so too
};

namespace {

Record::Stamp now() { return {static_cast<double>(Clock::seconds()), Clock::processor()}; }

std::string argument(std::string_view name, const Value& value, std::string_view requirement) {
  return "<<" + std::string(name) + "[value=" + value.toText() + ",type=" + value.typeName() + "] " +
         std::string(requirement) + ">>";
}

void checkType(const RecordMember& member, const Value& value) {
  // Nil passes because it removes a member, and a member declared with type Nil takes any value.
  if (value.isNil() || value.type() == member.type || member.type == Value::Type::Nil) return;
  fail(member.key + ": " + argument("tData", value, "need " + std::string(member.typeName)));
}

const RecordMember& declared(const RecordClass& one, std::string_view key, const char* operation) {
  const RecordMember* found = one.byKey.find(key);
  if (!found) [[unlikely]]
    fail(one.name + ":" + operation + " " + argument("sKey", key, "is not define"));
  return *found;
}

// Keys 1, 2 and 4 are three entries but no run from 1 to 3, so that list has a gap. An empty list
// has none.
bool withoutGaps(const Table& list) { return list.length() == list.count(); }

/// Numbers in order, then texts.
bool keyLess(const Table::Entry& a, const Table::Entry& b) {
  if (a.key.isNumber() && b.key.isNumber()) return a.key.number() < b.key.number();
  if (a.key.isText() && b.key.isText()) return a.key.text() < b.key.text();
  return a.key.isNumber() && !b.key.isNumber();
}

std::vector<Table::Entry> entriesOf(const Table& list, bool byIndex) {
  std::vector<Table::Entry> entries;
  entries.reserve(list.count());
  for (auto entry : list) entries.push_back(std::move(entry));
  // A gapped list is sorted so that its elements get their new indexes in the order of the old
  // ones. Lists with a key field take their places from the elements, so order doesn't matter
  // there.
  if (byIndex && !withoutGaps(list)) std::ranges::stable_sort(entries, keyLess);
  return entries;
}

double lastIndex(const Table& list) {
  if (withoutGaps(list)) return list.length();
  // Keys 1, 2 and 5 give 5, so the next element goes to 6. Starting from the count, 3, would let
  // later elements run into key 5. Text keys count as 0.
  double last = 0;
  for (const auto& [key, element] : list) last = std::max(last, key.numberOr(0));
  return last;
}

/// The current members with the new ones laid over them.
Ref<Table> laidOver(const Table& current, const Table& data) {
  auto result = make<Table>();
  for (const auto& [field, value] : data) result->set(field, value);
  for (const auto& [field, value] : current)
    if (!data.has(field)) result->set(field, value);
  return result;
}

Value plain(const Value& value) {
  Table* stored = value.tableOrNull();
  if (!stored) return value;
  // A record goes through copy, which leaves PreList values as they are. Other tables are rebuilt
  // down to the records nested in them.
  if (const Record* record = Record::from(value)) return record->copy();
  auto list = make<Table>();
  for (const auto& [key, element] : *stored) list->set(key, plain(element));
  return list;
}

}  // namespace

Record::Record(const RecordClass& recordClass, const RecordMember* member, Record* parent, double time)
    : class_(recordClass), member_(member), parent_(parent), time_(time) {}

Ref<Record> Record::create(std::string_view className, const Ref<Table>& data) {
  const RecordClass* found = recordSchema().classByName.find(className);
  if (!found) fail("no record class is called '" + std::string(className) + "'");
  const Stamp time = now();
  Ref<Record> record(new Record(*found, nullptr, nullptr, time.time));
  if (!record->class_.members.empty()) record->own_ = time;
  // The new record is its own root, so the stamps of everything built below it land here. Even
  // without data, fill marks the stamped members of its class.
  record->fill(data ? *data : *table(), {time, record.get()});
  return record;
}

// ---- Reading

const Value& Record::get(std::string_view memberKey) const {
  const RecordMember& one = member(memberKey, "get");
  // The elements of a PreList are plain tables; getPreListValue is the way to get one as a record.
  check(one.kind != Kind::PreList, "type is pretablelist,need use getPreListValue()");
  return stored(one);
}

Record* Record::child(std::string_view memberKey) const {
  return from(stored(childMember(memberKey, "child")));
}

Value Record::getWithOutCrypt(std::string_view memberKey) const { return plain(get(memberKey)); }

Ref<Table> Record::copy(const std::vector<std::string>& notMembers) const {
  auto result = make<Table>();
  for (const auto& [field, value] : *this) {
    const RecordMember* one = class_.byField.find(field.text());
    // fill and set store under declared fields only, so the result is used unchecked. notMembers
    // holds member keys, while the copy is keyed by field names.
    if (std::ranges::find(notMembers, one->key) != notMembers.end()) continue;
    result->set(field, one->kind == Kind::PreList ? value : plain(value));
  }
  return result;
}

Value Record::getPreListValue(std::string_view memberKey, const Value& key) {
  const RecordMember& one = member(memberKey, "getPreListValue");
  const Value& list = stored(one);
  if (one.kind != Kind::PreList || key.isNil()) return list;
  const Value& element = list.isNil() ? nil : list[key];
  if (element.isNil()) fail("tTmpData[" + key.toText() + "] is nil");
  // The copy takes this record's time and leaves no stamps while it is built. It does have this
  // record as its holder, so a set on it stamps the root at once, before replaceData puts it into
  // the list.
  return buildRecord(one, element.table(), {{time_, 0}});
}

const std::string& Record::getRecordName() const { return member_ ? member_->key : class_.name; }

const RecordMember& Record::member(std::string_view key, const char* operation) const {
  return declared(class_, key, operation);
}

const RecordMember& Record::childMember(std::string_view key, const char* operation) const {
  const RecordMember& one = member(key, operation);
  if (one.kind != Kind::Child)
    fail(class_.name + ":" + operation + " " + argument("sKey", key, "is no child"));
  return one;
}

const RecordMember& Record::listMember(std::string_view key, const char* operation) const {
  const RecordMember& one = member(key, operation);
  if (!one.isList()) fail(class_.name + ":" + operation + " " + argument("sKeyIn", key, "is not tablelist"));
  return one;
}

const Value& Record::stored(const RecordMember& member) const {
  // The reference can point into the table, so set takes a copy of the value before it overwrites
  // the member.
  const Value* found = find(member.field);
  return found ? *found : nil;
}

void Record::onAbsent(std::string_view fieldName) const {
  // A declared field that was never set passes quietly; only an undeclared name fails.
  if (!class_.byField.find(fieldName)) fail(class_.name + " has no field '" + std::string(fieldName) + "'");
}

// ---- Building

void Record::fill(const Table& data, const Change& change) {
  // Marks every stamped member of the class, also those that the data lacks, since a new record
  // replaces them all.
  if (change.root)
    for (const RecordMember* one : class_.stamped) change.root->mark(*one, change.now);
  reserve(0, data.count());
  // Undeclared fields and keys that aren't texts are skipped without an error, unlike an unknown
  // key in set.
  for (const auto& [field, value] : data)
    if (const RecordMember* one = field.isText() ? class_.byField.find(field.text(), field.hash()) : nullptr)
      Table::set(one->field, build(*one, value, change));
}

/// The value as it is stored under the member; an empty table is none.
Value Record::build(const RecordMember& member, const Value& value, const Change& change) {
  // Children and lists are checked at each build, plain members only when the switch is on.
  if (member.kind != Kind::Plain || checksPlainMembers()) checkType(member, value);
  if (member.kind == Kind::Plain) return value;
  const Table* data = value.tableOrNull();
  // An empty table counts as no value, but an empty record is still built as a child.
  if (!data || (data->empty() && !from(value))) return nil;
  if (member.kind == Kind::Child) return buildRecord(member, *data, change);
  auto list = make<Table>();
  addElements(member, *list, *data, change);
  return list;
}

Ref<Record> Record::buildRecord(const RecordMember& member, const Table& data, const Change& change) {
  if (!member.child) fail("the record class " + member.childName + " is not declared");
  // A record given as data is not linked in itself; its members are built anew under this holder.
  // The holder is set before the caller stores the record, and detach clears it when the record is
  // displaced.
  Ref<Record> record(new Record(*member.child, &member, this, change.now.time));
  record->fill(data, change);
  return record;
}

Value Record::buildElement(const RecordMember& member, const Value& element, const Change& change) {
  if (member.kind == Kind::List) return buildRecord(member, element.table(), change);
  // A record put into a PreList is turned back into a plain table, while a plain element goes in
  // as it is, without a copy.
  return from(element) ? Value(from(element)->copy()) : element;
}

/// Behind the last index, or under the value of the list's key field. Notes for each input key where its
/// element went.
void Record::addElements(const RecordMember& member, Table& list, const Table& elements, const Change& change,
                         Table* places) {
  const bool byIndex = member.keyField.isNil();
  // Without a root, the elements built below mark nothing. Only insertList asks for their stamps;
  // a list built by set or create is stamped through its own member.
  const Change inside = change.elementsLeaveStamps ? change : Change{change.now};
  double next = byIndex ? lastIndex(list) + 1 : 0;
  for (const auto& [inputKey, element] : entriesOf(elements, byIndex)) {
    if (!element.isTable())
      fail(member.key + "[" + inputKey.toText() + "]: " + argument("DataIn", element, "need table"));
    // By index, input keys 3 and 7 added to a list ending at 5 go to 6 and 7, and places notes 3
    // to 6 and 7 to 7. With a key field, the element's own value decides, so a later element of
    // the same key replaces the earlier one.
    const Value place = byIndex ? Value(next++) : element[member.keyField];
    if (place.isNil()) fail(member.key + ": <<tItemOne[" + member.keyField.toText() + "] is nil>>");
    // Building comes before detaching, so an element that fails to build leaves the old one in
    // place and linked.
    Value built = buildElement(member, element, inside);
    detach(list.get(place));
    list.set(place, std::move(built));
    if (places) places->set(inputKey, place);
  }
}

/// What leaves the tree has no holder any more.
void Record::detach(const Value& value) {
  if (Record* record = from(value)) {
    // Otherwise a later change to the removed record would still stamp the tree it left. Records
    // deeper down keep their holder, so the removed part stays whole with this record as its root.
    record->parent_ = nullptr;
  } else if (const Table* list = value.tableOrNull()) {
    for (const auto& [key, element] : *list)
      if (Record* record = from(element)) record->parent_ = nullptr;
  }
}

// ---- Writing

void Record::set(std::string_view memberKey, const Value& value, bool cover) {
  const RecordMember& one = member(memberKey, "set");
  // Checked here for plain members too, whatever checksPlainMembers says, because they skip build.
  checkType(one, value);
  if (cover && one.isList())
    fail(class_.name + ":set " + argument("sNewType", "setCover", "cannot setCover"));
  if (one.kind == Kind::Plain) {
    Table::set(one.field, value);
    return changed(one, now());
  }
  const Change change{now(), &root()};
  // Holds on to the old value: it is needed for the merge and for detach after the member has been
  // overwritten.
  const Value current = stored(one);
  // Fields a=1, b=2 covered with b=3 become a=1, b=3. An empty value still removes the child, even
  // with cover.
  const bool keepsMore = cover && current.isTable() && value.isTable() && !value.table().empty();
  Table::set(one.field, build(one, keepsMore ? laidOver(current.table(), value.table()) : value, change));
  detach(current);
  changed(one, change.now);
}

void Record::setIn(std::string_view childKey, std::string_view memberKey, const Value& value) {
  const RecordMember& holder = childMember(childKey, "setIn");
  if (Record* current = from(stored(holder))) return current->set(memberKey, value);
  if (!holder.child) fail("the record class " + holder.childName + " is not declared");
  const RecordMember& one = declared(*holder.child, memberKey, "setIn");
  // The check is made here because build may skip plain members. The new table uses the field
  // name, since fill looks members up by field and would pass over a member key.
  checkType(one, value);
  set(childKey, table({{one.field, value}}));
}

Ref<Table> Record::insertList(std::string_view memberKey, const Ref<Table>& elements) {
  const RecordMember& one = listMember(memberKey, "insertList");
  const Change change{now(), &root(), true};
  auto places = make<Table>();
  if (elements && !elements->empty()) {
    // The list is made only when there is something to add. Null or empty input stores nothing,
    // but the member is stamped all the same.
    if (stored(one).isNil()) Table::set(one.field, make<Table>());
    addElements(one, stored(one).table(), *elements, change, places.get());
  }
  changed(one, change.now);
  return places;
}

void Record::reSortList(std::string_view memberKey) {
  const RecordMember& one = listMember(memberKey, "reSortList");
  if (!one.keyField.isNil()) fail(argument("only sKeyIn", memberKey, "is index can be reSort"));
  Table* list = stored(one).tableOrNull();
  if (!list || withoutGaps(*list)) return;
  // The copied entries keep the elements alive through the clear. Keys 2, 5 and 9 become 1, 2 and
  // 3 in that order; elements under text keys follow at the end.
  const auto entries = entriesOf(*list, true);
  list->clear();
  for (const auto& entry : entries) list->append(entry.value);
  changed(one, now());
}

void Record::removeData(std::string_view memberKey, const std::vector<Value>& keys) {
  const RecordMember& one = listMember(memberKey, "removeData");
  Table* list = stored(one).tableOrNull();
  if (!list) return;
  const int before = list->count();
  for (const Value& key : keys) {
    detach(list->get(key));
    list->remove(key);
  }
  // Keys that weren't in the list cause no stamp. The other indexes don't move, so a list kept by
  // index may have gaps until reSortList is called.
  if (list->count() < before) changed(one, now());
}

void Record::replaceData(std::string_view memberKey, const Value& key, const Ref<Table>& element) {
  const RecordMember& one = listMember(memberKey, "replaceData");
  if (one.keyField.isNil() && !key.isNumber())
    fail(class_.name + ":replaceData " + argument("sKeyValue", key, "need number"));
  const Change change{now(), &root()};
  if (Table* list = stored(one).tableOrNull()) {
    // Null builds nil, which removes the entry. The given key decides the place; it isn't compared
    // with the element's key field.
    Value built = element ? buildElement(one, element, change) : nil;
    detach(list->get(key));
    list->set(key, std::move(built));
  }
  changed(one, change.now);
}

// ---- Change stamps

Record& Record::root() {
  // The link to the holder is weak, so a record that outlives its holder also counts as a root.
  Record* top = this;
  while (Record* parent = top->parent_.get()) top = parent;
  return *top;
}

void Record::mark(const RecordMember& member, const Stamp& now) {
  if (member.stamp < 0) return;
  // Slots are numbered across the whole schema, not per class, so one array at the root serves the
  // entire tree. It is made at the first mark, and other records need none.
  if (stamps_.empty()) stamps_.resize(recordSchema().stampCount);
  stamps_[member.stamp] = now;
}

/// Stamps the member, the records above it that their holders declare stamped, and the root.
void Record::changed(const RecordMember& member, const Stamp& now) {
  Record& top = root();
  top.mark(member, now);
  // Stops before the root, which has no member_ when it was built on its own. Holders whose member
  // isn't stamped are passed over and keep their old time, but the root takes the new time at each
  // change.
  for (Record* at = this; at != &top; at = at->getParentNode()) {
    if (at->member_->stamp < 0) continue;
    top.mark(*at->member_, now);
    at->time_ = now.time;
  }
  top.own_ = now;
  top.time_ = now.time;
}

const Record::Stamp* Record::stamp(std::string_view key) const {
  // own_ is set on roots, so a record inside a tree gives null here. One that was detached starts
  // to answer after its first change.
  if (!own_) return nullptr;
  if (key == getRecordName()) return &*own_;
  const RecordMember* member = recordSchema().stamped.find(key);
  if (!member || stamps_.empty() || !stamps_[member->stamp]) return nullptr;
  return &*stamps_[member->stamp];
}

// ---- Quick paths

/// The child or list of that name, or null when one on the way is missing.
Table* Record::reach(std::string_view nodeName, bool isList) {
  const QuickPath* path = recordSchema().pathByName.find(nodeName);
  if (!path) fail("getByQuick <<sKey[" + std::string(nodeName) + "] not define>>");
  const auto& steps = path->steps;
  // A path without steps leads to the top record itself, so it can't be asked for as a list.
  check(isList == (!steps.empty() && steps.back()->isList()),
        "getByQuick is for records, getListByQuick for lists");
  auto step = steps.begin();
  if (getRecordName() != path->top->name) {
    // A start below the top enters the path behind its own step: with steps a, b, c, a record
    // hanging under b goes on with c. One hanging under c has no step left and is itself the
    // result.
    step = std::ranges::find(steps, getRecordName(), &RecordMember::key);
    if (step == steps.end()) fail("getByQuick <<tData.sRecordName[" + getRecordName() + "] cannot find>>");
    ++step;
  }
  Table* at = this;
  for (; at && step != steps.end(); ++step) {
    // A list is no record, so a path that goes on behind a list ends in null.
    const Record* holder = from(at);
    at = holder ? holder->stored(**step).tableOrNull() : nullptr;
  }
  return at;
}

// A null start gives null, so lookups can be chained without a check in between.
Record* getByQuick(Record* start, std::string_view nodeName) {
  return start ? Record::from(start->reach(nodeName, false)) : nullptr;
}

Table* getListByQuick(Record* start, std::string_view listName) {
  return start ? start->reach(listName, true) : nullptr;
}
