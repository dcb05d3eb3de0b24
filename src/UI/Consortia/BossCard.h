// How the guild's windows show a boss.
#pragma once

#include <functional>
#include <string>

#include "core/value.h"

class View;

struct BossCard {
  Value name, level;
  std::string armature;
  int state;  // of OwnGuild::BossType
  double hp, fullHp;
  double fleesAt;  // a time of Clock::seconds()
  std::function<void()> hasFled;
};

/// Fills "txtBoss", "conBoss", "conLife" with "barLife" and "txtLife", and "txtState" of the view.
void showBoss(View& view, const BossCard& boss);
