#include "UI/ListWindow.h"

#include <algorithm>

#include "Global/Debug/DebugUnit.h"
#include "platform/ui/containers.h"

namespace {
/// Removes the cells and keeps room for so many, so that the table stays scrolled as it is.
void makeRoom(HXUITableContainer& table, int cells) {
  table.getMoveElement()->removeAllChildrenWithCleanup();
  table.reserveCells(cells);
}
}  // namespace

// ---- rows

HXUITableContainer& LazyList::table() const { return m_window.child<HXUITableContainer>(m_style.table); }

void LazyList::reCreateCellAll(const Ref<Table>& data) {
  m_rows.clear();
  m_data = data;
  if (data)
    for (const auto& [key, entry] : *data) m_rows.push_back({key});
  makeRoom(table(), getCount());
}

void LazyList::scheduleStep() {
  if (m_rows.empty()) return;
  int first = std::max(0, (table().getCurrentRowIndex() - 1) * table().getColumnCount());
  int end = std::min(first + m_style.onScreen, getCount());
  int built = 0;
  for (int tag = first; tag < end && built < m_style.perTick; ++tag) {
    if (m_rows[tag].built) continue;
    initCell(tag);
    ++built;
  }
}

Value LazyList::getKeyByTag(int tag) const { return tag >= 0 && tag < getCount() ? m_rows[tag].key : nil; }

Value LazyList::getCellDataByTag(int tag) const {
  Value key = getKeyByTag(tag);
  return key.isNil() ? nil : m_data->get(key);
}

std::optional<int> LazyList::getTagByKey(const Value& key) const {
  auto row = std::find_if(m_rows.begin(), m_rows.end(), [&](const Row& r) { return r.key == key; });
  if (row == m_rows.end()) return std::nullopt;
  return static_cast<int>(row - m_rows.begin());
}

Cell* LazyList::findCell(int tag) const {
  HXUIElement* wrapper = table().getCellElement(tag);
  HXUIElement* element = wrapper ? wrapper->getChildByTag(tag) : nullptr;
  return boundTo<Cell>(element);
}

void LazyList::initCell(int tag) {
  if (getKeyByTag(tag).isNil()) return;
  m_rows[tag].built = true;
  auto [element, cell] = m_style.cell();
  element->setTag(tag);
  cell->setDataInfoCell(&m_window, getCellDataByTag(tag));
  table().setCellElement(element);
  cell->updateUICell();
}

void LazyList::removeCellByTag(int tag) {
  if (getKeyByTag(tag).isNil()) return;
  table().removeCellElementByReset(tag);
  m_rows.erase(m_rows.begin() + tag);
}

void LazyList::refreshCellByTag(int tag) {
  Cell* cell = findCell(tag);
  if (!cell) return;
  cell->setDataInfoCell(&m_window, getCellDataByTag(tag));
  cell->updateUICell();
}

void LazyList::refreshCellAll() {
  for (int tag = 0; tag < getCount(); ++tag) refreshCellByTag(tag);
}

void LazyList::moveToSelTag(int tag) {
  table().setContentOffsetByRowIndex(tag / std::max(1, table().getColumnCount()) + 1);
}

void showRows(View& view, std::string_view table, const Table& rows, NewCell newCell) {
  auto& cells = view.child<HXUITableContainer>(table);
  int count = 0;
  for ([[maybe_unused]] const auto& entry : rows) ++count;
  makeRoom(cells, count);
  for (const auto& [key, row] : rows) {
    auto [element, cell] = newCell();
    cell->setDataInfoCell(&view, row);
    cells.setCellElement(element);
    cell->updateUICell();
  }
  cells.reserveCells(0);  // all are there
}

// ---- window

SCP_METHODS(ListWindow, scheduleTimeAll)

ListWindow::ListWindow(const WindowStyle& style, std::string_view record, const ListStyle& list, double tick)
    : Window(style), m_list(*this, list), m_record(record), m_tick(tick) {}

void ListWindow::onEnter(HXUIElement& element) {
  chkNeedUpdate(m_record);  // what the record holds from an earlier opening is not shown
  Window::onEnter(element);
  if (m_root) requestList();
}

void ListWindow::onEntered() { root().enableSchedule("scheduleTimeAll", m_tick); }

void ListWindow::scheduleTimeAll() {
  double now = Util::getClockTime();
  if (m_bOpenSch && m_nLastIn <= now) {
    m_nLastIn = now + 0.2;
    scheduleInitData();
  }
  m_list.scheduleStep();
}

void ListWindow::scheduleInitData() {
  if (!chkNeedUpdate(m_record).changed) return;
  m_bOpenSch = false;
  m_list.reCreateCellAll(getDataInfoList());
  updateUIWnd();
}
