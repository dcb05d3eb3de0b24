#include "server/Replies.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/Items.h"

namespace {

using Type = MessageFormat::Type;

/// What a row leaves out, by the letter that names its kind.
Value emptyItem(std::string_view name) {
  return name.starts_with('n')    ? Value(0)
         : name.starts_with("by") ? Value(table())
         : name.starts_with('b')  ? Value(false)
                                  : Value("");
}

bool isRows(const Value& value) { return value.isTable() && value[1].isTable(); }

/// Adds the rows' columns to the fields: "nItemId" of each row to "vnItemId". Lists of rows inside the rows
/// come one after another, as the messages have them.
void addColumns(const Table& rows, Table& fields) {
  Table names, lists;
  for (const Value& row : rows.items())
    for (auto [name, value] : row.table()) (isRows(value) ? lists : names).set(name, true);
  for (auto [name, used] : lists) {
    Table inner;
    for (const Value& row : rows.items())
      if (const Table* list = row[name].tableOrNull())
        for (const Value& innerRow : list->items()) inner.append(innerRow);
    addColumns(inner, fields);
  }
  for (auto [name, used] : names) {
    if (lists.has(name)) continue;  // some of the lists are empty
    auto column = make<Table>();
    for (const Value& row : rows.items())
      column->append(row[name].isNil() ? emptyItem(name.text()) : row[name]);
    fields.set("v" + name.toText(), column);
  }
}

bool hasField(const MessageFormat& format, const Value& name) {
  return std::any_of(format.fields.begin(), format.fields.end(),
                     [&](const MessageFormat::Field& field) { return field.name == name; });
}

bool isItems(const Value& name) { return name.text().starts_with("item"); }

void addItems(const MessageFormat& format, std::string_view name, const Table& items, Table& fields) {
  constexpr std::string_view many = "items", one = "item";
  if (name.starts_with(many))
    Items::addColumns(format, name.substr(many.size()), items, fields);
  else
    Items::addFields(format, name.substr(one.size()), items, fields);
}

/// The source with its rows taken apart. Every name in it must be one of the message's.
Ref<Table> withColumns(const MessageFormat& format, const Table& source) {
  auto fields = make<Table>();
  for (auto [name, value] : source) {
    const bool isEmptyList = value.isTable() && value.table().empty();
    if (hasField(format, name))
      fields->set(name, value);
    else if (isRows(value) && !isItems(name))
      addColumns(value.table(), *fields);
    else
      check(isEmptyList || isItems(name), format.name + " has no field " + name.toText());
  }
  for (auto [name, value] : source)
    if (isItems(name)) addItems(format, name.text(), value.table(), *fields);
  for (auto [name, value] : *fields)
    check(hasField(format, name), format.name + " has no field " + name.toText());
  return fields;
}

/// Text of a list of item descriptions, as the client takes them apart.
std::string joined(const Table& items) {
  std::string text;
  for (const Value& item : items.items()) {
    if (!text.empty()) text += '^';
    text += item.isText() ? item.toText() : toJson(item);
  }
  return text;
}

/// A block of bytes in the form that its field travels in.
Value packed(std::string_view name, const Value& value) {
  if (value.isNil() || value.isBytes()) return value;
  auto text = [&] { return value.isText() ? value.toText() : toJson(value); };
  if (name == "vbyPropertyAjust")
    return Value::bytes(PoktaCmUtil::EnCrypt(text(), PoktaCmUtil::getEncryptKey()).value_or(""));
  if (name == "vbyData") return Value::bytes(HXFileUtil::deflateStringEx(text()));
  if (name == "vbyAllOtherInfo") return Value::bytes(HXFileUtil::deflateStringEx(joined(value.table())));
  if (name.ends_with("OtherInfo"))
    return Value::bytes(value.isTable() ? joined(value.table()) : value.toText());
  // Level data and tables: the text names a file.
  if (!value.isText()) return Value::bytes(HXFileUtil::enCryptAndDeflateString(toJson(value)));
  auto content = HXFileUtil::getFileContent(value.text());
  check(content.has_value(), "the server has no file " + value.toText());
  return Value::bytes(HXFileUtil::enCryptAndDeflateString(*content));
}

/// Reads the files once.
std::map<MessageId, Ref<Table>> readFiles() {
  std::map<MessageId, Ref<Table>> replies;
  std::error_code missing;
  for (const auto& file :
       std::filesystem::directory_iterator(KEngine::getPackagePath() + "server/replies", missing)) {
    const std::string name = "server/replies/" + file.path().filename().string();
    const Value messages = parseJson(HXFileUtil::getFileContent(name).value_or("{}"));
    for (auto [key, fields] : messages.table()) {
      int main = 0, sub = 0;
      const bool isKey = std::sscanf(key.toText().c_str(), "%d_%d", &main, &sub) == 2;
      const MessageFormat* format = isKey ? ProtocolSToC::get({main, sub}) : nullptr;
      check(format, name + ": the server sends no message " + key.toText());
      replies[format->id] = withColumns(*format, fields.table());
    }
  }
  return replies;
}

}  // namespace

std::optional<MessageId> Replies::replyTo(MessageId request) {
  using namespace ProtocolDefine;
  static const std::map<MessageId, std::optional<MessageId>> exceptions = {
      {ACCOUNT_CreateRoleActor, ACCOUNT_GetRoleActorListOk},
      {ACCOUNT_LoginAgain, ACCOUNT_RoleActorLoginOk},
      {ACCOUNT_ToBackGround, {}},
      {ACCOUNT_FromBackGround, {}},
      {MAP_Move, {}},
      {MAP_GetMoveOk, MAP_MoveOk},
      {PLAYER_ChangeEquipment, PLAYER_ChangeAllEquipmentOk},
      {FRIEND_SearchFriend, {}},
      {SYSTEM_ShakeHands, SYSTEM_ShakeHands},
      {TREASURE_GetSearchOtherInfo, {}},
  };
  auto exception = exceptions.find(request);
  return exception != exceptions.end() ? exception->second : MessageId{request.main, request.sub + 1};
}

const Table* Replies::fromFiles(MessageId message) {
  static const std::map<MessageId, Ref<Table>> replies = readFiles();
  auto found = replies.find(message);
  return found == replies.end() ? nullptr : found->second.get();
}

Ref<Table> Replies::complete(const MessageFormat& format, std::initializer_list<const Table*> sources,
                             const Table* role) {
  std::vector<Ref<Table>> known;
  for (const Table* source : sources)
    if (source) known.push_back(withColumns(format, *source));
  auto message = make<MessageRecord>(format);
  for (const auto& [name, type] : format.fields) {
    Value value = role ? role->get(name) : nil;
    for (const auto& source : known) {
      if (!source->has(name)) continue;
      value = source->get(name);
      break;
    }
    if (value.isNil()) value = MessageFormat::emptyValue(type);
    message->set(name, type == Type::Bytes ? packed(name.text(), value) : value);
  }
  return message;
}
