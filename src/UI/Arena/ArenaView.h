// What the windows of both arenas share.
#pragma once

#include "Protocol/Stages/DuelEntry.h"
#include "UI/Window.h"

namespace ArenaView {
/// Gives each row of opponents its outfit, from its run of the reply's look codes.
Ref<Table> withOutfits(const Table& reply, Ref<Table> opponents);
/// Collects one member of each opponent in a list of a record, which may be absent.
Ref<Table> columnOf(const Record* holder, std::string_view listKey, std::string_view member);

// These take an ArenaRodeoPlayerInfo record.
void showOpponent(HXUIElement& place, const Record& opponent);
void openInformation(const Record& opponent);
DuelEntry::Challenge challengeOf(const Record& opponent);

/// Shows the usual head picture of a sex.
void showHead(View& row, std::string_view image, const Value& sex);
/// Gives the first three places their medal, in "conSpecial" of a row. False for any other place.
bool showMedal(View& row, int place);
}  // namespace ArenaView
