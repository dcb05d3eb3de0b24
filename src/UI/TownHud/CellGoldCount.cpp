#include "UI/TownHud/CellGoldCount.h"

#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Global/Text.h"

SCP_METHODS(CellGoldCount, onTick, onGold, onTickets, onMobility)

void CellGoldCount::onOpen() {
  root().enableSchedule("onTick", 0.5);
  onTick();
}

void CellGoldCount::onTick() {
  if (!chkNeedUpdate("PlayerInfoBase").changed) return;
  const Record& player = *Hud::player("PlayerInfoBase");
  setText("txtGold", Util::chgCountFormat(player.get("PlayerGold").numberOr(0)));
  setText("txtTickets", Util::chgCountFormat(player.get("PlayerTickets").numberOr(0)));
  setText("txtMobility", Value(player.get("PlayerMobility").numberOr(0)).toText() + "/" +
                             Value(GlobalData.m_tSysSetUp->get("nTotalMobility").numberOr(0)).toText());
}

void CellGoldCount::onGold() { Hud::openFeature("CellBuyGold:onOpenWnd"); }
void CellGoldCount::onTickets() { Hud::openFeature("WndPay:onOpenWnd"); }
void CellGoldCount::onMobility() { Hud::openFeature("CellBuyEnargy:onOpenWnd"); }
