// An elite stage: one of the story's kind, without a friend and without stars.
#include "Global/State/BattleMode.h"
#include "Scenes/Modes/GameControllBattleNormal.h"

namespace {
class GameControllBattleElite : public GameControllBattleNormal {
  SCP_CLASS(GameControllBattleElite, GameControllBattleNormal)

 private:
  std::string_view resultKind() const override { return "ELITE"; }

  void requestPassPointInfo(bool late) override {
    const Ref<Table> fields = passFields(late);
    fields->set("nFriendId", 0);
    for (auto flag : {"bIsSend", "bIsRobot", "bIsUseSkill", "bIsBullet", "bIsDestroy", "bIsAllDestroy",
                      "bIsPickupitem", "bIsUseGun"})
      fields->set(flag, false);
    sendPassPoints(fields);
  }
};
}  // namespace

SCP_METHODS(GameControllBattleElite)
BATTLE_MODE(BT_MODE_ELITE, GameControllBattleElite)
