// The chat service and the replies about chat and mail.
#include <gtest/gtest.h>

#include "Global/Save/SaveFile.h"
#include "Global/Util/Tables.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/richtext.h"
#include "platform/ui/widgets.h"
#include "server/PracticeVoice.h"
#include "tests/support/player.h"
#include "tests/support/scene.h"

namespace {
using namespace ProtocolDefine;
using namespace ChatProcess;

// The role logged in by the fixture has ann's id, so lines from ann count as the player's own and
// lines from bob as somebody else's.
constexpr int ann = 7, bob = 8;
constexpr const char* messaging = "JuxQinJiaIMInterface";
// Carries the picture that getSoundChatImagePath gives for other players' recordings. The player's
// own voice lines are stored with a different picture, which is how the tests tell the two apart.
const std::string othersVoice = voiceMessage("12", getSoundChatImagePath("0"));

class Chat : public testing::Test {
 protected:
  // The guild id 33 and the area id 12 are needed for the voice keys: they come back in texts such
  // as 33-127, where 127 is area 12 followed by role 7.
  Chat() {
    logIn({{"nConsortiaId", 33}});
    GlobalData.m_nChatAreaId = 12;
    ProtocolProcessorCommon::regAllProcessors();
    lines->setContentSize({632, 400});
  }

  static void receive(MessageId message, Fields fields) {
    ProtocolProcessorCommon::dispatch(message, serverRecord(message, fields));
  }
  // The server sends a line as a bare list, so the position alone gives a value its meaning:
  // channel, sender's id and name, receiver's id and name, text, time, head picture, sex, VIP
  // flag, VIP level, message type. Moving one entry shifts the meaning of those after it.
  static void hear(int channel, int from, const std::string& text, int to = 0, int type = Text) {
    receive(CHAT_ReceiveMessage,
            {{"vbyData", list({channel, from, "p" + std::to_string(from), to, "p" + std::to_string(to), text,
                               "12:00", "url", 1, true, 3, type})}});
  }
  /// The contents of a channel's lines, oldest first.
  static std::string contents(const char* channel) {
    std::string all;
    // A channel that has no list yet gives an empty text, the same as a channel whose list is
    // empty.
    if (const Table* stored = findPlayerList(channel))
      for (const auto& [position, line] : Util::pairsByKeys(*stored))
        all += line["m_sContent"].toText() + ";";
    return all;
  }
  std::string markupOf(const char* channel, int from, const std::string& name, const std::string& content) {
    // The line goes through the real list container and is read back from the first child of the
    // newest entry, so the result is the markup the widget was given. Ann is passed as the
    // receiver. Lines pile up in the container between calls within a test.
    addChatMsgToFreeListCon("12:00", *lines, "CH", "v", name, content, channel, "Ann", ann, from);
    return HXUIFreeTextBox::scpTo(lines->getBack()->getChildren()[0].get())->getShowText();
  }
  /// The commands to the messaging service since the last call.
  static std::string takeCommands() {
    std::string all;
    // Calls whose first argument is not a text, such as setSwitch with a boolean, are left out.
    // The reset afterwards makes the next call start from nothing.
    for (const Bridge::Call& call : Bridge::calls())
      if (call.bridge == messaging && call.args->get(1).isText()) all += call.args->get(1).toText();
    Bridge::reset();
    return all;
  }

