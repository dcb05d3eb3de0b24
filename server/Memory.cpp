#include "server/Memory.h"

#include "core/error.h"
#include "platform/files.h"
#include "platform/json.h"

Memory::Memory(std::string file) : file_(std::move(file)) {
  if (!file_.empty()) written_ = HXFileUtil::getFileContent(file_).value_or("");
  if (written_.empty()) {
    data_ = table({{"accounts", table()}, {"roles", table()}});
    return;
  }
  Value kept = tryParseJson(written_);
  check(kept.isTable() && kept["accounts"].isTable() && kept["roles"].isTable(),
        file_ + " is damaged; remove it to start anew");
  data_ = Ref(&kept.table());
}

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

void Memory::save() {
  if (file_.empty()) return;
  std::string text = toJson(data_);
  if (text != written_ && HXFileUtil::writeStringToFile(file_, text, false)) written_ = std::move(text);
}
