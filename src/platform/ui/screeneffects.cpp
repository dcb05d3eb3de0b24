#include "platform/ui/screeneffects.h"

SCP_METHODS(HXUIShaderContainer)

namespace {
bool inUse = false;
}

Ref<CEffectSprite> CEffectSprite::create() {
  return Bridge::call("CEffectSprite", "create").truthy() ? make<CEffectSprite>() : nullptr;
}

void HXUIShaderContainer::setUseShaderEffect(bool use) { inUse = use; }
bool HXUIShaderContainer::getUseShaderEffect() { return inUse; }
