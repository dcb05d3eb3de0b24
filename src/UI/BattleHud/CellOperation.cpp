#include "UI/BattleHud/CellOperation.h"

#include <algorithm>
#include <cmath>

#include "Battle/BattleDefine.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/Soldier.h"
#include "Battle/World/SpriteManage.h"
#include "Global/State/GlobalData.h"
#include "UI/BattleHud/CellBattleChangeGun.h"
#include "UI/BattleHud/KeyCaps.h"
#include "UI/BattleHud/Knob.h"
#include "UI/BattleHud/WithinReach.h"
#include "platform/ui/containers.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellOperation, onTick, playSkill, callFriHelpByHandShank, onChangeBattleMode)

namespace {
Weak<CellOperation> shown;

Fighter* fighter() { return dynamic_cast<Fighter*>(SpriteManage::getRole()); }
}  // namespace

bool CellOperation::aimsHimself() { return GlobalData.m_tPlayerSysSetUp.sShotMode == "MANU"; }

CellOperation* CellOperation::getInstance() { return shown.get(); }

void CellOperation::onOpen() {
  shown = this;
  showKeyCaps(root());
  child<HXUITouchLayer>("touchFire").setSingleTouchHandler(callback<&CellOperation::onTouchFire>(this));
  chageCompassButton();
  drawBattleMode();
  root().enableSchedule("onTick");
}

void CellOperation::onClosed() { shown = nullptr; }

void CellOperation::onTick(HXUIElement&, double) {
  const GameControllBase* battle = SpriteManage::getCurGameCtrl();
  if (!battle) return;
  show("conFriend", battle->isFriendHelpExist() && !m_bFriendCalled);
  Fighter* soldier = fighter();
  if (!soldier) return;
  if (!m_bHeld && isWithinReach(*this)) Touch::offerTo(child<HXUITouchLayer>("touchFire"));
  obeyTrigger(*soldier);
  for (const auto& button : _getSkillButtonCon().getChildren())
    if (button->getVisible()) drawCoolDown(*button, soldier->getSkillCDLeft(button->getTag()));
}

// ---- fire

void CellOperation::pullTrigger(ShotMode mode, std::optional<double> angle) {
  if (!shown) return;
  shown->m_bTapped |= !std::exchange(shown->m_bPulled, true);
  shown->m_nAim = angle;
  if (Fighter* soldier = fighter()) soldier->setShotMode(mode);
  if (isWithinReach(*getInstance())) shown->followShotHint();
}

void CellOperation::releaseTrigger() {
  if (shown) shown->m_bPulled = false;
}

void CellOperation::obeyTrigger(Fighter& soldier) {
  const bool isAsked = std::exchange(m_bTapped, false) || m_bPulled;
  const bool fires = isAsked && isWithinReach(*this);
  if (fires) followShotHint();
  if (fires && m_nAim) soldier.setFaceAngle(*m_nAim);
  if (fires)
    soldier.attack();
  else if (m_bFires)
    soldier.attackStop();
  if (std::exchange(m_bFires, fires) != fires) child("imgFire").setScale(fires ? 0.92 : 1);
}

void CellOperation::followShotHint() {
  if (Ref<CellControlHint> hint = std::exchange(m_shotHint, nullptr)) hint->followed();
}

/// One finger holds it; others go to what lies below.
bool CellOperation::onTouchFire(std::string_view event, double x, double y) {
  if (event == "began" && std::exchange(m_bHeld, true)) return false;
  m_bHeld = event == "began" || event == "moved";
  if (!m_bHeld) {
    child("imgAim").setRelativePosition({0.5, 0.5});
    releaseTrigger();
  } else if (aimsHimself()) {
    const Point way = pullKnob(child("conFire"), child("imgAim"), 42, {x, y});
    pullTrigger(ShotMode::Manual, way == Point{} ? std::nullopt : std::optional(angleOf(way)));
  } else {
    pullTrigger(ShotMode::Auto);
  }
  return true;
}

void CellOperation::chageCompassButton() {
  show("imgFire", !aimsHimself());
  show("imgAimBase", aimsHimself());
  show("imgAim", aimsHimself());
}

