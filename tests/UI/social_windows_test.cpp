// The chat room, the friend list and the mailbox, played with fingers beside a second player.
#include <gtest/gtest.h>

#include "Global/State/ThePlayer.h"
#include "Protocol/Chat/ChatProcess.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Social/WndChatRoom.h"
#include "UI/Social/WndFriends.h"
#include "UI/Social/WndMailbox.h"
#include "UI/TownHud/CellSystemBroadcastMsg.h"
#include "platform/device/bridges.h"
#include "platform/ui/touch.h"
#include "server/PracticeVoice.h"
#include "server/handlers/Mail.h"
#include "tests/support/answers.h"
#include "tests/support/mail.h"
#include "tests/support/peer.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;
using namespace ChatProcess;

ON_LOAD(addWindows({{"WndChatRoom", WndChatRoom::onOpenWnd},
                    {"WndFriends", WndFriends::onOpenWnd, [] { answerAsServer(FRIEND_GetFriendList); }},
                    {"WndMailbox", WndMailbox::onOpenWnd, [] { answerAsServer(MAIL_GetMailList); }}});)

bool isNew(const char* dot) { return GlobalData.m_tIsNew->get(dot).truthy(); }
bool contains(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }

using Driver::middleOf;

class Talker : public Finger {
 public:
  Talker() : Finger(20) {}
  void openChat() { tap("conLine_CellChatMessage"); }
  void write(std::string_view text) {
    tap("fieldText_WndChatRoom");
    Driver::type(text);
    tap("btnSend_WndChatRoom");
  }
  /// Taps one of the pieces that have a hook in the newest line of a list.
  void tapInLastLine(const char* list, size_t which = 0) {
    const HXUIElement& text =
        *WndChatRoom::instance()->child<HXUIFreeListContainer>(list).getBack()->getChildren()[0];
    std::vector<Point> hooks;
    for (const auto& piece : text.getChildren())
      if (piece->takesTouches()) hooks.push_back(middleOf(*piece));
    Driver::tap(hooks.at(which));
    run(1);
  }
  /// Holds the button for so long, and lets go so far above it.
  void speak(double seconds, double away = 0) {
    const Point button = middleOf(WndChatRoom::instance()->child("touchTalk"));
    Touch::begin(1, button);
    run(seconds);
    EXPECT_TRUE(shows("conRecording_WndChatRoom"));
    if (away) picture("chat_recording");
    Touch::end(1, button + Point{0, away});
    run(1);
    EXPECT_FALSE(shows("conRecording_WndChatRoom"));
  }
};

TEST(Social, TwoPlayersTalkAndBefriendOneAnother) {
  Talker anna;
  Peer bert(anna.server, "bert");
  bert.say(Channel::World, "有人吗？<3");
  anna.run(3);
  EXPECT_TRUE(contains(anna.textOf("CellSystemBroadcastMsg"), "有人吗"));
  EXPECT_TRUE(anna.shows("imgNew_CellChatMessage"));
  anna.picture("chat_town");
  anna.openChat();
  EXPECT_FALSE(isNew("bNewChat"));
  anna.tapInLastLine("listWorldChat");
  anna.picture("chat_player");
  anna.tap("btnAddFriend_WndPlayerInformation");
  EXPECT_FALSE(anna.shows("btnAddFriend_WndPlayerInformation"));
  EXPECT_EQ(bert.take(FRIEND_GetFriendStatusOk).at(0)->get("bNewFriend"), true);
  bert.ask(FRIEND_GetFriendList);
  EXPECT_EQ(bert.take(FRIEND_GetFriendListOk).at(0)->get("vsName")[1], "anna");
  anna.tap("conCloseBtn");
  anna.write("在");
  Driver::type("谁？");  // he goes on writing
  Driver::key(Keyboard::enter);
  anna.run(0.5);
  anna.picture("chat_world");
  EXPECT_EQ(bert.takeLines(), "0 bert: 有人吗？<3;0 anna: 在;0 anna: 谁？;");

  bert.say(Private, "一起玩？", "anna");
  anna.run(1);
  EXPECT_TRUE(anna.shows("imgNewPrivateChat_WndChatRoom"));
  anna.tap("tabPrivateChat_WndChatRoom");
  anna.write("好");  // to nobody yet
  anna.tapInLastLine("listPrivateChat");
  anna.tap("btnSend_WndChatRoom");
  anna.picture("chat_private");
  EXPECT_EQ(bert.takeLines(), "2 bert: 一起玩？;2 anna: 好;");

  anna.logInAgain();
  anna.openChat();
  anna.tap("CellChatPartner");
  EXPECT_EQ(anna.textOf("txtTo_WndChatRoom"), "bert");
  EXPECT_TRUE(contains(anna.textOf("listPrivateChat_WndChatRoom"), "一起玩？"));
  anna.closeWindows();

  Peer cleo(anna.server, "cleo");
  cleo.ask(FRIEND_AddFriend, {{"vnPlayerId", list({ThePlayer::id()})}, {"vbIsRobot", list({false})}});
  anna.run(0.5);
  EXPECT_TRUE(isNew("bNewFriend"));
  anna.tapMenu("Friend");
  anna.picture("friends");
  EXPECT_FALSE(isNew("bNewFriend"));
  EXPECT_EQ(anna.textOf("txtName_CellFriend", 1), "cleo");
  anna.tap("CellFriend");
  EXPECT_EQ(anna.textOf("txtName_WndPlayerInformation"), "bert");
  EXPECT_FALSE(anna.shows("btnAddFriend_WndPlayerInformation"));
}

