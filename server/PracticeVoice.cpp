#include "server/PracticeVoice.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "platform/ui/director.h"

namespace {
constexpr const char* messaging = "JuxQinJiaIMInterface";

void callLater(const Callback& function, const std::string& text = {}) {
  Director::post([function, text] { function(text); });
}

struct Recorder {
  Callback started, ended, cancelled;
  bool isOn = true, isLoggedIn = false;
  std::optional<double> startedAt;

  void chat(const Table& command) {
    constexpr double shortest = 1000, longest = 20000;
    const std::optional<double> since = std::exchange(startedAt, {});
    const double milliseconds = since ? std::min((Clock::steady() - *since) * 1000, longest) : 0;
    if (command["Step"] == "0" && isOn && isLoggedIn) {
      startedAt = Clock::steady();
      callLater(started);
    } else if (command["Step"] == "1" && milliseconds >= shortest) {
      callLater(ended, std::to_string(std::lround(milliseconds)));
    } else {
      callLater(cancelled);
    }
  }
};
}  // namespace

void PracticeVoice::install() {
  const auto recorder = std::make_shared<Recorder>();
  const auto on = [](const char* method, auto work) { Bridge::answer(messaging, method, callback(work)); };
  on("setSwitch", [recorder](bool isOn) { recorder->isOn = isOn; });
  on("login", [recorder] { recorder->isLoggedIn = true; });
  on("logout", [recorder] { recorder->isLoggedIn = false; });
  on("setChatStartCallback", [recorder](Callback function) { recorder->started = function; });
  on("setChatEndCallback", [recorder](Callback function) { recorder->ended = function; });
  on("setChatCancelCallback", [recorder](Callback function) { recorder->cancelled = function; });
  on("chat", [recorder](std::string_view json) { recorder->chat(parseJson(json).table()); });
}
