#include "UI/PopUp.h"

#include "platform/ui/action.h"

SCP_METHODS(PopUp)

bool PopUp::unattended = false;

PopUp* PopUp::top() {
  HXUIElement* windows = layer();
  if (!windows) return nullptr;
  const auto& open = windows->getChildren();
  for (auto element = open.rbegin(); element != open.rend(); ++element)
    if (auto* popUp = boundTo<PopUp>(element->get())) return popUp;
  return nullptr;
}

void PopUp::onEnter(HXUIElement& element) {
  Window::onEnter(element);
  if (unattended && m_root)
    element.runUIAction(HXUIActionCall::create(callback(this, [this] { dismissUnattended(); })));
}

void PopUp::dismissUnattended() { dismiss(GlobalDefine::MsgBoxRet::RET_CANCEL); }
