#include "UI/Teach/CellTeach.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "UI/PopUp.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/teachData.h"
#include "UI/TownHud/CellMainMenu.h"
#include "UI/WindowKeys.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellTeach, onTick)

namespace {
/// A step that leaves the player nothing to tap ends after so many seconds.
constexpr double patience = 15;
/// One whose target doesn't come keeps touches away only for so long.
constexpr double maskWithoutTarget = 2;
/// One whose target does nothing, for lack of stamina perhaps, ends with so many taps on it.
constexpr int mostTaps = 3;

Weak<CellTeach> running;

OFFER(CellTeach, openWnd, nextTeach, closeTeach, parseXMLData)

int groupOf(const std::string& step) {
  int group = 0;
  std::from_chars(step.data(), step.data() + step.size(), group);
  return group;
}

Value middleOfShown(std::string_view name) {
  const HXUIElement* element = Driver::findShown(GlobalFunc::getWndParentNode(), name);
  return element ? CellTeach::middleOf(*element) : nil;
}
}  // namespace

// ---- the chain

void CellTeach::parseXMLData() { teachData::getTable(); }

void CellTeach::openWnd(std::string_view step, const Value& stepData, const Value& weak) {
  if (running) running->root().removeFromParentAndCleanup();
  if (PopUp::unattended) return;
  auto [element, overlay] = createElement(stepData, weak);
  GlobalFunc::getTeachControlParentNode().addChild(element);
  overlay->showStep(std::string(step));
}

void CellTeach::nextTeach() {
  if (running) running->next();
}

void CellTeach::closeTeach() {
  if (running) running->end();
}

Value CellTeach::middleOf(const HXUIElement& element) {
  const Size size = element.getContentSize(), screen = Director::windowSize();
  const Point middle = element.convertToWorldSpace({size.w / 2, size.h / 2});
  return list({middle.x / screen.w, middle.y / screen.h});
}

std::string CellTeach::currentStep() { return running ? running->m_step->m_sStep : ""; }

std::optional<Point> CellTeach::pointedAt() {
  if (!running || !running->m_target || !running->m_step->m_bArmature || running->isInterrupted()) return {};
  const HXUIElement& finger = running->child("imgHand");
  const Size size = finger.getContentSize();
  constexpr double tip = 0.9;  // of the picture's width and height
  return finger.convertToWorldSpace({tip * size.w, tip * size.h});
}

bool CellTeach::keepsFingersAway() { return running && running->root().getVisible() && !running->isWeak(); }

void CellTeach::onOpen() {
  running = this;
  child<HXUITouchLayer>("touch").setSingleTouchHandler(callback<&CellTeach::onTouch>(this));
}

void CellTeach::onClosed() {
  running = nullptr;
  GlobalData.m_tTeach.m_bTeach = false;
  GlobalData.m_tTeach.m_nCurStep.reset();
}

void CellTeach::next() {
  if (isLock()) return;
  if (m_step->m_sNextStep.empty())
    end();
  else
    showStep(m_step->m_sNextStep);
}

/// Pop-ups of the town that were held back for the tutorial go on.
void CellTeach::end() {
  root().removeFromParentAndCleanup();
  GlobalFuncOrder::startRecord(false);
}

void CellTeach::showStep(std::string name) {
  m_step = firstNeeded(std::move(name));
  if (!m_step) return end();
  GlobalData.m_tTeach.m_bTeach = true;
  GlobalData.m_tTeach.m_nCurStep = groupOf(m_step->m_sStep);
  m_before = PopUp::top();
  m_windowBefore = WindowKeys::topWindow();
  m_taps = 0;
  if (!m_step->m_sBtnName.empty()) CellMainMenu::keepPush(true);  // folded, it hides the button
  m_idle = 0;
  if (m_step->m_nMusicPlayCount > 1)
    AudioMgr::playEffectMusicEx(m_step->m_sMusic, m_step->m_nMusicPlayCount, 2);
  else if (!m_step->m_sMusic.empty())
    AudioMgr::playEffectMusic(m_step->m_sMusic, false);
  root().setShowAll(m_step->m_nType == 1);
  darken();
  root().enableSchedule("onTick");
  onTick(root(), 0);
}

