// Announces something new, and leads to it.
#pragma once

#include "UI/PopUp.h"

class WndOpenFunction : public PopUp {
  UI_WINDOW(WndOpenFunction, PopUp)

 public:
  /// Opens with {kind, what to show, opener[, second opener, whether to offer it]}. Openers are named
  /// functions; they get the nDefauleIndex of what is shown. Kinds: 1 new feature, 2 higher VIP level, 3 new
  /// medal, 4 news of a medal.
  static void onOpenFunctionWnd(const Ref<Table>& data);
  explicit WndOpenFunction(Ref<Table> data) : m_data(std::move(data)) {}
  void dismiss(int answer) override;

 private:
  void onOpen() override;
  void onFirst() { leaveAndOpen(3); }
  void onSecond() { leaveAndOpen(4); }
  void leaveAndOpen(int opener);

  Ref<Table> m_data;
};
