// Hours in the town and in battles in quick time, while everything goes wrong that can go wrong between
// client and server. Whenever it calms down the player must stand in the town again, connected and answered,
// with nothing left of the trouble. For a longer look:
//   SOAK_MINUTES=60 SEED=7 build/sanitize/tests --gtest_filter='Soak.*'
#include <gtest/gtest.h>
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <map>
#include <ranges>

#include "Battle/Modes/GameControllBattleBase.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/Util/Modules.h"
#include "Protocol/Stages/StageStart.h"
#include "UI/Results/ResultWindow.h"
#include "platform/ui/touch.h"
#include "tests/support/hostile.h"
#include "tests/support/play.h"

#ifdef __SANITIZE_ADDRESS__
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace {
using Hostile::once, Hostile::oneOf;
using Random::whole;

size_t usedMemory() {
#ifdef __SANITIZE_ADDRESS__
  return __sanitizer_get_current_allocated_bytes();
#else
  return mallinfo2().uordblks;
#endif
}

/// Without what the server's chat and announcements have put on the screen.
int countElements(const HXUIElement& element) {
  if (element.getName() == "CellChatMessage" || element.getName() == "CellSystemBroadcastMsg") return 1;
  int count = 1;
  for (const auto& child : element.getChildren()) count += countElements(*child);
  return count;
}

/// What the town of a player who has just come consists of.
struct TownState {
  int elements = countElements(*Director::runningScene());
  size_t schedules = Director::scheduled().size(), actions = Director::acting().size(),
         animations = Director::animated().size();
  ptrdiff_t handled = std::ranges::count_if(ProtocolSToC::all(), [](const MessageFormat& format) {
    return ProtocolProcessorCommon::wantedFormat(format.id) != nullptr;
  });
  bool operator==(const TownState&) const = default;
  friend std::ostream& operator<<(std::ostream& out, const TownState& state) {
    return out << state.elements << " elements, " << state.schedules << " schedules, " << state.actions
               << " actions, " << state.animations << " animations, " << state.handled << " messages";
  }
};

const MessageFormat& anyOf(const std::vector<MessageFormat>& formats) {
  return formats[static_cast<size_t>(whole(0, static_cast<int>(formats.size()) - 1))];
}

/// What goes on, for whoever reads of a failure.
std::string current;
bool isCalm = false;

class Soak : public testing::Test {
 protected:
  Soak() {
    Random::seed(static_cast<uint64_t>(Hostile::setting("SEED", 1)));
    play.server.directory()[1].table().removeAt(2);  // taps would choose it, and all players are new there
    setErrorHook([](const std::string& text) {
      if (isCalm || Hostile::isOurFault(text)) ADD_FAILURE() << current << ": " << text.substr(0, 300);
    });
    std::signal(SIGPROF, [](int) {
      [[maybe_unused]] auto written = ::write(2, current.data(), current.size());
      std::abort();
    });
  }

  // ---- trouble; some of it lasts for a while

  void happen(const char* what) { current += std::string(" ") + what; }
  void endLater(std::function<void()> end) { ends.emplace(now + whole(1, 40), std::move(end)); }

  void cut() {
    happen("cut");
    play.server.cut();
  }
  void fallSilent() {
    happen("silence");
    play.server.setSilent(true);
    endLater([this] { play.server.setSilent(false); });
  }
  void slowDown() {
    happen("delay");
    play.server.setDelay(Random::fraction() * 10);
    endLater([this] { play.server.setDelay(0); });
  }
  void loseNet() {
    happen("no net");
    play.isNetDown = true;
    cut();
    endLater([this] { play.isNetDown = false; });
  }
  void refuse() {
    const MessageFormat& request = anyOf(ProtocolCToS::all());
    happen(("refuses " + request.name).c_str());
    play.server.refuse(request.id, "no " + Hostile::text(), whole(0, 5));
    endLater([this, id = request.id] { play.server.refuse(id, ""); });
  }
  void sendGarbage() {
    happen("garbage");
    std::string bytes(static_cast<size_t>(whole(1, 300)), 0);
    for (char& c : bytes) c = static_cast<char>(whole(0, 255));
    play.server.sendBytes(bytes);
  }
  void pushNonsense() {
    for (int count = whole(1, 12); count > 0; --count) {
      const MessageFormat& message = anyOf(ProtocolSToC::all());
      // Nobody could know that this one is a lie.
      if (message.id == ProtocolDefine::ACCOUNT_RoleActorLoginOk) continue;
      happen(message.name.c_str());
      auto role = play.server.memory().roleByName(play.player, 1);
      play.server.sendBytes(Hostile::packet(message, role.get()));
    }
  }
  void loginElsewhere() {
    happen("elsewhere");
    play.server.push(ProtocolDefine::ACCOUNT_RoleActorRepeat, table({{"sMessage", "elsewhere"}}));
    if (once(2)) cut();
  }
  void leave() {
    happen("leaves");
    if (once(2)) play.playAs(oneOf({"anna", "bert", "carl"}));
    GlobalFunc::returnSceneLogin();
  }
  void maintain() {
    happen("maintenance");
    play.server.push(ProtocolDefine::SYSTEM_SendMaintenance, table({{"nTime", whole(0, 60)}}));
    setServers(0);
    if (once(2)) cut();
    endLater([this] { setServers(1); });
  }
  void setServers(int status) {
    for (const Value& one : play.server.directory()[1].table().items()) one.table().set("status", status);
  }

  // ---- what the player does meanwhile

  void tapAbout() {
    for (int taps = whole(1, 10); taps > 0; --taps) {
      Driver::tap({Random::fraction() * 960, Random::fraction() * 640});
      play.run(0.1);
    }
  }
  void askForAnything() {
    const MessageFormat& request = anyOf(ProtocolCToS::all());
    if (request.id.main == ProtocolDefine::MAIN_ACCOUNT) return;
    auto fields = make<Table>();
    for (const auto& [name, type] : request.fields)
      fields->set(name,
                  type == MessageFormat::Type::Int ? Value(whole(0, 5)) : MessageFormat::emptyValue(type));
    ProtocolProcessorCommon::send_ProtocolProcessor(request.id, fields, once(2), once(4));
  }

  // ---- and in battles

  static bool isFighting() { return SpriteManage::isInBattleSceneEx() && World::current() && world().role; }

  void enterBattle() {
    if (auto role = play.server.memory().roleByName(play.player, 1)) {
      role->set("nPlayerLevel", 40);  // every mode lets him in
      role->set("nMobility", 100);
    }
    const auto modes = NamedFunctions::offeredBy("Enter");
    const int mode = whole(-2, std::ssize(modes) - 1);
    happen(mode < 0 ? "stage" : modes[mode].c_str());
    mode < 0 ? StageStart::request(1, 1001, nullptr) : void(Modules::call(modes[mode]));
  }
  void pressKeys() {
    for (int keys = whole(1, 4); keys > 0; --keys) {
      const int key =
          oneOf({'W', 'A', 'S', 'D', 'J', 'K', 'Q', 'E', 'P', ' ', '1', '2', '3', '4', '5', '\33'});
      once(3) ? Keyboard::send(Keyboard::keyDown, key) : Driver::key(key);
      play.run(0.1);
    }
    Driver::drag({Random::fraction() * 960, 120}, {Random::fraction() * 960, Random::fraction() * 640});
  }
  /// The soldier falls, or all who are there of his enemies.
  static void strike(bool soldier) {
    AttInf blow = world().role->getAttInf();
    blow.nAtt = 1e9;
    for (Actor* victim : soldier ? std::vector{world().role} : world().sprites.getActiveRoleTargetList())
      if (AttInf own = blow; !world().ctrl.isPaused()) victim->beAttack(own);
  }
  void fight() {
    if (!hasFought) ++battles;
    hasFought = true;
    if (once(2)) strike(once(8));
    if (once(25)) world().ctrl.m_nOverTime = static_cast<int>(world().clock) + 1;
    if (once(25) && world().clock > 0) world().battle->settleAtOnce(true);
    if (once(3)) tapBack();
    if (once(2)) pressKeys();
  }
  static void tapBack() {
    for (const auto windows = GlobalFunc::getWndParentNode().getChildren();
         const auto& element : std::views::reverse(windows))
      if (auto* window = dynamic_cast<ResultWindow*>(element->getScpObjectIndex()))
        return void(Driver::tap("btnBackTown_" + std::string(window->className())));
  }
  /// By what the screen offers: he loses and takes the result, or at last gives up.
  void leaveBattle(int tries) {
    strike(true);
    tapBack();
    if (tries > 60 && Driver::tap("btnPause_CellNavigationBar")) Driver::tap("btnQuit_WndBattlePause");
  }

  void storm(int seconds) {
    using Trouble = void (Soak::*)();
    static constexpr Trouble troubles[] = {
        &Soak::cut,          &Soak::fallSilent,     &Soak::slowDown,     &Soak::loseNet,
        &Soak::refuse,       &Soak::sendGarbage,    &Soak::pushNonsense, &Soak::pushNonsense,
        &Soak::pushNonsense, &Soak::loginElsewhere, &Soak::leave,        &Soak::maintain};
    current.clear();
    for (int end = now + seconds; now < end;) {
      guarded([&] {
        if (goesToWar && play.isInTown() && once(2)) {
          enterBattle();
          play.run(Random::fraction());  // trouble meets the request, the reply or the loading
        }
        if (once(goesToWar ? 7 : 4)) (this->*oneOf(troubles))();
        if (once(3)) tapAbout();
        if (once(3) && !goesToWar) askForAnything();
        isFighting() ? fight() : void(hasFought = false);
      });
      pass(1);
      while (!ends.empty() && ends.begin()->first <= now) ends.extract(ends.begin()).mapped()();
    }
  }
  void pass(int seconds) {
    Hostile::limitWork(60);
    play.run(seconds);
    now += seconds;
  }

  void calmDown() {
    for (const auto& [second, end] : std::exchange(ends, {})) end();
  }
  /// Gives the seconds until the player is back in the town and gets an answer.
  void expectRecovery() {
    auto isBack = [this, tries = 0]() mutable {
      if (isFighting()) leaveBattle(++tries);
      return play.isInTown();
    };
    auto back = play.runUntil(isBack, 120);
    ASSERT_TRUE(back) << play.state() << " after" << current;
    std::optional<double> answered;
    for (int tries = 0; !answered && tries < 8; ++tries) {  // one gets lost with a connection that is deaf
      const int before = play.answers;
      play.ask();
      answered = play.runUntil([&] { return play.answers > before; }, 15);
    }
    ASSERT_TRUE(answered) << "no answer, " << play.state() << " after" << current;
    slowest = std::max(slowest, *back + *answered);
    isCalm = true;
    play.run(5);
    isCalm = false;
    if (SpriteManage::isInBattleSceneEx()) return expectRecovery();  // a late reply has begun it
    EXPECT_TRUE(play.isInTown()) << current;
  }

  /// Somebody signs in who takes no part in the trouble. He is alone: passers-by come and stroll by chance.
  TownState townOf(const std::string& name) {
    play.server.setReply(ProtocolDefine::MAP_MoveOk, table({{"vnPlayerId", list()}}));
    play.playAs(name);
    GlobalFunc::returnSceneLogin();
    play.run(2);
    EXPECT_TRUE(play.runUntil([this] { return play.isInTown(); }, 60)) << play.state();
    play.ask();
    play.run(10);
    play.runUntil([] { return Director::acting().size() == 0; }, 30);  // an announcement may be passing
    play.server.setReply(ProtocolDefine::MAP_MoveOk, table());
    return {};
  }

  void outlast(int minutes) {
    const int seconds = Hostile::setting("SOAK_MINUTES", minutes) * 60;
    const TownState before = townOf("dora");
    if (goesToWar) townOf("anna");  // what he wins would show in the town
    size_t memory = 0;
    // With some seeds the trouble keeps him out of battles for long.
    auto lacksBattles = [&] { return goesToWar && battles <= 2 && now < 4 * seconds; };
    while ((now < seconds || lacksBattles()) && !HasFatalFailure()) {
      storm(60);
      calmDown();
      expectRecovery();
      if (now <= seconds / 2) memory = usedMemory();
    }
    std::printf("%d battles, back after %g seconds at the most\n", battles, slowest);
    TownState after = townOf("dora");
    if (goesToWar)
      after.handled = before.handled;  // a request for a battle that got lost is still listened for
    EXPECT_EQ(after, before);
    const size_t chance = (goesToWar ? 8 : 2) << 20;  // caches, and who plays at the end
    EXPECT_LT(usedMemory(), memory + chance);
  }

  Play play;
  int now = 0;  // seconds
  double slowest = 0;
  std::multimap<int, std::function<void()>> ends;
  bool goesToWar = false, hasFought = false;
  int battles = 0;
};

TEST_F(Soak, TheTownOutlastsEveryStorm) { outlast(5); }

TEST_F(Soak, BattlesOutlastEveryStorm) {
  goesToWar = true;
  outlast(2);
  EXPECT_GT(battles, 2);
}

}  // namespace
