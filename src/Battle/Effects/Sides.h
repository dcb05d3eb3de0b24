// Shows who is on which side. Both sides use the same guns, skills and pets, so whatever is sent against the
// soldier is drawn in crimson, and soldiers stand in a ring of their side's colour.
#pragma once

class HXUIElement;

namespace Sides {
/// Turns all armatures of that element crimson if the camp fights the soldier.
void tint(HXUIElement& element, int camp);
void addRing(HXUIElement& soldier, int camp);
}  // namespace Sides
