// The wings of a dress on a figure.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/ref.h"

class HXArmature;
class HXUIElement;

/// The wings that a figure wears, kept by its owner.
struct WingEffect {
  struct Wing {
    std::string dress;
    Weak<HXUIElement> element;
  };
  Wing back, front;
};

namespace GlobalFunc {
/// Puts the wings of a dress ("layout" or "layout&r,g,b", at most two) on a figure, behind and before its
/// body. Wings that it wears already stay as they are; without a dress they are taken off.
void initWingEffect(HXUIElement* container, HXArmature& figure, WingEffect& wings,
                    const std::vector<std::string>& dress, std::optional<double> scaleX = {});
/// Moves the wings to where the figure's body is now.
void resetWingPostion(HXUIElement* container, const HXArmature& figure, const WingEffect& wings);
}  // namespace GlobalFunc
