#include "Global/Save/SaveFile.h"

#include <algorithm>
#include <deque>
#include <optional>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Save/Folders.h"
#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"
#include "platform/ui/scheduler.h"

namespace {

std::string key() { return Settings::secret("m_sSecretKey2"); }

std::string inFolder(std::string_view folder, std::string_view name) {
  return (folder.empty() ? "" : std::string(folder) + "/") + std::string(name);
}

/// An empty block comes from a step that failed; the old file stays then.
bool writeBlock(const std::string& file, const Bytes& bytes) {
  return !bytes.empty() && HXFileUtil::writeBytesToFile(file, bytes);
}

Bytes enciphered(const std::string& text) {
  auto cipher = PoktaCmUtil::EnCryptQuick(text, key());
  return cipher ? HXFileUtil::deflateStringEx(*cipher) : Bytes();
}

std::string deciphered(const Bytes& bytes) {
  return PoktaCmUtil::DeCryptQuick(HXFileUtil::inflateStringEx(bytes), key()).value_or("");
}

bool store(const std::string& file, const Value& value, std::string_view crypt) {
  if (crypt == "noCrypt") return HXFileUtil::writeStringToFile(file, Util::serialize(value), false);
  if (crypt == "simpleCrypt") return HXFileUtil::writeStringToFile(file, Util::serialize(value), true);
  if (crypt == "doubleCrypt") return writeBlock(file, enciphered(Util::serialize(value)));
  if (crypt == "jsonDoubleCrypt") return writeBlock(file, enciphered(toJson(value)));
  if (crypt == "mapCrypt") return writeBlock(file, Bytes(value.byteView()));
  if (crypt == "doLocalCrypt")
    return writeBlock(file, PoktaCmUtil::transformBytesToString(enciphered(Util::serialize(value))));
  if (crypt == "doLocalMapCrypt")
    return writeBlock(file, PoktaCmUtil::transformBytesToString(value.byteView()));
  return false;
}

Value load(const std::string& file, std::string_view crypt) {
  auto serverText = [](const Bytes& bytes) {
    return HXFileUtil::inflateAndDeCryptString(bytes).value_or("");
  };
  auto bytes = [&] { return HXFileUtil::getBytesFromFile(file); };
  if (crypt == "noCrypt") return Util::unserialize(HXFileUtil::getStringFromFile(file, false).value_or(""));
  if (crypt == "simpleCrypt")
    return Util::unserialize(HXFileUtil::getStringFromFile(file, true).value_or(""));
  if (crypt == "doubleCrypt") return Util::unserialize(deciphered(bytes()));
  if (crypt == "jsonDoubleCrypt") return tryParseJson(deciphered(bytes()));
  if (crypt == "mapCrypt") return tryParseJson(serverText(bytes()));
  if (crypt == "doLocalCrypt")
    return Util::unserialize(deciphered(PoktaCmUtil::transformStringToBytes(bytes())));
  if (crypt == "doLocalMapCrypt")
    return tryParseJson(serverText(PoktaCmUtil::transformStringToBytes(bytes())));
  return nil;
}

/// Makes the folder and gives the file's name below the writable directory.
std::string prepared(std::string_view folder, std::string_view name) {
  std::string file = inFolder(folder, name);
  check(Util::createFolder(folder), "createFolder[" + file + "] err");
  return file;
}

struct PendingWrite {
  Value data;
  std::string type;
  SaveFileInfo file;
};
std::deque<PendingWrite> waiting;  // oldest first
int writer = 0;                    // entry of the engine's scheduler, 0 while nothing waits

/// What a read of that file will give once the last of its waiting writes is done: a copy, since the entry
/// holds the caller's own table. Nil when none waits.
Value waitingFor(const SaveFileInfo& file) {
  const auto last = std::find_if(waiting.rbegin(), waiting.rend(), [&](const PendingWrite& entry) {
    return entry.file.sFileName == file.sFileName && entry.file.sFilePath == file.sFilePath;
  });
  if (last == waiting.rend()) return nil;
  return file.sCrypt == "jsonDoubleCrypt" ? tryParseJson(toJson(last->data))
                                          : Util::unserialize(Util::serialize(last->data));
}

/// One that fails is told, and holds up nobody.
void write(const PendingWrite& entry) {
  const SaveFileInfo& file = entry.file;
  tlog("write", entry.type, file.sFilePath, file.sFileName, "free space", HXFileUtil::getFreeSpace());
  guarded(
      [&] { Util::writeTableToFile(entry.type, entry.data, file.sFileName, file.sFilePath, file.sCrypt); });
}

/// Writes the oldest entry.
void writeNext() {
  PendingWrite entry = std::move(waiting.front());
  waiting.pop_front();
  if (waiting.empty()) Scheduler::unschedule(std::exchange(writer, 0));
  write(entry);
}

}  // namespace

