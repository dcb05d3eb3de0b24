// What the server says when nothing more is known: each reply as data/server/replies/*.json has it, and empty
// values for the rest, so that every message is whole.
#pragma once

#include <optional>

#include "platform/packet.h"

namespace Replies {
/// The message that answers a request; none for the few that nobody answers.
std::optional<MessageId> replyTo(MessageId request);

/// Null when the files have no such message.
const Table* fromFiles(MessageId message);

/// The message with all its fields: from the first source that has them, else from the role, else empty. A
/// source may hold a list of rows where the message has parallel lists: {"items": [{"nItemId": 5},
/// {"nItemId": 6}]} stands for {"vnItemId": [5, 6]}.
Ref<Table> complete(const MessageFormat& format, std::initializer_list<const Table*> sources,
                    const Table* role);

/// Raises a script error that names the first entry which the message doesn't have.
void checkNames(const MessageFormat& format, const Table& fields);
}  // namespace Replies
