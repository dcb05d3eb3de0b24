// What the server says of the other players in a town.
#include "Battle/Player/TownCrowd.h"
#include "Global/Debug/Switches.h"
#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/TownPresence.h"
#include "core/registry.h"

namespace {
/// Null while nobody listens.
TownCrowd* crowd() {
  if (GOLBLE_SWITCH::DEBUG_NO_OTHER_ROLE || GOLBLE_SWITCH::DEBUG_HIDE_OTHER_ACTOR) return nullptr;
  // A result that isn't null also means that playerData is there, on which isOwn relies.
  return MapProcess::playerData() ? TownCrowd::current() : nullptr;
}

// Reads playerData without a test, so call it only after crowd() has given a town.
bool isOwn(const Value& playerId) { return MapProcess::playerData()->get("nPlayerId") == playerId; }

void parse_MAP_Move(const Table& message) {
  TownCrowd* town = crowd();
  if (!town || isOwn(message["nPlayerId"])) return;
  // Any act other than leave counts as being there, so a newcomer and one who walks on take the
  // same path.
  if (message["nAct"] == int(MapProcess::Act::leave))
    town->part(message["nPlayerId"].integer());
  else
    town->meet(FigureData::of(message));
}

void parse_MAP_MoveOk(const Table& message) {
  TownCrowd* town = crowd();
  if (!town || GlobalData.m_bIntoBackGround) return;
  // The scene is compared as a text. The answer is a switch for listOf, which applies it to the
  // whole list.
  const Value& sceneId = playerRecord("MapSectionData").get("PlayerLastSceneId");
  auto players = FigureData::listOf(message, sceneId == "1" || sceneId == "2");
  // The player himself is in the server's list, too, and must not be met as a stranger.
  std::erase_if(players, [](const FigureData& player) { return isOwn(player.nId); });
  town->meetAll(std::move(players));
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("MAP",
                                              {{ProtocolDefine::MAP_Move, callback<&parse_MAP_Move>()},
                                               {ProtocolDefine::MAP_MoveOk, callback<&parse_MAP_MoveOk>()}});)
}  // namespace
