#include "Protocol/Player/ProtocolProcessorFRIEND.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "FRIEND", {{ProtocolDefine::FRIEND_GetFriendInfoOk,
                        callback<&ProtocolProcessorFRIEND::parse_FRIEND_GetFriendInfoOk>()},
                       {ProtocolDefine::FRIEND_GetFriendStatusOk,
                        callback<&ProtocolProcessorFRIEND::parse_FRIEND_GetFriendStatusOk>()}});)
}

void ProtocolProcessorFRIEND::parse_FRIEND_GetFriendInfoOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply, "vbyEquipmentOtherInfo", "vsEquipmentOtherInfo");
  GlobalFunc::dealItemBuffOtherInfo(reply, "vbyBodyEmbedOtherInfo", "vsBodyEmbedAddOtherInfo");
  GlobalData.m_tOtherPlayerInfo = Record::create("PlayerInfo", PlayerProcess::formatPlayerInfo(reply));
  Modules::tell("WndPlayerInformation:showOther", GlobalData.m_tOtherPlayerInfo);
}

void ProtocolProcessorFRIEND::parse_FRIEND_GetFriendStatusOk(const Table& reply) {
  const bool isAccepted = reply["bNewFriend"].truthy(), isAsked = reply["bNewInvite"].truthy();
  GlobalFunc::chgNew("bNewFriend", isAccepted || isAsked);
  GlobalFunc::chgNew("bNewFriendApproval", isAsked);
  GlobalFunc::chgNew("bNewFriendAccept", isAccepted);
}
