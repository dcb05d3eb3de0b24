// The practice server's chat, friends and mail.
#include <gtest/gtest.h>

#include "Protocol/Chat/ChatProcess.h"
#include "core/random.h"
#include "platform/device/clock.h"
#include "server/OtherPlayers.h"
#include "server/Roles.h"
#include "server/handlers/Mail.h"
#include "tests/support/guest.h"
#include "tests/support/peer.h"

namespace {
using namespace ProtocolDefine;
using namespace ChatProcess;

// The tests befriend this id without creating a role for it. The online friend list shows it as
// 铁狼.
constexpr int passerBy = 900001;

class SocialServer : public testing::Test {
 protected:
  // Returns the server's refusal, which is empty when the friends were accepted. vbIsRobot goes
  // out empty even when passerBy is among the ids, so the server has to tell from the id alone
  // what it stands for.
  std::string befriend(Peer& asker, const std::vector<Value>& ids) {
    return asker.ask(FRIEND_AddFriend, {{"vnPlayerId", listOf(ids)}, {"vbIsRobot", list()}});
  }
  // Moving the clock sends nothing by itself. This small request gives the server an occasion to
  // deliver the passers-by's talk and to note when the peer was last seen.
  void beat(Peer& peer) { peer.ask(SYSTEM_ShakeHands, {{"nCode", 0}}); }