void Util::writeTableToFile(std::string_view type, const Value& value, std::string_view name,
                            std::string_view folder, std::string_view crypt) {
  check(!value.isNil() && !name.empty(),
        "Util:writeTableToFile(" + value.toText() + "," + std::string(name) + ")");
  tlog("Util:writeTableToFile sFileType[" + std::string(type) + "]", inFolder(folder, name), crypt);
  debuglog("write", name);
  check(store(prepared(folder, name), value, crypt), inFolder(folder, name) + " could not be saved");
  debuglog("written", name);
}

Value Util::readFileToTable(std::string_view type, std::string_view name, std::string_view folder,
                            std::string_view crypt) {
  tlog("Util:readFileToTable sFileType[" + std::string(type) + "]", inFolder(folder, name), crypt);
  std::string file = inFolder(folder, name);
  if (name.empty() || !HXFileUtil::isFileExist(file)) return nil;
  debuglog("read", name);
  Value value = load(file, crypt);
  debuglog("was read", name);
  if (value.isNil()) xlog("Util:readFileToTable", name, "fail");
  return value;
}

void Util::writeStringToFile(std::string_view text, std::string_view name, std::string_view folder) {
  check(!name.empty(), "Util:writeStringToFile needs a file name");
  HXFileUtil::writeStringToFile(prepared(folder, name), text, false);
}

void Util::writeStringToFileEx(const std::vector<std::string>& lines, std::string_view name) {
  std::string text;
  for (const std::string& line : lines) text += "\n" + line;
  std::string folder =
      KEngine::getExternalPath().empty() ? KEngine::getWritablePath() : KEngine::getExternalPath();
  HXFileUtil::writeStringToFile(folder + std::string(name), text, false);
}

void GlobalFunc::writeFile(const Value& value, std::string_view type, const std::vector<std::string>& names,
                           const std::vector<std::string>& paths) {
  auto file = Config::getSaveFileInfo(type, names, paths);
  if (!file) return;
  PendingWrite entry{value, std::string(type), *file};
  if (file->bAtOnce) return write(entry);
  waiting.push_back(std::move(entry));
  if (!writer) writer = Scheduler::schedule(callback<&writeNext>(), 1);
}

void GlobalFunc::writeWaitingFiles() {
  while (!waiting.empty()) writeNext();
}

Value GlobalFunc::readFile(std::string_view type, const std::vector<std::string>& names,
                           const std::vector<std::string>& paths) {
  auto file = Config::getSaveFileInfo(type, names, paths);
  if (!file) return nil;
  if (Value newest = waitingFor(*file); !newest.isNil()) return newest;
  Value value = Util::readFileToTable(type, file->sFileName, file->sFilePath, file->sCrypt);
  if (!value.isNil() || file->sLocalFilePath.empty()) return value;
  const char* crypt = file->sCrypt == "mapCrypt" ? "doLocalMapCrypt" : "doLocalCrypt";
  return Util::readFileToTable(type, file->sFileName, file->sLocalFilePath, crypt);
}

bool GlobalFunc::delFile(std::string_view type, const std::vector<std::string>& names,
                         const std::vector<std::string>& paths) {
  auto file = Config::getSaveFileInfo(type, names, paths);
  return file && HXFileUtil::removeFile(inFolder(file->sFilePath, file->sFileName));
}
