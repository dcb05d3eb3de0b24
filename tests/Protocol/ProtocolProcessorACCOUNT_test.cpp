/*
 * Sends account status replies through the common dispatcher and checks what they leave in
 * GlobalData: dots for new things, opened menu features, countdowns and the player's record. The
 * fixture has to prepare the player record, register the handlers and mark the island state as
 * ready before a reply is sent. Each reply describes the whole status, so a second one can also
 * switch off what the first switched on. Some features are checked only after the driver has
 * advanced.
 */
#include "Protocol/ProtocolProcessorACCOUNT.h"

#include <gtest/gtest.h>

#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/TableSync.h"
#include "core/registry.h"
#include "platform/clock.h"
#include "platform/driver.h"
#include "platform/json.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;

/// Every field of the reply must be given to the server's end; here most are empty.
void receiveStatus(const char* fields) {
  // Fills in a default by declared type: an empty table for lists, false for booleans and 0 for
  // the rest. The given fields are written over these afterwards, so a test names just what it is
  // about.
  auto record = make<Table>();
  for (const auto& [name, type] : ProtocolSToC::get(ACCOUNT_GetAllStatusOk)->fields) {
    using Type = MessageFormat::Type;
    const bool isList = type == Type::Ints || type == Type::Texts || type == Type::Booleans;
    record->set(name, isList ? Value(table()) : type == Type::Boolean ? Value(false) : Value(0));
  }
  // Kept in a variable so that the parsed value lives until the loop below has ended.
  const Value given = parseJson(fields);
  for (const auto& [name, value] : given.table()) record->set(name, value);
  ProtocolProcessorCommon::dispatch(ACCOUNT_GetAllStatusOk, record);
}

// A dot that was never set is nil and counts as not new.
bool isNew(const char* dot) { return GlobalData.m_tIsNew->get(dot).truthy(); }
bool isOpen(const char* feature) { return GlobalData.m_tMenuOpenStatus[feature]; }

class AllStatusTest : public testing::Test {
 protected:
  AllStatusTest() {
    // Handling a reply writes into this record, for example the skill count, so it has to exist
    // beforehand.
    GlobalData.m_tPlayerInfo = Record::create("PlayerInfo");
    ProtocolProcessorACCOUNT::regAll();
    TableSync::setReady(TableSync::bSYSTEM_GetIslandState);
  }
};

TEST_F(AllStatusTest, PendingThingsShow) {
  receiveStatus(R"({"bCheckMail": true, "bNewInvite": true, "bIsNewWarBoss": true, "nArenaSec": -1,
      "nTicketLotterySec": 30, "vnMedalIds": [5], "nFundStatus": 1, "nWishPoolCount": 2,
      "nVipActivitiesLevel": 3, "bIsReceiveVipActivities": true, "nCurrSkillCount": 4})");
  for (const char* dot :
       {"bNewMail", "bNewFriend", "bNewFriendApproval", "bNewConsortia", "bNewConsortiaWarBoss",
        "bNewBadgesAll", "bNewOpenFund", "bNewWishingWell", "bNewVip"})
    EXPECT_TRUE(isNew(dot)) << dot;
  // Neighbours of the dots above that must stay dark: a war boss is not a guild boss, and an
  // invitation is not an accepted friend.
  for (const char* dot : {"bNewFriendAccept", "bNewConsortiaBoss", "bNewArena"})
    EXPECT_FALSE(isNew(dot)) << dot;
  EXPECT_TRUE(isOpen("OpenFund") && isOpen("WishingWell"));
  // The reply said -1 seconds; the stored end is the present moment and not one second ago. The 30
  // seconds of the lottery are added to the clock as usual.
  EXPECT_EQ(GlobalData.m_tCountDown->get("nChallengeCoolDown"), Value(Clock::seconds()));
  EXPECT_EQ(GlobalData.m_tCountDown->get("nFreeTicketLottery"), Value(Clock::seconds() + 30));
  EXPECT_EQ(GlobalData.m_tPlayerInfo->child("PlayerInfoBaseExtend")->get("PlayerSkillCount"), Value(4));

  // The fields left out are now 0, false or empty, so the wishing well closes and the dots for
  // mail and friends go out. Fund status 2 closes the fund that status 1 had opened.
  receiveStatus(R"({"nFundStatus": 2})");
  EXPECT_FALSE(isOpen("OpenFund") || isOpen("WishingWell") || isNew("bNewFriend") || isNew("bNewMail"));
}

TEST_F(AllStatusTest, TheFashionEventIsNoActivityOfTheList) {
  // The flags belong to the ids by position: 7 gets false, 8 gets true, and 9 has no flag and
  // counts as false. Activity 8 is the fashion event: it lights its own dot, is left out of the
  // list and does not light the dot for activities.
  receiveStatus(
      R"({"vnActivitiesId": [7, 8, 9], "vbIsReceive": [false, true], "vnSpecialActivitiesId": [8, 9]})");
  EXPECT_EQ(toJson(GlobalData.m_tIsNew->get("tNewActivities")), R"({"7":false,"9":false})");
  EXPECT_TRUE(isNew("bNewFashion"));
  EXPECT_FALSE(isNew("bNewActivitiesAll"));
  Driver::advance(3);
  EXPECT_TRUE(isOpen("Fashion") && isOpen("RechargeWelfare"));
  // Id 8 is still among the special ones but no longer among the activities, and that alone does
  // not keep Fashion open. This closing is visible without advancing the driver.
  receiveStatus(R"({"vnActivitiesId": [7], "vnSpecialActivitiesId": [8]})");
  EXPECT_FALSE(isOpen("Fashion") || isOpen("RechargeWelfare"));
}

TEST_F(AllStatusTest, ATaskOpensWhatOpensByTask) {
  // For a feature opened by a task the event is noted as FashionTmp, and Fashion itself remains
  // closed.
  GlobalData.m_tMenuOpenType["Fashion"] = {.sOpenType = "openByTask"};
  receiveStatus(R"({"vnActivitiesId": [8], "vnSpecialActivitiesId": [8]})");
  Driver::advance(3);
  EXPECT_TRUE(isOpen("FashionTmp"));
  EXPECT_FALSE(isOpen("Fashion"));
}

TEST_F(AllStatusTest, WhatNobodyCanReachIsClosed) {
  // The reply names both features and both have level 900. The flag bOpenOnlyByLevel makes the
  // difference: with it the level outweighs the server's list, without it the list suffices.
  GlobalData.m_tMenuOpenType["Gem"] = {.sOpenType = "openByLevel", .bOpenOnlyByLevel = true};
  GlobalData.m_tMenuOpenType["Skill"] = {.sOpenType = "openByLevel"};
  GlobalData.m_tMenuOpenLevel = {{"Gem", 900}, {"Skill", 900}};
  receiveStatus(R"({"vsOpenFunctions": ["Gem", "Skill"]})");
  EXPECT_FALSE(isOpen("Gem"));
  EXPECT_TRUE(isOpen("Skill"));
}

}  // namespace
