// Base of windows, list cells and HUD pieces. Each is one class that brings the layout of its name to life;
// docs/windows.md shows how to write one.
#pragma once

#include <functional>

#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalDefine.h"
#include "Global/State/Poll.h"
#include "Global/Util/Timer.h"
#include "Global/View/UiHelper.h"
#include "core/error.h"
#include "platform/net/messageid.h"

/// A new view with its element, which nobody holds until it is added somewhere.
template <class V>
struct Built {
  Ref<HXUIElement> element;
  Ref<V> view;
  V* operator->() const { return view.get(); }
};

class Cell;
/// Makes a row's cell: newCell<CellGoods>.
using NewCell = Built<Cell> (*)();

/// What all of them share. Whatever a view starts through this class ends when it leaves the screen: its
/// reply handlers, schedule, actions and delayed work.
class View : public Bindable {
  SCP_CLASS(View, Bindable)

 public:
  /// Root of the layout; null once the view has left the screen.
  Weak<HXUIElement> m_root;

  /// Element of the layout, "btnBuy" for "btnBuy_WndShop". One that is missing or of another kind is a script
  /// error.
  template <class T = HXUIElement>
  T& child(std::string_view name) const {
    return m_children.get<T>(root(), name);
  }
  /// The same for one that the layout may lack: null.
  template <class T = HXUIElement>
  T* findChild(std::string_view name) const {
    HXUIElement* found = m_root ? m_children.find(root(), name) : nullptr;
    return dynamic_cast<T*>(found);
  }
  /// The root; a script error once the view has left the screen.
  HXUIElement& root() const;
  /// Builds the layout named like the class and binds the view to it; see UI_VIEW.
  Ref<HXUIElement> buildLayout();

  /// Text or number into a label of any kind, markup into a free text box or a free list. Nil: nothing.
  void setText(std::string_view name, const Value& text);
  /// Counts a label down to a time of Clock::seconds(), written by `format` (none: "mm:ss", with hours where
  /// there are some), and calls `ended` at zero. A later call for the same label takes its place.
  void showCountdown(std::string_view name, double deadline, std::function<void()> ended = {},
                     std::function<std::string(double secondsLeft)> format = {});
  void stopCountdown(std::string_view name);
  void show(std::string_view name, bool visible = true) { child(name).setVisible(visible); }

  void onEnter(HXUIElement& element) override;
  void onExit(HXUIElement& element) override;

 protected:
  /// The view has joined the scene: register for replies, draw what is known, send the first request.
  virtual void onOpen() {}
  /// It has left, and all that it started here has ended. Release what is yours alone.
  virtual void onClosed() {}

  /// The method gets every reply of that kind: regOne<&WndShop::parse_TRATE_BuyOk>(TRATE_BuyOk)
  template <auto handler>
  void regOne(MessageId message) {
    addReply(message, callback<handler>(this));
  }
  /// The same, and nobody else gets it any more: for a reply that only the asker may take.
  template <auto handler>
  void takeOne(MessageId message) {
    removeReplies(message);
    addReply(message, callback<handler>(this));
  }

  /// Sends a request: send(ProtocolDefine::TRATE_Buy, {{"nItemId", id}}). The loading tip shows until the
  /// reply unless the player need not wait for it.
  static void send(MessageId message, std::initializer_list<std::pair<Value, Value>> fields = {},
                   bool showLoading = true);

  /// Does the work so much later (0: in the next frame), unless the view has left the screen by then.
  template <class F>
  void after(double seconds, F work) {
    ::after(this, seconds, [this, work = std::move(work)] {
      if (m_root) work();
    });
  }

  /// Empties a table and fills it with a cell for each entry of a short list, one every few frames. Rows of
  /// an earlier call that are still to come don't come. `added` is told of each cell.
  void addRowsOneByOne(std::string_view table, const Ref<Table>& rows, NewCell newCell, double seconds = 0.08,
                       std::function<void(Cell&, int place)> added = {});
  /// Does work(0) to work(count - 1), one every so many seconds, the first in the next frame. A later call
  /// with the same element ends the earlier one.
  void oneByOne(std::string_view element, int count, double seconds, std::function<void(int place)> work);

  /// Whether the record of that name below the player's root has changed since the last call; see Poll.h.
  PollResult chkNeedUpdate(std::string_view record);
  /// False while the interval started by the last guarded tap of this view runs.
  bool chkClickInterval(double seconds = 0.5) { return Util::chkClickInterval(m_guard, seconds); }

  PollState m_seen;
  TouchGuard m_guard;

 private:
  void addReply(MessageId message, Callback handler);
  static void removeReplies(MessageId message);

  mutable ChildCache m_children;
  std::vector<std::pair<MessageId, Callback>> m_replies;
};

/// One row of a list.
class Cell : public View {
  SCP_CLASS(Cell, View)

 public:
  /// The window or cell that shows it, and its row's data.
  void setDataInfoCell(View* parent, const Value& data) {
    m_tParentNode = parent;
    m_tDataIn = data;
  }
  /// Draws the cell from its data. Called after it has joined the scene.
  virtual void updateUICell() {}

 protected:
  /// New cells pop up; one that should not, or does more, says so itself.
  void onOpen() override { GlobalFunc::doCellScaleEffect(root()); }
  /// parent<WndShop>(): null once the window is closed.
  template <class W>
  W* parent() const {
    return dynamic_cast<W*>(m_tParentNode.get());
  }

