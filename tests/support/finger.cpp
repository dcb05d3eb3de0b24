/*
 * Finds elements by name among those that show, and turns them into taps, texts or pictures. Taps,
 * texts and shows() all rest on shown(), so they agree on what is visible and on the order in
 * which equal names are counted. Pop-ups are left to themselves during a login, and settle() then
 * ends this and clears the windows, after which the test has to answer them.
 */
#include "tests/support/finger.h"

#include "UI/TownHud/CellMainMenu.h"
#include "UI/WindowKeys.h"
#include "platform/device/clock.h"
#include "platform/screen/screen.h"
#include "platform/ui/widgets.h"

namespace {
const char* pictureFolder() { return std::getenv("WINDOW_PICTURES"); }

// A hidden element hides all that is in it. Parents come before their children and siblings in
// their order, which fixes what the index in tap() and textOf() means.
void collect(HXUIElement& in, std::string_view name, std::vector<HXUIElement*>& found) {
  if (!in.getVisible()) return;
  if (in.getName() == name) found.push_back(&in);
  for (const auto& child : in.getChildren()) collect(*child, name, found);
}

std::string textsIn(const HXUIElement& element) {
  if (!element.getVisible()) return "";
  // A text box gives its whole text by itself, so its children aren't searched. A label's text
  // comes before that of its children.
  if (auto* box = dynamic_cast<const HXUIFreeTextBox*>(&element)) return box->getShowText();
  auto* label = dynamic_cast<const HXUILabel*>(&element);
  std::string texts = label ? label->getText() : "";
  for (const auto& child : element.getChildren()) texts += textsIn(*child);
  return texts;
}
}  // namespace

Finger::Finger(int level) : Finger([level](Table& role) { role.set("nPlayerLevel", level); }) {}

Finger::Finger(const std::function<void(Table&)>& prepare) : Fight(prepare) {
  if (pictureFolder()) Screen::useFont();
  // Without `prepare` the game still stands at its start, where there is no town to settle.
  if (prepare) settle();
}

/// Lets what the town opens by itself come and go.
void Finger::settle() {
  run(1);
  PopUp::unattended = false;
  closeWindows();
}

std::vector<HXUIElement*> Finger::shown(std::string_view element) {
  std::vector<HXUIElement*> found;
  if (!getRunningFrame()) return found;
  const auto& windows = GlobalFunc::getWndParentNode().getChildren();
  // Goes from the last window, the topmost, downwards and stops at the first with a match, so
  // covered windows never add to the count. The whole scene is searched only if no window has the
  // name.
  for (auto window = windows.rbegin(); window != windows.rend() && found.empty(); ++window)
    collect(**window, element, found);
  if (found.empty()) collect(*Director::runningScene(), element, found);
  return found;
}

void Finger::tap(std::string_view element, size_t which) {
  const auto found = shown(element);
  ASSERT_LT(which, found.size()) << element << " doesn't show; " << state();
  Driver::tap(Driver::middleOf(*found[which]));
  run(1);
}

void Finger::tapMenu(std::string_view key) {
  const Value place = CellMainMenu::getPositionByKeyOut(key);
  ASSERT_TRUE(place.isTable()) << "the menu has no button " << key;
  const Size screen = Director::windowSize();
  // The menu gives places as fractions of the screen: 0.5 and 0.9 on 1000 x 500 become the point
  // 500, 450.
  Driver::tap(Point{place[1].number() * screen.w, place[2].number() * screen.h});
  run(1.5);
}

std::string Finger::answer(std::string_view button) {
  // Read before the tap, because the box may be gone after it.
  const std::string text = textOf("listText_WndShowTip");
  tap(button);
  return text;
}
std::string Finger::agree() { return answer("btnRight_WndShowTip"); }
std::string Finger::decline() { return answer("btnLeft_WndShowTip"); }

void Finger::closeWindows() {
  constexpr int deepest = 10;
  for (int i = 0; i < deepest; ++i) {
    // Asked anew each time, as closing one window may bring up another. The limit keeps a window
    // that won't close from holding the test forever.
    Window* top = WindowKeys::topWindow();
    if (!top) return;
    top->onClose();
    run(0.6);
  }
  ADD_FAILURE() << "a window stays open; " << state();
}

std::string Finger::textOf(std::string_view element, size_t which) {
  const auto found = shown(element);
  // A missing element gives a text of its own, so it can be told from one that shows but is empty.
  return which < found.size() ? textsIn(*found[which]) : "(not shown)";
}

void Finger::logInAgain() {
  PopUp::unattended = true;
  GlobalFunc::returnSceneLogin();
  // Lets the old town go first; otherwise the wait below could be met by it at once.
  run(1);
  ASSERT_TRUE(runUntil([&] { return isInTown(); }, 30)) << state();
  run(2);
  settle();
}

void Finger::passDays(double days) { Clock::shiftDate(days * 24 * 60 * 60); }

void Finger::picture(const std::string& name) {
  if (!pictureFolder()) return;
  // The usual size is put back before the second picture, so the test goes on with the screen it
  // had.
  const Size usual = Director::frameSize();
  Director::setFrameSize({2340, 1080});
  Screen::screenshot(pictureFolder() + ("/" + name + "_wide.png"));
  Director::setFrameSize(usual);
  Screen::screenshot(pictureFolder() + ("/" + name + ".png"));
}
