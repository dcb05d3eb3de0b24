/*
 * Plays the part of the user: it looks up elements by name, sends touches and keys for one finger,
 * and runs frames until a given time has passed. Touches are sent at once, without a frame in
 * between; a caller that needs time to pass calls advance() itself.
 */
#include "platform/ui/driver.h"

#include "platform/ui/director.h"
#include "platform/ui/touch.h"

namespace {
constexpr int finger = 0;

const HXUIElement* topmost(const HXUIElement& in, std::string_view name) {
  const auto& children = in.getChildren();
  // Goes from the last drawn child to the first, and into each child before testing it, since
  // children lie above their parent. The root's own name isn't tested.
  for (auto child = children.rbegin(); child != children.rend(); ++child) {
    if (!(*child)->getVisible()) continue;
    if (const HXUIElement* found = topmost(**child, name)) return found;
    if ((*child)->getName() == name) return child->get();
  }
  return nullptr;
}
}  // namespace

void Driver::advance(double seconds, double frameLength) {
  // Repeated subtraction can leave a tiny remainder, which would otherwise cost one more frame.
  constexpr double rounding = 1e-6;
  for (double left = seconds; left > rounding; left -= frameLength)
    Director::frame(std::min(left, frameLength));
}

const HXUIElement* Driver::findShown(const HXUIElement& in, std::string_view name) {
  if (!in.getVisible()) return nullptr;
  if (in.getName() == name) return &in;
  for (const auto& child : in.getChildren())
    if (const HXUIElement* found = findShown(*child, name)) return found;
  return nullptr;
}

Point Driver::middleOf(const HXUIElement& element) {
  const Size size = element.getContentSize();
  return element.convertToWorldSpace({size.w / 2, size.h / 2});
}

void Driver::tap(Point at) {
  Touch::begin(finger, at);
  Touch::end(finger, at);
}

bool Driver::tap(std::string_view name) {
  const HXUIElement* scene = Director::runningScene();
  const HXUIElement* element = scene ? topmost(*scene, name) : nullptr;
  if (!element) return false;
  tap(middleOf(*element));
  return true;
}

void Driver::drag(Point from, Point to) {
  Touch::begin(finger, from);
  Touch::move(finger, from + (to - from) * 0.5);
  Touch::move(finger, to);
  Touch::end(finger, to);
}

void Driver::key(int code) {
  Keyboard::send(Keyboard::keyDown, code);
  Keyboard::send(Keyboard::keyUp, code);
}

void Driver::type(std::string_view text) { Keyboard::type(text); }
