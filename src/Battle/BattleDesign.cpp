#include "Battle/BattleDesign.h"

#include <string>

#include "Battle/BattleDefine.h"
#include "core/error.h"

namespace {

struct Row {
  int mode;
  BattleDesign design;
};
constexpr Row rows[] = {
    {BT_MODE_NORMAL, {"MapSaveSectionDataFile", "MapSaveSectionDataUpdateTime"}},
    {BT_MODE_BIO, {"BioPointFile", "BioPointUpdateTime"}},
    {BT_MODE_ARENA, {"ArenaPointFile", "ArenaPointUpdateTime"}},
    {BT_MODE_TOWERDEFENSE, {"TDPointFile", "TDPointUpdateTime"}},
    {BT_MODE_CONSORTIA, {"ConsortiaPointFile", "ConsortiaPointUpdateTime"}},
    {BT_MODE_ROLL, {"RollPointFile", "RollPointUpdateTime"}},
    {BT_MODE_NEW, {}},  // its maps come with the game
    {BT_MODE_ELITE, {"ElitePointFile", "ElitePointUpdateTime"}},
    {BT_MODE_ULTIMATE, {}},  // kept with the stages
    {BT_MODE_MINE_PVP, {"PVPPointFile", "PVPUpdateTime"}},
    {BT_MODE_MINE_PVE, {"MinePointFile", "MineUpdateTime"}},
    {BT_MODE_CONSORTI_WARBOSS, {"WarBossPointFile", "WarBossUpdateTime"}},
    {BT_MODE_CONSORTI_SUBBOSS, {"WarSubBossPointFile", "WarSubBossUpdateTime"}},
    {BT_MODE_CONSORTI_BOSSPVP, {"WarBuffPointFile", "WarBuffUpdateTime"}},
    {BT_MODE_ARENA_CHALLENGE, {"ArenaChallengePointFile", "ArenaChallengeUpdateTime"}},
    {BT_MODE_STAR_PVP, {"MyStarPointFile", "MyStarUpdateTime"}},
};
}  // namespace

const BattleDesign& BattleDesign::of(int mode) {
  for (const Row& row : rows)
    if (row.mode == mode) return row.design;
  fail("there is no battle mode " + std::to_string(mode));
}
