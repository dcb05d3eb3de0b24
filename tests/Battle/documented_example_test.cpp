// The monster of docs/recipes.md, under a name that stays free when somebody follows the recipe.
#include <gtest/gtest.h>

#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/World/SpriteFactory.h"
#include "tests/support/world.h"

namespace {
/// Twice as fast once it is hurt.
class ExampleBerserker : public CommonEnemy {
  void beAttackDo() override {
    CommonEnemy::beAttackDo();
    if (!std::exchange(enraged_, true)) m_tMoveCtrl.changeSpeedScale(1);
  }
  bool enraged_ = false;
};
SPRITE_CLASS(ExampleBerserker)

TEST(Example, ANewMonsterWalksUpToTheSoldier) {
  TestWorld battle;
  auto& monster = battle.spawn<ExampleBerserker>(exampleMonster, {1200, 300});
  battle.run(5);
  EXPECT_LT(monster.m_position.x, 1100);
  battle.soldier().hit(monster);
  EXPECT_EQ(monster.getMoveSpeed(), 180);
}
}  // namespace
