// One stage of the story: what it asks, costs and gives. From here it is fought or swept.
#pragma once

#include "UI/Window.h"

class WndPointDetail : public Window {
  UI_WINDOW(WndPointDetail, Window)

 public:
  /// The stage that was shown last. Its battle and result know it by this, and fight it again.
  struct Shown {
    int m_nSectionId = 0, m_nPointsId = 0;
    bool m_bNoNotice = false;  // it lacks stars although the player is strong enough for them
  };
  static Shown& last();
  /// Gives the shown stage's record, which the server's messages replace at any time; null when the player
  /// hasn't got there.
  static Record* stage();

  static void onOpenWnd(int sectionId, int pointId);
  WndPointDetail() : Window({.closeAfter = 0.3}) {}

  /// Starts the stage that was shown last, after whatever must come before: buying tries, choosing a helper,
  /// buying stamina.
  static void _gotoBattle();
  /// Asks for that stage's battle at once, with one of StageStart::assistRows or alone.
  static void requestBattleNow(const Ref<Table>& helper = nullptr);

  /// Takes up what the server has told of a stage.
  static void resetPointDetailData(const Value& point, int suggested, int suggestedForStars,
                                   const Value& dropRemark);
  /// Asks the server anew, if the window is open or a battle's result may offer the stage again.
  static void updateWndStuff();
  /// Gives false while the player is to be warned of his weakness, else the tutorial step that follows.
  static Value chkNeedSuggest();

 private:
  void onOpen() override;
  void onClose() override;

  void initUi(const Record& point);
  void followPower();
  void showPower(int stars);
  void showTries();
  void showSweeps();
  void showDrops(const Value& items);
  void drawChest();

  void _onBattleNow();
  void onAddChanllengeTime();
  void onAddSuggestCombat();
  void _onExplain();
  void _onCheakAward();
  static void buyTries();
  static bool chkStamina(int runs);
  static void _callBackBuy();

  void _onJumpBattle();
  void _onJumpEightTimes();
  void showGetRaidsWnd();
  void _jumpBattleProcess(int runs);

  int m_nSuggestCombat = 0, m_nSuggestCombatStar = 0;
  bool m_bWarns = false;  // a start is preceded by the notice that the player is too weak
};
