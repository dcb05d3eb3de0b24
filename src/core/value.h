// Dynamic data: messages, records, save files, JSON and server rows are all made of Value and Table.
// An absent entry is nil, which differs from false, 0 and the empty text.
#pragma once

#include <algorithm>
#include <concepts>
#include <initializer_list>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/pool.h"
#include "core/ref.h"

class Callback;
class Object;
class Table;

/// The characters of a text value; they are shared and never change.
struct TextBlock {
  uint32_t refs;
  uint32_t size;
  const char* data() const { return reinterpret_cast<const char*>(this + 1); }
  std::string_view view() const { return {data(), size}; }
};

class Value {
 public:
  enum class Type : uint8_t { Nil, Boolean, Number, Text, Bytes, Table, Object, Function };

  Value() : bits_(0) {}
  Value(std::nullptr_t) : Value() {}
  template <std::same_as<bool> B>
  Value(B b) : type_(Type::Boolean), bits_(b) {}
  template <class N>
  requires(std::is_arithmetic_v<N> && !std::same_as<N, bool>) || std::is_enum_v<N> Value(N n)
      : type_(Type::Number),
  number_(static_cast<double>(n)) {}
  Value(std::string_view text);
  Value(const char* text) : Value(std::string_view(text)) {}
  Value(const std::string& text) : Value(std::string_view(text)) {}
  template <std::derived_from<Shared> T>
  Value(const Ref<T>& shared) : Value(shared.get()) {}
  Value(Table* table);
  Value(Object* object);
  Value(const Callback& function);
  /// Makes a value of raw bytes, as the server sends them. Bytes are never shown or stored as text.
  static Value bytes(std::string_view data);

  Value(const Value& o) : type_(o.type_), hash_(o.hash_), bits_(o.bits_) { retain(); }
  Value(Value&& o) noexcept
      : type_(std::exchange(o.type_, Type::Nil)), hash_(std::exchange(o.hash_, 0)), bits_(o.bits_) {}
  ~Value() { release(); }
  Value& operator=(const Value& o) { return *this = Value(o); }
  Value& operator=(Value&& o) noexcept {
    std::swap(type_, o.type_);
    std::swap(hash_, o.hash_);
    std::swap(bits_, o.bits_);
    return *this;
  }

  Type type() const { return type_; }
  /// Gives the type's name: "nil", "boolean", "number", "string", "table", "userdata" (objects and bytes) or
  /// "function".
  const char* typeName() const;
  bool isNil() const { return type_ == Type::Nil; }
  bool isBoolean() const { return type_ == Type::Boolean; }
  bool isNumber() const { return type_ == Type::Number; }
  bool isText() const { return type_ == Type::Text; }
  bool isBytes() const { return type_ == Type::Bytes; }
  bool isTable() const { return type_ == Type::Table; }
  bool isObject() const { return type_ == Type::Object; }
  bool isFunction() const { return type_ == Type::Function; }
  /// Tells whether the value is neither nil nor false.
  bool truthy() const { return isBoolean() ? bits_ != 0 : !isNil(); }

  // These raise a ScriptError when the value is of another kind.
  bool boolean() const;
  double number() const;
  int integer() const;
  std::string_view text() const;
  std::string_view byteView() const;
  Table& table() const;
  Object& object() const;
  const Callback& function() const;

  // These give the fallback when the value is of another kind.
  bool booleanOr(bool fallback) const { return isBoolean() ? bits_ != 0 : fallback; }
  double numberOr(double fallback) const { return isNumber() ? number_ : fallback; }
  int integerOr(int fallback) const;
  std::string textOr(std::string_view fallback) const { return std::string(isText() ? text() : fallback); }
  Table* tableOrNull() const { return isTable() ? table_ : nullptr; }
  std::span<const Value> itemsOrNone() const;
  Object* objectOrNull() const { return isObject() ? object_ : nullptr; }

  /// Gives the table's entry for a key, or nil when there is none. Indexing anything but a table is a script
  /// error.
  template <class K>
  const Value& operator[](const K& key) const {
    return indexed(key).get(key);
  }

  /// Compares numbers and texts by content, tables, objects and functions by identity.
  bool operator==(const Value& o) const;
  /// Compares with a text, without making a value of it.
  template <std::convertible_to<std::string_view> T>
  bool operator==(const T& text) const {
    return isText() && text_->view() == std::string_view(text);
  }
  uint32_t hash() const;

