/*
 * Starts the duels against other players: arena, cross-server arena, mine, guild war position and
 * star. The public functions differ only in mode, kept level, message and extra fields; they all
 * pass through request, which asks the server, explains a refusal or gathers the battle data and
 * enters. The functions without a window first fetch a list or a mine, choose an opponent from it
 * and then call the same public functions.
 */
#include "Protocol/Stages/DuelEntry.h"

#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/BattleEntry.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;
using BattleEntry::Kept;
using DuelEntry::Challenge;

/// Says why there is no duel. An arena offers what it wants bought first; only the regular one says what that
/// is. Elsewhere the opponent can't be fought any more, or not yet.
void explainRefusal(const Kept& kept, const Table& reply, const Callback& bought) {
  using namespace VipProcess::ShopItem;
  // The mode alone chooses the explanation. Only the two arenas use `bought`, since only they
  // offer a purchase.
  switch (kept.mode) {
    case BT_MODE_ARENA: {
      const int wanting = reply["nCostType"].integer();
      // A cost type of NotForSale names nothing to buy, so the offer falls back to arena tries;
      // another type is offered as it came.
      return VipProcess::doBuyWnd(wanting == NotForSale ? ArenaTries : wanting, 0, bought);
    }
    case BT_MODE_ARENA_CHALLENGE:
      return VipProcess::doBuyWnd(CrossArenaTries, 0, bought);
    case BT_MODE_MINE_PVP:
      return Tips::tell(LangMgr::get("DUEL_NOMINE"));
    case BT_MODE_STAR_PVP:
      return Tips::tell(LangMgr::get("DUEL_NOSTAR"));
    default:
      return Tips::tell(LangMgr::get("DUEL_NOPOSITION"));
  }
}

/// `more` is what the battle must know beyond the reply and the opponent.
void request(const Challenge& challenge, const Kept& kept, MessageId begin, const Ref<Table>& fields,
             const Ref<Table>& more) {
  const auto asked = table({{"nPlayerId", challenge.playerId}, {"sUpdateTime", kept.updateTime()}});
  // Added last, so a field of the mode would replace a common one of the same name.
  for (auto [name, value] : *fields) asked->set(name, value);
  BattleEntry::ask(begin, asked, [=](const Table& reply) {
    if (!reply["bIsSuccess"].truthy()) return explainRefusal(kept, reply, challenge.bought);
    const Ref<Table> data = BattleEntry::dataOf(reply);
    // Later values win: the reply comes first, then the mode's own fields, then the opponent as
    // the caller knew him. Only his sex is taken from the reply under a new name.
    for (auto [name, value] : *more) data->set(name, value);
    data->set("nCompetitorId", challenge.playerId);
    data->set("sCompetitorName", challenge.name);
    data->set("nCompetitorLevel", challenge.level);
    data->set("nCompetitorCombat", challenge.combat);
    data->set("nCompetitorSex", reply["nPlayerSex"]);
    // Looked up when the reply arrives, not when the request is sent, so the pets known by then
    // count.
    data->set("m_tPlayerPetBattle", GlobalData.m_tOtherPlayerPetList->get(challenge.playerId));
    // An empty file name stands for the common arena map, in every duel mode and not just in the
    // arena.
    BattleEntry::enter({kept.mode, reply["sFileName"] == "" ? Value("arena01_01") : reply["sFileName"]},
                       kept.levelOf(reply), data, challenge.entering);
  });
}

/// Without its window the mine is the contested one, and the opponent its holder.
void enterMine() {
  constexpr int contested = 202, isPublic = 10;
  BattleEntry::ask(TREASURE_GetOpenMineInfo, table({{"nPointsId", contested}, {"nPointsType", isPublic}}),
                   [](const Table& mine) {
                     // Only id, name and level are known here; the other members of the challenge
                     // keep their defaults.
                     DuelEntry::requestMine({mine["nHolderId"].integer(), mine["sHolderName"].toText(),
                                             mine["nHolderLevel"].integer()},
                                            contested);
                   });
}

