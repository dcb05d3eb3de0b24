// Base of windows, list cells and HUD pieces. Each is one class that controls the layout of the same name;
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

/// A new view and its root element. The caller must add the element to a parent to keep it alive.
template <class V>
struct Built {
  Ref<HXUIElement> element;
  Ref<V> view;
  V* operator->() const { return view.get(); }
};

class Cell;
/// Makes a row's cell: newCell<CellGoods>.
using NewCell = Built<Cell> (*)();

/// The base of windows, cells and HUD pieces. Whatever a view starts through this class ends when it leaves
/// the screen: its reply handlers, schedule, actions and delayed work.
class View : public Bindable {
  SCP_CLASS(View, Bindable)

 public:
  /// Root of the layout; null once the view has left the screen.
  Weak<HXUIElement> m_root;

  /// Gives an element of the layout, "btnBuy" for "btnBuy_WndShop". One that is missing or of another kind is
  /// a script error.
  template <class T = HXUIElement>
  T& child(std::string_view name) const {
    return m_children.get<T>(root(), name);
  }
  /// Finds an element that the layout may lack. Gives null when it does.
  template <class T = HXUIElement>
  T* findChild(std::string_view name) const {
    HXUIElement* found = m_root ? m_children.find(root(), name) : nullptr;
    return dynamic_cast<T*>(found);
  }
  /// Gives the root element. It is a script error once the view has left the screen.
  HXUIElement& root() const;
  /// Builds the layout named like the class and binds the view to it; see UI_VIEW.
  Ref<HXUIElement> buildLayout();

  /// Shows a text or number in a label of any kind, or markup in a free text box or free list. Nil clears it.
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
  /// Is called when the view has joined the scene. Here, register for replies, draw what is known, send the
  /// first request.
  virtual void onOpen() {}
  /// Is called when the view has left the scene. Its handlers and timers have ended already.
  virtual void onClosed() {}

  /// Registers a method for every reply of that kind: regOne<&WndShop::parse_TRATE_BuyOk>(TRATE_BuyOk)
  template <auto handler>
  void regOne(MessageId message) {
    addReply(message, callback<handler>(this));
  }
  /// Sends a request: send(ProtocolDefine::TRATE_Buy, {{"nItemId", id}}). The loading tip shows until the
  /// reply unless the player need not wait for it.
  void send(MessageId message, std::initializer_list<std::pair<Value, Value>> fields = {},
            bool showLoading = true);

  /// Sends a request whose reply doesn't say what it answers. It goes to the work, unless the view has left
  /// the screen by then: ask(ProtocolDefine::TRATE_Buy, {{"nItemId", id}}, [this, id](Table& reply) { ... });
  void ask(MessageId message, std::initializer_list<std::pair<Value, Value>> fields,
           std::function<void(Table& reply)> answered);

  /// Runs the work after a delay (0: in the next frame), unless the view has left the screen by then.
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

  /// Tells whether the record of that name below the player's root has changed since the last call; see
  /// Poll.h.
  PollResult chkNeedUpdate(std::string_view record);
  /// Guards against double taps: gives false while the interval since this view's last guarded tap is
  /// running.
  bool chkClickInterval(double seconds = 0.5) { return Util::chkClickInterval(m_guard, seconds); }

  PollState m_seen;
  TouchGuard m_guard;

 private:
  void addReply(MessageId message, Callback handler);

  mutable ChildCache m_children;
  std::vector<std::pair<MessageId, Callback>> m_replies;
};

/// The view of one row of a list.
class Cell : public View {
  SCP_CLASS(Cell, View)

 public:
  /// Sets the window or cell that shows this cell, and its row's data.
  void setDataInfoCell(View* parent, const Value& data) {
    m_tParentNode = parent;
    m_tDataIn = data;
  }
  /// Draws the cell from its data. Called after it has joined the scene.
  virtual void updateUICell() {}

 protected:
  /// Plays the pop-up effect of a new cell. Override it for another effect or none.
  void onOpen() override { GlobalFunc::doCellScaleEffect(root()); }
  /// Gives the view that shows this cell: parent<WndShop>(). It is null once that is closed.
  template <class W>
  W* parent() const {
    return dynamic_cast<W*>(m_tParentNode.get());
  }

  /// Gives the row's data as a record.
  Record& record() const;

  Weak<View> m_tParentNode;
  Value m_tDataIn;
};

template <class C>
Built<Cell> newCell() {
  auto [element, cell] = C::createElement();
  return {element, cell};
}

/// Declares a list cell or HUD piece: UI_VIEW(CellGoods, Cell). The caller of createElement adds it:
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

/// The drawing orders in the window layer; higher is on top.
namespace Order {
constexpr int window = 0, loadingTip = 100, talk = 150, box = 200, topBox = 300, lastBox = 350, notice = 400;
}

/// The standard behaviour of a window, given to its constructor.
struct WindowStyle {
  /// What the window hides while it is open.
  Cover cover = Cover::Nothing;
  /// Standard buttons to set; none: as the layout has them.
  std::optional<StandardButtons> buttons =
      cover == Cover::Scene ? std::optional(StandardButtons{}) : std::nullopt;
  /// A tap outside closes the window from so many seconds after opening on; none: never.
  std::optional<double> closeAfter = 0.4;
  /// The sound of closing; empty for none.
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

  /// Handles the close button: plays its sound, ignores double taps, and closes the window.
  virtual void onClose();
  /// Handles the back button. It closes the window, unless overridden to lead elsewhere.
  virtual void onBack() { onClose(); }
  /// Handles a tap outside the panel.
  virtual void onClickOut();
  /// Handles the info button.
  virtual void onInfo() {}
  /// Closes the window, after its exit effect if it has one.
  virtual void close();
  /// Removes the window at once, without an effect.
  void remove();

  void onEnter(HXUIElement& element) override;
  void onExit(HXUIElement& element) override;

  /// Gives the parent element of this class's windows, or null while no scene runs. A class with another
  /// parent declares its own layer().
  static HXUIElement* layer() { return getRunningFrame() ? &GlobalFunc::getWndParentNode() : nullptr; }

 protected:
  /// Tells a closing window whether its scene goes on, rather than being left as a whole.
  bool sceneStays() const;
  /// Is called when the entrance effect has ended, or on opening when there is none.
  virtual void onEntered() {}

  static Window* findOpen(const HXUIElement* layer, std::string_view name);
  static void add(const Ref<HXUIElement>& element, const Window& window, HXUIElement* layer);
  /// Closes, hides or shows the open window. Gives true when none is open and one must be opened.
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

/// Declares a window class: UI_WINDOW(WndShop, Window). It adds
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
