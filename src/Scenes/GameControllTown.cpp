#include "Scenes/GameControllTown.h"

#include <algorithm>
#include <cmath>

#include "Battle/Bullets/BulletManage.h"
#include "Battle/Effects/Effects.h"
#include "Battle/Player/OtherRole.h"
#include "Battle/Player/Role.h"
#include "Battle/Player/TownCrowd.h"
#include "Battle/Props/NPC.h"
#include "Battle/Props/Portal.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Stages/TownPresence.h"
#include "Protocol/Task/TaskProcess.h"
#include "Records/Record.h"
#include "Scenes/GameSceneTown.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellTownIntroduction.h"
#include "UI/WindowKeys.h"
#include "platform/ui/containers.h"

SCP_METHODS(GameControllTown)

namespace {
/// When the robots among the players last walked. It outlasts a visit, though each visit's clock starts anew.
std::optional<double> m_nLastMoveTime;

NPC::TaskMark taskMarkOf(const NPC& npc) {
  NPC::TaskMark mark = NPC::TaskMark::none;
  for (const Ref<Record>& task : TaskProcess::heldTasks()) {
    if (TaskProcess::isFinished(*task) && task->get("SubmitNpcCode") == npc.key())
      return NPC::TaskMark::canHandIn;
    if (task->get("TaskStatus") == GlobalDefine::TaskStatus::CANACCEPT &&
        task->get("ReceiveNpcCode") == npc.key())
      mark = NPC::TaskMark::canAccept;
  }
  return mark;
}
}  // namespace

void GameControllTown::initSprites() {
  if (inf().m_bFromBattle) placeAtPortal();
  showTaskMarks();
  GameControllBase::initSprites();
}

void GameControllTown::placeAtPortal() {
  if (const Portal* portal = Portal::getInstance()) Role::current()->resetPosition(portal->exit());
}

void GameControllTown::showTaskMarks() {
  if (World::current()) world().sprites.forEach<NPC>([](NPC& npc) { npc.showTaskMark(taskMarkOf(npc)); });
}

// ---- a frame

void GameControllTown::updateOwn(double clock) {
  constexpr double robotsWalkEvery = 10;
  if (world().role->isMoved()) _sendPlayerPos(clock);
  if (m_bShowGunArmature) world().bullets.update(clock);
  GlobalFuncOrder::chkRecord();
  // A window that closes starts this queue, too; without one nobody else would.
  if (!WindowKeys::topWindow() && !WndTalking::isExist()) GlobalFuncOrder::startRecordSpecial();
  if (std::exchange(GlobalData.m_bNPCTalkChg, false)) showTalk();
  if (GlobalData.m_bOpenTalkDetailWnd) setRoleStand();  // nobody walks away from a talk
  auto& crowd = world().part<TownCrowd>();
  crowd.m_bMayGrow = !CellTownIntroduction::isTownTeaching();
  crowd.update(clock);
  if (GameSceneTown* scene = GameSceneTown::getInstance()) scene->showNearMarker(crowd.m_tNear.get());
  if (!m_nLastMoveTime || std::abs(clock - *m_nLastMoveTime) > robotsWalkEvery) {
    m_nLastMoveTime = clock;
    crowd.moveRobotPlayerRandom();
  }
}

/// Whoever walks tells the other players where he is, and now and then asks for more of them.
void GameControllTown::_sendPlayerPos(double clock) {
  constexpr double pause = 2, leastWay = 20;
  const Point here = world().role->m_position, way = here - m_lastSentPos;
  if (clock - m_nPosStamp >= pause && std::max(std::abs(way.x), std::abs(way.y)) >= leastWay) {
    m_lastSentPos = here;
    m_nPosStamp = clock;
    MapProcess::sendPlayerMove(MapProcess::Act::move);
  }
  if (!m_nGetPosStamp) m_nGetPosStamp = clock;
  const Value every = GlobalData.m_tSysSetUp->get("nGetMoveOkTime").toNumber();
  if (every.isNumber() && clock - *m_nGetPosStamp >= every.number()) {
    m_nGetPosStamp = clock;
    MapProcess::getPlayerMove();
  }
}

/// Near an NPC a short talk window shows; the player opens the whole talk with a tap, and a task guide that
/// has led him here opens it at once.
void GameControllTown::showTalk() {
  if (HXUIElement* offer = GameSceneBase::current()->root().getChildElement("WndTalkingShort"))
    offer->removeFromParentAndCleanup();
  const auto& talk = GlobalData.m_tNPCTalkInfo;
  if (!talk) return WndTalking::dealOutSide(OutSide::close);
  if (WndTalking::isExist()) return;
  WndTalkingShort* offer = WndTalking::onOpenWndShort();
  const Ref<Table>& guide = GlobalData.m_tTaskGuideInfo;
  if (!GlobalData.m_bTaskGuide || !guide || guide->get("sNPCID") != Value(talk->m_sNPCID)) return;
  GlobalData.m_bTaskGuide = false;
  offer->onShowDetail();
}
