// The hub of the protocol: sends requests, keeps the handlers of replies and calls them.
#pragma once

#include "platform/messageid.h"
#include "core/callback.h"

namespace ProtocolProcessorCommon {
/// Fields by their wire names. A field that is missing or of the wrong kind stops the send with a script error.
/// noReconnect: drops the request instead of queueing it when there is no connection.
void send_ProtocolProcessor(MessageId message, const Ref<Table>& fields, bool showLoading = true,
                            bool noReconnect = false);

/// handler(record) is called for every such reply, in order of registration; an equal one is not added twice.
void regOne(MessageId message, Callback handler);
void unregOne(MessageId message, const Callback& handler);
/// Every handler of the message, whoever registered it.
void unregOne(MessageId message);

/// Called by the socket with each decoded message.
void dispatch(MessageId message, const Ref<Table>& record);
}  // namespace ProtocolProcessorCommon
