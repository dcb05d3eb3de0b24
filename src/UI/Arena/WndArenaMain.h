// The way into both arenas, with their notices and the phase of the cross-server season.
#pragma once

#include "UI/Window.h"

class WndArenaMain : public Window {
  UI_WINDOW(WndArenaMain, Window)

 public:
  WndArenaMain() : Window({.cover = Cover::Sprites, .closeSound = {}}) {}
  static void onOpenWnd() { open(); }
  static Value getTeachPos() { return getPosition("btnArena"); }

 private:
  void onOpen() override;
  void parse_ARENA_GetArenaInfoOk(const Table& reply);
  void updateTime();
  void onClickArena();
  void onClickTiaozhan();
  bool _JudgePlayerQualification();

  /// The ends of the season's phases, by Clock::seconds().
  struct Season {
    int64_t matchEnds, settlementEnds;
  };
  std::optional<Season> m_season;  // none until the server has answered
};
