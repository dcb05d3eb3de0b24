#include "UI/Task/WndTaskGuide.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "Records/Record.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndTaskGuide, onTick, onGo)

namespace {
OFFER(WndTaskGuide, isExist)

std::string rewards(const Record& task) {
  std::string text;
  if (const Table* items = task.get("TaskItem").tableOrNull())
    for (const Value& entry : items->items())
      if (const Record* item = Record::from(entry))
        text += "<I Z=\"0.5\">" + item->get("ItemIcon").textOr("") + "</I><T C=\"255,226,150\" S=\"20\"> " +
                item->get("ItemName").textOr("") + " x" + item->get("ItemCount").toText() + "</T><BR>4</BR>";
  return text;
}
}  // namespace

void WndTaskGuide::onOpen() {
  root().enableSchedule("onTick", 0.5);
  onTick();
  CellTeach::nextTeach();
}

void WndTaskGuide::onTick() {
  if (!chkNeedUpdate("PlayerTask").changed) return;
  const Record* goal = TaskProcess::goalTask();
  if (!goal) return close();  // handed in, and there is no next one
  setText("txtName", goal->get("TaskName"));
  setText("txtDesc", goal->get("TaskDesc"));
  setText("txtTarget", TaskProcess::nextTargetText(*goal));
  setText("ftRewards", rewards(*goal));
  setText("txtGo", LangMgr::get(TaskProcess::isFinished(*goal) ? "TEXT_TASK_HANDIN" : "TEXT_TASK_GO"));
}

void WndTaskGuide::onGo() {
  if (!chkClickInterval()) return;
  AudioMgr::playClick();
  Record* goal = TaskProcess::goalTask();
  if (!goal) return;
  bool isDone = TaskProcess::isFinished(*goal);
  Ref<Record> task = goal;
  if (!isDone) close();
  TaskProcess::handInOrFollow(*task);
}
