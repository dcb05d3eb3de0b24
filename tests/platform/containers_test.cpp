/*
 * Checks where the containers place their cells and pages, how far they scroll and which handlers
 * they call. Each test puts a container into a fresh scene at the origin, so world positions can
 * be compared with plain sums. The scene is bound to a Window, which receives the handlers that
 * the containers know by name and notes them in seen. Slides need frames to pass, which wait
 * provides, whereas drags are made directly with dragBy and dragEnded.
 */
#include "platform/ui/containers.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/ui/director.h"
#include "platform/ui/widgets.h"

namespace {
class Window : public Bindable {
  SCP_CLASS(Window, Bindable)
 public:
  void onTop(HXUIElement&) { seen += "top "; }
  void onBottom(HXUIElement&) { seen += "bottom "; }
  void onPage(int page) { seen += "page" + std::to_string(page) + " "; }
  void onSlid(HXUIElement&) { seen += "slid "; }
  std::string seen;
};
// The handlers are passed to the containers as strings, and these are the names they refer to.
SCP_METHODS(Window, onTop, onBottom, onPage, onSlid)

class ContainersTest : public testing::Test {
 protected:
  ContainersTest() {
    Director::runScene(Director::newScene());
    // The containers are not bound themselves; their handler names are found through the scene
    // above them.
    Director::runningScene()->setScpObjectIndex(window);
  }
  template <class W>
  Ref<W> shown(Size size) {
    auto widget = W::create();
    widget->setContentSize(size);
    Director::runningScene()->addChild(widget);
    return widget;
  }
  Ref<HXUIElement> cell(int tag, Size size = {100, 50}) {
    auto cell = HXUIContainer::create();
    cell->setTag(tag);
    cell->setContentSize(size);
    return cell;
  }
  void wait(double seconds) {
    for (double t = 0; t < seconds; t += 0.05) Director::frame(0.05);
  }
  // The height of 50 is that of the default cell, so this is the world height of the wrapper's
  // upper edge.
  static double top(HXUIElement* wrapper) { return wrapper->convertToWorldSpace({0, 50}).y; }

