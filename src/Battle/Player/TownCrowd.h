// The other players in a town, and the robots that fill it up. A figure takes a moment to build, so they come
// one by one and only while the player stands still: first the players, then the robots.
#pragma once

#include <map>

#include "Battle/Player/StandingSpots.h"
#include "Protocol/Stages/FigureData.h"

class OtherRole;

class TownCrowd {
 public:
  /// Gives the crowd of the running town; null anywhere else.
  static TownCrowd* current();

  // These take what the server says.
  /// Takes up a player who has entered or walked on.
  void meet(FigureData player);
  void meetAll(std::vector<FigureData> players);
  void part(int playerId);

  void update(double clock);
  /// Sends one to three robots somewhere else.
  void moveRobotPlayerRandom();

  /// Counts the others, with those whose figure is still to come.
  int count() const { return static_cast<int>(m_tOtherPlayerList.size()); }
  std::vector<int> ids() const;
  OtherRole* figureOf(int playerId) const;
  /// The figure beside whom the player stands. It stays the same until they part, whoever comes nearer.
  Weak<OtherRole> m_tNear;
  bool m_bMayGrow = true;  // not while a new player is shown around

 private:
  struct Entry {
    Weak<OtherRole> m_tSprite = {};
    bool m_bIsMachine = false;
    Point told = {}, spot = {};  // where a player says he is, and where he is shown
  };
  enum class Step { rest, players, robots };

  /// Gives where to show a player: where he says he is or, when somebody stands on that very spot, beside it.
  Point spotFor(const FigureData& player);
  void createFigure(const FigureData& player);
  void createNextPlayer();
  bool placeNextRobot();
  void sendWalking(OtherRole& robot, double delay);
  void updateNear();

  std::map<int, Entry> m_tOtherPlayerList;
  std::map<int, FigureData> m_tOtherRobotPlayerList;  // placed or not
  std::map<int, FigureData> m_tTmpDelay;              // listed players without a figure
  StandingSpots spots_;
  Step step_ = Step::rest;
  double nextStepAt_ = 0;
};
