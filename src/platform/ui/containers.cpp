#include "platform/ui/containers.h"

#include <algorithm>
#include <cmath>

#include "core/error.h"
#include "platform/ui/action.h"
#include "platform/ui/widgets.h"

SCP_METHODS(HXUIContainer)
SCP_METHODS(HXUIWindow)
SCP_METHODS(HXUIFrame)
SCP_METHODS(HXUIFrameElement)
SCP_METHODS(HXUICheckBoxGroup)
SCP_METHODS(HXUIClippingNode)
SCP_METHODS(HXUIScrollContainer)
SCP_METHODS(HXUIPageContainer)
SCP_METHODS(HXUITableContainer)
SCP_METHODS(HXUIFreeListContainer)
SCP_METHODS(HXUIBatchNode)

// ---- windows

void HXUIWindow::callOutsideHandler() {
  const Value args[] = {Value(this)};
  callNamed({outside_, nullptr}, args);
}

bool HXUIWindow::isOnPanel(Point world) const {
  const HXUIElement* panel = panel_.empty() ? this : getChildElement(panel_);
  return panel && panel->containsWorldPoint(world);
}

void HXUIFrameElement::ShowFrameElement(int index) {
  shown_ = index;
  int at = 0;
  for (const auto& child : getChildren()) child->setVisible(at++ == index);
}

// ---- check boxes

namespace {
void findBoxes(const HXUIElement& in, std::vector<HXUICheckBox*>& boxes) {
  for (const auto& child : in.getChildren()) {
    if (auto* box = HXUICheckBox::scpTo(child.get())) boxes.push_back(box);
    findBoxes(*child, boxes);
  }
}
}  // namespace

HXUICheckBoxGroup* HXUICheckBoxGroup::of(const HXUICheckBox& box) {
  for (HXUIElement* up = box.getParentElement(); up; up = up->getParentElement())
    if (auto* group = scpTo(up)) return group;
  return nullptr;
}

void HXUICheckBoxGroup::setCheckIndex(int index) {
  std::vector<HXUICheckBox*> boxes;
  findBoxes(*this, boxes);
  checked_ = index;
  for (int i = 0; i < static_cast<int>(boxes.size()); ++i) boxes[i]->setIndex(i == index ? 1 : 0);
}

void HXUICheckBoxGroup::choose(const HXUICheckBox& box) {
  std::vector<HXUICheckBox*> boxes;
  findBoxes(*this, boxes);
  setCheckIndex(static_cast<int>(std::find(boxes.begin(), boxes.end(), &box) - boxes.begin()));
}

Ref<HXUIClippingNode> HXUIClippingNode::create(const Ref<HXUIElement>& stencil, double alphaThreshold,
                                               bool inverted) {
  auto node = create();
  node->stencil_ = stencil;
  node->alphaThreshold_ = alphaThreshold;
  node->inverted_ = inverted;
  return node;
}

// ---- scrolling

HXUIScrollContainer::HXUIScrollContainer() : strip_(HXUIContainer::create()) { addChild(strip_); }

void HXUIScrollContainer::setSideways(bool sideways) {
  sideways_ = sideways;
  horizontal_ = sideways;
  vertical_ = !sideways;
  arrange();
}

void HXUIScrollContainer::setContentSize(Size size) {
  HXUIElement::setContentSize(size);
  arrange();
}

Point HXUIScrollContainer::scrolled() const {
  Size strip = strip_->getContentSize();
  Point anchor = strip_->getAnchorPoint(), at = strip_->getPosition();
  return {anchor.x * strip.w - at.x, at.y - anchor.y * strip.h + strip.h - getContentSize().h};
}

Point HXUIScrollContainer::scrollRange() const {
  Size strip = strip_->getContentSize(), own = getContentSize();
  return {std::max(0.0, strip.w - own.w), std::max(0.0, strip.h - own.h)};
}

Point HXUIScrollContainer::within(Point offset) const {
  Point range = scrollRange();
  return {std::clamp(offset.x, 0.0, range.x), std::clamp(offset.y, 0.0, range.y)};
}

void HXUIScrollContainer::scrollTo(Point offset) {
  Size strip = strip_->getContentSize();
  Point anchor = strip_->getAnchorPoint(), to = within(offset);
  strip_->setPosition(anchor.x * strip.w - to.x, anchor.y * strip.h + getContentSize().h - strip.h + to.y);
}

Point HXUIScrollContainer::scrollTarget() const { return strip_->hasActions() ? slideTarget_ : scrolled(); }

void HXUIScrollContainer::resizeStrip(Size size) {
  Point offset = scrolled();
  strip_->setContentSize(size);
  scrollTo(offset);
}

