// What shows on and around an actor.
#include <array>

#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/Switches.h"
#include "Global/Device/PlatformCheck.h"
#include "core/random.h"
#include "platform/ui/shaders.h"

using namespace Effects;

// The circle is made at the art's own size first, because the scale needs its width: a range of
// 150 with art 200 wide gives 2 * 150 / 200 = 1.5.
Ref<HXArmature> Actor::initWarningArmature(double range, Point centre) {
  auto circle = addArmature(world().map.getObjLayer(), "ani_eskill_eskill001_3", centre);
  circle->play(0);
  circle->setScale(2 * range / circle->getContentSize().w);
  return circle;
}

void Actor::addHpBar(Point place, Point scale) {
  // The bar is looked up by its tag first, so an element that already carries one gets it moved
  // and rescaled instead of a second one. It stays hidden until showHpBar.
  m_hpBar = m_element->getChildByTag(hpBarTag);
  if (!m_hpBar) {
    m_hpBar = addLayout(*m_element, "CellHpbar", {}, 2);
    m_hpBar->setTag(hpBarTag);
  }
  m_hpBar->setPosition(place);
  m_hpBar->setScales(scale);
  m_hpBar->setVisible(false);
}

void Actor::showHpBar() {
  if (!m_hpBar) return;
  m_hpBar->setVisible(getPro(PRO_HP) > 0);
  // The lower bound of 1 keeps a maximum of 0 from being divided by. With 30 of 120 hit points the
  // bar stands at 25 percent.
  HXUIProgress::scpTo(m_hpBar->getChildElement("progEnemyHP_CellHpBar"))
      ->setPercentage(100 * getPro(PRO_HP) / std::max(1.0, getPro(PRO_MAX_HP)));
}

void Actor::_showBeAttackShader() {
  constexpr double flash = 0.01;
  if (GOLBLE_SWITCH::DEBUG_NO_SHINE_SHADER || !m_armature || m_nState == ST_ATTACK) return;
  // Hits that fall within 0.01 s of the last flash start no new one, so a burst in one frame sets
  // the shader once.
  if (world().clock - m_nHurtShaderStamp < flash) return;
  m_nHurtShaderStamp = world().clock;
  m_armature->setShader("kshader_shine.vsh", Shaders::shine);
  Effects::runAfter(*m_armature, flash, callback<&HXArmature::resetShader>(m_armature.get()));
}

void Actor::showBleed() {
  constexpr double BLEED_PROBABILITY = 0.1, spurtTime = 0.2;
  if (GOLBLE_SWITCH::DEBUG_NO_BLEED || !m_row || m_row->NpcType != NPC_TYPE_HUMAN) return;
  // A call gets past this with a chance of about one in ten, and only when more than 0.4 s have
  // gone by since the last spurt.
  if (Random::fraction() > BLEED_PROBABILITY || world().clock - m_nLastShowBleedStamp <= 2 * spurtTime)
    return;
  if (GlobalFunc::chkNeedIndulge()) return;  // minors see no blood
  m_nLastShowBleedStamp = world().clock;
  HXUIElement& layer = world().map.getObjLayer();
  // Spurt and stain go into the map's layer, so they stay where the blow fell when the actor walks
  // on. This converts places in its element to places in that layer.
  const Transform toMap = m_element->toParent();

  constexpr std::string_view spurts[] = {"ani_effect_par043_1_1", "ani_effect_par043_1_2",
                                         "ani_effect_par043_1_3"};
  auto spurt = addLayout(layer, spurts[Random::whole(0, 2)], toMap.apply({0, m_colSize.h / 2}),
                         GameMap::Z_ORDER_HIT_EFFECT);
  spurt->setScale(1.5);
  removeAfter(*spurt, spurtTime);

  const int direction = Random::whole(0, 359);
  // With an empty start point this is an offset from the actor, 50 to 100 long, which toMap then
  // turns into a place on the map.
  const Point beside = BattleUtil::GetPointByAngle(direction, {}, Random::whole(50, 100));
  auto stain = addImage(layer, "effect/hurtEffect/ani_effect_ef002.png", toMap.apply(beside),
                        GameMap::Z_ORDER_DEAD_EFFECT);
  stain->setRotation(Random::whole(0, 359));
  stain->setScale(Random::whole(60, 100) * 0.01);
  stain->runUIAction(sequence(delay(2), fadeTo(0.5, 0), removeSelfAction()));
}

void Actor::showExplode() {
  const Point middle = m_element->toParent().apply({0, m_armature ? m_armature->getContentSize().h / 2 : 0});
  playOnce(world().map.getObjLayer(), "ani_rskill_rskill003_3", middle, 1000)->setScale(0.2);
}

void Actor::showGeneralTextEffect(std::string_view text, Color color) {
  if (text.empty()) return;
  constexpr double FLOAT_FONT_SIZE = 25;
  auto label = HXUILabelTTF::create(text, FLOAT_FONT_SIZE, color);
  label->setPosition(m_position + Point{0, 80});
  label->setOpacity(0);
  world().map.getObjLayer().addChild(label, 10000);
  // Both sequences run side by side. The text rises 80 in 1.3 s, but has already faded out after
  // 0.8 s; the removal belongs to the longer one.
  label->runUIAction(sequence(moveBy(0.5, {0, 50}), moveBy(0.8, {0, 30}), removeSelfAction()));
  label->runUIAction(sequence(fadeTo(0.4, 255), delay(0.1), fadeTo(0.3, 0)));
}

void Actor::showGeneralTetEffByImg(JumpFont::Kind kind, std::optional<double> value) {
  // One slot for each kind up to TEXT_DIKANG, kept in the world and therefore shared by its
  // actors. A kind added behind TEXT_DIKANG needs a larger array.
  struct ShowJumpFontCtrl : std::array<double, JumpFont::TEXT_DIKANG + 1> {};
  double& last = world().part<ShowJumpFontCtrl>()[kind];
  // A text that is held back leaves the stamp alone, so steady calls can't starve it: called every
  // 0.1 s, it shows at 0, 0.2 and 0.4.
  if (world().clock - last < 0.15) return;
  last = world().clock;
  JumpFont::showGeneralTetEffByImg(*this, kind, value);
}
