// The battle's control pad: fire, skills with their cool-downs, the friend, the automatic battle, the guns.
#pragma once

#include "UI/BattleHud/CellControlHint.h"
#include "UI/Window.h"

class Fighter;

class CellOperation : public View {
  UI_VIEW(CellOperation, View)

 public:
  /// The one on the screen, or null.
  static CellOperation* getInstance();

  /// As the fire button pressed and let go.
  void roleAttack();
  /// Whether the player has chosen manual aim in the settings.
  static bool aimsHimself();
  void roleAttackStop();
  /// Ends a touch in progress.
  void stopTouch();
  /// Presses the skill button, or the one of that number.
  void playSkill(HXUIElement& button);
  void playSkillByHandShank(int slot);
  /// Once in a battle.
  void callFriHelpByHandShank();
  /// Changes between the player's own and the automatic battle.
  void onChangeBattleMode();

  /// Shows the button of a slot, with that skill's picture.
  void resetSkillIcon(int slot, std::string_view icon);
  /// The buttons are empty while the soldier is silenced.
  void setSkillImgVisible(bool visible);
  /// Holds the buttons, which are tagged with their slots.
  HXUIElement& _getSkillButtonCon() const { return child("skillButtonContainer"); }
  /// Null for a slot that the pad lacks.
  HXUIElement* getSkillConByIndex(int slot) const { return _getSkillButtonCon().getChildByTag(slot); }
  /// Shows the guns that the player carries.
  void initUIChangeGun(std::span<const std::string> icons);
  /// Fire is a button, or a stick when the player aims for himself.
  void chageCompassButton();

  /// Point at the control until it is used; the battle stands still meanwhile.
  void setNewTeachingShot(std::string_view text);
  void setNewTeachingSkill(std::string_view text);
  /// Counts as that touch.
  void newTeachingTouch();
  bool isTeachingShot() const { return bool(m_shotHint); }
  bool isTeachingSkill() const { return bool(m_skillHint); }

 private:
  void onOpen() override;
  void onClosed() override;
  void onTick(HXUIElement& root, double seconds);
  bool onTouchFire(std::string_view event, double x, double y);
  void aim(Point finger);
  static void drawCoolDown(const HXUIElement& button, double left);
  void drawBattleMode();

  bool m_bFireHeld = false;
  bool m_bSkillImgVisible = true;
  bool m_bFriendCalled = false;
  Ref<CellControlHint> m_shotHint, m_skillHint;
};
