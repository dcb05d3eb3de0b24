#include "UI/Common/WndShowTip.h"

#include <algorithm>

#include "Global/Debug/DebugUnit.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

namespace {
using namespace GlobalDefine::MsgBoxRet;

constexpr std::string_view blue = "common/button/btn_blue.png", yellow = "common/button/btn_yellow.png";

OFFER(WndShowTip, isExist)
ON_LOAD(Tips::screen().openBox = WndShowTip::openWnd; Tips::screen().isBoxShown = WndShowTip::isExist;
        Tips::screen().choose = [](std::string_view text, const Tips::Button& left,
                                   const Tips::Button& right) {
          WndShowTip::openMultiTipWindow(left, right, text);
        };)
}  // namespace

SCP_METHODS(WndShowTip, onLeft, onRight)

void WndShowTip::openWnd(Tips::Kind kind, std::string_view text, const Callback& answered,
                         const Value& data) {
  const bool asks = kind == Tips::YesOrNo;
  auto answer = [&](int result) { return callback([=] { answered(result, data); }); };
  std::vector<Button> buttons;
  if (asks) buttons.push_back({LangMgr::get("TEXT_CANCEL"), std::string(blue), answer(RET_CANCEL)});
  buttons.push_back({LangMgr::get("TEXT_CONFIRM"), std::string(yellow), answer(RET_CONFIRM)});

  // Whoever waits for the one button's answer would wait for ever if the box could be closed without it.
  bool onlyByButton = data == true || kind >= Tips::YesHightNoCloseOut || (!asks && answered);
  constexpr int orders[] = {Order::box, Order::box, Order::topBox, Order::topBox, Order::lastBox};
  WindowStyle style{.order = orders[kind]};
  if (onlyByButton) style.closeAfter.reset();
  open(text, std::move(buttons), asks ? answer(RET_CANCEL) : Callback(), style);
}

void WndShowTip::openMultiTipWindow(const Button& left, const Button& right, std::string_view text) {
  open(text, std::vector{left, right}, Callback(), WindowStyle{.order = Order::box});
}

void WndShowTip::openWndMulti(const Table& left, const Table& right, const Table& leftCall,
                              const Table& rightCall, std::string_view text) {
  auto button = [](const Table& look, const Table& call) {
    const Value& pressed = call["fCallBackFunc"];
    return Button{look["sTextInfo"].textOr(""), look["sImgBg"].textOr(""),
                  pressed.isNil() ? Callback() : pressed.function(), call["tCallBackDataIn"]};
  };
  openMultiTipWindow(button(left, leftCall), button(right, rightCall), text);
}

WndShowTip::WndShowTip(std::string_view text, std::vector<Button> buttons, Callback closedBeside,
                       const WindowStyle& style)
    : PopUp(style),
      m_text(text),
      m_buttons(std::move(buttons)),
      m_closedBeside(std::move(closedBeside)),
      m_style(style) {}

/// The panel grows with the text as far as the screen allows; longer texts scroll.
void WndShowTip::onOpen() {
  m_scene = getRunningFrame();
  m_opened = Util::getClockTime();
  constexpr double width = 560, textWidth = 480, above = 40, below = 116, least = 90, most = 400;
  auto text = HXUIFreeTextBox::create(textWidth);
  text->setShowText(m_text);
  Size size = text->getContentSize();
  double shown = std::min(size.h, most), room = std::max(shown, least);

  auto& panel = child("conPanel");
  panel.setContentSize({width, above + room + below});
  child("imgPanel").setContentSize(panel.getContentSize());
  child("imgPanel").setRelativePosition({0.5, 0.5});
  auto& list = child<HXUIFreeListContainer>("listText");
  // On an enlarged screen a line is a little wider than it measures, so the list clips well beside it.
  auto row = HXUIContainer::create();
  row->setContentSize({width, size.h});
  const Point anchor = text->getAnchorPoint();
  text->setPosition((width - size.w) / 2 + anchor.x * size.w, anchor.y * size.h);
  row->addChild(text);
  list.setContentSize({width, shown});
  list.setPosition(0, below + (room - shown) / 2);
  list.setEnableMoveVertical(size.h > most);
  list.pushBack(row);
  list.update();

  bool two = m_buttons.size() == 2;
  show("btnLeft", two);
  if (two) drawButton("btnLeft", m_buttons.front(), width / 2 - 115);
  drawButton("btnRight", m_buttons.back(), two ? width / 2 + 115 : width / 2);
}

/// A box that came up while the scene was changing has not been seen by anybody: it opens again in the next
/// scene. Whoever waits for its answer would wait for ever otherwise. The last box of a game always does.
void WndShowTip::onClosed() {
  constexpr double noticed = 0.2;
  const bool isSeen = m_style.order != Order::lastBox && Util::getClockTime() - m_opened > noticed;
  if (isSeen || m_scene == getRunningFrame()) return;
  Director::post([text = m_text, buttons = m_buttons, closedBeside = m_closedBeside, style = m_style] {
    if (getRunningFrame()) open(text, buttons, closedBeside, style);
  });
}

void WndShowTip::drawButton(std::string_view name, const Button& button, double x) {
  auto& shown = child<HXUIButton>(name);
  shown.setPosition(x, shown.getPositionY());
  if (!button.picture.empty()) shown.setPictures(button.picture, "");
  auto label = HXUIFreeTextBox::create();
  label->setShowText(button.label);
  label->setAnchorPointScpTo(0.5, 0.5);
  shown.addChild(label);
  label->setRelativePosition({0.5, 0.5});
}

void WndShowTip::press(const Button& button) {
  AudioMgr::playClick();
  leaveAndCall(button.pressed, button.data);
}

/// Of two free buttons the left one declines: it never buys anything.
void WndShowTip::dismiss(int answer) { press(answer == RET_CONFIRM ? m_buttons.back() : m_buttons.front()); }

void WndShowTip::close() { leaveAndCall(m_closedBeside); }

/// Esc presses a button only where the box has no other way out: either of two free buttons may cost
/// something.
void WndShowTip::takeKey(int key) {
  if (key == Keyboard::escape)
    m_style.closeAfter ? onClose() : dismiss(RET_CANCEL);
  else if (key == Keyboard::enter || m_buttons.size() == 1)
    dismiss(RET_CONFIRM);
}
