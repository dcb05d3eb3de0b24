// Lines of marked-up text, one below the other.
#pragma once

#include "UI/Window.h"

class CellFreeTextContainer : public View {
  UI_VIEW(CellFreeTextContainer, View)

 public:
  /// Shows these lines in place of the former. They break at the width; the element is as high as they are.
  void updataWndData(const Table& lines, double width);
};
