#include "Battle/Player/TownCrowd.h"

#include <algorithm>
#include <cmath>

#include "Battle/Player/OtherRole.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/SocketConnect.h"
#include "core/random.h"

namespace {
constexpr double stepEvery = 1.5;
/// Nobody who comes by himself is taken up beyond the first number, no robot beyond the second.
constexpr int mostPlayers = 31, mostWithRobots = 10;

bool isWatched() { return !GlobalData.m_bIntoBackGround && !GlobalFunc::isSceneCovered(); }
bool roleStands() { return world().role->m_nState == ST_STAND; }

Point onMap(Point place) {
  const Size size = world().map.getMapSize();
  return {std::clamp(place.x, 0.0, size.w), std::clamp(place.y, 0.0, size.h)};
}

/// 0 in four cases of ten, 1 and 2 in three each.
int noneToTwo() {
  const int roll = Random::whole(1, 10);
  return (roll >= 5) + (roll >= 8);
}
}  // namespace

TownCrowd* TownCrowd::current() {
  World* running = World::current();
  return running && running->isTown() && running->role ? &running->part<TownCrowd>() : nullptr;
}

OtherRole* TownCrowd::figureOf(int playerId) const {
  const auto listed = m_tOtherPlayerList.find(playerId);
  return listed == m_tOtherPlayerList.end() ? nullptr : listed->second.m_tSprite.get();
}

std::vector<int> TownCrowd::ids() const {
  std::vector<int> all;
  for (const auto& [id, entry] : m_tOtherPlayerList) all.push_back(id);
  return all;
}

// ---- what the server says

void TownCrowd::meet(FigureData player) {
  if (!isWatched() || !m_bMayGrow) return;
  if (OtherRole* figure = figureOf(player.nId)) {
    figure->setPlayerInfo(player);
    figure->moveTo(spotFor(player));
  } else if (roleStands() && count() < mostPlayers && m_tOtherPlayerList.try_emplace(player.nId).second) {
    createFigure(player);
  }
}

void TownCrowd::meetAll(std::vector<FigureData> players) {
  const bool hasRobots = std::ranges::any_of(players, &FigureData::bIsMachine);
  for (FigureData& player : players) {
    if (player.bIsMachine) {
      m_tOtherRobotPlayerList[player.nId] = player;
      continue;
    }
    m_tOtherPlayerList[player.nId].m_bIsMachine = false;
    if (OtherRole* figure = figureOf(player.nId))
      figure->moveTo(spotFor(player));
    else
      m_tTmpDelay[player.nId] = player;
  }
  if (!hasRobots && m_tTmpDelay.empty()) return;
  if (std::exchange(step_, Step::players) == Step::rest) nextStepAt_ = world().clock + stepEvery;
}

void TownCrowd::part(int playerId) {
  if (OtherRole* figure = figureOf(playerId)) figure->setState(ST_DEAD);
  m_tOtherPlayerList.erase(playerId);
  m_tTmpDelay.erase(playerId);
}

// ---- one by one

void TownCrowd::update(double clock) {
  updateNear();
  if (step_ == Step::rest || clock < nextStepAt_) return;
  nextStepAt_ = clock + stepEvery;
  if (!isWatched() || !roleStands() || !m_bMayGrow) return;
  if (step_ == Step::players)
    createNextPlayer();
  else if (!placeNextRobot())
    step_ = Step::rest;
}

void TownCrowd::createNextPlayer() {
  if (!m_tTmpDelay.empty()) return createFigure(m_tTmpDelay.extract(m_tTmpDelay.begin()).mapped());
  std::vector<Point> npcs;
  world().sprites.forEach([&](const GameSprite& sprite) {
    if (sprite.m_row->NpcID != 0) npcs.push_back(sprite.m_position);
  });
  if (!m_tOtherRobotPlayerList.empty()) spots_.setAllPosition(world().map, npcs);
  step_ = Step::robots;
}

bool TownCrowd::placeNextRobot() {
  if (count() >= mostWithRobots) return false;
  for (auto& [id, robot] : m_tOtherRobotPlayerList) {
    if (m_tOtherPlayerList.contains(id)) continue;
    const std::optional<Point> spot = spots_.take(id);
    if (!spot) return false;
    robot.place = *spot;
    createFigure(robot);
    return true;
  }
  return false;
}

