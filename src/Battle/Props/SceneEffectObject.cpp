// Adorns a map with a layout, an animation or both: among the objects, or on one of the other layers.
#include "Battle/Effects/Effects.h"
#include "Battle/Sprite/GameSprite.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "platform/ui/uisystem.h"

namespace {
class SceneEffectObject : public GameSprite {
  SCP_CLASS(SceneEffectObject, GameSprite)

  /// What its template names holds over the placement.
  void initExtendParams(const Table& params) override {
    for (auto [key, member] : {std::pair{"effectXML", &m_sElementEffectName},
                               {"effectArmature", &m_sArmatureEffectName},
                               {"layerID", &m_nLayerID}})
      if (const Value& value = params[key]; member->isNil() && value.toNumber() != -1) *member = value;
  }

  void initAfterAddToMap() override {
    if (m_armature) m_armature->setVisible(false);
  }

  void onCreated() override {
    m_bAlwaysActive = true;
    const int id = m_nLayerID.toNumber().integerOr(SceneFile::OBJECTS);
    HXUIElement* layer = id == SceneFile::OBJECTS ? nullptr : world().map.getLayer(id);
    if (m_sElementEffectName.isText()) addLayout(layer);
    if (m_sArmatureEffectName.isText())
      Effects::addArmature(layer ? *layer : *m_element, m_sArmatureEffectName.text(),
                           layer ? m_position : Point())
          ->play(0);
  }

  /// The layout says where it stands.
  void addLayout(HXUIElement* layer) {
    const Ref<HXUIElement> effect = HXUISystem::createElement(m_sElementEffectName.text());
    if (!effect) return;
    if (layer) return layer->addChild(effect);
    m_element->setPosition(effect->getPosition());
    effect->setPosition({});
    m_element->addChild(effect);
  }

  /// It may reach far beyond its own place.
  void setHideSwitch(bool) override {}
  bool canBeAttack() const override { return false; }

  Value m_sElementEffectName, m_sArmatureEffectName, m_nLayerID;
};
SCP_METHODS(SceneEffectObject)
SPRITE_CLASS(SceneEffectObject)
}  // namespace
