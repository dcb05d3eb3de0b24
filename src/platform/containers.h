// Widgets that hold others and arrange them.
#pragma once

#include "platform/element.h"

class HXUIContainer : public HXUIElement {
  UI_WIDGET(HXUIContainer, HXUIElement)
};

class HXUIWindow : public HXUIContainer {
  UI_WIDGET(HXUIWindow, HXUIContainer)
};

/// Root of a scene's layout.
class HXUIFrame : public HXUIContainer {
  UI_WIDGET(HXUIFrame, HXUIContainer)
 public:
  /// The bound object then gets onKeyboardClicked(sender, message, key, extra): 256 down, 257 up, 258 character.
  void setEnableKeyboardHook(bool on) { keyboard_ = on; }
  bool getEnableKeyboardHook() const { return keyboard_; }

 private:
  bool keyboard_ = false;
};

/// Shows one of its children, which keep their content.
class HXUIFrameElement : public HXUIContainer {
  UI_WIDGET(HXUIFrameElement, HXUIContainer)
 public:
  void ShowFrameElement(int index);
  int getShownIndex() const { return shown_; }

 private:
  int shown_ = 0;
};

class HXUICheckBoxGroup : public HXUIContainer {
  UI_WIDGET(HXUICheckBoxGroup, HXUIContainer)
 public:
  /// From 0; -1 when none is checked.
  int getCheckIndex() const { return checked_; }
  void setCheckIndex(int index);

 private:
  int checked_ = -1;
};

/// A strip that its user drags or the logic slides; base of pages, tables and lists.
class HXUIScrollContainer : public HXUIContainer {
  SCP_CLASS(HXUIScrollContainer, HXUIContainer)
 public:
  HXUIScrollContainer();
  /// The moving strip.
  HXUIElement* getMoveElement() const { return strip_.get(); }
  /// False stops dragging.
  void setEnableMoveHorizontal(bool on) { horizontal_ = on; }
  void setEnableMoveVertical(bool on) { vertical_ = on; }
  bool getEnableMoveHorizontal() const { return horizontal_; }
  bool getEnableMoveVertical() const { return vertical_; }
  /// Moves the strip by dx, dy, then calls the method of the window ("" for none).
  void slideToPosition(double seconds, double dx, double dy, std::string_view easing, std::string_view method);

  /// A finger drags the strip, and lets it go.
  virtual void dragBy(Point distance);
  virtual void dragEnded() {}

 protected:
  Ref<HXUIElement> strip_;
  bool horizontal_ = false, vertical_ = false;
};

class HXUIPageContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUIPageContainer, HXUIScrollContainer)
 public:
  HXUIPageContainer();
  /// Pages count from 0 and are as large as the container.
  void setPageElement(int index, const Ref<HXUIElement>& page);
  HXUIElement* getPageElement(int index) const;
  int getPageCount() const;
  void setDefaultCenterPage(int index);
  int getCurrentPage() const { return current_; }
  /// Called with the new page after a drag.
  void setPageChangeHandler(std::string_view method) { pageChange_ = method; }
  void dragEnded() override;

 private:
  int current_ = 0;
  std::string pageChange_;
};

/// Cells in rows and columns, found by tag. Each stands in a wrapper, its only child.
class HXUITableContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUITableContainer, HXUIScrollContainer)
 public:
  HXUITableContainer();
  void setColumnCount(int columns);
  int getColumnCount() const { return columns_; }
  /// Room of one cell; 0: as large as the first one.
  void setCellSize(Size size);
  void cleanTable();
  /// By its tag: a cell of the same tag gets the new content, else it goes in the order of the tags; without a tag
  /// it is appended and tagged with its place.
  void setCellElement(const Ref<HXUIElement>& cell);
  void setCellElement(const Ref<HXUIElement>& cell, int row, int column);
  /// The wrapper; getChildByTag(tag) of it is the cell.
  HXUIElement* getCellElement(int tag) const;
  int getCellCount() const;
  /// Top visible row, from 1.
  int getCurrentRowIndex() const;
  /// Makes the row (from 1) the top one, as far as the list allows.
  void setContentOffsetByRowIndex(int row);
  /// Closes the gap; the tags behind it drop by 1.
  void removeCellElementByReset(int tag);
  /// Lays out now, after a batch.
  void optimizetionHandOperate();
  /// Called when a slide or drag reaches an end.
  void setEndHandlers(std::string_view onTop, std::string_view onBottom);
  void dragBy(Point distance) override;

 private:
  void layOut();
  int columns_ = 1;
  Size cellSize_;
  std::string onTop_, onBottom_;
};

/// Elements of any size one after another; lays nothing out until update.
class HXUIFreeListContainer : public HXUIScrollContainer {
  UI_WIDGET(HXUIFreeListContainer, HXUIScrollContainer)
 public:
  void removeAll();
  void pushBack(const Ref<HXUIElement>& element);
  int getCount() const;
  void removeFirst();
  void update();
  /// 1: an update keeps the position; 0: it shows the end.
  void setPositionUpdatePolicy(int policy) { policy_ = policy; }
  HXUIElement* getHead() const;
  HXUIElement* getBack() const;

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
  void addChildByImgName(std::string_view image, double x, double y, int tag);
  /// False: no culling off screen.
  void setReduction(bool) {}

 private:
  std::string texture_;
};
