/*
 * Lists the guild's bosses and lets the player summon or fight them. The window and its cells
 * share the record "ConsortiaBOSSRelevant", which holds the hook switch and whether a boss may be
 * called. A summoning that succeeds asks for the list again, and the reply to that refreshes the
 * window. A fight leaves through BossEntry, with a callback that prepares the way back to this
 * window.
 */
#include "UI/Consortia/WndConsortiaBoss.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/BossEntry.h"
#include "Records/Record.h"
#include "UI/Consortia/BossCard.h"
#include "UI/Consortia/WndConsortia.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndConsortiaBoss, openWnd, isExist)

Record& overview() { return playerRecord("ConsortiaBOSSRelevant"); }
// Life points are read through text, and what isn't a number counts as 0.
double numberIn(const Value& text) { return text.toNumber().numberOr(0); }
}  // namespace

SCP_METHODS(WndConsortiaBoss, onSwitchHook)
SCP_METHODS(CellConsortiaBoss, onSummon, onFight)

WndConsortiaBoss::WndConsortiaBoss()
    : ListWindow({.cover = Cover::Scene}, "ConsortiaBOSSRelevant",
                 {.table = "tabBosses", .cell = newCell<CellConsortiaBoss>, .onScreen = 4}) {}

void WndConsortiaBoss::openWnd() {
  // Also runs after a battle. Whoever has no guild by then is led on by WndConsortia, which shows
  // the list of guilds.
  if (!OwnGuild::isMember()) return WndConsortia::openWnd();
  if (!isExist()) open();
}

void WndConsortiaBoss::onOpen() {
  regOne<&WndConsortiaBoss::openSch>(CONSORTIA_GetConsortiaBossListOk);
  regOne<&WndConsortiaBoss::requestList>(CONSORTIA_CallConsortiaBossOk);
}

void WndConsortiaBoss::requestList() { send(CONSORTIA_GetConsortiaBossList); }

Ref<Table> WndConsortiaBoss::getDataInfoList() { return findPlayerList("ConsortiaBOSSList"); }

void WndConsortiaBoss::updateUIWnd() {
  show("conHook", overview().get("IsHook").truthy());
  child<HXUICheckBox>("checkHook").setIndex(overview().get("IsEnableHook").truthy());
  setText("txtHookRemark", overview().get("HookRemark"));
}

void WndConsortiaBoss::onSwitchHook() {
  // Only the record changes here and nothing is sent; `onFight` reads the choice from it.
  overview().set("IsEnableHook", child<HXUICheckBox>("checkHook").getIndex() == 1);
}

void CellConsortiaBoss::updateUICell() {
  const Record& boss = record();
  const int state = boss.get("BossType").integerOr(0);
  // When the countdown ends, the list is asked for again after a short wait, so that the boss's
  // new state comes from the server.
  showBoss(*this,
           {boss.get("BossName"), boss.get("BossLevel"), boss.get("BodyIcon").textOr(""), state,
            numberIn(boss.get("RemainderHp")), numberIn(boss.get("TotalHp")), boss.get("FleeTime").number(),
            [this] { after(1, [this] { parent<WndConsortiaBoss>()->requestList(); }); }});
  setText("txtRewards",
          LangMgr::format("GUILD_BOSS_REWARDS", boss.get("AttackReward"), boss.get("KillReward")));
  // Nil instead of a number while the player has done no damage.
  setText("txtDamage", boss.get("HasWounded").truthy() ? boss.get("CumulativeDamage") : nil);
  show("btnFight", state == OwnGuild::BossType::Fighting);
  // A boss that was killed or has fled can be summoned again, like one not yet called.
  show("btnSummon", state != OwnGuild::BossType::Fighting);
}

void CellConsortiaBoss::onSummon() {
  // The order matters: first whether calling is allowed, then the diamonds, and only then the
  // question to the player.
  if (!overview().get("IsCallBoss").truthy()) return Tips::tell(overview().get("CannotCallBossMsg").text());
  if (!VipProcess::chkDiamonds(record().get("CostTicket").integerOr(0))) return;
  Tips::ask(record().get("CallTipMessage").textOr(""),
            callback(this, [this, id = record().get("ConsortiaBossId")] {
              send(CONSORTIA_CallConsortiaBoss, {{"nConsortiaBossId", id}});
            }));
}

void CellConsortiaBoss::onFight() {
  constexpr int byHand = 0, automatic = 1;
  if (!chkClickInterval(1)) return;
  const Record& boss = record();
  // The fight names the boss by id, rank, quality and level; a missing level counts as 1. The
  // switch of the window decides between automatic and by hand.
  BossEntry::requestGuildBoss(
      {boss.get("ConsortiaBossId").integer(), boss.get("BossRankId").toNumber().integerOr(0),
       boss.get("BossQuality").integerOr(0), boss.get("BossLevel").integerOr(1)},
      overview().get("IsEnableHook").truthy() ? automatic : byHand,
      callback([] { WndConsortia::reopenAfterBattle(WndConsortiaBoss::openWnd); }));
}
