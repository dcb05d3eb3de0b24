// Voice messages, which the messaging service behind its bridge records, carries and plays.
#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Protocol/Chat/ChatProcess.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/richtext.h"
#include "platform/ui/scheduler.h"

namespace {
constexpr const char* messaging = "JuxQinJiaIMInterface";

struct Background {
  std::string_view others, own;
};
/// One for each five seconds of a recording.
constexpr Background backgrounds[] = {{"chat/chat_vocie_bg_02_5s.png", "chat/chat_vocie_bg_01_5s.png"},
                                      {"chat/chat_vocie_bg_02_10s.png", "chat/chat_vocie_bg_01_10s.png"},
                                      {"chat/chat_vocie_bg_02_15s.png", "chat/chat_vocie_bg_01_15s.png"},
                                      {"chat/chat_vocie_bg_02_20s.png", "chat/chat_vocie_bg_01_20s.png"}};

struct Recording {
  std::string m_nChatSoundKey;
};
/// The timer that ends the running period of downloads; 0 while none runs. The return to login ends it too.
int m_nAutoDownLoadSchedule = 0;

// The numbers travel to the service as "0", "1" and "2", so the order of the names must not
// change.
enum Step { Begin, End, Cancel };
// All three steps use the same call. End and Cancel leave type, receiver and key empty, and
// numbers are sent as text.
void record(Step step, std::string_view type = {}, std::string_view receiver = {},
            std::string_view soundKey = {}) {
  Bridge::call(messaging, "chat",
               toJson(table({{"Type", type},
                             {"Step", std::to_string(step)},
                             {"ReceiverName", receiver},
                             {"Duration", "20000"},
                             {"ExtraData", soundKey}})));
}

// The name is kept as a pointer, so it has to outlive the callback, as a literal does.
Callback methodOf(Object& room, const char* name) {
  return callback(&room, [&room, name](Args args) { return room.callMethod(name, args); });
}
}  // namespace

// ---- the message

std::string ChatProcess::getSoundChatImagePath(std::string_view duration) {
  constexpr int millisecondsEach = 5000, longest = std::size(backgrounds) - 1;
  // 7000 milliseconds give 7000 / 5000 = 1, the 10s picture. 20000 would give 4 and is held to 3,
  // the 20s one; text that is no number counts as 0 and gets the 5s one.
  const int milliseconds = Value(duration).toNumber().integerOr(0);
  return std::string(backgrounds[std::clamp(milliseconds / millisecondsEach, 0, longest)].others);
}

std::string ChatProcess::changeMySendAudioMsgImage(std::string_view content) {
  std::string changed(content);
  for (const auto& [others, own] : backgrounds) {
    // The search goes on from the same place after a replacement. That ends because no own
    // picture's path contains the one it replaces.
    for (size_t at = 0; (at = changed.find(others, at)) != changed.npos;)
      changed.replace(at, others.size(), own);
    // A message has one background, so the first pair that changed something is the last to try.
    // Content without a known background comes back as it was.
    if (changed != content) break;
  }
  return changed;
}

// isVoiceMessage rebuilds a message with this function and compares, so a change of the format
// makes it refuse voice messages stored or sent in the old one. Key and picture are put in without
// escaping.
std::string ChatProcess::voiceMessage(std::string_view soundKey, std::string_view image) {
  return std::string("<I BF=\"clickSound\" BD=\"")
      .append(soundKey)
      .append("\">")
      .append(image)
      .append("</I>");
}

bool ChatProcess::isVoiceMessage(std::string_view content) {
  constexpr size_t longest = 128;
  // Parses the beginning only, which bounds the work on long texts; the comparison at the end
  // still takes in the whole content.
  const std::vector<TextRun> runs = parseMarkup(content.substr(0, longest));
  if (runs.empty()) return false;
  const std::string &soundKey = runs[0].data, &image = runs[0].content;
  const bool isBackground = std::ranges::any_of(
      backgrounds, [&](const Background& known) { return image == known.others || image == known.own; });
  // The key may hold digits and hyphens only, which is what getChatSoundKey makes. Rebuilding the
  // message from key and picture then rules out other attributes and any text before or after it.
  return isBackground && soundKey.find_first_not_of("0123456789-") == soundKey.npos &&
         content == voiceMessage(soundKey, image);
}

