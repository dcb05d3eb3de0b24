// What the windows around a stage show alike.
#pragma once

#include "UI/Window.h"

namespace StageView {
constexpr std::string_view star = "shopitems/ico_star_02.png", missedStar = "shopitems/ico_star_02_sel.png";

/// "第三章", as a picture.
std::string getSectionHeadFile(int sectionId);
/// From 1 to 10.
int numberInChapter(int pointId);
/// The chest that a stage gives for three stars.
std::string_view chestFile(bool isClaimed);
/// One of the conditions for a star, in an image and a label of the view.
void showCondition(View& view, std::string_view image, std::string_view label, const Value& text, bool isMet);

struct HelperElements {
  std::string_view head, name, level, combat;
};
/// One of StageStart::assistRows.
void showHelper(View& view, const Table& helper, const HelperElements& elements);

/// A box whose second button leads to the ways to grow stronger. The first has the text of that key.
void adviseToGrow(std::string_view advice, std::string_view otherKey, const Callback& other);
}  // namespace StageView
