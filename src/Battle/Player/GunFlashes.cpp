/*
 * Shows the flash at a soldier's muzzle and the flicker of light below it. reCreate builds both
 * for a gun and prepares the two actions, which shot then starts from the beginning each time. The
 * laser light is separate: it is made at its first use, kept when the gun changes, and shown or
 * hidden by its own two methods.
 */
#include "Battle/Player/GunFlashes.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/GameSprite.h"
#include "core/random.h"

void GunFlashes::reCreate(std::string_view gunFire, std::string_view groundLight) {
  using namespace Effects;
  remove(m_armGunFire);
  remove(m_imgShotLight);
  if (!gunFire.empty()) {
    m_armGunFire = addArmature(*soldier_.m_element, gunFire);
    m_armGunFire->setVisible(false);
    // Hides the flash when its animation is over, or its last frame would stay at the muzzle.
    m_armGunFire->setAnimationFinishScpCallback(callback([](HXArmature& fire) { fire.setVisible(false); }));
  }
  if (groundLight.empty()) return;
  m_imgShotLight = addImage(*soldier_.m_element, "battle/" + std::string(groundLight), {}, -1);
  m_imgShotLight->setScale(1.5);
  m_imgShotLight->setOpacity(0);
  m_imgShotLight->setVisible(false);
  flicker_ = sequence(fadeTo(0.1, 255), fadeTo(0.1, 0), make<HXUIActionHide>());
  // The shadow is gone for 0.15 seconds, a little less than the 0.2 seconds in which the light
  // fades in and out.
  shadowAway_ = sequence(make<HXUIActionHide>(), delay(0.15), make<HXUIActionShow>());
}

void GunFlashes::shot(Point muzzle, double angle) {
  if (m_armGunFire) flare(*m_armGunFire, muzzle, angle, Random::whole(0, 1));
  if (!m_imgShotLight) return;
  auto restart = [](HXUIElement& element, const Ref<HXUIAction>& action) {
    // A shot may come before the last flicker is over. If the old action ran on, its hide step
    // would put out the new light too early.
    element.stopAllActions();
    element.runUIAction(action);
  };
  show(*m_imgShotLight, muzzle - Point{0, 40}, angle);
  restart(*m_imgShotLight, flicker_);
  if (soldier_.m_imgShadow) restart(*soldier_.m_imgShadow, shadowAway_);
}

void GunFlashes::resetLaserFirePos(Point muzzle, double angle) {
  if (!m_armLaserFire) m_armLaserFire = Effects::addArmature(*soldier_.m_element, "ani_rskill_rskill003_2");
  flare(*m_armLaserFire, muzzle, angle, 0);
}

void GunFlashes::hideLaserFirePos() {
  if (m_armLaserFire) m_armLaserFire->setVisible(false);
}

void GunFlashes::show(HXUIElement& light, Point muzzle, double angle) const {
  light.setPosition(soldier_.m_armature->toParent().apply(muzzle));
  light.setRotation(-BattleUtil::toDegrees(angle));
  light.setVisible(true);
}

void GunFlashes::flare(HXArmature& fire, Point muzzle, double angle, int animation) const {
  // Within 0.15 radians of straight up, about 8.6 degrees, the flash is drawn behind the soldier,
  // otherwise in front of him.
  bool isBehindHim = std::abs(angle - BattleUtil::PI / 2) < 0.15;
  show(fire, muzzle, angle);
  fire.setZOrder(isBehindHim ? -1 : 1);
  fire.play(animation);
}
