/*
 * Drives ripples, a black hole and trails through one effect sprite of the shader container.
 * initShader sets up the sprite and binds a ShaderEffect to the container; the functions after it
 * reach that object through a weak reference in the world and do nothing while it is empty. They
 * turn map places into fractions of the view once, when an effect opens. From then on the
 * scheduled update shifts ripples and black hole against the camera's movement and changes the
 * width of the trails frame by frame.
 */
#include "Battle/Effects/ShaderManager.h"

#include <algorithm>

#include "Battle/Effects/Effects.h"
#include "Battle/World/Camera.h"
#include "Battle/World/World.h"
#include "Global/Debug/Switches.h"
#include "Global/State/GlobalData.h"
#include "platform/ui/screeneffects.h"

namespace {
constexpr Size view = Camera::getSize();
constexpr int TRAIL_STRENGTHEN_COUNT = 10;  // frames

/// The effect sprite counts in fractions of the view.
Point inViews(Point way) { return {way.x / view.w, way.y / view.h}; }
Point onScreen(Point place) { return inViews(place - world().camera.getPosition()); }

/// Bound to the container: keeps the effects on their places while the camera moves, and stirs the trails.
class ShaderEffect : public Bindable {
  SCP_CLASS(ShaderEffect, Object)

 public:
  explicit ShaderEffect(HXUIShaderContainer& root) : m_root(root), sprite_(root.getShaderSprite()) {}

  void onExit(HXUIElement&) override {
    HXUIShaderContainer::setUseShaderEffect(false);
    m_root.disableSchedule();
    for (const char* operation : {"clearRippleBuffer", "clearTrailBuffer", "closeBlackHole"})
      sprite_->tell(operation);
  }

  void onUpdateShader(const Value&, double dt) {
    // follow() reads the world's camera, so a frame without a world is skipped.
    if (!World::current()) return;
    if (rippleCamera_) {
      const Point shift = follow(*rippleCamera_);
      sprite_->tell("updateRipple", dt, shift.x, shift.y);
    }
    if (blackHoleCamera_) {
      const Point shift = follow(*blackHoleCamera_);
      sprite_->tell("updateBlackHolePos", shift.x, shift.y);
    }
    if (trailRuns_) updateTrail();
  }

  void openRipple(Point centre) {
    // This also marks the ripple as running. The centre was computed with the camera at this
    // place, so follow() must measure from here.
    rippleCamera_ = world().camera.getPosition();
    use("setUseRippleEffect", true);
    sprite_->tell("putRippleXY", centre.x, centre.y, 2.5, 0.4, 0.07, 0.008, 1);
  }
  void closeRipple() {
    rippleCamera_.reset();
    use("setUseRippleEffect", false);
  }
  void closeRippleAfter(double delay) {
    Effects::runAfter(m_root, delay, callback<&ShaderEffect::closeRipple>(this));
  }

  void openBlackHole(Point centre) {
    blackHoleCamera_ = world().camera.getPosition();
    use("setUseBlackholeEffect", true);
    sprite_->tell("openBlackHoleXY", centre.x, centre.y, 180, 0, 15, 0.06);
  }
  void closeBlackHole() {
    blackHoleCamera_.reset();
    sprite_->tell("closeBlackHole");
    use("setUseBlackholeEffect", false);
  }

  void resetTrail() { sprite_->tell("resetTrailCount"); }
  void openTrail(Point from, Point to) {
    trailRuns_ = true;
    m_bTrailChange = false;
    // Growth starts anew, even if older trails were fading: 10 frames widen them by 10 each, 100
    // in all.
    m_nTrailEnhanceCount = TRAIL_STRENGTHEN_COUNT;
    use("setUseTrailEffect", true);
    // A point off the screen is moved to its edge: a fraction of 1.2 becomes 1.
    auto inside = [](double fraction) { return std::clamp(fraction, 0.0, 1.0); };
    sprite_->tell("putTrailXY", inside(from.x), inside(from.y), inside(to.x), inside(to.y), 50 / view.w,
                  100 / view.h);
  }
  // Only sets the mark; updateTrail() then narrows the trails frame by frame and ends them.
  void closeTrail() { m_bTrailChange = true; }

