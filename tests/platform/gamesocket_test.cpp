#include "platform/net/gamesocket.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/device/clock.h"
#include "tests/support/errors.h"

namespace {

const MessageFormat say({1, 1}, "TEST_Say", {{"sText", MessageFormat::Type::Text}});
const MessageFormat sayOk({1, 2}, "TEST_SayOk", {{"sText", MessageFormat::Type::Text}});

const MessageFormat* requests(MessageId id) { return id == say.id ? &say : nullptr; }
const MessageFormat* replies(MessageId id) { return id == sayOk.id ? &sayOk : nullptr; }

std::vector<std::string> heard;  // what the logic was told, in order
std::function<void()> onReply;

Callback note(const char* word) {
  return callback([word] { heard.push_back(word); });
}

/// A server that answers each text with itself, and the game socket beside it.
class GameSocket : public testing::Test {
 protected:
  GameSocket() {
    heard.clear();
    onReply = nullptr;
    socket.closeSocket();
    socket.setTimeoutSecond(45);
    socket.setReceiver(replies, [](MessageId, const Ref<Table>& record) {
      heard.push_back(record ? record->get("sText").textOr("?") : "something unknown");
      if (onReply) onReply();
    });
    server.onMessage = [this](int client, MessageId, const Ref<Table>& fields) {
      server.send(client, sayOk.id, *fields);
    };
  }
  ~GameSocket() override { socket.closeSocket(); }

  void connect() {
    socket.connect("127.0.0.1", server.port(), note("connected"), note("failed"), note("lost"));
  }
  void send(const char* text) {
    std::string packet;
    Packet::write(packet, say, *table({{"sText", text}}));
    socket.send(packet);
  }
  void frames(int count = 3, double seconds = 0.02) {
    for (int i = 0; i < count; ++i) {
      Clock::advance(seconds);
      socket.breath();
      server.pump();
    }
  }
  using Words = std::vector<std::string>;

