/*
 * Receives script errors as text, counts each one and prints it on stderr. Where errors may be
 * shown, it also puts the text at the front of a list in GlobalData, leaves storing that list to a
 * scheduler entry and hands the list to the log window. The statistics are told afterwards,
 * whether or not the error was shown.
 */
#include "Global/Debug/ScriptError.h"

#include <cstdio>
#include <ctime>

#include "Global/Config/Config.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/scheduler.h"

namespace {

int errorsMet = 0;
int pendingWrite = 0;  // entry of the engine's scheduler

bool areShown() { return GlobalFunc::chkCanShowErrPrint() || Config::isTestOn("ShowSkipUIForce"); }

std::string timeStamp() {
  std::time_t now = Clock::seconds();
  std::tm local{};
  localtime_r(&now, &local);
  char text[32];
  std::strftime(text, sizeof text, "[%Y%m%d %H:%M:%S]", &local);
  return text;
}

void writeErrorFile() {
  // Zeroing pendingWrite lets the next error schedule a new write. Errors that arrive before this
  // runs share one write.
  Scheduler::unschedule(std::exchange(pendingWrite, 0));
  Util::writeStringToFileEx(GlobalData.m_tErrList);
}

void show(const std::string& text) {
  tlog(text);
  // Only a repeat of the text just before is dropped: A, A, B, A leaves three entries.
  if (text != GlobalData.m_sLastErr) {
    GlobalData.m_sLastErr = text;
    GlobalData.m_tErrList.insert(GlobalData.m_tErrList.begin(), timeStamp() + text);
  }
  // An error must not wait for the disk.
  if (!pendingWrite) pendingWrite = Scheduler::schedule(callback<&writeErrorFile>(), 0);
  if (NamedFunctions::find("SceneLogin:isFinishSDKLogin")().truthy())
    Modules::tell("WndShowLog:openWnd", listOf(GlobalData.m_tErrList));
}

}  // namespace

void global_ScpErrorInfo(const std::string& text) {
  ++errorsMet;
  std::fprintf(stderr, "script error: %s\n", text.c_str());
  static bool reporting = false;
  // An error raised while another is being reported is counted and printed but goes no further, or
  // the two could call each other without end.
  if (std::exchange(reporting, true)) return;
  guarded([&] {
    if (areShown()) show(text);
  });
  Modules::tell("juxStatistic:event", "scpErr", "scpErr", text);
  reporting = false;
}

int scriptErrorCount() { return errorsMet; }

void installScriptErrorHook() { setErrorHook(&global_ScpErrorInfo); }