  /// Converts the value to text. A number takes its shortest form ("3", "0.5"); a table, object or function
  /// gives its identity.
  std::string toText() const;
  /// Converts a number or a numeric text to a number. Anything else gives nil.
  Value toNumber() const;

 private:
  friend class Table;
  template <class K>
  const Table& indexed(const K& key) const {
    if (!isTable()) [[unlikely]]
      notIndexable(Value(key));
    return *table_;
  }
  [[noreturn]] void notIndexable(const Value& key) const;
  bool isSameBlock(const Value& o) const { return type_ == o.type_ && bits_ == o.bits_; }
  void retain() const {
    if (isText())
      ++text_->refs;
    else if (type_ > Type::Text)
      retainOther();
  }
  void retainOther() const;
  void release() {
    if (isText() && text_->refs > 1)
      --text_->refs;
    else if (type_ >= Type::Text)
      drop();
  }
  void drop();

  Type type_ = Type::Nil;
  uint32_t hash_ = 0;  // of texts and bytes: most unequal names are told apart by it
  union {
    uint64_t bits_;
    double number_;
    TextBlock* text_;
    Table* table_;
    Object* object_;
    Callback* function_;
  };
};

extern const Value nil;

/// A container that is both a list and a map. Entries 1, 2, 3 ... stand in a list; all others keep the order
/// in which they came.
class Table : public Shared {
 public:
  struct Entry {
    Value key;
    Value value;
  };
  using Items = std::vector<Value, Pool::Allocator<Value>>;
  using Entries = std::vector<Entry, Pool::Allocator<Entry>>;

  Table() = default;
  /// Makes a list of these values; a nil one leaves a gap.
  explicit Table(Items items);
  /// Makes a map of entries with text keys. Of equal keys the last one counts.
  explicit Table(Entries named);
  ~Table() override;

  /// Gives the value for a key, or nil when there is none.
  template <class K>
  const Value& get(const K& key) const {
    if constexpr (isName<K>)
      return getText(key);
    else if constexpr (std::is_arithmetic_v<K> && !std::same_as<K, bool>)
      return getIndex(static_cast<double>(key));
    else
      return getValue(key);
  }
  template <class K>
  const Value& operator[](const K& key) const {
    return get(key);
  }
  bool has(const Value& key) const { return find(key) != nullptr; }
  /// Looks a name up like get, but tries the given place first. This is quick for tables copied from one
  /// model.
  const Value& getAtPlace(size_t place, const Value& name) const {
    if (place < map_.size() && map_[place].key.isSameBlock(name) && !map_[place].value.isNil())
      return map_[place].value;
    return getValue(name);
  }

  /// Sets the value for a key. Nil removes the entry.
  template <class K>
  void set(const K& key, Value value) {
    if constexpr (isName<K>)
      setText(key, std::move(value));
    else
      setValue(key, std::move(value));
  }
  void remove(const Value& key) { set(key, nil); }
  /// Makes room at once for that many list items and other entries.
  void reserve(size_t items, size_t others) {
    list_.reserve(items);
    map_.reserve(others);
  }
  void clear();

  /// Gives the length of the list: the n for which entries 1 to n are all present.
  int length() const { return length_; }
  /// Adds a value to the end of the list.
  void append(Value value) { set(Value(length() + 1), std::move(value)); }
  /// Gives a view of the entries 1 to length(). Any change of the table invalidates it.
  std::span<const Value> items() const { return {list_.data(), static_cast<size_t>(length())}; }
  /// These insert or remove a list entry, and shift the entries behind it.
  void insertAt(int index, Value value);
  Value removeAt(int index);
  /// Counts all entries, in the list and in the map.
  int count() const { return listCount_ + mapCount_; }
  bool empty() const { return count() == 0; }
  /// Sorts the entries 1 to length().
  template <class Less>
  void sort(Less less) {
    sortRange(list_.data(), list_.data() + length(), less);
  }

  /// Visits the list in order, then the others in order of coming. Entries may be removed or changed
  /// during the walk; whether an added one is still met is open.
  class Iterator {
   public:
    explicit Iterator(const Table* table) : table_(table) { settle(); }
    Entry operator*() const;
    Iterator& operator++() {
      ++(inList_ ? listAt_ : mapAt_);
      settle();
      return *this;
    }
    bool operator!=(std::nullptr_t) const { return inList_ || mapAt_ < table_->map_.size(); }

