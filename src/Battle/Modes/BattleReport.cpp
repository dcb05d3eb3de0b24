/*
 * Tells the statistics service which battle page is open and how each level ends. A page name is
 * looked up by mode, and turnPage closes the running page before it opens the next, so that begin
 * and end calls stay paired. The name of the running page is kept with the current world. Results
 * go out under the level's file name, with a reason when it failed.
 */
#include "Battle/Modes/BattleReport.h"

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "SDK/juxStatistic.h"

namespace {
// A mode that isn't listed gets an empty name, which turnPage treats as no page.
constexpr std::pair<BattleMode, std::string_view> pages[] = {{BT_MODE_NEW, "新手教学"},
                                                             {BT_MODE_NORMAL, "普通副本"},
                                                             {BT_MODE_ELITE, "精英副本"},
                                                             {BT_MODE_ULTIMATE, "极限副本"},
                                                             {BT_MODE_BIO, "生化基地战斗"},
                                                             {BT_MODE_ROLL, "躲避模式战斗"},
                                                             {BT_MODE_TOWERDEFENSE, "无尽模式战斗"},
                                                             {BT_MODE_ARENA, "竞技场战斗"},
                                                             {BT_MODE_CONSORTIA, "军团战斗"},
                                                             {BT_MODE_CONSORTI_WARBOSS, "世界BOSS战斗"},
                                                             {BT_MODE_EVILGOD, "魔神战斗"},
                                                             {BT_MODE_MINE_PVE, "矿洞PvE战斗"}};

struct PageView {
  std::string page;
};

const std::string& level() { return world().battle->inf().m_sFileName; }
}  // namespace

std::string_view BattleReport::pageOf(int mode) {
  for (auto [listed, page] : pages)
    if (listed == mode) return page;
  return {};
}

void BattleReport::turnPage(std::string_view page) {
  if (!World::current()) return;  // the battle could not be set up
  std::string& running = world().part<PageView>().page;
  if (!running.empty()) juxStatistic::endLogPageView(running);
  // Replaced only after the old page is closed, as closing needs its name. An empty name closes
  // without opening another.
  running = page;
  if (!running.empty()) juxStatistic::beginLogPageView(running);
}

void BattleReport::won() { juxStatistic::finishLevel(level()); }
void BattleReport::died() { juxStatistic::failLevel(level(), "role die"); }
void BattleReport::timedOut() { juxStatistic::failLevel(level(), "time over"); }

// A battle that is neither cleared, lost by death nor out of time, such as one given up, reports
// nothing.
void BattleReport::ended(bool cleared) {
  if (cleared) return won();
  if (world().battle->isRoleDie()) died();
  if (world().battle->isTimeOut()) timedOut();
}