  /// The row's data as a record.
  Record& record() const;

  Weak<View> m_tParentNode;
  Value m_tDataIn;
};

template <class C>
Built<Cell> newCell() {
  auto [element, cell] = C::createElement();
  return {element, cell};
}

/// In the class of a list cell or HUD piece: UI_VIEW(CellGoods, Cell). Whoever makes one places it:
///   auto [element, cell] = CellGoods::createElement(...);   with the constructor's arguments
#define UI_VIEW(Self, Base)                                \
  SCP_CLASS(Self, Base)                                    \
 public:                                                   \
  template <class... A>                                    \
  static Built<Self> createElement(A&&... args) {          \
    Ref<Self> view = make<Self>(std::forward<A>(args)...); \
    return {view->buildLayout(), view};                    \
  }                                                        \
                                                           \
 private:

/// Where a panel comes from or goes to, in fractions of its parent.
struct Fly {
  Point place;
  double seconds = 0.2;
};

/// What lies over what in the window layer: higher is on top.
namespace Order {
constexpr int window = 0, loadingTip = 100, talk = 150, box = 200, topBox = 300, notice = 400;
}

/// What a window has in common with others, said once in its constructor.
struct WindowStyle {
  /// What it hides while it is open.
  Cover cover = Cover::Nothing;
  /// Standard buttons to set; none: as the layout has them.
  std::optional<StandardButtons> buttons =
      cover == Cover::Scene ? std::optional(StandardButtons{}) : std::nullopt;
  /// A tap outside closes the window from so many seconds after opening on; none: never.
  std::optional<double> closeAfter = 0.4;
  /// Heard when it is closed; empty: nothing.
  std::string_view closeSound = GlobalDefine::tAudioDefine::CURRENT_CLOSE;
  /// The element that flies in and out.
  std::string_view panel = {};
  std::optional<Fly> flyIn = {}, flyOut = {};
  int order = Order::window;
};

/// What other code may do to a window that may be open.
enum class OutSide { close, hide, show, showForce };

class Window : public View {
  SCP_CLASS(Window, View)

 public:
  explicit Window(const WindowStyle& style = {}) : m_style(style) {}

  /// Close button, with its sound and guard against double taps.
  virtual void onClose();
  /// Back button, for a window that shows it. It closes, unless the window leads somewhere else.
  virtual void onBack() { onClose(); }
  /// Tap outside the panel.
  virtual void onClickOut();
  /// Info button, for a window that shows it.
  virtual void onInfo() {}
  /// Flies out if it does so, then leaves.
  virtual void close();
  /// Leaves at once.
  void remove();

  void onEnter(HXUIElement& element) override;
  void onExit(HXUIElement& element) override;

  /// Where open windows of the class stand, null while no scene runs. A class that lives elsewhere declares
  /// its own.
  static HXUIElement* layer() { return getRunningFrame() ? &GlobalFunc::getWndParentNode() : nullptr; }

 protected:
  /// While it leaves: whether its scene goes on without it.
  bool sceneStays() const;
  /// The entrance effect has ended, or there is none.
  virtual void onEntered() {}

  static Window* findOpen(const HXUIElement* layer, std::string_view name);
  static void add(const Ref<HXUIElement>& element, const Window& window, HXUIElement* layer);
  /// Does it to the open window; true when there is none and it must be opened.
  static bool deal(Window* open, OutSide kind);
  template <class W>
  static void openFromOutSide() {
    if constexpr (requires { W::onOpenWnd(); })
      W::onOpenWnd();
    else if constexpr (std::is_default_constructible_v<W>)
      W::open();
    else
      fail(std::string(W::staticClass().name) + " needs data to be opened with");
  }

 private:
  void playEntrance();

  WindowStyle m_style;
  TouchGuard m_closeGuard;    // no other button keeps the window from closing
  Weak<HXUIElement> m_frame;  // scene in which it was opened
};

/// In the class of a window: UI_WINDOW(WndShop, Window). Gives
///   WndShop::open(...)         builds the window from its constructor's arguments and puts it on the screen
///   WndShop::instance()        the open one, or null
///   WndShop::isExist(), isClosed()
///   WndShop::dealOutSide(OutSide::close)
///   WndShop::getPosition("btnBuy")   for tutorial steps: {x, y} in fractions of the screen, or nil
#define UI_WINDOW(Self, Base)                                                        \
  UI_VIEW(Self, Base)                                                                \
 public:                                                                             \
  template <class... A>                                                              \
  static Self* open(A&&... args) {                                                   \
    auto [element, window] = createElement(std::forward<A>(args)...);                \
    Window::add(element, *window, Self::layer());                                    \
    return window.get();                                                             \
  }                                                                                  \
  static Self* instance() {                                                          \
    return dynamic_cast<Self*>(Window::findOpen(Self::layer(), staticClass().name)); \
  }                                                                                  \
  static bool isExist() { return instance() != nullptr; }                            \
  static bool isClosed() { return instance() == nullptr; }                           \
  static void dealOutSide(OutSide kind) {                                            \
    if (Window::deal(instance(), kind)) Window::openFromOutSide<Self>();             \
  }                                                                                  \
  static Value getPosition(std::string_view name) {                                  \
    Self* window = instance();                                                       \
    return window ? Util::getElementPos(window->findChild(name)) : nil;              \
  }                                                                                  \
                                                                                     \
 private:
