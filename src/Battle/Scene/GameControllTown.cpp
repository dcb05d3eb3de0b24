/*
 * Builds a town from its scene file and runs it frame by frame. initData makes the map, then turns
 * the entries of the object layer into the soldier and the list of figures. After that update
 * moves them, keeps the view on the soldier and reacts to the talk state that GlobalData holds.
 * The soldier and the figures are made on m_map, so the map has to come first and is let go last.
 */
#include "Battle/Scene/GameControllTown.h"

#include <algorithm>

#include "Battle/Scene/GameSceneTown.h"
#include "Battle/World/SpriteManage.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "Protocol/Player/PlayTimeLimits.h"
#include "UI/BattleHud/CellCompass.h"
#include "UI/Talk/WndTalking.h"

SCP_METHODS(GameControllTown)

void GameControllTown::init() {
  if (inf().m_bIsFirstIntoGame) Modules::tell("NewTeachingManage:init");  // the town is introduced
}

// ---- who stands there

void GameControllTown::initData(const Table& sceneFile, HXUIElement& mapContainer) {
  m_map = std::make_unique<TownMap>(sceneFile, m_tGameScene->m_sFileName, mapContainer);
  if (const Table* objects = sceneFile.get("mapObjectLayer").tableOrNull())
    for (const auto& [key, object] : *objects)
      if (const Table* entry = object.tableOrNull()) addFigure(*entry);
  // Without a "Role" entry the soldier starts in the middle: on a map of 2000 by 1000 at (1000,
  // 500). Later code uses m_soldier unchecked and relies on this.
  if (!m_soldier) m_soldier = make<TownSoldier>(*m_map, Point{m_map->size().w / 2, m_map->size().h / 2});
  SpriteManage::setRole(m_soldier.get());
  // Has to follow the loop above, since it looks for the portal among the figures, and precede
  // lookAt, so that the view starts at his final place.
  if (m_tGameScene->m_bFromBattle) placeAtPortal();
  m_map->lookAt(m_soldier->place());
  showTaskMarks();
}

// The template's ExParam leads to the parameters, whose ScpTableName chooses the class. An entry
// that lacks a link of this chain, or has another name, is passed over in silence. A second "Role"
// entry would replace the first soldier.
void GameControllTown::addFigure(const Table& entry) {
  const Table* kind = entry["templateInf"].tableOrNull();
  const Table* base = entry["baseInf"].tableOrNull();
  if (!kind || !base) return;
  const NpcTemplate* npc = BattleUtil::npcTemplate(kind->get("NpcTemplateId").toNumber().integerOr(0));
  const Table* params = npc ? BattleUtil::npcExParam(npc->ExParam) : nullptr;
  if (!params) return;
  const Value& name = params->get("ScpTableName");
  Point place{base->get("x").toNumber().numberOr(0), base->get("y").toNumber().numberOr(0)};
  if (name == "Role")
    m_soldier = make<TownSoldier>(*m_map, place);
  else if (name == "NPC")
    m_figures.push_back(make<TownNpc>(*m_map, *npc, *params, place));
  else if (name == "Portal")
    m_figures.push_back(make<TownPortal>(*m_map, *npc, place));
}

void GameControllTown::placeAtPortal() {
  // With the portal at (500, 300) he stands at (400, 270). Without a portal he stays where he was.
  if (const TownFigure* portal = getNPCSpriteById(TownPortal::levelNpcId))
    m_soldier->resetPosition(portal->place() - Point{100, 30});
}

TownFigure* GameControllTown::getNPCSpriteById(int npcId) const {
  // If several figures share an id, the first in the order of creation is found.
  auto found = std::find_if(m_figures.begin(), m_figures.end(),
                            [npcId](const auto& figure) { return figure->npcId() == npcId; });
  return found == m_figures.end() ? nullptr : found->get();
}

void GameControllTown::setAllSpriteVisible(bool visible) {
  for (const auto& figure : m_figures) figure->element().setVisible(visible);
  if (m_soldier) m_soldier->element().setVisible(visible);
}

void GameControllTown::showTaskMarks() {
  for (const auto& figure : m_figures)
    if (auto* npc = dynamic_cast<TownNpc*>(figure.get())) npc->showTaskMark();
}

void GameControllTown::leaveScene() {
  GameControllBase::leaveScene();
  m_figures.clear();
  m_soldier = nullptr;
  m_map = nullptr;
}

// ---- a frame

void GameControllTown::update(double clock) {
  constexpr double longestStep = 0.2, robotsWalkEvery = 10;
  // A frame moves the figures by 0.2 s at most, so after a stall of 3 s they don't leap. This also
  // covers the first frame, as m_nTimeStamp starts at 0.
  double seconds = std::min(clock - m_nTimeStamp, longestStep);
  m_nTimeStamp = clock;
  PlayerProcess::doIndulgeChk();
  m_soldier->update(seconds);
  for (const auto& figure : m_figures) figure->update(seconds);
  m_map->lookAt(m_soldier->place());

  GlobalFuncOrder::chkRecord();
  GlobalFuncOrder::chkRecordSpecial();
  // Reading the flag also clears it, so one change of the talk state calls showTalk once.
  if (std::exchange(GlobalData.m_bNPCTalkChg, false)) showTalk();
  if (GlobalData.m_bOpenTalkDetailWnd) {  // nobody walks away from a talk
    CellCompass::reset();
    setRoleStand();
  }
  // m_nLastMoveTime is empty at first, so the robots walk in the first frame and then after more
  // than 10 s each time.
  if (!m_nLastMoveTime || clock - *m_nLastMoveTime > robotsWalkEvery) {
    m_nLastMoveTime = clock;
    Modules::tell("ProtocolProcessorMAP:moveRobotPlayerRandom");
  }
}

/// Near an NPC a short talk window shows; the player opens the whole talk with a tap, and a task guide that
/// has led him here opens it at once.
void GameControllTown::showTalk() {
  // The old offer goes before anything else is decided, so that two never show together.
  if (HXUIElement* offer = m_tGameScene->root().getChildElement("WndTalkingShort"))
    offer->removeFromParentAndCleanup();
  const auto& talk = GlobalData.m_tNPCTalkInfo;
  if (!talk) return WndTalking::dealOutSide(OutSide::close);
  if (WndTalking::isExist()) return;
  WndTalkingShort* offer = WndTalking::onOpenWndShort();
  const Ref<Table>& guide = GlobalData.m_tTaskGuideInfo;
  // A guide to another NPC keeps its flag for later, and the short window stays up. The flag is
  // cleared only on a match, before the whole talk opens, so one guide opens one talk.
  if (!GlobalData.m_bTaskGuide || !guide || guide->get("sNPCID") != Value(talk->m_sNPCID)) return;
  GlobalData.m_bTaskGuide = false;
  offer->onShowDetail();
}
