#include "app/autopilot.h"

#include <algorithm>
#include <cstdio>

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Player/TownCrowd.h"
#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Util/Modules.h"
#include "Scenes/GameSceneBase.h"
#include "UI/BattleHud/CellOperation.h"
#include "UI/Results/ResultWindow.h"
#include "UI/Stages/WndPointDetail.h"
#include "UI/Stages/WndSection.h"
#include "UI/Teach/CellTownIntroduction.h"
#include "app/options.h"
#include "platform/ui/containers.h"
#include "server/OtherPlayers.h"

namespace {
constexpr int framesForAWindow = 45;

/// "SceneTown" is the place "town".
std::string placeOf(const std::string& scene) {
  std::string place = scene.substr(std::string_view("Scene").size());
  for (char& letter : place) letter = static_cast<char>(std::tolower(letter));
  return place;
}

bool showsResult() {
  for (const auto& element : GlobalFunc::getWndParentNode().getChildren())
    if (dynamic_cast<ResultWindow*>(element->getScpObjectIndex())) return true;
  return false;
}

std::string howItEnded(const GameControllBattleBase& battle) {
  const PassPointStatistics& counted = world().statistics;
  const char* end = battle.isChallengeWin() ? "won"
                    : battle.isTimeOut()    ? "out of time"
                    : battle.isRoleDie()    ? "died"
                                            : "gave up";
  return std::string(end) + " after " + std::to_string(static_cast<int>(battle.m_nCosumeTime)) + " s, " +
         std::to_string(counted.m_nKillMonsterNum) + " kills, " + std::to_string(counted.m_nBeHitNum) +
         " hits taken, " +
         std::to_string(
             static_cast<int>(100 * world().role->getPro(PRO_HP) / world().role->getPro(PRO_MAX_HP))) +
         " % of life left";
}
}  // namespace

Autopilot::Autopilot(const Options& options) : options_(options) {}

bool Autopilot::step() {
  const HXUIFrame* frame = getRunningFrame();
  if (!frame) return false;
  ++framesHere_;
  const GameSceneBase* scene = GameSceneBase::current();
  if (frame->getName() != scene_) {
    scene_ = frame->getName();
    isNew_ = scene && scene->m_bIsFirstIntoGame;
    place_.clear();
    if (!isNew_) reach(scene_ == "SceneBattle" ? "opening" : placeOf(scene_));
  }
  if (isNew_ && scene) {
    playFirstMinutes(*scene);
    return arrived_;
  }
  if (arrived_ || !scene || scene->m_nTimeStamp == 0) return arrived_;
  if (scene->m_bIsTown) leaveTown();
  if (!scene->m_bIsTown && !options_.until.empty()) fight();
  return arrived_;
}

void Autopilot::playFirstMinutes(const GameSceneBase& scene) {
  if (!options_.until.empty()) beginner_.play();
  if (!scene.m_bIsTown && place_.empty() && scene.m_nTimeStamp >= options_.fought) reach("firstbattle");
  if (!scene.m_bIsTown || CellTownIntroduction::isTownTeaching()) framesHere_ = 0;
  if (framesHere_ < 15) return;  // what has waited for the introduction passes, too
  isNew_ = false;
  reach("town");
}

void Autopilot::leaveTown() {
  if (framesHere_ < framesForAWindow) return;
  if (options_.until == "meeting") return awaitCompany();
  if (place_ == "town" && !options_.mode.empty() && !std::exchange(entered_, true)) {
    Modules::call("Enter:" + options_.mode);
  } else if (place_ == "town" && options_.mode.empty() && !options_.until.empty()) {
    WndSection::onOpenWnd();
    reach("chapter");
  } else if (place_ == "chapter") {
    WndPointDetail::onOpenWnd(options_.stage / 1000, options_.stage);
    reach("stage");
  } else if (place_ == "stage") {
    WndPointDetail::requestBattleNow();
    place_.clear();
  }
}

/// Stays a little after another player has come, so that he sees this one, too.
void Autopilot::awaitCompany() {
  constexpr int framesTogether = 90;
  const auto all = TownCrowd::current() ? TownCrowd::current()->ids() : std::vector<int>();
  if (!hasMet_ && std::ranges::all_of(all, [](int id) { return OtherPlayers::isPasserBy(id); })) return;
  if (!std::exchange(hasMet_, true)) framesHere_ = framesForAWindow;
  if (framesHere_ >= framesForAWindow + framesTogether) reach("meeting");
}

void Autopilot::fight() {
  const GameControllBattleBase& battle = *world().battle;
  if (!battle.m_bBattleEnd && battle.m_nBattleType != BT_TYPE_AUTO)
    CellOperation::getInstance()->onChangeBattleMode();
  if (place_ == "opening" && world().clock >= options_.fought) reach("battle");
  if (place_ != "result" && showsResult()) reach("result", howItEnded(battle));
}

void Autopilot::reach(const std::string& place, const std::string& remark) {
  place_ = place;
  framesHere_ = 0;
  arrived_ = place == options_.until;
  std::printf("%s%s%s\n", place.c_str(), remark.empty() ? "" : ": ", remark.c_str());
  std::fflush(stdout);
}
