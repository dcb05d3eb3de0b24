// What the server remembers of accounts and roles. It is all plain data: whatever a handler keeps in a role
// is there again after a restart.
#pragma once

#include <cstdio>
#include <memory>
#include <string>

#include "core/value.h"

class Memory {
 public:
  /// Keeps the memory in this file of the writable directory; without a name it ends with the server. Raises
  /// when the file is damaged, or another server uses it.
  explicit Memory(std::string file);
  ~Memory();

  /// Gives the accounts by name: {"sPassword", "sSession", "sEmail", "sPhone"}.
  Table& accounts() const { return data_->get("accounts").table(); }
  /// Gives the list of all roles: {"sAccount", "nServiceId"} and everything else by the names that the
  /// messages give it.
  Table& roles() const { return data_->get("roles").table(); }
  /// Gives what belongs to one game server and to no role: ladders, boards, guilds.
  Table& gameServer(int serviceId) const;
  /// These find a role. They give null when there is none.
  Ref<Table> roleOf(std::string_view account, int serviceId) const;
  Ref<Table> roleById(const Value& id) const;
  Ref<Table> roleByName(std::string_view name, int serviceId) const;

  /// Writes the file when something has changed. When it can't, it takes back what has changed since the last
  /// call, and raises; what may wait is kept instead, and written by a later call.
  void save(bool mayWait = false);

  /// What new roles have other than data/server/newrole.json says; it is not kept.
  Ref<Table> newRoles = table();

 private:
  class Words;
  void takeBack(const Table& before);

  std::string file_;
  std::unique_ptr<Words> words_;
  std::string known_;       // the data as the last call of save() has left it
  bool isWritten_ = false;  // whether the file has that
  Ref<Table> data_;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> lock_{nullptr, std::fclose};
};