TEST(Social, TheTownsLineOutlastsABattleAndARefusedOneComesBack) {
  Talker anna;
  Peer bert(anna.server, "bert");
  anna.run(45);  // passers-by talk at each full minute
  anna.server.push(CHAT_ReceiveMessage,
                   table({{"vbyData", list({Notice, 0, "", 0, "", "an old notice", "12:00"})}}));
  anna.run(1);
  bert.say(Private, "the latest words", "anna");
  anna.run(1);
  PopUp::unattended = true;
  ASSERT_TRUE(anna.enterStage(1001));
  anna.end(End::Quit);
  ASSERT_EQ(anna.awaitResult(), Outcomes::town);
  PopUp::unattended = false;
  anna.run(1);
  EXPECT_TRUE(contains(anna.textOf("conLine_CellChatMessage"), "the latest words"));

  anna.openChat();
  anna.tap("tabPrivateChat_WndChatRoom");
  EXPECT_EQ(anna.textOf("CellChatPartner"), "bert") << "who has whispered before the room was first opened";
  anna.tap("tabGuildChat_WndChatRoom");
  anna.write("to no guild");
  anna.agree();
  EXPECT_EQ(anna.textOf("fieldText_WndChatRoom"), "to no guild");
}

TEST(Social, LinesThatGetLostWithTheConnectionComeBack) {
  Talker anna;
  Peer bert(anna.server, "bert");
  anna.openChat();
  anna.write("one");
  anna.server.setSilent(true);  // her phone changes its network
  anna.write("two");
  anna.standStill(60);  // and she puts it away for a moment
  anna.write("three");
  anna.server.push(
      CHAT_ReceiveMessage,
      table({{"vbyData", list({Channel::World, 900001, "铁狼", 0, "", "on its way before", "12:00"})}}));
  ASSERT_TRUE(anna.runUntil(Tips::isBoxShown, 30));
  anna.server.setSilent(false);
  anna.agree();
  ASSERT_TRUE(anna.runUntil([&] { return anna.textOf("fieldText_WndChatRoom") == "two"; }, 10));
  anna.picture("chat_lost");
  EXPECT_TRUE(contains(anna.textOf("txtTip_WndShowAutoTip"), "three"));
  anna.tap("btnSend_WndChatRoom");
  EXPECT_EQ(bert.takeLines(), "0 anna: one;0 铁狼: on its way before;0 anna: two;");
}

TEST(Social, AWhisperThatGetsLostDoesNotComeBackWhereAllWouldReadIt) {
  Talker anna;
  Peer bert(anna.server, "bert");
  bert.say(Private, "一起玩？", "anna");
  anna.run(1);
  anna.openChat();
  anna.tap("tabPrivateChat_WndChatRoom");
  anna.tap("CellChatPartner");
  anna.server.setSilent(true);
  anna.write("a secret");
  anna.tap("tabWorldChat_WndChatRoom");
  ASSERT_TRUE(anna.runUntil(Tips::isBoxShown, 30));
  anna.server.setSilent(false);
  anna.agree();
  ASSERT_TRUE(anna.runUntil([&] { return anna.shows("txtTip_WndShowAutoTip"); }, 10));
  EXPECT_TRUE(contains(anna.textOf("txtTip_WndShowAutoTip"), "a secret"));
}

