#include "Scenes/Modes/NewTeachingManage.h"

#include <algorithm>

#include "Battle/Loot/BattleLootManager.h"
#include "Battle/Modes/BattleReport.h"
#include "Battle/Pets/Pet.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/Tutorial/Cast.h"
#include "Battle/Tutorial/NewTeachingBoss.h"
#include "Battle/Tutorial/NewTeachingCar.h"
#include "Battle/Tutorial/NewTeachingDoor.h"
#include "Battle/Tutorial/NewTeachingLighthouse.h"
#include "Battle/Tutorial/NewTeachingLocation.h"
#include "Battle/Tutorial/NewTeachingNPC.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/Camera.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/SpriteManage.h"
#include "SDK/PostPlayerEvent.h"
#include "Scenes/Modes/GameControllBattleNew.h"
#include "Scenes/PlayerController.h"

namespace {
/// The spawn groups that the script waits for.
enum Group { firstZombies = 1, horde = 2, stragglers = 7, ambush = 9 };

Role& soldier() { return *Role::current(); }
}  // namespace

struct NewTeachingManage::Step {
  int number;
  void (NewTeachingManage::*run)();
  std::optional<PostPlayerEvent::Event> event{};  // tells the statistics how far new players get
};

const NewTeachingManage::Step NewTeachingManage::steps[] = {
    {1, &NewTeachingManage::stepRoleAppear},
    {2, &NewTeachingManage::stepRoleTalking_Stroll},
    {3, &NewTeachingManage::stepRoleTalking_Radar},
    {4, &NewTeachingManage::stepTeachingStart},
    {5, &NewTeachingManage::stepCompassAppear, PostPlayerEvent::event_NewBattleCar},
    {6, &NewTeachingManage::stepCheckRoleInRect},
    {7, &NewTeachingManage::stepRoleInLocationToCallEnemy},
    {8, &NewTeachingManage::stepRoleTalking_TryMyAbility},
    {9, &NewTeachingManage::stepActionFight},
    {13, &NewTeachingManage::stepCellEnemy, PostPlayerEvent::event_NewBattleShoot},
    {14, &NewTeachingManage::stepSkillMissile},
    {15, &NewTeachingManage::stepMissileTeaching, PostPlayerEvent::event_NewBattleBoom},
    {16, &NewTeachingManage::stepLightDoorDestroy},
    {17, &NewTeachingManage::stepPetTalkSomething},
    {18, &NewTeachingManage::stepShowPet, PostPlayerEvent::event_NewBattlePet},
    {19, &NewTeachingManage::stepKillHitbackMonster},
    {20, &NewTeachingManage::stepLighthouseFallDown, PostPlayerEvent::event_NewBattleGate},
    {21, &NewTeachingManage::stepCheckBossCome},
    {22, &NewTeachingManage::stepShowWarnning},
    {23, &NewTeachingManage::stepBossComeToStage, PostPlayerEvent::event_NewBattleBoss},
    {24, &NewTeachingManage::stepRoleStartVsBoss},
    {25, &NewTeachingManage::stepCameraZoomOut},
    {26, &NewTeachingManage::stepCameraForRoleSmooth},
    {27, &NewTeachingManage::stepShakeRoleTalk},
    {28, &NewTeachingManage::stepFighterBomb, PostPlayerEvent::event_NewBattleBossDead}};

// ---- he arrives

void NewTeachingManage::stepRoleAppear() {
  cast().m_npc->startShot();
  after(0.5, [this] {
    cast().m_roleCar->startMove();
    when([] { return cast().m_roleCar->hasLanded(); },
         [this] {
           soldier().setFaceAngle(BattleUtil::toRadians(45));
           soldier().initAppearAni();
           when([] { return soldier().m_bVisible; }, [] { cast().m_roleCar->hideLeaper(); });
         });
  });
}

void NewTeachingManage::stepRoleTalking_Stroll() {
  after(0.3, [this] { battle_.soldierSays("TEXT_NEWTEACHING_1"); });
}

void NewTeachingManage::stepRoleTalking_Radar() { battle_.soldierSays("TEXT_NEWTEACHING_2"); }

void NewTeachingManage::stepTeachingStart() {
  cast().m_npc->moveOutCamera();
  battle_.announceLessons();
}

// ---- he learns to walk

void NewTeachingManage::stepCompassAppear() {
  cast().m_bShowKillCount = true;
  cast().m_location->m_element->setVisible(true);
  m_goal = cast().m_location->m_position + Point{0, 20};
  soldier().m_bUpdateCamera = true;
  battle_.teachWalking();
}

void NewTeachingManage::stepCheckRoleInRect() {
  world().loot.m_tCar = nullptr;
  until([] { return cast().m_location->isUnder(soldier().m_position); },
        [] { cast().m_location->activateLight(); });
}

// ---- to shoot

void NewTeachingManage::stepRoleInLocationToCallEnemy() {
  battle_.holdSoldier();
  world().hud.setCompassVisible(false);
  battle_.m_bUnConjure = false;
  untilSpawned(firstZombies);
  world().camera.m_bSmoothly = false;  // they come once their place is in view, and he can't walk there now
  world().camera.lookAt(blend(soldier().m_position, *m_goal, 0.55), {0.5, 0.5}, Camera::Glide{8, {}});
}

void NewTeachingManage::stepRoleTalking_TryMyAbility() { battle_.soldierSays("TEXT_NEWTEACHING_3"); }

