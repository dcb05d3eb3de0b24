// What the windows of the challenge modes share: the two modes that come in waves, counters and checks.
#pragma once

#include <string>

#include "core/value.h"
#include "platform/net/messageid.h"

struct WaveModeInfo {
  enum Type { Dodge = 1, Endless = 2 };

  Type type;
  const char* feature;            // its key among the features that open by level
  const char* triesMember;        // of PlayerInfoBaseExtend
  const char *nameKey, *doneKey;  // texts: its name, and that its tries are used up
  int shopItem;                   // the shop item that sells its tries
  int triesPrivilege, sweepPrivilege;
  MessageId sweep, sweepOk;
  void (*start)(int difficulty);

  static const WaveModeInfo endless, dodge;

  int tries() const;
  void setTries(int count) const;
  /// Stores the sweep tickets that its next sweep costs.
  void setSweepCost(const Value& tickets) const;
};

namespace Challenges {
/// Gives a counter of PlayerInfoBaseExtend; nil until the server has told it.
Value counter(std::string_view member);
/// Sets such a counter. Nil leaves it as it is.
void setCounter(std::string_view member, const Value& count);
/// Gives the player's level from which a feature is open; 0 when the server names none.
int openLevel(const std::string& feature);
/// Tells whether the player has the sweep tickets that a privilege's sweep costs. If not, he is told so and
/// may look up where they come from.
bool chkSweepTickets(int privilege);
}  // namespace Challenges
