// The teleport. A monster takes the time of two animations for it and can't be hit meanwhile; the soldier
// takes none.
#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "core/random.h"

// A monster goes through animation 0, disappear(), animation 1 and appear(), each animation's end
// calling the next step. For CAMP_ROLE disappear() is called directly and runs on into appear() at
// once.
void Actor::doTransfer(std::string_view effect) {
  if (world().isBattleEnd() || isDying()) return;
  setState(ST_STAND);
  m_bStartTransfer = true;
  // The effect is made once and then reused, so the name passed in counts only at the first
  // teleport.
  if (!m_armatureTranferEffect)
    m_armatureTranferEffect = Effects::addArmature(*m_element, effect, {0, m_colSize.h / 2});
  m_armatureTranferEffect->setVisible(true);
  if (m_nCamp == CAMP_ROLE) return disappear();
  m_armatureTranferEffect->play(0);
  m_armatureTranferEffect->setAnimationFinishScpCallback(callback<&Actor::disappear>(this));
}

void Actor::disappear() {
  const Actor* role = world().role;
  // The battle may have ended, or the actor begun to die, during the first animation. It then
  // stays where it is, and appear() only clears up.
  if (world().isBattleEnd() || isDying()) return appear();
  if (m_nCamp != CAMP_MONSTER || !role) {
    transFerToPoint(m_transferPoint);
    return appear();
  }
  const Point beside = BattleUtil::GetPointByAngle(Random::whole(0, 359), role->m_position, 100);
  const GameMap& map = world().map;
  // The place is 100 away from the soldier in a random direction. If that is a barrier or off the
  // map, his own position is taken.
  transFerToPoint(map.IsBarrier(beside) || !map.IsInMap(beside) ? role->m_position : beside);
  if (m_armature) m_armature->setVisible(false);
  m_armatureTranferEffect->play(1);
  m_armatureTranferEffect->setAnimationFinishScpCallback(callback<&Actor::appear>(this));
}

void Actor::transFerToPoint(Point place) {
  // Has to run before setPosition, since the camera moves by the same offset as the actor: from x
  // 500 to 1500 it goes from 300 to 1300.
  if (Camera& camera = world().camera; m_bUpdateCamera && !camera.isSpriteInCamera(place)) {
    camera.m_bSmoothly = false;  // the picture jumps with him
    camera.setNextCameraPos(camera.getPosition() + place - m_position);
    camera.update();
  }
  setPosition(place);
  // updateMove refreshes the grid only after a step, which a jump is not.
  updateGrid();
  setHideSwitch(false);
}

void Actor::appear() {
  if (m_nState == ST_DEAD) return;
  m_bStartTransfer = false;
  if (m_armature) m_armature->setVisible(true);
  m_armatureTranferEffect->setVisible(false);
}

Point Actor::getBlockPoint(double degrees, double distance) {
  return m_position + m_tMoveCtrl.checkCollision(BattleUtil::GetPointByAngle(degrees, {}, distance));
}
