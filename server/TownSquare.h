// Who is in which town. The server passes on what each says of himself to the others who are there.
#pragma once

#include "server/Handler.h"

namespace TownSquare {
/// Takes the visitor out of the town, whether he has said that he leaves or his connection is gone.
void leave(Visitor& visitor);
}  // namespace TownSquare