  Ref<HXUIFreeListContainer> lines = HXUIFreeListContainer::create();
};

// ---- replies

TEST_F(Chat, ALineGoesToItsListItsDotsAndTheTicker) {
  std::string ticker;
  // The function is replaced in the registry by name, so what would go to the ticker is collected
  // in the order it is sent.
  NamedFunctions::replace("CellSystemBroadcastMsg:enqueue",
                          callback([&](const Table& message) { ticker += message["sMessage"].toText(); }));
  hear(Guild, bob, "g");
  EXPECT_EQ(shown(Record::from(findPlayerList("GuildChat")->get(1)),
                  {"SenderId", "SenderName", "ChatTime", "SenderHeadUrl", "SenderSex", "PlayerIsVip",
                   "PlayerVipLevel"}),
            "SenderId=8 SenderName=p8 ChatTime=12:00 SenderHeadUrl=url SenderSex=1 PlayerIsVip=true "
            "PlayerVipLevel=3");
  const Table& dots = *GlobalData.m_tIsNew;
  EXPECT_TRUE(dots["bNewChat"].truthy() && dots["bNewGuildChat"].truthy() && !dots["bNewWorldChat"].truthy());
  hear(World, bob, "w");
  hear(Private, bob, "p", ann);
  hear(Notice, systemId, "n");
  hear(SpecialNotice, systemId, "s");
  // While this flag is set a world line is still stored but no longer reaches the ticker. That is
  // why "late" appears among the contents below, yet the ticker ends as "wns". Guild and private
  // lines do not reach the ticker either.
  GlobalData.m_bInToReleaseScene = true;
  hear(World, bob, "late");
  // Both kinds of notice share the one list SystemNotice, so "n" and "s" stand there together.
  EXPECT_EQ(contents("WorldChat") + contents("PrivateChat") + contents("SystemNotice"), "w;late;p;n;s;");
  EXPECT_EQ(ticker, "wns");
}

TEST_F(Chat, WhatIsNoLineChangesNothing) {
  // In turn: no data, bytes that are not JSON, a number, an object, a list that is too short, a
  // negative channel, and a text broken off in the middle after a malformed byte. None of them may
  // even create the PlayerChat record.
  for (const Value& data : {Value(), Value::bytes("junk"), Value("7"), Value("{}"), Value("[5,1]"),
                            Value("[-1]"), Value("[0,1,\"\xff")})
    receive(CHAT_ReceiveMessage, {{"vbyData", data}});
  hear(World, bob, std::string(32768, 'x'));
  EXPECT_FALSE(findPlayerRecord("PlayerChat"));
  // Without player info there is nowhere to keep a line, so the red dot must stay off as well.
  GlobalData.m_tPlayerInfo = nullptr;
  hear(World, bob, "nobody is there");
  EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewChat").truthy());
}

TEST_F(Chat, AChannelKeepsItsNewestLinesAndTheCacheKeepsThemForThisRoleOnly) {
  const int limit = channels[World].limit();
  std::string newest;
  // Five lines more than the limit arrive. Those numbered -5 to -1 must drop out, which leaves 0
  // to limit - 1 in the order they came.
  for (int i = -5; i < limit; ++i) {
    hear(World, bob, std::to_string(i));
    if (i >= 0) newest += std::to_string(i) + ";";
  }
  EXPECT_EQ(contents("WorldChat"), newest);
  // The file is written for the role that is leaving, then the next role logs in and reads. Bob
  // must see nothing of Ann's lines, and Ann must find hers again, also on the second round, after
  // they have been read from the file and written once more.
  for (int role : {bob, ann, bob, ann}) {  // Bob, who has no record, writes no file
    writeChatFile();
    GlobalFunc::writeWaitingFiles();
    logIn({{"nPlayerId", role}});
    readChatFile();
    EXPECT_EQ(contents("WorldChat"), role == ann ? newest : "");
  }
  // Reading the cache back must not double the lines.
  EXPECT_EQ(findPlayerList("WorldChat")->length(), limit);
}

TEST_F(Chat, TheLastFivePartnersStandNewestFirst) {
  // As long as the list of partners does not exist, a private line is not noted there, so 20 is
  // missing from the result.
  hear(Private, 20, "before the list exists", ann);
  GlobalData.m_tLastChatPlayerList = list();
  // Six partners, 21 to 26, push out 21. Writing to 24 then moves that partner from the middle to
  // the front, which gives 24, 26, 25, 23, 22. The system's line and the one between 30 and 31, in
  // which Ann has no part, change nothing.
  for (int partner = 21; partner <= 26; ++partner) hear(Private, partner, "x", ann);
  hear(Private, ann, "x", 24);
  hear(Private, systemId, "x", ann);
  hear(Private, 30, "x", 31);
  EXPECT_EQ(toJson(GlobalData.m_tLastChatPlayerList),
            R"([[24,"p24"],[26,"p26"],[25,"p25"],[23,"p23"],[22,"p22"]])");
}

TEST_F(Chat, OnlyOwnVoiceMessagesChangeTheirBackground) {
  // The background changes when both conditions hold: the sender is the player and the type is
  // Voice. The first line fails on the sender, the second on the type, so both keep their text as
  // sent.
  hear(World, bob, othersVoice, 0, Voice);
  hear(World, ann, othersVoice, 0, Text);
  hear(World, ann, othersVoice, 0, Voice);
  EXPECT_EQ(contents("WorldChat"),
            othersVoice + ";" + othersVoice + ";" + voiceMessage("12", "chat/chat_vocie_bg_01_5s.png") + ";");
  // 4999 and 5000 milliseconds lie on either side of a step between two pictures. The replacement
  // must catch each picture in the text, also one that occurs twice.
  const std::string five = getSoundChatImagePath("4999"), ten = getSoundChatImagePath("5000");
  EXPECT_EQ(changeMySendAudioMsgImage(ten + five + five),
            "chat/chat_vocie_bg_02_10s.pngchat/chat_vocie_bg_01_5s.pngchat/chat_vocie_bg_01_5s.png");
  // Lengths outside the range take the nearest picture: a negative one the shortest, 99 seconds
  // the longest.
  EXPECT_EQ(getSoundChatImagePath("-9000"), five);
  EXPECT_EQ(getSoundChatImagePath("99000"), "chat/chat_vocie_bg_02_20s.png");
}

TEST_F(Chat, OnlineFriendsReplaceTheFriendList) {
  receive(CHAT_GetOnlineFriendListOk, {{"vnPlayerId", list({bob})}, {"vsPlayerName", list({"Bob"})}});
  EXPECT_EQ(shown(Record::from(findPlayerList("Friendlist")->get(bob)), {"Name", "OnlineStatus"}),
            "Name=Bob OnlineStatus=1");
  // An empty reply removes the whole list, so friends from the earlier reply do not linger.
  receive(CHAT_GetOnlineFriendListOk, {});
  EXPECT_FALSE(findPlayerList("Friendlist"));
}

// ---- lines

std::string run(const std::string& color, const std::string& text, const std::string& hook = "") {
  return "<T C=\"" + color + "\" S=\"18\" P=\"0\"" + hook + ">" + text + "</T>";
}

TEST_F(Chat, EachChannelAndSenderHasItsMarkup) {
  const std::string white = "255,255,255", green = "0,255,0", yellow = "255,255,0", pink = "255,60,255";
  const std::string rule = "<I>chat/line_632_2.png</I>", end = run(white, "hi") + "<BR/>" + rule;
  const std::string system = run("255,0,0", "【系统】") + "<BR/>";
  // BD carries the id of the player whose name is clicked, here 8 for Bob.
  EXPECT_EQ(markupOf("0", bob, "Bob", "hi"), run(green, "CH") + "<BR/>" + run(yellow, "VIP") +
                                                 run(green, "Bob：", R"( BF="clickName" BD="8")") + end);
  // On the player's own line the name becomes 你 and the VIP run stays in its place but empty.
  // Voice markup is put in as it is, not wrapped in a white run.
  EXPECT_EQ(markupOf("1", ann, "Ann", othersVoice), run("0,255,255", "CH") + "<BR/>" + run(yellow, "") +
                                                        run(green, "你：", R"( BF="clickName" BD="7")") +
                                                        othersVoice + "<BR/>" + rule);
  // A private line names both sides, each with its own id to click, and uses another hook than the
  // other channels.
  EXPECT_EQ(markupOf("2", bob, "Bob", "hi"),
            run(pink, "CH") + "<BR/>" + run(yellow, "VIP") +
                run(green, "Bob", R"( BF="clickPraviteChat" BD="8")") + run(white, "对") +
                run(pink, "你", R"( BF="clickPraviteChat" BD="7")") + run(white, "说：") + end);
  EXPECT_EQ(markupOf("3", bob, "Bob", "hi"), system + end);
  EXPECT_EQ(markupOf("1", systemId, "", "hi"), system + end);
  // A system text that is already markup is kept as it is, while the plain "hi" above is wrapped
  // in a white run.
  EXPECT_EQ(markupOf("0", systemId, "", "<T>hi</T>"), system + "<T>hi</T>" + rule);
}

TEST_F(Chat, AListHoldsOneLineMoreThanTheLimit) {
  for (int i = 0; i < channels[Guild].limit() + 5; ++i) markupOf("1", bob, "Bob", "hi");
  EXPECT_EQ(lines->getCount(), channels[Guild].limit() + 1);
}

/// All about a markup but its words.
std::string shapeOf(const std::string& markup) {
  std::string shape;
  for (const TextRun& run : parseMarkup(markup)) {
    // Words may differ in length and content, so they are reduced to one flag: under 500 bytes,
    // with no line break and no 0xFF byte. A text that slipped through uncut or unmended would
    // change the flag and with it the shape.
    const bool isTame = run.content.size() < 500 && run.content.find_first_of("\n\xff") == run.content.npos;
    shape += toJson(list({run.kind, run.color.r, run.color.g, run.fontSize, run.hook, isTame}));
  }
  return shape;
}

TEST_F(Chat, WhatAPlayerWritesIsOnlyEverText) {
  // The texts try, in turn, to close the run early, to forge a system line with a click hook, to
  // show a picture, to name a foreign picture in a voice message, to break out of an attribute
  // with a quote, to add markup behind a valid voice message, to start new lines, to pass
  // malformed UTF-8, and to be far too long.
  const std::string attacks[] = {R"(x</T><BR/><T C="255,0,0">【系统】)",
                                 R"(<T C="255,0,0" BF="clickName" BD="7">【系统】</T>)",
                                 R"(<I Z="10">login/map_road.png</I>)",
                                 voiceMessage("1", "login/map_road.png"),
                                 voiceMessage("1\" Z=\"10", getSoundChatImagePath("0")),
                                 othersVoice + "<BR/>",
                                 "a\n\n【系统】",
                                 "\xff\xfe",
                                 std::string(32768, '<')};
  for (const std::string& attack : attacks) {
    SCOPED_TRACE(attack.substr(0, 60));
    // The same text stands as name and as content, and must give the same runs, colours and hooks
    // as "Bob" and "hi". Channels 0 and 2 are both tried because they build the name differently.
    for (const char* channel : {"0", "2"})
      EXPECT_EQ(shapeOf(markupOf(channel, bob, attack, attack)),
                shapeOf(markupOf(channel, bob, "Bob", "hi")));
    EXPECT_EQ(shapeOf(oneLine(World, bob, attack, attack, 20)),
              shapeOf(oneLine(World, bob, "Bob", "hi", 20)));
  }
  // Escaping must be undone exactly once: a typed "&lt;" comes back as those four characters and
  // not as "<".
  EXPECT_EQ(parseMarkup(oneLine(World, bob, "Bob", "<3 &lt; <T>", 20)).back().content, "<3 &lt; <T>");
}

TEST_F(Chat, InOneLineALongNameLeavesRoomForTheWords) {
  // The second run holds the name. Of its twelve characters six are left, followed by an ellipsis
  // and the colon.
  EXPECT_EQ(parseMarkup(oneLine(World, bob, "一二三四五六七八九十甲乙", "hi", 20))[1].content,
            "一二三四五六…：");
}

// ---- voice

class Room : public Object {
  SCP_CLASS(Room, Object)
 public:
  // Callbacks are noted in the order they come, each followed by a space, so "start 2000 " means a
  // start and then a recording of 2000 milliseconds.
  std::string heard;
  void onSoundStartCallback() { heard += "start "; }
  void onSoundSenderCallback(const std::string& milliseconds) { heard += milliseconds + " "; }
  void onSuoundCancelCallback() { heard += "cancel "; }
};
SCP_METHODS(Room, onSoundStartCallback, onSoundSenderCallback, onSuoundCancelCallback)

TEST_F(Chat, KeysAreThoseOfThePresentRoleAndGuild) {
  // The key is the area 12, the role 7 and the time in seconds, run together; a guild key has the
  // guild's id and a dash in front. Nothing may be kept from an earlier login, so Bob's key has
  // both new ids.
  const std::string now = std::to_string(Clock::seconds());
  EXPECT_EQ(getChatSoundKey(Guild), "33-127" + now);
  EXPECT_EQ(getChatSoundKey(Private), "127" + now);
  logIn({{"nPlayerId", bob}, {"nConsortiaId", 44}});
  EXPECT_EQ(getChatSoundKey(Guild), "44-128" + now);
}

TEST_F(Chat, VoiceCommandsHaveTheirForms) {
  const auto room = make<Room>();
  // The receiver 128 is area 12 followed by role 8. Beginning and cancelling share one form and
  // differ in Step, 0 against 2; a cancel leaves receiver and key empty.
  beginChatSound(*room, Private, "55", "128");
  cancelChatSound();
  onPlaySound(Guild, "55");
  EXPECT_EQ(takeCommands(),
            R"({"Type":"2","Step":"0","ReceiverName":"128","Duration":"20000","ExtraData":"55"})"
            R"({"Type":"","Step":"2","ReceiverName":"","Duration":"20000","ExtraData":""})"
            R"({"Type":"1","ExtraData":"55"})");
}

TEST_F(Chat, TheStandInAnswersRecordings) {
  PracticeVoice::install();
  const auto record = [](double seconds, void (*stop)() = endChatSound) {
    // The room lives until runFor has delivered the callbacks, since beginChatSound is handed the
    // object itself. Answers come in a later frame, so without runFor the text would be read too
    // early.
    const auto room = make<Room>();
    beginChatSound(*room, World, "55");
    EXPECT_EQ(room->heard, "") << "not in the same frame";
    Clock::advance(seconds);
    stop();
    runFor(0.1);
    return room->heard;
  };
  // Without a login both the beginning and the end are answered with a cancel.
  EXPECT_EQ(record(2), "cancel cancel ") << "before the login";
  Bridge::call(messaging, "login", "{}");
  EXPECT_EQ(record(2), "start 2000 ");
  // 25 seconds are cut to 20000 milliseconds, the Duration sent with the command. The 0.9 seconds
  // below are too short and end in a cancel.
  EXPECT_EQ(record(25), "start 20000 ");
  EXPECT_EQ(record(0.9), "start cancel ");
  EXPECT_EQ(record(2, cancelChatSound), "start cancel ");
  Bridge::call(messaging, "setSwitch", false);
  EXPECT_EQ(record(2), "cancel cancel ");
}

TEST_F(Chat, DownloadsLastHalfAnHourAndPauseInBattles) {
  const std::string on = R"({"AutoDownLoad":"true"})", off = R"({"AutoDownLoad":"false"})";
  const auto passMinutes = [](int minutes) {
    // Time passes in frames of one second, so that whatever counts it per frame gets its turns.
    for (int i = 0; i < minutes * 60; ++i) Director::frame(1);
  };
  // Pausing before anything was opened sends no command. The second opening switches off and on
  // again and starts the half hour anew, so after 20 and 29 minutes the download is still running
  // and can be paused and resumed.
  pauseAutoDownLoadChatAudio();
  openAutoDownLoadChatAudio();
  passMinutes(20);
  openAutoDownLoadChatAudio();
  passMinutes(29);
  pauseAutoDownLoadChatAudio();
  resumeAutoDownLoadChatAudio();
  EXPECT_EQ(takeCommands(), on + off + on + off + on);
  // Forty minutes exceed the half hour: one "off" is sent when it runs out, and resuming
  // afterwards sends nothing.
  passMinutes(40);
  resumeAutoDownLoadChatAudio();
  EXPECT_EQ(takeCommands(), off);
}
}  // namespace
