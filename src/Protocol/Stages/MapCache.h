// What the device keeps of chapters, stages and maps, so that the server sends them only when they have
// changed. Requests that can bring a map say how old the kept one is; the reply says whether a newer one
// follows. Times are texts of the server that nobody here compares.
#pragma once

#include <string>
#include <string_view>

#include "Global/State/BattleMode.h"
#include "core/value.h"

class Record;

namespace MapProcess {
/// Gives the current time like "2014-03-27 16:00:05". Requests send it in place of the time of a map that
/// isn't kept.
std::string _getCurTime();

// These keep chapters, with their stages, as tables from which a MapPassSection record is built.

void _writeSectionCacheData(const Record& section);
Value _readSectionCacheData(const Value& sectionId);

// These keep maps of stages: {sPointsDataDecrypt = JSON text, sUpdateTime}.

void _writePointCacheData(const Value& pointId, std::string_view map, const Value& updateTime);
Value _readPointCacheData(const Value& pointId);
/// Gives the kept map of a stage, or nil when the device has none that can be read.
Value keptPointMap(const Value& pointId);
/// Gives the map of a stage: the one that the reply brings, which is then kept, else the kept one.
Value pointMapOfReply(const Table& reply, const Value& pointId);

// These keep the maps of a battle mode, by name, and their times, by an id. The towns are those of
// BT_MODE_NORMAL, named "Section" and their chapter. A mode whose maps aren't kept has none of them, and nil
// writes nothing.

/// Writes the bytes of a reply, a moment later.
void _writeGeneralPointInfo(const Value& bytes, const Value& mapName, int battleMode);
void _writeGeneralUpdateTime(const Value& id, const Value& updateTime, int battleMode);
/// Reads a kept map. Gives nil when there is none.
Value _readGeneralPointInfo(const Value& mapName, int battleMode);
/// Gives what a request that can bring the map says: the time of the kept one, or the current time.
Value knownUpdateTime(const Value& id, int battleMode);
/// Drops the kept map of a town, so that the server sends it anew.
void forgetTownMap(int town);

/// Gives the map to which a reply leads: the one it brings, which is then kept, else the kept one. Gives nil
/// when that is lost.
Value mapOfReply(const Table& reply, std::string_view bytesField, const Value& mapName, const Value& id,
                 int battleMode);
}  // namespace MapProcess
