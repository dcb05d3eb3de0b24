// Windows that show records in a table. Only the rows on screen get their cells, a few a tick, so that a long
// list opens and scrolls without a stall; the list is built anew when its records have changed.
#pragma once

#include "UI/Window.h"

class HXUITableContainer;

struct ListStyle {
  /// The table in the window's layout.
  std::string_view table;
  NewCell cell;
  /// Cells built in one tick.
  int perTick = 1;
  /// Rows looked after, from the first cell of the top visible row on: about one screen.
  int onScreen = 5;
};

/// The rows of one table. A row is known by its tag, its place from 0, and by the key that its data has in
/// the data list.
class LazyList {
 public:
  LazyList(View& window, const ListStyle& style) : m_window(window), m_style(style) {}

  /// Makes room for the entries of a data list (null: none). The list stays scrolled as it is.
  void reCreateCellAll(const Ref<Table>& data);
  /// Builds the next cells on screen.
  void scheduleStep();

  int getCount() const { return static_cast<int>(m_rows.size()); }
  /// These give the key and the data of a row; nil for a tag without one.
  Value getKeyByTag(int tag) const;
  Value getCellDataByTag(int tag) const;
  /// Gives the tag of the first row that shows this key. Only tests call this so far.
  std::optional<int> getTagByKey(const Value& key) const;
  /// Gives the cell of a row; null while it is not built.
  template <class C = Cell>
  C* getCell(int tag) const {
    return dynamic_cast<C*>(findCell(tag));
  }
  /// Calls work(cell) for every built cell. Only tests call this so far.
  template <class C, class F>
  void forEachCell(F work) const {
    for (int tag = 0; tag < getCount(); ++tag)
      if (C* cell = getCell<C>(tag)) work(*cell);
  }

  /// Builds the row's cell, or builds it anew.
  void initCell(int tag);
  /// Removes a row. Only tests call this so far.
  void removeCellByTag(int tag);
  /// Hands built cells their current data and draws them.
  void refreshCellByTag(int tag);
  void refreshCellAll();
  void moveToSelTag(int tag);

 private:
  struct Row {
    Value key;
    bool built = false;
  };
  HXUITableContainer& table() const;
  Cell* findCell(int tag) const;

  View& m_window;
  ListStyle m_style;
  Ref<Table> m_data;
  std::vector<Row> m_rows;  // by tag
};

/// Fills a table of the view with all rows of a short list at once. It stays scrolled as it is.
void showRows(View& view, std::string_view table, const Table& rows, NewCell newCell);

/// A window with one such list. It asks for the list when it opens; a reply handler stores the records and
/// calls openSch; the next tick then shows them.
class ListWindow : public Window {
  SCP_CLASS(ListWindow, Window)

 public:
  /// Makes a window that follows the changes of the record of that name.
  ListWindow(const WindowStyle& style, std::string_view record, const ListStyle& list,
             double tick = 2.0 / 30);
  void onEnter(HXUIElement& element) override;

 protected:
  /// Sends the request for the list.
  virtual void requestList() = 0;
  /// Gives the entries to show, in their order; null when there are none.
  virtual Ref<Table> getDataInfoList() = 0;
  /// Draws what stands outside the list, and the selection. Called after each rebuild.
  virtual void updateUIWnd() {}
  /// Runs one tick. A window that follows further records does so here.
  virtual void scheduleTimeAll();

  /// Shows the stored data in the next tick. Call it when new data has been stored.
  void openSch() { m_bOpenSch = true; }

  void onEntered() override;

  LazyList m_list;

 private:
  void scheduleInitData();

  std::string_view m_record;
  double m_tick;
  bool m_bOpenSch = false;
  double m_nLastIn = 0;
};
