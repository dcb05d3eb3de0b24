// Small maps for tests, drawn with the top row first in cells of 40: "#" wall, "=" half wall, ":" shadow.
#pragma once

#include <string>
#include <vector>

#include "Battle/World/SceneFile.h"

inline SceneFile planned(const std::vector<std::string>& lines) {
  const int rows = static_cast<int>(lines.size()), columns = static_cast<int>(lines[0].size());
  SceneFile file{.size = {columns * 40.0, rows * 40.0}};
  for (int row = 1; row <= rows; ++row)
    for (int col = 1; col <= columns; ++col) {
      char sign = lines[rows - row][col - 1];
      if (sign == '#') file.cells.push_back({GRID_TYPE_BARRIER, row, col});
      if (sign == '=') file.cells.push_back({GRID_TYPE_HALFBARRIER, row, col});
      if (sign == ':') file.cells.push_back({GRID_TYPE_SHADOW, row, col});
    }
  return file;
}