// ---- skills

void CellOperation::resetSkillIcon(int slot, std::string_view icon) {
  HXUIElement* button = getSkillConByIndex(slot);
  check(button, "the control pad has no skill slot " + std::to_string(slot));
  auto* image = HXUIImage::scpTo(button->getChildElement("imgSkill_CellOperation"));
  image->setFile(icon);
  image->setContentSize({62, 62});
  button->setVisible(true);
}

void CellOperation::setSkillImgVisible(bool visible) {
  if (visible == m_bSkillImgVisible) return;
  m_bSkillImgVisible = visible;
  for (const auto& button : _getSkillButtonCon().getChildren())
    button->getChildElement("imgSkill_CellOperation")->setVisible(visible);
}

void CellOperation::playSkill(HXUIElement& button) {
  if (Ref<CellControlHint> hint = std::exchange(m_skillHint, nullptr)) hint->followed();
  if (Fighter* soldier = fighter()) soldier->useSkill(button.getTag());
}

void CellOperation::playSkillByHandShank(int slot) {
  HXUIElement* button = getSkillConByIndex(slot);
  if (button && button->getVisible() && _getSkillButtonCon().getVisible()) playSkill(*button);
}

void CellOperation::drawCoolDown(const HXUIElement& button, double left) {
  button.getChildElement("imgVeil_CellOperation")->setVisible(left > 0);
  auto* seconds = HXUILabel::scpTo(button.getChildElement("txtSeconds_CellOperation"));
  seconds->setVisible(left > 0);
  std::string text = std::to_string(static_cast<int>(std::ceil(left)));
  if (left > 0 && seconds->getText() != text) seconds->setText(text);
}

// ---- friend, automatic battle, guns

void CellOperation::callFriHelpByHandShank() {
  GameControllBase* battle = SpriteManage::getCurGameCtrl();
  Fighter* soldier = fighter();
  if (m_bFriendCalled || !soldier || !battle || !battle->isFriendHelpExist()) return;
  m_bFriendCalled = true;
  soldier->useCallFriSkill();
  battle->setIsCallFri(true);
}

void CellOperation::onChangeBattleMode() {
  GameControllBase* battle = SpriteManage::getCurGameCtrl();
  Fighter* soldier = fighter();
  if (battle && soldier) {
    bool becomesAuto = battle->m_nBattleType != BattleType::BT_TYPE_AUTO;
    battle->m_nBattleType = becomesAuto ? BattleType::BT_TYPE_AUTO : BattleType::BT_TYPE_HANDY;
    soldier->setAutoBattle(becomesAuto);
    if (!becomesAuto) {  // else he would fire and walk on
      soldier->attackStop();
      soldier->stand();
    }
  }
  drawBattleMode();
}

void CellOperation::drawBattleMode() {
  const GameControllBase* battle = SpriteManage::getCurGameCtrl();
  bool isAuto = battle && battle->m_nBattleType == BattleType::BT_TYPE_AUTO;
  child<HXUICheckBox>("checkBattleMode").setIndex(isAuto);
}

void CellOperation::initUIChangeGun(std::span<const std::string> icons) {
  CellBattleChangeGun::addToScene(child("conChangeGun"), icons);
}

// ---- hints

void CellOperation::setNewTeachingShot(std::string_view text) {
  _getSkillButtonCon().setVisible(false);  // one thing at a time
  show("checkBattleMode", false);
  m_shotHint = CellControlHint::point(*this, child("conFire"), text);
  if (Fighter* soldier = fighter()) obeyTrigger(*soldier);  // who fires already needs no hint
}

void CellOperation::setNewTeachingSkill(std::string_view text) {
  _getSkillButtonCon().setVisible(true);
  m_skillHint = CellControlHint::point(*this, *getSkillConByIndex(1), text);
}

void CellOperation::newTeachingTouch() {
  for (auto* hint : {&m_shotHint, &m_skillHint})
    if (Ref<CellControlHint> followed = std::exchange(*hint, nullptr)) followed->followed();
}
