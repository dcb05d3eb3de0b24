// Small things that windows and scenes do with elements.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/ui/element.h"

class HXUIScrollContainer;

/// Remembers the children that its owner looked up by name. "btnBuy" below the root "WndShop" finds
/// "btnBuy_WndShop", else "btnBuy".
class ChildCache {
 public:
  /// Finds a child. Gives null when there is none.
  HXUIElement* find(const HXUIElement& parent, std::string_view name);
  /// Gives a child. One that is missing or of another kind is a script error.
  template <class T>
  T& get(const HXUIElement& parent, std::string_view name) {
    HXUIElement* found = find(parent, name);
    if (T* typed = dynamic_cast<T*>(found)) return *typed;
    missing(parent, name, found);
  }
  void reset() { entries_.clear(); }

 private:
  struct Entry {
    const HXUIElement* parent;
    std::string name;
    Weak<HXUIElement> child;
  };
  [[noreturn]] static void missing(const HXUIElement& parent, std::string_view name,
                                   const HXUIElement* found);
  std::vector<Entry> entries_;
};

struct MaskHoles {
  std::optional<Rect> touch = {};  // uncovered, and touches in it reach what lies below
  std::optional<Rect> shown = {};  // only uncovered
};

struct ActionStep {
  Callback work;
  double delay = 0;
};

namespace Util {
/// Makes a layer with a black veil over the whole screen, its first child, which keeps touches from what lies
/// below. The callback is called for each touch that it catches.
Ref<HXUIElement> createMaskLayer(double opacity = 150, const MaskHoles& holes = {}, Callback onTouch = {});
/// Runs each step its own delay after the call, at the earliest in the next frame. Ends all other actions of
/// the element; steps that wait end with it.
void CreateActionFunc(HXUIElement* element, const std::vector<ActionStep>& steps);
/// Gives an element's place {x, y} in fractions of the screen, as tutorial steps want it; nil without an
/// element.
Value getElementPos(const HXUIElement* element);
}  // namespace Util

struct StandardButtons {
  std::optional<bool> close = true, back = false, info = false;
};

namespace GlobalFunc {
/// Shows or hides "conCloseBtn", "conBackBtn" and "conInfoBtn"; one without a value stays as it is.
void setWndButtonStatus(const HXUIElement& root, const StandardButtons& buttons);
/// Lets a new cell or window part pop up in the next frame, unless a tutorial runs.
void doCellScaleEffect(HXUIElement& element, double seconds = 0.1);

/// Tells whether the account is a tester's, who skips talks, confirmations and long ways.
bool chkQuickGm();
constexpr double quickGmSpeed = 3.5;  // times the usual

/// Loads a changed layout while the game runs, from the writable directory or the package. It is meant for
/// developers.
void loadLocalFile(std::string_view name);
}  // namespace GlobalFunc
