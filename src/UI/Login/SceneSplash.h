// The first scene: asks for updates, loads the game behind a progress bar, plays the intro video, fetches the
// server list and leads to the login scene.
#pragma once

#include "UI/Window.h"

class SceneSplash : public View {
  UI_VIEW(SceneSplash, View)

 public:
  /// Starts the services that the whole run needs and shows the scene.
  static void start();

 private:
  void onOpen() override;
  void checkUpdate();
  void loadGame();
  void showProgress(double loaded);
  void onLoaded();
  static void fetchServers();
};
