#include "UI/Feature/OpenFeature.h"

#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "core/error.h"
#include "core/registry.h"

void openFeature(std::string_view opener, const Value& argument) {
  if (opener.empty()) return Tips::notice(LangMgr::get("POPUPBOX_NOTOPEN"));
  check(bool(NamedFunctions::find(opener)), "nobody offers " + std::string(opener));
  Modules::tell(opener, argument);
}
