/*
 * Moves and draws those who stand on a town's map. Each has an element in the map's object layer,
 * with its armature and name as children. The soldier walks in the direction last given to move(),
 * or along the points that walkTo() got from the map; stand() ends both. NPCs and portals look up
 * the soldier in their own update() and compare places. The NPCs share GlobalData.m_tNPCTalkInfo,
 * which belongs to one of them at a time, while a portal opens once and must then be armed again.
 */
#include "Battle/Town/TownFigures.h"

#include <algorithm>
#include <cmath>

#include "Battle/Scene/GameSceneTown.h"
#include "Battle/Town/TownMap.h"
#include "Battle/World/SpriteManage.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "Global/Text.h"
#include "Global/UiHelper.h"
#include "Protocol/Player/PlayerDress.h"
#include "UI/Task/HeldTasks.h"
#include "platform/widgets.h"

namespace {
/// Above the feet.
constexpr double nameHeight = 128, markHeight = 160;
}  // namespace

// ---- all of them

SCP_METHODS(TownFigure)

TownFigure::TownFigure(TownMap& map, std::string_view armature, Point place)
    : m_map(map), m_element(HXUIElement::create()), m_body(HXArmature::create(armature)) {
  // Without an armature the figure still has its element, place and name, so later uses of m_body
  // test it too.
  if (m_body) {
    m_body->useBasePoint();
    m_element->addChild(m_body);
  }
  map.objects().addChild(m_element);
  placeAt(place);
  play(0);
}

/// Whoever stands further down stands in front.
void TownFigure::placeAt(Point place) {
  m_element->setPosition(place);
  // On a map 1000 high, a figure at y 200 gets order 800 and covers one at y 600, which gets 400.
  m_element->setZOrder(static_cast<int>(m_map.size().h - place.y));
}

void TownFigure::play(int animation) {
  // Callers ask for their animation every frame; starting it again each time would hold it at its
  // first frame.
  if (m_body && m_body->getPlayingIndex() != animation) m_body->play(animation);
}

void TownFigure::showName(std::string_view name, Color color) {
  if (m_name) m_name->removeFromParentAndCleanup();
  m_name = HXUIStrokeTTF::create(name, 20, color, 2, {0, 0, 0});
  m_name->setPosition(0, nameHeight);
  m_element->addChild(m_name, 50);
}

// ---- the player's soldier

SCP_METHODS(TownSoldier, initShowInf, resetLookAni, checkUpdateChangeSpeedEffect, setSpeedScale)

namespace {
constexpr int soldierTemplate = 1;
// Stands in when the template row is missing or its speed isn't positive.
constexpr double usualSpeed = 220;
/// His armature has nine facings of each pose: from behind over his left side to his front.
constexpr int facings = 9, standing = 0, walking = 1;

double speedOfSoldier() {
  const NpcTemplate* soldier = BattleUtil::npcTemplate(soldierTemplate);
  return soldier && soldier->MoveSpeed > 0 ? soldier->MoveSpeed : usualSpeed;
}
}  // namespace

TownSoldier::TownSoldier(TownMap& map, Point place)
    : TownFigure(map, PlayerProcess::getPlayerDress(LookKind::Battle).body, place),
      m_nSpeed(speedOfSoldier()) {
  dress();
  face(-M_PI / 2);
  initShowInf();
  if (const Record* effects = findPlayerRecord("PlayerEffectPool"))
    checkUpdateChangeSpeedEffect(effects->get("EffectPoolList"));
  // Comes after the effects because both write m_nSpeedScale, and the last one counts.
  if (GlobalFunc::chkQuickGm()) setSpeedScale(GlobalFunc::quickGmSpeed);
}

void TownSoldier::dress() {
  if (!m_body) return;
  for (const DressPart& part : PlayerProcess::getPlayerDress(LookKind::Battle).dressedList)
    m_body->setDisplayData(0, part.sDressPart, part.sDressAni);
}

void TownSoldier::resetLookAni() {
  std::string body = PlayerProcess::getPlayerDress(LookKind::Battle).body;
  if (m_body && m_body->getArmatureName() != body) m_body->setArmatureName(body);
  dress();
}

void TownSoldier::initShowInf() {
  const Record* info = findPlayerRecord("PlayerInfoBase");
  if (info) showName(info->get("PlayerName").textOr(""), {133, 202, 49});
}

// Starts again from 1, so an effect that has gone from the list loses its influence. A matching
// entry sets the scale and doesn't add to it. With ValueType 1 the value counts ten-thousandths:
// 2000 gives 1.2, and from 5000 on the cap holds it at 1.5.
void TownSoldier::checkUpdateChangeSpeedEffect(const Value& effects) {
  constexpr int changesSpeed = 46;
  m_nSpeedScale = 1;
  if (const Table* all = effects.tableOrNull())
    for (const auto& [key, entry] : *all) {
      const Record* effect = Record::from(entry);
      if (!effect || effect->get("EffectType") != Value(changesSpeed)) continue;
      double share = effect->get("ValueType") == Value(1) ? 0.0001 : 1;
      m_nSpeedScale = 1 + std::min(0.5, effect->get("EffectValue").numberOr(0) * share);
    }
}

