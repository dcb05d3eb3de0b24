// The testers' dialogs, which have the server settle a stage or an achievement at once. They open only for a
// role that the server has put into the quick-GM mode.
#pragma once

#include "UI/Window.h"

/// A dialog with a list of options and an OK button. The last option is to play by hand.
class QuickGmDialog : public Window {
  SCP_CLASS(QuickGmDialog, Window)

 protected:
  QuickGmDialog(int settleOptions, Callback play);
  /// Sends the request for one of the options before the last.
  virtual void settle(int option) = 0;

 private:
  void onOk();

  int m_settleOptions;
  Callback m_play;
};

/// What the dialogs of normal and of elite stages share.
class QuickGmStageDialog : public QuickGmDialog {
  SCP_CLASS(QuickGmStageDialog, QuickGmDialog)

 public:
  struct Option {
    std::string_view text;  // its key
    int passType;
  };

 protected:
  QuickGmStageDialog(std::span<const Option> options, const Value& stageId, Callback play);
  /// Takes up a victory, and gives the text that tells of it.
  virtual std::string notePass(const Table& reply) = 0;

  Value m_nPointsId;

 private:
  void onOpen() override;
  void settle(int option) override;
  void tellResult(std::string_view result);
  void parse_POINTS_QuickPassPointsOk(const Table& reply);
  void parse_POINTS_PassPointsOk(Table& reply);
  static void doNext();

  std::span<const Option> m_options;
  int m_nCheckIndex = 0;
};

class WndDebugQuickGmNormal : public QuickGmStageDialog {
  UI_WINDOW(WndDebugQuickGmNormal, QuickGmStageDialog)

 public:
  static void onOpenWnd(const Value& chapterId, const Value& stageId, const Callback& play) {
    open(chapterId, stageId, play);
  }
  WndDebugQuickGmNormal(const Value& chapterId, const Value& stageId, Callback play);

 private:
  std::string notePass(const Table& reply) override;

  Value m_nSectionId;
};

class WndDebugQuickGmElite : public QuickGmStageDialog {
  UI_WINDOW(WndDebugQuickGmElite, QuickGmStageDialog)

 public:
  static void onOpenWnd(const Value& stageId, const Callback& play) { open(stageId, play); }
  WndDebugQuickGmElite(const Value& stageId, Callback play);

 private:
  std::string notePass(const Table&) override;
};

class WndDebugQuickGmBadge : public QuickGmDialog {
  UI_WINDOW(WndDebugQuickGmBadge, QuickGmDialog)

 public:
  /// Opens the dialog for an achievement. `finished` gets its new status.
  static void onOpenWnd(const Value& achievementId, const Callback& finished, const Callback& play) {
    open(achievementId, finished, play);
  }
  WndDebugQuickGmBadge(const Value& achievementId, Callback finished, Callback play);

 private:
  void onOpen() override;
  void settle(int option) override;
  void parse_MEDAL_QuickFinalAchievementOk();

  Value m_nAchievementId;
  Callback m_finished;
};
