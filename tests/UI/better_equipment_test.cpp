// Better equipment is offered wherever it comes from, and put on without disturbing what is open.
#include "UI/Item/WndChangeEquip.h"
#include "UI/Player/WndPlayerInformation.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/handlers/Mail.h"
#include "tests/support/finger.h"

namespace {
using namespace ProtocolDefine;

constexpr int gloves = 8001, helmet = 8004;

bool wears(Finger& player, int item) { return rowWhere(Bag::worn(player.role()), "id", item); }

TEST(BetterEquipment, ThatCameByMailIsOfferedOnceTheMailboxIsClosed) {
  Finger player(5);
  Mail::send(player.role(), {"军需处", "头盔", "", list({table({{"id", helmet}, {"count", 1}})})});
  player.tapMenu("Mail");
  player.tap("CellMail");
  player.tap("btnTake_WndMailbox");
  for (int boxes = 0; boxes < 3 && !WndChangeEquip::isExist(); ++boxes) {
    player.tap("conCloseBtn");
    player.run(1);
  }
  ASSERT_TRUE(WndChangeEquip::isExist());
  player.tap("btnWear_CellChangeEquip");
  EXPECT_TRUE(player.shows("txtWorn_CellChangeEquip"));
  EXPECT_TRUE(wears(player, helmet));
}

TEST(BetterEquipment, LeavesTheBagBelowItAtWork) {
  Finger player([](Table& role) {
    for (int item : {gloves, helmet}) Roles::addItem(role, item, 1);
  });
  player.tapMenu("Pack");
  const Table& piece = *rowWhere(Bag::of(player.role()), "id", gloves);
  WndChangeEquip::onOpenWnd(list({table({{"m_nItemIndexId", piece["playerItemId"]},
                                         {"m_nItemId", gloves},
                                         {"m_nItemType", GlobalDefine::ItemType::EQUIPMENT}})}),
                            nil);
  player.run(1);
  player.tap("btnWear_CellChangeEquip");
  player.tap("conCloseBtn");
  const size_t asked = player.server.received(PLAYER_GetPackList).size();
  player.tap("CellPackItem");
  player.tap("btnWear_CellEquipmentSubPopupBox");
  EXPECT_TRUE(wears(player, gloves) && wears(player, helmet));
  EXPECT_GT(player.server.received(PLAYER_GetPackList).size(), asked) << "the bag shows what is left";
}

TEST(BetterEquipment, ThatHeHasPutOnMeanwhileIsNotOffered) {
  Finger player([](Table& role) { Roles::addItem(role, gloves, 1); });
  player.tapMenu("Pack");
  for (const int gained : {gloves, helmet})  // they are offered once no window is open
    GlobalData.m_tStrongerList.push_back(
        {true, table({{"m_nItemId", gained}, {"m_nItemType", GlobalDefine::ItemType::EQUIPMENT}})});
  player.tap("CellPackItem");
  player.tap("btnWear_CellEquipmentSubPopupBox");
  ASSERT_TRUE(wears(player, helmet));
  player.closeWindows();
  WndGetEquip::doShowGetEquip("insertRecordSpecial");
  GlobalFuncOrder::startRecordSpecial();
  player.run(1);
  player.tap("btnWear_CellChangeEquip");
  EXPECT_TRUE(wears(player, gloves));
  EXPECT_FALSE(player.shows("btnWear_CellChangeEquip")) << "the helmet isn't offered";
}
}  // namespace
