// Messages of the server about friends and other players.
#pragma once

#include "core/value.h"

namespace ProtocolProcessorFRIEND {
/// Keeps the information of another player as GlobalData.m_tOtherPlayerInfo, and shows it.
void parse_FRIEND_GetFriendInfoOk(Table& reply);
void parse_FRIEND_GetFriendStatusOk(const Table& reply);
}  // namespace ProtocolProcessorFRIEND
