// The ordinary monster, and the base of all special ones and of the bosses. It starts to appear as soon as it
// is created; its creator may then make it an elite or golden and give it other properties.
//   CommonEnemy.cpp has its life and looks, ...Behavior.cpp what it decides, ...Combat.cpp its hits and
//   strength.
#pragma once

#include "Battle/Abilities/FeatureSkillManager.h"
#include "Battle/Buffs/PowerShield.h"
#include "Battle/Guns/BarrageManager.h"
#include "Battle/Monsters/MonsterParams.h"
#include "Battle/Sprite/Actor.h"

struct MonsterGroup;

class CommonEnemy : public Actor {
  SCP_CLASS(CommonEnemy, Actor)

 public:
  /// The state of being knocked back by the player's called friend.
  static constexpr int ENEMY_HITBACK = 50;
  enum Behavior {
    BEHAVIOR_WAIT = 1,     // stands and looks out for a target
    BEHAVIOR_PATROL,       // takes a few steps, having seen none
    BEHAVIOR_TRACE,        // walks up to the target
    BEHAVIOR_ATTACK,       // stands within reach, and strikes or shoots whenever it may
    BEHAVIOR_ESCAPE,       // runs away
    BEHAVIOR_MOVE_RANDOM,  // changes its place after an attack
    BEHAVIOR_PATH          // walks around a wall
  };
  /// A monster's temper: fierce ones rush, timid ones escape once, sly ones move after attacking.
  enum AIType { AI_TYPE_STUPID = 1, AI_TYPE_FIERCE, AI_TYPE_TIMID, AI_TYPE_SLY };

  CommonEnemy();
  ~CommonEnemy() override;

  // ---- life
  void initByTemplateId(const NpcTemplate& row) override;
  void initAni() override;
  void initAfterAddToMap() override;
  void initExtendParams(const Table& params) override;
  /// Starts the monster's appearance.
  void onCreated() override;
  void setState(int state) override;
  SpriteAction getActionId(int state, double faceAngle) override;
  /// Shows the animation from another side or at another speed. A blow or a volley that has begun isn't begun
  /// anew.
  void continueAction() override { m_armature->goOnWith(m_nActionId, m_nAniPlayScale); }
  void dead() override;

  // ---- set-up by its creator
  void setEnemyGroupID(int id);
  /// Makes it an elite: larger, with a ring of light, a bar on the screen and the elites' barrage.
  void initEliteFeture();
  /// Makes it a golden monster, which leaves stronger bullets.
  void initGoldFeture();
  void createPowerShield(const PowerShieldInf& shield);
  /// Draws its abilities from a spawn point's pool: see drawFeatureSkills.
  virtual void initFeatureSkill(FeatureSkillList& pool, int most);
  /// Gives the monster exactly these abilities, leaving out those that the table of skills lacks.
  virtual void setFeatureSkills(FeatureSkillList skills);
  // Each of these replaces the monster's properties, which drops earlier additions.
  void resetAppointParam(const AppointParam& para);
  /// Takes the properties of a block at a level. Nothing changes when there is no such row.
  void tdProperty(int level, int block);
  /// Sets the properties for the bio-base, with that battle's level and element.
  void battleBioResetMonsterPro(const AppointParam& para);
  virtual void _initProInfoFromServer(const Table& battleData);
  /// Scales its properties by the server's difficulty adjustment. Unlike a trap's, they aren't rounded.
  void _fightingSuppress() override;

  // ---- behaviour
  bool updateLogic(double clock) override;
  void handleActionOver() override;
  void moveToDone() override;
  void setBehavior(Behavior behavior);

  // ---- combat
  bool immuneControl() const override { return m_bIsElite; }
  void callFriHitBack(double angle, Point from) override;
  void _hpChangeUpdate() override;
  void powerShieldHpChangeUpdate(double full, double left, AttributeType type) override;

  Behavior m_nBehavior = BEHAVIOR_WAIT;
  int m_nAIType = AI_TYPE_STUPID;
  bool m_bIsCloseCompbat = true;
  double m_nViewDis = 1000, m_nAttackDis = 100, m_nShotDis = 600;
  double m_nAttackInterval = 3;

