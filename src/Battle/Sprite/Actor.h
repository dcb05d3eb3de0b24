// A sprite that fights or can be hurt. Every hit of the game goes through beAttack.
#pragma once

#include "Battle/Buffs/BuffManager.h"
#include "Battle/Effects/JumpFont.h"
#include "Battle/Rules/ActorProperty.h"
#include "Battle/Rules/AttInf.h"
#include "Battle/Sprite/GameSprite.h"

class EffPoolManager;
enum EffectType : int;

class Actor : public GameSprite {
  SCP_CLASS(Actor, GameSprite)

 public:
  Actor();
  ~Actor() override;
  Actor* asActor() final { return this; }

  void initByTemplateId(const NpcTemplate& row) override;
  /// Adds the small health bar to a monster.
  void initAfterAddToMap() override;
  bool updateLogic(double clock) override;
  /// Removes an actor without properties, whom nothing could hit or kill. Says whether it has.
  bool checkProExceptionAndDie();
  void updateMove(double clock) override;
  void dead() override;

  // ---- properties
  /// Takes the properties from the template's block, at the actor's level.
  void initPro() override;
  double getPro(Property which) const { return m_tPro.getPro(which); }
  double getOriPro(Property which) const { return m_tPro.getOriPro(which); }
  void setPro(Property which, double value) { m_tPro.setPro(which, value); }
  void changePro(Property which, double by) { m_tPro.changePro(which, by); }
  /// Scales its current properties by the server's difficulty adjustment for this battle.
  virtual void _fightingSuppress();

  // ---- dealing a hit
  /// Makes a new hit: m_tAttInf with the actor's current attack and element.
  virtual AttInf getAttInf();
  /// Hits the target with getAttInf().
  bool hit(Actor& target, int hits = 1);
  /// Tells whether the target is an enemy of this actor and can be hit now.
  bool canHit(const Actor& target) const { return target.canBeAttack() && isMyAttackTarget(target); }
  /// Hits all whose feet are in the circle. Gives the soldier if a monster's attack hit him.
  Actor* AOEOnGround(Point centre, double radius, const Actor* excluded = nullptr);
  /// Hits all whose collision box reaches into the circle. A detonation destroys props at once.
  void AOE(Point centre, double radius, const Actor* excluded = nullptr, bool detonate = false);
  /// Shows the circle on the ground that warns of an area attack. The caller removes it.
  static Ref<HXArmature> initWarningArmature(double range, Point centre);

  // ---- taking a hit
  bool canBeAttack() const override;
  /// Takes a hit, and tells whether it counted; `hit` then holds the damage. `hits` is for props, which count
  /// hits instead of life.
  virtual bool beAttack(AttInf& hit, int hits = 1);
  /// Is called when the hit points have changed, to redraw the health bar.
  virtual void _hpChangeUpdate() {}
  virtual void powerShieldHpChangeUpdate(double /*full*/, double /*left*/, AttributeType) {}
  /// Knocks the actor back from where the player's called friend has landed.
  virtual void callFriHitBack(double /*angle*/, Point /*from*/) {}
  /// Sets a shield that absorbs hits until their sum reaches the capacity; 0 removes it.
  void setAbsorb(double capacity) { m_nAbsorbLeft = capacity; }
  bool isAbsorb() const { return m_nAbsorbLeft > 0; }

  // ---- what buffs and skills do to it
  virtual bool immuneControl() const { return m_bImmuneControl; }
  /// Tells whether damage staggers the actor.
  virtual bool hasHurtState() const { return true; }
  virtual bool canUseSkill() const { return true; }
  /// Tells whether that buff can affect the actor.
  virtual bool checkEffectByBuff(int /*buffId*/) const { return true; }
  void clearAllLimitMove();
  /// Gives the value of a passive effect, or 0 when the actor has no effect pool.
  double getEffPoolProperty(EffectType type) const;
  /// Adds to the anger that a pet spends on its anger skill.
  virtual void addAnger(double /*more*/) {}
  /// Tells whether the user's laser cannon holds the actor or his black hole pulls it. The actor then does
  /// nothing else.
  virtual bool checkLaserAndBlackHole(Actor* user);

  // ---- teleport: a monster goes to the soldier, anybody else to m_transferPoint
  void doTransfer(std::string_view effect = "ani_eskill_eskill007_1");
  /// Gives the farthest point in that direction that the actor reaches before a wall stops it.
  Point getBlockPoint(double degrees, double distance);

