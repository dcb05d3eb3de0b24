/*
 * Receives the map of a town and enters it. If no map can be had from the reply, the town is asked
 * for once more, and a second failure in a row for the same town stops with an error. The town
 * asked for again is remembered between replies and forgotten as soon as a map arrives.
 */
#include "Protocol/ProtocolProcessorPOINTS.h"

#include "Global/GlobalData.h"
#include "Global/GlobalDefine.h"
#include "Global/Modules.h"
#include "Global/SceneReturn.h"
#include "Protocol/MapProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/error.h"
#include "core/registry.h"

namespace Define = ProtocolDefine;

namespace {
struct Handler {
  MessageId message;
  Callback handle;
};
// Both regAll and unregAll walk this table, so a handler added here is registered and removed
// alike.
const Handler handlers[] = {
    {Define::POINTS_GetChapterInfoOk, callback<&ProtocolProcessorPOINTS::parse_POINTS_GetChapterInfoOk>()},
};

ON_LOAD(NamedFunctions::add("ProtocolProcessorPOINTS:regAll", callback<&ProtocolProcessorPOINTS::regAll>());)

/// The town that was asked for once more, since the map that the server thinks is here isn't.
Value townAskedAgain;

// If town 5 has no map, it is remembered and asked for again; if the next reply for 5 has none
// either, the check fails. Without it the two sides could go on asking and answering without end.
void askAgain(const Value& town) {
  check(town != townAskedAgain, "the server has no map of the town " + town.toText());
  townAskedAgain = town;
  ProtocolProcessorCommon::send_ProtocolProcessor(
      Define::POINTS_GetChapterInfo,
      table({{"nChapterId", town}, {"sUpdateTime", MapProcess::_getCurTime()}}));
}
}  // namespace

void ProtocolProcessorPOINTS::regAll() {
  for (const Handler& one : handlers) ProtocolProcessorCommon::regOne(one.message, one.handle);
}

void ProtocolProcessorPOINTS::unregAll() {
  for (const Handler& one : handlers) ProtocolProcessorCommon::unregOne(one.message, one.handle);
}

void ProtocolProcessorPOINTS::parse_POINTS_GetChapterInfoOk(const Table& reply) {
  const Value& town = reply["nChapterId"];
  const Value map = MapProcess::mapOfReply(reply, "vbyChapterData", "Section" + town.toText(), town,
                                           BattleMode::BT_MODE_NORMAL);
  if (map.isNil()) return askAgain(town);
  // Lets the town be asked for again should its map be lacking on a later visit.
  townAskedAgain = nil;
  // The scene's data is set before the scene is replaced, so that the town finds its map.
  Modules::call("GameSceneBase:setSceneSeverData", map);
  GlobalData.m_tSceneList[town.integer()] = true;
  GlobalFunc::replaceSceneOf("GameSceneTown");
}
