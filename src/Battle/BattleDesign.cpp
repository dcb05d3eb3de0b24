/*
 * Holds one constant row for each battle mode it knows and finds a row by the mode's number. The
 * lookup hands out a reference into the table, which lives as long as the program, so callers may
 * keep it. Fields that a row leaves out take the defaults of BattleDesign: no drops, waves
 * anywhere, both flags on.
 */
#include "Battle/BattleDesign.h"

#include <string>

#include "Global/State/BattleMode.h"
#include "Global/State/GlobalDefine.h"
#include "core/error.h"

namespace {
using namespace GlobalDefine::tAudioDefine;
using enum Drops;
using enum Waves;

// The values are positional and must follow the order of BattleDesign's fields. In the BIO row the
// final true, false leave MonsterSount on and turn ChangeGun off; the single false of the ARENA
// row turns MonsterSount off and leaves ChangeGun on.
constexpr struct {
  BattleMode mode;
  BattleDesign design;
} rows[] = {
    {BT_MODE_NORMAL,
     {"MapSaveSectionDataFile", "MapSaveSectionDataUpdateTime", CAMP_MONSTER, BG_FIGHT, AsInStage, InOrder}},
    {BT_MODE_BIO,
     {"BioPointFile", "BioPointUpdateTime", CAMP_MONSTER, BG_FIGHT, Nothing, Anywhere, true, false}},
    {BT_MODE_ARENA,
     {"ArenaPointFile", "ArenaPointUpdateTime", CAMP_PVP_PLAYER, BG_FIGHT_PVP, Nothing, Anywhere, false}},
    {BT_MODE_TOWERDEFENSE, {"TDPointFile", "TDPointUpdateTime", CAMP_MONSTER, BG_FIGHT, Endless}},
    {BT_MODE_CONSORTIA, {"ConsortiaPointFile", "ConsortiaPointUpdateTime", CAMP_MONSTER, BG_FIGHT_BOSS}},
    {BT_MODE_ROLL,
     {"RollPointFile", "RollPointUpdateTime", CAMP_MONSTER, BG_FIGHT, Barrels, Anywhere, false}},
    {BT_MODE_EVILGOD, {"", "", CAMP_MONSTER, BG_FIGHT_BOSS}},
    {BT_MODE_NEW, {"", "", CAMP_MONSTER, BG_FIGHT, FirstBattle}},  // its maps come with the game
    {BT_MODE_ELITE, {"ElitePointFile", "ElitePointUpdateTime", CAMP_MONSTER, BG_FIGHT, Elite}},
    {BT_MODE_ULTIMATE, {"", "", CAMP_MONSTER, BG_FIGHT, Limits}},  // kept with the stages
    {BT_MODE_MINE_PVP,
     {"PVPPointFile", "PVPUpdateTime", CAMP_PVP_PLAYER, BG_FIGHT_PVP, Nothing, Anywhere, false}},
    {BT_MODE_MINE_PVE, {"MinePointFile", "MineUpdateTime", CAMP_MONSTER, BG_FIGHT, AsInStage, InOrder}},
    {BT_MODE_CONSORTI_WARBOSS, {"WarBossPointFile", "WarBossUpdateTime", CAMP_MONSTER, BG_FIGHT_BOSS}},
    {BT_MODE_CONSORTI_SUBBOSS, {"WarSubBossPointFile", "WarSubBossUpdateTime", CAMP_MONSTER, BG_FIGHT}},
    {BT_MODE_CONSORTI_BOSSPVP,
     {"WarBuffPointFile", "WarBuffUpdateTime", CAMP_PVP_PLAYER, BG_FIGHT_PVP, Nothing, Anywhere, false}},
    {BT_MODE_ARENA_CHALLENGE,
     {"ArenaChallengePointFile", "ArenaChallengeUpdateTime", CAMP_PVP_PLAYER, BG_FIGHT_PVP}},
    {BT_MODE_STAR_PVP,
     {"MyStarPointFile", "MyStarUpdateTime", CAMP_PVP_PLAYER, BG_FIGHT_PVP, Nothing, Anywhere, false}},
};
}  // namespace

const BattleDesign& BattleDesign::of(int mode) {
  for (const auto& row : rows)
    if (row.mode == mode) return row.design;
  // Reached when no row has matched, so a new mode needs its row before its design is asked for.
  fail("there is no battle mode " + std::to_string(mode));
}
