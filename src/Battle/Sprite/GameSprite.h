// Whatever stands on the map of a town or a battle. An object is one life (see SpriteFactory.h): the members
// start as they are declared, and whoever remembers a sprite beyond the frame holds it in a Weak<>.
//   Places are map units, y up; a sprite's position is the middle of its feet. Angles are radians from 0 to a
//   full turn, 0 to the right, counter-clockwise; -1: none yet.
#pragma once

#include <memory>

#include "Battle/BattleDefine.h"
#include "Battle/World/GridRange.h"
#include "Battle/World/MoveCtrl.h"
#include "platform/ui/armature.h"

class Actor;
class AutoMoveCtrl;
struct NpcTemplate;
struct BaseInf;

/// An animation of a sprite's armature, mirrored when the scale is -1.
struct SpriteAction {
  int id = 0;
  double scaleX = 1;
};

class GameSprite : public Bindable {
  SCP_CLASS(GameSprite, Object)

 public:
  GameSprite();
  ~GameSprite() override;

  // ---- coming to be. The position and the level are known; then, in this order:
  /// Takes over the row, which holds for the scene, and runs the next four steps.
  virtual void initByTemplateId(const NpcTemplate& row);
  /// Properties; only actors have them.
  virtual void initPro() {}
  /// Gives m_element, which is on the map, its armature: that of the row's model, unless the body has one.
  virtual void initAni();
  /// Measures the collision box, adds the shadow and stands.
  virtual void initAfterAddToMap();
  /// The parameters of its template, all of them texts; one of the scene file gets that file's afterwards.
  virtual void initExtendParams(const Table& /*params*/) {}
  /// All is read, and the controller knows of it. Whoever made it goes on from here.
  virtual void onCreated() {}
  /// What the scene file says of its place and flags; before all else.
  virtual void initBaseInf(const BaseInf& inf);
  /// The light out of which monsters come: ST_APPEAR hides the armature, plays it and ends with it.
  virtual void initAppearAni();

  // ---- a frame
  /// False tells a class that extends it to stop.
  virtual bool updateLogic(double clock);
  virtual void updateMove(double clock);
  virtual void updateZOrder(double clock);
  /// Leads the camera to it.
  virtual void updateCamera();
  virtual void beActive();
  virtual void beUnActive() { m_bIsActive = false; }
  void setTimeStamp(double clock);
  /// Far from the screen it isn't drawn.
  virtual void setHideSwitch(bool hide);
  void setVisible(bool visible);

  // ---- states and animations
  /// One of SpriteState, or one of the class's own. ST_DEAD is final and runs dead().
  virtual void setState(int state);
  bool isDying() const { return m_nState == ST_DIE || m_nState == ST_DEAD; }
  /// An animation of ST_ATTACK, ST_HURT, ST_DIE or ST_APPEAR has ended.
  virtual void handleActionOver();
  virtual SpriteAction getActionId(int /*state*/, double /*faceAngle*/) { return {}; }
  /// Starts the animation of its state and facing, unless it plays already.
  virtual void updateActionId();
  virtual void playAction();
  virtual void setFaceAngle(double angle);
  void setFaceToRole();
  void stopAni();
  void resumeAni();
  virtual void setOpacity(double opacity);
  virtual void setInShadow(bool inShadow) { setOpacity(inShadow ? 128 : 255); }
  /// Later, by the time of the screen; not in a pause, and never in another life.
  template <class Work>
  void after(double seconds, Work work) {
    runAfter(seconds, callback(this, std::move(work)));
  }

