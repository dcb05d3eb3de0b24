// The message box, which callers open through Tips. It also works while the game starts and logs in.
#pragma once

#include "Global/View/Tips.h"
#include "UI/PopUp.h"

class WndShowTip : public PopUp {
  UI_WINDOW(WndShowTip, PopUp)

 public:
  using Button = Tips::Button;

  /// Opens a box as Tips::openBox says.
  static void openWnd(Tips::Kind kind, std::string_view text, const Callback& answered = {},
                      const Value& data = nil);
  /// Opens a box with two buttons of the caller's own. Closed in another way it calls nothing.
  static void openMultiTipWindow(const Button& left, const Button& right, std::string_view text);
  /// Opens a box whose two buttons are each given as two tables: {sTextInfo, sImgBg} and {fCallBackFunc,
  /// tCallBackDataIn}. Only tests call this so far.
  static void openWndMulti(const Table& left, const Table& right, const Table& leftCall,
                           const Table& rightCall, std::string_view text);

  explicit WndShowTip(std::string_view text, std::vector<Button> buttons, Callback closedBeside,
                      const WindowStyle& style);
  void dismiss(int answer) override;
  void close() override;
  /// Takes a key. Enter agrees, and so does Space where there is one button. Esc declines.
  void takeKey(int key);

 private:
  void onOpen() override;
  void onClosed() override;
  void drawButton(std::string_view name, const Button& button, double x);
  void press(const Button& button);
  void onLeft() { press(m_buttons.front()); }
  void onRight() { press(m_buttons.back()); }

  std::string m_text;
  std::vector<Button> m_buttons;  // one or two, from the left
  Callback m_closedBeside;
  WindowStyle m_style;
  Weak<HXUIElement> m_scene;
  double m_opened = 0;
};
