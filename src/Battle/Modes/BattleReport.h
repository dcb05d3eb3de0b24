// What the statistics hear of the running battle: its page view, and how it ended.
#pragma once

#include <string_view>

namespace BattleReport {
/// Gives the page name of a BattleMode; "" for a mode that has none.
std::string_view pageOf(int mode);
/// Ends the battle's page view, if one runs, and begins that of the name, if there is one.
void turnPage(std::string_view page);
inline void endPage() { turnPage({}); }

void won();
void died();
void timedOut();
/// Reports how the battle has ended by one of the three above. It reports nothing for a player who has given
/// up.
void ended(bool cleared);
}  // namespace BattleReport
