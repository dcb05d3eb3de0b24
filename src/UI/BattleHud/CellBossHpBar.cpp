#include "UI/BattleHud/CellBossHpBar.h"

#include <algorithm>
#include <cmath>

#include "Global/State/BattleMode.h"
#include "Global/Text/LangMgr.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellBossHpBar)

namespace {
/// From the last bar upwards, then again.
constexpr std::string_view barNames[] = {"progGreen", "progYellow", "progBlue", "progPurple", "progRed"};
constexpr int colours = std::size(barNames);
/// By element.
constexpr struct {
  std::string_view bar, icon;
} shields[] = {{"progFire", "common/other/progress_boss_fire.png"},
               {"progThunder", "common/other/progress_boss_thunder.png"},
               {"progIce", "common/other/progress_boss_ice.png"}};
}  // namespace

int CellBossHpBar::_getHpBarTotalNum(int battleMode, int level) {
  if (battleMode == BT_MODE_CONSORTIA) return 50;
  if (battleMode == BT_MODE_CONSORTI_WARBOSS) return 500;
  return std::clamp(level / 20 + 1, 1, 5);
}

void CellBossHpBar::onOpen() {
  setText("txt_BossName", m_sName + "  ");
  setText("txt_Level", LangMgr::format("BATTLE_BOSSLEVEL", m_nLevel));
  HXUIElement& name = child("txt_BossName");
  child("txt_Level").setPosition(name.getPosition() + Point{name.getContentSize().w, 0});
}

void CellBossHpBar::updateBossHp(double hp, double maxHp) {
  const double bars = maxHp > 0 ? std::clamp(hp / maxHp, 0.0, 1.0) * m_nHpBarTotalNum : 0;
  m_nLastHpBarNum = std::max(1, static_cast<int>(std::ceil(bars)));
  const int index = m_nLastHpBarNum - 1;
  for (int colour = 0; colour < colours; ++colour) {
    auto& bar = child<HXUIProgress>(barNames[colour]);
    const bool onTop = colour == index % colours, below = index > 0 && colour == (index - 1) % colours;
    bar.setVisible(onTop || below);
    bar.setZOrder(onTop);
    bar.setPercentage(onTop ? (bars - index) * 100 : 100);
  }
  _setBossHpBarNumShow();
}

void CellBossHpBar::updateBossAttributeValue(double full, double left, AttributeType element) {
  show("conAttribute", left > 0);
  for (int kind = int(AttributeType::FIRE); const auto& shield : shields) {
    const bool isIt = kind++ == int(element);
    show(shield.bar, isIt);
    if (!isIt) continue;
    child<HXUIProgress>(shield.bar).setPercentage(full > 0 ? left / full * 100 : 0);
    child<HXUIImage>("imgAttributeType").setFile(shield.icon);
  }
  _setBossHpBarNumShow();
}

void CellBossHpBar::_setBossHpBarNumShow() {
  const bool counts = m_nLastHpBarNum > 1 && !child("conAttribute").getVisible();
  show("img_BossHpCountX", counts);
  show("txtLabelAtlas_BossHpBarNum", counts);
  setText("txtLabelAtlas_BossHpBarNum", m_nLastHpBarNum);
}
