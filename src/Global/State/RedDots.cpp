#include "Global/State/RedDots.h"

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"

void GlobalFunc::chgNew(std::string_view key, bool isNew) {
  GlobalData.m_tIsNew->get(key);  // a misspelt key is an error
  GlobalData.m_tIsNew->set(key, isNew);
  Modules::tell("CellMainMenu:_updataNewMain");
}
