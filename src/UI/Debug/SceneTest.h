// For developers: the town's HUD without a map, and short ways into the town and the first stage. With the
// setting m_bUseTestScene it stands in for the town.
#pragma once

#include "UI/Window.h"

class SceneTest : public View {
  SCP_CLASS(SceneTest, View)

 public:
  static Ref<HXUIElement> createElement();
  /// Switches to a new test scene.
  static void enter();
  static void startFirstStage();

 private:
  void onOpen() override;
  void onClosed() override;
  void onIntoTest() { enter(); }
  void onIntoSceneTown();
  void onIntoAStarMap();
  void onIntoSceneBattle() { startFirstStage(); }
  void onCloseTeach();
};
