// A talk, line by line: with an NPC of the town about his tasks, or one that a story tells. While it is open
// the soldier stands still.
#pragma once

#include <functional>
#include <optional>

#include "Protocol/Player/PlayerDress.h"
#include "UI/PopUp.h"
#include "UI/Talk/WndTalkingShort.h"
#include "UI/Task/TaskGuide.h"

/// A talk. The speaker who is not the player is GlobalData.m_tNPCTalkInfo.
struct Talk {
  using Line = TaskProcess::SpokenLine;
  std::vector<Line> lines;
  /// Is called once, however the talk ends, unless its scene ends with it. `heard` tells whether it went to
  /// its last line.
  std::function<void(bool heard)> ended;
  double delay = 0;                  // before it shows
  std::optional<double> talkTime{};  // it then ends by itself
  struct Looks {
    PlayerLook player, partner;
  };
  std::optional<Looks> looks{};  // of two soldiers, who show as they are; others have a picture
};

class WndTalking : public PopUp {
  UI_WINDOW(WndTalking, PopUp)

 public:
  /// Opens the talk with which a task is taken, or handed in once it is finished. `done` is called when the
  /// talk has ended.
  static void onOpenWndDetailForNew(const Value& task, const Callback& done, const Value& delay = nil,
                                    const Value& talkTime = nil);
  /// Opens the talk of the NPC of GlobalData.m_tNPCTalkInfo: about a task that ends here, one that leads
  /// here, one to be had here, else of himself.
  static void openWithNpc();
  /// Offers a talk when the player has come near that NPC.
  static WndTalkingShort* onOpenWndShort();
  static void onCloseWndOut();
  /// Hands a key to an open talk: Space and Enter bring its next line, Esc skips it. Tells whether the key
  /// was taken.
  static bool takeKey(int key);
  /// Gives the layer of the talk. It belongs to the scene, which closes it when the soldier walks away.
  static HXUIElement* layer();

  explicit WndTalking(Talk talk);
  void dismiss(int /*answer*/) override { finish(true); }
  void close() override { finish(false); }

 private:
  void onOpen() override;
  void onClosed() override;
  void showLine();
  void onNext();
  void onSkip() { finish(true); }
  void finish(bool heard);

  Talk m_talk;
  size_t m_line = 0;
};
