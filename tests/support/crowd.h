// A stage that never runs out of monsters and bullets, in the real scene with its HUD: what the speed of the
// battle is measured by. Whoever dies or bursts is replaced before the next frame, at a place of chance.
#pragma once

#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Bullets/BulletManage.h"
#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Player/Role.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/BattleHud.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "Global/State/BattleMode.h"
#include "Protocol/Stages/BattleEntry.h"
#include "core/random.h"
#include "server/LevelPlan.h"
#include "tests/support/play.h"

// These numbers are what frame() fills up to. They are lower bounds, since nothing removes a
// surplus.
struct CrowdSetUp {
  int monsters = 60, bullets = 300;
  /// The length of the map, in fields of 2560 x 800.
  int fields = 1;
  /// Whether the soldier has skills and effects, bullets carry buffs and are of all kinds, every tenth
  /// monster has an ability, and there is a boss.
  bool hasEverything = false;
};

// The constructor plays from the start of the game into an automatic battle. After that each
// frame() first heals the soldier and fills the gaps in the crowd, then lets the client run, so
// the load stays about the same however long it is measured. Call warmUp() before measuring, or
// loading is part of the result.
class Crowd {
 public:
  static constexpr double frameTime = 1.0 / 30;

  explicit Crowd(CrowdSetUp wanted) : setUp(wanted) {
    // Comes before all else, so that places and directions are drawn from the same sequence in
    // each run.
    Random::seed(1);
    check(play.runUntil([&] { return play.isInTown(); }, 20).has_value(), "no way into the town");
    play.run(2);
    // Skills and effects are put into the player's data before the battle is entered with it.
    if (setUp.hasEverything) teach();
    BattleEntry::enter({BT_MODE_NORMAL, "crowd"}, level(), table({{"nPointsTime", 1'000'000}}));
    // The order matters: world() may only be asked once World::current() gives one. A clock above
    // 0 shows that the battle runs and isn't just being set up.
    auto hasBegun = [] { return SpriteManage::isInBattleSceneEx() && World::current() && world().clock > 0; };
    check(play.runUntil(hasBegun, 30).has_value(), "no way into the battle");
    SocketConnect::killAlive();  // the heartbeat is no part of the battle
    world().role->m_tPro.resetPro(PRO_MAX_HP, 9'999'999);
    world().ctrl.m_nBattleType = BT_TYPE_AUTO;
    Role::current()->setAutoBattle(true);
    Role::current()->m_tRoleSkillManager.m_bCanAutoUse = true;
    if (setUp.hasEverything) addBoss();
  }

  /// Runs one frame with all that the client does in it, the making of newcomers included.
  void frame() {
    // Full life before every frame keeps the soldier from being worn down, which would end the
    // measurement.
    world().role->setPro(PRO_HP, world().role->getPro(PRO_MAX_HP));
    while (world().battle->m_nEnemyNum < setUp.monsters) addMonster();
    // The list is counted once, and each turn counts as a bullet even if none could be made. With
    // 290 of 300 in flight there are exactly ten attempts, so a refusal can't make this loop
    // endless.
    for (auto flying = std::ssize(world().bullets.getBulletList()); flying < setUp.bullets; ++flying) fire();
    Director::frame(frameTime);
  }
  void run(double seconds) {
    // The last frame may reach beyond the time: run(0.05) makes two frames, at 0 and at 0.033.
    for (double passed = 0; passed < seconds; passed += frameTime) frame();
  }

  /// Runs with twice the crowd for a while. Then all that it shows has been loaded, and its lists have room.
  void warmUp() {
    // By default this means 120 monsters and 600 bullets for 40 seconds. The 20 seconds with the
    // wanted numbers give the surplus time to die or burst, as frame() only adds. The counters
    // then return to 0, so that the measured part starts its cycles of kinds from the beginning.
    const CrowdSetUp wanted = setUp;
    setUp.monsters *= 2;
    setUp.bullets *= 2;
    run(40);
    setUp = wanted;
    run(20);
    monstersMade = bulletsMade = 0;
  }

  /// Draws a place where somebody may stand.
  static Point freePlace() {
    // Draws again until the place is no barrier, so the map must have free ground somewhere.
    const GameMap& map = world().map;
    while (true) {
      const Point place{Random::fraction() * map.getMapSize().w, Random::fraction() * map.getMapSize().h};
      if (!map.IsBarrier(place)) return place;
    }
  }

  CrowdSetUp setUp;
  Play play;
  int monstersMade = 0, bulletsMade = 0;

 private:
  // Lays the same field side by side `fields` times, row by row, which leaves the height as it is.
  Ref<Table> level() const {
    constexpr std::string_view field[] = {"~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~",
                                          "~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~",
                                          "~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~~",
                                          "............~~~~~~~~~~......~~~.............~~~~~~~~~...........",
                                          "..T.....................T...~~~...T....................T........",
                                          "......T......T..............~~~.......T.....................T...",
                                          "........::::................~~~.........RRR.....:::::...........",
                                          "........::::................~~~.................:::::...........",
                                          "...............####.......=.................#...................",
                                          "..........................=.................#...................",
                                          "............................................#...................",
                                          "................................................................",
                                          "................................................................",
                                          "..........................=.....................................",
                                          "..........................=.....................................",
                                          "................RRR.........~~~..:::::..........................",
                                          "............................~~~..:::::........WWWWW.............",
                                          "............................~~~...............WWWWW.............",
                                          ".T...................T......~~~..........................T......",
                                          ".......T....................~~~.........T.....................T."};
    auto plan = list();
    for (int row = 0; std::string_view part : field) {
      std::string line;
      for (int i = 0; i < setUp.fields; ++i) line += part;
      // Row 11, counted from 0, has open ground throughout, so the S replaces no obstacle at any
      // length. With one field of 64 characters it stands at index 32, with two at index 64.
      if (row++ == 11) line[line.size() / 2] = 'S';
      plan->append(line);
    }
    return LevelPlan::expand(*table({{"ground", "grass"}, {"plan", plan}}), *table({{"level", 1}}));
  }

