// The bar at the top of a battle: the soldier's health and bullets, the time left, what was found, the pets'
// anger, and the pause button.
#pragma once

#include "UI/Window.h"

class CellNavigationBar : public View {
  UI_VIEW(CellNavigationBar, View)

 public:
  /// Gives the bar on the screen, or null.
  static CellNavigationBar* getInstance();

  void initRoleInformation(std::string_view icon, double maxHp);
  void updateRoleHP(double hp, double maxHp);
  /// Shows the time left, given the seconds of the battle that have passed.
  void updateLeftTime(int elapsed);
  void showObjective(std::string_view text, bool isMet);

  /// Lets a weapon tell the bar how many bullets it has. Only tests call this so far.
  template <class Weapon>
  void registBulletNumUpdateCB(Weapon& weapon) {
    weapon.setUpdateBulletCallBack(callback<&CellNavigationBar::bulletNumUpdate>(this));
  }
  void bulletNumUpdate(double bullets, double magazine);

  /// Gives the place on the screen where chests that were picked up fly to.
  Point getImgTreasurePos() const;
  void setTreasureCount(int more);

  /// Shows the anger of a pet. Pets go by their slot, 1 to 4.
  void initPetAnger(int slot, std::string_view image);
  void updatePetAnger(int slot, double anger, double full);
  void removePetAnger(int slot);

  // The dodge challenge counts coins, and barrels that are still to come.
  void setRollCoinCount(int total);
  void initTongCount(int total);
  void setLeftTongCount(int more);

 private:
  void onOpen() override;
  void onClosed() override;
  void onPause();
  /// Shows a counter from its first use on.
  void count(std::string_view container, std::string_view label, int value);

  int m_nTreasures = 0, m_nBarrels = 0;
};
