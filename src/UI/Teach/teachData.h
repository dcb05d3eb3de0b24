// The steps of tutorials: where the player must tap, how the hint looks and which step comes next. They stand
// in "teach.json"; a step is named by its group and its number, "1-5".
#pragma once

#include <map>
#include <string>

struct TeachStep {
  std::string m_sStep;
  std::string m_sNextStep;  // empty: the last one; its own name: the step stays until the guide's walk ends

  // Where to tap. Places are fractions of the screen.
  double m_nPassSizeX = 0, m_nPassSizeY = 0;
  double m_nPassPositionX = 0.5, m_nPassPositionY = 0.5;
  bool m_bCircle = false;
  std::string m_sGetPosFunc;  // "WndShop.getBuyPos" gives the place as long as it is there
  std::string m_sBtnName;     // or the main menu's button of that feature does
  std::string m_sElement;     // or the first element of a window that shows under this name

  // How it is shown.
  std::string m_sTextTip;
  bool m_bArmature = false;  // a pointing finger
  double m_nArmatureScaleX = 1, m_nArmatureScaleY = 1;
  double m_nArmaturePositionX = 0.5, m_nArmaturePositionY = 0.5;
  bool m_bDark = false;
  int m_nType = 0;  // 1: fitted into the screen like a window
  std::string m_sMusic;
  int m_nMusicPlayCount = 1;

  // What it asks of the player.
  std::string
      m_sSkipFunc;  // "WndShop.isBought" gives true when the step isn't needed, or the name of another
  bool m_bGoesOnByTap = false;  // the tap leads to the next step; no window says so
  bool m_bWeak = false;         // the player may also do something else
  bool m_bKeep = false;         // he may not do so yet, though the step is weak
};

namespace teachData {
using Steps = std::map<std::string, TeachStep, std::less<>>;
const Steps& getTable();
}  // namespace teachData