Point TownCrowd::spotFor(const FigureData& player) {
  Entry& entry = m_tOtherPlayerList[player.nId];
  const Point told = onMap(player.place);
  if (entry.m_tSprite && entry.told == told) return entry.spot;
  entry.told = entry.spot = told;
  const auto isFree = [&](Point spot, double room) {
    // Names are wide and low: beside somebody more room is needed than above him.
    const auto isThere = [&](Point other) {
      return std::abs(other.x - spot.x) + 2 * std::abs(other.y - spot.y) < room;
    };
    return !isThere(world().role->m_position) &&
           std::ranges::none_of(m_tOtherPlayerList, [&](const auto& listed) {
             const Entry& other = listed.second;
             return &other != &entry && other.m_tSprite && !other.m_bIsMachine && isThere(other.spot);
           });
  };
  constexpr double sameSpot = 20, wholeName = 108;
  if (isFree(told, sameSpot)) return told;
  const GameMap& map = world().map;
  double nearest = INFINITY;
  for (int column = -11; column <= 11; column += 2)
    for (int row = -3; row <= 3; ++row) {
      const Point spot = told + Point{49.0 * column, 30.0 * row};
      const double away = BattleUtil::GetDisBetweenPoint(told, spot);
      if (away >= nearest || map.IsBarrier(spot) || !map.IsInMap(spot) || !isFree(spot, wholeName)) continue;
      nearest = away;
      entry.spot = spot;
    }
  return entry.spot;
}

void TownCrowd::createFigure(const FigureData& player) {
  auto* figure = world().sprites.create<OtherRole>(OtherRole::TEMPLATE, {.at = spotFor(player)});
  Entry& entry = m_tOtherPlayerList[player.nId];
  entry.m_tSprite = figure;
  entry.m_bIsMachine = player.bIsMachine;
  if (!figure) return;
  figure->setPlayerInfo(player);
  if (player.bIsMachine) figure->setFaceAngle(Random::whole(0, 7) * BattleUtil::PI / 4);
}

// ---- robots walk

namespace {
constexpr double walksApart = 0.5;
}

void TownCrowd::moveRobotPlayerRandom() {
  if (SocketConnect::_getConnectStatus() != GlobalDefine::ConnectStatus::CONNECTED || !isWatched()) return;
  std::vector<OtherRole*> robots;
  for (const auto& [id, entry] : m_tOtherPlayerList)
    if (entry.m_bIsMachine && entry.m_tSprite) robots.push_back(entry.m_tSprite.get());
  if (robots.size() < 3) return;
  for (int toGo = 1 + noneToTwo(); toGo > 0;) {
    const int chosen = Random::whole(0, static_cast<int>(robots.size()) - 1);
    if (OtherRole* robot = std::exchange(robots[chosen], nullptr)) {
      sendWalking(*robot, chosen * walksApart);
      --toGo;
    }
  }
}

/// He may set out for another spot first, like somebody who changes his mind.
void TownCrowd::sendWalking(OtherRole& robot, double delay) {
  const std::optional<Point> goal = spots_.take(robot.m_nId);
  if (!goal) return;
  std::vector<Point> way(noneToTwo(), spots_.m_tAllPosition.back().place);
  way.push_back(*goal);
  for (Point next : way) {
    robot.after(delay, [&robot, next] { robot.moveTo(next); });
    delay += walksApart;
  }
}

// ---- beside the player

void TownCrowd::updateNear() {
  auto isNear = [](const OtherRole* figure) {
    constexpr double reach = 50;
    if (!figure || figure->m_nState == ST_DEAD) return false;
    const Point away = figure->m_position - world().role->m_position;
    return std::abs(away.x) < reach && std::abs(away.y) < reach;
  };
  if (isNear(m_tNear.get())) return;
  m_tNear = nullptr;
  for (const auto& [id, entry] : m_tOtherPlayerList)
    if (!m_tNear && isNear(entry.m_tSprite.get())) m_tNear = entry.m_tSprite;
}
