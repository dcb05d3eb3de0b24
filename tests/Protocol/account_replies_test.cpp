/*
 * Checks how the reply with the account's whole status is turned into dots, open features and
 * countdowns in GlobalData. A test names a few fields, serverRecord makes the message, and the
 * dispatcher passes it to the handler registered by the fixture. Handlers are registered by
 * calling the module by name, and this must happen before the first reply. State stays in
 * GlobalData between two replies of a test, which is how the closing of features is checked.
 */
#include "Protocol/Login/ProtocolProcessorACCOUNT.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/driver.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;

// The message id is needed twice: once to build the record for that message and once to choose its
// handler.
void receiveStatus(Fields fields) {
  ProtocolProcessorCommon::dispatch(ACCOUNT_GetAllStatusOk, serverRecord(ACCOUNT_GetAllStatusOk, fields));
}

// Asks for truth and not for a stored boolean, so an absent dot reads as false.
bool isNew(const char* dot) { return GlobalData.m_tIsNew->get(dot).truthy(); }
bool isOpen(const char* feature) { return GlobalData.m_tMenuOpenStatus[feature]; }

class AllStatusTest : public testing::Test {
 protected:
  AllStatusTest() {
    // The skill count of a reply ends up in a child of this record, so the record must be there
    // first.
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    Modules::call("ProtocolProcessorACCOUNT:regAll");
    TableSync::setReady(TableSync::bSYSTEM_GetIslandState);
  }
};

TEST_F(AllStatusTest, PendingThingsShow) {
  // One reply with many pending things at once; the two loops below then separate the dots that
  // must light from similar ones that must not.
  receiveStatus({{"bCheckMail", true},
                 {"bNewInvite", true},
                 {"bIsNewWarBoss", true},
                 {"nArenaSec", -1},
                 {"nTicketLotterySec", 30},
                 {"vnMedalIds", list({5})},
                 {"nFundStatus", 1},
                 {"nWishPoolCount", 2},
                 {"nVipActivitiesLevel", 3},
                 {"bIsReceiveVipActivities", true},
                 {"nCurrSkillCount", 4}});
  for (const char* dot :
       {"bNewMail", "bNewFriend", "bNewFriendApproval", "bNewConsortia", "bNewConsortiaWarBoss",
        "bNewBadgesAll", "bNewOpenFund", "bNewWishingWell", "bNewVip"})
    EXPECT_TRUE(isNew(dot)) << dot;
  for (const char* dot : {"bNewFriendAccept", "bNewConsortiaBoss", "bNewArena"})
    EXPECT_FALSE(isNew(dot)) << dot;
  EXPECT_TRUE(isOpen("OpenFund") && isOpen("WishingWell"));
  // An arena time of -1 is taken as "over now", so the end stored is the current second. The
  // lottery's 30 seconds give an end 30 seconds ahead.
  EXPECT_EQ(GlobalData.m_tCountDown->get("nChallengeCoolDown"), Value(Clock::seconds()));
  EXPECT_EQ(GlobalData.m_tCountDown->get("nFreeTicketLottery"), Value(Clock::seconds() + 30));
  EXPECT_EQ(GlobalData.m_tPlayerInfo->child("PlayerInfoBaseExtend")->get("PlayerSkillCount"), Value(4));

  // Fields not named here no longer count as pending: the dots for mail and friends go out and the
  // wishing well closes. The fund closes because its status moved from 1 to 2.
  receiveStatus({{"nFundStatus", 2}});
  EXPECT_FALSE(isOpen("OpenFund") || isOpen("WishingWell") || isNew("bNewFriend") || isNew("bNewMail"));
}

TEST_F(AllStatusTest, TheFashionEventIsNoActivityOfTheList) {
  // Three ids but two flags: the third activity, 9, falls back to false. The true flag belongs to
  // 8, the fashion event, which has a dot of its own and therefore appears neither in the list nor
  // in the dot for activities.
  receiveStatus({{"vnActivitiesId", list({7, 8, 9})},
                 {"vbIsReceive", list({false, true})},
                 {"vnSpecialActivitiesId", list({8, 9})}});
  EXPECT_EQ(toJson(GlobalData.m_tIsNew->get("tNewActivities")), R"({"7":false,"9":false})");
  EXPECT_TRUE(isNew("bNewFashion"));
  EXPECT_FALSE(isNew("bNewActivitiesAll"));
  // The opening is looked at after the driver has moved on, whereas the closing further down shows
  // right after the reply.
  Driver::advance(3);
  EXPECT_TRUE(isOpen("Fashion") && isOpen("RechargeWelfare"));
  // Activity 8 is named as special but is not running, and 9 is gone altogether, so both features
  // close.
  receiveStatus({{"vnActivitiesId", list({7})}, {"vnSpecialActivitiesId", list({8})}});
  EXPECT_FALSE(isOpen("Fashion") || isOpen("RechargeWelfare"));
}

TEST_F(AllStatusTest, ATaskOpensWhatOpensByTask) {
  // With this type the running event may not open Fashion directly; it leaves its mark in
  // FashionTmp instead.
  GlobalData.m_tMenuOpenType["Fashion"] = {.sOpenType = "openByTask"};
  receiveStatus({{"vnActivitiesId", list({8})}, {"vnSpecialActivitiesId", list({8})}});
  Driver::advance(3);
  EXPECT_TRUE(isOpen("FashionTmp"));
  EXPECT_FALSE(isOpen("Fashion"));
}

TEST_F(AllStatusTest, WhatNobodyCanReachIsClosed) {
  // The two features differ in bOpenOnlyByLevel alone. Both are named by the reply and both ask
  // for level 900, yet the flag keeps Gem closed while Skill opens.
  GlobalData.m_tMenuOpenType["Gem"] = {.sOpenType = "openByLevel", .bOpenOnlyByLevel = true};
  GlobalData.m_tMenuOpenType["Skill"] = {.sOpenType = "openByLevel"};
  GlobalData.m_tMenuOpenLevel = {{"Gem", 900}, {"Skill", 900}};
  receiveStatus({{"vsOpenFunctions", list({"Gem", "Skill"})}});
  EXPECT_FALSE(isOpen("Gem"));
  EXPECT_TRUE(isOpen("Skill"));
}

}  // namespace
