#include "UI/TownHud/CellHeadAndTaskBtn.h"

#include "Battle/Scene/GameControllTown.h"
#include "ClientData/Record.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Protocol/Player/PlayerPictures.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Task/HeldTasks.h"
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
  GameControllTown::showTaskMarks();
}

void CellHeadAndTaskBtn::drawHead() {
  PlayerProcess::setPlayerIconSelf(child<HXUIImage>("imgHead"));
  child("imgHead").setContentSize({62, 62});
}

void CellHeadAndTaskBtn::drawTasks() {
  const Record* main = HeldTasks::main();
  setText("txtName", main ? main->get("TaskName") : Value(LangMgr::get("TEXT_TASK_NONE")));
  setText("txtTarget", main ? HeldTasks::nextTarget(*main) : "");
  show("imgFinished", main && HeldTasks::isFinished(*main));
  const Record* goal = HeldTasks::goal();
  show("conGoal", goal);
  if (!goal) return;
  setText("txtGoal", goal->get("TaskName"));
  show("imgGoalFinished", HeldTasks::isFinished(*goal));
}

void CellHeadAndTaskBtn::onHead() { WndPlayerInformation::openPlayInfoWnd(); }

/// A goal that has been reached comes first.
void CellHeadAndTaskBtn::onMainTask() {
  AudioMgr::playClick();
  if (Modules::tell("TaskProcess:isNeedGetGuildTask").truthy()) return onCurGuildTask();
  if (Record* main = HeldTasks::main()) return HeldTasks::follow(*main);
  WndTaskList::openWnd();
}

void CellHeadAndTaskBtn::onCurGuildTask() {
  if (!WndTaskGuide::isExist() && HeldTasks::goal()) WndTaskGuide::open();
}

Value CellHeadAndTaskBtn::getBtnMainPos() {
  return shown ? Util::getElementPos(&shown->child("conMain")) : nil;
}