 private:
  /// One switch serves all effects: the end of one hides the others, too.
  void use(std::string_view operation, bool on) {
    HXUIShaderContainer::setUseShaderEffect(on);
    sprite_->tell(operation, int(on));
  }
  /// How far a place of the map has moved on the screen since the camera stood there.
  static Point follow(Point& camera) {
    const Point now = world().camera.getPosition();
    // The stored place is replaced by the present one, so each call gives only the shift since the
    // last. If the camera's x goes from 100 to 130, the result is -30 / view.w: what stands still
    // on the map slips the other way.
    return inViews(std::exchange(camera, now) - now);
  }
  void widenTrails(double by) {
    for (int trail : {0, 1}) sprite_->tell("updateTrailChange", trail, by / view.w);
  }
  void updateTrail() {
    if (m_nTrailEnhanceCount > 0) {
      widenTrails(10);
      --m_nTrailEnhanceCount;
    } else if (m_nTrailEnhanceCount == 0) {
      // One swing takes eight frames, four wider by 8 and four narrower by 8, so the width comes
      // back to where it was.
      widenTrails(wobble_++ % 8 < 4 ? 8 : -8);
    }
    if (m_bTrailChange) {
      widenTrails(-10);
      wobble_ = 0;
      // From 0 the counter runs down to -11: the trails narrow by 10 in each of 11 frames, and the
      // last of them ends the trails. If the fade begins during growth, the frame's 10 more and 10
      // less cancel out, and the counter falls by two a frame until the growth is used up.
      trailRuns_ = --m_nTrailEnhanceCount >= -TRAIL_STRENGTHEN_COUNT;
      if (!trailRuns_) HXUIShaderContainer::setUseShaderEffect(false);
    }
    sprite_->tell("updateTrail", 0, 0);
  }

  // Not owned. The container must still exist when onExit() runs, which stops its schedule.
  HXUIShaderContainer& m_root;
  const Ref<CEffectSprite> sprite_;
  std::optional<Point> rippleCamera_, blackHoleCamera_;  // none: it doesn't run
  bool trailRuns_ = false, m_bTrailChange = false;       // it fades
  int m_nTrailEnhanceCount = 0;                          // frames of growth left; below 0, frames of fading
  unsigned wobble_ = 0;
};
// initShader() gives this name to the schedule as a string, so a renaming must change both.
SCP_METHODS(ShaderEffect, onUpdateShader)

Weak<ShaderEffect>& running() { return world().part<Weak<ShaderEffect>>(); }
}  // namespace

void ShaderManager::initShader(HXUIShaderContainer& container) {
  // Stands before the returns below, so that the switch is off even where no effect gets set up.
  HXUIShaderContainer::setUseShaderEffect(false);
  if (GOLBLE_SWITCH::DEBUG_NO_SKILL_SHADER || GlobalData.m_tPlayerSysSetUp.sEffect != "SPEC") return;
  const Ref<CEffectSprite> sprite = CEffectSprite::create();
  if (!sprite) return;
  container.setShaderSprite(sprite);
  sprite->tell("initShader", "kshader_effect.vsh", "kshader_effect.fsh");
  sprite->tell("resetTrailCount");
  for (const char* slots : {"initRippleBuffer", "initTrailBuffer"}) sprite->tell(slots, 2);
  // Each effect starts switched off, and its opening function turns it on.
  for (const char* use : {"setUseRippleEffect", "setUseTrailEffect", "setUseBlackholeEffect"})
    sprite->tell(use, 0);
  sprite->tell("setTextureSize", view.w, view.h);
  const auto effect = make<ShaderEffect>(container);
  running() = effect;
  container.setScpObjectIndex(effect);
  container.enableSchedule("onUpdateShader");
  container.startShader();
}

void ShaderManager::createRippleShader(Point centre) {
  if (running()) running()->openRipple(onScreen(centre));
}

void ShaderManager::closeRippleShader(double delay) {
  // A delay of 0 or less ends the ripples within this call.
  if (running()) delay > 0 ? running()->closeRippleAfter(delay) : running()->closeRipple();
}

void ShaderManager::openBlackHoleShader(Point centre) {
  if (running()) running()->openBlackHole(onScreen(centre));
}

void ShaderManager::closeBlackHoleShader() {
  if (running()) running()->closeBlackHole();
}

void ShaderManager::resetTrailShader() {
  if (running()) running()->resetTrail();
}

void ShaderManager::createTrailShader(Point from, Point to) {
  // Both places use the camera of this moment. Trails are not shifted afterwards when it moves, as
  // ripples and the black hole are.
  if (running()) running()->openTrail(onScreen(from), onScreen(to));
}

void ShaderManager::closeTrailShader() {
  if (running()) running()->closeTrail();
}
