/*
 * Follows marked-up text from parsing to touch: parseMarkup() cuts it into runs, HXUIFreeTextBox
 * lays them out as children, and a tap on a run can call a method of the object set on the box.
 * The parsing tests compare short summaries of the runs, the others look at the children, their
 * places and what ChatRoom has noted. Sizes are worked out by hand from the font size, so a change
 * in how text is measured shows up here.
 */
#include "platform/ui/richtext.h"

#include <gtest/gtest.h>

#include "platform/ui/director.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

namespace {
/// One word a run: "text(content)", "break5".
std::string summary(std::string_view markup) {
  std::string result;
  for (const TextRun& run : parseMarkup(markup)) {
    // Indexed by the value of TextRun::Kind, so the names have to stand in the order of that enum.
    const char* const names[] = {"text", "image", "number", "break", "gap"};
    result += names[static_cast<int>(run.kind)];
    if (run.kind == TextRun::Kind::Break || run.kind == TextRun::Kind::Gap)
      result += std::to_string(static_cast<int>(run.space));
    else
      result += "(" + run.content + ")";
    result += " ";
  }
  return result;
}

class ChatRoom : public Bindable {
  SCP_CLASS(ChatRoom, Bindable)
 public:
  void clickName(const std::string& id) { seen += "name " + id; }
  // Registered like clickName, yet a tap on markup that names it must not call it.
  void onClose(const Value&) { seen += "closed"; }
  std::string seen;
};
SCP_METHODS(ChatRoom, clickName, onClose)
}  // namespace

TEST(RichText, ReadsTagsAndTakesTheRestAsText) {
  // Unknown or unfinished tags stay as text, a missing end tag is tolerated, and a stray end tag
  // of a known kind vanishes. Gaps are held between -1000 and 1000.
  const std::pair<std::string, std::string> cases[] = {
      {"", ""},
      {R"(<T C="255,0,0" S="18" P="0">红</T><BR/><I>a.png</I>)", "text(红) break0 image(a.png) "},
      {"<BR>5</BR><BL>-20</BL><A>12</A>", "break5 gap-20 number(12) "},
      {"<T></T><I></I>", ""},
      {"plain", "text(plain) "},
      {"a < b and <3 <B>x</B>", "text(a < b and <3 <B>x</B>) "},
      {"<T>open", "text(open) "},
      {"</T></T>x</I>", "text(x) "},
      {"<T C=\"1,2", "text(<T C=\"1,2) "},
      {"<T <T>x</T>", "text(<T ) text(x) "},
      {"<T>a<I>b</I>c</T>", "text(a) image(b) text(c) "},
      {"<BR>word</BR>", "break0 text(word) "},
      {"<BL>1e99</BL><BR>nan</BR><BL>-1e9</BL>", "gap1000 break0 text(nan) gap-1000 "},
      {"<T BD=\"a>b\">x</T>", "text(x) "},
      {"<", "text(<) "},
      {"<>", "text(<>) "},
      {"</>", "text(</>) "},
  };
  for (const auto& [markup, runs] : cases) EXPECT_EQ(summary(markup), runs) << markup;
}

TEST(RichText, WrongValuesFallBack) {
  TextRun run = parseMarkup(R"(<T C="300,-5,x" S="1000000">a</T>)").at(0);
  // 300 is cut to 255 and -5 raised to 0, while x, which is no number, gives 255.
  EXPECT_EQ(run.color, (Color{255, 0, 255}));
  EXPECT_EQ(run.fontSize, 100);
  run = parseMarkup(R"(<A W="0" H="inf" CHAR="" Z="-3">1</A>)").at(0);
  // The width of 0 is raised to 1, but the infinite height falls back to 52.
  EXPECT_EQ(run.cell, (Size{1, 52}));
  EXPECT_EQ(run.startChar, '(');
  EXPECT_EQ(run.scale, 0.01);
}

