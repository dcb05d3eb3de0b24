// Every handler of server messages, by any processor or window, gets messages full of nonsense.
//   ROUNDS=100 SEED=7 build/sanitize/tests --gtest_filter='HostileReplies*' looks longer.
#include <gtest/gtest.h>
#include <unistd.h>

#include <csignal>
#include <set>

#include "tests/support/hostile.h"
#include "tests/support/play.h"
#include "tests/support/windows.h"

namespace {
/// What goes on, for whoever reads of a failure.
std::string current;

class HostileReplies : public testing::Test {
 protected:
  HostileReplies() {
    Random::seed(static_cast<uint64_t>(Hostile::setting("SEED", 1)));
    setErrorHook([](const std::string& text) {
      if (Hostile::isOurFault(text)) ADD_FAILURE() << current << ": " << text;
    });
    std::signal(SIGPROF, [](int) {
      [[maybe_unused]] auto written = ::write(2, current.data(), current.size());
      std::abort();
    });
  }
  void SetUp() override { enterTown(); }
  /// Some messages lead out of it.
  void enterTown() {
    ASSERT_TRUE(play.runUntil([this] { return play.isInTown(); }, 60)) << current;
  }

  static std::set<MessageId> handled() {
    std::set<MessageId> messages;
    for (const MessageFormat& format : ProtocolSToC::all())
      if (ProtocolProcessorCommon::wantedFormat(format.id)) messages.insert(format.id);
    return messages;
  }

  void send(MessageId message, const std::string& where) {
    constexpr int patience = 20;
    const MessageFormat& format = *ProtocolSToC::get(message);
    current = where + " " + format.name;
    Hostile::limitWork(patience);
    auto role = play.server.memory().roleByName(play.player, 1);
    guarded([&] { ProtocolProcessorCommon::dispatch(message, Hostile::message(format, role.get())); });
    play.run(0.1);
    ASSERT_NO_FATAL_FAILURE(enterTown());
    Hostile::limitWork(0);
  }

  const int rounds = Hostile::setting("ROUNDS", 1);
  Play play;
};

TEST_F(HostileReplies, InTheTownDoNoHarm) {
  for (int i = 0; i < 4 * rounds; ++i)
    for (MessageId message : handled()) ASSERT_NO_FATAL_FAILURE(send(message, "town"));
}

TEST_F(HostileReplies, InEveryWindowDoNoHarm) {
  const std::set<MessageId> inTown = handled();
  for (int i = 0; i < rounds; ++i)
    for (const WindowCase& window : allWindows()) {
      current = window.name;
      guarded([&] { window.open(); });
      for (MessageId message : handled())
        if (!inTown.contains(message) || Hostile::once(10)) {
          ASSERT_NO_FATAL_FAILURE(send(message, window.name));
        }
      GlobalFunc::clearAllWnd();
    }
}
}  // namespace
