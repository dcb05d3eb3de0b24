#include "Global/State/RedDots.h"

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Timer.h"
#include "platform/device/clock.h"

void GlobalFunc::chgNew(std::string_view key, bool isNew) {
  GlobalData.m_tIsNew->get(key);  // a misspelt key is an error
  GlobalData.m_tIsNew->set(key, isNew);
  Modules::tell("CellMainMenu:_updataNewMain");
}

/// True once there is nothing more to wait for: the time has come, or something has changed it.
static bool showArenaTry(const Value& deadline) {
  if (GlobalData.m_tCountDown->get("nChallengeCoolDown") != deadline) return true;
  if (deadline.number() > static_cast<double>(Clock::seconds())) return false;
  GlobalFunc::chgNew("bNewArena", true);
  return true;
}

void GlobalFunc::awaitArena() {
  const Value deadline = GlobalData.m_tCountDown->get("nChallengeCoolDown");
  if (deadline.numberOr(0) <= static_cast<double>(Clock::seconds())) return;
  GlobalChkRecordScheduler::insertRecordScheduler("the arena's next try", callback<&showArenaTry>(), deadline,
                                                  1);
  GlobalChkRecordScheduler::startRecordScheduler();
}
