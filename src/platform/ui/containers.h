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
  /// Sets the method called by a tap beside the panel. With one, no touch reaches what lies below the window.
  void setOutsideHandler(std::string_view method) { outside_ = method; }
  /// Sets the name of the element that is the panel; "": the window itself.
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
  /// Sets whether the bound object gets the keys: onKeyboardClicked(sender, message, key, extra), with the
  /// messages of Keyboard in touch.h.
  void setEnableKeyboardHook(bool on) { keyboard_ = on; }
  bool getEnableKeyboardHook() const { return keyboard_; }

 private:
  bool keyboard_ = false;
};

/// Shows one of its children, which keep their content.
class HXUIFrameElement : public HXUIContainer {
  UI_WIDGET(HXUIFrameElement, HXUIContainer)
 public:
  /// Shows the child with that index, counted from 0, and hides the others.
  void ShowFrameElement(int index);
  void built() override { ShowFrameElement(shown_); }

 private:
  int shown_ = 0;
};

/// A container in which one of the check boxes is checked, at any depth.
class HXUICheckBoxGroup : public HXUIContainer {
  UI_WIDGET(HXUICheckBoxGroup, HXUIContainer)
 public:
  /// Finds the group around a box. Gives null when there is none.
  static HXUICheckBoxGroup* of(const HXUICheckBox& box);
  /// Gives the index of the checked box, from 0; -1 when none is checked.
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
  /// Gives the strip that holds the content and moves.
  HXUIElement* getMoveElement() const { return strip_.get(); }
  /// Sets whether the content runs to the right instead of downwards.
  void setSideways(bool sideways);
  bool isSideways() const { return sideways_; }
  /// These set in which directions a finger can drag the content.
  void setEnableMoveHorizontal(bool on) { horizontal_ = on; }
  void setEnableMoveVertical(bool on) { vertical_ = on; }
  bool getEnableMoveHorizontal() const { return horizontal_; }
  bool getEnableMoveVertical() const { return vertical_; }
  bool takesTouches() const override { return horizontal_ || vertical_; }
  /// Moves the strip by dx, dy, as far as the content allows, then calls the method of the window ("" for
  /// none). The way covered after a part t of the time is t to the power of the easing.
  void slideToPosition(double seconds, double dx, double dy, double easing, std::string_view method);

  /// These are called when a finger drags the strip, and when it lets it go.
  void dragBy(Point distance);
  virtual void dragEnded();

  /// Adds an element behind the other content.
  virtual void addContent(const Ref<HXUIElement>& element) { strip_->addChild(element); }
  void setContentSize(Size size) override;

 protected:
  /// Places the content and gives the strip its size.
  virtual void arrange() {}
  /// Is called when the strip has come to rest after a move in that direction.
  virtual void settled(Point) {}
  /// Gives how far the content's start lies outside, to the left and above.
  Point scrolled() const;
  Point scrollRange() const;
  void scrollTo(Point offset);
  /// Gives where a running slide will end, or where the strip is when none runs.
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
  /// Sets a page. Pages count from 0 and are as large as the container.
  void setPageElement(int index, const Ref<HXUIElement>& page);
  HXUIElement* getPageElement(int index) const;
  int getPageCount() const { return static_cast<int>(strip_->getChildren().size()); }
  /// Goes to the page at which the container starts.
  void setDefaultCenterPage(int index);
  int getCurrentPage() const;
  /// Sets the method called with the page on screen after every drag.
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
  /// Sets the room of one cell; 0: as large as the first one.
  void setCellSize(Size size);
  void cleanTable();
  /// Makes room for cells with the tags 0 to count - 1, which may come at any time and in any order: a long
  /// list then costs no more than the cells on screen.
  void reserveCells(int count);
  /// Puts a cell in by its tag: a cell of the same tag gets the new content, else it goes in the order of the
  /// tags; without a tag it is appended and tagged with its place.
  void setCellElement(const Ref<HXUIElement>& cell);
  /// Puts a cell at a row and column, which count from 0.
  void setCellElement(const Ref<HXUIElement>& cell, int row, int column);
  /// Gives the wrapper of a cell, or null; the cell itself is its getChildByTag(tag).
  HXUIElement* getCellElement(int tag) const { return strip_->getChildByTag(tag); }
  int getCellCount() const { return static_cast<int>(strip_->getChildren().size()); }
  /// Gives the top visible row, from 1.
  int getCurrentRowIndex() const;
  /// Makes the row (from 1) the top one, as far as the list allows.
  void setContentOffsetByRowIndex(int row);
  /// Removes a cell and closes the gap: the tags behind it drop by 1.
  void removeCellElementByReset(int tag);
  /// Lays out the cells now.
  void optimizetionHandOperate() { arrange(); }
  /// These set the methods called when a slide or drag reaches the list's start or its end.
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

/// A list of elements of any size. It lays them out when update is called.
class HXUIFreeListContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUIFreeListContainer, HXUIScrollContainer)
 public:
  void removeAll() { strip_->removeAllChildrenWithCleanup(); }
  void pushBack(const Ref<HXUIElement>& element) { strip_->addChild(element); }
  int getCount() const { return static_cast<int>(strip_->getChildren().size()); }
  void removeFirst();
  void update();
  /// Sets what an update does to the list's position: 0 leaves it, 1 goes back to the start.
  void setPositionUpdatePolicy(int policy) { policy_ = policy; }
  HXUIElement* getHead() const;
  HXUIElement* getBack() const;
  void built() override { update(); }

 protected:
  void arrange() override { update(); }

 private:
  int policy_ = 0;
};

/// Draws many images of one texture.
class HXUIBatchNode : public HXUIElement {
  SCP_CLASS(HXUIBatchNode, HXUIElement)
 public:
  static Ref<HXUIBatchNode> create(std::string_view texture) { return make<HXUIBatchNode>(texture); }
  static HXUIBatchNode* scpTo(HXUIElement* element) { return dynamic_cast<HXUIBatchNode*>(element); }
  explicit HXUIBatchNode(std::string_view texture) : texture_(texture) {}
  const std::string& getTexture() const { return texture_; }
  void addChildByImgName(std::string_view image, double x, double y, int tag);
  /// Sets whether images off the screen are left out. It changes nothing here, since the view never draws
  /// them.
  void setReduction(bool) {}

 private:
  std::string texture_;
};