  static void teach() {
    auto skills = list(), effects = list();
    for (int slot = 0; int id : {101, 102, 103, 104, 127, 106, 112, 114}) {
      // The first five ids fill the slots 1 to 5, so 127 gets slot 5. From 106 on the skills are
      // passive and have the index 0.
      const bool passive = ++slot > 5;
      skills->append(table({{"m_nSkillId", id},
                            {"m_nSkillType", passive ? 2 : 1},
                            {"m_nSkillIndex", passive ? 0 : slot},
                            {"m_nCurrLevel", 1}}));
    }
    for (int index = 0; EffectType type : {EP_HURT_TO_HP, EP_STUN_ENEMY, EP_BEATTACK_ICE_ARROW, EP_CRIT_BOMB})
      effects->append(table({{"m_nEffectIndex", ++index},
                             {"m_nEffectType", type},
                             {"m_nEffectValue", 1000},
                             {"m_sEffectAddValue", "2"},
                             {"m_nValueType", 1}}));
    GlobalData.m_tPlayerInfo->setIn("PlayerInfoBattle", "PlayerAllSkillList", skills);
    GlobalData.m_tPlayerInfo->set("PlayerEffectPool", table({{"m_tEffectPoolList", effects}}));
  }

  static void giveLife(Actor& actor, double life) {
    for (Property which : {PRO_MAX_HP, PRO_HP}) actor.m_tPro.resetPro(which, life);
  }

  // Makes a monster at a free place. A template that gives none ends the run at once, since
  // addMonster() would otherwise be repeated without the crowd growing.
  static CommonEnemy& spawn(int templateId) {
    auto* monster = world().sprites.create<CommonEnemy>(templateId, {.at = freePlace(), .level = 1});
    check(monster, "the template makes no monster");
    monster->m_nViewDis = 1e6;  // none of them idles
    return *monster;
  }

  // The kinds 1001 to 1006 take turns. Life is tied to the soldier's attack, so that monsters last
  // for several hits however strong he is.
  void addMonster() {
    constexpr int firstKind = 1001, kinds = 6, firstAbility = 5, abilities = 19;
    CommonEnemy& monster = spawn(firstKind + monstersMade % kinds);
    giveLife(monster, 10 * world().role->getPro(PRO_ATT));
    // The monsters 0, 10, 20 and so on get the abilities 5, 6, 7 up to 23; the monster 190 starts
    // again at 5.
    if (setUp.hasEverything && monstersMade % 10 == 0)
      monster.setFeatureSkills({{firstAbility + monstersMade / 10 % abilities}});
    ++monstersMade;
  }

  // Called once, after the battle has begun. Its life of 1e12 lets it outlast the measurement, so
  // frame() has no need to replace it.
  static void addBoss() {
    constexpr int scorpion = 1054, stings = 57, thunder = 21, spiders = 18;
    CommonEnemy& boss = spawn(scorpion);
    giveLife(boss, 1e12);
    boss.initEliteFeture();
    boss.setFeatureSkills({{stings}, {thunder}, {spiders}});
  }

  /// Fires a bullet. Two of three are the soldier's.
  void fire() {
    constexpr int plain = 10001, monsters = 10021;
    constexpr int kinds[] = {plain, 10002, 10003, 10004, 10006, 10007, 10008, 10012};
    constexpr int buffs[] = {BUFF_REDUCE_SPEED, BUFF_POISONING, BUFF_BURNING, BUFF_STUN, 0, 0, 0};
    // Counted before the bullet is made, so an attempt that fails uses up its turn in the cycles
    // too.
    const int count = bulletsMade++;
    ShotInf shot = ShotInf::of(*world().role);
    // Bullets 0, 3, 6 and so on belong to the monsters.
    if (count % 3 == 0) shot.nCamp = CAMP_MONSTER;
    // Seven buffs and eight kinds have no common divisor, nor has either with the three of the
    // camps, so in time each buff meets each kind. Bullet 1 is the soldier's, of kind 10002 and
    // with BUFF_POISONING; bullet 4 has kind 10006 and no buff.
    if (setUp.hasEverything && shot.nCamp == CAMP_ROLE)
      shot.tAttInf.nBuffType = buffs[count % std::size(buffs)];
    const int kind = shot.nCamp == CAMP_MONSTER ? monsters
                     : setUp.hasEverything      ? kinds[count % std::size(kinds)]
                                                : plain;
    if (Bullet* bullet = world().bullets.createBullet(kind, shot))  // the largest warm-up asks for too many
      bullet->launch(freePlace(), Random::fraction() * 2 * BattleUtil::PI);
  }
};
