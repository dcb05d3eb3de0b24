// Who is in which town. The server passes on what each says of himself to the others who are there.
#pragma once

#include "server/Handler.h"

namespace TownSquare {
/// He is gone, whether he said so or not.
void leave(Visitor& visitor);
}  // namespace TownSquare
