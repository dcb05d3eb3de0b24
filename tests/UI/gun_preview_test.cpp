// A gun fires beside its details.
#include "Battle/Bullets/BulletManage.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/World.h"
#include "UI/Item/WndPopupBox.h"
#include "UI/Player/WndPlayerInformation.h"
#include "server/DataFiles.h"
#include "tests/support/finger.h"

namespace {
/// Opens the details of each of the server's guns, and calls the work while they show.
template <class Work>
void forGuns(Work work) {
  // The guns come from the server's own data, so one that is added there is tested with no change
  // here.
  const Ref<Table> items = DataFiles::read("server/items.json");
  for (const Value& row : items->items())
    if (row["type"] == GlobalDefine::ItemType::GUN) {
      // Called for gun after gun without closing the box in between, so each preview has to clear
      // away the one before it.
      WndPopupBox::showOther(table({{"m_nItemId", row["id"]},
                                    {"m_sItemName", row["name"]},
                                    {"m_sItemIcon", row["icon"]},
                                    {"m_nItemType", row["type"]},
                                    {"m_sAnimationIndexCode", row["animationIndexCode"]}}));
      work(row["id"].integer());
    }
}

TEST(GunPreview, EachGunFiresInsideItsWindowUntilThatCloses) {
  // Exempt from the wait for a bullet, but not from the other checks.
  constexpr int laserGun = 9005;
  Finger player(10);
  // A reference to the world's living list and no copy, so each check sees the bullets of that
  // moment.
  const auto& bullets = world().bullets.getBulletList();
  int guns = 0;
  forGuns([&](int id) {
    SCOPED_TRACE(id);
    ++guns;
    EXPECT_TRUE(bullets.empty());  // those of the gun before
    // Leaves just this gun's turn when it fails, and the next gun is still tried.
    ASSERT_TRUE(Finger::shows("CellGunPreview"));
    if (id != laserGun) {
      ASSERT_TRUE(player.runUntil([&] { return !bullets.empty(); }, 3));
      // A bullet has to hang in the window's stage, or it would be drawn outside the preview.
      EXPECT_EQ(bullets.front()->m_element->getParentElement(),
                WndPopupBox::instance()->findChild("conStage_CellGunPreview"));
    }
    player.run(0.2);
    player.picture("gun_" + std::to_string(id));
    player.run(1.5);  // long enough for blasts, fragments and fires
    EXPECT_LT(bullets.size(), 40u);
  });
  // Keeps the test from passing with no gun found at all.
  EXPECT_GE(guns, 12);
  player.closeWindows();
  EXPECT_TRUE(bullets.empty());
  EXPECT_FALSE(world().ctrl.m_bShowGunArmature);
}

TEST(GunPreview, ShowsForTheWornGunAndEndsWithTheTown) {
  Finger player(10);
  WndPlayerInformation::openPackWnd();
  player.run(1);
  player.tap("conGun_WndPlayerInformation");
  ASSERT_TRUE(player.runUntil([] { return !world().bullets.getBulletList().empty(); }, 3));
  player.picture("gun_worn");
  player.logInAgain();
  // Logging in again leaves the town, and the bullets must no longer hold the container of a
  // window that went with it.
  EXPECT_FALSE(world().bullets.getUIContainer());
}
}  // namespace
