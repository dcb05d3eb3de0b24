// Everybody on the map but the bullets: who is there, who is near enough to act, and who is a target.
#pragma once

#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "Battle/BattleDefine.h"
#include "core/object.h"
#include "platform/ui/units.h"

class Actor;
class Bindable;
class GameControllBase;
class GameSprite;
class HXUIElement;
class Soldier;
struct NpcTemplate;
struct Placement;

/// How a sprite comes into being during play.
struct Spawn {
  Point at = {};
  int level = -1;         // below 1: the one given last for its template, else the template's own
  bool bExEnemy = false;  // summoned: no count of monsters knows of it
};

/// Whom a search passes over: those that a bullet has hit already.
using Excluded = std::span<const Weak<Actor>>;

class SpriteManage {
 public:
  // These give what runs now, for those who stand outside the world. The pointers are null while nothing
  // runs.
  static GameControllBase* getCurGameCtrl();
  /// Gives the scene's view. Those who know scenes call GameSceneBase::current() instead.
  static Bindable* getCurGameScene();
  /// Gives the player's soldier as the controls know him.
  static Soldier* getRole();
  /// Gives the running scene's BattleMode; 0 while none runs.
  static int getCurBattleMode();
  /// Tells whether a battle runs. It is false in a town and where nothing is played.
  static bool isInBattleSceneEx();

  SpriteManage();
  ~SpriteManage();

  /// Makes the sprites of the scene file, the soldier first.
  void initSprite();
  /// Makes a sprite during play. It acts from this frame on. Gives null when the template or its class is
  /// unknown.
  GameSprite* createSprite(int templateId, const Spawn& spawn = {});
  /// Makes a sprite of that class. Gives null also when the template is of another class; such a sprite
  /// leaves at once.
  template <class Class>
  Class* create(int templateId, const Spawn& spawn = {}) {
    GameSprite* made = createSprite(templateId, spawn);
    auto* wanted = dynamic_cast<Class*>(made);
    if (made && !wanted) discard(*made);
    return wanted;
  }
  /// Is told by a sprite that it has died.
  void spriteDie(GameSprite& sprite);

  /// Steps each active sprite: its logic, then its movement.
  void update(double clock);
  /// Decides at once who acts and who shows. Otherwise that happens twice a second.
  void rebuildActiveSet();
  /// Wakes a sprite at once.
  void _activeSprite(GameSprite& sprite);

  // These lists grow while somebody walks them whenever a sprite is made, so walk them by index or with
  // forEach. The dead stay in them until the next frame.
  const std::vector<Ref<GameSprite>>& getAllSpriteList() const { return all_; }
  const std::vector<GameSprite*>& getActiveSpriteList() const { return active_; }
  const std::vector<Actor*>& getActiveMonsterList() const { return monsters_; }
  /// Gives those whom the soldier may hit.
  const std::vector<Actor*>& getActiveRoleTargetList() const { return roleTargets_; }
  /// Calls the work with each living sprite of a class, active or not.
  template <class Class = GameSprite, class Work>
  void forEach(Work work) const {
    for (size_t i = 0, count = all_.size(); i < count; ++i)
      if (auto* sprite = dynamic_cast<Class*>(all_[i].get()); sprite && sprite->m_nState != ST_DEAD)
        work(*sprite);
  }
  GameSprite* getNPCSpriteById(int npcId) const;
  /// Lets all summoned monsters die, as they do with the last ordinary one.
  void setExEnemyDie();

  // Targets for the player's side, measured from the soldier. An old target that can still be hit stays,
  // unless the nearest one is nearer by `margin` or more.
  Actor* getNearestMonster(double radius, Camp camp, Actor* old = nullptr, double margin = 80,
                           Excluded = {}) const;
  /// Finds only whom this helper of the soldier, or his bullet, may hit, too.
  Actor* getNearestMonsterFor(const Actor& helper, double radius, Camp camp, Actor* old = nullptr,
                              double margin = 80, Excluded = {}) const;
  Actor* getNearestSceneItem(double radius, Camp camp, Actor* old = nullptr, double margin = 80,
                             Excluded = {}) const;
  /// Finds the nearest one of any of these camps, or a prop that is there to be shot at. Only tests call this
  /// so far.
  Actor* getNearestTarget(double radius, std::span<const Camp> camps, Actor* old = nullptr,
                          double margin = 80, Excluded = {}) const;
  Actor* getFarestMonster(double radius, Camp camp, Point from, Excluded = {}) const;

  bool m_bShowTargetArrow = true;   // over the soldier's target, while he aims by himself
  bool m_bExistHumenEnemy = false;  // somebody who can roar
  /// Percent by which the server makes this battle's monsters and traps stronger.
  struct {
    double nAtt = 0, nHp = 0, nCriRate = 0;
  } m_tEnemyPropertyAjust;

 private:
  GameSprite* build(const NpcTemplate& row, const Spawn& spawn, const Placement* placed);
  void place(const Placement& entry);
  void discard(GameSprite& sprite);
  void initPropertyAjust();
  void forgetTheDead();
  bool _canActive(const GameSprite& sprite) const;
  void updateTargetEffect();

  std::vector<Ref<GameSprite>> all_;
  std::vector<Ref<GameSprite>> fallen_;  // of the scene file: they have one life, and stay to the end
  std::vector<GameSprite*> active_;
  std::vector<Actor*> monsters_, roleTargets_;
  std::vector<std::unique_ptr<NpcTemplate>> placedRows_;
  std::unordered_map<int, int> lastLevels_;
  int m_nSpriteTagCounter = 1;
  bool someoneDied_ = false;
  double m_nUpdateActiveSpriteStamp = 0;
  Ref<HXUIElement> m_targetEffect;
  int m_tOldTargetMonsterAim = -1;  // the tag of the soldier's last target; -1 since he has had none
};
