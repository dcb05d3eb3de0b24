#include "Battle/Player/NamePlate.h"

#include "Battle/BattleDefine.h"
#include "Battle/Effects/Effects.h"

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
  if (icon == m_sTitleIcon) return;
  m_sTitleIcon = icon;
  Effects::remove(m_conInfTitle);
  if (icon.empty()) return;
  m_conInfTitle = HXUIElement::create();
  m_conInfTitle->setPosition(0, height);
  figure.addChild(m_conInfTitle);
  Ref<HXUIImage> image = Effects::addImage(*m_conInfTitle, icon);
  image->setOpacity(180);
  image->setAnchorPointScpTo(0.5, 0.15);
  Effects::addLayout(*m_conInfTitle, "ani_effect_uipar026_1")->setAnchorPointScpTo(0.5, 0.15);
}

void NamePlate::showBadge(std::string_view icon) {
  Effects::remove(m_imgBadge);
  if (icon.empty() || !m_labelInfName) return;
  m_imgBadge = Effects::addImage(*m_labelInfName, icon);
  m_imgBadge->setAnchorPointScpTo(0.9, 0.35);
  m_imgBadge->setScale(0.6);
}
