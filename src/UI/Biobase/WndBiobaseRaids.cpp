#include "UI/Biobase/WndBiobaseRaids.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/BattleHud/WndBiobaseGun.h"
#include "UI/Biobase/WndBiobase.h"
#include "UI/Stages/StageChecks.h"

using namespace ProtocolDefine;

SCP_METHODS(WndBiobaseRaids, onRaids, onPlayGame)

namespace {
int ofBoard(std::string_view member) { return playerRecord("PlayerBioBase").get(member).integerOr(0); }
}  // namespace

void WndBiobaseRaids::onOpen() {
  regOne<&WndBiobaseRaids::parse_POINTS_RaidsBiochemistryPointsOk>(POINTS_RaidsBiochemistryPointsOk);
  updateUIWnd();
}

void WndBiobaseRaids::updateUIWnd() {
  setText("ttfInfo", LangMgr::format("TEXT_BIOBASE_RAIDSINFO", ofBoard("MaxPointsNum"),
                                     ofBoard("SkipPointsNum"), index() / 2 + 1));
  setText("ttfCount", LangMgr::format("TEXT_BIOBASE_RAIDSTICKETS", StageChecks::sweepTickets()));
}

void WndBiobaseRaids::onRaids() {
  send(POINTS_RaidsBiochemistryPoints,
       {{"nPointsNum", index() / 2}, {"nPointsId", m_tData->get("PointsId")}});
}

void WndBiobaseRaids::parse_POINTS_RaidsBiochemistryPointsOk() {
  Tips::notice(LangMgr::get("TEXT_BIOBASE_RAIDSOK"));
  playerRecord("PlayerInfoBaseExtend")
      .set("RaidsVolume", StageChecks::sweepTickets() - ofBoard("RaidsVolume"));
  m_tData->set("Status", true);
  if (WndBiobase* map = WndBiobase::instance()) {
    map->updateMosterListItem(index());
    map->setBoxCanOpen(index() + 1);
    map->_createFogByIndex(index());
  }
  remove();
}

void WndBiobaseRaids::onPlayGame() {
  WndBiobaseGun::openWnd(*m_tData);
  remove();
}
