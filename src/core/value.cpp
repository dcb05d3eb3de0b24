#include "core/value.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <iterator>
#include <new>
#include <ostream>

#include "core/callback.h"
#include "core/error.h"
#include "core/object.h"

const Value nil;

namespace {

constexpr size_t smallMap = 8;  // up to here a walk over the entries beats an index

size_t indexSize(size_t entries) { return std::bit_ceil(std::max<size_t>(32, entries * 3)); }

TextBlock* newText(std::string_view text) {
  auto* block =
      new (Pool::take(sizeof(TextBlock) + text.size() + 1)) TextBlock{1, static_cast<uint32_t>(text.size())};
  char* data = const_cast<char*>(block->data());
  text.copy(data, text.size());
  data[text.size()] = 0;
  return block;
}

uint32_t mix(uint64_t x) {
  x ^= x >> 32;
  return static_cast<uint32_t>((x * 0x9E3779B97F4A7C15ull) >> 32);
}

[[noreturn]] void wrongKind(const Value& value, const char* wanted) {
  fail(std::string("need ") + wanted + ", got " + value.typeName());
}

/// Moves the entries of a table that has room for one more. In the sanitizers' build alone each addition
/// moves them, so that it finds whoever has held a reference over one.
template <class Entries>
void moveEntries([[maybe_unused]] Entries& entries) {
#ifdef __SANITIZE_ADDRESS__
  constexpr size_t most = 400;  // long tables would take too long
  if (entries.size() == entries.capacity() || entries.size() > most) return;
  Entries moved;
  moved.reserve(entries.capacity());
  std::ranges::move(entries, std::back_inserter(moved));
  entries.swap(moved);
#endif
}

}  // namespace

uint32_t hashText(std::string_view text) {
  const char* p = text.data();
  size_t left = text.size();
  uint64_t h = left;
  auto add = [&](uint64_t word) {
    h = (h ^ word) * 0x9E3779B97F4A7C15ull;
    h ^= h >> 32;
  };
  auto read = [](const char* from, auto word) {
    std::memcpy(&word, from, sizeof word);
    return static_cast<uint64_t>(word);
  };
  for (; left > 8; p += 8, left -= 8) add(read(p, uint64_t()));
  // The rest is read in two pieces that may overlap.
  if (left >= 4)
    add(read(p, uint32_t()) << 32 | read(p + left - 4, uint32_t()));
  else if (left > 0)
    add(read(p, uint8_t()) << 16 | read(p + left / 2, uint8_t()) << 8 | read(p + left - 1, uint8_t()));
  return static_cast<uint32_t>(h);
}

Value SharedTexts::get(std::string_view text) {
  constexpr size_t longest = 32;
  if (text.size() > longest) return text;
  Value& known = known_[hashText(text) % known_.size()];
  if (known != text) known = text;
  return known;
}

// ---- Value

Value::Value(std::string_view text) : type_(Type::Text), hash_(hashText(text)), text_(newText(text)) {}

Value::Value(Table* t) : Value() {
  if (!t) return;
  type_ = Type::Table;
  table_ = t;
  t->retain();
}

Value::Value(Object* o) : Value() {
  if (!o) return;
  type_ = Type::Object;
  object_ = o;
  o->retain();
}

Value::Value(const Callback& f) : Value() {
  if (!f) return;
  type_ = Type::Function;
  function_ = new Callback(f);
}

Value Value::bytes(std::string_view data) {
  Value v(data);
  v.type_ = Type::Bytes;
  return v;
}

void Value::retainOther() const {
  switch (type_) {
    case Type::Bytes:
      ++text_->refs;
      break;
    case Type::Table:
      table_->retain();
      break;
    case Type::Object:
      object_->retain();
      break;
    case Type::Function:
      const_cast<Value*>(this)->function_ = new Callback(*function_);
      break;
    default:
      break;
  }
}

void Value::drop() {
  switch (type_) {
    case Type::Text:
    case Type::Bytes:
      if (--text_->refs == 0) Pool::give(text_, sizeof(TextBlock) + text_->size + 1);
      break;
    case Type::Table:
      table_->release();
      break;
    case Type::Object:
      object_->release();
      break;
    case Type::Function:
      delete function_;
      break;
    default:
      break;
  }
}

