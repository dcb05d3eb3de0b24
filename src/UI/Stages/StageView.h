// What the windows around a stage show alike.
#pragma once

#include "UI/Window.h"

class HXUITableContainer;

namespace StageView {
constexpr std::string_view star = "shopitems/ico_star_02.png", missedStar = "shopitems/ico_star_02_sel.png";

/// Gives the picture of a chapter's number, such as "第三章".
std::string getSectionHeadFile(int sectionId);
/// Gives the number of a stage in its chapter, from 1 to 10.
int numberInChapter(int pointId);
/// Gives the picture of the chest that a stage gives for three stars.
std::string_view chestFile(bool isClaimed);
/// Shows one of the conditions for a star in an image and a label of the view.
void showCondition(View& view, std::string_view image, std::string_view label, const Value& text, bool isMet);
/// Gives a stage's description as markup: as it is when it has some, else in white and of that size.
std::string asMarkup(const std::string& remark, int fontSize);
/// Gives the markup of a combat power behind its title, in red when the player falls short of it.
std::string powerRow(std::string_view titleKey, int power, bool isBeyondPlayer);
/// Gives a stage's tries left and its tries a day: "3/10".
std::string triesOf(const Record& stage);
/// Adds the icon of an item that may drop. A tap on it shows the item's details.
void addDrop(HXUITableContainer& drops, const Value& item, double scale,
             int kindOfGoods = GlobalDefine::ItemWndType::POPUPBOXGOODS);

struct HelperElements {
  std::string_view head, name, level, combat;
};
/// Shows a helper, who is one of StageStart::assistRows.
void showHelper(View& view, const Table& helper, const HelperElements& elements);

/// Opens a box whose second button leads to the ways to grow stronger. The first button has the text of
/// `otherKey` and calls `other`.
void adviseToGrow(std::string_view advice, std::string_view otherKey, const Callback& other);
}  // namespace StageView