TEST(RichText, HostileTextsEndSoon) {
  // Repeated to three million bytes, each piece would make a step that looks at the whole rest
  // again unbearably slow. The narrow box also forces a great many lines, of which at most 1000
  // children may come.
  for (std::string piece :
       {"<", "<T", "<T \"", "<T>x", "x", "<BR/>", "<I>a</I>", "金", "\xE9", "<T C=\"<", "a ", "\n"}) {
    std::string markup;
    while (markup.size() < 3'000'000) markup += piece;
    auto box = HXUIFreeTextBox::create(20);
    box->setShowText(markup);
    EXPECT_LE(box->getChildren().size(), 1000u) << piece;
    EXPECT_GE(box->getContentSize().h, 0) << piece;
  }
}

TEST(RichText, RunsFlowInLinesWithinTheWidth) {
  auto box = HXUIFreeTextBox::create(100);
  box->setShowText(R"(<T S="10">金币金币金币</T><T S="10">金币金币金币</T><BR>6</BR><T S="20">x</T>)");
  EXPECT_EQ(box->getContentSize(), (Size{100, 12 + 12 + 6 + 24}));
  ASSERT_EQ(box->getChildren().size(), 4u);
  // Places give the middle of the line, measured from the bottom: the top line reaches from 42 to
  // 54, hence 48.
  EXPECT_EQ(box->getChildren()[1]->getPosition(), (Point{60, 48}));
  EXPECT_EQ(box->getChildren()[2]->getPosition(), (Point{0, 36}));
  EXPECT_EQ(box->getChildren()[3]->getPosition(), (Point{0, 12}));
  // A width of 0 sets no limit: 13 letters of 5 each make 65 on one line.
  box->setMaxWidth(0);
  box->setShowText(R"(<T S="10">one two</T><T S="10"> three</T>)");
  EXPECT_EQ(box->getContentSize(), (Size{65, 12}));
}

TEST(RichText, ATapReachesOnlyTheHooksOfTheWindow) {
  Director::runScene(Director::newScene());
  auto room = make<ChatRoom>();
  auto box = HXUIFreeTextBox::create(300);
  box->setScpObjectIndex(room);
  Director::runningScene()->addChild(box);
  box->setShowText(
      R"(<T S="20">to</T><T S="20" BF="clickName" BD="42">Ann</T><T S="20" BF="onClose">free</T>)");
  // Letters are 10 wide here, so "to" ends at 20, "Ann" at 50 and "free" at 90. The first tap
  // meets a run without a hook, the second the one that names onClose.
  Driver::tap({5, 10});
  Driver::tap({60, 10});
  EXPECT_EQ(room->seen, "");
  Driver::tap({30, 10});
  EXPECT_EQ(room->seen, "name 42");

  box->setShowText(R"(<T S="20" BF="clickNothing" BD="7">a hook that the window lacks</T>)");
  Driver::tap({30, 10});  // no script error
  EXPECT_EQ(room->seen, "name 42");
}

TEST(RichText, ALineThatIsTooLongEndsBehindAWholeCharacter) {
  auto box = HXUIFreeTextBox::create(100);
  box->setOneLine(true);
  // Five wide signs of 20 just fill the 100. With a sixth, the ellipsis needs 20 itself, so only
  // four stay. A run that starts when the line is exactly full is dropped without an ellipsis.
  const std::pair<std::string, std::string> cases[] = {
      {"<T S=\"20\">一二三四五</T>", "一二三四五"},
      {"<T S=\"20\">一二三四五六</T>", "一二三四…"},
      {"<T S=\"20\">一二</T><T S=\"20\">😀😀😀😀</T><T S=\"20\">五</T>", "一二😀😀…"},
      {"<T S=\"20\">hahahahahahahaha</T>", "hahahaha…"},
      {"<T S=\"20\">一二三四五</T><T S=\"20\">六</T>", "一二三四五"},
      {"<T S=\"20\">一</T><BR/><T S=\"20\">二</T>", "一"}};
  for (const auto& [markup, shown] : cases) {
    box->setShowText(markup);
    std::string text;
    for (const auto& piece : box->getChildren()) text += dynamic_cast<HXUILabel&>(*piece).getText();
    EXPECT_EQ(text, shown);
    EXPECT_LE(box->getContentSize().w, 100) << shown;
  }
}
