// For windows that show and forge equipment: its attributes in words, and whether it can be raised.
#pragma once

#include <string>
#include <vector>

#include "core/value.h"

namespace EquipProcess {
/// Appends rich text, a line and a break for each attribute that the set has. The colour is "r,g,b".
void getAttrListDesc(std::vector<std::string>& lines, std::string_view color, const Table& attributes,
                     std::string_view prefix = {});

// These tell whether the player has what the item's next star, its gilding or its advancing needs. `stuff`
// are his materials by item id. With bChkNew, for a red dot, gold doesn't count and he is told nothing;
// otherwise he hears of missing materials, and is offered gold. Only tests call _judgeAdvanced so far.
bool _judgeUpRank(const Table& item, const Table& stuff, bool bChkNew = false);
bool _judgeGild(const Table& item, const Table& stuff, bool bChkNew = false);
bool _judgeAdvanced(const Table& item, const Table& stuff, bool bChkNew = false);
/// Tells whether the player can pay for any step, by its m_nSpandGold and m_tMaterialList.
bool judge(const Value& step, const Table& stuff, bool isQuiet = false);
}  // namespace EquipProcess
