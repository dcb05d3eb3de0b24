// An impatient player on a phone's line presses everything that the town has to offer. Replies are late,
// overtaken by other messages, refusals, or lost with the connection. Half of his presses are on a phone,
// where he uses both thumbs and lets the game sleep. Each time he must see afterwards what the server knows,
// and nothing may have been paid twice.
#include <gtest/gtest.h>

#include <filesystem>

#include "Global/Text/LangMgr.h"
#include "Protocol/MessageSchema.h"
#include "UI/Common/WndShowTip.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/ui/touch.h"
#include "tests/support/phone.h"
#include "tests/support/walker.h"

namespace {
using namespace ProtocolDefine;
using Driver::middleOf;

/// What the line does to a request, and what the player does meanwhile.
enum class Trouble {
  None,
  PressesAgain,
  PressesElsewhere,
  Closes,
  Overtaken,
  Refused,
  ReplyLost,
  RequestLost,
  LostBefore  // the connection, and nobody has noticed yet
};
constexpr const char* names[] = {"None",    "PressesAgain", "PressesElsewhere", "Closes",    "Overtaken",
                                 "Refused", "ReplyLost",    "RequestLost",      "LostBefore"};
constexpr int shares = 4;  // of the town's buttons; they run side by side
#ifdef __SANITIZE_ADDRESS__
constexpr int played = shares / 2;  // all of them take minutes here
#else
constexpr int played = shares;
#endif

/// Whether the player waits for an answer, rather than the game by itself.
bool isAwaited(MessageId request) {
  return request.main != MAIN_MAP && request.main != MAIN_ACCOUNT && request.main != MAIN_CHAT &&
         request != SYSTEM_ShakeHands && request != TASK_GetTaskList;
}

class SlowLine : public testing::TestWithParam<std::tuple<Trouble, int>> {
 protected:
  SlowLine() {
    PracticeSDK::install();
    running = this;
    setErrorHook([](const std::string& text) { running->fault(text.substr(0, 300)); });
  }
  void fault(const std::string& what) {
    if (faults.insert(player.place() + what).second) ADD_FAILURE() << player.place() << ": " << what;
  }

  /// Lets time pass and notes each request that cost something.
  void pass(double seconds) {
    constexpr double step = 0.1;
    for (double left = seconds; left > step / 2; left -= step) {
      player.run(step);
      const auto& received = player.server.received();
      if (received.size() == seen) continue;
      const auto before = std::exchange(wealth, wealthOf(player.role()));
      const bool hasPaid =
          std::ranges::any_of(before, [&](auto& one) { return wealth[one.first] < one.second; });
      std::string asked;
      for (; seen < received.size(); ++seen)
        if (isAwaited(received[seen].message))
          asked += ProtocolCToS::get(received[seen].message)->name + toJson(received[seen].fields);
      if (hasPaid && !asked.empty() && !paid.insert(asked).second) fault("paid twice: " + asked);
    }
  }
  void beginNoting() {
    player.server.forgetReceived();
    seen = 0;
    paid.clear();
    wealth = wealthOf(player.role());
  }
  std::vector<MessageId> awaited() const {
    std::vector<MessageId> found;
    for (const auto& request : player.server.received())
      if (isAwaited(request.message)) found.push_back(request.message);
    return found;
  }

  // ---- a press

  void press(HXUIElement& button) {
    constexpr double delays[] = {0.7, 2, 5};
    const bool isLost = trouble == Trouble::LostBefore, isLate = !isLost && trouble != Trouble::None;
    const double delay = isLate ? delays[presses++ % std::size(delays)] : 0;
    const Point at = lastPress = middleOf(button);
    if (isLost) player.server.cut();
    if (isOnPhone && !isLate) player.standStill(60);
    if (isLost) pass(isOnPhone ? 2 : 0.5);  // who comes back to the phone finds the line restored
    if (isOnPhone && trouble == Trouble::PressesAgain) Touch::begin(otherThumb, at);
    beginNoting();
    player.server.setDelay(delay);
    player.server.setSilent(trouble == Trouble::Refused || trouble == Trouble::RequestLost);
    Driver::tap(at);
    pass(isLost ? 2 : 0.4);
    const auto requests = awaited();
    if (!requests.empty()) {
      ++sent;
      makeTrouble(at, delay, requests);
    }
    player.server.setSilent(false);
    player.server.setDelay(0);
    pass(requests.empty() ? 0.6 : delay + 1);
    sentLast = requests;
    if (requests.empty()) return;
    answerBoxes();
    if (Finger::shows("WndShowLoadingTip")) fault("the loading tip stays");
    if (const std::string wrong = player.misbelief(); !wrong.empty() && misbeliefs.insert(wrong).second)
      fault("the client believes" + wrong);
  }

