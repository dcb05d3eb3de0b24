// The chat's cache file and the markup of its lines.
#include "Protocol/Chat/ChatProcess.h"

#include <algorithm>

#include "Global/Config/Config.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "core/error.h"
#include "core/utf8.h"
#include "platform/ui/containers.h"
#include "platform/ui/richtext.h"
#include "platform/ui/textsize.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ChatProcess;

constexpr const char* cacheFile = "ChatInfo";
constexpr const char *red = "255,0,0", *white = "255,255,255", *green = "0,255,0", *yellow = "255,255,0",
                     *cyan = "0,255,255", *pink = "255,60,255";
constexpr const char *lineBreak = "<BR/>", *separator = "<I>chat/line_632_2.png</I>";
constexpr int lineFont = 18;

/// What a player wrote, made fit to show: well-formed, without line breaks, and of a bounded length.
std::string tidied(std::string_view written) {
  constexpr int mostCharacters = 120;
  size_t size = 0;
  // Counts characters, not bytes: 120 characters of three bytes each keep 360 bytes. Stepping by
  // whole characters keeps the cut from splitting one. If a damaged last character claims more
  // bytes than are left, substr stops at the end.
  for (int i = 0; i < mostCharacters && size < written.size(); ++i)
    size += characterSize(written.substr(size));
  std::string text = mendUtf8(written.substr(0, size));
  // The unsigned type matters: as signed chars, the bytes of characters beyond ASCII would be
  // negative, count as below a space and be wiped out.
  std::ranges::replace_if(
      text, [](unsigned char c) { return c < ' '; }, ' ');
  return text;
}

// The text is escaped here, so callers pass it plain; escaping it earlier would show the escapes.
// Colour and attributes go in as they are and must come from the code, not from a player.
std::string run(const char* color, std::string_view text, int fontSize = lineFont,
                const std::string& attributes = {}) {
  return std::string("<T C=\"") + color + "\" S=\"" + std::to_string(fontSize) + "\" P=\"0\"" + attributes +
         ">" + escapeMarkup(text) + "</T>";
}

// BF names the function that a tap calls, BD the value that it gets, here the player's id.
std::string clickableRun(const char* color, std::string_view text, const char* hook, int playerId) {
  return run(color, text, lineFont,
             std::string(" BF=\"") + hook + "\" BD=\"" + std::to_string(playerId) + "\"");
}

// The system may send any markup, told by its first character. From a player only a complete voice
// message counts; all else is shown as text.
bool isMarkup(std::string_view content, int senderId) {
  return senderId == systemId ? content.starts_with('<') : isVoiceMessage(content);
}

// Markup passes through unchanged, with its own font size. Plain text of the system is escaped but
// not shortened, while a player's is also tidied.
std::string contentPart(std::string_view content, int senderId, int fontSize = lineFont) {
  if (isMarkup(content, senderId)) return std::string(content);
  return run(white, senderId == systemId ? std::string(content) : tidied(content), fontSize);
}

bool isOwnName(std::string_view name) { return playerRecord("PlayerInfoBase").get("PlayerName") == name; }

std::string shownName(std::string_view name) {
  return isOwnName(name) ? LangMgr::get("TEXT_CHATROOMYOU") : tidied(name);
}

/// A line's container: the text, and the time in its upper right corner.
Ref<HXUIElement> lineCell(const std::string& markup, std::string_view time, Size list) {
  constexpr double textWidth = 500, gap = 0.03, timeFont = 16;
  constexpr int longestTime = 50;
  auto text = HXUIFreeTextBox::create(textWidth);
  // The text has to be set before the cell is sized, since the height is taken from it. With a
  // text 40 high in a list 500 high, the cell gets 40 + 0.03 * 500 = 55.
  text->setShowText(markup);
  auto label = HXUILabelTTF::create(time, timeFont, {255, 255, 255}, longestTime);
  auto cell = HXUIContainer::create();
  cell->setContentSize({list.w, text->getContentSize().h + gap * list.h});
  cell->addChild(text);
  cell->addChild(label);
  // The label is placed by its own upper right corner, so a longer time grows to the left and
  // stays inside the cell.
  label->setAnchorPointScpTo(1, 1);
  label->setRelativePosition({0.95, 0.9});
  return cell;
}
}  // namespace

