#include "UI/Consortia/WndConsortiasFlightPanel.h"

#include "Global/Text/LangMgr.h"
#include "core/registry.h"

namespace {
OFFER(WndConsortiasFlightPanel, getEffectStringByTypeAndValue)
}

std::string WndConsortiasFlightPanel::getEffectStringByTypeAndValue(int type, const Value& value) {
  constexpr const char* attributes[] = {"ATTR_ATTACK", "ATTR_DEFENSE", "ATTR_HP", "ATTR_CRIT",
                                        "ATTR_ACCURATE"};
  const bool isKnown = type >= 1 && type <= static_cast<int>(std::size(attributes));
  return LangMgr::get(isKnown ? attributes[type - 1] : "ATTR_OTHER") + "+" + value.toText() + "%";
}
