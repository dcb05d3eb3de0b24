/*
 * Explores the town's windows by pressing what a finger could reach, and remembers the way to each
 * window as a list of button keys. walk() starts from the town's buttons and hands each opened
 * window to pressAll(), which presses what is left there and follows the windows that open over
 * it. Both share place_, way_, pressed_, unfinished_, ways_ and choices_; goTo() uses the last two
 * to return to a window in the state it was left in. The remaining functions read what a window
 * shows and compare the client's figures with the server's.
 */
#include "tests/support/walker.h"

#include "ClientData/Tables/SkillProcess.h"
#include "Global/State/ThePlayer.h"
#include "platform/io/json.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"
#include "server/Bag.h"
#include "server/Growth.h"

namespace {
bool isOnScreen(const HXUIElement& button) {
  // The middle is what gets tapped, so it decides alone. It must also lie inside each scroll
  // container around the button: a row scrolled out of its list is left out even when its place is
  // within the screen.
  const Point at = Driver::middleOf(button);
  const Size screen = Director::windowSize();
  if (at.x < 0 || at.y < 0 || at.x > screen.w || at.y > screen.h) return false;
  for (HXUIElement* above = button.getParentElement(); above; above = above->getParentElement())
    if (HXUIScrollContainer::scpTo(above) && !above->containsWorldPoint(at)) return false;
  return true;
}

void findButtons(HXUIElement& in, std::vector<HXUIElement*>& found) {
  // A hidden or disabled element takes its whole subtree with it.
  if (!in.getVisible() || !in.getTouchEnable()) return;
  const bool isListOrLayer = HXUIScrollContainer::scpTo(&in) || HXUITouchLayer::scpTo(&in);
  // Lists, layers and windows take touches without being buttons; they are skipped themselves, but
  // their children are still searched.
  if (in.takesTouches() && !isListOrLayer && !HXUIWindow::scpTo(&in) && isOnScreen(in)) found.push_back(&in);
  for (const auto& child : in.getChildren()) findButtons(*child, found);
}

std::string labelOf(const HXUIElement& element) {
  if (!element.getVisible()) return "";
  const auto* label = dynamic_cast<const HXUILabel*>(&element);
  std::string text = label ? label->getText() : "";
  for (const auto& child : element.getChildren()) text += labelOf(*child);
  return text;
}

/// Numbers that belong to a time are left out: "12:05", "3小时".
std::string withoutTimes(std::string_view text) {
  constexpr std::string_view digits = "0123456789";
  std::string left;
  while (!text.empty()) {
    // In "12:05" the first round finds 12 followed by a colon and drops it, keeping the colon; the
    // second finds 05 after that colon and drops it too, which leaves ":". When only digits
    // remain, the search gives npos, and min() cuts that to the length of the text.
    const size_t length = std::min(text.find_first_not_of(digits), text.size());
    const std::string_view next = text.substr(length);
    const auto isFollowedBy = [&](const char* sign) { return next.starts_with(sign); };
    const bool isTime =
        left.ends_with(':') ||
        std::ranges::any_of(std::initializer_list<const char*>{":", "秒", "分", "小时", "天"}, isFollowedBy);
    if (length > 0 && !isTime) left += text.substr(0, length);
    // One byte is copied at a time. Characters of several bytes survive this, since no byte of
    // theirs in UTF-8 is a digit.
    if (!next.empty()) left += next.front();
    text = next.empty() ? next : next.substr(1);
  }
  return left;
}

void describe(const HXUIElement& element, Walker::Sight& sight) {
  if (!element.getVisible()) return;
  const auto add = [&](std::string_view what) {
    if (!what.empty()) sight.insert(withoutTimes(what));
  };
  // A text box is described by its shown text alone; returning here keeps its children from being
  // added as well.
  if (const auto* box = dynamic_cast<const HXUIFreeTextBox*>(&element)) return add(box->getShowText());
  if (const auto* label = dynamic_cast<const HXUILabel*>(&element)) add(label->getText());
  // Grey and locked are part of the line, so a change of state shows up as a difference even when
  // file and name stay the same.
  if (const auto* image = dynamic_cast<const HXUIImage*>(&element))
    add(image->getFile() + (image->getGrayRender() ? " grey" : ""));
  if (const auto* button = dynamic_cast<const HXUIButton*>(&element))
    add(button->getName() + (button->getTouchEnable() ? "" : " locked"));
  for (const auto& child : element.getChildren()) describe(*child, sight);
}

/// Whether a tap on it chooses what the window shows, rather than doing something.
bool isChoice(const HXUIElement& button) {
  return dynamic_cast<const HXUICheckBox*>(&button) || button.getName().starts_with("Cell");
}

std::string withoutDigits(std::string text) {
  // Keys have to outlive changing numbers: a label that goes from "x5" to "x4" still names the
  // same button.
  std::erase_if(text, [](char c) { return c >= '0' && c <= '9'; });
  return text;
}

/// Names a button by its name and label, for as long as it may have another place.
struct Keyed {
  std::string key;
  HXUIElement* button;
};
/// Of several alike, as the rows of a list have them, there are the first and the last.
std::vector<Keyed> keyedButtonsOf(HXUIElement& element) {
  std::vector<Keyed> found;
  std::map<std::string, HXUIElement*> last;
  for (HXUIElement* button : buttonsOf(element)) {
    const std::string key = button->getName() + "'" + withoutDigits(labelOf(*button));
    // Only the first button with a key is inserted and listed, while the map moves on to the
    // latest. Three rows with the same key thus give the first as "key" and the third as "key
    // (last)"; the middle one isn't offered. A single button gets no second entry.
    if (last.insert_or_assign(key, button).second) found.push_back({key, button});
  }
  for (const auto& [key, button] : last)
    if (std::ranges::find(found, key, &Keyed::key)->button != button)
      found.push_back({key + " (last)", button});
  return found;
}

HXUIElement* byKey(HXUIElement& in, const std::string& wanted) {
  // The keys are worked out anew at each call, because buttons may have been replaced since the
  // key was noted.
  for (const auto& [key, button] : keyedButtonsOf(in))
    if (key == wanted) return button;
  return nullptr;
}

void add(Walker::Sight& lines, std::string_view what, const Value& value) {
  lines.insert(std::string(what) + " " + value.toText());
}
void addSkill(Walker::Sight& lines, const Value& id, const Value& level, const Value& slot) {
  // A skill in slot 0 gives no line, on either side of the comparison.
  if (slot != 0) add(lines, "skill " + id.toText() + " in slot " + slot.toText() + " at level", level);
}

/// What the player owns and fights with, as the client has been told.
Walker::Sight believed() {
  Walker::Sight lines;
  add(lines, "gold", ThePlayer::gold());
  add(lines, "diamonds", ThePlayer::diamonds());
  add(lines, "stamina", ThePlayer::stamina());
  // Both sides go through the same attributes and word their lines alike, so equal values give
  // equal lines and cancel out in difference().
  for (const auto& attribute : Bonus::attributes)
    add(lines, attribute.field, playerRecord("PlayerAttributebase").get(attribute.field));
  for (const Ref<Record>& skill : SkillProcess::getPlayerSkill())
    addSkill(lines, skill->get("SkillId"), skill->get("CurrLevel"), skill->get("SkillIndex"));
  return lines;
}

/// The same, worked out from all that the server keeps of the role.
Walker::Sight held(Table& role) {
  Walker::Sight lines;
  add(lines, "gold", role["nPlayerGold"]);
  add(lines, "diamonds", role["nPlayerTickets"]);
  add(lines, "stamina", role["nMobility"]);
  Table attributes;
  Growth::bonusOf(role).tell(attributes);
  for (const auto& attribute : Bonus::attributes)
    add(lines, attribute.field, attributes["n" + std::string(attribute.field)]);
  // The table is held by the loop's own variable, which keeps the skills alive while they are gone
  // through.
  for (const Ref<Table> all = Growth::skillsOf(role); const Value& skill : all->get("skills").table().items())
    addSkill(lines, skill["nSkillId"], skill["nSkillLevel"], skill["nSkillSort"]);
  return lines;
}
}  // namespace

