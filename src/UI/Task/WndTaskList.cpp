#include "UI/Task/WndTaskList.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/State/ThePlayer.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndTaskList, onTick)
SCP_METHODS(CellTaskList, onGo)

namespace {
OFFER(WndTaskList, openWnd, isExist, getOtherTaskPos)

/// Finished ones first, then by kind.
Ref<Table> sortedTasks() {
  auto tasks = TaskProcess::heldTasks();
  std::stable_sort(tasks.begin(), tasks.end(), [](const Ref<Record>& a, const Ref<Record>& b) {
    bool aDone = TaskProcess::isFinished(*a), bDone = TaskProcess::isFinished(*b);
    if (aDone != bDone) return aDone;
    return a->get("TaskType").numberOr(0) < b->get("TaskType").numberOr(0);
  });
  return listOf(tasks);
}
}  // namespace

void WndTaskList::openWnd() {
  if (!isExist()) open();
}

Value WndTaskList::getOtherTaskPos(const Value& taskId) {
  const WndTaskList* window = instance();
  for (int tag = 0; window && tag < window->m_list.getCount(); ++tag) {
    const Record& task = *Record::from(window->m_list.getCellDataByTag(tag));
    if (!TaskProcess::isAnotherToDo(task, taskId)) continue;
    const Cell* row = window->m_list.getCell(tag);
    return row ? Util::getElementPos(row->findChild("btnGo")) : nil;
  }
  return nil;
}

WndTaskList::WndTaskList()
    : m_list(*this, {.table = "conTable", .cell = newCell<CellTaskList>, .onScreen = 5}) {}

void WndTaskList::onOpen() {
  if (!GlobalData.m_tTeach.m_bTeach)  // a lesson points at a row
    send(ProtocolDefine::TASK_GetTaskList, {{"nPlayerId", ThePlayer::id()}}, false);
  updateUIWnd();
  root().enableSchedule("onTick");
  CellTeach::nextTeach();
}

void WndTaskList::onTick() {
  if (findPlayerRecord("PlayerTask") && chkNeedUpdate("PlayerTask").changed) updateUIWnd();
  m_list.scheduleStep();
}

/// What the list shows is no news any more. Rows that show the same tasks as before stay under a finger.
void WndTaskList::updateUIWnd() {
  for (auto flag : {"bNewTask", "bNewTaskNotice"}) GlobalFunc::chgNew(flag, false);
  const Ref<Table> tasks = sortedTasks();
  show("txtNone", tasks->empty());
  const auto id = [](const Value& task) { return task["m_nTaskId"]; };
  if (std::ranges::equal(tasks->items(), m_tasks->items(), {}, id, id)) {
    for (int row = 1; row <= tasks->length(); ++row) m_tasks->set(row, tasks->get(row));
    return m_list.refreshCellAll();
  }
  m_tasks = tasks;
  m_list.reCreateCellAll(m_tasks);
}

void CellTaskList::updateUICell() {
  const Record& task = record();
  bool isDone = TaskProcess::isFinished(task);
  setText("txtName", task.get("TaskName"));
  setText("txtTarget", TaskProcess::nextTargetText(task));
  show("btnDone", isDone);
  show("btnGo", !isDone);
}

/// The way to a task leads out of the window.
void CellTaskList::onGo() {
  if (!chkClickInterval()) return;
  AudioMgr::playClick();
  Ref<Record> task = &record();
  if (!TaskProcess::isFinished(*task)) WndTaskList::dealOutSide(OutSide::close);
  TaskProcess::handInOrFollow(*task);
}
