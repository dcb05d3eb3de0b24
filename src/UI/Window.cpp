/*
 * Runs the life of everything shown on the screen, from building the layout to cleaning up.
 * Entering the scene sets the root and calls onOpen; leaving it ends actions, schedule and reply
 * handlers, calls onClosed and clears the root, which is how later work tells that the view is
 * gone. Countdowns and row-by-row filling hang on unseen child elements and so end with the
 * element they belong to. Windows add entrance and exit effects, guards against hasty taps, and
 * the start of queued pop-ups once they have left.
 */
#include "UI/Window.h"

#include <algorithm>

#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Tables.h"
#include "Global/Util/Timer.h"
#include "Global/View/WinAction.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"

namespace {
/// Repeats work for an element, as an unseen child of it: it needs none of the game's few timer jobs, and
/// ends with the element.
class Pulse : public Bindable {
  SCP_CLASS(Pulse, Bindable)

 public:
  /// In the next frame, then every so many seconds while the work gives true. It ends the element's last one.
  static void start(HXUIElement& owner, double seconds, std::function<bool()> work) {
    // An element has at most one pulse. A countdown and a oneByOne on the same element would
    // therefore end each other.
    stop(owner);
    auto element = make<HXUIElement>();
    element->setName(staticClass().name);
    element->setScpObjectIndex(make<Pulse>(*element, seconds, std::move(work)).get());
    owner.addChild(element);
    element->enableSchedule("onTick");
  }
  static void stop(HXUIElement& owner) {
    // The loop must be left right after the removal, since that changes the very list it walks
    // through.
    for (const auto& element : owner.getChildren())
      if (boundTo<Pulse>(element.get())) return element->removeFromParentAndCleanup();
  }

  Pulse(HXUIElement& element, double seconds, std::function<bool()> work)
      : m_element(element), m_seconds(seconds), m_work(std::move(work)) {}

 private:
  void onTick(HXUIElement&, double passed) {
    m_wait -= passed;
    if (m_wait > 0) return;
    // A small delay is made up for: at 0.2 seconds, a tick that comes 0.05 late leaves a wait of
    // 0.15. After a long stall the wait is 0, so missed rounds aren't run in a burst.
    m_wait = std::max(0.0, m_wait + m_seconds);
    // Stays false when the work fails, so a broken job ends instead of failing again in every
    // round.
    bool goesOn = false;
    guarded([&] { goesOn = m_work(); });
    // Nothing may follow this, as the pulse can go with its element.
    if (!goesOn) m_element.removeFromParentAndCleanup();
  }

  HXUIElement& m_element;
  double m_seconds, m_wait = 0;
  std::function<bool()> m_work;
};
SCP_METHODS(Pulse, onTick)
}  // namespace

// ---- views

SCP_METHODS(View)
SCP_METHODS(Cell)

HXUIElement& View::root() const {
  // Code that may run after the view has left must test m_root first, as ask and remove do.
  HXUIElement* element = m_root.get();
  if (!element) fail(std::string(className()) + ": has left the screen");
  return *element;
}

// The view holds its root only weakly, so the result must be kept by the caller. The root is set
// here already, which lets child() work before the element joins a scene; onEnter sets it again.
Ref<HXUIElement> View::buildLayout() {
  Ref<HXUIElement> element = HXUISystem::createElement(className());
  check(bool(element), std::string(className()) + ": its layout is missing");
  HXUISystem::checkHandlers(className(), *this);
  element->setScpObjectIndex(this);
  m_root = element;
  return element;
}

// One text box as wide as the list replaces all that was in it.
static void fillWithText(HXUIFreeListContainer& list, const std::string& markup) {
  auto text = HXUIFreeTextBox::create(list.getContentSize().w);
  text->setShowText(markup);
  list.removeAll();
  list.pushBack(text);
  list.update();
}

// Label, text box and list each take text in their own way, so the element's kind is tried in
// turn.
void View::setText(std::string_view name, const Value& text) {
  HXUIElement& element = child(name);
  const std::string shown = text.isNil() ? "" : text.toText();
  if (auto* label = HXUILabel::scpTo(&element))
    label->setText(shown);
  else if (auto* box = HXUIFreeTextBox::scpTo(&element))
    box->setShowText(shown);
  else if (auto* list = HXUIFreeListContainer::scpTo(&element))
    fillWithText(*list, shown);
  else
    fail(std::string(className()) + ": element '" + std::string(name) + "' shows no text");
}