/// Null when the chain has no step that must be shown.
const TeachStep* CellTeach::firstNeeded(std::string name) const {
  const teachData::Steps& steps = teachData::getTable();
  for (size_t tried = 0; tried <= steps.size(); ++tried) {  // steps may skip in a circle
    auto found = steps.find(name);
    if (found == steps.end()) return nullptr;
    const TeachStep& step = found->second;
    const Value skip = step.m_sSkipFunc.empty() ? nil : Modules::tell(step.m_sSkipFunc, dataOf(step));
    if (!skip.truthy()) return &step;
    name = skip.isText() ? skip.toText() : step.m_sNextStep;
  }
  return nullptr;
}

Value CellTeach::dataOf(const TeachStep& step) const { return m_data.isTable() ? m_data[step.m_sStep] : nil; }

// ---- one step

bool CellTeach::isLock() const { return m_step->m_sNextStep == m_step->m_sStep; }

bool CellTeach::hasWindowOpened() const {
  const Window* window = WindowKeys::topWindow();
  return window && window != m_windowBefore.get();
}

bool CellTeach::isWeak() const {
  const bool weak = m_weak.isNil() ? m_step->m_bWeak : m_weak.truthy();
  return weak && !m_step->m_bKeep && !GlobalData.m_tTeach.m_bKeep;
}

/// Message boxes and talks that came up after the step must be answered first.
bool CellTeach::isInterrupted() const {
  const PopUp* box = PopUp::top();
  const bool holdsTarget =
      box && !m_step->m_sElement.empty() && Driver::findShown(box->root(), m_step->m_sElement);
  return (box && box != m_before.get() && !holdsTarget) || Tips::isBoxShown() || WndTalking::isExist();
}

std::optional<Point> CellTeach::findTarget() const {
  const Size screen = Director::windowSize();
  const TeachStep& step = *m_step;
  if (step.m_sGetPosFunc.empty() && step.m_sBtnName.empty() && step.m_sElement.empty())
    return Point{step.m_nPassPositionX * screen.w, step.m_nPassPositionY * screen.h};
  const Value place = !step.m_sElement.empty()  ? middleOfShown(step.m_sElement)
                      : step.m_sBtnName.empty() ? Modules::tell(step.m_sGetPosFunc, dataOf(step))
                                                : CellMainMenu::getPositionByKeyOut(step.m_sBtnName);
  if (!place.isTable()) return {};
  return root().convertToNodeSpaceAuto({place[1].numberOr(0) * screen.w, place[2].numberOr(0) * screen.h});
}

void CellTeach::onTick(HXUIElement&, double seconds) {
  if (isLock() && (!GlobalData.m_bTaskGuide || hasWindowOpened())) return end();
  m_target = findTarget();
  m_idle = m_target && !isLock() && m_step->m_nPassSizeX > 0 ? 0 : m_idle + seconds;
  if (m_idle > patience) return end();
  const bool hasLostTarget = !m_target && m_idle > maskWithoutTarget;
  root().setVisible(!isInterrupted() && !hasLostTarget);  // hidden, it lets touches through
  draw();
}

bool CellTeach::onTouch(std::string_view event, double x, double y) {
  if (event != "began") return false;
  if (isInTapArea(root().convertToNodeSpaceAuto({x, y}))) {
    // Mostly the window that the tap opens goes on with the chain.
    if (m_step->m_sNextStep.empty() || m_step->m_bGoesOnByTap)
      next();
    else if (++m_taps == mostTaps && !isLock())
      end();
    return false;
  }
  return !isWeak();
}

