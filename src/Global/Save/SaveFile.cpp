/*
 * Stores values in files and reads them back, through a table of named ciphers that turn a value
 * into text or bytes and the reverse. The GlobalFunc calls get folder, name and cipher for a type
 * from Config, then use the Util calls, which do the file work. Writes that aren't urgent wait in
 * a queue shared by all types, and a scheduler entry takes one from it at a time. Reads therefore
 * look in the queue first, then at the file, and last at a copy from the package. The queue lives
 * in memory, so writeWaitingFiles must run before the program ends.
 */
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
using namespace HXFileUtil;
using namespace PoktaCmUtil;

std::string key() { return Settings::secret("m_sSecretKey2"); }

std::string inFolder(std::string_view folder, std::string_view name) {
  return (folder.empty() ? "" : std::string(folder) + "/") + std::string(name);
}

/// An empty block comes from a step that failed; the old file stays then.
bool writeBlock(const std::string& file, const Bytes& bytes) {
  return !bytes.empty() && writeBytesToFile(file, bytes);
}

// Enciphers first and compresses second; deciphered undoes the two in reverse order. When
// enciphering fails the result is empty, which writeBlock refuses to write.
Bytes enciphered(const std::string& text) {
  auto cipher = EnCryptQuick(text, key());
  return cipher ? deflateStringEx(*cipher) : Bytes();
}

// A block that can't be deciphered becomes an empty text, which Util::unserialize reads as nil.
std::string deciphered(const Bytes& bytes) {
  return DeCryptQuick(inflateStringEx(bytes), key()).value_or("");
}

std::string serverText(const Bytes& bytes) { return inflateAndDeCryptString(bytes).value_or(""); }

/// One way to keep a value in a file.
struct Cipher {
  std::string_view name;
  bool (*store)(const std::string& file, const Value& value);
  Value (*load)(const std::string& file);
};
// The rows are found by name, and store and load must stay each other's counterpart, or existing
// files become unreadable. The map rows differ: they store the bytes they are given, but load
// deciphers these and parses them as JSON, so a read doesn't give back the value that was written.
constexpr Cipher ciphers[] = {
    {"noCrypt",
     [](auto& file, auto& value) { return writeStringToFile(file, Util::serialize(value), false); },
     [](auto& file) { return Util::unserialize(getStringFromFile(file, false).value_or("")); }},
    {"simpleCrypt",
     [](auto& file, auto& value) { return writeStringToFile(file, Util::serialize(value), true); },
     [](auto& file) { return Util::unserialize(getStringFromFile(file, true).value_or("")); }},
    {"doubleCrypt",
     [](auto& file, auto& value) { return writeBlock(file, enciphered(Util::serialize(value))); },
     [](auto& file) { return Util::unserialize(deciphered(getBytesFromFile(file))); }},
    {"jsonDoubleCrypt", [](auto& file, auto& value) { return writeBlock(file, enciphered(toJson(value))); },
     [](auto& file) { return tryParseJson(deciphered(getBytesFromFile(file))); }},
    {"mapCrypt", [](auto& file, auto& value) { return writeBlock(file, Bytes(value.byteView())); },
     [](auto& file) { return tryParseJson(serverText(getBytesFromFile(file))); }},
    {"doLocalCrypt",
     [](auto& file, auto& value) {
       // The same block as doubleCrypt, with one more step that turns it into text; load undoes
       // that step first.
       return writeBlock(file, transformBytesToString(enciphered(Util::serialize(value))));
     },
     [](auto& file) {
       return Util::unserialize(deciphered(transformStringToBytes(getBytesFromFile(file))));
     }},
    {"doLocalMapCrypt",
     [](auto& file, auto& value) { return writeBlock(file, transformBytesToString(value.byteView())); },
     [](auto& file) { return tryParseJson(serverText(transformStringToBytes(getBytesFromFile(file)))); }}};

/// Null when no cipher bears the name.
const Cipher* cipherOf(std::string_view name) {
  const auto found = std::ranges::find(ciphers, name, &Cipher::name);
  return found == std::end(ciphers) ? nullptr : found;
}

/// Makes the folder and gives the file's name below the writable directory.
std::string prepared(std::string_view folder, std::string_view name) {
  std::string file = inFolder(folder, name);
  // Raises when a level of the folder can't be made, before the file is touched.
  check(Util::createFolder(folder), "createFolder[" + file + "] err");
  return file;
}

// Holds all that write() needs later. The data still shares the caller's table, so changes made to
// it before its turn are saved too.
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
  // Searched from the back: when two writes of one file wait, the later one decides what the file
  // will hold.
  const auto last = std::find_if(waiting.rbegin(), waiting.rend(), [&](const PendingWrite& entry) {
    return entry.file.sFileName == file.sFileName && entry.file.sFilePath == file.sFilePath;
  });
  if (last == waiting.rend()) return nil;
  // The trip through text loses what the file would lose, such as functions or digits past the
  // fourteenth, so a read gives the same before and after the write. The mapCrypt types need no
  // case here, as Config marks them bAtOnce and they don't enter the queue.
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
  // The queue must not be empty here. That holds because the scheduler entry exists only while
  // something waits, and writeWaitingFiles checks before each call.
  PendingWrite entry = std::move(waiting.front());
  waiting.pop_front();
  // Setting writer back to 0 lets the next writeFile schedule a new entry; without that, later
  // writes would stay in the queue. It happens before the write, so queue and writer already agree
  // while the file is being stored.
  if (waiting.empty()) Scheduler::unschedule(std::exchange(writer, 0));
  write(entry);
}

}  // namespace

