// A stage of the bio-base. Bullets don't come back here: when the gun is empty the battle waits for another,
// and the server hears what each has fired.
#include <algorithm>

#include "Battle/Guns/Weapon.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Player/Role.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BioStart.h"
#include "Scenes/Modes/GameControllBattleNormal.h"
#include "UI/BattleHud/WndBiobaseGun.h"
#include "UI/Results/WndBattleFailed.h"
#include "UI/Results/WndBattleResultCharType.h"

namespace {
class GameControllBattleBio : public GameControllBattleNormal {
  SCP_CLASS(GameControllBattleBio, GameControllBattleNormal)

 public:
  void showChangeGunPanel() override;
  void goToResultPanel(bool cleared, bool late) override;

 private:
  struct UsedGun {
    Value nGunId, nPlayerItemId;
    int nConsume = 0;
  };

  void init() override;
  const Table& getGunInfo() const { return inf().m_tBattleData->get("gunInfo").table(); }
  int load() const { return getGunInfo()["nCurCount"].integerOr(0); }
  UsedGun& gunInUse();
  void selectGunEnd(const Value& gunInfo);
  void exitBattleDo() override { goToResultPanel(false, false); }
  void showSettlement(Table&) override;

  std::vector<UsedGun> m_tUseGunList;
  bool m_bIsChoosing = false;
};

void GameControllBattleBio::init() {
  Super::init();
  m_nOverTime = inf().m_tBattleData->get("nPointsTime").integerOr(70);
  m_bCheckTimeOut = true;
  m_bIsShowBossWarnning = false;
}

// ---- guns

GameControllBattleBio::UsedGun& GameControllBattleBio::gunInUse() {
  const Table& gun = getGunInfo();
  const auto found = std::ranges::find(m_tUseGunList, gun["nPlayerItemId"], &UsedGun::nPlayerItemId);
  return found != m_tUseGunList.end() ? *found
                                      : m_tUseGunList.emplace_back(gun["nGunId"], gun["nPlayerItemId"]);
}

void GameControllBattleBio::showChangeGunPanel() {
  Role& role = *Role::current();
  if (role.isDying() || m_bBattleEnd || std::exchange(m_bIsChoosing, true)) return;
  role.attackStop();
  pause();
  UsedGun& used = gunInUse();
  used.nConsume = std::max(used.nConsume, load());
  WndBiobaseGun::open(used.nPlayerItemId, callback<&GameControllBattleBio::selectGunEnd>(this));
}

/// Without a gun the player gives up, unless a bullet that was still flying has decided the battle.
void GameControllBattleBio::selectGunEnd(const Value& gunInfo) {
  if (gunInfo.isTable() && gunInfo.table().empty()) return roleDisappearCallback();  // nothing is settled
  if (gunInfo.isNil() && !m_bBattleEnd) return exitBattle();
  m_bIsChoosing = false;
  resume();
  if (gunInfo.isNil()) return;
  inf().m_tBattleData->set("gunInfo", gunInfo);
  const PlayerLook look =
      PlayerProcess::getPlayerDressWithChgDress(LookKind::Battle, {&gunInfo["sAnimationIndexCode"], 1});
  Role::current()->changeGun(
      {gunInfo["nGunIndex"].integer(), look.dressedList.front().sDressAni, false, load()}, true);
}

// ---- the end

void GameControllBattleBio::goToResultPanel(bool cleared, bool) {
  if (!m_bIsChoosing)
    gunInUse().nConsume =
        std::max(0, load() - static_cast<int>(Role::current()->gunInHand()->m_nCurBulletNum));
  WndBiobaseGun::closeWnd();
  // NOLINTNEXTLINE(bugprone-parent-virtual-call): it settles unlike a stage
  GameControllBattleBase::goToResultPanel(cleared);
  BattleReport::ended(cleared);
  clearBeforeGoToResultPanel();
  // Of those that ran dry the server has heard already.
  auto owned = list(), items = list(), bullets = list();
  for (const UsedGun& gun : std::span(m_tUseGunList).last(cleared ? 1 : m_tUseGunList.size())) {
    owned->append(gun.nPlayerItemId);
    items->append(gun.nGunId);
    bullets->append(gun.nConsume);
  }
  const Table& data = world().battleData();
  sendSettlement(ProtocolDefine::POINTS_PassBiochemistryPoints,
                 table({{"nPointsNum", data["nPointNum"]},
                        {"nPointsId", data["nPointsId"]},
                        {"vnPlayerItemId", owned},
                        {"vnItemId", items},
                        {"vnBulletCount", bullets},
                        {"bIsPass", cleared},
                        {"nConsumeTime", timeUsed(false)},
                        {"vsPlayerProperty", getBattleCheckInf()}}),
                 ProtocolDefine::POINTS_PassBiochemistryPointsOk);
}

void GameControllBattleBio::showSettlement(Table&) {
  if (!isChallengeWin()) return WndBattleFailed::onOpenWnd();
  WndBattleResultCharType::onOpenWnd(BioStart::victoryTexts(world().battleData()["nPointNum"].integer()),
                                     "BIO");
}
}  // namespace

SCP_METHODS(GameControllBattleBio)
BATTLE_MODE(BT_MODE_BIO, GameControllBattleBio)
