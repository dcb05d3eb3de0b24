#include "UI/TownHud/CellPlayerExpProg.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Records/Record.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellPlayerExpProg, onTick)

void CellPlayerExpProg::onOpen() {
  root().enableSchedule("onTick", 0.5);
  onTick();
}

void CellPlayerExpProg::onTick() {
  if (!chkNeedUpdate("PlayerInfoBase").changed) return;
  const Record& player = playerRecord("PlayerInfoBase");
  double have = player.get("PlayerCurrentExp").numberOr(0), need = player.get("PlayerNextExp").numberOr(0);
  child<HXUIProgress>("progExp").setPercentage(need > 0 ? std::clamp(have / need, 0.0, 1.0) * 100 : 100);
  setText("txtExp", player.get("PlayerCurrentExp").toText() + "/" + player.get("PlayerNextExp").toText());
  setText("txtLevel", "Lv." + player.get("PlayerLevel").toText());
}
