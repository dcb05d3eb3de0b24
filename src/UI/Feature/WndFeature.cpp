#include "UI/Feature/WndFeature.h"

#include "Global/Text/LangMgr.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/bridges.h"

namespace {
constexpr WndFeature::Feature features[] = {
    {"WndFriends", "onOpenWnd", "Friend"},
    {"WndChatRoom", "onOpenWnd", "Chat"},
};

/// Notes the call and does the work.
void standIn(std::string_view window, std::string_view function, std::function<void()> work) {
  const std::string name = std::string(window) + ":" + std::string(function);
  auto noted = [=](Args args) {
    work();
    return Bridge::callValues(window, function, args);
  };
  NamedFunctions::add(name, callback(noted));
}

bool isOpen(std::string_view window) {
  HXUIElement* windows = WndFeature::layer();
  return windows && windows->getChildElement(window);
}

void standInForAll() {
  for (const auto& feature : features) {
    standIn(feature.window, feature.opener, [&feature] { WndFeature::openFeature(feature); });
    NamedFunctions::add(std::string(feature.window) + ":isExist",
                        callback([&feature] { return isOpen(feature.window); }));
  }
}
ON_LOAD(standInForAll();)
}  // namespace

SCP_METHODS(WndFeature)

void WndFeature::openFeature(const Feature& feature) {
  if (isOpen(feature.window)) return;
  auto [element, window] = createElement(feature);
  element->setName(feature.window);
  add(element, *window, layer());
}

void WndFeature::onOpen() {
  setText("txtTitle", LangMgr::wndName(m_feature.menuKey));
  setText("txtRemark", LangMgr::get("POPUPBOX_NOTOPEN"));
  CellTeach::nextTeach();
}
