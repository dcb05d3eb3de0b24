// Covers the screen while an answer is awaited, so that no second tap sends the request again. It ends by
// itself when none comes.
#pragma once

#include "UI/Window.h"

class WndShowLoadingTip : public View {
  UI_VIEW(WndShowLoadingTip, View)

 public:
  /// Shows the tip for so many seconds; none: as long as a reply may take. While it shows already, the time
  /// starts anew.
  static void openWnd(std::optional<double> seconds = {});
  static void closWndOut();
  static void chgRemark(std::string_view text);
  static bool isExist() { return instance() != nullptr; }

 private:
  static WndShowLoadingTip* instance();
  void onTick();
  void onTap() {}  // ends here

  double m_end = 0;
};
