/*
 * Fires bullet groups on a shooting range and checks where the bullets start, where they head and
 * when they leave. The fixture writes a JSON row into the shared table entry of group 1, loads a
 * group from it and aims that group from a fixed origin; a test then fires it at once, or arms it
 * and steps its clock. Bullets pile up on the range, so the fixture remembers how many it has seen
 * and hands out only the newer ones. The last tests go through the barrage manager, where an event
 * arms a group and the next update lets it go.
 */
#include <set>

#include "Battle/Guns/BarrageManager.h"
#include "Battle/World/GameMap.h"
#include "Global/State/BattleMode.h"
#include "platform/io/json.h"
#include "tests/support/bullets.h"

namespace {
constexpr Point origin{800, 600};

struct Volley : testing::Test {
  /// Aimed from the origin; `row` is all that it differs by from one plain bullet.
  void load(const char* json, double degrees = 0, int shake = 0) {
    // Loading keeps whatever the new row lacks, so the group must start blank or the last case
    // would leak into this one.
    group = {};
    // This is the table's own entry, not a copy: the edit holds for whoever looks up group 1 until
    // the next load.
    BulletGroupRow& row = const_cast<BulletGroupRow&>(*BattleUtil::bulletGroup(1));
    row = {};
    row.take(parseJson(json).table());
    group.initByGroupId(1);
    group.setAttackInf(origin, BattleUtil::toRadians(degrees), range.shot(), shake);
    seen = range.bullets().size();
  }
  /// Those fired since the last call.
  std::span<const Ref<Bullet>> fired() {
    // The exchange gives the old count as the start of the span and stores the new one, so no
    // bullet is handed out twice.
    return std::span(range.bullets()).subspan(std::exchange(seen, range.bullets().size()));
  }
  std::vector<long> headings() {
    std::vector<long> all;
    // Folds headings into -180 to 179: 270 becomes 810 % 360 - 180 = -90, and 180 becomes -180.
    for (const Ref<Bullet>& bullet : fired())
      all.push_back((std::lround(range.headingOf(*bullet)) + 540) % 360 - 180);
    return all;
  }
  /// The headings of each of so many frames.
  std::vector<std::vector<long>> update(int frames) {
    std::vector<std::vector<long>> shots;
    while (frames--) {
      group.update(clock += 0.25);
      shots.push_back(headings());
    }
    return shots;
  }

