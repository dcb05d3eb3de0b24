// Requests of the activities whose replies don't say what they answer. One is out at a time and the others
// wait their turn, so each reply reaches the one who asked, whatever has happened on the screen meanwhile.
#pragma once

#include <functional>

#include "core/value.h"
#include "platform/net/messageid.h"

namespace ActivityRequests {
using Answered = std::function<void(Table& reply)>;

/// Sends a request with the loading tip. One that equals a request still unanswered is dropped.
void ask(MessageId request, const Ref<Table>& fields, Answered answered);
/// Claims a reward. The type is one of GlobalDefine::ActivityType; the id is a row's, a card's or the
/// activity's own.
void claim(int type, int id, Answered answered);
}  // namespace ActivityRequests
