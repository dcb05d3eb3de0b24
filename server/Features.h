// How a feature takes part in what is not its own request. It says so once, in its own file:
//
//   const Feature arena({.status = tellRedDot, .dayEnd = payRanks, .singles = {{ArenaCooldown,
//   endCooldown}}});
#pragma once

#include "server/Bonus.h"
#include "server/Handler.h"

/// Something that the shop sells one by one for diamonds; its price stands in data/server/shop.json.
struct Single {
  int type;  // of VipProcess::ShopItem
  /// Gives what was bought. It may refuse; nothing is paid then.
  void (*give)(Visitor& visitor, int amount, const Value& subType);
};

struct Hooks {
  /// Adds its red dots and states to the status that a client hears at its login and on each new day.
  void (*status)(Visitor& visitor, Table& reply) = nullptr;
  /// Looks at the role after each of its requests, the heartbeat too, and pushes what has changed.
  void (*watch)(Visitor& visitor) = nullptr;
  /// Pays what has fallen due by now. Is called before a battle's start, which may be taken back.
  void (*payDue)(Visitor& visitor) = nullptr;
  /// Ends a day of one game server, ahead of the first request on a later day.
  void (*dayEnd)(PracticeServer& server, int serviceId) = nullptr;
  /// Adds what it gives to the role's attributes.
  void (*bonus)(Table& role, Bonus& bonus) = nullptr;
  /// Fits out a role that is made above level 1, as one who has played so far would be.
  void (*veteran)(Table& role) = nullptr;
  std::vector<Single> singles = {};
};

struct Feature {
  explicit Feature(Hooks hooks);
};

namespace Features {
const std::vector<Hooks>& all();

/// Calls one hook of all that have it: Features::call(&Hooks::watch, visitor).
template <class Hook, class... A>
void call(Hook Hooks::*hook, A&&... args) {
  for (const Hooks& hooks : all())
    if (hooks.*hook) (hooks.*hook)(args...);
}
/// Finds what the shop sells one by one under that type. Gives null when no feature has it.
const Single* single(int type);
}  // namespace Features
