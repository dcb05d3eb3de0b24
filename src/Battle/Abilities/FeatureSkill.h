// An ability of a monster. A row of the table of skills names its class, which is registered with
// FEATURE_SKILL; the row's type decides when the monster's FeatureSkillManager casts it.
#pragma once

#include "Battle/Sprite/Actor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/SkillProcess.h"
#include "core/registry.h"

struct ShotInf;

class FeatureSkill : public Shared {
 public:
  FeatureSkill(Actor& owner, const PlayerSkillLevel& row) : m_row(row), m_tSprite(owner) {}

  /// Is called once, when the owner gets the ability.
  virtual void start() {}
  /// Is called in every frame in which the owner is free to act.
  virtual void update(double /*clock*/) {}
  virtual void doSkill() {}
  /// Handles an event that triggers a condition skill. By default it casts the ability.
  virtual void onEvent(SkillEvent) { doSkill(); }

  const PlayerSkillLevel m_row;
  double m_nCdTimeStamp = 0;  // when it last joined the queue

 protected:
  /// These make a hit with the row's damage; the second adds the row's buff.
  AttInf skillHit() const;
  AttInf skillHitWithBuff() const;
  SkillBuffData buffData() const { return {m_row.BuffTime, m_row.BuffPara1, m_row.BuffPara2}; }
  /// Makes the shot data for bullets that leave the owner's middle and deal this hit, with his properties.
  ShotInf shotOf(const AttInf& hit) const;
  /// Gives the row's Para3 as a count, kept between `least` and a safe maximum.
  int countOf(int least) const;
  Point ownersMiddle() const { return m_tSprite.m_position + Point{0, m_tSprite.m_colSize.h / 2}; }

  /// Places a bomb or a pool that hits with the owner's properties and the row's damage, and outlives him.
  /// Like summon, it gives null when the template is of another class.
  template <class Thing>
  Thing* leave(int templateId, Point at) const {
    Thing* thing = create<Thing>(templateId, {at, 1, false});
    if (!thing) return nullptr;
    thing->m_tPro = m_tSprite.m_tPro;
    thing->m_tAttInf = skillHit();
    return thing;
  }
  /// Summons a monster of the row's template at the owner's level. It doesn't count among those to be killed.
  template <class Monster>
  Monster* summon(Point at) const {
    return create<Monster>(m_row.BulletId, {at, m_tSprite.m_nNpcLevel, true});
  }

  Actor& m_tSprite;  // the owner

 private:
  template <class Class>
  static Class* create(int templateId, const Spawn& spawn) {
    Class* made = world().sprites.create<Class>(templateId, spawn);
    if (made) made->setInShadow(world().map.IsShadow(spawn.at));
    return made;
  }
};

/// An ability that spawns several things for each cast, a tenth of a second apart.
class SpawningSkill : public FeatureSkill {
 public:
  SpawningSkill(Actor& owner, const PlayerSkillLevel& row, int least)
      : FeatureSkill(owner, row), count_(countOf(least)), made_(count_) {}
  void doSkill() override;
  void update(double clock) override;

 protected:
  /// Spawns one thing. `number` counts from 1, failed attempts included.
  virtual void spawn(int number) = 0;
  bool startsAtOnce_ = false;

 private:
  const int count_;
  int made_;
  double nextAfter_ = 0;
};

using FeatureSkillFactory = Factory<FeatureSkill, Actor&, const PlayerSkillLevel&>;
#define FEATURE_SKILL(Class)                                                                                \
  ON_LOAD(                                                                                                  \
      FeatureSkillFactory::add(#Class, [](Actor& owner, const PlayerSkillLevel& row) -> Ref<FeatureSkill> { \
        return make<Class>(owner, row);                                                                     \
      });)
