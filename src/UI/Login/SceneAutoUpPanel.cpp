// Where resource packages would be downloaded. There is no source whose packages could be checked, so none
// are accepted: whoever asks for one goes on with what is installed.
#include "Global/Debug/DebugUnit.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "core/registry.h"

namespace {

/// With the flag "DOWNLOADFLAG_EXTENDUPDATEQUICK" for the extra package, without one for the whole game. True
/// when it takes the screen.
bool openSceneAutoUpPanel(const Value& flag) {
  klog("no resource package can be downloaded", flag);
  if (!flag.isNil()) Tips::notice(LangMgr::get("TEXT_NODOWNLOAD"));
  return false;
}

ON_LOAD(NamedFunctions::add("SceneAutoUpPanel:openSceneAutoUpPanel", callback<&openSceneAutoUpPanel>());)

}  // namespace