  // ---- moving
  virtual void setPosition(Point place);
  /// Above the ground, for what flies: it is drawn higher by half of that.
  void setPosition(Point ground, double height);
  virtual void move(double angle);
  virtual void moveTo(Point place);
  /// Told by the mover.
  virtual void moveToDone();
  virtual void setMoveAngle(double angle);
  void setCurSpeed(double speed);
  /// Its walking speed with what slows or speeds it.
  double getMoveSpeed() const;
  virtual double _getCurSpeedByState(int state) const;
  bool isMoved() const { return m_position != m_lastPosition; }
  double getAngleToTarget(const GameSprite& target) const;
  /// Squared.
  double getDisFromTarget(const GameSprite& target) const;
  /// What can be hit, on the map; the element's scale doesn't count.
  Rect colRect() const { return {m_position.x - m_colSize.w / 2, m_position.y, m_colSize.w, m_colSize.h}; }
  /// Tells the grid of targets where it is now.
  void updateGrid();
  /// Closes the cells under one whose template blocks the way, or opens again what it closed.
  void changeBlockToMap(bool block);

  // ---- fighting; see Actor
  virtual Actor* asActor() { return nullptr; }
  bool isMyAttackTarget(const GameSprite& target) const;
  virtual bool canBeAttack() const { return m_nState != ST_APPEAR && !isDying(); }
  /// For setState alone. Buffs end, loot drops, the body hides, the controller hears of it.
  virtual void dead();

  // ---- of its template
  const NpcTemplate* m_row = nullptr;  // bullets have none
  int m_nNpcTemplateId = 0, m_nNpcLevel = 1;
  Camp m_nCamp = CAMP_OTHER;
  double m_nMoveSpeed = 0;
  bool m_bCanBeAttack = false;  // by the player and his pets, whatever its camp

  // ---- in the world
  int m_nTag = -1;  // counts the sprites of a scene
  bool m_bIsActive = false;
  bool m_bIsExSprite = false;  // made during play
  bool m_bExEnemy = false;     // summoned
  bool m_bAlwaysActive = true, m_bCantBeActive = false, m_bVisible = true;
  Rect m_tActiveBox;  // from its position; it wakes when the camera sees that
  double m_nTimeStamp = 0, m_nLastTimeStamp = 0;
  double m_nBornStamp = 0;  // when it had appeared

  // ---- place and motion
  int m_nState = -1;
  Point m_position, m_initPosition, m_lastPosition;
  double m_nFaceAngle = -1, m_nMoveAngle = -1;
  Size m_colSize;  // empty: it has no collision box
  MoveCtrl m_tMoveCtrl{*this};
  Ref<AutoMoveCtrl> m_tAutoMoveCtrl;                    // of those who find their way
  bool m_bCheckBlock = true, m_bCheckHalfBlock = true;  // walls stop it; so do props and low walls
  bool m_bUpdateCamera = false;                         // the camera follows it
  bool m_bIsAddObjToGrid = false;                       // the player's side finds it in the grid
  GridRange m_gridRange;

  // ---- its body
  /// Children with a tag stay with the body when a life ends; classes take theirs from `ownTags` on.
  enum BodyTag { armatureTag = 1, shadowTag, hpBarTag, appearTag, ownTags };
  Ref<HXUIElement> m_element;
  Ref<HXArmature> m_armature, m_armatureAppear;
  Ref<HXUIElement> m_imgShadow;
  int m_nActionId = -1;
  double m_nAniPlayScale = 1;  // counts from the next animation on
  bool m_bHasShadow = true;
  bool m_bShowShadow = true;  // it pales where the map has shade
  bool m_bCtrlArmaturePlay = true;
  double m_nShadowScaleWidth = 80;  // of the collision box that has a shadow of the picture's size
  std::optional<int> m_nForceZOrder;

 protected:
  void initArmature(std::string_view model);
  void _initColBox();
  void showShadow();
  /// Makes handleActionOver the end of the armature's animations.
  void reportActionOver(HXArmature& armature);

 private:
  friend class SpriteManage;
  void runAfter(double seconds, Callback work);
  void orderByHeight();
  void playAppearAction();
  void onAppearActionOver();
  void onActionOver();
  void updateDebugInf();

  double m_nUpdateZOrderStamp = 0;
  bool m_bListed = false;  // among the active
  std::optional<Rect> blocked_;
};
