// The last step of every way into a battle: the switch to its scene.
//   Each mode also offers "Enter:<name>", which asks the server for a battle as its window would. The command
//   line
//   (--mode) and the tests come that way.
#pragma once

#include "Battle/BattleDefine.h"
#include "core/value.h"

namespace BattleEntry {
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
