/*
 * Decides which kinds of debug output are on and writes them: plain lines, timed steps and nested
 * dumps of tables. isPrinted() holds the decision and print() doesn't repeat it, so callers of
 * print() have to ask first; PrintTableEx() asks by itself. The switches combine debug mode,
 * debug.conf and project.conf and are settled at the first question, except for specialPrint,
 * which can change at any time.
 */
#include "Global/Debug/DebugUnit.h"

#include <algorithm>
#include <array>
#include <optional>
#include <set>

#include "Global/Config/Config.h"
#include "Global/Debug/ByHand.h"
#include "Global/Text/Text.h"
#include "Records/Record.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"

namespace {

bool specialPrint = false;
// When the last step line was written; none before the first one.
std::optional<double> lastStep;

// ---- switches

/// What is asked for while the answer is still being found (the sources log, too) gets a no.
template <class Ask>
bool settled(std::optional<bool>& answer, Ask ask) {
  // The no is stored before asking, so a question from inside ask() returns instead of recursing
  // without end. A plain static initialiser would not do, as entering it again from within is
  // undefined. If ask() raises, the no remains.
  if (!answer) {
    answer = false;
    answer = ask();
  }
  return *answer;
}

// ---- lines

void putLine(Args values) {
  while (!values.empty() && values.back().isNil()) values = values.first(values.size() - 1);
  // Nils at the end have been dropped, so callers can pass a fixed number of values; nils in the
  // middle keep their place. An empty text is written as '' to stay visible.
  std::string line;
  for (const Value& value : values) {
    if (&value != values.data()) line += ", ";
    std::string text = value.toText();
    line += text.empty() ? "''" : text;
  }
  KEngine::print(line + "\n");
}

// Steps at 10 and 10.25 seconds make the second line end with the difference of 0.25. The first
// step has no difference, and putLine() drops the nil. All steps share lastStep, whatever their
// names.
void putStep(const Value& text, const Value& more) {
  double now = Util::getClockTime();
  std::string name = text.toText() + (more.isNil() ? "" : "," + more.toText());
  Value since = lastStep ? Value(Util::dealNumFormat(now - *lastStep)) : nil;
  lastStep = now;
  putLine(std::array<Value, 3>{"record [" + name + "]", now, since});
}

void putFine(Args values) {
  std::vector<Value> line{"zlog", Util::getClockTime()};
  line.insert(line.end(), values.begin(), values.end());
  putLine(line);
}

// ---- dumps

using Keys = std::optional<std::vector<Value>>;

// No list and an empty list differ: without tPrintKey everything is written, with an empty one no
// entry is. Tables and other odd keys raise before any output.
Keys keysOf(const Ref<Table>& list, const std::string& name) {
  if (!list) return {};
  std::vector<Value> keys;
  for (auto [index, key] : *list) {
    check(key.isText() || key.isNumber(),
          name + "[" + index.toText() + "]=[" + key.toText() + "] is not string and not number");
    keys.push_back(key);
  }
  return keys;
}

bool contains(const Keys& keys, const Value& key) {
  return keys && std::find(keys->begin(), keys->end(), key) != keys->end();
}

// Writes one value as nested text. An object serves for a single dump, since it gathers the output
// and the set of tables already met. Depth counts the levels of entries still to be written, and
// `filtered` stays true until a wanted key has been found on the way down.
class Dump {
 public:
  explicit Dump(const DumpOptions& options)
      : only_(keysOf(options.only, "tPrintKey")),
        skip_(keysOf(options.skip, "tNoPrintKey")),
        step_(options.indent) {}

  std::string text(const Value& value, int depth) {
    if (depth < 0) return "<<nDepthIn=" + std::to_string(depth) + ">>";
    write(value, 0, depth, only_.has_value(), true);
    return std::move(out_);
  }

 private:
  void write(const Value& value, int indent, int depth, bool filtered, bool breakLines) {
    if (const Table* table = value.tableOrNull())
      writeTable(*table, indent, depth, filtered, breakLines);
    else
      out_ += value.isText() ? Util::quoted(value.text()) : value.toText();
  }

  void writeTable(const Table& table, int indent, int depth, bool filtered, bool breakLines) {
    // Each table is written only once, at the first place it is met; after that its key stands
    // without a value. This ends the recursion for tables that contain themselves.
    if (!met_.insert(&table).second) return;
    out_ += "{";
    // At depth 0 a table is just "{}". With depth 1, a table inside another therefore shows its
    // key but none of its entries.
    if (depth > 0) {
      for (auto [key, value] : table) writeEntry(key, value, indent, depth, filtered);
      // Entries stand one step further in than the key of their table, so going back a step puts
      // the closing brace under that key. At the outermost level the count falls below 0, and
      // blanks() takes it as 0.
      if (breakLines) out_ += "\n" + blanks(indent - step_);
    }
    out_ += "}";
  }

