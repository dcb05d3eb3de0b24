// The elements of damage, by the numbers that items, rows and messages use.
#pragma once

namespace GlobalDefine {
/// The element of a gun, a bullet, a monster or a shield.
enum class AttributeType : int { NONE = 0, FIRE = 1, THUNDER = 2, ICE = 3 };
}  // namespace GlobalDefine