void HXUIScrollContainer::slideToPosition(double seconds, double dx, double dy, double easing,
                                          std::string_view method) {
  Point from = scrolled(), to = within(scrollTarget() + Point{-dx, dy});
  strip_->stopAllActions();
  slideTarget_ = to;
  auto move = HXUIActionMoveBy::create(seconds, Point{from.x - to.x, to.y - from.y});
  move->setEase(easing);
  auto rest = HXUIActionCall::create(callback(this, [this, dx, dy] {
    scrollTo(slideTarget_);
    settled({dx, dy});
  }));
  auto slide = HXUIActionSequence::create(move, rest);
  slide->setFinishScpFunction(method);
  strip_->runUIAction(slide);
}

void HXUIScrollContainer::dragBy(Point distance) {
  strip_->stopAllActions();
  Point way{horizontal_ ? distance.x : 0, vertical_ ? distance.y : 0};
  dragged_ = dragged_ + way;
  scrollTo(scrolled() + Point{-way.x, way.y});
}

void HXUIScrollContainer::dragEnded() { settled(std::exchange(dragged_, {})); }

// ---- pages

void HXUIPageContainer::arrange() {
  Size size = getContentSize();
  int last = -1;
  for (const auto& page : strip_->getChildren()) {
    page->setContentSize(size);
    page->setPosition(page->getTag() * size.w, 0);
    last = std::max(last, page->getTag());
  }
  resizeStrip({(last + 1) * size.w, size.h});
}

void HXUIPageContainer::setPageElement(int index, const Ref<HXUIElement>& page) {
  check(page && !page->getParentElement(), "setPageElement: no page, or one that is placed already");
  HXUIElement* holder = strip_->getChildByTag(index);
  if (holder) {
    holder->removeAllChildrenWithCleanup();
  } else {
    auto added = HXUIContainer::create();
    holder = added.get();
    strip_->addChild(added, index, index);
    arrange();
  }
  holder->addChild(page);
}

HXUIElement* HXUIPageContainer::getPageElement(int index) const {
  HXUIElement* holder = strip_->getChildByTag(index);
  return holder && !holder->getChildren().empty() ? holder->getChildren()[0].get() : nullptr;
}

void HXUIPageContainer::setDefaultCenterPage(int index) {
  startPage_ = index;
  scrollTo({index * getContentSize().w, 0});
}

int HXUIPageContainer::getCurrentPage() const {
  double width = getContentSize().w;
  return width > 0 ? static_cast<int>(std::lround(scrollTarget().x / width)) : 0;
}

void HXUIPageContainer::dragEnded() {
  double width = getContentSize().w;
  if (width <= 0) return;
  constexpr double enough = 0.2;  // of a page turns it
  double moved = -dragged_.x / width, at = scrollTarget().x / width;
  double turned = moved > 0 ? std::ceil(moved - enough) : std::floor(moved + enough);
  double page = std::clamp(std::round(at - moved) + turned, 0.0, std::max(0.0, getPageCount() - 1.0));
  HXUIScrollContainer::dragEnded();
  slideToPosition(0.2, (at - page) * width, 0, 0.5, "");
  const Value args[] = {Value(page)};
  if (!pageChange_.empty()) callNamed({pageChange_, nullptr}, args);
}

// ---- tables

void HXUITableContainer::setColumnCount(int columns) {
  columns_ = std::max(1, columns);
  arrange();
}

void HXUITableContainer::setCellSize(Size size) {
  cellSize_ = size;
  arrange();
}

Size HXUITableContainer::room() const {
  return {cellSize_.w > 0 ? cellSize_.w : firstCell_.w, cellSize_.h > 0 ? cellSize_.h : firstCell_.h};
}

void HXUITableContainer::arrange() {
  const auto& cells = strip_->getChildren();
  int places = reserved_ ? reserved_ : getCellCount();
  int rows = (places + columns_ - 1) / columns_;
  Size cell = room(), own = getContentSize();
  Size size = isSideways() ? Size{rows * cell.w, own.h} : Size{own.w, rows * cell.h};
  resizeStrip(size);
  for (int i = 0; i < getCellCount(); ++i) {
    int place = reserved_ ? cells[i]->getZOrder() : i;
    int row = place / columns_, column = place % columns_;
    cells[i]->setContentSize(cell);
    if (isSideways())
      cells[i]->setPosition(row * cell.w, size.h - (column + 1) * cell.h);
    else
      cells[i]->setPosition(column * cell.w, size.h - (row + 1) * cell.h);
  }
}

void HXUITableContainer::cleanTable() {
  strip_->removeAllChildrenWithCleanup();
  firstCell_ = {};
  reserved_ = 0;
  arrange();
}

void HXUITableContainer::reserveCells(int count) {
  reserved_ = count;
  arrange();
}

void HXUITableContainer::setCellElement(const Ref<HXUIElement>& cell) {
  check(bool(cell), "setCellElement: no element");
  const auto& cells = strip_->getChildren();
  int place = cell->getTag() != untagged ? cell->getTag() : cells.empty() ? 0 : cells.back()->getZOrder() + 1;
  putIntoCell(getCellElement(place), cell, place);
}