  // ---- what shows over it
  /// Shows a text over the actor, which rises and fades. Only tests call this so far.
  void showGeneralTextEffect(std::string_view text, Color color = {0, 255, 0});
  /// Shows a floating text over the actor. At most one of a kind shows in 0.15 s, among all actors.
  void showGeneralTetEffByImg(JumpFont::Kind kind, std::optional<double> value = {});
  /// Shows the small bar with the share of its life that is left.
  void showHpBar();

  ActorProperty m_tPro;
  BuffManager m_tBufferMgr;
  std::unique_ptr<EffPoolManager> m_tEffPoolMgr;  // of soldiers and pets
  AttInf m_tAttInf;                               // what all its hits have in common
  AttributeType m_nAttributeType = AttributeType::NONE;
  Weak<Actor> m_tTarget;
  Weak<Actor> m_tOwner;           // who shot this bullet, whose pet this is
  double m_nHitBackSpeed = 0;     // factor on what knocks it back
  double m_nWeaponAddtional = 0;  // its gun's factor on the damage, in ten-thousandths
  int m_nObjectHp = 0;            // hits that a prop still takes
  bool m_bIsElite = false;
  bool m_bBeKill = false;  // it died of a hit

  // Soldiers only: what their head shots add; what the stronger one of a duel is spared, as a fraction.
  double m_nBaoTouAddHurt = 0, m_nArenaCombatPressHurtRate = 0;

  bool m_bIsInvincible = false, m_bIsStun = false, m_bIsImprison = false, m_bIsSilent = false;
  bool m_bImmuneControl = false;
  double m_nMoveLimitRate = 0;  // by which buffs that hold it are shorter
  bool m_bAttractByBlackHole = false, m_bAttackByLaser = false;
  bool m_bStartTransfer = false;
  Point m_transferPoint;

  Ref<HXUIElement> m_hpBar;
  Point m_jumpStringPoint;      // where its damage numbers start, in its element
  double m_nLastHurtStamp = 0;  // of the last of them

 protected:
  // The steps of beAttack, for classes that put them together in another way.
  void rollCrit(AttInf& hit) const;
  /// Rolls whether the hit misses, as that of a blinded attacker may.
  bool isMissed(AttInf& hit);
  /// Lets shields take the hit, and tells whether they took all of it.
  virtual bool isShielded(const AttInf& hit);
  void loseLife(const AttInf& hit);
  /// Shows the hit's flash, blood and damage number.
  void showHit(const AttInf& hit);
  void dieOf(const AttInf& hit);
  /// Applies the hurt state, the knock-back and the buff of a hit that didn't kill.
  void surviveHit(const AttInf& hit);
  /// Triggers damage reflection and passive effects.
  void reactToHit(AttInf& hit);

  /// Rolls whether the hit may stagger the actor and knock it back.
  virtual bool ifSetHurtState();
  virtual bool isHitBack() const { return !m_bIsInvincible; }
  virtual void beHitBack(const AttInf& hit);
  /// Is called after a hit that didn't kill, for the reactions of derived classes.
  virtual void beAttackDo() {}
  virtual void setDeadEffectType(AttributeType /*ofKillingHit*/) {}

  /// Tells whether the user's laser beam has touched the actor and still lasts. If so, it hits the actor at
  /// once and then at that interval.
  bool _doCheckLaser(const Actor* user, double interval);
  /// Moves the actor to the destination of its teleport.
  virtual void transFerToPoint(Point place);

  void _showBeAttackShader();
  void showBleed();
  void showExplode();
  /// Gives the body a hidden small bar, if it has none.
  void addHpBar(Point place, Point scale);

 private:
  template <class Reaches>
  Actor* hitArea(Point centre, double radius, const Actor* excluded, bool detonate, Reaches reaches);
  void disappear();
  void appear();
  void breakInvincible();
  bool _doCheckBlackHole(const Actor* user);
  void moveToBlackHole(Point place);

  double m_nAbsorbLeft = 0;
  double m_nLastShowBleedStamp = 0, m_nHurtShaderStamp = 0, m_nHurtByLayserStamp = 0;
  Ref<HXArmature> m_armatureTranferEffect;
};
