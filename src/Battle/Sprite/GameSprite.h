// The base of everything that stands on the map of a town or a battle. A sprite object is never reused after
// its death (see SpriteFactory.h), so code that keeps a sprite beyond the frame holds it in a Weak<>.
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

  // ---- creation. The position and the level are set; then these are called in this order:
  /// Initialises the sprite from its template row, and runs the steps below. The row is valid for the whole
  /// scene.
  virtual void initByTemplateId(const NpcTemplate& row);
  /// Sets up the combat properties, which only actors have.
  virtual void initPro() {}
  /// Adds the armature of the row's model to m_element, unless a reused body has it already.
  virtual void initAni();
  /// Measures the collision box, adds the shadow and enters the standing state.
  virtual void initAfterAddToMap();
  /// Reads the extra parameters of the template, which are all texts. For a sprite of the scene file it is
  /// called again with that file's parameters.
  virtual void initExtendParams(const Table& /*params*/) {}
  /// Is called when the sprite is fully set up and the controller knows of it.
  virtual void onCreated() {}
  /// Reads the place and flags that the scene file gives. It is called before the other steps.
  virtual void initBaseInf(const BaseInf& inf);
  /// Prepares the light in which a monster appears. ST_APPEAR hides the sprite until the light has played.
  virtual void initAppearAni();

  // ---- a frame
  /// Runs one frame of the sprite's logic. False tells an override to skip the rest of its frame.
  virtual bool updateLogic(double clock);
  virtual void updateMove(double clock);
  virtual void updateZOrder(double clock);
  /// Moves the camera to the sprite.
  virtual void updateCamera();
  virtual void beActive();
  virtual void beUnActive() { m_bIsActive = false; }
  void setTimeStamp(double clock);
  /// Hides the sprite while it is far from the screen, or shows it again.
  virtual void setHideSwitch(bool hide);
  void setVisible(bool visible);

  // ---- states and animations
  /// Enters a state: one of SpriteState, or one of the class's own. ST_DEAD is final and runs dead().
  virtual void setState(int state);
  bool isDying() const { return m_nState == ST_DIE || m_nState == ST_DEAD; }
  /// Is called when an animation of ST_ATTACK, ST_HURT, ST_DIE or ST_APPEAR has ended.
  virtual void handleActionOver();
  virtual SpriteAction getActionId(int /*state*/, double /*faceAngle*/) { return {}; }
  /// Starts the animation of its state and facing, unless it plays already.
  virtual void updateActionId();
  virtual void playAction();
  /// Shows the running animation from another side or at another speed.
  virtual void continueAction() { playAction(); }
  virtual void setFaceAngle(double angle);
  void setFaceToRole();
  void stopAni();
  void resumeAni();
  virtual void setOpacity(double opacity);
  virtual void setInShadow(bool inShadow) { setOpacity(inShadow ? 128 : 255); }
  /// Runs the work after a delay in screen time. A pause holds it up, and it ends with the sprite.
  template <class Work>
  void after(double seconds, Work work) {
    runAfter(seconds, callback(this, std::move(work)));
  }

  // ---- moving
  virtual void setPosition(Point place);
  /// Places a flying sprite above the ground. It is drawn higher by half of the height.
  void setPosition(Point ground, double height);
  virtual void move(double angle);
  virtual void moveTo(Point place);
  /// Is called by m_tMoveCtrl when a move to a place has ended.
  virtual void moveToDone();
  virtual void setMoveAngle(double angle);
  void setCurSpeed(double speed);
  /// Gives the walking speed, including slow-downs and speed-ups.
  double getMoveSpeed() const;
  virtual double _getCurSpeedByState(int state) const;
  bool isMoved() const { return m_position != m_lastPosition; }
  double getAngleToTarget(const GameSprite& target) const;
  /// Gives the square of the distance to the target.
  double getDisFromTarget(const GameSprite& target) const;
  /// Tells whether the other is at most that far away.
  bool isWithin(const GameSprite& other, double reach) const;
  /// Tells whether the other is less than that far away.
  bool isNearerThan(const GameSprite& other, double reach) const;
  /// Gives the collision box in map coordinates. The element's scale doesn't count.
  Rect colRect() const { return {m_position.x - m_colSize.w / 2, m_position.y, m_colSize.w, m_colSize.h}; }
  /// Updates the sprite's place in the grid of targets.
  void updateGrid();
  /// Blocks or frees the map cells under a sprite whose template is an obstacle.
  void changeBlockToMap(bool block);

  // ---- fighting; see Actor
  virtual Actor* asActor() { return nullptr; }
  bool isMyAttackTarget(const GameSprite& target) const;
  virtual bool canBeAttack() const { return m_nState != ST_APPEAR && !isDying(); }
  /// Completes the death: ends buffs, drops loot, hides the body and tells the controller. Only setState
  /// calls it.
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
  bool m_bIsExSprite = false;    // made during play
  bool m_bExEnemy = false;       // summoned
  bool m_bAlwaysActive = true;   // it also acts out of view
  bool m_bCantBeActive = false;  // it never acts
  bool m_bVisible = true;
  Rect m_tActiveBox;  // from its position; it wakes when the camera sees that
  double m_nTimeStamp = 0, m_nLastTimeStamp = 0;
  double m_nBornStamp = 0;  // when it had appeared

  // ---- place and motion
  int m_nState = -1;
  Point m_position, m_initPosition, m_lastPosition;
  double m_nFaceAngle = -1, m_nMoveAngle = -1;
  Size m_colSize;  // empty: it has no collision box
  MoveCtrl m_tMoveCtrl{*this};
  Ref<AutoMoveCtrl> m_tAutoMoveCtrl;                    // only of those who walk around walls
  bool m_bCheckBlock = true, m_bCheckHalfBlock = true;  // walls stop it; so do props and low walls
  bool m_bUpdateCamera = false;                         // the camera follows it
  bool m_bIsAddObjToGrid = false;                       // the player's side finds it in the grid
  GridRange m_gridRange;

  // ---- its body
  /// Tags of the body's parts. Tagged children are kept when the body is reused; derived classes number
  /// theirs from `ownTags` on.
  enum BodyTag { armatureTag = 1, shadowTag, hpBarTag, appearTag, ownTags };
  Ref<HXUIElement> m_element;
  Ref<HXArmature> m_armature, m_armatureAppear;
  Ref<HXUIElement> m_imgShadow;
  int m_nActionId = -1;
  double m_nAniPlayScale = 1;  // counts from the next animation on
  bool m_bHasShadow = true;
  bool m_bShowShadow = true;        // the sprite pales where the map has shade
  bool m_bCtrlArmaturePlay = true;  // stopAni and resumeAni reach the armature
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
  int shownState_ = -1;    // to which the running animation belongs
  bool m_bListed = false;  // among the active
  std::optional<Rect> blocked_;
};
