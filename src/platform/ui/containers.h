// Widgets that hold others and arrange them.
#pragma once

#include "platform/ui/element.h"

class HXUICheckBox;

class HXUIContainer : public HXUIElement {
  UI_WIDGET(HXUIContainer, HXUIElement)
};

class HXUIWindow : public HXUIContainer {
  UI_WIDGET(HXUIWindow, HXUIContainer)
 public:
  /// Called by a tap beside the panel. With such a handler no touch reaches what lies below the window.
  void setOutsideHandler(std::string_view method) { outside_ = method; }
  /// Name of the element that is the panel; "": the window itself.
  void setPanel(std::string_view name) { panel_ = name; }
  bool hasOutsideHandler() const { return !outside_.empty(); }
  void callOutsideHandler();
  bool isOnPanel(Point world) const;

 private:
  std::string outside_, panel_;
};

/// Root of a scene's layout.
class HXUIFrame : public HXUIContainer {
  UI_WIDGET(HXUIFrame, HXUIContainer)
 public:
  /// The bound object then gets onKeyboardClicked(sender, message, key, extra): 256 down, 257 up, 258
  /// character.
  void setEnableKeyboardHook(bool on) { keyboard_ = on; }
  bool getEnableKeyboardHook() const { return keyboard_; }

 private:
  bool keyboard_ = false;
};

/// Shows one of its children, which keep their content.
class HXUIFrameElement : public HXUIContainer {
  UI_WIDGET(HXUIFrameElement, HXUIContainer)
 public:
  /// From 0.
  void ShowFrameElement(int index);
  int getShownIndex() const { return shown_; }
  void built() override { ShowFrameElement(shown_); }

 private:
  int shown_ = 0;
};

/// A container in which one of the check boxes is checked, at any depth.
class HXUICheckBoxGroup : public HXUIContainer {
  UI_WIDGET(HXUICheckBoxGroup, HXUIContainer)
 public:
  static HXUICheckBoxGroup* of(const HXUICheckBox& box);
  /// From 0; -1 when none is checked.
  int getCheckIndex() const { return checked_; }
  void setCheckIndex(int index);
  void choose(const HXUICheckBox& box);
  void built() override { setCheckIndex(checked_); }

 private:
  int checked_ = -1;
};

/// Draws its children only where the stencil is, or inverted: only where it isn't.
class HXUIClippingNode : public HXUIContainer {
  UI_WIDGET(HXUIClippingNode, HXUIContainer)
 public:
  static Ref<HXUIClippingNode> create(const Ref<HXUIElement>& stencil, double alphaThreshold, bool inverted);
  HXUIElement* getStencil() const { return stencil_.get(); }
  double getAlphaThreshold() const { return alphaThreshold_; }
  bool isInverted() const { return inverted_; }

 private:
  Ref<HXUIElement> stencil_;
  double alphaThreshold_ = 0;
  bool inverted_ = false;
};

/// A strip that its user drags or the logic slides; base of pages, tables and lists.
class HXUIScrollContainer : public HXUIContainer {
  UI_WIDGET(HXUIScrollContainer, HXUIContainer)
 public:
  HXUIScrollContainer();
  /// The moving strip.
  HXUIElement* getMoveElement() const { return strip_.get(); }
  /// The content runs to the right instead of downwards.
  void setSideways(bool sideways);
  bool isSideways() const { return sideways_; }
  /// False stops dragging.
  void setEnableMoveHorizontal(bool on) { horizontal_ = on; }
  void setEnableMoveVertical(bool on) { vertical_ = on; }
  bool getEnableMoveHorizontal() const { return horizontal_; }
  bool getEnableMoveVertical() const { return vertical_; }
  bool takesTouches() const override { return horizontal_ || vertical_; }
  /// Moves the strip by dx, dy, as far as the content allows, then calls the method of the window ("" for
  /// none). The way covered after a part t of the time is t to the power of the easing.
  void slideToPosition(double seconds, double dx, double dy, double easing, std::string_view method);

  /// A finger drags the strip, and lets it go.
  void dragBy(Point distance);
  virtual void dragEnded();

  /// Takes an element as its next content.
  virtual void addContent(const Ref<HXUIElement>& element) { strip_->addChild(element); }
  void setContentSize(Size size) override;

 protected:
  /// Places the content and gives the strip its size.
  virtual void arrange() {}
  /// The strip has come to rest after a move in that direction.
  virtual void settled(Point) {}
  /// How far the content's start lies outside, to the left and above.
  Point scrolled() const;
  Point scrollRange() const;
  void scrollTo(Point offset);
  /// Where a running slide will end; where the strip is when none runs.
  Point scrollTarget() const;
  void resizeStrip(Size size);

  Ref<HXUIElement> strip_;
  Point dragged_;  // by the finger that holds it

