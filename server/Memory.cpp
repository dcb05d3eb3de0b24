#include "server/Memory.h"

#include <sys/file.h>

#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/DataFiles.h"
#include "server/Roles.h"
#include "server/Unknown.h"

Memory::Memory(std::string file) : file_(std::move(file)) {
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
  for (const Value& role : roles().items()) Unknown::setAside(role.table());
  known_ = toJson(data_);
}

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
  std::string text = toJson(data_);
  if (isWritten_ && text == known_) return;
  isWritten_ = HXFileUtil::writeStringToFile(file_, text, false);
  if (!isWritten_ && !mayWait) {
    takeBack(parseJson(known_).table());
    fail(file_ + " could not be saved");
  }
  known_ = std::move(text);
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