  Ref<Window> window = make<Window>();
};

TEST_F(ContainersTest, TableCellsStandInTheOrderOfTheirTagsFromTheTop) {
  auto table = shown<HXUITableContainer>({100, 120});
  // Tag 3 arrives before 1 and 2, so the place has to follow from the tag and not from the order
  // of the calls.
  for (int tag : {0, 3, 1, 2}) table->setCellElement(cell(tag));
  // A tag of -1 means the next free one, here 4, and the cell takes on that tag, as the lookup by
  // tag below shows.
  table->setCellElement(cell(-1));
  for (int tag = 0; tag < 5; ++tag) {
    ASSERT_TRUE(table->getCellElement(tag)) << tag;
    // The view is 120 high and the cells 50: tag 0 has its top at 120, tag 1 at 70 and tag 4 at
    // -80, below the view.
    EXPECT_EQ(top(table->getCellElement(tag)), 120 - 50 * tag);
    EXPECT_TRUE(table->getCellElement(tag)->getChildByTag(tag));
  }
  auto other = cell(2);
  // A cell with a tag in use replaces the old one, so the count stays 5. Adding the same element
  // once more throws.
  table->setCellElement(other);
  EXPECT_EQ(table->getCellCount(), 5);
  EXPECT_EQ(table->getCellElement(2)->getChildByTag(2), other.get());
  EXPECT_THROW(table->setCellElement(other), ScriptError);
}

TEST_F(ContainersTest, RemovingACellClosesTheGapAndRenumbersWhatFollows) {
  auto table = shown<HXUITableContainer>({100, 120});
  std::vector<Ref<HXUIElement>> cells;
  for (int tag = 0; tag < 6; ++tag) table->setCellElement(cells.emplace_back(cell(tag)));
  table->removeCellElementByReset(2);
  table->removeCellElementByReset(99);
  for (int tag = 0; tag < 5; ++tag) {
    // After tag 2 is gone, tags 3 to 5 become 2 to 4, so tag 2 now finds cells[3]. The unknown tag
    // 99 changed nothing.
    EXPECT_EQ(table->getCellElement(tag)->getChildByTag(tag), cells[tag < 2 ? tag : tag + 1].get());
    EXPECT_EQ(top(table->getCellElement(tag)), 120 - 50 * tag);
  }
  EXPECT_EQ(table->getCellElement(5), nullptr);
  table->setCellElement(cell(-1));
  EXPECT_EQ(top(table->getCellElement(5)), 120 - 250);
}

TEST_F(ContainersTest, ReservedCellsComeInAnyOrderAndLeaveWithTheirRow) {
  auto table = shown<HXUITableContainer>({100, 120});
  // The fixed size gives places that are still empty their height, so scrolling and positions work
  // before any cell exists.
  table->setCellSize({100, 50});
  table->reserveCells(100);
  // Rows count from 1 and tags from 0, so row 11 holds tag 10. Its top is at 120 and that of tag
  // 12 two rows lower, at 20.
  table->setContentOffsetByRowIndex(11);
  EXPECT_EQ(table->getCurrentRowIndex(), 11);
  for (int tag : {12, 10}) table->setCellElement(cell(tag));
  EXPECT_EQ(top(table->getCellElement(10)), 120);
  EXPECT_EQ(top(table->getCellElement(12)), 20);
  // An empty place can be removed too: tag 12 becomes 11 and moves up by 50, from 20 to 70.
  table->removeCellElementByReset(11);  // was never filled
  ASSERT_TRUE(table->getCellElement(11));
  EXPECT_TRUE(table->getCellElement(11)->getChildByTag(11));
  EXPECT_EQ(top(table->getCellElement(11)), 70);
}

TEST_F(ContainersTest, TableScrollsToRowsWithinItsContent) {
  auto table = shown<HXUITableContainer>({200, 100});
  table->setColumnCount(2);
  for (int place = 0; place < 20; ++place) table->setCellElement(cell(-1), place / 2, place % 2);
  EXPECT_EQ(table->getCurrentRowIndex(), 1);
  struct {
    int wanted, got;
  } const cases[] = {{4, 4}, {-3, 1}, {9, 9}, {10, 9}, {99, 9}, {1, 1}};
  for (auto c : cases) {
    table->setContentOffsetByRowIndex(c.wanted);
    EXPECT_EQ(table->getCurrentRowIndex(), c.got) << c.wanted;
  }
  table->setContentOffsetByRowIndex(5);
  table->setCellElement(cell(-1));  // growing leaves it where it is
  EXPECT_EQ(table->getCurrentRowIndex(), 5);
  table->cleanTable();
  table->setCellElement(cell(0));
  EXPECT_EQ(table->getCurrentRowIndex(), 1);
}

TEST_F(ContainersTest, SidewaysTableReportsItsEnds) {
  auto table = shown<HXUITableContainer>({250, 50});
  table->setSideways(true);
  table->setTopHandler("onTop");
  table->setBottomHandler("onBottom");
  for (int tag = 0; tag < 4; ++tag) table->setCellElement(cell(tag));
  // Four cells of 100 in a view of 250 leave 150 to scroll. At -100 the second cell comes first
  // and neither end is reached, so only the slide's own handler is called.
  table->slideToPosition(0.1, -100, 0, 0.8, "onSlid");
  wait(0.3);
  EXPECT_EQ(table->getCurrentRowIndex(), 2);
  EXPECT_EQ(window->seen, "slid ");
  // The target lies 45 beyond the limit of -150, so the end is reported. With an empty handler
  // name nothing is called for the slide itself.
  table->slideToPosition(0.1, -195, 0, 0.8, "");
  wait(0.3);
  table->dragBy({500, 20});
  table->dragEnded();
  EXPECT_EQ(window->seen, "slid bottom top ");
  EXPECT_EQ(table->getCurrentRowIndex(), 1);
}

TEST_F(ContainersTest, ADragTurnsAtMostToTheLastPageAndReportsIt) {
  auto pages = shown<HXUIPageContainer>({300, 200});
  pages->setPageChangeHandler("onPage");
  std::vector<Ref<HXUIElement>> elements;
  for (int i = 0; i < 3; ++i) pages->setPageElement(i, elements.emplace_back(cell(-1)));
  EXPECT_EQ(pages->getPageElement(1), elements[1].get());
  EXPECT_EQ(pages->getPageElement(3), nullptr);
  pages->setDefaultCenterPage(1);
  struct {
    double dx;
    // The pages are 300 wide. A drag of 30 falls back to the same page, which is reported as well;
    // 100 turns the page. Dragging on from the last page stays there, and even 250 turns by just
    // one.
    std::string seen;
  } const cases[] = {{-30, "page1 "}, {-100, "page2 "}, {-100, "page2 "}, {250, "page1 "}, {100, "page0 "}};
  for (const auto& c : cases) {
    window->seen.clear();
    pages->dragBy({c.dx, 0});
    pages->dragEnded();
    // The report comes as soon as the drag ends, before the page has slid into place.
    EXPECT_EQ(window->seen, c.seen);
    wait(0.3);
    EXPECT_EQ("page" + std::to_string(pages->getCurrentPage()) + " ", c.seen);
  }
  pages->dragBy({-100, 0});
  pages->dragEnded();
  wait(0.1);
  // This comes in the middle of the slide and with no drag going on, so it must neither stop the
  // slide nor turn another page.
  pages->dragEnded();  // another finger lets go
  wait(0.3);
  EXPECT_EQ(elements[1]->convertToWorldSpace({0, 0}), (Point{0, 0}));
  pages->setDefaultCenterPage(0);
  pages->slideToPosition(0.5, -300, 0, 0.8, "onSlid");
  // The page number changes as soon as the slide starts; the elements arrive only after its 0.5 s.
  EXPECT_EQ(pages->getCurrentPage(), 1);
  wait(0.6);
  EXPECT_EQ(elements[1]->convertToWorldSpace({0, 0}), (Point{0, 0}));
}

TEST_F(ContainersTest, FreeListPlacesElementsOfAnySizeAtAnUpdate) {
  auto list = shown<HXUIFreeListContainer>({100, 100});
  auto a = cell(0, {100, 30}), b = cell(1, {100, 90});
  list->pushBack(a);
  list->pushBack(b);
  list->update();
  // Heights of 30 and 90 in a view of 100 put the first element at 100 - 30 = 70 and the second at
  // 70 - 90 = -20.
  EXPECT_EQ(a->convertToWorldSpace({0, 0}).y, 70);
  EXPECT_EQ(b->convertToWorldSpace({0, 0}).y, -20);
  list->dragBy({0, 500});
  // The content is only 20 higher than the view, so the drag of 500 stops after 20.
  EXPECT_EQ(b->convertToWorldSpace({0, 0}).y, 0);
  list->update();
  EXPECT_EQ(b->convertToWorldSpace({0, 0}).y, 0);
  // By default an update keeps the scrolled place; with policy 1 it goes back to the start.
  list->setPositionUpdatePolicy(1);
  list->update();
  EXPECT_EQ(a->convertToWorldSpace({0, 0}).y, 70);
  EXPECT_EQ(list->getHead(), a.get());
  list->removeFirst();
  EXPECT_EQ(list->getBack(), b.get());
  EXPECT_EQ(list->getCount(), 1);
}

TEST_F(ContainersTest, FrameElementShowsOneChild) {
  auto frames = shown<HXUIFrameElement>({10, 10});
  for (int i = 0; i < 3; ++i) frames->addChild(cell(i));
  frames->ShowFrameElement(1);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(frames->getChildByTag(i)->getVisible(), i == 1);
}
}  // namespace
