// Stands in for the windows of features that have none of their own yet: it can be opened and waited for
// under the window's name, shows the feature's name, and is closed like any other. Each call is noted, see
// Bridge::calls(), under the window's name. A window that gets a class of its own simply takes its place.
#pragma once

#include "UI/PopUp.h"

class WndFeature : public PopUp {
  UI_VIEW(WndFeature, PopUp)

 public:
  struct Feature {
    std::string_view window, opener;
    std::string_view menuKey;  // names it, see LangMgr::wndName
  };
  explicit WndFeature(const Feature& feature) : m_feature(feature) {}
  static void openFeature(const Feature& feature);

 private:
  void onOpen() override;

  const Feature& m_feature;
};
