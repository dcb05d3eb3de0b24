/*
 * Hangs a buff's armature and layout in one container element on the carrier, placed by a row of a
 * fixed style table. createEffect picks the row and builds the container, and the later calls work
 * on what it left in the members.
 */
#include "Battle/Buffs/BuffEffect.h"

#include <algorithm>

#include "Battle/Effects/Effects.h"

struct BuffEffect::Style {
  std::string_view name;
  int z;
  double lift;  // of a layout above the feet
  bool liftsArmature = true;
  int action = 0;
  bool breaks = false;
  std::optional<Point> anchor = {};  // else the armature stands on its base point
};

const BuffEffect::Style* BuffEffect::findStyle(std::string_view name) {
  static constexpr Style styles[] = {
      {.name = "BuffEffectBase", .z = 1, .lift = 40, .liftsArmature = false},
      {.name = "BuffEffectImprison", .z = -1, .lift = 50, .breaks = true},
      {.name = "BuffEffectInvincible", .z = 1, .lift = 80, .anchor = Point{0.5, 0.26}},
      {.name = "BuffEffectReduceSpeed", .z = -1, .lift = 80, .action = 2},
      {.name = "BuffEffectStun", .z = 1, .lift = 80, .breaks = true}};
  const Style* found = std::ranges::find(styles, name, &Style::name);
  // The table is static, so style_ may keep this pointer for as long as it likes.
  return found == std::end(styles) ? nullptr : found;
}

void BuffEffect::createEffect(HXUIElement& carrier, std::string_view style, std::string_view armature,
                              std::string_view layout) {
  style_ = findStyle(style);
  if (!style_ || (armature.empty() && layout.empty())) return;
  m_containerElement = HXUIElement::create();
  carrier.addChild(m_containerElement, style_->z);
  // Without a layout the lift is 0 for the armature too: in "BuffEffectStun" both stand at 80, but
  // an armature alone stays at 0.
  const Point lifted{0, layout.empty() ? 0 : style_->lift};
  if (!armature.empty()) {
    m_armature =
        Effects::addArmature(*m_containerElement, armature, style_->liftsArmature ? lifted : Point{});
    if (style_->anchor) m_armature->setAnchorPointScpTo(style_->anchor->x, style_->anchor->y);
    m_armature->play(style_->action);
  }
  if (!layout.empty()) Effects::addLayout(*m_containerElement, layout, lifted, 1);
}

void BuffEffect::changeToExploe(bool breaks) {
  if (!m_armature || !style_->breaks) return;
  // The whole container moves, so a layout goes behind the carrier together with the armature.
  m_containerElement->setZOrder(breaks ? -1 : style_->z);
  m_armature->play(breaks ? 1 : style_->action);
}

void BuffEffect::removeBuffEffect() {
  m_armature = nullptr;
  Effects::remove(m_containerElement);
}
