// The ways into duels. Each asks the server, whose reply describes the opponent and leads into the battle.
#pragma once

#include <string>

#include "core/callback.h"

namespace DuelEntry {
/// What the window knows of the opponent.
struct Challenge {
  int playerId = 0;
  std::string name = {};
  int level = 1;
  double combat = 0;  // 0: unknown
  bool isRobot = false;
  int areaId = 0;  // his game server
  /// Is called just before the scene changes. There the window can queue its return.
  Callback entering = {};
  /// Gets the shop item that is offered when the server wants something bought first.
  Callback bought = {};
};

/// Asks for a duel in the arena. The location is that of the opponent's card, from 1.
void requestArena(const Challenge& challenge, int rank, int location, int honor);
/// Asks for a duel in the cross-server arena. Here the location counts from 0.
void requestCrossArena(const Challenge& challenge, int location);
void requestMine(const Challenge& challenge, int nPointsId);
/// Asks for a duel for a bonus position in the guild war.
void requestHold(const Challenge& challenge, int nBossSubId);
void requestPlunder(const Challenge& challenge, int nPointsId);
}  // namespace DuelEntry
