/*
 * Asks the server for the player's chapter list, and registers that request with NamedFunctions so
 * that it can be called by name.
 */
#include "Protocol/MapProcess.h"

#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
ON_LOAD(NamedFunctions::add("MapProcess:_requestGetSectionList",
                            callback<&MapProcess::_requestGetSectionList>());)
}  // namespace

void MapProcess::_requestGetSectionList() {
  ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::POINTS_GetChapterList, table(), false);
}
