// The cells in which the GridManager holds a sprite. Only the grid writes it.
#pragma once

struct GridRange {
  int rowBottom = 0, rowTop = -1, colLeft = 0, colRight = -1;
  /// The first of its entries in the grid; -1 while it isn't registered.
  int entry = -1;
};
