// The battle modes and the bosses' fights can be lost, and won: whoever does nothing loses the hardest grade
// that is open to his level, and whoever plays well wins it. A shared boss has the life of many fights: there
// the one dies and the other survives.
//   MODE_TABLE=FILE build/release/tests --gtest_filter='*ModeBalance*'
// fights all of them at three levels, and adds a row for each battle to that file.
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/World.h"
#include "Protocol/Stages/BossEntry.h"
#include "Protocol/Stages/LimitsStart.h"
#include "platform/device/clock.h"
#include "server/BossStrength.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/Growth.h"
#include "server/handlers/DevilBoards.h"
#include "tests/support/fight.h"
#include "tests/support/skirmisher.h"

namespace {
using namespace ProtocolDefine;

struct Kind {
  std::string name;
  int id = 0;  // of the boss, the guard, the devil's kind or the challenge
  bool isShared = false;
  int fromLevel = 1;
};
std::ostream& operator<<(std::ostream& out, const Kind& kind) {
  return out << kind.name << (kind.id ? std::to_string(kind.id) : "");
}

/// A role as one is who has played up to that level.
struct Veteran : Fight {
  Veteran(int level, const Kind& kind) : Fight([&](Table& role) { prepare(role, level, kind); }) {}

  static void prepare(Table& role, int level, const Kind& kind) {
    role.set("nPlayerLevel", level);
    Growth::makeVeteran(role);
    Features::call(&Hooks::veteran, role);
    if (kind.name == "devil") {
      const Value& row = DataFiles::kept(DevilBoards::file)["kinds"][kind.id];
      auto devil =
          table({{"id", 1}, {"kind", kind.id}, {"level", level}, {"fleesAt", Clock::seconds() + 9999}});
      devil->set("left", BossStrength::value(row, "hp", level));
      role.set("devils", table({{"list", list({devil})}, {"found", 1}}));
    }
    if (kind.name == "bio") {
      int open = 0;
      for (const Value& stage : DataFiles::kept("server/biobase.json")["stages"].table().items())
        open += stage["level"].number() <= level;
      role.set("bio", table({{"run", table({{"passed", open - 1}, {"claimed", table()}, {"fired", table()}})},
                             {"best", open - 1}}));
      role.set("bioClips", 3);
    }
  }