  void writeEntry(const Value& key, const Value& value, int indent, int depth, bool filtered) {
    // Unwanted keys go first, so a key in both lists is left out.
    if (contains(skip_, key)) return;
    if (filtered) {
      std::set<const Table*> searched;
      // Below a wanted key everything is written. Any other key stays only as the way to a wanted
      // one: with "hp" wanted, {unit={hp=5, mp=3}, name="x"} shows unit with hp alone.
      if (contains(only_, key))
        filtered = false;
      else if (!holdsListedKey(value, searched))
        return;
    }
    out_ += "\n" + blanks(indent) + "[";
    // A table used as a key leaves the brackets empty. Writing it would also mark it as met and
    // hide it where it appears as a value.
    if (!key.isTable()) write(key, indent, depth, false, false);
    out_ += "]=";
    bool hasEntries = value.isTable() && !value.table().empty();
    write(value, indent + step_, depth - 1, filtered, hasEntries);
    out_ += ",";
  }

  // Keeps its own set of visited tables, because using met_ would make write() skip what was
  // merely searched. The search isn't bound by the depth, so a key may be shown although the
  // wanted one lies too deep to be written.
  bool holdsListedKey(const Value& value, std::set<const Table*>& searched) const {
    const Table* table = value.tableOrNull();
    if (!table || !searched.insert(table).second) return false;
    for (auto [key, inner] : *table)
      if (contains(only_, key) || holdsListedKey(inner, searched)) return true;
    return false;
  }

  static std::string blanks(int count) { return std::string(static_cast<size_t>(std::max(count, 0)), ' '); }

  Keys only_, skip_;
  int step_;
  std::set<const Table*> met_;
  std::string out_;
};

void printDump(const std::string& header, const Value& value, const DumpOptions& options) {
  std::string dump = Dump(options).text(value, options.depth);
  KEngine::print("--[[\n" + header + dump + "\n--]]\n");
}

}  // namespace

bool DebugUnit::isPrinted(Kind kind) {
  // Stands before the switch and so silences even Kind::always.
  if (GOLBLE_SWITCH::DEBUG_HIDE_LOG) return false;
  switch (kind) {
    case Kind::general:
      return specialPrint || GlobalFunc::chkCanPrint();
    case Kind::always:
      return true;
    case Kind::step:
      return GlobalFunc::chkCanPrint() || GlobalFunc::chkCanPrintDebugTime();
    case Kind::fine:
      return GlobalFunc::chkCanPrintDebugTime();
  }
  return false;
}

void DebugUnit::print(Kind kind, Args args) {
  switch (kind) {
    case Kind::step:
      // A step needs two arguments from its caller, the second of them nil when there is nothing
      // to add.
      return putStep(args[0], args[1]);
    case Kind::fine:
      return putFine(args);
    default:
      return putLine(args);
  }
}

void PrintTableEx(std::string_view name, const Value& value, const DumpOptions& options) {
  if (!DebugUnit::isPrinted(DebugUnit::Kind::general)) return;
  std::string header = "<<DebugPrint>>" + std::string(name) + "(type=" + value.typeName() + ")=";
  printDump(Util::quoted(header), value, options);
}

/// A text alone is a name without a value.
void PrintTableEx(const Value& value, const DumpOptions& options) {
  if (value.isText())
    PrintTableEx(value.text(), nil, options);
  else if (DebugUnit::isPrinted(DebugUnit::Kind::general))
    printDump("", value, options);
}

bool GlobalFunc::chkCanPrint() {
  static std::optional<bool> answer;
  return settled(answer, [] {
    return Config::getIsDebugMode() || Config::isTestOn("ForcePrint") || ProjectCfg::isOn("ForcePrint");
  });
}

bool GlobalFunc::chkCanPrintDebugTime() {
  static std::optional<bool> answer;
  return settled(answer, [] {
    return Config::getIsDebugMode() || Config::isTestOn("ForcePrintDebugTime") ||
           ProjectCfg::isOn("ForcePrintDebugTime");
  });
}

// Follows the print switch, so ForcePrint turns on these checks too, even outside debug mode.
bool GlobalFunc::chkNeedAssert() { return chkCanPrint(); }
// Hands over the function, not its answer, so the configuration isn't read while the program is
// still loading.
ON_LOAD(Record::checksPlainMembers = GlobalFunc::chkNeedAssert;)

bool GlobalFunc::chkCanShowErrPrint() {
  static std::optional<bool> answer;
  // Has no switch in debug.conf, unlike its neighbours.
  return settled(answer, [] { return Config::getIsDebugMode() || ProjectCfg::isOn("ShowErrPrint"); });
}

bool GlobalFunc::chkCanShowSkipUIForce() {
  static std::optional<bool> answer;
  return settled(answer, [] {
    return Config::getIsDebugMode() || Config::isTestOn("ShowSkipUIForce") ||
           ProjectCfg::isOn("ShowSkipUIForce");
  });
}

void GlobalFunc::setSpecialPrint(bool on) { specialPrint = on; }
bool GlobalFunc::getSpecialPrint() { return specialPrint; }

void GlobalFunc::checkFuctionTimeEnd(int64_t start, std::string_view name, double limit) {
  const int64_t microseconds = Clock::ticks() - start;
  // The limit is in seconds and the ticks are in microseconds: 0.05 becomes 50000.
  if (!Config::getIsDebugMode() || static_cast<double>(microseconds) <= limit * 1e6) return;
  // The whole division cuts to milliseconds before turning them into seconds: 61789 becomes 61 and
  // then 0.061.
  tlog("@@@@@@@@@@@@@@@@@@@@@@@@@@ Debug func:" + std::string(name) +
       " Cost Time:" + Value(static_cast<double>(microseconds / 1000) / 1000).toText());
}

double Util::getClockTime() { return Clock::steady(); }