std::vector<HXUIElement*> buttonsOf(HXUIElement& element) {
  std::vector<HXUIElement*> found;
  findButtons(element, found);
  return found;
}

bool leadsOut(const HXUIElement& button) {
  const std::string& name = button.getName();
  return name == "conCloseBtn" || name == "conBackBtn" || name == "Templet_CommonBtn_Back";
}

void makeRich(Table& role) {
  role.set("nPlayerLevel", 40);
  role.set("nPlayerVipLevel", 8);
  role.set("nPlayerGold", 2'000'000);
  role.set("nPlayerTickets", 20'000);
  role.set("nMobility", 1000);  // more than comes back with time
  role.set("nConsortiaId", 1);
}

std::map<std::string, double> wealthOf(Table& role) {
  std::map<std::string, double> wealth;
  // A currency that the role lacks is entered as 0, so two results can be compared as whole maps.
  for (const char* currency : {"nPlayerGold", "nPlayerTickets", "nMobility", "nRaidsVolume", "nCourage",
                               "nSoulStone", "nHonor", "nDonate", "nFeats"})
    wealth[currency] = role[currency].numberOr(0);
  // An item without a count is one piece, and equal ids add up: 3 in the bag and 1 worn give 4.
  for (const Table* items : {&Bag::of(role), &Bag::worn(role)})
    for (const Value& item : items->items()) wealth[item["id"].toText()] += item["count"].numberOr(1);
  return wealth;
}

Window* Walker::topWindow() {
  Window* top = nullptr;
  if (const HXUIElement* layer = Window::layer())
    for (const auto& element : layer->getChildren())
      if (auto* window = boundTo<Window>(element.get());
          window && element->getVisible() && window->className() != "WndShowLoadingTip")
        top = window;
  return top;
}

std::string Walker::topName() {
  const Window* top = topWindow();
  if (!top) return "";
  // Digits leave the title for the same reason as in button keys: WndShop titled "Page 2" is
  // "WndShop'Page ", whatever the number.
  const auto* title = dynamic_cast<const HXUILabel*>(top->findChild("txtTitle"));
  return std::string(top->className()) + (title ? withoutDigits("'" + title->getText()) : "");
}

bool Walker::follow(std::span<const std::string> way, double seconds) {
  for (const std::string& key : way) {
    // The button is looked for in the window that the tap before has opened, or in the town when
    // none is open. Taps made before a missing button aren't taken back.
    HXUIElement* button = byKey(topWindow() ? topWindow()->root() : *getRunningFrame(), key);
    if (!button) return false;
    Driver::tap(Driver::middleOf(*button));
    run(seconds);
  }
  return true;
}

void Walker::leaveWindows() {
  // Closing may bring up another window or do nothing, so the rounds are limited to ten; a window
  // can still be open afterwards.
  for (int deepest = 10; deepest > 0 && topWindow(); --deepest) {
    topWindow()->onClose();
    run(0.6);
  }
}

bool Walker::goTo(const std::string& window) {
  const auto way = ways_.find(window);
  if (way == ways_.end()) return false;
  leaveWindows();
  const Keys keys = way->second;
  for (const std::string& key : keys) {
    // The next button may only exist under the tab or row that was chosen when the way was found.
    if (topWindow()) choose();
    if (!follow({&key, 1}, 1)) return false;
  }
  if (topName() != window) {  // it had opened by itself, as the map does when the soldier has reached it
    ways_.erase(window);
    return false;
  }
  choose();
  return topName() == window;
}

std::vector<std::string> Walker::windows() const {
  std::vector<std::string> names;
  for (const auto& [name, way] : ways_) names.push_back(name);
  return names;
}

Walker::Sight Walker::sight() {
  Sight last;
  // Two equal readings in a row end the wait, at once when no window is open. A window that keeps
  // changing is read twelve times, over 8.4 seconds, and the last reading counts.
  for (int patience = 12; patience > 0; --patience) {
    Sight now;
    if (Window* window = topWindow()) describe(window->root(), now);
    if (now == last) break;
    last = std::move(now);
    run(0.7);
  }
  return last;
}

std::string Walker::difference(const Sight& before, const Sight& after) {
  std::vector<std::string> gone, come;
  // Repeated lines are counted: two equal lines before and one after give that line once as gone.
  std::ranges::set_difference(before, after, std::back_inserter(gone));
  std::ranges::set_difference(after, before, std::back_inserter(come));
  std::string difference;
  for (const std::string& line : gone) difference += " -" + line;
  for (const std::string& line : come) difference += " +" + line;
  return difference;
}

std::string Walker::misbelief() {
  constexpr double patience = 15;  // a heartbeat tells the stamina
  std::string found;
  const auto areAgreed = [&] {
    const bool isConnected = isInTown() && server.visitorOf(role());
    // Without a connection there is nothing to compare, and the empty text ends the wait like
    // agreement does.
    found = isConnected ? difference(believed(), held(role())) : "";
    return found.empty();
  };
  runUntil(areAgreed, patience);
  return found;
}

void Walker::walk(size_t first, size_t every, const Step& step) {
  Keys keys;
  // Names are kept rather than pointers, since the town may be built anew between presses. With
  // first 1 and every 4, the buttons 1, 5 and 9 are taken; every must be above 0 for the loop to
  // advance.
  for (const auto& [key, button] : keyedButtonsOf(*getRunningFrame())) keys.push_back(key);
  for (size_t at = first; at < keys.size(); at += every) {
    if (keys[at].starts_with("btnPush_CellMainMenu")) continue;  // it folds the menu away
    // Each round starts again from the town, until one finds nothing more to press behind this
    // button.
    do {
      if (!isInTown()) logInAgain();
      leaveWindows();
      HXUIElement* button = byKey(*getRunningFrame(), keys[at]);
      if (!button) break;
      place_ = "town/" + keys[at];
      way_ = {keys[at]};
      // The step sees the button's first press; later rounds merely tap it to get back in. It
      // counts as new again when pressAll() has taken it out of pressed_ for a pop-up.
      if (pressed_.insert(place_).second)
        step.press(*button);
      else
        follow(way_, 1);
      // The first way found to a window stays.
      if (topWindow()) ways_.try_emplace(topName(), way_);
      step.look();
    } while (pressAll(step) > 0);
    while (!unfinished_.empty()) {
      if (!isInTown()) logInAgain();
      // A copy is needed, because pressAll() may erase this entry from the set while the name is
      // still in use.
      const std::string window = *unfinished_.begin();
      if (!goTo(window) || pressAll(step) == 0) unfinished_.erase(window);
    }
  }
}

/// Everything in the windows that are open, until they are closed or the town is left. Gives the number of
/// presses. A pop-up asks about what was pressed before it, so its buttons are others each time.
int Walker::pressAll(const Step& step) {
  int presses = 0;
  std::vector<std::pair<std::string, Keys>> open;  // the windows over one another, with the way to each
  const auto find = [&](const std::string& name) {
    return std::ranges::find(open, name, [](const auto& window) { return window.first; });
  };
  // The opener is the last button pressed outside a pop-up. It tells apart pop-ups of the same
  // name.
  for (std::string opener = place_, last; isInTown() && topWindow();) {
    const std::string name = topName();
    // With A, B and C open, a return to A drops B and C from the list; an unknown name is put on
    // top with the way just taken.
    if (const auto at = find(name); at == open.end())
      open.emplace_back(name, way_);
    else
      open.erase(at + 1, open.end());
    const bool isPopUp = dynamic_cast<PopUp*>(topWindow()) != nullptr;
    if (!isPopUp && std::exchange(last, name) != name && !goTo(name))  // as it is without trouble
      ways_.erase(name);
    if (topName() != name) continue;
    // A pop-up's buttons are remembered per opener: "OK" after buying and "OK" after selling are
    // two places.
    const std::string scope = isPopUp ? name + "<" + opener : name;
    std::vector<Keyed> left = keyedButtonsOf(topWindow()->root());
    std::erase_if(left, [&](const Keyed& one) {
      return leadsOut(*one.button) || pressed_.contains(scope + "/" + one.key);
    });
    // Another tab or row would take away what is still to be pressed.
    std::ranges::stable_partition(left, [](const Keyed& one) { return !isChoice(*one.button); });
    // One button is pressed in this round, so only with two or more is something left if the
    // window gets lost.
    if (!isPopUp && left.size() > 1)
      unfinished_.insert(name);
    else if (!isPopUp)
      unfinished_.erase(name);
    if (left.empty()) {
      // The pointer serves for comparison alone. If the same window is still on top, it can't be
      // closed this way, and going on would repeat forever.
      const Window* closed = topWindow();
      topWindow()->onClose();
      run(0.6);
      if (topWindow() == closed) break;
      continue;
    }
    const std::string key = left.front().key;
    // The reference keeps the button alive through its own press, which may remove it from the
    // window; its name is read afterwards.
    const Ref<HXUIElement> button = left.front().button;
    // With two buttons, the opener is released on the first visit and pressed again; on the second
    // visit one is left, and the opener stays pressed.
    if (isPopUp && left.size() > 1) pressed_.erase(opener);  // for its other buttons
    place_ = scope + "/" + key;
    pressed_.insert(place_);
    way_ = isPopUp ? open.back().second : ways_[name];
    way_.push_back(key);
    const auto wealth = wealthOf(role());
    const Point at = Driver::middleOf(*button);
    step.press(*button);
    ++presses;
    if (topName() == name) {
      if (!isPopUp && isChoice(*button)) noteChoice(name, button->getName(), at);
    } else if (topWindow()) {
      // A window that follows a payment or asks a question isn't given a way, since going there
      // again would repeat the deed.
      const bool isResult = dynamic_cast<PopUp*>(topWindow()) || wealthOf(role()) != wealth;
      if (!isResult) ways_.try_emplace(topName(), way_);
      if (find(topName()) == open.end()) choices_.erase(topName());  // those of an earlier opening
      if (!isPopUp) opener = place_;
    }
    step.look();
  }
  return presses;
}

/// The place of a button among those of its name; its label may change with what it stands for.
void Walker::noteChoice(const std::string& window, const std::string& name, Point at) {
  // The third button of its name gets 2. If none has the old middle any more, the count ends past
  // the last one, and choose() then finds nothing to tap.
  size_t which = 0;
  for (const HXUIElement* button : buttonsOf(topWindow()->root())) {
    if (button->getName() != name) continue;
    if (Driver::middleOf(*button) == at) break;
    ++which;
  }
  auto& choices = choices_[window];
  // One choice is kept for each button name, and the newest goes to the end, so that choose()
  // repeats them in the order they were made.
  std::erase_if(choices, [&](const Choice& old) { return old.button == name; });
  choices.push_back({name, which});
}

void Walker::choose() {
  for (const Choice& choice : std::vector(choices_[topName()])) {
    // Buttons are gathered anew for each choice, as the tap before may have changed them. The
    // count rises only at buttons of the right name, so 2 passes over two of them and taps the
    // third.
    size_t which = 0;
    for (HXUIElement* button : topWindow() ? buttonsOf(topWindow()->root()) : std::vector<HXUIElement*>())
      if (button->getName() == choice.button && which++ == choice.which) {
        Driver::tap(Driver::middleOf(*button));
        run(1);
        break;
      }
  }
}
