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
  /// Monsters get their small bar.
  void initAfterAddToMap() override;
  bool updateLogic(double clock) override;
  /// Removes an actor without properties, whom nothing could hit or kill. Says whether it has.
  bool checkProExceptionAndDie();
  void updateMove(double clock) override;
  void dead() override;

  // ---- properties
  /// The row of its template's block at its level.
  void initPro() override;
  double getPro(Property which) const { return m_tPro.getPro(which); }
  double getOriPro(Property which) const { return m_tPro.getOriPro(which); }
  void setPro(Property which, double value) { m_tPro.setPro(which, value); }
  void changePro(Property which, double by) { m_tPro.changePro(which, by); }
  /// Makes a trap as much stronger as the server wants this battle's to be.
  void _fightingSuppress();

  // ---- dealing a hit
  /// A fresh record: m_tAttInf with the attack and element that it has now.
  virtual AttInf getAttInf();
  /// Hits the target with such a record.
  bool hit(Actor& target, int hits = 1);
  /// Whether it is among those that this one may hit, and can be hit now.
  bool canHit(const Actor& target) const { return target.canBeAttack() && isMyAttackTarget(target); }
  /// Hits all whose feet are in the circle. Gives the soldier if a monster's attack hit him.
  Actor* AOEOnGround(Point centre, double radius, const Actor* excluded = nullptr);
  /// Hits all whose collision box reaches into it. A detonation destroys props at once.
  void AOE(Point centre, double radius, const Actor* excluded = nullptr, bool detonate = false);
  /// The circle on the ground that warns of such an attack; the caller removes it.
  static Ref<HXArmature> initWarningArmature(double range, Point centre);

  // ---- taking one
  bool canBeAttack() const override;
  /// Whether it counted; the record then holds the damage. `hits` is for props, which count hits instead of
  /// life.
  virtual bool beAttack(AttInf& hit, int hits = 1);
  /// Its life has changed: whoever has a bar redraws it.
  virtual void _hpChangeUpdate() {}
  virtual void powerShieldHpChangeUpdate(double /*full*/, double /*left*/, AttributeType) {}
  /// The called friend has landed there.
  virtual void callFriHitBack(double /*angle*/, Point /*from*/) {}
  /// Takes hits in its place until their sum reaches the capacity; 0: no such shield.
  void setAbsorb(double capacity) { m_nAbsorbLeft = capacity; }
  bool isAbsorb() const { return m_nAbsorbLeft > 0; }

  // ---- what buffs and skills do to it
  virtual bool immuneControl() const { return m_bImmuneControl; }
  /// Whether what hurts it staggers it.
  virtual bool hasHurtState() const { return true; }
  virtual bool canUseSkill() const { return true; }
  /// Whether it takes that buff at all.
  virtual bool checkEffectByBuff(int /*buffId*/) const { return true; }
  void clearAllLimitMove();
  /// Of its effect pool; 0 without one.
  double getEffPoolProperty(EffectType type) const;
  /// Pets gather it.
  virtual void addAnger(double /*more*/) {}
  /// Whether the laser cannon of the user holds it or his black hole pulls it; it then does nothing else.
  virtual bool checkLaserAndBlackHole(Actor* user);

  // ---- teleport: a monster goes to the soldier, anybody else to m_transferPoint
  void doTransfer(std::string_view effect = "ani_eskill_eskill007_1");
  /// How far it gets that way before a wall stops it.
  Point getBlockPoint(double degrees, double distance);

  // ---- what shows over it
  /// A text that rises and fades.
  void showGeneralTextEffect(std::string_view text, Color color = {0, 255, 0});
  /// At most one text of a kind shows in 0.15 s, whoever asks.
  void showGeneralTetEffByImg(JumpFont::Kind kind, std::optional<double> value = {});
  /// Shows the small bar with the share of its life that is left.
  void showHpBar();

  ActorProperty m_tPro;
  BuffManager m_tBufferMgr;
  std::unique_ptr<EffPoolManager> m_tEffPoolMgr;  // of soldiers and pets
  AttInf m_tAttInf;                               // what all its hits have in common
  AttributeType m_nAttributeType = ATTRIBUTE_TYPE_NONE;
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
  /// A blinded attacker may miss.
  bool isMissed(AttInf& hit);
  /// Whether a shield took the whole hit.
  virtual bool isShielded(const AttInf& hit);
  void loseLife(const AttInf& hit);
  /// Flash, blood and the number.
  void showHit(const AttInf& hit);
  void dieOf(const AttInf& hit);
  /// Hurt state, knock-back and the buff that the hit carries.
  void surviveHit(const AttInf& hit);
  /// Rebound and passive effects.
  void reactToHit(AttInf& hit);

  virtual bool ifSetHurtState();
  virtual bool isHitBack() const { return !m_bIsInvincible; }
  virtual void beHitBack(const AttInf& hit);
  virtual void beAttackDo() {}
  virtual void setDeadEffectType(AttributeType /*ofKillingHit*/) {}

  /// Whether the user's beam has touched it and still lasts; it is then hit at once and at that interval.
  bool _doCheckLaser(const Actor* user, double interval);
  /// The step of a teleport at which it changes its place.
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
