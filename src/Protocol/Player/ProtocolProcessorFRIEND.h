// Messages of the server about friends and other players.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorFRIEND {
/// The information of another player: kept as GlobalData.m_tOtherPlayerInfo and shown.
void parse_FRIEND_GetFriendInfoOk(Table& reply);
void parse_FRIEND_GetFriendStatusOk(const Table& reply);
}  // namespace ProtocolProcessorFRIEND