// The time left is worked out from the clock at each drawing, so slow frames don't make it drift.
// Five drawings a second keep the shown second close to the true one. The name is copied because
// the caller's text may be gone by the next tick.
void View::showCountdown(std::string_view name, double deadline, std::function<void()> ended,
                         std::function<std::string(double)> format) {
  auto draw = [=, this, name = std::string(name)] {
    const double left = std::max(0.0, deadline - static_cast<double>(Clock::seconds()));
    setText(name, format ? format(left) : Util::chgTimeFormat(left));
    return left > 0;
  };
  draw();
  // Even for a deadline that has passed, `ended` isn't called within this call but in the first
  // tick, so the caller can finish its own drawing first.
  Pulse::start(child(name), 0.2, [=] {
    if (draw()) return true;
    if (ended) ended();
    return false;
  });
}

void View::stopCountdown(std::string_view name) { Pulse::stop(child(name)); }

void View::oneByOne(std::string_view element, int count, double seconds, std::function<void(int)> work) {
  // Comes before the test of the count, so that a call with 0 also ends an earlier run.
  Pulse::stop(child(element));
  if (count < 1) return;
  Pulse::start(child(element), seconds, [count, work = std::move(work), place = 0]() mutable {
    work(place);
    // With a count of 3 the work gets 0, 1 and 2; after 2 the test fails and the pulse ends.
    return ++place < count;
  });
}

void View::addRowsOneByOne(std::string_view table, const Ref<Table>& rows, NewCell newCell, double seconds,
                           std::function<void(Cell&, int)> added) {
  // The entries are collected now because the cells are made over later frames, when the table may
  // have changed. Without a table of rows, the list is just emptied.
  std::vector<Value> data;
  if (rows)
    for (const auto& [key, row] : *rows) data.push_back(row);
  auto& shown = child<HXUITableContainer>(table);
  shown.cleanTable();
  oneByOne(table, static_cast<int>(data.size()), seconds, [=, this, &shown](int place) {
    auto [element, cell] = newCell();
    element->setTag(place);
    // The data are set before the cell joins the table, so its onOpen can use them already; the
    // drawing waits until it has joined.
    cell->setDataInfoCell(this, data[place]);
    shown.setCellElement(element);
    cell->updateUICell();
    if (added) added(*cell, place);
  });
}

// The root comes first, since onOpen reaches its elements through it.
void View::onEnter(HXUIElement& element) {
  m_root = &element;
  onOpen();
}

// The order matters: replies end before onClosed, so none arrives at a view that is shutting down,
// while the root is still there for onClosed to use. A failure in onClosed is contained, so the
// root is cleared all the same.
void View::onExit(HXUIElement& element) {
  element.stopAllActions();
  element.disableSchedule();
  for (const auto& [message, handler] : m_replies) ProtocolProcessorCommon::unregOne(message, handler);
  m_replies.clear();
  guarded([&] { onClosed(); });
  m_root = nullptr;
}

// The handler is kept along with its message because onExit needs both to take it back.
void View::addReply(MessageId message, Callback handler) {
  ProtocolProcessorCommon::regOne(message, handler);
  m_replies.emplace_back(message, std::move(handler));
}

void View::send(MessageId message, std::initializer_list<std::pair<Value, Value>> fields, bool showLoading) {
  ProtocolProcessorCommon::sendRequest(
      {.message = message, .fields = table(fields), .showLoading = showLoading, .view = this});
}

void View::ask(MessageId message, std::initializer_list<std::pair<Value, Value>> fields,
               std::function<void(Table&)> answered) {
  // The view object may live on after leaving the screen, so the root is tested when the reply
  // comes.
  auto unlessGone = [this, answered = std::move(answered)](Table& reply) {
    if (m_root) answered(reply);
  };
  ProtocolProcessorCommon::ask(message, table(fields), callback(this, std::move(unlessGone)));
}

PollResult View::chkNeedUpdate(std::string_view record) {
  return Util::chkNeedUpdate(record, m_seen, findPlayerRecord("PlayerInfo"));
}

