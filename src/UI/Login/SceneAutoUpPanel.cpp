#include "UI/Login/SceneAutoUpPanel.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "core/registry.h"

OFFER(SceneAutoUpPanel, openSceneAutoUpPanel)

bool SceneAutoUpPanel::openSceneAutoUpPanel(const Value& flag) {
  klog("no resource package can be downloaded", flag);
  if (!flag.isNil()) Tips::notice(LangMgr::get("TEXT_NODOWNLOAD"));
  return false;
}
