#include "UI/Item/Wearing.h"

#include <string>

#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Global/Modules.h"
#include "Protocol/Player/PlayerDress.h"
#include "Protocol/Player/PlayerProcess.h"
#include "UI/Common/WndShowAutoTip.h"

void takeUpWorn(const Table& reply) {
  // Replies that also list items tell the player's own values by longer names.
  const std::string whose = reply.has("nPlayerCombat") ? "Player" : "";
  auto field = [&](const std::string& name) { return reply.has(name) ? reply[name] : nil; };

  auto attributes = table();
  for (const char* one : {"Attack", "Defense", "Hp", "Crit", "Accurate", "Combat"})
    attributes->set(std::string("n") + one, reply["n" + whose + one]);
  attributes->set("vsSpecialAttribute", field("vs" + whose + "SpecialAttribute"));
  PlayerProcess::setPlayerPlayerAttributebase(*attributes);

  Record& player = playerRecord("PlayerInfo");
  const Value looks = field("vs" + whose + "AnimationIndexCode");
  if (looks.isTable())
    if (Ref<Table> dressed = PlayerProcess::formatDressed(looks.table().items()).dressed)
      player.set("PlayerDressed", dressed);
  if (const std::string guns = field("sTakingGuns").textOr(""); !guns.empty())
    player.set("ChgGunInfoList", PlayerProcess::formatPlayerChgGunInfo(guns));
  if (Object* soldier = Modules::tell("SpriteManage:getRole").objectOrNull()) soldier->call("resetLookAni");

  auto tell = [](const Value& text) {
    if (text.isText() && !text.text().empty()) WndShowAutoTip::openWnd(text.text());
  };
  tell(field("sSuitTip"));
  tell(field("sInheritTip"));
  if (const Value tips = field("vsInheritTip"); tips.isTable())
    for (const Value& tip : tips.table().items()) tell(tip);
}