void TownSoldier::setShowAutoRoute(bool show) {
  // The armature itself is the flag: a repeated call changes nothing, and after a failed creation
  // the next call tries again.
  if (show == bool(m_autoRoute)) return;
  if (!show) {
    m_autoRoute->removeFromParentAndCleanup();
    m_autoRoute = nullptr;
  } else if ((m_autoRoute = HXArmature::create("ani_effect_ef031"))) {
    m_autoRoute->setPosition(0, markHeight);
    m_autoRoute->play(0);
    m_element->addChild(m_autoRoute, 50);
  }
}

void TownSoldier::move(double angle) {
  // An empty way makes update() follow the facing instead of a path.
  m_way.clear();
  m_bWalks = true;
  face(angle);
}

void TownSoldier::stand() {
  m_way.clear();
  m_bWalks = false;
  // The angle stays, but face() must run again to change from the walking animation to the
  // standing one.
  face(m_nFaceAngle);
}

void TownSoldier::walkTo(Point place) {
  m_way = m_map.findWay(this->place(), place);
  // When the map finds no way, he stops where he is.
  m_bWalks = !m_way.empty();
  face(m_nFaceAngle);
}

// The angle from straight up picks the facing: 0 is seen from behind, 8 from the front. Walking
// right, angle 0, gives a quarter turn from up, facing 4 and animation 4 + 9 = 13. The clamp keeps
// rounding errors out of acos, which has no result beyond 1.
void TownSoldier::face(double angle) {
  m_nFaceAngle = angle;
  double fromUp = std::acos(std::clamp(std::sin(angle), -1.0, 1.0));
  int facing = static_cast<int>(std::lround(fromUp / M_PI * (facings - 1)));
  play(facing + facings * (m_bWalks ? walking : standing));
  // The pictures show his left side, so ways to the right are mirrored. The small threshold keeps
  // straight up and down unmirrored, where the cosine is only nearly 0.
  if (m_body) m_body->setScaleX(std::cos(angle) > 1e-6 ? -1 : 1);
}

void TownSoldier::update(double seconds) {
  if (!m_bWalks) return;
  // At speed 220, scale 1 and 0.05 seconds, he gets 11 units far.
  double reach = m_nSpeed * m_nSpeedScale * seconds;
  if (m_way.empty()) return walk(Point{std::cos(m_nFaceAngle), std::sin(m_nFaceAngle)} * reach);
  Point rest = m_way.front() - place();
  double distance = std::hypot(rest.x, rest.y);
  if (distance > reach) {
    face(std::atan2(rest.y, rest.x));
    return placeAt(place() + rest * (reach / distance));
  }
  // A point within reach is taken exactly, which keeps him from swinging around it. What is left
  // of the frame's reach is dropped.
  placeAt(m_way.front());
  m_way.erase(m_way.begin());
  if (!m_way.empty()) return;
  stand();
  setShowAutoRoute(false);
}

/// Slides along walls, and gets out of one that he was put into.
void TownSoldier::walk(Point distance) {
  // A place outside the map counts as a wall too, since isOpen() refuses both.
  bool isInWall = !m_map.isOpen(place());
  // Tries the whole step, then its horizontal and its vertical part: (6, 8) against a wall above
  // becomes (6, 0). From inside a wall the first step is taken untested. If all three are blocked,
  // he stays.
  for (Point step : {distance, Point{distance.x, 0}, Point{0, distance.y}})
    if (isInWall || m_map.isOpen(place() + step)) return placeAt(place() + step);
}

// ---- townspeople

SCP_METHODS(TownNpc)

TownNpc::TownNpc(TownMap& map, const NpcTemplate& npc, const Table& params, Point place)
    : TownFigure(map, npc.NpcModel, place), m_sNpcName(npc.NpcName), m_sNpcBodyImg(npc.NpcBodyImg) {
  m_nNpcID = npc.NpcID;
  // NPC 12 of scene 3 gets "3_12". The task guide and the tasks' NPC codes are compared with this
  // text, so its form must stay. The current scene must exist by now.
  m_sKey = std::to_string(SpriteManage::getCurGameScene()->m_nSceneId) + "_" + std::to_string(m_nNpcID);
  if (params["NpcTalk"].isText()) m_tNpcTalk = listOf(Util::Split(params["NpcTalk"].text(), "|"));
  showName(m_sNpcName, {231, 200, 109});
  // Brings him back to animation 0 when the greeting that arrive() starts has ended.
  if (m_body) m_body->setAnimationFinishScpCallback(callback(this, [this] { play(0); }));
}

