// Shows what a won fight for stars has brought.
#pragma once

#include "UI/PopUp.h"

class WndPlunderAward : public PopUp {
  UI_WINDOW(WndPlunderAward, PopUp)

 public:
  /// Opens the window a little later, when the fight's result has been seen. Takes the server's reply.
  static void onDelayOpenWndHistoryRanking(const Ref<Table>& reply);
  explicit WndPlunderAward(Ref<Table> reply) : m_reply(std::move(reply)) {}

 private:
  void onOpen() override;

  Ref<Table> m_reply;
};
