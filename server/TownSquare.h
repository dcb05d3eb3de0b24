// Who is in which town. The server passes on what each says of himself to the others who are there.
#pragma once

#include "server/Handler.h"

namespace TownSquare {
/// Takes the visitor out of the town, whether he has said that he leaves or not.
void leave(Visitor& visitor);
/// Is called when the visitor's connection is gone. The others see him go; his place is kept.
void lose(Visitor& visitor);
/// Puts the visitor back in his place, and tells his client who has come and who has left meanwhile.
void comeBack(Visitor& visitor);
}  // namespace TownSquare