   private:
    void settle();
    const Table* table_;
    size_t listAt_ = 0;
    size_t mapAt_ = 0;
    bool inList_ = true;
  };
  Iterator begin() const { return Iterator(this); }
  std::nullptr_t end() const { return nullptr; }

 protected:
  /// Is called when a text key is looked up and absent. Tables with a fixed set of names raise when the name
  /// is not among them.
  virtual void onAbsent(std::string_view) const {}
  /// Is called before a text key is added.
  virtual void onAdd(std::string_view) const {}
  /// Finds the value for a key without calling onAbsent. Gives null when there is none.
  const Value* find(const Value& key) const;

  /// Copies a model table that already holds every name, for making many tables alike.
  /// Names whose value the model has removed keep their place.
  explicit Table(const Table& model)
      : list_(model.list_),
        map_(model.map_),
        index_(model.index_),
        length_(model.length_),
        listCount_(model.listCount_),
        mapCount_(model.mapCount_) {}
  /// Sets an entry by its place in the model, counted from 0. It is valid only until a new key is added.
  void setAtPlace(size_t place, Value value) { setSlot(static_cast<int>(place), std::move(value)); }

 private:
  template <class K>
  static constexpr bool isName = std::convertible_to<const K&, std::string_view>;
  const Value& getText(std::string_view key) const;
  const Value& getValue(const Value& key) const;
  void setText(std::string_view key, Value value);
  void setValue(const Value& key, Value value);
  template <class Matches>
  int slotWhere(uint32_t hash, Matches matches) const;
  int slotOfText(std::string_view key) const;
  int slotOf(const Value& key) const;
  const Value& getIndex(double index) const;
  void setList(size_t at, Value value);
  void setSlot(int slot, Value value);
  void addToMap(Value key, Value value);
  void adoptFromMap();
  void dropRemoved();
  void rebuildIndex();
  size_t freePlace(const Value& key) const;
  void growLength();
  template <class Less>
  static void sortRange(Value* first, Value* last, Less less);

  Items list_;                  // entry i stands at i - 1; the last one is never nil
  Entries map_;                 // removed entries keep their place with a nil value until a rebuild
  std::vector<int32_t> index_;  // open addressing over map_; unused while map_ is small
  int length_ = 0;
  int listCount_ = 0;
  int mapCount_ = 0;
};

/// table({{"nId", 5}, {"sName", "x"}}) and list({1, 2, 3}) build tables; nil entries are left out.
Ref<Table> table(std::initializer_list<std::pair<Value, Value>> entries = {});
Ref<Table> list(std::initializer_list<Value> entries = {});
template <class Range>
Ref<Table> listOf(const Range& range) {
  auto result = make<Table>();
  for (const auto& item : range) result->append(Value(item));
  return result;
}

uint32_t hashText(std::string_view text);

/// A cache that lets parsers share one copy of the texts that repeat from row to row.
class SharedTexts {
 public:
  Value get(std::string_view text);

 private:
  std::vector<Value> known_ = std::vector<Value>(256);
};

inline std::span<const Value> Value::itemsOrNone() const {
  return isTable() ? table_->items() : std::span<const Value>();
}

/// Rounds down and keeps within the range, quicker than floor.
inline int Value::integerOr(int fallback) const {
  if (!isNumber() || number_ != number_) return fallback;
  constexpr double low = -2147483648.0, high = 2147483647.0;
  const int whole = static_cast<int>(std::clamp(number_, low, high));
  return whole - (whole > number_ && number_ > low);
}

template <class Less>
void Table::sortRange(Value* first, Value* last, Less less) {
  std::stable_sort(first, last, less);
}

/// A table with a fixed set of names: reading or writing any other name is a script error, so a misspelt one
/// never reads as absent.
class StrictTable : public Table {
 public:
  /// Makes an empty table for these names, which must outlive it.
  explicit StrictTable(const std::vector<std::string_view>& names) : names_(names) {}

 protected:
  void onAbsent(std::string_view name) const override;
  void onAdd(std::string_view name) const override { onAbsent(name); }

 private:
  const std::vector<std::string_view>& names_;
};

/// Writes a value for a reader, tables with their entries: {1: "a", "b": 2}.
std::ostream& print(std::ostream& out, const Value& value);
/// Prints a value. Types that merely convert to one don't match this overload.
std::ostream& operator<<(std::ostream& out, const std::same_as<Value> auto& value) {
  return print(out, value);
}
