// The claims of all activities, which share one message.
#pragma once

#include <functional>

#include "core/value.h"

namespace ActivityRequests {
/// Claims a reward. The type is one of GlobalDefine::ActivityType; the id is a row's, a card's or the
/// activity's own. The reply goes to `answered` even when its row or window is gone.
void claim(int type, int id, std::function<void(Table& reply)> answered);
}  // namespace ActivityRequests