/// Whatever the step's size, a target reacts on the whole of what looks like it. A large element is not the
/// target but lies behind it.
bool CellTeach::isInTapArea(Point own) const {
  if (!m_target || m_step->m_nPassSizeX <= 0) return false;
  const HXUIElement* control = Touch::controlAt(root().convertToWorldSpace(*m_target));
  if (control && control->getContentSize().h < Director::windowSize().h / 2 &&
      control->containsWorldPoint(root().convertToWorldSpace(own)))
    return true;
  const double x = std::abs(own.x - m_target->x) / (m_step->m_nPassSizeX / 2);
  const double y = std::abs(own.y - m_target->y) / (m_step->m_nPassSizeY / 2);
  return m_step->m_bCircle ? std::hypot(x, y) <= 1 : x <= 1 && y <= 1;
}

// ---- the look

/// The finger keeps the distance to the target that the step gives it, and comes from the other side where it
/// would leave the screen.
void CellTeach::draw() {
  const TeachStep& step = *m_step;
  const Size screen = Director::windowSize();
  show("imgFinger", m_target && step.m_bArmature);
  show("conTip", m_target && !step.m_sTextTip.empty());
  if (m_hole) m_hole->setVisible(m_target.has_value());
  if (!m_target) return;
  if (m_hole)
    m_hole->setPosition(child("conDark").convertToNodeSpaceAuto(root().convertToWorldSpace(*m_target)));
  HXUIElement& hand = child("imgFinger");
  const double reach = hand.getContentSize().w / 2;
  const Point away{(step.m_nArmaturePositionX - step.m_nPassPositionX) * screen.w,
                   (step.m_nArmaturePositionY - step.m_nPassPositionY) * screen.h};
  const Point corner = visibleCorners().first;
  const Point side{m_target->x + away.x - reach < corner.x ? -1.0 : 1,
                   m_target->y + away.y - reach < corner.y ? -1.0 : 1};
  hand.setPosition(*m_target + Point{away.x * side.x, away.y * side.y});
  hand.setScaleX(step.m_nArmatureScaleX * side.x);
  hand.setScaleY(step.m_nArmatureScaleY * side.y);
  if (!step.m_sTextTip.empty())
    placeTip(step.m_bArmature ? std::abs(away.y) + reach : 0, away.y * side.y < 0);
}

std::pair<Point, Point> CellTeach::visibleCorners() const {
  const Rect seen = Director::visiblePart();
  return {root().convertToNodeSpaceAuto({seen.x, seen.y}),
          root().convertToNodeSpaceAuto({seen.x + seen.w, seen.y + seen.h})};
}

/// The bubble keeps clear of the tap area and the finger, on the side towards the screen's middle, and within
/// the screen.
void CellTeach::placeTip(double fingerReach, bool isFingerBelow) {
  constexpr double margin = 12, padding = 50;
  const auto [low, high] = visibleCorners();
  setText("txtTip", m_step->m_sTextTip);
  HXUIElement& tip = child("conTip");
  const Size size{child("txtTip").getContentSize().w + padding, tip.getContentSize().h};
  tip.setContentSize(size);
  child("imgTip").setContentSize(size);
  for (auto part : {"txtTip", "imgTip"}) child(part).setRelativePosition({0.5, 0.5});

  const bool isBelow = m_target->y > (low.y + high.y) / 2;
  const double taken = std::max(m_step->m_nPassSizeY / 2, isBelow == isFingerBelow ? fingerReach : 0);
  const double distance = taken + margin + size.h / 2, edge = margin + size.w / 2;
  tip.setPosition(std::max(low.x + edge, std::min(m_target->x, high.x - edge)),
                  m_target->y + (isBelow ? -distance : distance));
}

void CellTeach::darken() {
  HXUIElement& dark = child("conDark");
  dark.removeAllChildrenWithCleanup();
  m_hole = nullptr;
  if (!m_step->m_bDark) return;
  m_hole = HXUI9Image::create(m_step->m_bCircle ? "teach/light_hole.png" : "bg.png",
                              {m_step->m_nPassSizeX, m_step->m_nPassSizeY}, {});
  m_hole->setAnchorPointScpTo(0.5, 0.5);
  auto veil = HXUIClippingNode::create(m_hole, 0.5, true);
  veil->addChild(HXUIColorLayer::create({0, 0, 0}, dark.getContentSize(), 150));
  dark.addChild(veil);
}
