// The town's main menu: a button for every feature that is open to the player, with a red dot where something
// waits for him. The buttons line the edges of the screen: his features the bottom and the ways to play the
// right, where they can be folded away; events the top and games of chance the left.
#pragma once

#include <string>
#include <vector>

#include "UI/Window.h"

struct MenuFeature;

class CellMenuButton : public View {
  UI_VIEW(CellMenuButton, View)

 public:
  explicit CellMenuButton(const MenuFeature& feature) : m_feature(feature) {}
  void showNew();

  const MenuFeature& m_feature;

 private:
  void onOpen() override;
  void onTap();
};

class CellMainMenu : public View {
  UI_VIEW(CellMainMenu, View)

 public:
  static void createMenu(HXUIElement& layer);

  // These do nothing while there is no menu.

  static void reCreateMenu();
  static void setCanSee(bool visible);
  /// Brings the red dots up to date.
  static void _updataNewMain();
  /// Keeps the menu unfolded while a tutorial points at it.
  static void keepPush(bool keep);

  /// Opens what the player gets at his level, and leads him to it where the server wants that.
  static void _openByLevel(double level);
  /// Tells the player of a feature that he has got: {"ByKey", nil, key}.
  static void openNewMenu(const Table& what);
  /// Gives the key of a feature that a task opens, or nil. "<RE>" in it asks to tell of it again.
  static Value chkKeyIsChg(std::string_view key);
  /// Tells whether the feature gets a button once it is open.
  static bool hasPlaceFor(std::string_view key);
  /// Gives the place of the feature's button, {x, y} in fractions of the screen, or nil.
  static Value getPositionByKeyOut(std::string_view key);

 private:
  void onOpen() override;
  void onClosed() override;
  void onTick();
  void onPush();
  void build();
  void fold(bool folded);
  /// Gives the feature's button, or null when it has none.
  CellMenuButton* buttonOf(std::string_view key) const;

  std::vector<Ref<CellMenuButton>> m_buttons;
  bool m_bFolded = false, m_bKeepPush = false;
};
