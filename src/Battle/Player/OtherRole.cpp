#include "Battle/Player/OtherRole.h"

#include "Battle/Rules/Geometry.h"
#include "Battle/World/SpriteFactory.h"
#include "ClientData/Tables/ServerTables.h"
#include "Protocol/Stages/FigureData.h"

SCP_METHODS(OtherRole)
SPRITE_CLASS(OtherRole)

OtherRole::OtherRole() {
  m_nShadowScaleWidth = 35;
  m_nFaceAngle = 1.5 * BattleUtil::PI;
  // He goes straight to where he was seen last. Stopped by a wall, he would never arrive.
  m_bCheckBlock = false;
}

void OtherRole::initAni() {
  m_armature = m_look.init(*m_element, PlayerProcess::getPlayerDress(LookKind::Battle, nullptr, 0));
}

void OtherRole::setPlayerInfo(const FigureData& player) {
  m_nId = player.nId;
  m_namePlate.showInTown(*m_element, m_row->Height, player.sName, player.sTitle, player.sBadgeIcon, Color{});
  m_look.resetAllAni(player.look);
  m_nActionId = -1;
  updateActionId();
  if (!player.tPetList) return;
  std::vector<int> ids;
  for (const Ref<Record>& pet : *player.tPetList) ids.push_back(pet->get("ItemId").integerOr(0));
  if (std::exchange(petIds_, ids) != ids) m_tPetManager.init(*player.tPetList);
}

SpriteAction OtherRole::getActionId(int state, double faceAngle) {
  const auto pose = state == ST_WALK && !m_look.rides() ? RoleLook::WALK : RoleLook::STAND;
  return {RoleLook::actionOf(pose, faceAngle), RoleLook::mirrorOf(faceAngle)};
}

void OtherRole::updateActionId() {
  m_look.setMirror(RoleLook::mirrorOf(m_nFaceAngle));
  Actor::updateActionId();
}

/// Who is there already must not keep to the way he was going.
void OtherRole::moveTo(Point place) {
  setState(ST_STAND);
  Actor::moveTo(place);
}

void OtherRole::dead() {
  m_tPetManager.releasePet();
  Actor::dead();
}