 private:
  Point within(Point offset) const;

  bool sideways_ = false, horizontal_ = false, vertical_ = true;
  Point slideTarget_;
};

class HXUIPageContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUIPageContainer, HXUIScrollContainer)
 public:
  HXUIPageContainer() { setSideways(true); }
  /// Pages count from 0 and are as large as the container.
  void setPageElement(int index, const Ref<HXUIElement>& page);
  HXUIElement* getPageElement(int index) const;
  int getPageCount() const { return static_cast<int>(strip_->getChildren().size()); }
  /// Starts there.
  void setDefaultCenterPage(int index);
  int getCurrentPage() const;
  /// Called with the page on screen after every drag.
  void setPageChangeHandler(std::string_view method) { pageChange_ = method; }
  void dragEnded() override;
  void addContent(const Ref<HXUIElement>& page) override { setPageElement(getPageCount(), page); }
  void built() override { setDefaultCenterPage(startPage_); }

 protected:
  void arrange() override;

 private:
  int startPage_ = 0;
  std::string pageChange_;
};

/// Cells in rows and columns, found by tag. Each stands in a wrapper, its only child. A sideways table has
/// its rows one beside the other.
class HXUITableContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUITableContainer, HXUIScrollContainer)
 public:
  void setColumnCount(int columns);
  int getColumnCount() const { return columns_; }
  /// Room of one cell; 0: as large as the first one.
  void setCellSize(Size size);
  void cleanTable();
  /// Makes room for cells with the tags 0 to count - 1, which may come at any time and in any order: a long
  /// list then costs no more than the cells on screen.
  void reserveCells(int count);
  /// Puts a cell in by its tag: a cell of the same tag gets the new content, else it goes in the order of the
  /// tags; without a tag it is appended and tagged with its place.
  void setCellElement(const Ref<HXUIElement>& cell);
  /// Row and column count from 0.
  void setCellElement(const Ref<HXUIElement>& cell, int row, int column);
  /// The wrapper; getChildByTag(tag) of it is the cell.
  HXUIElement* getCellElement(int tag) const { return strip_->getChildByTag(tag); }
  int getCellCount() const { return static_cast<int>(strip_->getChildren().size()); }
  /// Top visible row, from 1.
  int getCurrentRowIndex() const;
  /// Makes the row (from 1) the top one, as far as the list allows.
  void setContentOffsetByRowIndex(int row);
  /// Closes the gap; the tags behind it drop by 1.
  void removeCellElementByReset(int tag);
  /// Lays out now, after a batch.
  void optimizetionHandOperate() { arrange(); }
  /// Called when a slide or drag reaches an end.
  void setTopHandler(std::string_view method) { onTop_ = method; }
  void setBottomHandler(std::string_view method) { onBottom_ = method; }
  void addContent(const Ref<HXUIElement>& cell) override { setCellElement(cell); }

 protected:
  void arrange() override;
  void settled(Point direction) override;

 private:
  static constexpr int untagged = -1;
  void putIntoCell(Ref<HXUIElement> wrapper, const Ref<HXUIElement>& cell, int place);
  Size room() const;

  int columns_ = 1;
  int reserved_ = 0;
  Size cellSize_, firstCell_;
  std::string onTop_, onBottom_;
};

/// Elements of any size one after another; lays nothing out until update.
class HXUIFreeListContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUIFreeListContainer, HXUIScrollContainer)
 public:
  void removeAll() { strip_->removeAllChildrenWithCleanup(); }
  void pushBack(const Ref<HXUIElement>& element) { strip_->addChild(element); }
  int getCount() const { return static_cast<int>(strip_->getChildren().size()); }
  void removeFirst();
  void update();
  /// 0: an update leaves the list where it is; 1: it goes back to the start.
  void setPositionUpdatePolicy(int policy) { policy_ = policy; }
  HXUIElement* getHead() const;
  HXUIElement* getBack() const;
  void built() override { update(); }

 protected:
  void arrange() override { update(); }

 private:
  int policy_ = 0;
};

/// Many images of one texture.
class HXUIBatchNode : public HXUIElement {
  SCP_CLASS(HXUIBatchNode, HXUIElement)
 public:
  static Ref<HXUIBatchNode> create(std::string_view texture) { return make<HXUIBatchNode>(texture); }
  static HXUIBatchNode* scpTo(HXUIElement* element) { return dynamic_cast<HXUIBatchNode*>(element); }
  explicit HXUIBatchNode(std::string_view texture) : texture_(texture) {}
  const std::string& getTexture() const { return texture_; }
  void addChildByImgName(std::string_view image, double x, double y, int tag);
  /// True: what lies off screen is not drawn.
  void setReduction(bool on) { reduction_ = on; }
  bool getReduction() const { return reduction_; }

 private:
  std::string texture_;
  bool reduction_ = true;
};