  void makeTrouble(Point at, double delay, const std::vector<MessageId>& requests) {
    switch (trouble) {
      case Trouble::None:
      case Trouble::LostBefore:
        return;
      case Trouble::Overtaken:
        player.server.setDelay(0);
        player.server.push(DEVIL_CheckDevilOk);
        player.server.setDelay(delay);
        [[fallthrough]];
      case Trouble::PressesAgain:
        Touch::end(otherThumb, at);
        Driver::tap(at);
        pass((delay - 0.4) / 2);  // the answer isn't there yet
        Driver::tap(at);
        return;
      case Trouble::PressesElsewhere:
        return tapOther([&](const HXUIElement& other) { return !leadsOut(other) && middleOf(other) != at; });
      case Trouble::Closes:
        return tapOther(leadsOut);
      case Trouble::Refused:
        player.server.setSilent(false);
        player.server.setDelay(0);
        for (const MessageId request : requests)
          player.server.push(ERROR_ProtocolError, table({{"nCode", 1},
                                                         {"sCause", "不行"},
                                                         {"nErrorType", request.main},
                                                         {"nErrorSubType", request.sub}}));
        return;
      case Trouble::ReplyLost:
      case Trouble::RequestLost:
        player.server.cut();
        player.server.setSilent(false);
        player.server.setDelay(0);
        pass(0.5);
        if (!WndShowTip::isExist()) fault("the loss isn't told");
    }
  }
  void tapOther(const std::function<bool(const HXUIElement&)>& isWanted) {
    pass(0.3);
    if (!Walker::topWindow()) return;
    for (const HXUIElement* other : buttonsOf(Walker::topWindow()->root()))
      if (isWanted(*other)) {
        Driver::tap(middleOf(*other));
        return pass(0.3);
      }
  }
  /// Reconnects when he is asked to, and takes note of refusals.
  void answerBoxes() {
    for (int tries = 0; tries < 5 && WndShowTip::isExist(); ++tries) {
      const std::string text = Finger::textOf("listText_WndShowTip");
      const bool isLoss = text.find(LangMgr::get("TEXT_RECONNECT")) != text.npos;
      if (!isLoss && text.find("不行") == text.npos) return;
      Driver::tap("btnRight_WndShowTip");
      pass(isLoss ? 3 : 0.6);
    }
  }

  // ---- what he sees then

  void expectSame(const Walker::Sight& before, const Walker::Sight& after, const std::string& when) {
    constexpr size_t enough = 1000;
    const std::string difference = Walker::difference(before, after);
    if (!difference.empty()) fault(when + difference.substr(0, enough));
  }
  /// The window shows what it shows when it is opened anew. What was refused to look at is asked for then, or
  /// when it is pressed again.
  void lookAgain() {
    const std::string name = Walker::topName();
    const std::vector<MessageId> asked = std::exchange(sentLast, {});
    if (asked.empty() || !player.isInTown() || name.empty() || dynamic_cast<PopUp*>(Walker::topWindow()))
      return;
    Walker::Sight seen = player.sight();
    if (std::ranges::any_of(seen, [](const std::string& line) { return line.ends_with(" locked"); })) {
      player.run(10);  // some buttons cool down
      seen = player.sight();
    }
    const bool isListRefused =
        trouble == Trouble::Refused && std::ranges::all_of(asked, ProtocolCToS::isLookUp);
    beginNoting();
    if (!player.goTo(name)) return;
    if (!isListRefused) return expectSame(seen, player.sight(), "opened anew it shows");
    const auto isAskedAgain = [&](MessageId request) { return !player.server.received(request).empty(); };
    if (std::ranges::all_of(asked, isAskedAgain)) return;
    Driver::tap(lastPress);
    pass(1);
    for (const MessageId request : asked)
      if (!isAskedAgain(request)) fault("doesn't ask again for " + ProtocolCToS::get(request)->name);
    player.goTo(name);
  }
  /// Nothing that he sees is known to this device alone.
  void changeDevice() {
    constexpr double hour = 1.0 / 24;
    player.passDays(hour);  // what was cooling down is ready now
    player.logInAgain();
    std::map<std::string, Walker::Sight> here;
    for (const std::string& name : player.windows())
      if (player.goTo(name)) here[name] = player.sight();
    player.leaveWindows();
    for (const auto& file : std::filesystem::recursive_directory_iterator(KEngine::getWritablePath()))
      if (file.is_regular_file() &&
          !file.path().string().ends_with("ActivityClickFile.dat"))  // what is marked as new to him
        std::filesystem::remove(file);
    player.logInAgain();
    for (const auto& [name, seen] : here)
      if (player.goTo(name)) expectSame(seen, player.sight(), "on another device " + name + " shows");
  }

  static inline SlowLine* running = nullptr;
  static constexpr int otherThumb = 1;
  const Trouble trouble = std::get<0>(GetParam());
  const bool isOnPhone = std::get<1>(GetParam()) % 2 == 1;
  const Phone device{isOnPhone};
  Walker player{makeRich};
  int presses = 0, sent = 0;
  Point lastPress;
  std::vector<MessageId> sentLast;  // with it
  std::map<std::string, double> wealth;
  std::set<std::string> paid, faults, misbeliefs;
  size_t seen = 0;
};

TEST_P(SlowLine, CostsNothing) {
  player.walk(std::get<1>(GetParam()), shares,
              {[this](HXUIElement& button) { press(button); }, [this] { lookAgain(); }});
  changeDevice();
  EXPECT_GT(sent, 15);
}

INSTANTIATE_TEST_SUITE_P(
    Soak, SlowLine,
    testing::Combine(testing::Values(Trouble::None, Trouble::PressesAgain, Trouble::PressesElsewhere,
                                     Trouble::Closes, Trouble::Overtaken, Trouble::Refused,
                                     Trouble::ReplyLost, Trouble::RequestLost, Trouble::LostBefore),
                     testing::Range(0, played)),
    [](const auto& info) {
      return names[int(std::get<0>(info.param))] + std::to_string(std::get<1>(info.param));
    });
}  // namespace
