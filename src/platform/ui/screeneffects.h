// Effects that distort the whole screen. Nothing draws them: what they are told is recorded.
#pragma once

#include "platform/device/bridges.h"
#include "platform/ui/containers.h"

class CEffectSprite : public Shared {
 public:
  /// Makes the sprite that distorts the screen. Gives null, and so all these effects stay off, unless a
  /// script offers it: Bridge::answer("CEffectSprite", "create", true).
  static Ref<CEffectSprite> create();
  /// Starts an effect: sprite->tell("putRippleXY", x, y, 2.5, 0.4, 0.07, 0.008, 1)
  template <class... A>
  void tell(std::string_view operation, const A&... args) {
    Bridge::call("CEffectSprite", operation, args...);
  }
};

/// Holds the effect sprite in a battle's layout.
class HXUIShaderContainer : public HXUIContainer {
  UI_WIDGET(HXUIShaderContainer, HXUIContainer)
 public:
  /// Switches the effects of all these containers on or off.
  static void setUseShaderEffect(bool use);
  static bool getUseShaderEffect();
  void setShaderSprite(const Ref<CEffectSprite>& sprite) { sprite_ = sprite; }
  CEffectSprite* getShaderSprite() const { return sprite_.get(); }
  void startShader() { Bridge::call("HXUIShaderContainer", "startShader"); }

 private:
  Ref<CEffectSprite> sprite_;
};
