/*
 * Reads the target of a scene switch from a table, keeps it for the new scene and starts the
 * switch.
 */
#include "Global/Scene/SceneInf.h"

#include "Global/Scene/SceneSwitch.h"
#include "Global/Util/Modules.h"

SceneInf SceneInf::from(const Value& record) {
  SceneInf inf;
  if (const Table* scene = record["tSceneData"].tableOrNull()) {
    inf.m_nChapterId = scene->get("nChapterId").toNumber().integerOr(0);
    inf.m_nSceneId = scene->get("nSceneId").toNumber().integerOr(0);
    inf.m_sFileName = scene->get("sFileName").textOr("");
    inf.m_nBattleMode = scene->get("nBattleMode").integerOr(0);
    inf.m_bIsTown = scene->get("bIsTown").truthy();
    inf.m_bFromBattle = scene->get("bFromBattle").truthy();
    inf.m_bIsFirstIntoGame = scene->get("bIsFirstIntoGame").truthy();
  }
  // Without battle data the empty table from the member's initializer stays, so readers need no
  // null check.
  if (Table* battle = record["tBattleData"].tableOrNull()) inf.m_tBattleData = battle;
  return inf;
}

NextScene& nextScene() {
  static NextScene next;
  return next;
}

void enterScene(const SceneInf& next, const Value& map) {
  // Stored before anything is built, because a town's root is created right below, while a
  // battle's is built later by name.
  nextScene() = {next, map.tableOrNull()};
  if (!next.m_bIsTown) return GlobalFunc::replaceSceneByName("SceneBattle");
  GlobalFunc::replaceScene(&objectAs<HXUIElement>(Modules::call("GameSceneTown:createElement").object()));
}
