/*
 * Watches how near the player is and turns each change into an arrival or a leaving. The talk on
 * offer lives in GlobalData.m_tNPCTalkInfo, which all of a town's people share: whoever fills it
 * holds it until the player leaves him. m_bNPCTalkChg is raised with every offer and withdrawal.
 */
#include "Battle/Props/NPC.h"

#include <cmath>

#include "Battle/Effects/Effects.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/Text.h"

SCP_METHODS(NPC)
SPRITE_CLASS(NPC)

void NPC::initAfterAddToMap() {
  GameSprite::initAfterAddToMap();
  key_ = std::to_string(world().inf.m_nSceneId) + "_" + std::to_string(m_row->NpcID);
  name_.showName(*m_element, m_row->NpcName, m_row->Height + 5, {231, 200, 109});
}

/// The lines of his template hold over those of the scene file.
void NPC::initExtendParams(const Table& params) {
  if (m_tNpcTalk.isNil() && params["NpcTalk"].isText())
    m_tNpcTalk = listOf(Util::Split(params["NpcTalk"].text(), "|"));
}

void NPC::playAction() {
  GameSprite::playAction();
  // Asks for word of the gesture's end, upon which handleActionOver returns him to ST_STAND.
  if (m_nState == SMALL_ACTION) reportActionOver(*m_armature);
}

/// The player can talk to one of them at a time.
bool NPC::updateLogic(double) {
  constexpr double reach = 100;
  const auto& talk = GlobalData.m_tNPCTalkInfo;
  // Returns before isPlayerNear_ is touched, so someone passed over now still notices the arrival
  // once the other talk is gone.
  if (talk && talk->m_sNPCID != key_) return true;
  const Point away = world().role->m_position - m_position;
  // Near is a square, not a circle: (90, 90) away counts, (0, 120) does not.
  const bool isNear = std::abs(away.x) < reach && std::abs(away.y) < reach;
  const Ref<Table>& guide = GlobalData.m_tTaskGuideInfo;
  if (isNear != isPlayerNear_)
    isNear ? arrive() : leave();
  else if (isNear && GlobalData.m_bTaskGuide && guide && guide->get("sNPCID") == key_)
    offerTalk();
  isPlayerNear_ = isNear;
  return true;
}

void NPC::arrive() {
  setState(SMALL_ACTION);
  if (!m_armtureLight) {
    m_armtureLight = Effects::addArmature(*m_element, "ani_effect_uief009_3", {}, -1);
    m_armtureLight->play(0);
  }
  m_armtureLight->setVisible(true);
  offerTalk();
}

void NPC::offerTalk() {
  // A talk already on offer is kept, yet the flag is raised again, which renews the offer for a
  // task guide.
  if (!GlobalData.m_tNPCTalkInfo)
    GlobalData.m_tNPCTalkInfo = NPCTalkInfo{key_, m_row->NpcName, m_row->NpcBodyImg, m_tNpcTalk};
  GlobalData.m_bNPCTalkChg = true;
}

void NPC::leave() {
  // The light exists by now, since leaving follows an arrival and arrive creates it.
  m_armtureLight->setVisible(false);
  GlobalData.m_tNPCTalkInfo.reset();
  GlobalData.m_bNPCTalkChg = true;
}

void NPC::showTaskMark(TaskMark mark) {
  Effects::remove(taskMark_);
  // The old mark is gone by this point, so none, or a failed creation, leaves him without one.
  if (mark == TaskMark::none || !(taskMark_ = HXArmature::create("ani_effect_uief031_1"))) return;
  taskMark_->setAnchorPointScpTo(0.5, 0);
  taskMark_->setScaleY(0.6);
  taskMark_->setPosition(0, m_row->Height + 20);
  taskMark_->play(mark == TaskMark::canAccept ? 2 : 0);
  m_element->addChild(taskMark_);
}
