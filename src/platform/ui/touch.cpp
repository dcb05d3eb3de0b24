#include "platform/ui/touch.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "core/error.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/widgets.h"

SCP_METHODS(HXUITouchLayer)

HXUITouchLayer::HXUITouchLayer() { setContentSize(Director::windowSize()); }

bool HXUITouchLayer::send(std::string_view event, Point at) {
  bool claimed = false;
  guarded([&] { claimed = handler_(event, at.x, at.y).truthy(); });
  return claimed;
}

namespace {
/// So far a finger may stray before it drags.
constexpr double dragDistance = 10;

struct Contact {
  Point began, last;
  // At most one of these has the finger.
  Weak<HXUITouchLayer> layer;
  Weak<HXUIElement> control;
  Weak<HXUIScrollContainer> dragged;
  Weak<HXUIWindow> besideWindow;
  std::vector<Weak<HXUIElement>> declined;  // layers that left it to what lies below them
};
std::map<int, Contact> contacts;

bool isModal(HXUIElement& element) {
  auto* window = HXUIWindow::scpTo(&element);
  return window && window->hasOutsideHandler();
}

using Elements = std::vector<Ref<HXUIElement>>;

void findBelow(HXUIElement& element, Point at, Elements& found) {
  if (!element.getVisible() || !element.getTouchEnable()) return;
  if (HXUIScrollContainer::scpTo(&element) && !element.containsWorldPoint(at)) return;  // cut off at its edge
  const auto& children = element.getChildren();
  auto child = children.rbegin();
  for (; child != children.rend() && (*child)->getZOrder() >= 0; ++child) findBelow(**child, at, found);
  if (element.takesTouches() && element.containsWorldPoint(at)) found.push_back(&element);
  for (; child != children.rend(); ++child) findBelow(**child, at, found);
  if (isModal(element)) found.push_back(&element);
}

/// All that might take a touch there, topmost first.
Elements allBelow(Point at) {
  Elements found;
  if (HXUIElement* scene = Director::runningScene()) findBelow(*scene, at, found);
  return found;
}

/// Whether that touch would still get to the element, or to something in it, if it began now. What has come
/// up since then keeps it away.
bool reaches(const Contact& contact, const HXUIElement& element) {
  const Elements below = allBelow(contact.began);
  const auto top = std::ranges::find_if(below, [&](const Ref<HXUIElement>& each) {
    return std::ranges::find(contact.declined, Weak(each)) == contact.declined.end();
  });
  const HXUIElement* at = top == below.end() ? nullptr : top->get();
  while (at && at != &element) at = at->getParentElement();
  return at;
}

/// A layer that was asked before it may have removed, hidden or locked it.
bool isOpenToTouches(const HXUIElement* element) {
  if (!element || !element->isRunning()) return false;
  for (; element; element = element->getParentElement())
    if (!element->getVisible() || !element->getTouchEnable()) return false;
  return true;
}

/// Null once it has left the scene: what was removed gets no touches any more.
template <class E>
Ref<E> inScene(const Weak<E>& element) {
  E* held = element.get();
  return held && held->isRunning() ? held : nullptr;
}

bool isHeld(const Contact& contact) {
  return inScene(contact.layer) || inScene(contact.control) || inScene(contact.dragged) ||
         inScene(contact.besideWindow);
}

/// The innermost list around the element that moves that way.
HXUIScrollContainer* listToDrag(HXUIElement* element, Point way) {
  bool sideways = std::abs(way.x) > std::abs(way.y);
  for (; element; element = element->getParentElement()) {
    auto* list = HXUIScrollContainer::scpTo(element);
    if (list && (sideways ? list->getEnableMoveHorizontal() : list->getEnableMoveVertical())) return list;
  }
  return nullptr;
}

void drag(HXUIScrollContainer& list, Point from, Point to) {
  list.dragBy(list.convertToNodeSpaceAuto(to) - list.convertToNodeSpaceAuto(from));
}
}  // namespace

void Touch::begin(int finger, Point at) {
  cancel(finger);
  if (HXUITextField* field = HXUITextField::active()) field->setActive(false);
  Contact contact;
  contact.began = contact.last = at;
  for (const auto& element : allBelow(at)) {
    if (!isOpenToTouches(element.get())) continue;
    if (auto* layer = HXUITouchLayer::scpTo(element.get())) {
      if (!layer->send("began", at)) {
        contact.declined.push_back(element);
        continue;
      }
      contact.layer = layer;
    } else if (element->takesTouches() && element->containsWorldPoint(at)) {
      contact.control = element;
      element->setPressed(true);
      element->callTouchHandler(HXUIElement::Touch::Begin);
    } else {
      contact.besideWindow = HXUIWindow::scpTo(element.get());
    }
    break;
  }
  contacts[finger] = std::move(contact);
}

