#include "UI/Activities/WndActivityVip.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Activities/ActivityRecords.h"
#include "UI/ListWindow.h"
#include "UI/Player/WndPlayerInformation.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;

SCP_METHODS(WndActivityVip)

WndActivityVip::WndActivityVip(int tierId, int vipLevel)
    : Window({.panel = "conActivityVip", .flyIn = Fly{{0, 0.5}}, .flyOut = Fly{{1.5, 0.5}, 0.3}}),
      m_nParentID(tierId),
      m_nVipLevel(vipLevel) {}

void WndActivityVip::onOpen() {
  regOne<&WndActivityVip::parse_ACTIVITIES_GetVipPlayerListOk>(ACTIVITIES_GetVipPlayerListOk);
  child<HXUIImage>("imgName").setFile(PlayerProcess::getVipImg(m_nVipLevel));
}

Record* WndActivityVip::tier() const {
  const Record* fortune = findPlayerRecord("ActivityShareBliss");
  return fortune ? ActivityRecords::findRow(fortune->get("ActivitiesId").integer(), m_nParentID) : nullptr;
}

/// The players are asked for once and then stay in the tier's record.
void WndActivityVip::onEntered() {
  if (!tier()) return;
  if (const Table* players = tier()->get("VipList").tableOrNull()) return showPlayers(*players);
  send(ACTIVITIES_GetVipPlayerList, {{"nVipLevel", m_nVipLevel}});
}

void WndActivityVip::parse_ACTIVITIES_GetVipPlayerListOk(const Table& reply) {
  const Ref<Table> players =
      ServerRows::fromLists(reply, {"vnPlayerId", "vsPlayerName", "vnPlayerLevel", "vnPlayerSex"});
  if (players->empty() || !tier()) return;
  tier()->set("VipList", players);
  showPlayers(tier()->get("VipList").table());
}

void WndActivityVip::showPlayers(const Table& players) {
  showRows(*this, "conVipInfo", players, newCell<CellActivityVip>);
}

SCP_METHODS(CellActivityVip, onPlayerInfo)

void CellActivityVip::updateUICell() {
  for (const char* head : {"imgRole", "imgRole1"})
    PlayerProcess::setPlayerIcon(child<HXUIImage>(head), *table({{"nPlayerSex", record().get("PlayerSex")}}));
  std::string level = R"(<A P="1" IMG="common/num/text_num_orange.png" W="36" H="52" CHAR="(" Z="0.45">)";
  setText("txtPlayerLevel", level.append(record().get("PlayerLevel").toText()).append("</A>"));
  child<HXUIImage>("imgVipLevel").setFile(PlayerProcess::getVipImg(parent<WndActivityVip>()->vipLevel()));
  setText("txtPlayerName", record().get("PlayerName"));
}

void CellActivityVip::onPlayerInfo() {
  WndPlayerInformation::openOtherPlayInfoWnd(record().get("PlayerId").integer(), nil, false, nil);
}
