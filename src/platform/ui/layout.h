// A layout as read from its file, ready to be built many times.
#pragma once

#include <memory>
#include <optional>

#include "platform/ui/actiondescription.h"
#include "platform/ui/element.h"

class Layout {
 public:
  static bool isElement(const XmlNode& node);
  explicit Layout(const XmlNode& node);
  Ref<HXUIElement> build() const;
  /// Lists the methods that a layout calls on the object bound to its root.
  static std::vector<std::string> handlersIn(const XmlNode& node);

 private:
  void fill(HXUIElement& element) const;
  void addTo(HXUIElement& parent) const;

  Description<HXUIElement> own_;
  std::vector<Layout> children_;
  std::vector<ActionDescription> actions_;
};