/// Without its window the arena's opponent is the nearest of its list.
void enterArena() {
  // Rank 0 and an empty list tell the server that nothing is known yet.
  const auto noneKnown = table({{"nPlayerRank", 0}, {"vnRodeoRank", list()}});
  BattleEntry::ask(ARENA_GetArenaList, noneKnown, [](const Table& list) {
    // The length is also the index of the last entry: with 5 opponents the fifth is taken, and 5
    // is passed on as his location.
    const int last = list["vnRodeoId"].table().length();
    DuelEntry::requestArena({list["vnRodeoPlayerId"][last].integer(), list["vsRodeoName"][last].toText(),
                             list["vnRodeoLevel"][last].integer(), list["vnRodeoCombat"][last].number(),
                             list["vbIsRobot"][last].truthy()},
                            list["vnRodeoRank"][last].integer(), last, list["vnHonorNum"][last].integer());
  });
}

/// Without its window the cross-server opponent is the first who isn't beaten.
void enterCrossArena() {
  const auto noneKnown =
      table({{"bIsRefresh", false}, {"vnAreaId", list()}, {"vnPlayerId", list()}, {"vnIsBeat", list()}});
  BattleEntry::ask(ARENA_GetChallengeList, noneKnown, [](const Table& list) {
    int i = 1;
    while (list["vnIsBeat"][i] == 1) ++i;
    DuelEntry::requestCrossArena({list["vnPlayerIds"][i].integer(), list["vsPlayerNames"][i].toText(),
                                  list["vnPlayerLevels"][i].integer(), list["vnPlayerCombats"][i].number(),
                                  list["vbIsRobot"][i].truthy(), list["vnAreaId"][i].integer()},
                                 i - 1);
  });
}

ON_LOAD(BattleEntry::offer("arena", enterArena); BattleEntry::offer("crossarena", enterCrossArena);
        BattleEntry::offer("mineduel", enterMine);)
}  // namespace

void DuelEntry::requestArena(const Challenge& challenge, int rank, int location, int honor) {
  // The first table goes to the server, the second only to the battle: the server gets the rank,
  // while location and honor stay on the device. The kept level's id isn't given and so is 1.
  request(challenge, {BT_MODE_ARENA, "Arena1"}, ARENA_BeginArena,
          table({{"bIsRobot", challenge.isRobot}, {"nPlayerRank", rank}}),
          table({{"nCompetitorLocation", location}, {"nGainHonor", honor}}));
}

void DuelEntry::requestCrossArena(const Challenge& challenge, int location) {
  // The area is in both tables, as the server needs it to find the opponent and the battle data
  // keeps it too.
  request(challenge, {BT_MODE_ARENA_CHALLENGE, "ArenaChallenge1"}, ARENA_BeginChallenge,
          table({{"nAreaId", challenge.areaId}, {"bIsRobot", challenge.isRobot}}),
          table({{"nAreaId", challenge.areaId}, {"nCompetitorLocation", location}}));
}

void DuelEntry::requestMine(const Challenge& challenge, int nPointsId) {
  const auto mine = table({{"nPointsId", nPointsId}});
  // One table can serve as both request fields and battle fields, because request only reads them
  // and copies their entries.
  request(challenge, {BT_MODE_MINE_PVP, "MinePVP1"}, TREASURE_FightMine, mine, mine);
}

void DuelEntry::requestHold(const Challenge& challenge, int nBossSubId) {
  const auto position = table({{"nBossSubId", nBossSubId}});
  request(challenge, {BT_MODE_CONSORTI_BOSSPVP, "WarBossBuff1"}, WARBOSS_FightHold, position, position);
}

void DuelEntry::requestPlunder(const Challenge& challenge, int nPointsId) {
  // Area and robot mark go into the battle data here as well, along with the stage.
  const auto star =
      table({{"nAreaId", challenge.areaId}, {"bIsRobot", challenge.isRobot}, {"nPointsId", nPointsId}});
  request(challenge, {BT_MODE_STAR_PVP, "StarChallenge1"}, TREASURE_BeginPlunderStar, star, star);
}
