// How a tester wants a stage settled: "nPassType" of POINTS_QuickPassPoints.
#pragma once

namespace PassType {
constexpr int byPower = 1, oneStar = 2, twoStars = 3, threeStars = 4, defeat = 5;
}
