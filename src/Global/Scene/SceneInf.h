// Where a switch of scenes leads, and the way there.
#pragma once

#include <string>

#include "core/value.h"

struct SceneInf {
  int m_nChapterId = 0, m_nSceneId = 0;
  std::string m_sFileName = {};
  int m_nBattleMode = 0;  // one of BattleMode
  bool m_bIsTown = false;
  bool m_bFromBattle = false;       // a town is entered on the way back from a battle
  bool m_bIsFirstIntoGame = false;  // a new player's first battle, or the town right after it
  Ref<Table> m_tBattleData = table();

  /// Reads a table {tSceneData {nChapterId, nSceneId, sFileName, nBattleMode, bIsTown, ...}, tBattleData}, in
  /// which all may be absent.
  static SceneInf from(const Value& record);
};

/// Switches to a town or a battle. `map` is its scene file as the server has sent it; places that come with
/// the game need none.
void enterScene(const SceneInf& next, const Value& map = nil);

/// What enterScene was given last. The new scene takes it over when it is built.
struct NextScene {
  SceneInf inf = {};
  Ref<Table> map = {};
};
NextScene& nextScene();
