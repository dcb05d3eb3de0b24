#include "UI/Feature/OpenFeature.h"

#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "core/registry.h"

void openFeature(std::string_view opener, const Value& argument) {
  if (NamedFunctions::find(opener))
    Modules::tell(opener, argument);
  else
    Tips::notice(LangMgr::get("POPUPBOX_NOTOPEN"));
}