void NewTeachingManage::stepActionFight() {
  BattleReport::turnPage("新手战斗");
  battle_.showFightBanner();
}

void NewTeachingManage::stepCellEnemy() {
  after(0.3, [this] {
    soldier().setShotMode(ShotMode::Auto);
    world().sprites.m_bShowTargetArrow = true;
    battle_.teachShooting();
    untilSpawned(horde);
  });
}

// ---- to use a skill

void NewTeachingManage::stepSkillMissile() {
  battle_.holdSoldier();
  after(0.2, [this] { battle_.soldierSays("TEXT_NEWTEACHING_4"); });
}

void NewTeachingManage::stepMissileTeaching() {
  after(0.2, [this] {
    battle_.holdSoldier();
    battle_.teachSkill();
    untilSpawned(stragglers);
  });
}

// ---- behind the door his pet helps him

void NewTeachingManage::stepLightDoorDestroy() {
  after(1, [this] {
    cast().m_lightdoor->setOn(false);
    untilSpawned(ambush);
  });
}

void NewTeachingManage::stepPetTalkSomething() { battle_.petSays("TEXT_NEWTEACHING_PETTALK"); }

void NewTeachingManage::stepShowPet() {
  const Point place = battle_.spawns.all().at(ambush).position;
  soldier().petSkillPreludeEffect(place);
  after(0.3, [this, place] {
    PetManager& pets = soldier().m_tPetManager;
    if (!pets.m_tPetList.empty()) pets.m_tPetList.front()->setPosition(place);
    pets.setPetVisible(true);
    setNextStep();
  });
}

void NewTeachingManage::stepKillHitbackMonster() {
  battle_.killHitbackPet(ambush);
  setNextStep();
}

void NewTeachingManage::stepLighthouseFallDown() {
  m_goal = cast().m_boss->m_position;
  until([this] { return battle_.checkLighthouseCanFallDown(); },
        [] {
          cast().m_lightdoor->setOn(true);
          cast().m_lighthouse->fallDown();
        });
}

// ---- the boss

void NewTeachingManage::stepCheckBossCome() {
  until([this] { return battle_.checkBossShow(); },
        [this] {
          m_goal.reset();
          battle_.canControl(false);
        });
}

void NewTeachingManage::stepShowWarnning() {
  battle_.showBossWarnning();
  until([this] { return !battle_.m_bIsShowingWarn; });
}

void NewTeachingManage::stepBossComeToStage() {
  cast().m_boss->appear();
  until([] { return cast().m_boss->m_bAppearEnd; });
}

void NewTeachingManage::stepRoleStartVsBoss() {
  CameraFollow& follow = soldier().m_cameraFollow;
  follow.m_bFreeHeight = true;
  world().camera.lookAt(follow.getAveragePosition(soldier()), {0.5, 0.5},
                        Camera::Glide{30, [this] { setNextStep(); }});
}

void NewTeachingManage::stepCameraZoomOut() {
  constexpr double ZOOMOUT_SCALE_FIGHT_BOSS = 0.8;
  until([this] {
    m_nZoomOutScale -= 0.02;
    world().map.setRootConScale(m_nZoomOutScale - 1);
    return m_nZoomOutScale <= ZOOMOUT_SCALE_FIGHT_BOSS + 0.05;
  });
}

void NewTeachingManage::stepCameraForRoleSmooth() {
  battle_.canControl(true);
  m_goal = cast().m_boss->m_position;  // for who has run away from it
  world().loot.m_bDropAtOnce = true;
  until([] { return cast().m_boss->m_bZiBaoStatus; }, [this] { m_goal.reset(); });
}

void NewTeachingManage::stepShakeRoleTalk() {
  soldier().m_bIsInvincible = true;  // no stray bullet takes his victory
  after(1, [this] {
    battle_.showLightPower();
    battle_.canControl(false);
    battle_.soldierCries("TEXT_NEWTEACHING_ROLESAYGAMEOVER", 0.8);
  });
}

/// Its death ends the battle.
void NewTeachingManage::stepFighterBomb() {
  after(0.9, [this] {
    battle_.fighterBombProcess();
    soldier().setVisible(false);
    soldier().m_tPetManager.setPetVisible(false);
  });
}

// ---- how the steps are played

void NewTeachingManage::update() {
  if (awaited_ && awaited_()) {
    awaited_ = {};
    std::exchange(then_, {})();
  }
  if (!std::exchange(m_bExecute, false)) return;
  const Step* step = std::ranges::upper_bound(steps, m_nStep, {}, &Step::number);
  if (step == std::end(steps)) return;
  m_nStep = step->number;
  (this->*step->run)();
  if (step->event) PostPlayerEvent::postEvent(*step->event);
}

void NewTeachingManage::when(Condition holds, Work work) {
  awaited_ = std::move(holds);
  then_ = std::move(work);
}

void NewTeachingManage::after(double seconds, Work work) {
  when([due = world().clock + seconds] { return world().clock >= due; }, std::move(work));
}

void NewTeachingManage::until(Condition holds, Work last) {
  when(std::move(holds), [this, last = std::move(last)] {
    if (last) last();
    setNextStep();
  });
}

void NewTeachingManage::untilSpawned(int group) {
  m_goal = battle_.spawns.all().at(group).centre;
  until([this, group] { return battle_.spawns.hasFinished(group); });
}