// ---- keys, formed at each call: role and guild change

std::string ChatProcess::getPlayerKey(int playerId) {
  // Area and player are written one after the other: area 3 and player 45 give "345". Without an
  // area the key begins with 0.
  return std::to_string(GlobalData.m_nChatAreaId.value_or(0)) + std::to_string(playerId);
}

std::string ChatProcess::getPlayerKey() { return getPlayerKey(ThePlayer::id()); }

std::string ChatProcess::getConsortiaKey() {
  return std::to_string(playerRecord("PlayerInfoBase").get("ConsortiaId").integerOr(0));
}

std::string ChatProcess::getChatSoundKey(int channel) {
  // In guild 12, player key "345" at second 1000 gives "12-3451000"; in other channels the part up
  // to the hyphen is left out.
  return (channel == Guild ? getConsortiaKey() + "-" : "") + getPlayerKey() +
         std::to_string(Clock::seconds());
}

const std::string& ChatProcess::lastChatSoundKey() { return loginPart<Recording>().m_nChatSoundKey; }

// ---- recording and playing

void ChatProcess::beginChatSound(Object& room, int type, std::string_view soundKey,
                                 std::string_view receiverKey) {
  // The key is noted and the callbacks are set before the recording begins, so the room misses no
  // event and can ask for the key in each of them.
  loginPart<Recording>().m_nChatSoundKey = soundKey;
  Bridge::call(messaging, "setChatStartCallback", methodOf(room, "onSoundStartCallback"));
  Bridge::call(messaging, "setChatEndCallback", methodOf(room, "onSoundSenderCallback"));
  Bridge::call(messaging, "setChatCancelCallback", methodOf(room, "onSuoundCancelCallback"));
  record(Begin, std::to_string(type), receiverKey, soundKey);
}

// Returns without a result: the room learns of the finished recording through
// onSoundSenderCallback.
void ChatProcess::endChatSound() { record(End); }

void ChatProcess::cancelChatSound() { record(Cancel); }

void ChatProcess::onPlaySound(int type, std::string_view soundKey) {
  Bridge::call(messaging, "play", toJson(table({{"Type", std::to_string(type)}, {"ExtraData", soundKey}})));
}

void ChatProcess::onStopPlaySound() { Bridge::call(messaging, "stopPlay"); }

void ChatProcess::onStopChat() { Bridge::call(messaging, "stopChat"); }

// ---- downloading

void ChatProcess::setAutoDownLoadAudio(bool isOn) {
  Bridge::call(messaging, "setAutoDownLoadAudio", toJson(table({{"AutoDownLoad", isOn ? "true" : "false"}})));
}

bool ChatProcess::isAutoDownLoading() { return m_nAutoDownLoadSchedule != 0; }

void ChatProcess::openAutoDownLoadChatAudio() {
  constexpr double period = 30 * 60;
  // A second call starts the half hour afresh. Without this, the number of the old timer would be
  // lost, and that timer would end the new period too early.
  if (isAutoDownLoading()) closeAutoDownLoadChatAudio();
  // The timer calls the closing function, which removes the timer, so it fires once.
  m_nAutoDownLoadSchedule = Scheduler::schedule(callback<&closeAutoDownLoadChatAudio>(), period);
  setAutoDownLoadAudio(true);
}

void ChatProcess::closeAutoDownLoadChatAudio() {
  // The number is set to 0 as the timer goes, so isAutoDownLoading turns false. The service is
  // told to stop even when no period was running.
  if (isAutoDownLoading()) Scheduler::unschedule(std::exchange(m_nAutoDownLoadSchedule, 0));
  setAutoDownLoadAudio(false);
}

void ChatProcess::pauseAutoDownLoadChatAudio() {
  // The timer runs on during a pause, so a battle of ten minutes uses up ten of the thirty.
  if (isAutoDownLoading()) setAutoDownLoadAudio(false);
}

void ChatProcess::resumeAutoDownLoadChatAudio() {
  // If the period ended during the pause, the downloads stay off.
  if (isAutoDownLoading()) setAutoDownLoadAudio(true);
}
