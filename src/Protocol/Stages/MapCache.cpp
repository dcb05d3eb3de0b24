#include "Protocol/Stages/MapCache.h"

#include <ctime>
#include <map>

#include "Battle/BattleDesign.h"
#include "Global/Config/Config.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/BattleMode.h"
#include "Global/Util/Timer.h"
#include "Records/Record.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {
using namespace MapProcess;

/// Files are written when the frame that brought their content is over.
constexpr double aMoment = 0.1;

/// When the server changed the maps of a mode, by their ids; null when they aren't kept. Files are written
/// one after another, so the latest times stand here.
Ref<Table> timesOf(int battleMode) {
  static std::map<std::string, Ref<Table>> all;  // by their files: each role has its own
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileUpTime;
  const auto file = Config::getSaveFileInfo(fileType);
  if (!file) return nullptr;
  Ref<Table>& times = all[file->sFilePath + "/" + file->sFileName];
  if (!times) times = GlobalFunc::readFile(fileType).tableOrNull();
  if (!times) times = table();
  return times;
}
}  // namespace

std::string MapProcess::_getCurTime() {
  char text[32];
  const std::time_t now = Clock::seconds();
  std::strftime(text, sizeof text, "%Y-%m-%d %X", std::localtime(&now));
  return text;
}

void MapProcess::_writeSectionCacheData(const Record& section) {
  GlobalFunc::writeFile(section.copy(), "MapSaveSectionFile", {section.get("SectionId").toText()});
}

Value MapProcess::_readSectionCacheData(const Value& sectionId) {
  return GlobalFunc::readFile("MapSaveSectionFile", {sectionId.toText()});
}

void MapProcess::_writePointCacheData(const Value& pointId, std::string_view map, const Value& updateTime) {
  GlobalFunc::writeFile(table({{"sPointsDataDecrypt", map}, {"sUpdateTime", updateTime}}), "MapSavePointFile",
                        {pointId.toText()});
}

Value MapProcess::_readPointCacheData(const Value& pointId) {
  return GlobalFunc::readFile("MapSavePointFile", {pointId.toText()});
}

Value MapProcess::keptPointMap(const Value& pointId) {
  const Value kept = _readPointCacheData(pointId);
  return kept.isTable() ? tryParseJson(kept["sPointsDataDecrypt"].textOr("")) : nil;
}

Value MapProcess::pointMapOfReply(const Table& reply, const Value& pointId) {
  if (!reply["bHasData"].truthy()) return keptPointMap(pointId);
  const Value& bytes = reply["vbyPointsData"];
  const std::string text =
      bytes.isBytes() ? HXFileUtil::inflateAndDeCryptString(bytes.byteView()).value_or("") : "";
  const Value map = tryParseJson(text);
  if (!map.isTable()) return nil;
  _writePointCacheData(pointId, text, reply["sUpdateTime"]);
  return map;
}

void MapProcess::_writeGeneralPointInfo(const Value& bytes, const Value& mapName, int battleMode) {
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileName;
  if (bytes.isNil() || mapName.isNil() || fileType.empty()) return;
  after(aMoment, [=] { GlobalFunc::writeFile(bytes, fileType, {mapName.toText()}); });
}

void MapProcess::_writeGeneralUpdateTime(const Value& id, const Value& updateTime, int battleMode) {
  const Ref<Table> times = timesOf(battleMode);
  if (id.isNil() || updateTime.isNil() || !times) return;
  times->set(id, updateTime);
  after(aMoment, [=] { GlobalFunc::writeFile(times, BattleDesign::of(battleMode).MapFileUpTime); });
}

Value MapProcess::_readGeneralPointInfo(const Value& mapName, int battleMode) {
  const std::string_view fileType = BattleDesign::of(battleMode).MapFileName;
  return mapName.isNil() || fileType.empty() ? nil : GlobalFunc::readFile(fileType, {mapName.toText()});
}

Value MapProcess::knownUpdateTime(const Value& id, int battleMode) {
  const Ref<Table> times = timesOf(battleMode);
  const Value known = times ? times->get(id) : nil;
  return known.isText() ? known : _getCurTime();
}

void MapProcess::forgetTownMap(int town) {
  _writeGeneralUpdateTime(town, _getCurTime(), BattleMode::BT_MODE_NORMAL);
  _writeGeneralPointInfo(Value::bytes(""), "Section" + std::to_string(town), BattleMode::BT_MODE_NORMAL);
}

Value MapProcess::mapOfReply(const Table& reply, std::string_view bytesField, const Value& mapName,
                             const Value& id, int battleMode) {
  if (!reply["bHasData"].truthy()) {
    const Value kept = _readGeneralPointInfo(mapName, battleMode);
    if (!kept.isTable()) _writeGeneralUpdateTime(id, _getCurTime(), battleMode);  // next time it comes anew
    return kept;
  }
  const Value& bytes = reply[bytesField];
  const Value map = tryParseJson(HXFileUtil::inflateAndDeCryptString(bytes.byteView()).value_or(""));
  check(map.isTable(), "the map " + mapName.toText() + " is damaged");
  _writeGeneralUpdateTime(id, reply["sUpdateTime"], battleMode);
  _writeGeneralPointInfo(bytes, mapName, battleMode);
  return map;
}
