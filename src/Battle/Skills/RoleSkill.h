// One skill of one soldier, at his level, with its cool-down. Its row names its class, which says ROLE_SKILL.
#pragma once

#include "Battle/Bullets/ShotInf.h"
#include "Battle/Player/Role.h"
#include "Battle/Skills/AllSkill.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/SkillProcess.h"
#include "core/registry.h"

class RoleSkill : public Shared {
 public:
  using Classes = Factory<RoleSkill, Role&, const PlayerSkillLevel&>;
  /// Null when no class has the row's name. The holder owns his skills.
  static Ref<RoleSkill> create(Role& holder, const PlayerSkillLevel& row) {
    return Classes::create(row.ScpTableName, holder, row);
  }
  RoleSkill(Role& holder, const PlayerSkillLevel& row);

  int id() const { return m_row.SkillId; }
  /// Seconds until it has cooled down.
  double getCDLeft() const;
  bool isReady() const { return getCDLeft() <= 0 && canDoSkill(); }
  /// It can be used when the holder can't act at all.
  virtual bool isEscape() const { return false; }
  /// Starts the cool-down and does what it does.
  void use();
  /// Each frame of an active skill.
  virtual void update(double /*clock*/) {}
  /// The holder has the passive skill that makes this one stronger.
  virtual void upgrade(const PlayerSkillLevel& /*passive*/) {}

 protected:
  /// All that it asks but the cool-down.
  virtual bool canDoSkill() const { return !m_tSprite.m_bAttractByBlackHole; }
  virtual void doSkill() {}

  /// A hit with the row's damage.
  AttInf skillHit() const;
  /// Adds the row's buff to one.
  void addBuff(AttInf& hit) const;
  /// For a projectile that carries such a hit, and the holder's properties of this moment.
  ShotInf skillShot() const;
  /// Para1 percent of the holder's attack, and Para2.
  double amountByAttack() const;
  /// Over the holder, or on the map.
  void playEffect(std::string_view armature, std::optional<Point> onMap = {}) const;

  Role& m_tSprite;
  PlayerSkillLevel m_row;

 private:
  double m_nCDTime;
  std::optional<double> m_nCDStamp;
};

/// In the source file of a class that rows of skills may name.
#define ROLE_SKILL(Class)                                                                                   \
  ON_LOAD(RoleSkill::Classes::add(#Class, [](Role& holder, const PlayerSkillLevel& row) -> Ref<RoleSkill> { \
            return make<Class>(holder, row);                                                                \
          });)
