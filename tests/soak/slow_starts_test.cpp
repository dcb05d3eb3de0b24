// An impatient player on a slow line presses the ways into two battles, one after the other. He fights the
// one that the server has begun, and has paid for no other.
#include <gtest/gtest.h>

#include "Battle/World/World.h"
#include "Global/Util/Tables.h"
#include "UI/Common/WndShowTip.h"
#include "platform/io/json.h"
#include "tests/support/walker.h"

namespace {
using namespace ProtocolDefine;

/// What comes between the first press and the second one.
enum class Between { Delay, OtherMessage };
constexpr const char* names[] = {"Delay", "OtherMessage"};

void makeReady(Table& role) {
  role.set("nPlayerLevel", 40);
  role.set("nPlayerTickets", 20'000);
  role.set("nConsortiaId", 1);
}

class SlowStarts : public testing::TestWithParam<Between> {
 protected:
  struct Way {
    std::vector<std::string> buttons;
    Value mode;  // as the server calls it
    int clientsMode;
    std::map<std::string, double> price;  // what is left after it
  };

  /// Every button that begins a battle of a kind of its own.
  void findWays() {
    player.walk(0, 1, {[this](HXUIElement& button) {
                  rest();
                  Driver::tap(Driver::middleOf(button));
                  player.run(0.8);
                  const Value battle = player.role()["battle"];
                  if (!battle.isTable() || std::ranges::count(ways, battle["mode"], &Way::mode)) return;
                  ASSERT_TRUE(isFighting()) << player.state();
                  ways.push_back({player.way(), battle["mode"], world().mode(), whatIsLeft()});
                }});
  }
  /// All tries and points are there again, and nothing cools down.
  void rest() {
    Table& role = player.role();
    for (const char* member : {"today", "battle"}) role.remove(member);
    for (const auto& [member, full] : {std::pair("nMobility", 120), std::pair("devilEnergy", 10)})
      role.set(member, full);
    Roles::part(role, "starBattle").set("energy", 10);
    for (const auto& [member, wait] : {std::pair("devils", "readyAt"), std::pair("arena", "fightsAt")})
      Roles::part(role, member).remove(wait);
  }
  std::map<std::string, double> whatIsLeft() {
    Table& role = player.role();
    std::map<std::string, double> left = {{"stamina", role["nMobility"].number()},
                                          {"energy", role["devilEnergy"].number()},
                                          {"stars", role["starBattle"]["energy"].number()}};
    for (const auto& [name, value] : Roles::today(role))
      if (name.text().starts_with("tries")) left[name.toText()] = value.number();
    return left;
  }
  /// Talks and boxes before the battle answer themselves.
  bool isFighting() {
    PopUp::unattended = true;
    const bool begins = player.awaitBattle();
    PopUp::unattended = false;
    return begins;
  }

  /// He has pressed the first and gets impatient.
  void tryPair(const Way& first, const Way& second) {
    if (!player.isInTown()) player.logInAgain();
    player.leaveWindows();
    rest();
    const std::span<const std::string> way = first.buttons;
    ASSERT_TRUE(player.follow(way.first(way.size() - 1), 1));
    player.server.setDelay(2);
    player.follow(way.last(1), 0.4);
    if (GetParam() == Between::OtherMessage) {
      player.server.setDelay(0);
      player.server.push(DEVIL_CheckDevilOk);
      player.run(0.1);
    }
    for (int windows = 0; windows < 3 && Walker::topWindow(); ++windows) {
      for (const HXUIElement* button : buttonsOf(Walker::topWindow()->root()))
        if (leadsOut(*button)) {
          Driver::tap(Driver::middleOf(*button));
          break;
        }
      player.run(0.1);
    }
    player.follow(second.buttons, 0.2);
    player.server.setDelay(0);
    player.run(2);
    ASSERT_TRUE(isFighting()) << player.state();
    const Value mode = player.role()["battle"]["mode"];
    const Way& fought = mode == first.mode ? first : second;
    EXPECT_EQ(world().mode(), fought.clientsMode);
    EXPECT_EQ(whatIsLeft(), fought.price);
  }

  Walker player{makeReady};
  std::vector<Way> ways;
};

/// Each case takes every other pair.
TEST_P(SlowStarts, TwoByTwo) {
  findWays();
  ASSERT_GE(ways.size(), 8u);
  for (size_t first = 0; first < ways.size(); ++first)
    for (size_t second = 0; second < ways.size(); ++second) {
      if (first == second || (first + second) % 2 != size_t(GetParam())) continue;
      SCOPED_TRACE(ways[first].mode.toText() + ", then " + ways[second].mode.toText());
      ASSERT_NO_FATAL_FAILURE(tryPair(ways[first], ways[second]));
    }
}

INSTANTIATE_TEST_SUITE_P(Soak, SlowStarts, testing::Values(Between::Delay, Between::OtherMessage),
                         [](const auto& info) { return names[int(info.param)]; });
}  // namespace