  // Must stay above the peers: members are built in this order and destroyed in reverse, and each
  // peer is given the server when it is built.
  PracticeServer server;
  Peer anna{server, "anna"}, bert{server, "bert"}, cleo{server, "cleo"};
};

TEST_F(SocialServer, EachChannelReachesItsListenersOnly) {
  Peer abroad(server, "dora");
  server.visitorOf(abroad.role)->serviceId = 2;
  for (Peer* member : {&anna, &bert}) member->ask(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", 1}});
  // The addressee is ignored on the world channel: cleo hears this line too, though it names bert.
  anna.say(World, "all", "bert");
  anna.say(Guild, "ours");
  anna.say(Private, "psst", "cleo");
  // takeLines writes each message as channel number, speaker and text, here 0 for World, 1 for
  // Guild and 2 for Private. The speaker gets her own lines back, the whispered one included.
  EXPECT_EQ(anna.takeLines(), "0 anna: all;1 anna: ours;2 anna: psst;");
  EXPECT_EQ(bert.takeLines(), "0 anna: all;1 anna: ours;");
  EXPECT_EQ(cleo.takeLines(), "0 anna: all;2 anna: psst;");
  EXPECT_EQ(abroad.takeLines(), "");
}

TEST_F(SocialServer, WhatMayNotBeSaidReachesNobody) {
  // This role exists but nobody is logged in with it, which makes it a different case from
  // "nobody", a name without any role.
  Roles::create(server.memory(), "away", 1, "away", 0);
  const struct {
    int channel;
    std::string text, to;
    int type;
  } cases[] = {{Notice, "x", "", Text},
               {SpecialNotice, "x", "", Text},
               {Guild, "x", "", Text},
               {Private, "x", "nobody", Text},
               {Private, "x", "anna", Text},
               {Private, "x", "away", Text},
               {World, " ", "", Text},
               {World, std::string(61, 'x'), "", Text},
               {World, std::string(32768, 'x'), "", Text},
               {World, "<I>login/map_road.png</I>", "", Voice},
               {World, "x", "", 2}};
  for (const auto& [channel, text, to, type] : cases)
    EXPECT_NE(anna.say(channel, text, to, type), "") << channel << " " << text.substr(0, 30) << " " << to;
  // Lowered only after the loop, since otherwise the level could be the reason for every refusal
  // above and the cases would prove nothing.
  anna.role.set("nPlayerLevel", 4);
  EXPECT_NE(anna.say(World, "too young"), "");
  EXPECT_EQ(anna.takeLines() + bert.takeLines(), "");
}

TEST_F(SocialServer, BytesThatAreNoTextAreRefused) {
  Guest dora(server, "dora", 20);  // no codec stands between her and the server
  // Each text breaks UTF-8 in its own way: 0xff occurs in no character, e4 b8 is a three-byte
  // character cut after two, c0 bc is an overlong spelling of "<" (0x3c), and ed a0 80 encodes the
  // surrogate U+D800.
  for (const char* text : {"a\xff", "\xe4\xb8", "\xc0\xbc", "\xed\xa0\x80"})
    EXPECT_EQ(dora.refusalOf(CHAT_SendMessage,
                             {{"nChannel", int(World)}, {"sMessage", text}, {"nMessageType", int(Text)}}),
              "消息无法发送");
  EXPECT_EQ(bert.takeLines(), "");
}

TEST_F(SocialServer, AFloodIsStoppedUntilTimeHasPassed) {
  // The clock stands still during the loop, so 5 of the 30 lines get through and 25 are refused.
  // Bert's line afterwards shows that the allowance is counted for each speaker separately.
  for (int i = 0; i < 30; ++i) anna.say(World, "x");
  EXPECT_EQ(bert.take(CHAT_ReceiveMessage).size(), 5u);
  EXPECT_EQ(bert.say(World, "x"), "");
  // Moving on by 2 gives back exactly one line: the first passes and the second is refused. The 25
  // refused attempts have not lengthened the wait.
  Clock::advance(2);
  EXPECT_EQ(anna.say(World, "x"), "");
  EXPECT_NE(anna.say(World, "x"), "");
}

TEST_F(SocialServer, PassersByTalkInTownsAndLeaveChanceAlone) {
  // Anna is put into a town by hand and bert is not, which is why he hears nothing in the same
  // stretch of time.
  server.visitorOf(anna.role)->presence = table({{"nScenesId", 1}});
  anna.ask(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", 1}});
  // Notes the number that seed 7 yields first, then seeds again. If the passers-by drew from this
  // generator, the draw after the loop would give a later number and differ from next.
  Random::seed(7);
  const double next = Random::fraction();
  Random::seed(7);
  // 60 rounds of 10 make 600 on the clock, in which 10 lines are expected, one for every 60 on
  // average. Those on channels 3 and 4 carry no speaker's name.
  for (int i = 0; i < 60; ++i) {
    Clock::advance(10);
    beat(anna);
    beat(bert);
  }
  const std::string lines = anna.takeLines();
  EXPECT_EQ(std::ranges::count(lines, ';'), 10);
  for (const char* speaker : {"0 铁狼:", "1 夜狐:", "3 :", "4 :"})
    EXPECT_NE(lines.find(speaker), lines.npos) << speaker;
  EXPECT_EQ(bert.takeLines(), "");
  EXPECT_EQ(Random::fraction(), next);

  // A whisper to a passer-by is answered at once: bert's own line comes back first, then the reply
  // on the same channel.
  bert.say(Private, "hi", "铁狼");
  EXPECT_TRUE(bert.takeLines().starts_with("2 bert: hi;2 铁狼: "));
}

TEST_F(SocialServer, ARefusedInvitationMakesNoFriends) {
  const Value bertId = bert.role["nPlayerId"];
  const int foreigner = OtherPlayers::rivalsOf(OtherPlayers::otherServer(1))[0];
  // The bad id stands last, after two good ones. A server that added friends while still checking
  // the list would already have stored bert and the passer-by. The bad ones are an arbitrary
  // number, her own id and a player of another server.
  for (const Value& bad : {Value(4242), anna.role["nPlayerId"], Value(foreigner)})
    EXPECT_NE(befriend(anna, {bertId, passerBy, bad}), "");
  EXPECT_FALSE(OtherPlayers::isFriend(anna.role, bertId) || OtherPlayers::isFriend(anna.role, passerBy));
  // A friendship is entered on both sides, so bert's list must have stayed empty as well.
  EXPECT_TRUE(Roles::part(bert.role, "friends").empty());
}

TEST_F(SocialServer, OnlyFriendsWhoAreOnlineCanBeWhisperedTo) {
  const Value awayId = Roles::create(server.memory(), "away", 1, "away", 0)->get("nPlayerId");
  ASSERT_EQ(befriend(anna, {awayId, bert.role["nPlayerId"], passerBy}), "");
  anna.ask(CHAT_GetOnlineFriendList);
  EXPECT_EQ(toJson(anna.take(CHAT_GetOnlineFriendListOk).at(0)->get("vsPlayerName")), R"(["bert","铁狼"])");
  anna.ask(FRIEND_GetFriendList);
  // -1 marks the two who are online, and 0 belongs to the role that was just created and is away.
  EXPECT_EQ(toJson(anna.take(FRIEND_GetFriendListOk).at(0)->get("vnOffTime")), "[0,-1,-1]");
}

TEST_F(SocialServer, AFriendIsAwaySinceHeWasLastSeen) {
  constexpr int hour = 60 * 60;
  ASSERT_EQ(befriend(anna, {bert.role["nPlayerId"]}), "");
  Clock::shiftDate(5 * hour);
  // Renews the time at which bert was last seen, 5 hours after the friendship began. Taking the
  // role from his visitor then makes him offline, and 2 more hours pass. The answer must be 2 and
  // not 7; dividing by hour drops the odd seconds.
  beat(bert);
  server.visitorOf(bert.role)->role = nullptr;
  Clock::shiftDate(2 * hour);
  anna.ask(FRIEND_GetFriendList);
  EXPECT_EQ(anna.take(FRIEND_GetFriendListOk).at(0)->get("vnOffTime")[1].integer() / hour, 2);
}

TEST_F(SocialServer, NobodyGetsMoreThanAHundredFriends) {
  // Written straight into the stored part, so that no hundred roles have to exist. Bert's own list
  // is still empty below, so his refusal comes from anna's side and has a different text.
  for (int id = 1; id <= 100; ++id) Roles::part(anna.role, "friends").set(std::to_string(-id), true);
  EXPECT_EQ(befriend(anna, {passerBy}), "好友已满");
  EXPECT_EQ(befriend(bert, {anna.role["nPlayerId"]}), "对方的好友已满");
}

TEST_F(SocialServer, OthersFillAtMostHalfOfSomebodysFriendList) {
  // The friendships outlast each guest, who is gone at the end of the round. With 50 entries made
  // by others, cleo is refused although 100 would fit, while anna can still add friends herself.
  for (int i = 0; i < 50; ++i) {
    Guest stranger(server, "stranger" + std::to_string(i), 20);
    stranger.ask(FRIEND_AddFriend, {{"vnPlayerId", list({anna.role["nPlayerId"]})}});
  }
  EXPECT_EQ(befriend(cleo, {anna.role["nPlayerId"]}), "对方的好友已满");
  EXPECT_EQ(befriend(anna, {cleo.role["nPlayerId"], passerBy}), "");
}

TEST_F(SocialServer, NobodyAsksMoreThanAHundredAtOnce) {
  // The same id 101 times would make a single friend at most, so it is the length of the request
  // that gets refused.
  EXPECT_EQ(befriend(anna, std::vector<Value>(101, passerBy)), "好友已满");
}

// A letter with three short texts and one attached item, 1003, whose count is added to nPlayerGold
// when it is taken.
Mail::Letter gold(int count) { return {"a", "b", "c", list({table({{"id", 1003}, {"count", count}})})}; }

TEST_F(SocialServer, TheGoodsOfAMailAreTakenOnceAndByItsOwner) {
  const int before = anna.role["nPlayerGold"].integer();
  Mail::send(anna.role, gold(70));
  EXPECT_NE(bert.ask(MAIL_ReceiveMailItem, {{"vnMailId", list({1})}}), "");
  EXPECT_NE(bert.ask(MAIL_GetMailContent, {{"nMailId", 1}}), "");
  // Naming the mail twice in one request must pay 70 and not 140. The next request shows that a
  // later attempt is refused outright.
  EXPECT_EQ(anna.ask(MAIL_ReceiveMailItem, {{"vnMailId", list({1, 1})}}), "");
  EXPECT_NE(anna.ask(MAIL_ReceiveMailItem, {{"vnMailId", list({1})}}), "");
  EXPECT_EQ(anna.role["nPlayerGold"], before + 70);
}

TEST_F(SocialServer, AFullMailboxLosesNoGoods) {
  const int before = anna.role["nPlayerGold"].integer();
  for (int i = 1; i <= 52; ++i) Mail::send(anna.role, gold(i));
  anna.ask(MAIL_GetMailList);
  // Letter i holds i gold and the box keeps 50 of the 52, so letters 1 and 2 are paid out as 1 + 2
  // = 3. Taking the remaining 3 to 52 brings 1375 more, together 52 * 53 / 2 = 1378.
  EXPECT_EQ(anna.take(PLAYER_UpdatePlayerInfo).at(0)->get("nGold"), before + 1 + 2) << "the two oldest";
  const Value ids = anna.take(MAIL_GetMailListOk).at(0)->get("vnMailId");
  EXPECT_EQ(ids.table().length(), 50);
  anna.ask(MAIL_ReceiveMailItem, {{"vnMailId", ids}});
  EXPECT_EQ(anna.role["nPlayerGold"], before + 52 * 53 / 2);
}
}  // namespace
