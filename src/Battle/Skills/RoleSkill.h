// One skill of one soldier, at his level, with its cool-down. Its row names its class, which is registered
// with ROLE_SKILL.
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
  /// Creates the skill that a row names, or null when there is no such class. The holder owns his skills.
  static Ref<RoleSkill> create(Role& holder, const PlayerSkillLevel& row) {
    return Classes::create(row.ScpTableName, holder, row);
  }
  RoleSkill(Role& holder, const PlayerSkillLevel& row);

  int id() const { return m_row.SkillId; }
  /// Gives the seconds of cool-down that are left.
  double getCDLeft() const;
  bool isReady() const { return getCDLeft() <= 0 && canDoSkill(); }
  /// Tells whether the skill can be used even while its holder can't act.
  virtual bool isEscape() const { return false; }
  /// Starts the cool-down and casts the skill.
  void use();
  /// Is called in each frame, for an active skill.
  virtual void update(double /*clock*/) {}
  /// Strengthens this skill by a passive skill that the holder has.
  virtual void upgrade(const PlayerSkillLevel& /*passive*/) {}

 protected:
  /// Tells whether the skill can be used now, apart from its cool-down.
  virtual bool canDoSkill() const { return !m_tSprite.m_bAttractByBlackHole; }
  virtual void doSkill() {}

  /// Makes a hit with the row's damage.
  AttInf skillHit() const;
  /// Adds the row's buff to a hit.
  void addBuff(AttInf& hit) const;
  /// Makes the shot data for a projectile, with the skill's hit and the holder's current properties.
  ShotInf skillShot() const;
  /// Gives Para1 percent of the holder's attack, plus Para2.
  double amountByAttack() const;
  /// Plays an effect over the holder, or at a place on the map.
  void playEffect(std::string_view armature, std::optional<Point> onMap = {}) const;

  Role& m_tSprite;
  PlayerSkillLevel m_row;

 private:
  double m_nCDTime;
  std::optional<double> m_nCDStamp;
};

/// Registers a class so that rows of skills can name it. Write it in the class's source file.
#define ROLE_SKILL(Class)                                                                                   \
  ON_LOAD(RoleSkill::Classes::add(#Class, [](Role& holder, const PlayerSkillLevel& row) -> Ref<RoleSkill> { \
            return make<Class>(holder, row);                                                                \
          });)
