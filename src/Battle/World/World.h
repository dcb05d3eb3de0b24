// A town or a battle as long as it runs: its map and all that is on it. The controller owns it, everybody
// else reaches it through world(). Its members are made in the order in which they stand here and end in the
// opposite one; no constructor or destructor, of a member or of a sprite, may use world().
#pragma once

#include <memory>
#include <vector>

#include "Global/Scene/SceneInf.h"
#include "core/parts.h"

class Actor;
class BattleHud;
class BulletManage;
class BattleLootManager;
class Camera;
class GameControllBase;
class GameControllBattleBase;
class GameMap;
class GridManager;
class HXUIElement;
class SpriteFactory;
class SpriteManage;
struct BattleDesign;
struct PassPointStatistics;
struct SceneFile;

class World {
  struct Members;  // kept out of sight, so that a change to one of them doesn't rebuild the whole battle
  std::unique_ptr<Members> members_;

 public:
  World(GameControllBase& controller, const SceneInf& inf, BattleHud& hud, SceneFile file,
        HXUIElement& mapContainer);
  ~World();

  GameControllBase& ctrl;
  GameControllBattleBase* const battle;  // ctrl as a battle's; null in a town
  const SceneInf inf;
  const BattleDesign& design;
  BattleHud& hud;

  const SceneFile& file;
  GameMap& map;
  Camera& camera;
  GridManager& grid;
  BattleLootManager& loot;
  SpriteFactory& factory;
  SpriteManage& sprites;
  BulletManage& bullets;
  PassPointStatistics& statistics;

  /// The player's soldier, dead or alive; null before he is made. Role::current() gives all of him.
  Actor* role = nullptr;
  /// His opponent in a duel.
  Actor* pvpRole = nullptr;
  /// Seconds of play; they stand still in a pause.
  double clock = 0;
  /// Milliseconds that the last frame took, and its bullets alone. Slow devices get less to draw.
  double updateCost = 0, bulletCost = 0;

  int mode() const { return inf.m_nBattleMode; }
  bool isTown() const { return inf.m_bIsTown; }
  /// Tells whether the battle has ended, so that nobody can be hit any more. In a town that is always so.
  bool isBattleEnd() const;
  const Table& battleData() const { return *inf.m_tBattleData; }
  /// Plays a sound of the fight. During the boss's warning it isn't heard.
  void playSound(std::string_view file) const;

  /// Gives what one file remembers for the time of a scene: world().part<ThunderQueue>(). It is made at its
  /// first use.
  template <class Part>
  Part& part() {
    return parts_.get<Part>();
  }

  /// Gives the running world; null between scenes and while one loads.
  static World* current() { return current_; }

 private:
  static inline World* current_ = nullptr;
  Parts parts_;
};

/// Gives the running world. It is a script error to call this where there is none.
inline World& world() {
  World* running = World::current();
  if (!running) [[unlikely]]
    failOnMissing("[with T = World]");
  return *running;
}