  ShootingRange range;
  BulletGroup group;
  size_t seen = 0;
  double clock = 0;
};

TEST_F(Volley, FansAndRings) {
  // A fan runs from +launchAngle down to -launchAngle in even steps: four over 60 degrees are 20
  // apart. A lone bullet takes the upper edge, not the middle. At 180 the fan closes into a ring,
  // where the step is 360 / 4 = 90 so that no two share a heading.
  const std::pair<const char*, std::vector<long>> cases[] = {
      {R"({"launchNum": 3, "launchAngle": 30})", {30, 0, -30}},
      {R"({"launchNum": 4, "launchAngle": 30})", {30, 10, -10, -30}},
      {R"({"launchNum": 1, "launchAngle": 30})", {30}},
      {R"({"launchNum": 4, "launchAngle": 180})", {-180, 90, 0, -90}},
      {R"({"bulletId": 19999})", {}}};
  for (const auto& [row, expected] : cases) {
    load(row);
    group.fire();
    EXPECT_EQ(headings(), expected) << row;
  }
}

// An area of 10 scatters up to 5 to each side and takes the place of the fan of 90; a shake of 3
// scatters up to 3. Bullets that start side by side ignore the shake. The volleys are large
// because the rounded extremes must reach the bound, not merely stay within it.
TEST_F(Volley, SectorAndShakeScatterWithinTheirBoundsButNotSideBySide) {
  struct Case {
    const char* row;
    int shake;
    long widest;
  };
  for (auto [row, shake, widest] :
       {Case{R"({"launchNum": 400, "launchAngle": 90, "launchAngleArea": 10})", 0, 5},
        {R"({"launchNum": 200})", 3, 3},
        {R"({"launchNum": 9, "bulletXDistance": 5})", 3, 0}}) {
    load(row, 0, shake);
    group.fire();
    const auto [least, most] = std::ranges::minmax(headings());
    EXPECT_EQ(least, -widest) << row;
    EXPECT_EQ(most, widest) << row;
  }
}

TEST_F(Volley, RowsRanksAndArrowheads) {
  struct Case {
    const char* row;
    double aim;
    std::vector<Point> starts;
  };
  // Starts are offsets from the origin. With both distances set, the five step sideways by 20 from
  // 40 to -40, and forward by 70 up to 210 in the middle and back again, which makes the
  // arrowhead.
  const Case cases[] = {{R"({"launchNum": 3, "bulletDistance": 70})", 0, {{0, 0}, {70, 0}, {140, 0}}},
                        {R"({"launchNum": 3, "bulletXDistance": 20})", 0, {{0, 20}, {0, 0}, {0, -20}}},
                        {R"({"launchNum": 5, "bulletDistance": 70, "bulletXDistance": 20})",
                         0,
                         {{70, 40}, {140, 20}, {210, 0}, {140, -20}, {70, -40}}},
                        {R"({"bulletDistance": 70})", 45, {{22.5, 45}}},
                        {R"({"bulletDistance": 70})", 90, {{0, 90}}},
                        {R"({"bulletDistance": 70})", 100, {{-7.05, 80}}},
                        {R"({"bulletDistance": 70})", 200, {{0, 0}}}};
  for (const auto& [row, aim, starts] : cases) {
    load(row, aim);
    group.fire();
    const auto bullets = fired();
    // Stops here on a wrong count, as the loop below indexes the bullets by the expected starts.
    ASSERT_EQ(bullets.size(), starts.size());
    for (size_t i = 0; i < starts.size(); ++i)
      EXPECT_LT(BattleUtil::distance(bullets[i]->m_position, origin + starts[i]), 0.01)
          << row << " at " << aim << ": " << i;
  }
}

TEST_F(Volley, AnArmedOneLeavesByItsTimes) {
  const std::pair<const char*, std::vector<std::vector<long>>> cases[] = {
      {R"({"launchNum": 2, "launchAngle": 20})", {{20, -20}, {}, {}, {}, {}, {}}},
      {R"({"launchNum": 3, "launchAngle": 20, "timeInterval": 2, "timeShotNum": 1})",
       {{20}, {}, {0}, {}, {-20}, {}}},
      {R"({"launchNum": 5, "launchAngle": 20, "timeInterval": 1, "timeShotNum": 2})",
       {{20, -20}, {20, -20}, {20}, {}, {}, {}}},
      {R"({"timeInterval": 4, "timeShotNum": 1, "continueTime": 1})", {{0}, {0}, {0}, {}, {}, {}}}};
  for (const auto& [row, shots] : cases) {
    load(row);
    // The clock runs on from the case before while the group is new, so it sees the present time
    // once before it is armed.
    update(1);
    // The second round shows that a spent group can be armed again and repeats the same pattern.
    for (int volley = 0; volley < 2; ++volley) {
      group.setFireSwitch(true);
      EXPECT_EQ(update(6), shots) << row;
    }
  }
}

TEST_F(Volley, AZigzagSwingsAboutTheAimAndKeepsUp) {
  load(R"({"launchNum": 3, "launchAngle": 30, "reflectLen": 100})");
  group.fire();
  const Ref<Bullet> outer = range.bullets()[0], middle = range.bullets()[1];
  range.frame();
  // The outer bullet flies at 30 degrees yet is level with the straight one, so it must move 1 /
  // cos 30, about 1.15 times, as fast.
  EXPECT_NEAR(outer->m_position.x, middle->m_position.x, 1e-6);
  std::vector<long> legs;
  range.runUntil([&] {
    // Notes a heading only when it changes, so each leg counts once however many frames it lasts.
    if (const long heading = std::lround(range.headingOf(*outer)); legs.empty() || legs.back() != heading)
      legs.push_back(heading);
    return outer->isDying();
  });
  EXPECT_EQ(legs, (std::vector<long>{30, -30, 30, -30, 30, -30}));
}

TEST_F(Volley, AGroupLoadedOverAnotherKeepsWhatItsRowLacks) {
  load(R"({"launchNum": 2, "launchAngle": 10})");
  // Only the source table is replaced, and it names no angle: the 10 degrees stay from group 1 and
  // the count becomes 3. The unknown id 7777 then changes nothing.
  const_cast<BulletGroupRow&>(*BattleUtil::bulletGroup(2)).source = table({{"launchNum", 3}});
  group.initByGroupId(2);
  group.initByGroupId(7777);
  group.fire();
  EXPECT_EQ(headings(), (std::vector<long>{10, 0, -10}));
}

TEST_F(Volley, APetThatStandsInAWallShootsThroughWalls) {
  // The block is centred on the origin, so the shots start inside it.
  world().map.createObjectBlock({origin.x - 10, origin.y - 10, 20, 20});
  for (Camp camp : {CAMP_PET, CAMP_ROLE}) {
    BulletGroup::fire(1, origin, 0, range.shot(camp));
    EXPECT_EQ(range.bullets().back()->m_bCheckBlock, camp != CAMP_PET);
  }
}

// ---- barrages

constexpr std::string_view farAttack = "3_common_enemy_far_attack";

TEST(Barrage, AnEventArmsOneOfItsGroupsWhichLeavesWithTheNextUpdate) {
  ShootingRange range;
  Actor& monster = range.target({1500, 900});
  BarrageManager barrage;
  // Arming alone must add no bullet; the update after it does, even with no time passed.
  const auto volley = [&](std::string_view event) {
    const size_t before = range.bullets().size();
    barrage.shot(origin, 0, event);
    EXPECT_EQ(range.bullets().size(), before);
    barrage.update(0);
    return range.bullets().size() - before;
  };
  barrage.init(monster, 1);
  EXPECT_EQ(volley(farAttack), 1u);
  EXPECT_EQ(volley("3_other"), 0u);
  EXPECT_EQ(range.bullets()[0]->m_nCamp, CAMP_MONSTER);
  EXPECT_EQ(range.bullets()[0]->m_tOwner.get(), &monster);

  monster.m_bIsElite = true;
  // The barrage is set up anew after the monster became elite. The event now has two groups, of 3
  // and 8 bullets, and picks one by chance; forty tries make it very unlikely that either fails to
  // turn up.
  barrage.init(monster, 1);
  std::set<size_t> sizes;
  for (int i = 0; i < 40; ++i) sizes.insert(volley(farAttack));
  EXPECT_EQ(sizes, (std::set<size_t>{3, 8}));

  // An unknown id also drops the barrage that was set before.
  barrage.init(monster, 7777);
  EXPECT_EQ(volley(farAttack), 0u);
}

TEST(Barrage, BulletsCarryTheirGroupsBuffOutsideOfStagesUnlessASkillBringsItsOwn) {
  constexpr int frostBarrage = 3, frostBuff = 16;
  for (int mode : {BT_MODE_NORMAL, BT_MODE_ELITE}) {
    ShootingRange range({.mode = mode});
    BarrageManager barrage;
    barrage.init(range.target({1500, 900}), frostBarrage);
    const auto buffOfShot = [&](const AttInf* skill) {
      barrage.shot(origin, 0, farAttack, skill);
      barrage.update(0);
      return range.bullets().back()->getAttInf().nBuffType;
    };
    // In the normal mode the group's own buff is left out; a skill's buff counts in both modes.
    EXPECT_EQ(buffOfShot(nullptr), mode == BT_MODE_NORMAL ? 0 : frostBuff);
    AttInf skill;
    skill.nBuffType = BUFF_STUN;
    EXPECT_EQ(buffOfShot(&skill), BUFF_STUN);
  }
}
}  // namespace
