// The chat service: the lines kept on the device, how a line is drawn, and voice messages.
#pragma once

#include <string>
#include <string_view>

#include "core/object.h"

class HXUIFreeListContainer;

namespace ChatProcess {
/// The channels as the server numbers them. The first three are also the types of voice messages.
enum Channel { World, Guild, Private, Notice, SpecialNotice };
enum MessageType { Text, Voice };
/// The sender id of a line that no player sent.
constexpr int systemId = 0;

struct ChannelInfo {
  const char* list;  // of PlayerChat, and its limit in the setting m_tRecordChat
  const char* dot;
  int limit() const;
  /// Gives what players call the channel.
  const std::string& name() const;
};
/// The channels by their numbers. Special notices are kept with the ordinary ones.
constexpr ChannelInfo channels[] = {{"WorldChat", "bNewWorldChat"},
                                    {"GuildChat", "bNewGuildChat"},
                                    {"PrivateChat", "bNewPrivateChat"},
                                    {"SystemNotice", "bNewSystemNotice"}};

// ---- lines

/// Replaces the chat record by the role's saved one, if there is one.
void readChatFile();
void writeChatFile();

/// Appends the line of one message to a list, whose oldest line goes when it holds more than the channel's
/// limit. The channel is "0" to "3"; the friend is the receiver of a private message. The caller updates the
/// list. Names and what a player wrote show as plain text: the only markup of a player is a voice message.
void addChatMsgToFreeListCon(std::string_view time, HXUIFreeListContainer& list, std::string_view channelName,
                             std::string_view vip, std::string_view senderName, std::string_view content,
                             std::string_view channel, std::string_view friendName, int friendId,
                             int senderId);
/// Gives the markup of a message for a single line, such as the ticker's.
std::string oneLine(int channel, int senderId, std::string_view senderName, std::string_view content,
                    int fontSize);

// ---- voice messages

/// Gives the background of a voice message that lasts so many milliseconds.
std::string getSoundChatImagePath(std::string_view duration);
/// Gives a voice message the background of the player's own.
std::string changeMySendAudioMsgImage(std::string_view content);
/// Makes the content of a voice message: its background, a tap on which calls "clickSound" with the voice
/// key.
std::string voiceMessage(std::string_view soundKey, std::string_view image);
/// Tells whether the content is a voice message and nothing else.
bool isVoiceMessage(std::string_view content);

/// Gives the user id of a player in the messaging service; without an id, that of this player.
std::string getPlayerKey(int playerId);
std::string getPlayerKey();
std::string getConsortiaKey();
/// Makes a key for a new voice message of that channel.
std::string getChatSoundKey(int channel);
/// Gives the key of the recording that was begun last.
const std::string& lastChatSoundKey();

/// Begins a recording. The room hears of it through its methods onSoundStartCallback, onSoundSenderCallback
/// (with the milliseconds as text) and onSuoundCancelCallback.
void beginChatSound(Object& room, int type, std::string_view soundKey, std::string_view receiverKey = {});
void endChatSound();
void cancelChatSound();
void onPlaySound(int type, std::string_view soundKey);
void onStopPlaySound();
void onStopChat();

void setAutoDownLoadAudio(bool isOn);
/// Starts half an hour in which voice messages are downloaded by themselves. Battles pause the downloads.
void openAutoDownLoadChatAudio();
void closeAutoDownLoadChatAudio();
void pauseAutoDownLoadChatAudio();
void resumeAutoDownLoadChatAudio();
/// Tells whether that half hour runs, paused or not.
bool isAutoDownLoading();
}  // namespace ChatProcess
