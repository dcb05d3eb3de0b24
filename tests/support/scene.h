// A town or battle scene with its window layers, for tests of windows.
#pragma once

#include <string>

#include "Global/Scene/SceneSwitch.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/touch.h"
#include "platform/ui/uisystem.h"

/// Shows a scene whose frame was built from a layout of that name.
inline HXUIFrame& showScene(std::string_view name) {
  std::string layers;
  for (auto layer :
       {"mainContainer", "controlContainer", "wndContainer", "wndPauseContainer", "TeachContainer"})
    layers += "<Container name=\"" + std::string(layer) + "\" size=\"960,640\"/>";
  HXUISystem::loadLayouts("<Layouts><Frame name=\"" + std::string(name) + "\" size=\"960,640\">" + layers +
                          "</Frame></Layouts>");
  Ref<HXUIElement> scene = Director::newScene();
  scene->addChild(HXUISystem::createElement(name));
  Director::runScene(scene);
  return *getRunningFrame();
}

inline void tap(Point at) {
  Touch::begin(1, at);
  Touch::end(1, at);
}

/// Runs frames of 1/60 s.
inline void runFor(double seconds) {
  constexpr double frame = 1.0 / 60;
  for (double passed = 0; passed < seconds - frame / 2; passed += frame) Director::frame(frame);
}
