// What the ways into all battles share: the request, the kept level, the switch to the scene.
#pragma once

#include <functional>

#include "Global/State/BattleMode.h"
#include "core/callback.h"
#include "platform/net/messageid.h"

namespace BattleEntry {
/// Sends a request on the way there. Its reply leads on, unless another has been sent since. It does so even
/// when the window that asked has closed: the server has begun that battle and taken its price.
void ask(MessageId request, const Ref<Table>& fields, std::function<void(Table&)> then);

/// Offers a mode as "Enter:<name>", which asks for a battle as the mode's window would. The command line
/// (--mode) and the tests come that way.
void offer(const std::string& name, std::function<void()> start);
/// Offers a mode that picks its battle from a list of the server.
void offer(const std::string& name, MessageId list, std::function<void(Table&)> pick);

/// Where the device keeps a level of a mode.
struct Kept {
  BattleMode mode;
  Value mapName, id = 1;

  /// Gives the kept level's update time for the request. For one that can't be read it is such that the
  /// server sends it anew.
  Value updateTime() const;
  /// Gives the level that the reply brings, else the kept one.
  Value levelOf(const Table& reply) const;
  /// Enters that level, which the reply names in "sFileName".
  void enter(const Table& reply, const Ref<Table>& battleData, const Callback& entering = {}) const;
};

/// Gives the fields of a reply as battle data to which more can be added.
Ref<Table> dataOf(const Table& reply);
/// Gives the battle data's "sPropertyAjust", the server's adjustment of the monsters' strength, from a reply.
std::string propertyAjustOf(const Table& reply);

struct Place {
  BattleMode mode;
  Value sFileName;
  int nChapterId = 1, nSceneId = 1;
};
/// Enters a battle. Without a level the player is told that it is lost, and stays where he is. `entering` is
/// called only when the battle really begins, just before the scene changes: there a window queues its
/// return.
void enter(const Place& place, const Value& level, const Ref<Table>& battleData,
           const Callback& entering = {});
}  // namespace BattleEntry
