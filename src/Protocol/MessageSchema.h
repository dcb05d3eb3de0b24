// The messages of the game server: what each carries, in both directions. Read from data/schema/messages.tsv.
#pragma once

#include "platform/net/packet.h"

/// Requests, from the client to the server.
namespace ProtocolCToS {
/// Null when the client sends no such message.
const MessageFormat* get(MessageId message);
const std::vector<MessageFormat>& all();
/// Whether the message only asks for something: it changes nothing and may be sent again at any time.
bool isLookUp(MessageId message);
/// Whether it reports a battle or a task. The server knows those that it has paid for, so a report whose
/// answer got lost is sent again.
bool isReport(MessageId message);
}  // namespace ProtocolCToS

/// Replies and other messages of the server.
namespace ProtocolSToC {
/// Null when the server sends no such message.
const MessageFormat* get(MessageId message);
const std::vector<MessageFormat>& all();
}  // namespace ProtocolSToC

/// Names for the log.
namespace ProtocolNote {
/// "Commit task(ProtocolDefine.MAIN_TASK,ProtocolDefine.TASK_CommitTask)"; empty for an unknown message.
std::string get(MessageId message);
}  // namespace ProtocolNote
