// The chat room: a tab for each channel, a field to write in, a button held to speak, and whom to whisper to.
#pragma once

#include <array>
#include <optional>

#include "UI/Window.h"

class WndChatRoom : public Window {
  UI_WINDOW(WndChatRoom, Window)

 public:
  WndChatRoom() : Window({.cover = Cover::Scene}) {}
  static void onOpenWnd();

  struct Partner {
    int id = 0;
    std::string name;
  };
  /// Turns to the private channel, with this receiver.
  void whisperTo(const Partner& partner);

 private:
  /// Where a message goes.
  struct Address {
    int channel;
    Partner receiver;
  };

  void onOpen() override;
  void onClosed() override;
  void onTick();
  void onTab();
  void showChannel(int channel);
  void addNewLines();
  void showDots();
  void showPartners();

  /// Gives where the next message goes. Gives none, with a notice, while a private message has no receiver.
  std::optional<Address> chosenAddress() const;
  static void sendMessage(const Address& to, std::string_view content, int type);
  static void takeBack(const Address& to, std::string_view content, int type);
  void onSend();
  void onAutoDownLoad();

  bool onTalkTouch(std::string_view event, Point at);
  void onSoundStartCallback();
  void onSoundSenderCallback(std::string_view milliseconds);
  void onSuoundCancelCallback();
  void endRecording();

  // Hooks of the lines; their data are any text.
  void clickName(const Value& playerId);
  void clickPraviteChat(const Value& playerId);
  void clickSound(std::string_view soundKey);

  int m_channel = 0;
  std::array<int, 4> m_lastShown = {};  // by channel: the position of its last line in the record
  Partner m_receiver;
  std::optional<Address> m_recordingFor;
};

/// A row of those to whom the player can whisper: {id, name}.
class CellChatPartner : public Cell {
  UI_VIEW(CellChatPartner, Cell)

 public:
  void updateUICell() override { setText("txtName", m_tDataIn[2]); }

 private:
  void onOpen() override {}
  void onChoose();
};
