// The battle's control pad: fire, skills with their cool-downs, the friend, the automatic battle, the guns.
// Finger, keys and gamepad pull its one trigger; the soldier fires in each frame in which it is pulled and a
// finger could reach it.
#pragma once

#include <optional>

#include "Battle/World/Soldier.h"
#include "UI/BattleHud/CellControlHint.h"
#include "UI/Window.h"

class CellOperation : public View {
  UI_VIEW(CellOperation, View)

 public:
  /// Gives the pad on the screen, or null.
  static CellOperation* getInstance();

  /// Tells whether the player has chosen manual aim in the settings.
  static bool aimsHimself();
  /// Pulls the trigger until it is released. With an angle the soldier fires that way, else as the shot mode
  /// says. While there is no pad it does nothing.
  static void pullTrigger(ShotMode mode, std::optional<double> angle = {});
  static void releaseTrigger();
  /// Presses the skill button of that slot, if it shows.
  void playSkillByHandShank(int slot);
  /// Calls the friend, which works once in a battle.
  void callFriHelpByHandShank();
  /// Changes between the player's own and the automatic battle.
  void onChangeBattleMode();

  /// Shows the button of a slot, with that skill's picture.
  void resetSkillIcon(int slot, std::string_view icon);
  /// Shows or hides the pictures of the skills. They are hidden while the soldier is silenced.
  void setSkillImgVisible(bool visible);
  /// Gives the element that holds the skill buttons, which are tagged with their slots.
  HXUIElement& _getSkillButtonCon() const { return child("skillButtonContainer"); }
  /// Gives the skill button of a slot; null for a slot that the pad lacks.
  HXUIElement* getSkillConByIndex(int slot) const { return _getSkillButtonCon().getChildByTag(slot); }
  /// Shows the guns that the player carries.
  void initUIChangeGun(std::span<const std::string> icons);
  /// Shows fire as a button, or as a stick when the player aims for himself.
  void chageCompassButton();

  /// These point at a control until it is used. The battle stands still meanwhile.
  void setNewTeachingShot(std::string_view text);
  void setNewTeachingSkill(std::string_view text);
  /// Ends such a hint as if the control had been used.
  void newTeachingTouch();
  bool isTeachingShot() const { return bool(m_shotHint); }
  bool isTeachingSkill() const { return bool(m_skillHint); }

 private:
  void onOpen() override;
  void onClosed() override;
  void onTick(HXUIElement& root, double seconds);
  bool onTouchFire(std::string_view event, double x, double y);
  void obeyTrigger(Fighter& soldier);
  void followShotHint();
  static void drawCoolDown(const HXUIElement& button, double left);
  void drawBattleMode();
  void playSkill(HXUIElement& button);

  bool m_bHeld = false;          // a finger is on the trigger
  bool m_bPulled = false;        // the soldier shall fire
  bool m_bTapped = false;        // once at least: it was pulled since the last frame
  std::optional<double> m_nAim;  // in this direction
  bool m_bFires = false;         // he obeyed in the last frame
  bool m_bSkillImgVisible = true;
  bool m_bFriendCalled = false;
  Ref<CellControlHint> m_shotHint, m_skillHint;
};