void HXUITableContainer::setCellElement(const Ref<HXUIElement>& cell, int row, int column) {
  check(bool(cell), "setCellElement: no element");
  int place = row * columns_ + column;
  const auto& cells = strip_->getChildren();
  auto there =
      std::find_if(cells.begin(), cells.end(), [=](const auto& c) { return c->getZOrder() == place; });
  putIntoCell(there == cells.end() ? nullptr : there->get(), cell, place);
}

/// The cells stand in the order of their places, kept as the wrappers' z-order. A cell has its place and size
/// before it enters.
void HXUITableContainer::putIntoCell(Ref<HXUIElement> wrapper, const Ref<HXUIElement>& cell, int place) {
  check(!cell->getParentElement(), "setCellElement: the element already has a parent");
  if (cell->getTag() == untagged) cell->setTag(place);
  if (wrapper) {
    wrapper->removeAllChildrenWithCleanup();
  } else {
    wrapper = HXUIContainer::create();
    if (firstCell_ == Size()) firstCell_ = cell->getContentSize();
    strip_->addChild(wrapper, place);
    arrange();
  }
  wrapper->setTag(cell->getTag());
  Point anchor = cell->getAnchorPoint();
  Size size = cell->getContentSize();
  cell->setPosition(anchor.x * size.w, anchor.y * size.h);
  wrapper->addChild(cell);
}

int HXUITableContainer::getCurrentRowIndex() const {
  double row = isSideways() ? room().w : room().h, hidden = isSideways() ? scrolled().x : scrolled().y;
  constexpr double rounding = 1e-6;
  return row > 0 ? std::max(1, static_cast<int>(hidden / row + rounding) + 1) : 1;
}

void HXUITableContainer::setContentOffsetByRowIndex(int row) {
  strip_->stopAllActions();
  scrollTo({(row - 1) * room().w, (row - 1) * room().h});
}

void HXUITableContainer::removeCellElementByReset(int tag) {
  Ref<HXUIElement> removed = getCellElement(tag);
  bool isReserved = tag >= 0 && tag < reserved_;
  if (!removed && !isReserved) return;
  int place = removed ? removed->getZOrder() : tag;
  for (const auto& wrapper : std::vector(strip_->getChildren())) {
    if (wrapper->getZOrder() <= place) continue;
    int old = wrapper->getTag();
    if (HXUIElement* cell = wrapper->getChildByTag(old)) cell->setTag(old - 1);
    wrapper->setTag(old - 1);
    wrapper->setZOrder(wrapper->getZOrder() - 1);
  }
  if (removed) removed->removeFromParentAndCleanup();
  if (isReserved) --reserved_;
  arrange();
}

void HXUITableContainer::settled(Point direction) {
  double towardsEnd = isSideways() ? -direction.x : direction.y;
  double at = isSideways() ? scrolled().x : scrolled().y;
  double end = isSideways() ? scrollRange().x : scrollRange().y;
  constexpr double rounding = 0.01;
  const std::string* handler = towardsEnd < 0 && at <= rounding         ? &onTop_
                               : towardsEnd > 0 && at >= end - rounding ? &onBottom_
                                                                        : nullptr;
  const Value args[] = {Value(this)};
  if (handler && !handler->empty()) callNamed({*handler, nullptr}, args);
}

// ---- free lists

void HXUIFreeListContainer::removeFirst() {
  if (HXUIElement* head = getHead()) head->removeFromParentAndCleanup();
}

HXUIElement* HXUIFreeListContainer::getHead() const {
  return getCount() ? strip_->getChildren().front().get() : nullptr;
}

HXUIElement* HXUIFreeListContainer::getBack() const {
  return getCount() ? strip_->getChildren().back().get() : nullptr;
}

void HXUIFreeListContainer::update() {
  Size own = getContentSize();
  double length = 0;
  for (const auto& item : strip_->getChildren())
    length += isSideways() ? item->getContentSize().w : item->getContentSize().h;
  resizeStrip(isSideways() ? Size{length, own.h} : Size{own.w, length});
  if (policy_ == 1) scrollTo({});
  double at = 0;
  for (const auto& item : strip_->getChildren()) {
    Size size = item->getContentSize();
    Point anchor = item->getAnchorPoint();
    at += isSideways() ? 0 : size.h;
    Point corner = isSideways() ? Point{at, 0} : Point{0, length - at};
    item->setPosition(corner.x + anchor.x * size.w, corner.y + anchor.y * size.h);
    at += isSideways() ? size.w : 0;
  }
}

// ---- batches

void HXUIBatchNode::addChildByImgName(std::string_view image, double x, double y, int tag) {
  auto child = HXUIImage::create();
  child->setFile(image);
  child->setPosition(x, y);
  addChild(child, 0, tag);
}
