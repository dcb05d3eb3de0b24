#include "UI/BattleHud/CellNavigationBar.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellNavigationBar, onPause)

namespace {
Weak<CellNavigationBar> shown;

double percent(double part, double whole) { return whole > 0 ? std::clamp(part / whole, 0.0, 1.0) * 100 : 0; }
std::string wholeText(double number) { return Value(std::ceil(std::max(0.0, number))).toText(); }
std::string petSlot(int slot) { return "conPet" + std::to_string(slot); }
}  // namespace

CellNavigationBar* CellNavigationBar::getInstance() { return shown.get(); }
void CellNavigationBar::onOpen() { shown = this; }
void CellNavigationBar::onClosed() { shown = nullptr; }
void CellNavigationBar::onPause() { WndBattlePause::openWnd(); }

// ---- the soldier

void CellNavigationBar::initRoleInformation(std::string_view icon, double maxHp) {
  auto& head = child<HXUIImage>("imgHead");
  head.setFile(icon);
  head.setContentSize({66, 66});
  updateRoleHP(maxHp, maxHp);
}

void CellNavigationBar::updateRoleHP(double hp, double maxHp) {
  child<HXUIProgress>("progHp").setPercentage(percent(hp, maxHp));
  setText("txtHp", wholeText(hp) + "/" + wholeText(maxHp));
}

void CellNavigationBar::bulletNumUpdate(double bullets, double magazine) {
  child<HXUIProgress>("progBullets").setPercentage(percent(bullets, magazine));
  setText("txtBullets", Value(std::floor(std::max(0.0, bullets))).toText() + "/" + wholeText(magazine));
}

void CellNavigationBar::updateLeftTime(int elapsed) {
  const GameControllBase* battle = SpriteManage::getCurGameCtrl();
  int limit = battle ? battle->m_nOverTime : 0, seconds = limit > 0 ? std::max(0, limit - elapsed) : elapsed;
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d", seconds / 60, seconds % 60);
  setText("txtTime", text);
}

void CellNavigationBar::showObjective(std::string_view text, bool isMet) {
  setText("txtObjective", text);
  child<HXUILabel>("txtObjective").setColor(isMet ? Color{130, 255, 130} : Color{255, 222, 120});
}

// ---- what was found

void CellNavigationBar::count(std::string_view container, std::string_view label, int value) {
  show(container);
  setText(label, value);
}

Point CellNavigationBar::getImgTreasurePos() const {
  const HXUIElement& image = child("imgTreasure");
  Size size = image.getContentSize();
  return image.convertToWorldSpace({size.w / 2, size.h / 2});
}

void CellNavigationBar::setTreasureCount(int more) { setText("txtTreasure", m_nTreasures += more); }
void CellNavigationBar::setRollCoinCount(int total) { count("conCoins", "txtCoins", total); }
void CellNavigationBar::initTongCount(int total) { count("conBarrels", "txtBarrels", m_nBarrels = total); }
void CellNavigationBar::setLeftTongCount(int more) {
  count("conBarrels", "txtBarrels", m_nBarrels = std::max(0, m_nBarrels + more));
}

// ---- pets

void CellNavigationBar::initPetAnger(int slot, std::string_view image) {
  HXUIElement& pet = child(petSlot(slot));
  auto* head = HXUIImage::scpTo(pet.getChildElement("imgPet_CellNavigationBar"));
  head->setFile(image);
  head->setContentSize({40, 40});
  pet.setVisible(true);
  updatePetAnger(slot, 0, 1);
}

void CellNavigationBar::updatePetAnger(int slot, double anger, double full) {
  HXUIElement* bar = child(petSlot(slot)).getChildElement("progAnger_CellNavigationBar");
  HXUIProgress::scpTo(bar)->setPercentage(percent(anger, full));
}

void CellNavigationBar::removePetAnger(int slot) { show(petSlot(slot), false); }
