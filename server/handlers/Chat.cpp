// The chat of a game server: world, guild and private. Who spoke, the server says itself. Now and then a
// passer-by talks or a notice runs; data/server/social.json has their words and the limits.
#include "Global/Text/Text.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "core/utf8.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/LocalTime.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"
#include "server/handlers/Friends.h"
#include "server/handlers/Guilds.h"

namespace {
using namespace ProtocolDefine;
using namespace ChatProcess;

const Value& rule(std::string_view name) { return DataFiles::kept("server/social.json")["chat"][name]; }

/// The fields of the message that carries a line. An empty sender is the system.
Ref<Table> lineOf(int channel, const Table& sender, const Value& text, const Table& receiver = {},
                  int type = Text) {
  const int vipLevel = sender["nPlayerVipLevel"].integerOr(0);
  return table({{"vbyData", list({channel, sender["nPlayerId"].integerOr(systemId),
                                  sender["sPlayerName"].textOr(""), receiver["nPlayerId"].integerOr(0),
                                  receiver["sPlayerName"].textOr(""), text, localTime("%H:%M"), "",
                                  sender["nPlayerSex"].integerOr(0), vipLevel > 0, vipLevel, type})}});
}

bool shareGuild(const Table& one, const Table& other, int serviceId) {
  const int guildId = Guilds::of(one, serviceId).id;
  return guildId != 0 && guildId == Guilds::of(other, serviceId).id;
}

/// Whether a listener hears what is said in a channel other than the private one.
bool hears(const Visitor& listener, int serviceId, int channel, const Table& speaker) {
  return listener.role && listener.serviceId == serviceId &&
         (channel != Guild || shareGuild(speaker, *listener.role, serviceId));
}

// ---- what players say

void checkContent(std::string_view content, int type) {
  const bool isText =
      type == Text && !Util::trim(content).empty() && wellFormedSize(content) == content.size();
  if (!isText && !(type == Voice && isVoiceMessage(content))) refuse("消息无法发送");
  if (isText && Util::getSubUTF8String(content, rule("longest").integer()).size() > 1) refuse("消息太长");
}

/// Each line takes some seconds of a role's time, which may be a few lines ahead of the clock.
void spendTurn(Table& role) {
  const double now = Clock::seconds(), each = rule("secondsEach").number();
  const double most = each * rule("burst").number();
  const double ahead = secondsUntil(role["silentAt"], most);
  if (ahead + each > most) refuse("发言太快，请稍后再试");
  role.set("silentAt", now + ahead + each);
}

/// A role of the game server, a passer-by or a friend among the rivals, who must be online.
Ref<Table> receiverNamed(Visitor& visitor, const Value& name) {
  Ref<Table> found = visitor.server.memory().roleByName(name.text(), visitor.serviceId);
  if (!found) found = rowWhere(*OtherPlayers::around(visitor), "sPlayerName", name);
  if (!found) found = rowWhere(*Friends::of(visitor), "sPlayerName", name);
  if (!found) refuse("没有这个玩家");
  if (found == visitor.role) refuse("不能和自己私聊");
  if (!Friends::isOnline(visitor.server, *found)) refuse("对方不在线");
  return found;
}

/// A passer-by or a rival answers at once.
Ref<Table> whisper(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> receiver = receiverNamed(visitor, request["sPlayerName"]);
  spendTurn(role);
  const Ref<Table> line =
      lineOf(Private, role, request["sMessage"], *receiver, request["nMessageType"].integer());
  const auto answers = rule("answers").itemsOrNone();
  if (const Visitor* other = visitor.server.visitorOf(*receiver))
    visitor.server.send(*other, CHAT_ReceiveMessage, line);
  else
    visitor.push(CHAT_ReceiveMessage,
                 lineOf(Private, *receiver, answers[Clock::seconds() % answers.size()], role));
  return line;
}

/// The speaker gets his own line as the reply.
Ref<Table> say(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const int channel = request["nChannel"].integer(), type = request["nMessageType"].integer();
  checkContent(request["sMessage"].text(), type);
  if (channel == Private) return whisper(visitor, request);
  if (channel == World)
    Roles::checkLevel(role, Roles::setting("nWorldChatLevel"));
  else if (channel == Guild)
    Guilds::own(visitor);
  else
    refuse("不能在这个频道发言");
  spendTurn(role);
  const Ref<Table> line = lineOf(channel, role, request["sMessage"], {}, type);
  for (const auto& [client, other] : visitor.server.visitors())
    if (&other != &visitor && hears(other, visitor.serviceId, channel, role))
      visitor.server.send(other, CHAT_ReceiveMessage, line);
  return line;
}

// ---- what passers-by and the system say

/// The next line of the script goes to all who are in a town, once in each interval. The clock chooses it:
/// chance is left to the game.
void chatter(Visitor& visitor) {
  if (!visitor.presence) return;
  const int64_t turn = Clock::seconds() / rule("interval").integer();
  Table& chat = visitor.shared("chat");
  const Value last = chat["turn"];
  chat.set("turn", turn);
  if (last.isNil() || last == turn) return;

  const auto script = rule("script").itemsOrNone();
  const Value& entry = script[turn % script.size()];
  const int channel = entry["channel"].integer();
  const Ref<Table> speaker = entry["by"].isNil() ? table() : OtherPlayers::byId(visitor, entry["by"]);
  const Ref<Table> line = lineOf(channel, *speaker, entry["text"]);
  for (auto& [client, other] : visitor.server.visitors())
    if (other.presence && hears(other, visitor.serviceId, channel, *speaker))
      visitor.server.send(other, CHAT_ReceiveMessage, line);
}

const Answers answers = {{CHAT_SendMessage, say}};
const Feature chat({.watch = chatter});
}  // namespace