void Util::writeTableToFile(std::string_view type, const Value& value, std::string_view name,
                            std::string_view folder, std::string_view crypt) {
  // Nil would be stored as an empty text that can't be told from a damaged file, so it raises
  // before anything on the disk changes.
  check(!value.isNil() && !name.empty(),
        "Util:writeTableToFile(" + value.toText() + "," + std::string(name) + ")");
  tlog("Util:writeTableToFile sFileType[" + std::string(type) + "]", inFolder(folder, name), crypt);
  debuglog("write", name);
  const std::string file = prepared(folder, name);
  const Cipher* cipher = cipherOf(crypt);
  // An unknown cipher name and a failed store both end here and raise.
  check(cipher && cipher->store(file, value), inFolder(folder, name) + " could not be saved");
  debuglog("written", name);
}

Value Util::readFileToTable(std::string_view type, std::string_view name, std::string_view folder,
                            std::string_view crypt) {
  tlog("Util:readFileToTable sFileType[" + std::string(type) + "]", inFolder(folder, name), crypt);
  std::string file = inFolder(folder, name);
  // A missing file is an ordinary case and gives nil without a log line; a file that exists but
  // can't be read is logged below.
  if (name.empty() || !HXFileUtil::isFileExist(file)) return nil;
  debuglog("read", name);
  const Cipher* cipher = cipherOf(crypt);
  Value value = cipher ? cipher->load(file) : nil;
  debuglog("was read", name);
  if (value.isNil()) xlog("Util:readFileToTable", name, "fail");
  return value;
}

void Util::writeStringToFile(std::string_view text, std::string_view name, std::string_view folder) {
  check(!name.empty(), "Util:writeStringToFile needs a file name");
  check(HXFileUtil::writeStringToFile(prepared(folder, name), text, false),
        inFolder(folder, name) + " could not be saved");
}

void Util::writeStringToFileEx(const std::vector<std::string>& lines, std::string_view name) {
  std::string text;
  for (const std::string& line : lines) text += "\n" + line;
  std::string folder =
      KEngine::getExternalPath().empty() ? KEngine::getWritablePath() : KEngine::getExternalPath();
  // Unlike writeStringToFile this doesn't raise: a failure is just printed.
  if (!HXFileUtil::writeStringToFile(folder + std::string(name), text, false))
    KEngine::print(std::string(name) + " could not be written\n");
}

void GlobalFunc::writeFile(const Value& value, std::string_view type, const std::vector<std::string>& names,
                           const std::vector<std::string>& paths) {
  auto file = Config::getSaveFileInfo(type, names, paths);
  if (!file) return;
  PendingWrite entry{value, std::string(type), *file};
  // bAtOnce follows from the type, and the type is part of the file's name. So no older write of
  // the same file can be waiting to overwrite this one later.
  if (file->bAtOnce) return write(entry);
  waiting.push_back(std::move(entry));
  // One entry serves the whole queue; a second one would double the pace, and its number would
  // replace the first, which could then not be unscheduled.
  if (!writer) writer = Scheduler::schedule(callback<&writeNext>(), 1);
}

// Takes the entries oldest first, so the last write of a file wins here too. The final writeNext
// also removes the scheduler entry.
void GlobalFunc::writeWaitingFiles() {
  while (!waiting.empty()) writeNext();
}

Value GlobalFunc::readFile(std::string_view type, const std::vector<std::string>& names,
                           const std::vector<std::string>& paths) {
  auto file = Config::getSaveFileInfo(type, names, paths);
  if (!file) return nil;
  // The file on the disk is out of date while a write of it waits.
  if (Value newest = waitingFor(*file); !newest.isNil()) return newest;
  Value value = Util::readFileToTable(type, file->sFileName, file->sFilePath, file->sCrypt);
  // The package is tried only when the file gave nothing and the type has a folder there.
  if (!value.isNil() || file->sLocalFilePath.empty()) return value;
  // The copy bears the same file name but is stored as text, so a doubleCrypt type is read with
  // doLocalCrypt.
  const char* crypt = file->sCrypt == "mapCrypt" ? "doLocalMapCrypt" : "doLocalCrypt";
  return Util::readFileToTable(type, file->sFileName, file->sLocalFilePath, crypt);
}

bool GlobalFunc::delFile(std::string_view type, const std::vector<std::string>& names,
                         const std::vector<std::string>& paths) {
  auto file = Config::getSaveFileInfo(type, names, paths);
  // Gives false for a request that Config refuses.
  return file && HXFileUtil::removeFile(inFolder(file->sFilePath, file->sFileName));
}
