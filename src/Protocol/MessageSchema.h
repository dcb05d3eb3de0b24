// The messages of the game server: what each carries, in both directions. Read from data/schema/messages.tsv.
#pragma once

#include "platform/net/packet.h"

/// Requests, from the client to the server.
namespace ProtocolCToS {
/// Finds the format of a request. Gives null when the client sends no such message.
const MessageFormat* get(MessageId message);
const std::vector<MessageFormat>& all();
/// Tells whether the message only asks for something: it changes nothing and may be sent again at any time.
bool isLookUp(MessageId message);
/// Tells whether the message reports a battle, a task or a paid order. The server knows those that it has
/// settled, so a report whose answer got lost is sent again.
bool isReport(MessageId message);
}  // namespace ProtocolCToS

/// Replies and other messages of the server.
namespace ProtocolSToC {
/// Finds the format of a reply. Gives null when the server sends no such message.
const MessageFormat* get(MessageId message);
const std::vector<MessageFormat>& all();
}  // namespace ProtocolSToC

/// Names for the log.
namespace ProtocolNote {
/// Names a message: "Commit task(ProtocolDefine.MAIN_TASK,ProtocolDefine.TASK_CommitTask)"; "" for an unknown
/// one.
std::string get(MessageId message);
}  // namespace ProtocolNote
