#include "UI/Item/Wearing.h"

#include <string>

#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerProcess.h"

void takeUpWorn(const Table& reply) {
  // Replies that also list items tell the player's own values by longer names.
  const std::string whose = reply.has("nPlayerCombat") ? "Player" : "";
  auto field = [&](const std::string& name) { return reply.has(name) ? reply[name] : nil; };

  auto attributes = table();
  for (const char* one : {"Attack", "Defense", "Hp", "Crit", "Accurate", "Combat"})
    attributes->set(std::string("n") + one, reply["n" + whose + one]);
  attributes->set("vsSpecialAttribute", field("vs" + whose + "SpecialAttribute"));
  PlayerProcess::setPlayerPlayerAttributebase(*attributes);
  PlayerProcess::takeUpLook(reply);

  auto tell = [](const Value& text) {
    if (text.isText() && !text.text().empty()) Tips::notice(text.text());
  };
  tell(field("sSuitTip"));
  tell(field("sInheritTip"));
  if (const Value tips = field("vsInheritTip"); tips.isTable())
    for (const Value& tip : tips.table().items()) tell(tip);
}