int ChannelInfo::limit() const { return Config::get("m_tRecordChat")[list].integer(); }

const std::string& ChannelInfo::name() const { return LangMgr::get(std::string("CHAT_") + list); }

void ChatProcess::readChatFile() {
  if (const Value saved = GlobalFunc::readFile(cacheFile); saved.isTable())
    playerRecord("PlayerInfo").set("PlayerChat", saved);
}

// Without a chat record nothing is written, and an earlier file stays as it is.
void ChatProcess::writeChatFile() {
  if (const Record* chat = findPlayerRecord("PlayerChat")) GlobalFunc::writeFile(chat->copy(), cacheFile);
}

void ChatProcess::addChatMsgToFreeListCon(std::string_view time, HXUIFreeListContainer& list,
                                          std::string_view channelName, std::string_view vip,
                                          std::string_view senderName, std::string_view content,
                                          std::string_view channel, std::string_view friendName, int friendId,
                                          int senderId) {
  // Text that is no number becomes -1 and fails the check, as does SpecialNotice (4). The check
  // also keeps the index into channels below within its four entries.
  const int code = Value(channel).toNumber().integerOr(-1);
  check(code >= World && code <= Notice, "a chat line needs one of the four channels");
  // Any text but an empty one marks a VIP, even "0". The player's own lines go without the mark.
  const std::string vipRun = run(yellow, vip.empty() || isOwnName(senderName) ? "" : "VIP");
  std::string markup;
  // This case comes first, so a line of the system gets the red heading in whatever channel it
  // arrives, and no name to tap.
  if (senderId == systemId || code == Notice)
    markup = run(red, LangMgr::get("TEXT_CHATROOMSYSTEM")) + lineBreak;
  else if (code == Private)
    markup = run(pink, channelName) + lineBreak + vipRun +
             clickableRun(green, shownName(senderName), "clickPraviteChat", senderId) +
             run(white, LangMgr::get("TEXT_CHATROOMSTRONE")) +
             clickableRun(pink, shownName(friendName), "clickPraviteChat", friendId) +
             run(white, LangMgr::get("TEXT_CHATROOMSTRTWO"));
  else
    markup = run(code == Guild ? cyan : green, channelName) + lineBreak + vipRun +
             clickableRun(green, LangMgr::format("TEXT_CHATROOMSENDERNAME", shownName(senderName)),
                          "clickName", senderId);
  markup += contentPart(content, senderId);
  // Only a system line that is markup goes without this break before the separator.
  if (senderId != systemId || !isMarkup(content, senderId)) markup += lineBreak;
  markup += separator;

  // Looks at the list before the new line is in: with a limit of 50, a list of 51 drops its oldest
  // line and is back at 51 after the append.
  if (list.getCount() > channels[code].limit()) list.removeFirst();
  list.pushBack(lineCell(markup, time, list.getContentSize()));
}

std::string ChatProcess::oneLine(int channel, int senderId, std::string_view senderName,
                                 std::string_view content, int fontSize) {
  constexpr const char *lightRed = "255,110,100", *lightBlue = "140,206,255", *sand = "255,226,150";
  if (senderId == systemId)
    return run(lightRed, LangMgr::get("TEXT_CHATROOMSYSTEM"), fontSize) +
           contentPart(content, senderId, fontSize);
  constexpr int longestName = 7;  // characters; a whole one could leave no room for the words
  // The name is tidied first, then cut to a width, not a count: at font size 20 it gets 7 * 20 =
  // 140.
  const std::string name = shortenLine(tidied(senderName), fontSize, longestName * fontSize);
  // SpecialNotice (4) has no entry of its own and takes the name of Notice (3). A voice message is
  // replaced by a fixed text, so its picture markup does not reach the single line.
  return run(lightBlue, "[" + channels[std::min<int>(channel, Notice)].name() + "] ", fontSize) +
         run(sand, LangMgr::format("TEXT_CHATROOMSENDERNAME", name), fontSize) +
         run(white, isVoiceMessage(content) ? LangMgr::get("CHAT_VOICE") : tidied(content), fontSize);
}
