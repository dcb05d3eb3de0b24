// The running town or battle and the player's soldier, as the folders below src/Battle know them.
#pragma once

#include <string_view>

#include "core/object.h"
#include "platform/net/messageid.h"

/// What the controller of a town or battle is told from outside. A town goes on whatever happens.
class SceneController : public Object {
  SCP_CLASS(SceneController, Object)

 public:
  /// Gives the running scene's BattleMode.
  virtual int battleMode() const = 0;
  virtual bool isBattle() const = 0;

  /// Is called when the program leaves the foreground.
  virtual void applicationWillResignActive() {}
  /// Is called with false when the game waits for a lost connection, with true when it no longer does.
  virtual void connectStatusCallBack(bool /*connected*/) {}
  /// Is called when the connection is lost and nobody tries to restore it.
  virtual void sendProtocolFailedProcess() {}
  /// Is called when the server has refused a request.
  virtual void dealErrorProtocol(std::string_view /*cause*/) {}
  /// Is called when the server has answered a settlement. A battle takes only the reply that it waits for.
  virtual void takeSettlement(MessageId /*reply*/, Table& /*result*/) {}

  /// Hides the sprites while a window covers the map, and shows them afterwards.
  virtual void setAllSpriteVisible(bool /*visible*/) {}
  /// Stops the soldier's walk.
  virtual void setRoleStand() {}
};

/// What the player's soldier is told when the player's records change.
class OwnSoldier {
 public:
  /// Dresses him anew.
  virtual void resetLookAni() = 0;
  /// Shows his name, title and badge anew.
  virtual void initShowInf() = 0;
  /// Calls his pets anew.
  virtual void resetPetPet() = 0;
  /// Sets his speed by a list of EffectPool records.
  virtual void checkUpdateChangeSpeedEffect(const Value& effects) = 0;
  /// Sets the factor on his speed; what buffs have added stays.
  virtual void setSpeedScale(double scale) = 0;

 protected:
  ~OwnSoldier() = default;
};

namespace Playing {
/// Gives the controller of the running town or battle, or null.
SceneController* controller();
/// Gives the player's soldier, or null.
OwnSoldier* soldier();
/// Gives the soldier as an object, for those who know more of him.
Object* soldierObject();
/// Gives the running scene's BattleMode; 0 while no town or battle runs.
int battleMode();

/// Sets the controller of the running town or battle, which has no soldier yet.
void setController(SceneController* controller);
void setSoldier(Object* soldier);
}  // namespace Playing
