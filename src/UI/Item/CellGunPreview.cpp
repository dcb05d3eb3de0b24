/*
 * Puts a figure with a gun beside an item's panel and lets it fire there. addGunPreview decides
 * whether a preview is possible and builds it; onOpen sets up the figure, then either shows a
 * standing laser beam or schedules shoot. The bullets belong to the town's world, so previews
 * share its bullet container and the flag m_bShowGunArmature. The container also tells which
 * preview may fire, and shoot and onClosed check it before they touch the shared state.
 */
#include "UI/Item/CellGunPreview.h"

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Guns/BulletGroup.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Player/RoleLook.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/TownScene.h"
#include "Battle/World/World.h"
#include "Records/Record.h"
#include "UI/Window.h"
#include "platform/ui/containers.h"

namespace {
constexpr double toTheRight = 0;

// The existence of a world is tested first, so that world() isn't used without one.
bool isInTown() { return World::current() && world().isTown(); }

class CellGunPreview : public View {
  UI_VIEW(CellGunPreview, View)

 public:
  CellGunPreview(PlayerLook look, const GunFeature& gun) : m_look(std::move(look)), m_gun(gun) {}

 private:
  void onOpen() override;
  void onClosed() override;
  void clipToRange();
  void showBeam();
  void shoot();
  Point muzzle() const;
  bool isHeavy() const { return m_gun.gunAction == Weapon::GUN_ACT_HEAVY; }

  PlayerLook m_look;
  GunFeature m_gun;
  RoleLook m_figure;
  Ref<HXArmature> m_body;
  Ref<HXUIElement> m_stage;  // the figure stands at its origin, and the bullets fly in it
};

void CellGunPreview::onOpen() {
  // The stage is held before clipToRange takes it out of its parent; this reference keeps it alive
  // until it is added again.
  m_stage = &child("conStage");
  clipToRange();
  // The figure is shown on foot, even if the player rides.
  m_look.vehicle.clear();
  m_body = m_figure.init(*m_stage, m_look);
  m_figure.setMirror(RoleLook::mirrorOf(toTheRight));
  // A laser needs neither schedule nor bullet container, so onClosed has nothing to release for
  // it.
  if (m_gun.shootType == Weapon::SHOT_TYPE_LASER) return showBeam();
  m_figure.play(RoleLook::actionOf(RoleLook::GUN_RAISED, toTheRight));
  // Takes the container over from an older preview, which then stops firing.
  world().bullets.setUIContainer(*m_stage);
  world().ctrl.m_bShowGunArmature = true;
  // A shootSpeed of 4 fires every 0.25 seconds. The lower bound of 0.5 keeps the pause to 2
  // seconds at most and avoids dividing by zero.
  root().enableSchedule("shoot", 1 / std::max(0.5, m_gun.shootSpeed));
}

void CellGunPreview::onClosed() {
  // If a newer preview has taken the container, its bullets and the flag must be left alone.
  if (!isInTown() || world().bullets.getUIContainer() != m_stage.get()) return;
  world().bullets.releaseUIBullet();
  world().ctrl.m_bShowGunArmature = false;
}

/// No bullet shows beyond the shooting range.
void CellGunPreview::clipToRange() {
  HXUIElement& range = child("conRange");
  auto clipped =
      HXUIClippingNode::create(HXUIColorLayer::create({}, range.getContentSize(), 255), 0.5, false);
  m_stage->removeFromParentAndCleanup();
  clipped->addChild(m_stage);
  range.addChild(clipped);
}

// The middle of the "sight" bone, carried into the coordinates of the body's parent; without that
// bone it is the origin.
Point CellGunPreview::muzzle() const {
  const auto sight = m_body->GetBoneRect("sight");
  return sight ? m_body->toParent().apply(sight->middle) : Point{};
}

void CellGunPreview::showBeam() {
  m_figure.play(RoleLook::actionOf(RoleLook::LASER_SHOT, toTheRight));
  const Ref<HXArmature> beam = Effects::addArmature(*m_stage, "ani_bullet_laser002", muzzle(), 1);
  beam->setAnchorPointScpTo(0, 0.5);
  // Stretches the beam to the gun's range: a range of 600 and a picture 150 wide give 4. The bound
  // of 1 guards against an empty width.
  beam->setScaleX(m_gun.shootRange / std::max(1.0, beam->getContentSize().w));
  beam->play(0);
}

/// Of several previews only the newest fires.
void CellGunPreview::shoot() {
  if (!isInTown()) return;
  // A container that isn't set doesn't stop the shot; a different one does.
  if (const HXUIElement* other = world().bullets.getUIContainer(); other && other != m_stage.get()) return;
  // Set again for each shot, because the closing of another preview may have cleared it.
  world().ctrl.m_bShowGunArmature = true;
  m_figure.play(RoleLook::actionOf(isHeavy() ? RoleLook::HEAVY_SHOT : RoleLook::SHOT, toTheRight));
  BulletGroup volley(m_gun.groupId);
  volley.setAttackInf(muzzle(), toTheRight, {}, static_cast<int>(m_gun.shake));
  volley.fireInUI(volley.m_row.launchNum, *m_stage);
  // Just heavy guns shake the town.
  if (TownScene* town = TownScene::current(); town && isHeavy()) town->shakeScreen(0.02, 3);
}
}  // namespace

SCP_METHODS(CellGunPreview, shoot)

void addGunPreview(HXUIElement& panel, const Record& item) {
  constexpr double gap = 10;
  // A panel that already has a preview doesn't get a second one.
  if (!isInTown() || panel.getChildElement("CellGunPreview")) return;
  const Value code = item.get("AnimationIndexCode");
  const auto ofCode = PlayerProcess::getGunInfo(code.textOr(""));
  const GunFeature* gun = ofCode ? BattleUtil::gunFeature(ofCode->gunIndex) : nullptr;
  // An item whose code leads to no gun leaves the panel as it was.
  if (!gun) return;
  const Ref<HXUIElement> preview =
      CellGunPreview::createElement(PlayerProcess::getPlayerDressWithChgDress(LookKind::Battle, {&code, 1}),
                                    *gun)
          .element;
  const Size own = panel.getContentSize(), added = preview->getContentSize();
  preview->setPosition(own.w + gap, (own.h - added.h) / 2);
  // Moves the anchor to the middle of panel and preview together, so that the pair is centred
  // where the panel was placed. Widths of 400 and 300 with the gap make 710, half of which is 355,
  // or 0.8875 of the panel's width.
  panel.setAnchorPointScpTo((own.w + gap + added.w) / 2 / own.w, 0.5);
  panel.addChild(preview);
}
