// The loading bar of towns and battles. Play begins when it is full.
#pragma once

#include "UI/Window.h"

class WndLoading : public View {
  UI_VIEW(WndLoading, View)

 public:
  /// Shows the bar over all of the scene. `done` is called once, in the frame after the bar was filled, when
  /// it has gone.
  static WndLoading* onOpenWnd(HXUIElement& scene, const Callback& done);

  explicit WndLoading(Callback done) : m_done(std::move(done)) {}
  /// Fills the bar so far, from 0 to 100.
  void setProgressPercentage(double percentage);

 private:
  void onOpen() override;
  void finish();
  void onTap() {}  // ends here

  Callback m_done;
  double m_shown = 0;
};