/// The player can talk to one of them at a time.
void TownNpc::update(double) {
  constexpr double reach = 100;
  const auto& talk = GlobalData.m_tNPCTalkInfo;
  const Soldier* soldier = SpriteManage::getRole();
  // While another NPC holds the talk, m_bNear stays as it was. If the soldier is still near when
  // that talk is cleared, arrive() runs then.
  if (!soldier || (talk && talk->m_sNPCID != m_sKey)) return;
  Point away = soldier->position() - place();
  bool isNear = std::abs(away.x) < reach && std::abs(away.y) < reach;
  bool isAwaited = GlobalData.m_bTaskGuide && GlobalData.m_tTaskGuideInfo &&
                   GlobalData.m_tTaskGuideInfo->get("sNPCID") == Value(m_sKey);
  if (isNear && !m_bNear)
    arrive();
  else if (isNear && isAwaited)
    startTalk();
  else if (!isNear && m_bNear)
    leave();
  m_bNear = isNear;
}

void TownNpc::arrive() {
  play(1);
  // The light is made at the first arrival and afterwards only shown and hidden.
  if (!m_footLight && (m_footLight = HXArmature::create("ani_effect_uief009_3"))) {
    m_footLight->useBasePoint();
    m_footLight->play(0);
    m_element->addChild(m_footLight, -1);
  }
  if (m_footLight) m_footLight->setVisible(true);
  startTalk();
}

void TownNpc::startTalk() {
  // A talk that is already there is kept; the change is reported in either case.
  if (!GlobalData.m_tNPCTalkInfo)
    GlobalData.m_tNPCTalkInfo = NPCTalkInfo{m_sKey, m_sNpcName, m_sNpcBodyImg, m_tNpcTalk};
  GlobalData.m_bNPCTalkChg = true;
}

void TownNpc::leave() {
  if (m_footLight) m_footLight->setVisible(false);
  // update() gets here only if the talk is this NPC's own or there is none, so no other NPC loses
  // his.
  GlobalData.m_tNPCTalkInfo.reset();
  GlobalData.m_bNPCTalkChg = true;
}

// Builds the mark anew from the held tasks, so it must be called again when they change. Handing
// in wins whatever the order of the tasks: it overwrites an earlier choice, while accepting only
// fills an empty one.
void TownNpc::showTaskMark() {
  constexpr int canAccept = 2, canHandIn = 0;  // animations of the mark
  std::optional<int> animation;
  for (const Ref<Record>& task : HeldTasks::all()) {
    const Value& status = task->get("TaskStatus");
    if (status == Value(GlobalDefine::TaskStatus::CANACCEPT) &&
        task->get("ReceiveNpcCode") == Value(m_sKey) && !animation)
      animation = canAccept;
    if (HeldTasks::isFinished(*task) && task->get("SubmitNpcCode") == Value(m_sKey)) animation = canHandIn;
  }
  if (m_taskMark) m_taskMark->removeFromParentAndCleanup();
  m_taskMark = animation ? HXArmature::create("ani_effect_uief031_1") : nullptr;
  if (!m_taskMark) return;
  m_taskMark->setPosition(0, markHeight);
  m_taskMark->play(*animation);
  m_element->addChild(m_taskMark, 50);
}

// ---- portals

SCP_METHODS(TownPortal)

TownPortal::TownPortal(TownMap& map, const NpcTemplate& portal, Point place)
    : TownFigure(map, portal.NpcModel, place) {
  m_nNpcID = portal.NpcID;
  // This portal lies below the figures and starts armed. The other kind starts unarmed, so a
  // soldier who is put down inside it isn't sent off at once.
  if (m_nNpcID == bigMapNpcId) {
    if (m_body) m_body->setScaleX(-1);
    m_element->setZOrder(-1);
    arm();
  }
}

void TownPortal::arm() { m_bArmed = true; }

void TownPortal::update(double) {
  const Soldier* soldier = SpriteManage::getRole();
  if (!soldier) return;
  if (m_nNpcID == levelNpcId) updateLevelPortal(soldier->position());
  if (m_nNpcID == bigMapNpcId) updateBigMapPortal(soldier->position());
}

/// Whoever has walked in must walk out again before it opens the next time.
void TownPortal::updateLevelPortal(Point soldier) {
  constexpr double inside = 55, near = 100, belowIt = 50;
  // The larger of both offsets makes the zones squares, centred 50 below the portal's place. For a
  // portal at (500, 300), a soldier at (570, 250) is 70 away: it plays animation 1 but doesn't
  // open.
  double away = std::max(std::abs(soldier.x - place().x), std::abs(soldier.y - place().y + belowIt));
  play(away >= inside && away < near ? 1 : 0);
  // Arming at 100 but opening below 55 keeps small steps around the inner edge from opening it
  // repeatedly.
  if (away >= near) arm();
  if (away >= inside || !m_bArmed) return;
  m_bArmed = false;
  GameSceneTown::createMap();
}

/// Opens for whoever passes it to the left.
void TownPortal::updateBigMapPortal(Point soldier) {
  bool isPast = soldier.x <= place().x + 5;
  if (isPast && m_bArmed) Modules::tell("WndSelectBigMap:openWnd", true);
  // Being to the right arms it, so each crossing tells the window once, and standing on the left
  // doesn't repeat it.
  m_bArmed = !isPast;
}