const char* Value::typeName() const {
  switch (type_) {
    case Type::Nil:
      return "nil";
    case Type::Boolean:
      return "boolean";
    case Type::Number:
      return "number";
    case Type::Text:
      return "string";
    case Type::Table:
      return "table";
    case Type::Function:
      return "function";
    default:
      return "userdata";
  }
}

bool Value::boolean() const {
  if (!isBoolean()) wrongKind(*this, "boolean");
  return bits_ != 0;
}

double Value::number() const {
  if (!isNumber()) wrongKind(*this, "number");
  return number_;
}

int Value::integer() const {
  if (!isNumber()) wrongKind(*this, "number");
  return integerOr(0);
}

std::string_view Value::text() const {
  if (!isText()) wrongKind(*this, "string");
  return text_->view();
}

std::string_view Value::byteView() const {
  if (!isBytes()) wrongKind(*this, "bytes");
  return text_->view();
}

Table& Value::table() const {
  if (!isTable()) wrongKind(*this, "table");
  return *table_;
}

Object& Value::object() const {
  if (!isObject()) wrongKind(*this, "object");
  return *object_;
}

const Callback& Value::function() const {
  if (!isFunction()) wrongKind(*this, "function");
  return *function_;
}

void Value::notIndexable(const Value& key) const {
  fail("attempt to read [" + key.toText() + "] of a " + typeName() + " value");
}

bool Value::operator==(const Value& o) const {
  if (type_ != o.type_ || hash_ != o.hash_) return false;
  switch (type_) {
    case Type::Nil:
      return true;
    case Type::Boolean:
      return bits_ == o.bits_;
    case Type::Number:
      return number_ == o.number_;
    case Type::Text:
    case Type::Bytes:
      return text_ == o.text_ || text_->view() == o.text_->view();
    case Type::Table:
      return table_ == o.table_;
    case Type::Object:
      return object_ == o.object_;
    case Type::Function:
      return *function_ == *o.function_;
  }
  return false;
}

uint32_t Value::hash() const {
  switch (type_) {
    case Type::Nil:
      return 0;
    case Type::Boolean:
      return bits_ ? 1 : 2;
    case Type::Number:
      return mix(std::hash<double>()(number_));
    case Type::Text:
    case Type::Bytes:
      return hash_;
    case Type::Table:
      return mix(reinterpret_cast<uintptr_t>(table_));
    case Type::Object:
      return mix(reinterpret_cast<uintptr_t>(object_));
    case Type::Function:
      return mix(function_->identity());
  }
  return 0;
}

std::string Value::toText() const {
  char buffer[64];
  switch (type_) {
    case Type::Nil:
      return "nil";
    case Type::Boolean:
      return bits_ ? "true" : "false";
    case Type::Number:
      if (number_ == std::floor(number_) && std::fabs(number_) < 1e15)
        return {buffer, std::to_chars(buffer, buffer + sizeof buffer, static_cast<long long>(number_)).ptr};
      std::snprintf(buffer, sizeof buffer, "%.14g", number_);
      return buffer;
    case Type::Text:
      return std::string(text());
    case Type::Bytes:
      std::snprintf(buffer, sizeof buffer, "bytes: %u", text_->size);
      return buffer;
    default:
      std::snprintf(buffer, sizeof buffer, "%s: %p", typeName(), static_cast<void*>(table_));
      return buffer;
  }
}

Value Value::toNumber() const {
  if (isNumber()) return *this;
  if (!isText()) return nil;
  std::string_view s = text();
  constexpr std::string_view blanks = " \t\r\n";
  size_t from = s.find_first_not_of(blanks);
  if (from == s.npos) return nil;
  s = s.substr(from, s.find_last_not_of(blanks) - from + 1);
  if (s.front() == '+') s.remove_prefix(1);
  double number = 0;
  auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), number);
  if (error != std::errc() || end != s.data() + s.size() || !std::isfinite(number)) return nil;
  return number;
}

// ---- Table

Table::Table(Items items) : list_(std::move(items)) {
  while (!list_.empty() && list_.back().isNil()) list_.pop_back();
  for (const Value& item : list_) listCount_ += !item.isNil();
  growLength();
}

