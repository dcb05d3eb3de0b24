// Messages of the server about the chat: its lines, and the friends who are online.
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Tables.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {
using namespace ChatProcess;

/// The values of a line in the order in which they travel. The first letter tells the kind.
constexpr std::string_view fieldNames[] = {"nChannel",  "nSendId",  "sSendName", "nReveId",
                                           "sReveName", "sMessage", "sTime",     "sHeadUrl",
                                           "nSex",      "bIsVip",   "nVipLevel", "nMessageType"};

/// The line's values by name. Null when the data are damaged, overlong or of no known channel.
Ref<Table> unpack(const Value& data) {
  // Measured after inflating, since a short packet can unfold into a long text.
  constexpr size_t longest = 16 * 1024;
  const auto text = data.isBytes() ? HXFileUtil::inflateString(data.byteView()) : std::nullopt;
  const Value values = text && text->size() <= longest ? tryParseJson(*text) : nil;
  // The array counts from 1, so the first value is the channel. If it is missing or no number it
  // becomes -1, which is below World and refused. Later code relies on this range when it picks
  // from channels.
  if (!values.isTable() || values[1].integerOr(-1) < World || values[1].integer() > SpecialNotice)
    return nullptr;
  auto message = table();
  // The place is raised before it is used, so nSendId, the second name, reads values[2]. A value
  // that is missing or of the wrong type becomes 0, empty text or false, so every field is there
  // with its proper type. A new field needs a name with the right first letter, at the place where
  // the server sends it.
  for (int place = 0; std::string_view name : fieldNames) {
    const Value& value = values[++place];
    message->set(name, name[0] == 'n'   ? Value(value.integerOr(0))
                       : name[0] == 's' ? Value(value.textOr(""))
                                        : Value(value.booleanOr(false)));
  }
  return message;
}

Ref<Table> lineOf(const Table& message) {
  Ref<Table> line = ServerRows::renamed(message, {{"nSendId", "m_nSenderId"},
                                                  {"sSendName", "m_sSenderName"},
                                                  {"nReveId", "m_nReceiverId"},
                                                  {"sReveName", "m_sReceiverName"},
                                                  {"sTime", "m_sChatTime"},
                                                  {"sHeadUrl", "m_sSenderHeadUrl"},
                                                  {"nSex", "m_nSenderSex"},
                                                  {"bIsVip", "m_bPlayerIsVip"},
                                                  {"nVipLevel", "m_nPlayerVipLevel"},
                                                  {"sMessage", "m_sContent"}});
  // The player's own voice messages get the other background. This changes the stored line only;
  // the message handed to the broadcast cell keeps its content.
  if (message["nSendId"] == ThePlayer::id() && message["nMessageType"] == Voice)
    line->set("m_sContent", changeMySendAudioMsgImage(message["sMessage"].text()));
  return line;
}

/// Appends the line to its channel's list; the oldest one goes when the list is over its limit.
void store(const ChannelInfo& channel, const Ref<Table>& line) {
  Record* chat = findPlayerRecord("PlayerChat");
  // The first line creates the record with just this list, so there is nothing to trim yet.
  if (!chat) return playerRecord("PlayerInfo").setIn("PlayerChat", channel.list, list({line}));
  chat->insertList(channel.list, list({line}));
  const Table& lines = chat->get(channel.list).table();
  // One line came in, so removing one is enough: with a limit of 50, the 51st pushes out the line
  // with the smallest key.
  if (lines.count() > channel.limit()) chat->removeData(channel.list, {Util::getMinKey(lines)});
}

/// Puts the other side of a private message first among the last partners.
void notePartner(const Table& message) {
  constexpr int mostPartners = 5;
  Table& partners = *GlobalData.m_tLastChatPlayerList;
  const bool isOwn = message["nSendId"] == ThePlayer::id();
  // Skips lines of the system and private messages in which this player is neither sender nor
  // receiver.
  if (message["nSendId"] == systemId || (!isOwn && message["nReveId"] != ThePlayer::id())) return;
  // The partner is the receiver of an own message and the sender of another's.
  const Value& id = message[isOwn ? "nReveId" : "nSendId"];
  // An entry is {id, name}, so [1] is the id. Going backwards, a removal does not shift the places
  // still to be visited. The old entry goes first, so a partner is listed once, with the latest
  // name.
  for (int place = partners.length(); place >= 1; --place)
    if (partners[place][1] == id) partners.removeAt(place);
  partners.insertAt(1, list({id, message[isOwn ? "sReveName" : "sSendName"]}));
  if (partners.length() > mostPartners) partners.removeAt(mostPartners + 1);
}

void parse_CHAT_ReceiveMessage(const Table& reply) {
  // Until the player's base record is there, lines are dropped unread.
  const Ref<Table> message = findPlayerRecord("PlayerInfoBase") ? unpack(reply["vbyData"]) : nullptr;
  if (!message) return;
  // The player's own message coming back from the server is what ends the wait of the send
  // request.
  if (message->get("nSendId") == ThePlayer::id())
    ProtocolProcessorCommon::endWait(ProtocolDefine::CHAT_SendMessage);
  const int code = message->get("nChannel").integer();
  // Special notices (4) share the dot and the list of ordinary ones (3), as the table has four
  // entries.
  const ChannelInfo& channel = channels[std::min<int>(code, Notice)];
  GlobalData.m_tIsNew->set("bNewChat", true);
  GlobalData.m_tIsNew->set(channel.dot, true);
  // Private lines update the partners, guild lines do neither, and world lines and notices go to
  // the broadcast cell unless m_bInToReleaseScene is set.
  if (code == Private)
    notePartner(*message);
  else if (code != Guild && !GlobalData.m_bInToReleaseScene)
    Modules::tell("CellSystemBroadcastMsg:enqueue", message);
  // Has to come before the next line: for a first message, store creates the PlayerChat record
  // that LatestChannel is written to.
  store(channel, lineOf(*message));
  playerRecord("PlayerChat").set("LatestChannel", std::min<int>(code, Notice));
}

void parse_CHAT_GetOnlineFriendListOk(const Table& reply) {
  constexpr int online = 1;
  // Joins the two parallel lists into one row for each friend.
  const Ref<Table> friends = ServerRows::fromLists(reply, {"vnPlayerId", {"vsPlayerName", "m_sName"}});
  // The reply names only friends who are online and carries no status, so each row is given one
  // here.
  for (const Value& entry : friends->items()) entry.table().set("m_nOnlineStatus", online);
  playerRecord("PlayerInfo").setIn("PlayerFriend", "Friendlist", friends);
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("CHAT", {{ProtocolDefine::CHAT_ReceiveMessage,
                                                        callback<&parse_CHAT_ReceiveMessage>()},
                                                       {ProtocolDefine::CHAT_GetOnlineFriendListOk,
                                                        callback<&parse_CHAT_GetOnlineFriendListOk>()}});)
}  // namespace
