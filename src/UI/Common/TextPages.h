// Windows that show a text to read.
#pragma once

#include "UI/PopUp.h"

class TextPage : public PopUp {
  SCP_CLASS(TextPage, PopUp)

 protected:
  /// Shows lines of markup under a title. The text scrolls when it is long.
  void showPage(std::string_view title, const Table& lines);
};

/// The rules of a feature, as the server tells them. A page read once is kept.
class WndExplain : public TextPage {
  UI_WINDOW(WndExplain, TextPage)

 public:
  /// Opens a page: one of GlobalDefine::ExplainType or another number that the server knows.
  static void openWnd(int page);
  explicit WndExplain(int page) : m_page(page) {}

 private:
  void onOpen() override;
  void parse_RULE_GetDirectionsInfoOk(const Table& reply);

  int m_page;
};

/// The rules of stages.
class WndPassport : public TextPage {
  UI_WINDOW(WndPassport, TextPage)

 public:
  static void openWnd();

 private:
  void onOpen() override;
};

/// How to reach the makers.
class WndContactUs : public TextPage {
  UI_WINDOW(WndContactUs, TextPage)

 public:
  static void openWnd();

 private:
  void onOpen() override;
};

/// Where a currency comes from.
class WndSeeWhere : public TextPage {
  UI_WINDOW(WndSeeWhere, TextPage)

 public:
  static void openWndCurrency(std::string_view name, std::string_view icon, std::string_view howToGet);
  WndSeeWhere(std::string_view name, std::string_view icon, std::string_view howToGet)
      : m_name(name), m_icon(icon), m_howToGet(howToGet) {}

 private:
  void onOpen() override;

  std::string m_name, m_icon, m_howToGet;
};
