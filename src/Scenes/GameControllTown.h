// Runs a town: what its people say to the player, and the pop-ups that wait for him there.
#pragma once

#include <optional>

#include "Battle/World/GameControllBase.h"
#include "platform/ui/units.h"

class GameControllTown : public GameControllBase {
  SCP_CLASS(GameControllTown, GameControllBase)

 public:
  /// Puts the soldier where he comes out of the portal to the stages.
  static void placeAtPortal();
  /// Marks the NPCs who have a task to be taken or handed in.
  static void showTaskMarks();

 protected:
  void initSprites() override;
  void updateOwn(double clock) override;

 private:
  void showTalk();
  void _sendPlayerPos(double clock);

  Point m_lastSentPos;
  double m_nPosStamp = 0;
  std::optional<double> m_nGetPosStamp;
};
