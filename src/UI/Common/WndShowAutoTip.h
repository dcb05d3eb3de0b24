// A short notice that goes by itself and is in nobody's way. Earlier ones move up.
#pragma once

#include "UI/Window.h"

class WndShowAutoTip : public View {
  UI_VIEW(WndShowAutoTip, View)

 public:
  static void openWnd(std::string_view text);
  explicit WndShowAutoTip(std::string_view text) : m_text(text) {}

 private:
  void onOpen() override;
  static void makeRoom(HXUIElement& windows, std::string_view text);

  std::string m_text;
};