TEST(Social, AHeldButtonSendsAVoiceMessageWhichATapPlays) {
  PracticeVoice::install();
  Talker anna;
  anna.openChat();
  anna.speak(0.5);
  anna.speak(2, 200);
  EXPECT_TRUE(anna.server.received(CHAT_SendMessage).empty());
  anna.speak(6);
  anna.run(2);
  anna.picture("chat_voice");
  EXPECT_TRUE(contains(anna.textOf("listWorldChat_WndChatRoom"), "chat_vocie_bg_01_10s"));
  anna.tapInLastLine("listWorldChat", 1);
  const Bridge::Call* played = Bridge::lastCall("JuxQinJiaIMInterface", "play");
  ASSERT_TRUE(played);
  EXPECT_EQ(parseJson(played->args->get(1).text())["ExtraData"], lastChatSoundKey());

  anna.tap("boxAutoDownLoad_WndChatRoom");
  EXPECT_TRUE(isAutoDownLoading());
  anna.logInAgain();
  EXPECT_FALSE(isAutoDownLoading());
}

TEST(Social, AFloodNeitherFillsTheTickerNorPushesANoticeOut) {
  Talker anna;
  anna.openChat();
  const auto push = [&](int channel, int sender, const std::string& text) {
    anna.server.push(CHAT_ReceiveMessage,
                     table({{"vbyData", list({channel, sender, "铁狼", 0, "", text, "12:00"})}}));
  };
  push(Channel::World, 900001, "第一条");
  anna.run(0.5);
  push(Notice, systemId, "维护");
  for (int i = 1; i <= 200; ++i)
    push(Channel::World, 900001,
         "很长很长很长很长很长很长很长很长很长很长很长很长很长的第" + std::to_string(i) + "条");
  anna.run(1);
  anna.picture("chat_flood");
  const auto& waiting = CellSystemBroadcastMsg::getScpObject()->m_tbMsgQueue;
  EXPECT_EQ(waiting.size(), 10u);
  EXPECT_EQ(waiting.front()->get("sMessage"), "维护");
  auto& lines = WndChatRoom::instance()->child<HXUIFreeListContainer>("listWorldChat");
  EXPECT_TRUE(lines.containsWorldPoint(middleOf(*lines.getBack()))) << "the list follows its newest line";
}

TEST(Social, MailLightsItsDotUntilItsGoodsAreTaken) {
  Finger player(20);
  const int gold = ThePlayer::gold();
  EXPECT_TRUE(isNew("bNewMail"));
  takeMail(player);
  EXPECT_EQ(ThePlayer::gold(), gold + 2000);
  EXPECT_FALSE(isNew("bNewMail"));

  Mail::send(player.role(), {"指挥部", "通知", "没有附件"});
  ASSERT_TRUE(player.runUntil([] { return isNew("bNewMail"); }, 60));
  player.logInAgain();
  player.tapMenu("Mail");
  EXPECT_FALSE(isNew("bNewMail"));
  EXPECT_TRUE(contains(player.textOf("listContent_WndMailbox"), "没有附件"));
  player.tap("CellMail", 1);
  player.picture("mailbox");
  EXPECT_TRUE(player.shows("txtTaken_WndMailbox") && !player.shows("btnTake_WndMailbox"));
  EXPECT_EQ(player.textOf("CellMail", 2), "(not shown)") << "one welcome only";
}

TEST(Social, AMailsGoodsAreShownAlsoWhenTheConnectionWasLost) {
  Finger player(20);
  player.tapMenu("Mail");
  player.server.cut();
  player.run(1);
  player.tap("btnTake_WndMailbox");
  player.run(3);
  ASSERT_TRUE(WndGetReward::isExist());
  WndGetReward::instance()->remove();
  EXPECT_TRUE(player.shows("txtTaken_WndMailbox") && !player.shows("btnTake_WndMailbox"));
}
}  // namespace
