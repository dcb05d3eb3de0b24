// A battle for watching monsters: the soldier stands still, doesn't shoot back and outlives all plain hits.
#pragma once

#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/World/Camera.h"
#include "core/random.h"
#include "tests/support/world.h"

/// Templates.
enum : int {
  spawnPoint = 100,
  wavePoint,
  walker = 1001,
  gunman,
  runner,
  heavy,
  coward,
  swordsman,
  avenger = 1011,
  wildPet,
  spider = 1021,
  beast = 1051,
  killer,
  robot,
  scorpion,
  warlord
};

class MonsterWorld : public TestWorld {
 public:
  explicit MonsterWorld(WorldSetUp setUp = {}) : TestWorld((Random::seed(1), std::move(setUp))) {
    soldier().m_bCantBeActive = true;
    soldier().beUnActive();
    toughen(soldier());
    lookAt(soldier().m_position);
  }

  static void toughen(Actor& actor) {
    for (Property life : {PRO_MAX_HP, PRO_HP}) actor.m_tPro.resetPro(life, 1e6);
  }
  void lookAt(Point place) {
    world().camera.lookAt(place);
    world().camera.update();
  }
  /// Makes a monster, and waits until it has come out of its light.
  template <class Class = CommonEnemy>
  Class& appeared(int templateId, Point at) {
    Class& monster = spawn<Class>(templateId, at);
    runUntil([&] { return !monster.m_armatureAppear; });
    return monster;
  }
  /// Hits a target as the soldier would with so much attack.
  bool strike(Actor& target, double attack = 1e9) {
    AttInf hit = soldier().getAttInf();
    hit.nAtt = attack;
    return target.beAttack(hit);
  }
  bool isSoldierHurt() const { return soldier().getPro(PRO_HP) < soldier().getPro(PRO_MAX_HP); }
  std::vector<CommonEnemy*> monsters() const {
    std::vector<CommonEnemy*> all;
    world().sprites.forEach<CommonEnemy>([&](CommonEnemy& monster) { all.push_back(&monster); });
    return all;
  }
};
