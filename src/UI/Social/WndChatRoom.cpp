#include "UI/Social/WndChatRoom.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/ListWindow.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/richtext.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndChatRoom, onTick, onTab, onSend, onAutoDownLoad, onSoundStartCallback, onSoundSenderCallback,
            onSuoundCancelCallback, clickName, clickPraviteChat, clickSound)
SCP_METHODS(CellChatPartner, onChoose)

namespace {
using namespace ChatProcess;

OFFER(WndChatRoom, onOpenWnd, isExist)

/// The name of one of a channel's elements: "listWorldChat".
std::string elementOf(const char* kind, int channel) { return std::string(kind) + channels[channel].list; }

/// The stored lines of a channel with their positions, oldest first.
std::vector<Table::Entry> linesOf(int channel) {
  const Table* lines = findPlayerList(channels[channel].list);
  return lines ? Util::pairsByKeys(*lines) : std::vector<Table::Entry>();
}

void appendLine(HXUIFreeListContainer& list, int channel, const Record& line) {
  addChatMsgToFreeListCon(
      line.get("ChatTime").textOr(""), list, LangMgr::format("CHAT_CHANNEL", channels[channel].name()),
      line.get("PlayerIsVip").truthy() ? "VIP" : "", line.get("SenderName").textOr(""),
      line.get("Content").textOr(""), std::to_string(channel), line.get("ReceiverName").textOr(""),
      line.get("ReceiverId").integerOr(0), line.get("SenderId").integerOr(0));
}
}  // namespace

void WndChatRoom::onOpenWnd() {
  if (!isExist()) open();
}

void WndChatRoom::onOpen() {
  child<HXUITouchLayer>("touchTalk")
      .setSingleTouchHandler(callback(this, [this](std::string_view event, double x, double y) {
        return onTalkTouch(event, {x, y});
      }));
  chkNeedUpdate("PlayerFriend");  // an earlier list may hold friends who are offline
  showChannel(World);
  root().enableSchedule("onTick", 0.2);
  send(ProtocolDefine::CHAT_GetOnlineFriendList, {}, false);
  CellTeach::nextTeach();
}

void WndChatRoom::onClosed() {
  if (std::exchange(m_recordingFor, {})) cancelChatSound();
  onStopPlaySound();
  onStopChat();
}

// ---- what shows

void WndChatRoom::onTick() {
  if (chkNeedUpdate("PlayerChat").changed) addNewLines();
  const bool hasFriends = chkNeedUpdate("PlayerFriend").changed;
  if (chkNeedUpdate("PrivateChat").changed || hasFriends) showPartners();
  showDots();
  child<HXUICheckBox>("boxAutoDownLoad").setIndex(isAutoDownLoading());
}

void WndChatRoom::onTab() {
  AudioMgr::playClick();
  showChannel(child<HXUICheckBoxGroup>("groupTabs").getCheckIndex());
}

void WndChatRoom::showChannel(int channel) {
  m_channel = channel;
  child<HXUICheckBoxGroup>("groupTabs").setCheckIndex(channel);
  for (int each = World; each <= Notice; ++each) show(elementOf("list", each), each == channel);
  show("conWrite", channel != Notice);
  setText("txtTo", channel == Private && m_receiver.id ? m_receiver.name : channels[channel].name());
  addNewLines();
  showDots();
}

/// Adds the lines that the shown channel lacks. The list follows them unless the player reads further up.
void WndChatRoom::addNewLines() {
  constexpr double nearEnd = 20;
  auto& list = child<HXUIFreeListContainer>(elementOf("list", m_channel));
  const HXUIElement& strip = *list.getMoveElement();
  const bool follows = strip.getPositionY() > -nearEnd;
  for (const auto& [position, line] : linesOf(m_channel)) {
    if (position.integer() <= m_lastShown[m_channel]) continue;
    m_lastShown[m_channel] = position.integer();
    appendLine(list, m_channel, *Record::from(line));
  }
  list.update();
  if (follows) list.slideToPosition(0, 0, strip.getContentSize().h, 1, "");
  show("txtEmpty", list.getCount() == 0);
}

/// What shows has been read; the other channels keep their dots.
void WndChatRoom::showDots() {
  Table& isNew = *GlobalData.m_tIsNew;
  isNew.set("bNewChat", false);
  isNew.set(channels[m_channel].dot, false);
  for (int each = World; each <= Notice; ++each)
    show(elementOf("imgNew", each), isNew[channels[each].dot].truthy());
}

/// The last partners, then the other friends who are online.
void WndChatRoom::showPartners() {
  const Ref<Table> rows = listOf(GlobalData.m_tLastChatPlayerList->items());
  if (const Table* friends = findPlayerList("Friendlist"))
    for (const auto& [id, entry] : *friends) {
      const bool isListed =
          std::ranges::any_of(rows->items(), [&id = id](const Value& row) { return row[1] == id; });
      if (!isListed && entry["m_nOnlineStatus"] == 1) rows->append(list({id, entry["m_sName"]}));
    }
  showRows(*this, "tabPartners", *rows, newCell<CellChatPartner>);
  show("txtNobody", rows->empty());
}

