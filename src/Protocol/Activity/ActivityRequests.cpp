/*
 * Sends a claim as one ACTIVITIES_ReceiveItem request with its type and id, and passes the reply
 * on to the caller's function.
 */
#include "Protocol/Activity/ActivityRequests.h"

#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"

void ActivityRequests::claim(int type, int id, std::function<void(Table&)> answered) {
  ProtocolProcessorCommon::ask(ProtocolDefine::ACTIVITIES_ReceiveItem,
                               table({{"nReceiveType", type}, {"nReceiveId", id}}),
                               callback(std::move(answered)));
}
