// Shows what the player gets or has got.
#pragma once

#include "UI/PopUp.h"

class WndGetReward : public PopUp {
  UI_WINDOW(WndGetReward, PopUp)

 public:
  /// What the items are for.
  enum Mode { ThreeStars = 1, Task = 2, Devil = 3, Chapter = 4, Received = 5, Preview = 7 };

  static WndGetReward* onOpenGetReward();
  /// Shows {tRewardList = items[, sMark = text above them]}. With `claim` the button claims, and the window
  /// stays until onCloseGetReward.
  void setWndData(const Table& data, Mode mode, const Callback& claim = {});
  static void onCloseGetReward() { removeOld(instance()); }
  /// Plays the sound of a claim (1) or of the button (0).
  static void playGetRewardEffect(int sound);

  void dismiss(int answer) override;

 private:
  void onButton();
  void dismissUnattended() override;

  Callback m_claim;
};

/// Shows a chapter's chest that holds a title, apart from the other items.
class WndThirtyStarReward : public PopUp {
  UI_WINDOW(WndThirtyStarReward, PopUp)

 public:
  static void onOpenWnd(const Ref<Table>& items, const Value& title, const Callback& claim);
  WndThirtyStarReward(Ref<Table> items, Value title, Callback claim)
      : m_items(std::move(items)), m_title(std::move(title)), m_claim(std::move(claim)) {}
  void dismiss(int answer) override;

 private:
  void onOpen() override;
  void onButton() { dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM); }
  void dismissUnattended() override { onButton(); }

  Ref<Table> m_items;
  Value m_title;
  Callback m_claim;
};
