// A player who plays well: the automatic battle aims, fires and uses the skills, and he steps out of the way
// of whatever comes at the soldier.
#pragma once

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/Role.h"
#include "Battle/Props/BattleRollObject.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "UI/BattleHud/CellOperation.h"

class Skirmisher {
 public:
  /// Decides anew what to do. It is to be called ten times a second.
  void play() {
    Role* soldier = Role::current();
    if (!soldier || soldier->isDying() || world().isBattleEnd()) return;
    if (world().ctrl.m_nBattleType != BT_TYPE_AUTO) CellOperation::getInstance()->onChangeBattleMode();
    const auto next = world().battle->getNextMainEnemyPoint();
    if (world().battle->m_nEnemyNum <= 0 && next && std::exchange(goal_, next) != next)
      soldier->walkTo(*next);  // as the arrow shows him
    look(*soldier);
    double least = danger(*soldier, {});
    if (least <= 0) return;
    std::optional<double> way;
    constexpr int ways = 16;
    for (int i = 0; i < ways; ++i) {
      const double angle = 2 * M_PI * i / ways;
      const double found = danger(*soldier, BattleUtil::direction(angle) * soldier->getMoveSpeed());
      if (found < least - 1e-6) least = found, way = angle;
    }
    way ? soldier->move(*way) : soldier->stand();
  }

 private:
  /// Something that hurts whoever is nearer than `reach`, and where it is heading.
  struct Threat {
    Point at, velocity;
    Size reach;
  };

  void look(const Role& soldier) {
    threats_.clear();
    const Size body = soldier.m_colSize;
    for (const auto& bullet : world().bullets.getBulletList())
      if (bullet->m_nCamp == CAMP_MONSTER && !bullet->isDying())
        threats_.push_back({bullet->m_position - Point{0, body.h / 2},
                            bullet->m_tMoveCtrl.getVXVY(),
                            {body.w / 2 + 25, body.h / 2 + 25}});
    for (const Actor* monster : world().sprites.getActiveMonsterList()) {
      if (monster->isDying()) continue;
      const bool isBarrel = dynamic_cast<const BattleRollObject*>(monster);
      const Size size = monster->m_colSize;
      threats_.push_back({monster->m_position, monster->m_tMoveCtrl.getVXVY(),
                          isBarrel ? Size{(size.w + body.w) / 2 + 10, (size.h + body.h) / 2 + 10}
                                   : Size{size.w / 2 + 130, size.w / 2 + 130}});
    }
  }

  /// Gives the danger of a way: the sooner something would meet him on it, the more.
  double danger(const Role& soldier, Point velocity) const {
    constexpr double step = 0.1, horizon = 1.2;
    double sum = 0;
    Point at = soldier.m_position;
    for (double time = step; time < horizon; time += step) {
      const Point next = at + velocity * step;
      if (world().map.IsInMap(next) && !world().map.IsBarrier(next)) at = next;
      for (const Threat& threat : threats_) {
        const Point apart = threat.at + threat.velocity * time - at;
        const double x = std::abs(apart.x) / threat.reach.w, y = std::abs(apart.y) / threat.reach.h;
        if (x < 1 && y < 1) sum += (horizon - time) * (2 - x - y);
      }
    }
    return sum;
  }

  std::vector<Threat> threats_;
  std::optional<Point> goal_;
};