Record& Cell::record() const {
  Record* record = Record::from(m_tDataIn);
  check(record, std::string(className()) + ": its data are no record");
  return *record;
}

// ---- windows

SCP_METHODS(Window, onClose, onBack, onClickOut, onInfo)

void Window::add(const Ref<HXUIElement>& element, const Window& window, HXUIElement* layer) {
  check(layer, element->getName() + ": no scene runs in which it could open");
  element->setShowAll(true);
  layer->addChild(element, window.m_style.order);
}

/// The topmost one, should several be open.
Window* Window::findOpen(const HXUIElement* layer, std::string_view name) {
  if (!layer) return nullptr;
  const auto& open = layer->getChildren();
  for (auto element = open.rbegin(); element != open.rend(); ++element)
    if ((*element)->getName() == name) return boundTo<Window>(element->get());
  return nullptr;
}

// With no window open, only showForce asks for one. An open window is made visible by it, not
// rebuilt, and close skips the exit effect.
bool Window::deal(Window* open, OutSide kind) {
  if (!open) return kind == OutSide::showForce;
  if (kind == OutSide::close)
    open->remove();
  else
    open->root().setVisible(kind != OutSide::hide);
  return false;
}

void Window::onEnter(HXUIElement& element) {
  // Noted before onOpen runs, because that may close the window, and onExit then compares the
  // scenes.
  m_frame = getRunningFrame();
  // Has its counterpart in onExit, with the same cover.
  GlobalFunc::setOpenWndOptimize(true, m_style.cover);
  if (m_style.closeAfter) Util::setCanClose(m_guard, *m_style.closeAfter);
  try {
    View::onEnter(element);
    // There is nothing to fly in when onOpen has closed the window.
    if (m_root) playEntrance();
  } catch (...) {
    // Half a window can't be used or closed, and what waits for its end would wait for ever.
    element.removeFromParentAndCleanup();
    throw;
  }
}

void Window::playEntrance() {
  if (m_style.buttons) GlobalFunc::setWndButtonStatus(root(), *m_style.buttons);
  // Without an effect, onEntered runs at once, still within onEnter.
  if (!m_style.flyIn) return onEntered();
  WinAction::FlyEffectInWithSprite(child(m_style.panel), m_style.flyIn->place, {0.5, 0.5},
                                   m_style.flyIn->seconds, 0, callback(this, [this] { onEntered(); }));
}

// The scene is held weakly, so one that is gone gives false, just like one that has been replaced.
bool Window::sceneStays() const { return m_frame && m_frame == getRunningFrame(); }

void Window::onExit(HXUIElement& element) {
  View::onExit(element);
  GlobalFunc::setOpenWndOptimize(false, m_style.cover);
  // What was queued behind the window shows now. A window that leaves with its whole scene lets nothing in;
  // in a battle only one that covered the scene does, since the battle's result decides when its pop-ups
  // come.
  if (sceneStays() && (m_style.cover != Cover::Nothing || GlobalFunc::isSceneRunning("SceneTown")))
    GlobalFuncOrder::startRecordSpecial();
}

void Window::onClose() {
  if (!m_style.closeSound.empty()) AudioMgr::playEffectMusic(m_style.closeSound, false);
  if (Util::chkClickInterval(m_closeGuard, 0.5)) close();
}

void Window::onClickOut() {
  // While a click interval runs, onClose would refuse.
  if (m_closeGuard.m_nHaveClickTime > Util::getClockTime()) return;
  // With the usual 0.4 seconds, a tap at 0.3 after opening does nothing and one at 0.5 closes the
  // window. This keeps the tap that opened it from closing it too.
  if (!Util::chkCanClose(m_guard)) return;
  Util::setCanClose(m_guard, 0.5);  // onClose may refuse for now; then a later tap closes the window
  onClose();
}

// With an exit effect the window stays on the screen until the effect has ended; onExit runs only
// then.
void Window::close() {
  if (!m_style.flyOut) return remove();
  WinAction::FlyEffectOutWithSprite(child(m_style.panel), m_style.flyOut->place, m_style.flyOut->seconds, 0,
                                    callback(this, [this] { remove(); }));
}

void Window::remove() {
  // The window may have left already, for instance with its scene during the exit effect.
  if (m_root) m_root->removeFromParentAndCleanup();
}
