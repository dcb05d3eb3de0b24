/*
 * Stacks text boxes in two passes, because positions count from the bottom: the first adds up
 * their heights, the second places them downwards from the top.
 */
#include "UI/Common/CellFreeTextContainer.h"

#include "platform/ui/widgets.h"

SCP_METHODS(CellFreeTextContainer)

void CellFreeTextContainer::updataWndData(const Table& lines, double width) {
  root().removeAllChildrenWithCleanup();
  double height = 0;
  for (const Value& line : lines.items()) {
    auto text = HXUIFreeTextBox::create(width);
    text->setShowText(line.toText());
    root().addChild(text);
    height += text->getContentSize().h;
  }
  root().setContentSize({width, height});
  // Heights 30 and 20 give 50: the first box goes to 20, the second to 0.
  for (const auto& text : root().getChildren()) text->setPosition(0, height -= text->getContentSize().h);
}
