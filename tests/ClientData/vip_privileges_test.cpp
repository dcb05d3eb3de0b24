#include "ClientData/Tables/VipPrivileges.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Records/Record.h"

namespace {
using namespace VipProcess;

Ref<Table> tier(int privilege, int shownFrom, int needed, int value, const char* hint = "V{0}:{0}") {
  return table({{"m_nVipType", privilege},
                {"m_nVipLevelShow", shownFrom},
                {"m_nVipLevelNeed", needed},
                {"m_nFuncValue", value},
                {"m_sMessageShow", hint},
                {"m_sMessageTips", "VIP{0} gives {0}"},
                {"m_sMessageTipsFinal", "you have {0}"}});
}

void playAs(int vipLevel, int sweepTickets = 0) {
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
  Record& player = *GlobalData.m_tPlayerInfo;
  player.set("PlayerInfoBase", table({{"m_nPlayerVipLevel", vipLevel}}));
  player.set("PlayerInfoBaseExtend", table({{"m_nRaidsVolume", sweepTickets}}));
  const Ref<Table> tiers =
      list({tier(VIPPRIVILAGE_SAODANGDUOBI, 0, 5, 3), tier(VIPPRIVILAGE_SAODANGDUOBI, 1, 8, 2),
            tier(VIPPRIVILAGE_SAODANGDUOBI, 0, 2, 4), tier(VIPPRIVILAGE_YONGQIJIACHENG, 0, 3, 115),
            tier(VIPPRIVILAGE_JITUI, 0, 3, 2, "")});
  player.set("PlayerVipPrivilegesMax", table({{"m_tVipPrivilegesMaxList", tiers}}));
}

TEST(VipPrivileges, TheHighestTierReachedSpeaksElseTheHighestOfAll) {
  constexpr Color black{0, 0, 0}, grey{200, 200, 200}, yellow{255, 255, 0};
  const std::pair<int, ShowText> cases[] = {{0, {black, "", false, "VIP8 gives 2"}},
                                            {1, {grey, "V8:2", false, "VIP8 gives 2"}},
                                            {2, {yellow, "V2:4", true, "you have 4"}},
                                            {6, {yellow, "V5:3", true, "you have 3"}}};
  for (const auto& [vipLevel, expected] : cases) {
    SCOPED_TRACE(vipLevel);
    playAs(vipLevel);
    const ShowText text = getShowText(VIPPRIVILAGE_SAODANGDUOBI);
    EXPECT_EQ(text.color, expected.color);
    EXPECT_EQ(text.show, expected.show);
    EXPECT_EQ(text.isReached, expected.isReached);
    EXPECT_EQ(text.tip, expected.tip);
  }
}

TEST(VipPrivileges, CourageIsRoundedUpAndAStoreReviewSeesNoHint) {
  playAs(3);
  EXPECT_EQ(getShowText(VIPPRIVILAGE_YONGQIJIACHENG, 7).show, "(VIP3+2)");
  EXPECT_EQ(getShowText(VIPPRIVILAGE_YONGQIJIACHENG, 100).show, "(VIP3+15)");
  EXPECT_EQ(getShowText(VIPPRIVILAGE_JITUI).show, " wait for set sMsgShow");
  GlobalData.m_tSysSetUp->set("m_bIsAudit", true);
  const ShowText reviewed = getShowText(VIPPRIVILAGE_JITUI);
  EXPECT_TRUE(reviewed.show.empty() && !reviewed.isReached);
  EXPECT_EQ(reviewed.tip, LangMgr::get("TEXT_CANNOTRECEIVE"));
}

TEST(VipPrivileges, ASweepNeedsTheTicketsOfThePlayersTier) {
  playAs(6, 3);
  EXPECT_TRUE(chkRaidsTicketOK(VIPPRIVILAGE_SAODANGDUOBI).suffice);
  playAs(2, 3);
  EXPECT_FALSE(chkRaidsTicketOK(VIPPRIVILAGE_SAODANGDUOBI).suffice);
  EXPECT_EQ(chkRaidsTicketOK(VIPPRIVILAGE_SAODANGDUOBI).needed, 4);
}
}  // namespace
