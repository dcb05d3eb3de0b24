// The clock of the server's machine is set back.
#include <gtest/gtest.h>

#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "server/Roles.h"
#include "tests/support/guest.h"
#include "tests/support/peer.h"

namespace {
using namespace ProtocolDefine;

TEST(ServerClock, NobodyLosesOrWaitsLongerWhenItIsSetBack) {
  for (double days : {0.1, 30.0}) {
    Clock::setManual(1'700'000'000);
    PracticeServer server;
    Guest anna(server, "anna", 30);
    Table& role = anna.role();
    const int stamina = Roles::mobility(role)->get("nMobility").integer();
    Roles::skillPoints(role);
    const int skillPoints = role["nCurrSkillCount"].integer();
    const Value opponent = anna.ask(ARENA_GetArenaList)["vnRodeoPlayerId"][1];
    const Guest::Fields fight = {{"nPlayerId", opponent}, {"sUpdateTime", ""}},
                        line = {{"nChannel", 0}, {"sMessage", "x"}, {"nMessageType", 0}};
    anna.ask(ARENA_BeginArena, fight);
    const int devils = anna.ask(DEVIL_GetDevilList)["vnPlayerDevilId"].table().length();
    while (anna.refusalOf(CHAT_SendMessage, line).empty()) continue;

    Clock::shiftDate(-days * 24 * 60 * 60);
    EXPECT_GE(Roles::mobility(role)->get("nMobility").integer(), stamina);
    Roles::skillPoints(role);
    EXPECT_GE(role["nCurrSkillCount"].integer(), skillPoints);
    EXPECT_EQ(anna.ask(ARENA_BeginArena, fight)["bIsSuccess"], true);
    EXPECT_EQ(anna.ask(DEVIL_GetDevilList)["vnPlayerDevilId"].table().length(), devils);
    EXPECT_EQ(anna.refusalOf(CHAT_SendMessage, line), "");
    Clock::shiftDate(days * 24 * 60 * 60);
  }
}

TEST(ServerClock, PaysTheArenaOnceADay) {
  Clock::setManual(1'700'000'000);
  PracticeServer server;
  Peer anna(server, "anna");
  anna.ask(ARENA_GetArenaList, {{"nPlayerRank", 0}, {"vnRodeoRank", list()}});
  for (const auto& [days, letters] : std::initializer_list<std::pair<double, int>>{
           {1, 1}, {-1, 1}, {1, 1}, {-19'000, 1}, {19'000, 1}, {1, 2}, {365, 3}, {-365, 3}, {1, 4}}) {
    Clock::shiftDate(days * 24 * 60 * 60);
    anna.ask(MAIL_GetMailList);
    const Value subjects = anna.take(MAIL_GetMailListOk).at(0)->get("vsMailInfo");
    EXPECT_EQ(std::ranges::count(subjects.itemsOrNone(), Value("竞技场排名奖励")), letters) << days;
  }
}
}  // namespace
