/*
 * Keeps maps in files, one per map name, and the update times of a battle mode's maps together in
 * one table. A reply enters through mapOfReply, which unpacks the map for the caller and schedules
 * both writes. BattleDesign names the file types of each mode; a mode with an empty name has no
 * cache, so its reads give nil and its writes do nothing.
 */
#include "Protocol/MapCache.h"

#include <ctime>

#include "Battle/BattleDesign.h"
#include "Global/SaveFile.h"
#include "Global/Timer.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/json.h"

namespace {
using namespace MapProcess;

ON_LOAD(NamedFunctions::add("MapProcess:_getCurTime", callback<&_getCurTime>());
        NamedFunctions::add("MapProcess:_writeGeneralPointInfo", callback<&_writeGeneralPointInfo>());
        NamedFunctions::add("MapProcess:_writeGeneralUpdateTime", callback<&_writeGeneralUpdateTime>());
        NamedFunctions::add("MapProcess:_readGeneralPointInfo", callback<&_readGeneralPointInfo>());
        NamedFunctions::add("MapProcess:_readGeneralUpdateTime", callback<&_readGeneralUpdateTime>());)

/// Files are written when the frame that brought their content is over.
constexpr double aMoment = 0.1;
}  // namespace

// The 32 bytes hold the 19 characters of date and time in the C locale and the closing zero.
std::string MapProcess::_getCurTime() {
  char text[32];
  const std::time_t now = Clock::seconds();
  std::strftime(text, sizeof text, "%Y-%m-%d %X", std::localtime(&now));
  return text;
}

void MapProcess::_writeGeneralPointInfo(const Value& bytes, const Value& mapName, int battleMode) {
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileName;
  if (bytes.isNil() || mapName.isNil() || fileType.empty()) return;
  auto write = [=] { GlobalFunc::writeFile(bytes, fileType, {mapName.toText()}); };
  GlobalChkRecordScheduler::startOneTimeSche("MapProcess:chkFinishWriteGeneralPointCacheData",
                                             callback(write), aMoment);
}

void MapProcess::_writeGeneralUpdateTime(const Value& id, const Value& updateTime, int battleMode) {
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileUpTime;
  if (id.isNil() || updateTime.isNil() || fileType.empty()) return;
  auto write = [=] {
    // The table is read only when the write is due, so that times written since the call are kept.
    // A missing file begins as an empty table.
    const Value kept = _readGeneralUpdateTime(battleMode);
    const Ref<Table> times = kept.isTable() ? Ref<Table>(&kept.table()) : table();
    times->set(id, updateTime);
    GlobalFunc::writeFile(times, fileType);
  };
  GlobalChkRecordScheduler::startOneTimeSche("MapProcess:chkFinishWriteGeneralTimeCacheData", callback(write),
                                             aMoment);
}

Value MapProcess::_readGeneralPointInfo(const Value& mapName, int battleMode) {
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileName;
  return mapName.isNil() || fileType.empty() ? nil : GlobalFunc::readFile(fileType, {mapName.toText()});
}

Value MapProcess::_readGeneralUpdateTime(int battleMode) {
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileUpTime;
  return fileType.empty() ? nil : GlobalFunc::readFile(fileType);
}

Value MapProcess::mapOfReply(const Table& reply, std::string_view bytesField, const Value& mapName,
                             const Value& id, int battleMode) {
  // Without new data the copy in the file counts, and nil tells the caller that there is none.
  if (!reply["bHasData"].truthy()) return _readGeneralPointInfo(mapName, battleMode);
  const Value& bytes = reply[bytesField];
  const Value map = tryParseJson(HXFileUtil::inflateAndDeCryptString(bytes.byteView()).value_or(""));
  check(map.isTable(), "the map " + mapName.toText() + " is damaged");
  // Both writes come after the check, so a damaged map leaves the kept file and its time alone.
  // The file gets the bytes as the server packed them, not the parsed map.
  _writeGeneralUpdateTime(id, reply["sUpdateTime"], battleMode);
  _writeGeneralPointInfo(bytes, mapName, battleMode);
  return map;
}
