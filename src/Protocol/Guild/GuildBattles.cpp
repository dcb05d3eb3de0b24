// The guild's battles as the command line and the tests enter them, without their windows.
#include "Global/State/ThePlayer.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/BossEntry.h"
#include "Protocol/Stages/DuelEntry.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

/// A player without a guild first joins the first one.
void offer(const std::string& name, void (*start)()) {
  BattleEntry::offer(name, [start] {
    if (OwnGuild::isMember()) return start();
    BattleEntry::ask(CONSORTIA_ApplyJoinConsortia, table({{"nConsortiaId", 1}}),
                     [start](Table&) { start(); });
  });
}

/// The opponent is the first holder of another guild at the first war boss.
void challengeHolder() {
  BattleEntry::ask(WARBOSS_GetBossInfo, table({{"nBossId", 1}}), [](Table& boss) {
    for (auto [i, position] : boss["vnBossSubId"].table())
      if (const int holder = boss["vnHolderId"][i].integerOr(0);
          holder != 0 && !boss["vbIsMyConsortia"][i].truthy())
        return DuelEntry::requestHold({holder, boss["vsHolderName"][i].textOr(""), ThePlayer::level()},
                                      position.integer());
  });
}

ON_LOAD(offer("guildboss",
              [] {
                BossEntry::requestGuildBoss({1, 1, 1, ThePlayer::level()});
              });
        offer("warboss", [] { BossEntry::requestWarBoss(1); });
        offer("subboss", [] { BossEntry::requestSubBoss(1); }); offer("warduel", challengeHolder);)
}  // namespace