void Touch::move(int finger, Point at) {
  auto found = contacts.find(finger);
  if (found == contacts.end()) return;
  Contact& contact = found->second;
  Point from = std::exchange(contact.last, at), way = at - contact.began;
  if (Ref<HXUITouchLayer> layer = inScene(contact.layer)) {
    layer->send("moved", at);
  } else if (Ref<HXUIScrollContainer> list = inScene(contact.dragged)) {
    drag(*list, from, at);
  } else if (HXUIElement* control = contact.control.get();
             control && std::hypot(way.x, way.y) > dragDistance) {
    HXUIScrollContainer* above = listToDrag(control, way);
    if (!above) return;
    control->setPressed(false);
    contact.control = nullptr;
    contact.dragged = above;
    drag(*above, from, at);
  }
}

void Touch::end(int finger, Point at) {
  move(finger, at);
  auto ended = contacts.extract(finger);
  if (!ended) return;
  const Contact& contact = ended.mapped();
  if (Ref<HXUITouchLayer> layer = inScene(contact.layer)) {
    layer->send("ended", at);
  } else if (Ref<HXUIScrollContainer> list = inScene(contact.dragged)) {
    list->dragEnded();
  } else if (Ref<HXUIElement> control = contact.control.get()) {
    control->setPressed(false);
    if (!control->containsWorldPoint(at) || !reaches(contact, *control)) return;
    for (auto& [other, touching] : contacts)  // several fingers on a button are one press
      if (touching.control == control.get()) touching.control = nullptr;
    control->tap();
  } else if (Ref<HXUIWindow> window = contact.besideWindow.get()) {
    if (reaches(contact, *window) && !window->isOnPanel(contact.began) && !window->isOnPanel(at))
      window->callOutsideHandler();
  }
}

void Touch::cancel(int finger) {
  auto ended = contacts.extract(finger);
  if (!ended) return;
  const Contact& contact = ended.mapped();
  if (Ref<HXUITouchLayer> layer = inScene(contact.layer)) layer->send("cancelled", contact.last);
  if (Ref<HXUIScrollContainer> list = inScene(contact.dragged)) list->dragEnded();
  if (Ref<HXUIElement> control = contact.control.get()) control->setPressed(false);
}

void Touch::offerTo(HXUITouchLayer& layer) {
  for (auto& [finger, contact] : contacts)
    if (!isHeld(contact) && layer.containsWorldPoint(contact.last) && reaches(contact, layer) &&
        layer.send("began", contact.last))
      return void(contact.layer = &layer);
}

void Touch::turnWheel(Point at, double notches) {
  constexpr double notch = 60;
  const Elements below = allBelow(at);
  if (below.empty()) return;
  for (const Point way : {Point{0, -notch * notches}, Point{notch * notches, 0}}) {
    const Ref<HXUIScrollContainer> list = listToDrag(below.front().get(), way);
    if (!list || HXUIPageContainer::scpTo(list.get())) continue;
    list->dragBy(way);
    return list->dragEnded();
  }
}

HXUIElement* Touch::controlAt(Point at) {
  const Elements below = allBelow(at);
  const auto isControl = [at](const Ref<HXUIElement>& element) {
    return !HXUITouchLayer::scpTo(element.get()) && !HXUIScrollContainer::scpTo(element.get()) &&
           element->takesTouches() && element->containsWorldPoint(at);
  };
  const auto found = std::ranges::find_if(below, isControl);
  return found == below.end() ? nullptr : found->get();
}

namespace {
void sendToFrame(int message, int key) {
  HXUIElement* scene = Director::runningScene();
  if (!scene) return;
  for (const auto& child : scene->getChildren()) {
    auto* frame = HXUIFrame::scpTo(child.get());
    if (!frame) continue;
    const Value args[] = {Value(frame), Value(message), Value(key), nil};
    if (frame->getEnableKeyboardHook()) frame->callNamed({"onKeyboardClicked", nullptr}, args);
    return;
  }
}
}  // namespace

void Keyboard::send(int message, int key) {
  HXUITextField* field = HXUITextField::active();
  if (field && message == keyDown && key == backspace) field->eraseCharacter();
  if (field && message == keyDown && (key == enter || key == escape)) field->setActive(false);
  // A key that was held when the typing began must still be let go.
  if (!field || message == keyUp || key == tab || key == enter) sendToFrame(message, key);
}

void Keyboard::type(std::string_view text) {
  if (HXUITextField* field = HXUITextField::active())
    field->type(text);
  else if (!text.empty())
    sendToFrame(character, static_cast<unsigned char>(text[0]));
}
