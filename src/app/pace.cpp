/*
 * Plays the game frame by frame in one of two ways behind the same interface. In real time, frames
 * are drawn and paced by the steady clock, and the server is a child process or one at a given
 * address. In quick time nothing is drawn or waited for: a frame counts as a thirtieth of a
 * second, and a server inside the program answers requests through a script set on HttpTask and is
 * pumped after the frame. Either constructor leads the client to its server, so that is settled
 * before the first frame.
 */
#include "app/pace.h"

#include <chrono>
#include <optional>
#include <thread>

#include "app/serverprocess.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/io/settings.h"
#include "platform/net/http.h"
#include "platform/screen/screen.h"
#include "platform/ui/director.h"
#include "server/HeadStart.h"
#include "server/PracticeServer.h"

namespace {
using Seconds = std::chrono::duration<double>;
constexpr Seconds frameLength{1.0 / 30};
constexpr Seconds longestFrame{0.1};  // after a hold-up nobody leaps through a wall

/// Fails when no practice server answers there.
void checkServer(const std::string& address) {
  std::optional<bool> isThere;
  HttpTask::get("http://" + address + "/update",
                callback([&](int, std::string_view, int, bool failed) { isThere = !failed; }));
  // Frames of zero length keep the program turning until the callback has set isThere. The
  // callback holds that local by reference, so this function must not return before it has run.
  for (; !isThere; std::this_thread::sleep_for(frameLength)) Director::frame(0);
  check(*isThere,
        "no practice server answers at " + address + "; for games on other machines it needs --network");
}

class RealTime : public Pace {
 public:
  explicit RealTime(const Options& options) {
    if (options.serverName.empty()) {
      // The server's constructor returns only once it has read a port, so the client is never led
      // to port 0.
      PracticeServer::leadClientTo("127.0.0.1", server_.emplace(options).httpPort());
    } else {
      const std::string address = options.serverName + ":" + std::to_string(options.serverPort);
      checkServer(address);
      PracticeServer::leadClientTo(options.serverName, options.serverPort);
      Settings::set("joinedServer", address);
    }
  }

  double playFrame() override {
    const Moment now = std::chrono::steady_clock::now();
    // On the first frame last_ is still the clock's epoch, so the cap decides and 0.1 is passed
    // on.
    const double passed = std::min(now - std::exchange(last_, now), longestFrame).count();
    Director::frame(passed);
    Screen::draw();
    // Small delays are caught up, long ones forgotten. With a frame due at 1.000, one begun at
    // 1.005 leaves the next due at 1.033; one begun at 1.500 moves it to about 1.517, so no burst
    // of frames follows.
    next_ = std::max(next_, now - frameLength / 2) + frameLength;
    std::this_thread::sleep_until(next_);
    return passed;
  }

 private:
  using Moment = std::chrono::time_point<std::chrono::steady_clock, Seconds>;
  std::optional<ServerProcess> server_;
  Moment last_, next_;
};

class QuickTime : public Pace {
 public:
  explicit QuickTime(const Options& options) {
    server_.memory().newRoles = HeadStart{options.level, options.stage}.role();
    Clock::setManual(static_cast<double>(Clock::seconds()));
    server_.leadClientHere();
    HttpTask::setScript(callback([this](std::string_view address) -> Value {
      const auto answer = server_.get(address);
      return answer ? Value(*answer) : nil;
    }));
  }
  // The script captures this object, so it is taken away before server_ is destroyed.
  ~QuickTime() override { HttpTask::setScript({}); }

  double playFrame() override {
    Director::frame(frameLength.count());
    server_.pump();
    return frameLength.count();
  }

 private:
  PracticeServer server_{{.file = "players.json", .keepsRequests = false}};
};
}  // namespace

std::unique_ptr<Pace> Pace::inRealTime(const Options& options) { return std::make_unique<RealTime>(options); }

std::unique_ptr<Pace> Pace::inQuickTime(const Options& options) {
  return std::make_unique<QuickTime>(options);
}
