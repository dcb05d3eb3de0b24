// A player who presses whatever shows, from each button of the town on, and taps beside windows too early,
// while connections are slow or cut, requests are refused and roles are changed. On a phone he also uses both
// thumbs and lets the game sleep. An honest server must cause no script error and pay nothing twice, and
// after each press the client must know what the server holds; whatever the server says, taps alone must lead
// back to the town. For a longer look:
//   TAPS=200 SEED=7 build/sanitize/tests --gtest_filter='*PressEverything*'
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "Protocol/MessageSchema.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Teach/CellTeach.h"
#include "UI/WindowKeys.h"
#include "platform/ui/driver.h"
#include "platform/ui/touch.h"
#include "server/Bag.h"
#include "server/Campaign.h"
#include "server/Deeds.h"
#include "tests/support/hostile.h"
#include "tests/support/phone.h"
#include "tests/support/walker.h"

namespace {
using Hostile::once;
using namespace ProtocolDefine;

using Driver::middleOf, WindowKeys::topWindow;

struct Share {
  const char* name;
  bool isHonest;
  size_t first;  // of the town's buttons; the shares run side by side
  bool isOnPhone = false;
};
constexpr size_t sharesOfAKind = 3;
constexpr Point beside{8, 320};  // all windows
void PrintTo(const Share& share, std::ostream* out) { *out << share.name; }

class PressEverything : public testing::TestWithParam<Share> {
 protected:
  PressEverything() {
    Random::seed(static_cast<uint64_t>(seed));
    PracticeSDK::install();
    setErrorHook([](const std::string& text) {
      if (GetParam().isHonest || Hostile::isOurFault(text))
        ADD_FAILURE() << text.substr(0, 300) << ", after" << trail;
    });
  }

