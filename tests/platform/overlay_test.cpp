/*
 * Draws one opaque picture along a line of 100 screen pixels with different steps, and checks each
 * pixel against the colour worked out from its place in the picture.
 */
#include "platform/screen/overlay.h"

#include <gtest/gtest.h>

#include <vector>

/// The picture's red is ten times the column, its green ten times the row.
TEST(Overlay, RunsThroughAPictureThatIsStretchedMirroredOrTurned) {
  constexpr int width = 20, height = 10;
  std::vector<uint32_t> pixels;
  for (int row = 0; row < height; ++row)
    for (int column = 0; column < width; ++column)
      pixels.push_back(0xff000000 | static_cast<uint32_t>(column * 10 << 16 | row * 10 << 8));
  const Overlay overlay({255, 255, 255}, 255);
  for (Point step : {Point{0.995, 0}, {1.005, 0}, {0.3, 0}, {2.5, 0}, {-1.005, 0}, {-0.3, 0}, {0.8, 0.4}}) {
    const Point start{step.x > 0 ? 0.5 : width - 0.5, 4.5};
    uint32_t screen[100] = {};
    overlay({pixels.data(), width, height, width}, start, step, screen, std::size(screen));
    for (int i = 0; i < std::ssize(screen); ++i) {
      const Point at = start + step * i;
      // No step has a negative y, so only the lower end of the rows, past 10, can be left.
      const bool isWithin = at.x > 0 && at.x < width && at.y < height;
      ASSERT_EQ(screen[i] != 0, isWithin) << step.x << " at " << i;
      if (!isWithin) continue;
      // Pixel centres lie at halves: at x = 3.5 the red is 30, that of column 3.
      EXPECT_NEAR(screen[i] >> 16 & 0xff, std::clamp(at.x - 0.5, 0.0, width - 1.0) * 10, 4) << step.x;
      EXPECT_NEAR(screen[i] >> 8 & 0xff, std::clamp(at.y - 0.5, 0.0, height - 1.0) * 10, 4) << step.x;
    }
  }
}
