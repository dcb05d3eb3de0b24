// Counts what a role has done, for the tasks, badges and events that pay for it. A deed is a name:
//
//   "SMITHY_Upgrade"    a request that was granted, by its name in ProtocolDefine; those that only ask
//                       ("..._Get...") aren't counted, and neither is a result that comes a second time
//   "fought stage"      a battle that was begun, by the mode that Battles::begin is given
//   "won stage"         a victory, by the same mode; "won stage 1001" by its id too. A sweep counts.
//   "bought 5"          purchases of that shop item
//   "diamonds spent", "diamonds bought", "stamina spent"
#pragma once

#include "core/value.h"
#include "platform/net/messageid.h"

namespace Deeds {
void note(Table& role, std::string_view deed, int times = 1);
void noteRequest(Table& role, MessageId request);
void noteVictory(Table& role, std::string_view mode, const Value& id, int times = 1);

/// These tell how often the role has done it, in its life and on this day.
int total(Table& role, std::string_view deed);
int today(Table& role, std::string_view deed);
}  // namespace Deeds
