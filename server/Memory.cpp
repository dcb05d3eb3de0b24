#include "server/Memory.h"

#include <sys/file.h>

#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/DataFiles.h"
#include "server/Roles.h"
#include "server/Unknown.h"

namespace {
/// What a table held at some time. To compare with it takes far less time than to put the table into words.
/// The order of names doesn't count.
class Snapshot {
 public:
  explicit Snapshot(const Table& table) : listed_(table.items().size()) {
    entries_.reserve(table.count());
    for (const auto& [key, value] : table)
      entries_.push_back({key, value.isTable() ? nil : value,
                          value.isTable() ? std::make_unique<Snapshot>(value.table()) : nullptr});
  }
  bool isStillTrue(const Table& table) const {
    const auto items = table.items();
    if (items.size() != listed_ || static_cast<size_t>(table.count()) != entries_.size()) return false;
    for (size_t i = 0; i < entries_.size(); ++i) {
      const auto& [key, value, inner] = entries_[i];
      const Value& now = i < listed_ ? items[i] : table.getAtPlace(i - listed_, key);
      if (inner ? !now.isTable() || !inner->isStillTrue(now.table()) : now != value) return false;
    }
    return true;
  }

 private:
  struct Entry {
    Value key, value;
    std::unique_ptr<Snapshot> inner;  // of a table
  };
  std::vector<Entry> entries_;
  size_t listed_;  // so many of them are the table's items
};
}  // namespace

/// The text of the data. With many players it would take long to make it anew at each request, so each role
/// has a text of its own, and so has each other part.
class Memory::Words {
 public:
  /// Puts into words what has changed since the last call. Tells whether anything has.
  bool renew(const Table& data) {
    std::vector<Value> parts;
    for (const auto& [name, part] : data)
      if (name != "roles") parts.push_back(part);
    others_ = parts.size();
    for (const Value& role : data["roles"].table().items()) parts.push_back(role);
    bool hasChanged = parts.size() != parts_.size();
    parts_.resize(parts.size());
    for (size_t i = 0; i < parts.size(); ++i) {
      auto& [before, text] = parts_[i];
      const Table* part = parts[i].tableOrNull();  // what an owner has added may be none
      if (part && before && before->isStillTrue(*part)) continue;
      const std::string former = std::exchange(text, toJson(parts[i]));
      before = part ? std::make_unique<Snapshot>(*part) : nullptr;
      hasChanged = hasChanged || text != former;
    }
    return hasChanged;
  }

  const std::string& whole(const Table& data) {
    whole_.clear();
    size_t at = 0;
    for (const auto& [name, part] : data) {
      if (name == "roles") continue;
      whole_ += at == 0 ? '{' : ',';
      whole_ += toJson(name) + ":";
      whole_ += parts_[at++].text;
    }
    whole_ += ",\"roles\":[";
    for (; at < parts_.size(); ++at) {
      if (at > others_) whole_ += ',';
      whole_ += parts_[at].text;
    }
    return whole_ += "]}";
  }

 private:
  struct Part {
    std::unique_ptr<Snapshot> before;
    std::string text;
  };
  std::vector<Part> parts_;
  size_t others_ = 0;  // parts ahead of the roles
  std::string whole_;  // kept, since taking so much memory each time takes longer than filling it
};

Memory::Memory(std::string file) : file_(std::move(file)), words_(std::make_unique<Words>()) {
  data_ = table({{"accounts", table()}, {"roles", table()}});
  known_ = toJson(data_);
  if (file_.empty()) return;
  const std::string folder = KEngine::getWritablePath();
  lock_.reset(std::fopen((folder + file_ + ".lock").c_str(), "we"));
  check(bool(lock_), "nothing can be saved in " + folder);
  check(flock(fileno(lock_.get()), LOCK_EX | LOCK_NB) == 0,
        "another game is running on " + folder + "; end it, or choose another folder to save in");
  if (!HXFileUtil::isFileExist(file_)) return;
  Value kept = tryParseJson(HXFileUtil::getFileContent(file_).value_or(""));
  check(kept.isTable() && kept["accounts"].isTable() && kept["roles"].isTable(),
        file_ + " is damaged; remove it to start anew");
  data_ = Ref(&kept.table());
  for (int i = 1; i <= roles().length(); ++i) {
    const Value& role = roles()[i];
    try {
      Unknown::setAside(role.table());
    } catch (const ScriptError& error) {
      fail(file_ + " is damaged at role " + std::to_string(i) +
           (role.isTable() ? " (" + role["sPlayerName"].toText() + "): " : ": ") + error.what());
    }
  }
  known_ = toJson(data_);
}

Memory::~Memory() = default;

Table& Memory::gameServer(int serviceId) const {
  return Roles::part(Roles::part(*data_, "gameServers"), std::to_string(serviceId));
}

Ref<Table> Memory::roleById(const Value& id) const { return rowWhere(roles(), "nPlayerId", id); }

Ref<Table> Memory::roleOf(std::string_view account, int serviceId) const {
  for (const Value& role : roles().items())
    if (role["sAccount"] == account && role["nServiceId"] == serviceId) return Ref(&role.table());
  return nullptr;
}

Ref<Table> Memory::roleByName(std::string_view name, int serviceId) const {
  for (const Value& role : roles().items())
    if (role["sPlayerName"] == name && role["nServiceId"] == serviceId) return Ref(&role.table());
  return nullptr;
}

void Memory::save(bool mayWait) {
  if (file_.empty()) return;
  const bool wasWritten = std::exchange(isWritten_, false);  // it stays so when this raises
  const bool hasChanged = words_->renew(*data_);
  isWritten_ = wasWritten && !hasChanged;
  if (isWritten_) return;
  const std::string& text = words_->whole(*data_);
  isWritten_ = HXFileUtil::writeStringToFile(file_, text, false);
  if (!isWritten_ && !mayWait) {
    takeBack(parseJson(known_).table());
    fail(file_ + " could not be saved");
  }
  known_ = text;
}

/// Makes the memory what it was. The tables of accounts and roles stay the same ones, since others hold them.
void Memory::takeBack(const Table& before) {
  const auto refill = [](Table& table, const Table& entries) {
    table.clear();
    for (const auto& [key, value] : entries) table.set(key, value);
  };
  const Ref<Table> allAccounts(&accounts()), allRoles(&roles());
  const Table& formerRoles = before["roles"].table();
  while (allRoles->length() > formerRoles.length()) allRoles->removeAt(allRoles->length());
  for (int i = 1; i <= allRoles->length(); ++i) refill(allRoles->get(i).table(), formerRoles[i].table());
  refill(*allAccounts, before["accounts"].table());
  refill(*data_, before);
  data_->set("accounts", allAccounts);
  data_->set("roles", allRoles);
}