  bool begin(const Kind& kind) {
    using ProtocolProcessorCommon::send_ProtocolProcessor;
    const int level = role()["nPlayerLevel"].integer();
    if (kind.name == "devil") {
      BossEntry::requestDevil(1, level, nil);
      return awaitBattle();
    }
    if (kind.name == "limits") {
      send_ProtocolProcessor(TDDEKARON_GetUltimateInfo, table());
      run(1);
      LimitsStart::choose(3, kind.id);
      LimitsStart::request();
      return awaitBattle();
    }
    if (!kind.isShared && kind.name != "guard") return enter(kind.name);
    send_ProtocolProcessor(CONSORTIA_ApplyJoinConsortia, table({{"nConsortiaId", 1}}));
    run(1);
    if (kind.name == "guard") BossEntry::requestSubBoss(kind.id);
    if (kind.name == "warboss") BossEntry::requestWarBoss(kind.id);
    if (kind.name == "guildboss") {
      role().set("nPlayerTickets", 1000);
      if (kind.id == 2) send_ProtocolProcessor(CONSORTIA_CallConsortiaBoss, table({{"nConsortiaBossId", 2}}));
      run(1);
      BossEntry::requestGuildBoss({kind.id, kind.id, 1, level});
    }
    return awaitBattle();
  }
};

/// Fights until the battle is over, or too long.
void fight(Veteran& play, bool plays) {
  constexpr double longest = 400, step = 0.1;
  Skirmisher skirmisher;
  auto isOver = [] { return !World::current() || world().isBattleEnd(); };
  for (double passed = 0; passed < longest && !isOver(); passed += step) {
    if (plays) skirmisher.play();
    play.run(step);
  }
  ASSERT_TRUE(World::current() && isOver()) << "the battle goes on";
}

/// Whether it has ended as it shall for who plays well.
bool isWon(Veteran& play, const Kind& kind) {
  if (kind.isShared) return !world().battle->isRoleDie();
  if (kind.name != "limits" || !world().battle->isChallengeWin()) return world().battle->isChallengeWin();
  play.awaitResult();
  return play.server.received(TDDEKARON_FinishUltimate).back()->get("bIsPass").truthy();
}

const char* tableFile() { return std::getenv("MODE_TABLE"); }

void addRow(const Kind& kind, int level, bool plays, bool won) {
  std::FILE* file = tableFile() ? std::fopen(tableFile(), "a") : nullptr;
  if (!file) return;
  const Actor& soldier = *world().role;
  double enemy = 0;
  for (const Actor* monster : world().sprites.getActiveMonsterList())
    enemy = std::max(enemy, monster->getPro(PRO_HP) / monster->getPro(PRO_MAX_HP));
  std::fprintf(file, "| %s %d | %d | %s | %s | %.0f | %.0f%% | %.0f%% |\n", kind.name.c_str(), kind.id, level,
               plays ? "plays" : "idles", won ? "won" : "lost", world().clock,
               100 * std::max(0.0, soldier.getPro(PRO_HP) / soldier.getPro(PRO_MAX_HP)), 100 * enemy);
  std::fclose(file);
}

using Grade = std::pair<Kind, int>;  // at that level

std::vector<Grade> grades() {
  if (!tableFile())
    return {{{"endless"}, 30},          {{"dodge"}, 45},    {{"guildboss", 1, true}, 16},
            {{"warboss", 2, true}, 30}, {{"guard", 1}, 45}, {{"devil", 2}, 30}};
  std::vector<Grade> all;
  for (int level : {16, 30, 45})
    for (const Kind& kind : std::vector<Kind>{{"endless"},
                                              {"dodge"},
                                              {"limits", 60004, false, 22},
                                              {"mine", 0, false, 17},
                                              {"bio"},
                                              {"elite"},
                                              {"guildboss", 1, true},
                                              {"guildboss", 2, true},
                                              {"warboss", 1, true},
                                              {"warboss", 2, true},
                                              {"guard", 1},
                                              {"devil", 1},
                                              {"devil", 2},
                                              {"devil", 3}})
      if (level >= kind.fromLevel) all.push_back({kind, level});
  return all;
}

class ModeBalance : public testing::TestWithParam<Grade> {
 protected:
  const Kind kind = GetParam().first;
  const int level = GetParam().second;
};
std::string gradeName(const testing::TestParamInfo<Grade>& info) {
  const auto& [kind, level] = info.param;
  return kind.name + (kind.id ? std::to_string(kind.id) : "") + "_" + std::to_string(level);
}
INSTANTIATE_TEST_SUITE_P(Hardest, ModeBalance, testing::ValuesIn(grades()), gradeName);

TEST_P(ModeBalance, WhoIdlesLoses) {
  Veteran play(level, kind);
  ASSERT_TRUE(play.begin(kind)) << play.state();
  ASSERT_NO_FATAL_FAILURE(fight(play, false));
  const bool won = isWon(play, kind);
  addRow(kind, level, false, won);
  EXPECT_FALSE(won);
}

/// Luck has its part, so he has three tries.
TEST_P(ModeBalance, WhoPlaysWellWins) {
  Veteran play(level, kind);
  bool won = false;
  for (int tries = 0; tries < 3 && !won; ++tries) {
    if (tries > 0) {
      play.awaitResult();
      ASSERT_TRUE(play.isInTown() || play.backToTown());
      play.run(200);  // a devil's cool-down, an injury
    }
    ASSERT_TRUE(play.begin(kind)) << play.state();
    ASSERT_NO_FATAL_FAILURE(fight(play, true));
    won = isWon(play, kind);
    addRow(kind, level, true, won);
  }
  EXPECT_TRUE(won);
}
}  // namespace
