/*
 * Builds the name, title and badge over a figure and changes them when new ones are given. The
 * name label is made once and then reused, the title is rebuilt only when its icon changes, and
 * the badge is rebuilt at each call. The badge hangs on the name label, so the name has to be
 * shown before it.
 */
#include "Battle/Player/NamePlate.h"

#include <algorithm>

#include "Battle/BattleDefine.h"
#include "Battle/Effects/Effects.h"

namespace {
/// Other players name the pictures, and may name that of a whole screen.
void scaleAtMost(HXUIImage& image, double scale, Size room) {
  const Size size = image.getContentSize();
  // The smallest of the three factors wins. A picture of 640 by 320 in a room of 260 by 100 gets
  // min(1, 0.406, 0.3125) = 0.3125. Sizes below 1 count as 1, which keeps an empty picture from
  // dividing by zero.
  image.setScale(std::min({scale, room.w / std::max(size.w, 1.0), room.h / std::max(size.h, 1.0)}));
}
}  // namespace

void NamePlate::showInTown(HXUIElement& figure, double height, std::string_view name, std::string_view title,
                           std::string_view badge, Color color) {
  showName(figure, name, height + 30, color);
  showTitle(figure, title, height + 35);
  showBadge(badge);
}

void NamePlate::showName(HXUIElement& figure, std::string_view name, double height, Color color) {
  if (!m_labelInfName) {
    m_labelInfName = HXUIStrokeTTF::create(name, GOLBLE_CONSTANT::NPC_NAME_FONT_SIZE, color, 2, {0, 0, 0});
    m_labelInfName->setAnchorPointScpTo(0.5, 1);
    figure.addChild(m_labelInfName, 50);
  }
  m_labelInfName->setText(name);
  m_labelInfName->setPosition(0, height);
}

void NamePlate::showTitle(HXUIElement& figure, std::string_view icon, double height) {
  // The same icon again leaves the title standing, at the height it was given first.
  if (icon == m_sTitleIcon) return;
  m_sTitleIcon = icon;
  Effects::remove(m_conInfTitle);
  if (icon.empty()) return;
  m_conInfTitle = HXUIElement::create();
  m_conInfTitle->setPosition(0, height);
  figure.addChild(m_conInfTitle);
  Ref<HXUIImage> image = Effects::addImage(*m_conInfTitle, icon);
  scaleAtMost(*image, 1, {260, 100});
  image->setOpacity(180);
  image->setAnchorPointScpTo(0.5, 0.15);
  Effects::addLayout(*m_conInfTitle, "ani_effect_uipar026_1")->setAnchorPointScpTo(0.5, 0.15);
}

void NamePlate::showBadge(std::string_view icon) {
  Effects::remove(m_imgBadge);
  if (icon.empty()) return;
  m_imgBadge = Effects::addImage(*m_labelInfName, icon);
  m_imgBadge->setAnchorPointScpTo(0.9, 0.35);
  scaleAtMost(*m_imgBadge, 0.6, {64, 64});
}
