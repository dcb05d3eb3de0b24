#include "Battle/Player/RoleLook.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Global/Debug/Switches.h"

namespace {
constexpr int facings = 9;

/// From 0 up to 360. The rounding keeps straight up and down what they are.
double degreesOf(double angle) {
  double degrees = std::round(BattleUtil::toDegrees(angle) * 1e6) / 1e6;
  return degrees - 360 * std::floor(degrees / 360);
}

void bob(HXUIElement& rider) {
  rider.runUIAction(Effects::forever(Effects::moveBy(1, {0, 8}), Effects::moveBy(1, {0, -8})));
}
}  // namespace

int RoleLook::actionOf(Pose pose, double faceAngle) {
  double fromUp = std::abs(std::remainder(degreesOf(faceAngle) - 90, 360));
  return pose * facings + (static_cast<int>(fromUp / 11.25) + 1) / 2;
}

double RoleLook::mirrorOf(double faceAngle) {
  double degrees = degreesOf(faceAngle);
  return degrees < 90 || degrees > 270 ? -1 : 1;
}

Ref<HXArmature> RoleLook::init(HXUIElement& element, const PlayerLook& look) {
  element_ = &element;
  body_ = Effects::addArmature(element, look.body);
  resetAllAni(look);
  return body_;
}

void RoleLook::resetAllAni(const PlayerLook& look) {
  // Only a new start gets a slot bare again.
  if (body_->getArmatureName() != look.body || m_tDressedListLast != look.dressedList) {
    Effects::loadArmature(look.body);
    body_->setArmatureName(look.body);
    body_->useBasePoint();
    body_->showBoxBones(!GOLBLE_SWITCH::DEBUG_HIDE_SPRITE_BOX);
    dress(look.dressedList);
  }
  if (!look.showHandEffect)
    Effects::remove(m_eleHandLight);
  else if (!m_eleHandLight)
    m_eleHandLight = Effects::addLayout(*element_, "ani_effect_par026_1", {}, 1);
  GlobalFunc::initWingEffect(nullptr, *body_, wings_, look.wings);
  initMount(look);
}

/// The body is drawn in three layers, and a part has a slot in each.
void RoleLook::dress(const std::vector<DressPart>& parts) {
  m_tDressedListLast = parts;
  slots_.clear();
  for (const DressPart& part : parts) {
    if (part.sDressPart.empty()) continue;
    Effects::loadArmature(part.sDressAni);
    for (const char* layer : {"", "_1", "_2"}) {
      const std::string& slot = slots_.emplace_back(part.sDressPart + layer);
      body_->setDisplayData(0, slot, part.sDressAni);
      body_->setDisplayIndex(slot, 0);
    }
  }
}

void RoleLook::initMount(const PlayerLook& look) {
  if (m_armMount) {
    Effects::remove(m_armMount);
    body_->stopAllActions();
    body_->setPosition({});
  }
  if (m_armatureLightRing) m_armatureLightRing->setVisible(look.vehicle.empty());
  if (look.vehicle.empty()) return;
  m_armMount = Effects::addArmature(*element_, look.vehicle, {}, -1);
  if (look.vehicleColor) m_armMount->setColor(*look.vehicleColor);
  for (const char* part : {"", "subArm", "subArm_2"}) m_armMount->play(0, 1, part);
  bob(*m_armMount);
  bob(*body_);
}

void RoleLook::initLightRingAni() {
  m_armatureLightRing = Effects::addArmature(*element_, "ani_effect_uief009_1", {}, -2);
  m_armatureLightRing->play(0, 1, "lio");
  m_armatureLightRing->setVisible(!rides());
}

void RoleLook::play(int action, double speed) {
  body_->play(action, speed);
  for (const std::string& slot : slots_) body_->play(action, speed, slot);
  body_->updateEx(0.001);  // so that all parts and bones have the new pose in this frame
  GlobalFunc::resetWingPostion(nullptr, *body_, wings_);
  updateHandLight();
}

void RoleLook::setMirror(double scaleX) {
  if (body_->getScaleX() == scaleX) return;
  body_->setScaleX(scaleX);
  updateHandLight();
}

void RoleLook::updateHandLight() {
  if (!m_eleHandLight) return;
  if (auto hand = body_->GetBoneRect("weponMaxPara"))
    m_eleHandLight->setPosition(body_->toParent().apply(hand->middle));
}
