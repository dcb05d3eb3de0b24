#include "UI/TownHud/CellHeadAndTaskBtn.h"

#include "Battle/World/TownScene.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Records/Record.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Task/WndTaskGuide.h"
#include "UI/Task/WndTaskList.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellHeadAndTaskBtn, onTick, onHead, onMainTask, onGoal)

namespace {
Weak<CellHeadAndTaskBtn> shown;

OFFER(CellHeadAndTaskBtn, onCurGuildTask, getBtnMainPos)
}  // namespace

void CellHeadAndTaskBtn::onOpen() {
  shown = this;
  root().enableSchedule("onTick", 0.5);
  drawTasks();
  onTick();
}

void CellHeadAndTaskBtn::onClosed() { shown = nullptr; }

void CellHeadAndTaskBtn::onTick() {
  if (chkNeedUpdate("PlayerInfoBase").changed) drawHead();
  if (!findPlayerRecord("PlayerTask") || !chkNeedUpdate("PlayerTask").changed) return;
  drawTasks();
  if (TownScene* town = TownScene::current()) town->showTaskMarks();
}

void CellHeadAndTaskBtn::drawHead() {
  PlayerProcess::setPlayerIconSelf(child<HXUIImage>("imgHead"));
  child("imgHead").setContentSize({62, 62});
}

void CellHeadAndTaskBtn::drawTasks() {
  const Record* main = TaskProcess::mainTask();
  setText("txtName", main ? main->get("TaskName") : Value(LangMgr::get("TEXT_TASK_NONE")));
  setText("txtTarget", main ? TaskProcess::nextTargetText(*main) : "");
  show("imgFinished", main && TaskProcess::isFinished(*main));
  const Record* goal = TaskProcess::goalTask();
  show("conGoal", goal);
  if (!goal) return;
  setText("txtGoal", goal->get("TaskName"));
  show("imgGoalFinished", TaskProcess::isFinished(*goal));
}

void CellHeadAndTaskBtn::onHead() { WndPlayerInformation::openPlayInfoWnd(); }

/// A goal that has been reached comes first.
void CellHeadAndTaskBtn::onMainTask() {
  AudioMgr::playClick();
  if (TaskProcess::isNeedGetGuildTask()) return onCurGuildTask();
  if (Record* main = TaskProcess::mainTask()) return TaskProcess::doTask(main);
  WndTaskList::openWnd();
}

void CellHeadAndTaskBtn::onCurGuildTask() {
  if (!WndTaskGuide::isExist() && TaskProcess::goalTask()) WndTaskGuide::open();
}

Value CellHeadAndTaskBtn::getBtnMainPos() {
  return shown ? Util::getElementPos(&shown->child("conMain")) : nil;
}
