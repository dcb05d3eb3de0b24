/*
 * Gives access by name to three popup queues that live in GlobalData: one for the town, one for
 * the battle and a special one. Inserting only stores an entry, and starting only marks the queue
 * as running. Entries are opened and finished in the chk functions, which have to be called again
 * and again while a queue runs.
 */
#include "Global/Debug/DebugUnit.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"

void GlobalFuncOrder::insertRecord(PopupEntry entry) { GlobalData.m_tRecordToDo.insert(std::move(entry)); }

void GlobalFuncOrder::startRecord(bool bClearAllWnd) {
  GlobalData.m_tRecordToDo.start();
  if (!bClearAllWnd) return;
  // A scene that is being left does not count as running, so during a switch neither branch is
  // taken and only the queue is started.
  if (GlobalFunc::isSceneRunning("SceneTown"))
    GlobalFunc::clearAllWnd();
  else if (GlobalFunc::isSceneRunning("SceneBattle"))
    Modules::call("GlobalFunc:returnCurSceneTown");
}

void GlobalFuncOrder::delayStartRecord() {
  tlog("GlobalFuncOrder:delayStartRecord");
  // Only the flag is set here; the queue itself does not run until startRecord is called.
  GlobalData.m_bDelayRecordToDo = true;
}

// The reset comes first because it drops older entries and also stops the queue, so the new ones
// wait for the delayed start.
void GlobalFuncOrder::reopenAfterBattle(std::initializer_list<PopupEntry> entries) {
  reSetRecord();
  for (const PopupEntry& entry : entries) insertRecord(entry);
  delayStartRecord();
}

void GlobalFuncOrder::stopRecordQuick() { GlobalData.m_tRecordToDo.stop(); }
void GlobalFuncOrder::reSetRecord() { GlobalData.m_tRecordToDo.reset(); }
bool GlobalFuncOrder::chkIsExistRecord(std::string_view name) { return GlobalData.m_tRecordToDo.has(name); }
void GlobalFuncOrder::chkRecord() { GlobalData.m_tRecordToDo.step(); }

void GlobalFuncOrder::insertRecordBattle(PopupEntry entry) {
  GlobalData.m_tRecordToDoBattle.insert(std::move(entry));
}
void GlobalFuncOrder::startRecordBattle() { GlobalData.m_tRecordToDoBattle.start(); }
void GlobalFuncOrder::stopRecordBattle() { GlobalData.m_tRecordToDoBattle.stop(); }
// Unlike reSetRecord, this leaves the running mark as it is: entries put in before the next step
// go on without a new start.
void GlobalFuncOrder::reSetRecordBattle() { GlobalData.m_tRecordToDoBattle.clearEntries(); }
bool GlobalFuncOrder::chkIsExistRecordBattle(std::string_view name) {
  return GlobalData.m_tRecordToDoBattle.has(name);
}
void GlobalFuncOrder::chkRecordBattle() { GlobalData.m_tRecordToDoBattle.step(); }

void GlobalFuncOrder::insertRecordSpecial(PopupEntry entry) {
  GlobalData.m_tRecordToDoSpecial.insert(std::move(entry));
}
void GlobalFuncOrder::startRecordSpecial() { GlobalData.m_tRecordToDoSpecial.start(); }
void GlobalFuncOrder::stopRecordSpecial() { GlobalData.m_tRecordToDoSpecial.stop(); }
void GlobalFuncOrder::reSetRecordSpecial() { GlobalData.m_tRecordToDoSpecial.clearEntries(); }
bool GlobalFuncOrder::chkIsExistRecordSpecial(std::string_view name) {
  return GlobalData.m_tRecordToDoSpecial.has(name);
}
int GlobalFuncOrder::getCountRecordSpecial() { return GlobalData.m_tRecordToDoSpecial.count(); }
void GlobalFuncOrder::chkRecordSpecial() { GlobalData.m_tRecordToDoSpecial.step(); }

void GlobalFuncOrder::showInTown(std::initializer_list<PopupEntry> entries) {
  // Asked once, so that all entries go to the same queue and that queue is the one started. In a
  // battle this is the town queue with a delayed start, otherwise the special queue, which starts
  // at once.
  const bool inBattle = GlobalFunc::isInBattle();
  for (const PopupEntry& entry : entries) (inBattle ? insertRecord : insertRecordSpecial)(entry);
  (inBattle ? delayStartRecord : startRecordSpecial)();
}
