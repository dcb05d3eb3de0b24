// What shows of a buff on its carrier: an armature, a layout, or both, in the style that its row names.
#pragma once

#include <string_view>

#include "platform/ui/armature.h"

class BuffEffect {
 public:
  struct Style;
  /// Finds a style. Gives null when none has the name.
  static const Style* findStyle(std::string_view name);

  /// Shows the effect on the carrier. In an unknown style nothing shows; an empty name leaves that part out.
  void createEffect(HXUIElement& carrier, std::string_view style, std::string_view armature,
                    std::string_view layout);
  /// Plays the breaking of the effect behind the carrier, or shows it whole again, in the styles that can
  /// break.
  void changeToExploe(bool breaks = true);
  void removeBuffEffect();

 private:
  const Style* style_ = nullptr;
  Ref<HXUIElement> m_containerElement;
  Ref<HXArmature> m_armature;
};
