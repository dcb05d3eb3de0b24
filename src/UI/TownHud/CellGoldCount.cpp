#include "UI/TownHud/CellGoldCount.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/Text.h"
#include "Records/Record.h"
#include "UI/Pay/WndPay.h"
#include "UI/Shop/CellBuyGold.h"

SCP_METHODS(CellGoldCount, onTick, onGold, onTickets, onMobility)

void CellGoldCount::onOpen() {
  root().enableSchedule("onTick", 0.5);
  onTick();
}

void CellGoldCount::onTick() {
  if (!chkNeedUpdate("PlayerInfoBase").changed) return;
  const Record& player = playerRecord("PlayerInfoBase");
  setText("txtGold", Util::chgCountFormat(player.get("PlayerGold").numberOr(0)));
  setText("txtTickets", Util::chgCountFormat(player.get("PlayerTickets").numberOr(0)));
  setText("txtMobility", Value(player.get("PlayerMobility").numberOr(0)).toText() + "/" +
                             Value(GlobalData.m_tSysSetUp->get("nTotalMobility").numberOr(0)).toText());
}

void CellGoldCount::onGold() { CellBuyGold::onOpenWnd(); }
void CellGoldCount::onTickets() { WndPay::onOpenWnd(); }
void CellGoldCount::onMobility() { CellBuyEnargy::onOpenWnd(); }