Table::Table(Entries named) : map_(std::move(named)) {
  bool repeats = false;
  if (map_.size() > smallMap) index_.assign(indexSize(map_.size()), -1);
  for (size_t i = 0; i < map_.size(); ++i) {
    const Value& key = map_[i].key;
    size_t first = slotWhere(key.hash_, [&](const Value& k) { return k.hash_ == key.hash_ && k == key; });
    repeats |= first < i;
    if (first < i)
      map_[first].value = std::exchange(map_[i].value, Value());
    else if (!index_.empty())
      index_[freePlace(key)] = static_cast<int32_t>(i);
  }
  for (const Entry& entry : map_) mapCount_ += !entry.value.isNil();
  if (repeats) dropRemoved();
}

Table::~Table() = default;

const Value& Table::getIndex(double index) const {
  if (index >= 1 && index <= static_cast<double>(list_.size())) {
    auto at = static_cast<size_t>(index);
    if (static_cast<double>(at) == index) return list_[at - 1];
  }
  if (map_.empty()) return nil;
  const Value* found = find(Value(index));
  return found ? *found : nil;
}

const Value& Table::getText(std::string_view key) const {
  int slot = slotOfText(key);
  if (slot >= 0 && !map_[slot].value.isNil()) return map_[slot].value;
  onAbsent(key);
  return nil;
}

const Value& Table::getValue(const Value& key) const {
  if (key.isNumber()) return getIndex(key.number_);
  if (const Value* found = find(key)) return *found;
  if (key.isText()) onAbsent(key.text());
  return nil;
}

/// Place in map_ of the key that matches, or -1.
template <class Matches>
int Table::slotWhere(uint32_t hash, Matches matches) const {
  if (index_.empty()) {
    for (size_t i = 0; i < map_.size(); ++i)
      if (matches(map_[i].key)) return static_cast<int>(i);
    return -1;
  }
  size_t mask = index_.size() - 1;
  for (size_t at = hash & mask; index_[at] >= 0; at = (at + 1) & mask)
    if (matches(map_[index_[at]].key)) return index_[at];
  return -1;
}

int Table::slotOfText(std::string_view key) const {
  if (map_.empty()) return -1;
  uint32_t hash = hashText(key);
  return slotWhere(hash,
                   [&](const Value& k) { return k.hash_ == hash && k.isText() && k.text_->view() == key; });
}

int Table::slotOf(const Value& key) const {
  return map_.empty() ? -1 : slotWhere(key.hash(), [&](const Value& k) { return k == key; });
}

const Value* Table::find(const Value& key) const {
  if (key.isNumber() && key.number_ >= 1 && key.number_ <= static_cast<double>(list_.size()) &&
      key.number_ == std::floor(key.number_)) {
    const Value& v = list_[static_cast<size_t>(key.number_) - 1];
    return v.isNil() ? nullptr : &v;
  }
  int slot = slotOf(key);
  return slot < 0 || map_[slot].value.isNil() ? nullptr : &map_[slot].value;
}

void Table::setText(std::string_view key, Value value) {
  int slot = slotOfText(key);
  if (slot >= 0)
    setSlot(slot, std::move(value));
  else if (!value.isNil())
    addToMap(Value(key), std::move(value));
}

void Table::setValue(const Value& key, Value value) {
  check(!key.isNil(), "a table key can't be nil");
  if (key.isNumber()) {
    check(!std::isnan(key.number_), "a table key can't be NaN");
    double n = key.number_;
    if (n >= 1 && n <= static_cast<double>(list_.size()) + 1 && n == std::floor(n)) {
      setList(static_cast<size_t>(n) - 1, std::move(value));
      return;
    }
  }
  int slot = slotOf(key);
  if (slot >= 0)
    setSlot(slot, std::move(value));
  else if (!value.isNil())
    addToMap(key, std::move(value));
}

void Table::setList(size_t at, Value value) {
  if (at == list_.size()) {
    if (value.isNil()) return;
    moveEntries(list_);
    list_.push_back(std::move(value));
    ++listCount_;
    if (mapCount_) adoptFromMap();
    growLength();
    return;
  }
  listCount_ += static_cast<int>(!value.isNil()) - static_cast<int>(!list_[at].isNil());
  std::swap(list_[at], value);  // the old value dies only after the list is whole again
  while (!list_.empty() && list_.back().isNil()) list_.pop_back();
  if (at >= list_.size() || list_[at].isNil()) length_ = std::min(length_, static_cast<int>(at));
  growLength();
}

/// The entry just appended may have closed the gap to others that wait in the map.
void Table::adoptFromMap() {
  while (mapCount_) {
    Value next(list_.size() + 1);
    int slot = slotOf(next);
    if (slot < 0 || map_[slot].value.isNil()) return;
    list_.push_back(std::exchange(map_[slot].value, Value()));
    ++listCount_;
    --mapCount_;
  }
}

