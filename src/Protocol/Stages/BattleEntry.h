// The last step of every way into a battle: the switch to its scene.
//   Each mode also offers "Enter:<name>", which asks the server for a battle as its window would. The command
//   line
//   (--mode) and the tests come that way.
#pragma once

#include <functional>

#include "Battle/BattleDefine.h"
#include "core/value.h"
#include "platform/messageid.h"

namespace BattleEntry {
/// Sends a request on the way there. Its reply goes to `then` alone, once.
void ask(MessageId request, const Ref<Table>& fields, MessageId reply, std::function<void(Table&)> then);

/// Where the device keeps the level of a mode whose map's name is known before the reply.
struct Kept {
  BattleMode mode;
  Value mapName, id = 1;

  /// For the request: a level that can't be read must come anew.
  Value updateTime() const;
  /// The one that the reply brings, else the kept one.
  Value levelOf(const Table& reply) const;
};

/// The fields of a reply, as battle data to which more can be added.
Ref<Table> dataOf(const Table& reply);

struct Place {
  BattleMode mode;
  Value sFileName;
  int nChapterId = 1, nSceneId = 1;
};
/// Without a level the player is told that it is lost, and stays where he is.
void enter(const Place& place, const Value& level, const Ref<Table>& battleData);
/// For a reply with "sFileName" that brings the level in "vbyPointsData", or says that the kept one holds. It
/// is kept under its file's name, its time under the id.
void enterByReply(BattleMode mode, const Table& reply, const Value& id, const Ref<Table>& battleData);
}  // namespace BattleEntry