  int m_nEnemyGroupID = -1;
  bool m_bIsGold = false;
  FeatureSkillList m_tSkillList;
  FeatureSkillManager m_tFeatureSkillManager;
  std::optional<PowerShield> m_tPowerShield;
  BarrageManager m_tBarrageManager;

 protected:
  /// Tells which three animations of the model, one for each facing, belong to a state.
  virtual int getOffset(int state) const;
  /// Is called when the monster has entered ST_DIE.
  virtual void startDying();
  /// Shows the monster's remains. `fallen` says that it has toppled over before.
  virtual void showDeadExplodeBySkill(bool fallen);
  /// Shows the stain and the skull of a dead monster.
  void showDeadExplode();
  /// Shows an elite's ring of light, enlarged for a body that is wider than `plainWidth`.
  void showEliteLightRing(double plainWidth = 80);
  /// Offers the event to its abilities.
  void doConditionSkill(SkillEvent event) { m_tFeatureSkillManager.doConditionSkill(event); }

  /// Tells whether the monster may act now.
  virtual bool canUpdate() const { return !m_armatureAppear; }
  virtual void setAIType(int type);
  void faceTarget();

  /// Is called when an animation passes a key frame with that event.
  virtual void onKeyFrame(std::string_view event);
  /// Gives the bone from which the event shoots, or the empty text when it is no shot.
  virtual std::string_view _getSightByEventName(std::string_view event) const;
  /// Gives a bone's rectangle on the map, or nothing when the model lacks the bone.
  std::optional<Rect> boneOnMap(std::string_view bone) const;
  /// Gives the point from which shots start: the middle of that bone, or else the monster's feet.
  Point getShotPoint(std::string_view bone) const;
  /// Hits the target if it stands where the blow of this facing falls.
  void _attckTarget();

  bool isShielded(const AttInf& hit) override;
  bool ifSetHurtState() override;
  bool hasHurtState() const override;
  bool isHitBack() const override { return Actor::isHitBack() && !m_bIsElite; }
  void beHitBack(const AttInf& hit) override;
  void beAttackDo() override;
  void setDeadEffectType(AttributeType type) override { m_nDeadEffectType = type; }

  int m_nActionFaceIndex = 0;  // from behind, from the side, from the front
  double m_nTraceInterval = 1, m_nTraceRadius = 100;
  Ref<HXArmature> m_armatureLightRing;
  bool m_bLeavesSkull = true;

 private:
  void dieAsLastMonster();
  void callBackDead();

  bool isCallFriHitBack(double clock);
  void listenToGroup();
  void updateBehavior();
  void _behaivorWait();
  void _behaivorTrace();
  void _behaivorAttack();
  void _behaivorEscape();
  void _behaivorMoveRandom();
  void _behaivorPath();
  void startPatrol();
  void startEscape();
  void startPath(Behavior before);
  virtual bool _findTarget();
  bool isTargetWithin(double distance) const;
  bool hasLineOfFire() const;
  double angleAwayFromTarget() const;
  void changeSpeed(double by);
  double since(double stamp) const { return m_nTimeStamp - stamp; }

  void attackkeyFrameCallBack(const Value& bone, const Value& event);
  void _doHatredlinkage();
  void _playBeattackMusic();
  void strengthen(double life, double attack);
  void monsterAttackInhibit();
  bool isOnItsWay() const { return m_nBehavior == BEHAVIOR_ESCAPE || m_nBehavior == BEHAVIOR_PATH; }

  MonsterGroup* group_ = nullptr;
  unsigned alarmsHeard_ = 0;
  AttributeType m_nDeadEffectType = AttributeType::NONE;
  Ref<HXArmature> m_pLastEnemyDead;

  // Of the running behaviour: when it began or last took a new direction, and how long after that it goes on.
  double behaviorStamp_ = 0, behaviorDelay_ = 0;
  double m_nWaitDelayTime = 0;  // before it looks out
  double m_nAttackStamp = 0, m_nRushTimeStamp = 0, m_nPathTimeStamp = 0;
  double m_nHitBackTempTime = 0, m_nTimeStampHurt = 0;
  bool m_bRushing = false, m_bRandomMoving = false;
  bool m_bEscapse = false;  // it has had its one escape
  bool runningAway_ = false;
};