  PacketServer server{requests, replies};
  KScpMutiRegSocket& socket = KScpMutiRegSocket::getInstance();
};

TEST_F(GameSocket, TalksWithTheServer) {
  connect();
  socket.breath();
  EXPECT_TRUE(heard.empty());  // never in the breath right after the start
  frames();
  send("a");
  send("b");
  frames();
  EXPECT_EQ(heard, (Words{"connected", "a", "b"}));
}

TEST_F(GameSocket, ReportsAFailedAttemptOnce) {
  int port = PacketServer(requests, replies).port();  // nobody listens there any more
  socket.connect("127.0.0.1", port, note("connected"), note("failed"), note("lost"));
  frames(10);
  EXPECT_EQ(heard, Words{"failed"});
}

TEST_F(GameSocket, DeliversWhatCameBeforeTheLoss) {
  connect();
  frames();
  send("last words");
  server.pump();
  server.cut(server.clients().front());
  frames();
  EXPECT_EQ(heard, (Words{"connected", "last words", "lost"}));
}

TEST_F(GameSocket, SilenceIsALoss) {
  connect();
  frames();
  socket.setTimeoutSecond(15);
  frames(14, 1);
  send("still here");
  frames(2, 0);
  frames(14, 1);
  EXPECT_EQ(heard, (Words{"connected", "still here"}));
  frames(2, 1);
  EXPECT_EQ(heard.back(), "lost");
}

TEST_F(GameSocket, ANightInWhichTheProgramStandsStillIsNoSilence) {
  constexpr double night = 9 * 60 * 60;
  connect();
  frames();
  frames(1, night);
  send("good morning");
  frames();
  EXPECT_EQ(heard, (Words{"connected", "good morning"}));
}

TEST_F(GameSocket, BytesThatNeverMakeAMessageAreALoss) {
  connect();
  frames();
  const uint32_t length = 1 << 20;
  server.sendBytes(server.clients()[0], {reinterpret_cast<const char*>(&length), sizeof length});
  for (int i = 0; i < 8; ++i) {
    send("hello");  // the answers disappear in the packet that was announced
    frames(10, 1);
  }
  EXPECT_EQ(heard, Words{"connected"});
  send("hello");
  frames(12, 1);
  EXPECT_EQ(heard, (Words{"connected", "lost"}));
}

TEST_F(GameSocket, HandlersMayCloseAndReconnect) {
  connect();
  frames();
  onReply = [&] {
    onReply = nullptr;
    connect();
    socket.breath();
  };
  send("a");
  send("never seen");  // belongs to the old connection
  frames(6);
  send("b");
  frames();
  EXPECT_EQ(heard, (Words{"connected", "a", "connected", "b"}));

  onReply = [&] { socket.closeSocket(); };
  send("c");
  send("d");
  frames(6);
  EXPECT_EQ(heard.back(), "c");  // closing reports nothing
}

TEST_F(GameSocket, AnErrorInAHandlerEndsOnlyThatMessage) {
  auto& errors = expectErrors();
  connect();
  frames();
  onReply = [] { fail("handler"); };
  send("a");
  send("b");
  frames();
  EXPECT_EQ(heard, (Words{"connected", "a", "b"}));
  EXPECT_EQ(errors.size(), 2u);
}

TEST_F(GameSocket, SurvivesGarbage) {
  auto& errors = expectErrors();
  connect();
  frames();
  int client = server.clients().front();
  std::string unknown("\2\0\0\0\x63\x63", 6), cutShort("\4\0\0\0\1\2\xFF\xFF", 8), good;
  Packet::write(good, sayOk, *table({{"sText", "good"}}));
  server.sendBytes(client, unknown + cutShort + good);
  frames();
  EXPECT_EQ(heard, (Words{"connected", "something unknown", "good"}));
  EXPECT_EQ(errors.size(), 1u);  // unknown messages are no damage
  server.sendBytes(client, "\xFF\xFF\xFF\xFF");
  frames();
  EXPECT_EQ(heard.back(), "lost");
}

TEST_F(GameSocket, WhoSendsNonsenseIsShownOutWithOneWord) {
  const std::string unknown("\2\0\0\0\x63\x63", 6), cutShort("\4\0\0\0\1\1\xFF\xFF", 8), endless(4, '\xFF');
  for (const std::string& nonsense : {std::string(50'000, '\0'), unknown, cutShort, endless}) {
    auto& errors = expectErrors();
    errors.clear();
    heard.clear();
    int left = 0;
    server.onLeave = [&](int) { ++left; };
    connect();
    frames();
    send("before");
    socket.send(nonsense);
    send("after");
    frames(5);
    EXPECT_EQ(heard, (Words{"connected", "before", "lost"}));
    EXPECT_EQ(errors.size(), 1u);
    EXPECT_EQ(left, 1);
  }
}

TEST_F(GameSocket, WhoNeverReadsLosesHisConnection) {
  connect();
  frames();
  const std::string megabyte(1 << 20, 'x');
  const int client = server.clients().front();
  for (int sent = 0; sent < 40; ++sent) server.send(client, sayOk.id, *table({{"sText", megabyte}}));
  server.pump();
  EXPECT_TRUE(server.clients().empty());
}

TEST_F(GameSocket, WhoSendsWithoutEndLeavesTimeForTheOthers) {
  connect();
  frames();
  int handled = 0;
  server.onMessage = [&](int, MessageId, const Ref<Table>&) {
    Clock::advance(0.001);
    ++handled;
  };
  for (int i = 0; i < 100; ++i) send("flood");
  socket.closeSocket();
  server.pump();
  EXPECT_GT(handled, 0);
  EXPECT_LT(handled, 20);
  for (int i = 0; i < 20; ++i) server.pump();
  EXPECT_EQ(handled, 100) << "what came before the end counts";
  EXPECT_TRUE(server.clients().empty());
}

TEST_F(GameSocket, WhoSendsTooLongAMessageLosesHisConnection) {
  server.setLongest(100);
  connect();
  frames();
  send("short");
  send(std::string(101, 'x').c_str());
  send("after");
  frames();
  EXPECT_EQ(heard, (Words{"connected", "short", "lost"}));
}

TEST_F(GameSocket, LateRepliesWaitForTheirTime) {
  connect();
  frames();
  server.setDelay(2);
  send("slow");
  frames(5, 0.3);
  EXPECT_EQ(heard, Words{"connected"});
  frames(5, 0.3);
  EXPECT_EQ(heard.back(), "slow");
}

TEST_F(GameSocket, MessagesLargerThanTheSystemsBuffersArriveWhole) {
  connect();
  frames();
  std::string large(5 << 20, 'x');
  send(large.c_str());
  for (int i = 0; i < 2000 && heard.size() < 2; ++i) frames(1, 0.001);
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[1], large);
}

}  // namespace
