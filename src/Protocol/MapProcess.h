// The player's chapters and stages.
#pragma once

#include "Protocol/MapCache.h"

namespace MapProcess {
void _requestGetSectionList();
}  // namespace MapProcess
