#include "UI/TownHud/WndSelectBigMap.h"

#include "Battle/World/TownScene.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/SceneReturn.h"
#include "Records/Record.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndSelectBigMap)
SCP_METHODS(CellSelectBigMap, onTravel)

namespace {
OFFER(WndSelectBigMap, openWnd, isExist, getTownPos)

std::string nameOfTown(const Value& sceneId) { return "town" + sceneId.toText(); }

/// Whether a task leads to somebody in that town.
bool isGuidedTo(const Value& sceneId) {
  const Ref<Table>& guide = GlobalData.m_tTaskGuideInfo;
  return GlobalData.m_bTaskGuide && guide && guide->has("sNPCID") && guide->get("nChapterId") == sceneId;
}
}  // namespace

void WndSelectBigMap::openWnd() {
  if (!isExist()) open();
}

Value WndSelectBigMap::getTownPos(int sceneId) {
  const WndSelectBigMap* map = instance();
  const HXUIElement* town = map ? map->root().getChildElement(nameOfTown(sceneId)) : nullptr;
  return town ? Util::getElementPos(town->getChildElement("imgTown_CellSelectBigMap")) : nil;
}

void WndSelectBigMap::onOpen() {
  auto towns = make<Table>();
  const Record* map = findPlayerRecord("MapSectionData");
  if (const Table* chapters = map ? map->get("MapPassSectionList").tableOrNull() : nullptr)
    for (const auto& [id, chapter] : *chapters)
      if (Record::from(chapter)) towns->append(chapter);
  addRowsOneByOne("conTable", towns, newCell<CellSelectBigMap>);
  CellTeach::nextTeach();
}

bool CellSelectBigMap::isHere() const {
  const TownScene* town = TownScene::current();
  return town && Value(town->townId()) == record().get("ScenesId");
}

/// Empty: nothing.
std::string CellSelectBigMap::whatIsMissing() const {
  double level = ThePlayer::level();
  if (record().get("NeedLevel").numberOr(0) > level)
    return LangMgr::format("TEXT_STATE_OPENLEVEL", record().get("NeedLevel").toText());
  return record().get("IsShow").truthy() ? "" : LangMgr::get("TEXT_TOWN_CLOSED");
}

void CellSelectBigMap::updateUICell() {
  auto& picture = child<HXUIImage>("imgTown");
  picture.setFile(record().get("ArchitectureIcon").textOr(""));
  picture.setContentSize({170, 130});
  const std::string missing = whatIsMissing();
  picture.setGrayRender(!missing.empty());
  setText("txtName", record().get("ChapterName"));
  setText("txtState", isHere() ? LangMgr::get("TEXT_TOWN_HERE") : missing);
  show("conGuided", isGuidedTo(record().get("ScenesId")));
  child("conTown").setName(nameOfTown(record().get("ScenesId")));
}

void CellSelectBigMap::onTravel() {
  if (!chkClickInterval() || isHere()) return;
  AudioMgr::playClick();
  if (const std::string missing = whatIsMissing(); !missing.empty()) return Tips::notice(missing);
  int town = record().get("ScenesId").integer();
  WndSelectBigMap::dealOutSide(OutSide::close);
  GlobalFunc::returnSceneTown(town);
}
