// What the server says when nothing more is known: each reply as data/server/replies/*.json has it, and empty
// values for the rest, so that every message is whole.
#pragma once

#include <optional>

#include "platform/net/packet.h"

namespace Replies {
/// Gives the message that answers a request; none for the few that nobody answers.
std::optional<MessageId> replyTo(MessageId request);

/// Gives a reply as the files have it; null when they have no such message.
const Table* fromFiles(MessageId message);

/// Makes a message with all its fields: from the first source that has them, else from the role, else empty.
/// A source may hold lists of rows where the message has parallel lists: {"tasks": [{"nTaskId": 5},
/// {"nTaskId": 6}]} stands for {"vnTaskId": [5, 6]}. The list "items" holds items (Items.h), "item" a single
/// one; "itemsGem" and "itemNext" are those whose fields bear that prefix. Any other name that the message
/// doesn't have is a script error.
Ref<Table> complete(const MessageFormat& format, std::initializer_list<const Table*> sources,
                    const Table* role);
}  // namespace Replies