void Table::setSlot(int slot, Value value) {
  Value& old = map_[slot].value;
  mapCount_ += static_cast<int>(!value.isNil()) - static_cast<int>(!old.isNil());
  std::swap(old, value);
}

void Table::addToMap(Value key, Value value) {
  if (key.isText()) onAdd(key.text());
  if (map_.size() == map_.capacity() && static_cast<size_t>(mapCount_) < map_.size()) dropRemoved();
  if (!index_.empty()) index_[freePlace(key)] = static_cast<int32_t>(map_.size());
  moveEntries(map_);
  map_.push_back({std::move(key), std::move(value)});
  ++mapCount_;
  if (index_.empty() ? map_.size() > smallMap : map_.size() * 2 > index_.size()) rebuildIndex();
}

/// Chance never makes a long row of taken places. Keys that were chosen for it would make every step slow.
size_t Table::freePlace(const Value& key) const {
  constexpr size_t longestRow = 256;
  const size_t mask = index_.size() - 1, hash = key.hash();
  for (size_t step = 0; step < longestRow; ++step)
    if (index_[(hash + step) & mask] < 0) return (hash + step) & mask;
  fail("too many keys of a table have one hash");
}

void Table::dropRemoved() {
  std::erase_if(map_, [](const Entry& e) { return e.value.isNil(); });
  index_.clear();
  if (map_.size() > smallMap) rebuildIndex();
}

void Table::rebuildIndex() {
  index_.assign(indexSize(map_.size()), -1);
  for (size_t i = 0; i < map_.size(); ++i) index_[freePlace(map_[i].key)] = static_cast<int32_t>(i);
}

void Table::clear() {
  auto list = std::exchange(list_, {});
  auto map = std::exchange(map_, {});
  index_.clear();
  length_ = listCount_ = mapCount_ = 0;
}

void Table::growLength() {
  while (length_ < std::ssize(list_) && !list_[length_].isNil()) ++length_;
}

void Table::insertAt(int index, Value value) {
  int n = length();
  check(index >= 1 && index <= n + 1, "insertAt outside the list");
  for (int i = n; i >= index; --i) set(Value(i + 1), get(i));
  set(Value(index), std::move(value));
}

Value Table::removeAt(int index) {
  int n = length();
  if (index < 1 || index > n) return nil;
  Value removed = get(index);
  for (int i = index; i < n; ++i) set(Value(i), get(i + 1));
  set(Value(n), nil);
  return removed;
}

Table::Entry Table::Iterator::operator*() const {
  if (inList_) return {Value(listAt_ + 1), table_->list_[listAt_]};
  return table_->map_[mapAt_];
}

void Table::Iterator::settle() {
  while (inList_ && listAt_ < table_->list_.size() && table_->list_[listAt_].isNil()) ++listAt_;
  inList_ = inList_ && listAt_ < table_->list_.size();
  if (inList_) return;
  while (mapAt_ < table_->map_.size() && table_->map_[mapAt_].value.isNil()) ++mapAt_;
}

Ref<Table> table(std::initializer_list<std::pair<Value, Value>> entries) {
  auto result = make<Table>();
  for (const auto& [key, value] : entries) result->set(key, value);
  return result;
}

Ref<Table> list(std::initializer_list<Value> entries) {
  auto result = make<Table>();
  int at = 0;
  for (const Value& value : entries) result->set(Value(++at), value);
  return result;
}

void StrictTable::onAbsent(std::string_view name) const {
  if (std::find(names_.begin(), names_.end(), name) == names_.end())
    fail("no entry is called '" + std::string(name) + "'");
}

namespace {
void print(std::ostream& out, const Value& value, int depth) {
  constexpr int deepest = 4;  // tables may hold themselves
  if (value.isText()) {
    out << '"' << value.text() << '"';
  } else if (!value.isTable() || depth == deepest) {
    out << value.toText();
  } else {
    const char* gap = "";
    out << '{';
    for (const auto& [key, entry] : value.table()) {
      print(out << std::exchange(gap, ", "), key, deepest);
      print(out << ": ", entry, depth + 1);
    }
    out << '}';
  }
}
}  // namespace

std::ostream& print(std::ostream& out, const Value& value) {
  print(out, value, 0);
  return out;
}