// ---- writing

void WndChatRoom::whisperTo(const Partner& partner) {
  m_receiver = partner;
  showChannel(Private);
}

std::optional<WndChatRoom::Address> WndChatRoom::chosenAddress() const {
  if (m_channel != Private) return Address{m_channel, {}};
  if (m_receiver.id) return Address{m_channel, m_receiver};
  Tips::notice(LangMgr::get("CHAT_CHOOSE_RECEIVER"));
  return {};
}

/// Without the loading tip, which no reply of the chat closes.
void WndChatRoom::sendMessage(const Address& to, std::string_view content, int type) {
  ProtocolProcessorCommon::sendRequest(
      {.message = ProtocolDefine::CHAT_SendMessage,
       .fields = table({{"nChannel", to.channel},
                        {"sPlayerName", to.receiver.name},
                        {"sMessage", content},
                        {"nMessageType", type}}),
       .showLoading = false,
       .refused = callback([to, text = std::string(content), type] { takeBack(to, text, type); })});
}

/// Puts a line that wasn't sent into the field again. When the player has begun another line, or the room is
/// closed or would send it to others, he reads it in a notice.
void WndChatRoom::takeBack(const Address& to, std::string_view content, int type) {
  if (type == Voice) return Tips::notice(LangMgr::get("CHAT_VOICE_CANCELLED"));
  const WndChatRoom* room = isExist() ? instance() : nullptr;
  const bool isForSame = room && room->m_channel == to.channel &&
                         (to.channel != Private || room->m_receiver.id == to.receiver.id);
  auto* field = isForSame ? &room->child<HXUITextField>("fieldText") : nullptr;
  if (field && field->getText().empty())
    field->setText(content);
  else
    Tips::notice(LangMgr::format("CHAT_NOT_SENT", escapeMarkup(content)));
}

void WndChatRoom::onSend() {
  AudioMgr::playClick();
  auto& field = child<HXUITextField>("fieldText");
  field.setActive(true);  // he goes on writing
  const std::string text(Util::trim(field.getText()));
  const auto to = text.empty() ? std::nullopt : chosenAddress();
  if (!to) return;
  field.setText("");
  sendMessage(*to, text, Text);
}

// ---- speaking

void WndChatRoom::onAutoDownLoad() {
  AudioMgr::playClick();
  isAutoDownLoading() ? closeAutoDownLoadChatAudio() : openAutoDownLoadChatAudio();
}

/// The button records while it is held. A finger that leaves beside it cancels.
bool WndChatRoom::onTalkTouch(std::string_view event, Point at) {
  if (event == "began") {
    if (m_recordingFor || !(m_recordingFor = chosenAddress())) return false;
    beginChatSound(*this, m_channel, getChatSoundKey(m_channel),
                   m_channel == Private ? getPlayerKey(m_receiver.id) : "");
  } else if (event != "moved" && m_recordingFor) {
    event == "ended" && child("touchTalk").containsWorldPoint(at) ? endChatSound() : cancelChatSound();
  }
  return true;
}

void WndChatRoom::onSoundStartCallback() {
  if (m_recordingFor) show("conRecording");
}

void WndChatRoom::onSoundSenderCallback(std::string_view milliseconds) {
  if (!m_recordingFor) return;
  sendMessage(*m_recordingFor, voiceMessage(lastChatSoundKey(), getSoundChatImagePath(milliseconds)), Voice);
  endRecording();
}

void WndChatRoom::onSuoundCancelCallback() {
  if (!m_recordingFor) return;
  Tips::notice(LangMgr::get("CHAT_VOICE_CANCELLED"));
  endRecording();
}

void WndChatRoom::endRecording() {
  m_recordingFor.reset();
  show("conRecording", false);
}

// ---- taps on a line

void WndChatRoom::clickName(const Value& playerId) {
  if (const int id = playerId.toNumber().integerOr(0))
    WndPlayerInformation::openOtherPlayInfoWnd(id, nil, false, nil);
}

void WndChatRoom::clickPraviteChat(const Value& playerId) {
  const int id = playerId.toNumber().integerOr(systemId);
  if (id == systemId || id == ThePlayer::id()) return;
  for (const auto& [position, line] : linesOf(Private)) {
    if (line["m_nSenderId"] == id) return whisperTo({id, line["m_sSenderName"].textOr("")});
    if (line["m_nReceiverId"] == id) return whisperTo({id, line["m_sReceiverName"].textOr("")});
  }
}

void WndChatRoom::clickSound(std::string_view soundKey) {
  onStopPlaySound();
  onPlaySound(m_channel, soundKey);
}

void CellChatPartner::onChoose() {
  AudioMgr::playClick();
  parent<WndChatRoom>()->whisperTo({m_tDataIn[1].integer(), m_tDataIn[2].textOr("")});
}