  /// Gives a role money, and stages to sweep with stamina that it has to buy.
  static void makeRich(Table& role) {
    Campaign campaign(role);
    campaign.advanceTo(campaign.stage(3001));
    Table& stars = role["stars"].table();
    for (const auto& [stage, one] : stars) stars.set(stage, Campaign::topStars);
    role.set("nRaidsVolume", 100);
    role.set("nMobility", 10);
    role.set("nPlayerLevel", 40);
    role.set("nPlayerVipLevel", 8);
    role.set("nPlayerGold", 2'000'000);
    role.set("nPlayerTickets", 20'000);
  }
  static void note(std::string_view what) {
    constexpr size_t longest = 1000;
    trail.append(" ").append(what);
    if (trail.size() > longest) trail.erase(0, trail.size() - longest);
  }

  /// Of the top window's buttons, one that has been pressed least. Closing comes last.
  void pressOne(Window& window) {
    HXUIElement* choice = nullptr;
    double least = 0;
    for (HXUIElement* button : buttonsOf(window.root())) {
      if (button->getName() == "btnLogOut_WndSetUp") continue;  // he would have to type his password
      const double worn =
          pressed[keyOf(window, *button)] + Random::fraction() + (leadsOut(*button) ? 1.5 : 0);
      if (!choice || worn < least) choice = button, least = worn;
    }
    note(choice ? keyOf(window, *choice) : std::string(window.className()));
    if (choice) ++pressed[keyOf(window, *choice)];
    Driver::tap(choice ? middleOf(*choice) : Point{480, 320});
  }
  /// Buttons without a name, such as tabs, are told apart by their place.
  static std::string keyOf(const Window& window, const HXUIElement& button) {
    const std::string& name = button.getName();
    return std::string(window.className()) + "/" +
           (name.empty() ? std::to_string(int(middleOf(button).x)) : name);
  }

  // ---- what comes between what he has pressed and its answer

  void trouble() {
    if (GetParam().isOnPhone && once(6)) return once(2) ? useOtherThumb() : sleep();
    if (once(6)) return cut();
    if (once(10)) return changeLine();
    if (once(15)) return earnAchievements();
    if (once(25)) return refuse();
    if (!GetParam().isHonest && once(3)) spoil();
  }
  /// Cuts the connection, before the server has heard of it or before he hears of the answer.
  void cut() {
    const bool arrives = once(2);
    note(arrives ? "(reply lost)" : "(cut)");
    player.server.setDelay(1);
    if (arrives) player.run(0.2);
    player.server.cut();
    player.server.setDelay(0);
  }
  void changeLine() {
    const double delay = once(2) ? 0 : 0.5 * Random::whole(1, 6);
    note(delay > 0 ? "(slow line)" : "(quick line)");
    player.server.setDelay(delay);
  }
  /// He presses another button, too, and lets it go when the first may have been answered.
  void useOtherThumb() {
    constexpr int otherThumb = 1;
    if (!topWindow()) return;
    const auto buttons = buttonsOf(topWindow()->root());
    if (buttons.empty()) return;
    const HXUIElement& button = *buttons[Random::whole(0, std::ssize(buttons) - 1)];
    if (button.getName() == "btnLogOut_WndSetUp") return;
    note("(other thumb) " + keyOf(*topWindow(), button));
    const Point at = middleOf(button);
    Touch::begin(otherThumb, at);
    pressOne(*topWindow());
    player.run(0.1 * Random::whole(1, 12));
    Touch::end(otherThumb, at);
  }
  /// From a glance at another app to a night. The line may not outlast it.
  void sleep() {
    constexpr double seconds[] = {5, 20, 600, 9 * 60 * 60};
    const double time = Hostile::oneOf(seconds);
    note("(asleep for " + std::to_string(int(time)) + " s)");
    if (once(2)) cut();
    player.standStill(time);
  }
  /// They are announced wherever he is then.
  void earnAchievements() {
    note("(achievements)");
    Deeds::noteVictory(player.role(), "stage", 1001, 40);
  }
  /// Refuses from now on what was asked last. No server refuses a login, or what is asked with it to hear of
  /// changes from then on.
  void refuse() {
    const auto& received = player.server.received();
    const Visitor* visitor = player.server.visitorOf(player.role());
    if (received.empty() || !visitor) return;
    const MessageId request = received.back().message;
    const auto reply = Replies::replyTo(request);
    if (request.main == MAIN_ACCOUNT || (reply && visitor->followed.contains(*reply))) return;
    note("(refusal)");
    refused.push_back(request);
    player.server.refuse(request, "不行");
  }
  void spoil() {
    const auto& received = player.server.received();
    if (received.empty()) return;
    const auto reply = Replies::replyTo(received[Random::whole(0, std::ssize(received) - 1)].message);
    if (!reply || reply->main == MAIN_ACCOUNT) return;
    note("(spoiled " + ProtocolSToC::get(*reply)->name + ")");
    player.server.sendBytes(Hostile::packet(*ProtocolSToC::get(*reply), &player.role()));
  }

  /// An impatient tap beside the window, while something in it moves.
  void tapBeside() {
    if (!once(8)) return;
    note("(beside)");
    player.run(0.1 * Random::whole(1, 6));
    Driver::tap(beside);
  }
  void pressOn(int taps) {
    for (; taps > 0 && player.isInTown() && topWindow(); --taps) {
      if (const auto pointed = CellTeach::pointedAt())
        Driver::tap(*pointed);
      else
        pressOne(*topWindow());
      tapBeside();
      trouble();
      player.run(0.6);
      if (!GetParam().isHonest) continue;
      ASSERT_EQ(player.misbelief(), "") << "is what the client believes, after" << trail;
    }
    for (MessageId request : std::exchange(refused, {})) player.server.refuse(request, "");
    player.server.setDelay(0);
  }

  /// One tap that a player who wants out would try.
  void tapTowardsTown() {
    Window* window = topWindow();
    if (const auto pointed = CellTeach::pointedAt()) return Driver::tap(*pointed);
    if (!window && WndTalking::isExist()) return Driver::tap(Point{480, 100});
    if (!window) return void(Driver::tap("btnPause_CellNavigationBar"));
    const std::string name(window->className());
    for (const std::string& way :
         {"btnBackTown_" + name, "btnQuit_" + name, std::string("conCloseBtn"), std::string("conBackBtn")})
      for (HXUIElement* button : buttonsOf(window->root()))
        if (button->getName() == way) return Driver::tap(middleOf(*button));
    once(2) ? Driver::tap(beside) : pressOne(*window);
  }
  void expectWayBack() {
    constexpr int patience = 200;
    const std::string before = trail;
    int calm = 0;
    for (int tries = 0; calm < 2; ++tries) {
      ASSERT_LT(tries, patience) << "no way back: " << player.state() << ", after" << before;
      const bool isHome = player.isInTown() && !topWindow() && CellTeach::currentStep().empty();
      calm = isHome ? calm + 1 : 0;
      PopUp::unattended = GlobalFunc::isSceneRunning("SceneLogin");  // he signs in again
      if (!isHome) tapTowardsTown();
      player.run(0.6);
    }
  }

  /// Whether the request gives the role something and takes nothing.
  static bool paysForNothing(Visitor& visitor, MessageId request, const Table& fields) {
    auto before = wealthOf(*visitor.role);
    try {
      answeringOf(request).handler(visitor, fields);
    } catch (const Refusal&) {
      EXPECT_EQ(wealthOf(*visitor.role), before) << ProtocolCToS::get(request)->name << " was refused";
    }
    auto after = wealthOf(*visitor.role);
    const bool gains = std::ranges::any_of(after, [&](auto& one) { return one.second > before[one.first]; });
    return gains && std::ranges::none_of(before, [&](auto& one) { return one.second > after[one.first]; });
  }
  /// Each request comes again and again, to a copy of the role. Some claims take the next of a row of gifts,
  /// but all run out.
  void expectNothingPaidTwice() {
    constexpr int longestRow = 16;
    for (const auto& [request, fields] : std::vector(player.server.received())) {
      const Answering answering = answeringOf(request);
      if (!answering.handler || answering.needs != After::RoleLogin || changesOthers(request)) continue;
      Visitor twin{player.server, -1, player.player, 1, &parseJson(toJson(&player.role())).table()};
      Roles::mobility(*twin.role);
      int paid = 0;
      while (paid <= longestRow && paysForNothing(twin, request, *fields)) ++paid;
      if (paid > longestRow) paidAgain.insert(ProtocolCToS::get(request)->name);
    }
    player.server.forgetReceived();
  }
  /// A copy of the role would still write to what all players share.
  static bool changesOthers(MessageId request) {
    return request.main == MAIN_CONSORTIA || request.main == MAIN_CHAT || request.main == MAIN_MAP;
  }

  void changeRole() {
    note("(another role)");
    player.playAs(player.player == "anna" ? "bert" : "anna");
    makeRich(player.role());
    player.logInAgain();
  }

  static inline std::string trail;
  const int seed = Hostile::setting("SEED", 1);
  const Phone device{GetParam().isOnPhone};
  Walker player{makeRich};
  std::map<std::string, int> pressed;
  std::vector<MessageId> refused;
  std::set<std::string> paidAgain;
};

TEST_P(PressEverything, AndComeBackToTheTown) {
  const int taps = Hostile::setting("TAPS", 25);
  SCOPED_TRACE("SEED=" + std::to_string(seed) + " TAPS=" + std::to_string(taps) + " shows it again");
  auto townButtons = [] { return buttonsOf(*getRunningFrame()); };
  ASSERT_GT(townButtons().size(), 25u);
  for (size_t place = GetParam().first; place < townButtons().size(); place += sharesOfAKind) {
    const HXUIElement& button = *townButtons()[place];
    if (button.getName() == "btnPush_CellMainMenu") continue;  // it folds the menu away
    note("| " + button.getName());
    Driver::tap(middleOf(button));
    player.run(1);
    ASSERT_NO_FATAL_FAILURE(pressOn(taps));
    ASSERT_NO_FATAL_FAILURE(expectWayBack());
    if (GetParam().isHonest) expectNothingPaidTwice();
    if (once(6) || !GetParam().isHonest) changeRole();
  }
  EXPECT_EQ(paidAgain, std::set<std::string>{});
  EXPECT_GT(pressed.size(), 20u);
}

INSTANTIATE_TEST_SUITE_P(Soak, PressEverything,
                         testing::Values(Share{"Honest1", true, 0}, Share{"Honest2", true, 1},
                                         Share{"Honest3OnPhone", true, 2, true}, Share{"Lying1", false, 0},
                                         Share{"Lying2OnPhone", false, 1, true}, Share{"Lying3", false, 2}),
                         testing::PrintToStringParamName());
}  // namespace
