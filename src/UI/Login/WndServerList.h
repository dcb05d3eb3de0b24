// The servers to choose from.
#pragma once

#include "UI/Window.h"

class WndServerList : public Window {
  UI_WINDOW(WndServerList, Window)

 public:
  /// Makes the list. `chosen` is called when the player has chosen a server.
  explicit WndServerList(Callback chosen) : m_chosen(std::move(chosen)) {}
  void choose(const Ref<Table>& server);
  /// Gives the word for a server's state: "维护", "新服" ...
  static const std::string& stateOf(const Table& server);

 private:
  void onOpen() override;

  Callback m_chosen;
};

class CellServer : public Cell {
  UI_VIEW(CellServer, Cell)

 public:
  void updateUICell() override;

 private:
  void onChoose();
};
