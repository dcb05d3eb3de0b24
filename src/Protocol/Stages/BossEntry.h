// The ways into the battles against one boss. Each asks the server, whose reply leads into the battle.
// `entering` is called just before the scene changes: there a window queues its return.
#pragma once

#include "core/callback.h"

namespace BossEntry {
/// A guild boss as the guild's list has him.
struct GuildBoss {
  int nConsortiaBossId;
  int nBossId;  // in the ranking
  int nBossQuality, nBossLevel;
};
void requestGuildBoss(const GuildBoss& boss, int nBeginType = 0, const Callback& entering = {});
void requestWarBoss(int nBossId, int nBeginType = 0, const Callback& entering = {});
/// Asks for the guard of a bonus position in the guild war.
void requestSubBoss(int nBossSubId, const Callback& entering = {});

void requestDevil(int nDevilId, int nDevilLevel, const Value& name, const Callback& entering = {});
/// Gives what the result says after this reply to a submission: {sTitle, sNote}.
Ref<Table> devilResultTexts(const Table& reply);
}  // namespace BossEntry
