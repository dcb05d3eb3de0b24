// Points that come back with time: stamina, skill points, energy.
#pragma once

#include "core/value.h"

/// Adds the points that have come back, one in each interval and up to a limit, to the role's member
/// `points`; its member `countedAt` remembers when. Gives the seconds until the next point.
int recover(Table& role, std::string_view points, std::string_view countedAt, int interval, int most);
