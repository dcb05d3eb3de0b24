// An impatient player on a phone's line presses the way into a battle, and then the way into another one or
// the same again. Replies are late, overtaken by other messages, refusals, or lost with the connection. He
// fights the battle that the server has begun, and has paid for no other.
#include <gtest/gtest.h>

#include "Battle/World/World.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Protocol/MessageSchema.h"
#include "UI/Common/WndShowTip.h"
#include "UI/PopUp.h"
#include "server/Starts.h"
#include "tests/support/walker.h"

namespace {
using namespace ProtocolDefine;

/// What becomes of the first start. `TooLate`: its reply comes when the loading tip has given up, and the
/// player has closed the windows.
enum class Trouble { Late, Overtaken, TooLate, Refused, RequestLost, ReplyLost };
constexpr const char* names[] = {"Late", "Overtaken", "TooLate", "Refused", "RequestLost", "ReplyLost"};
constexpr int shares = 2;  // of the ways; they run side by side
#ifdef __SANITIZE_ADDRESS__
constexpr int played = shares / 2;  // all of them take minutes here
#else
constexpr int played = shares;
#endif

constexpr int diamonds = 20'000, fullStamina = 1000;  // more than comes back with time

void makeReady(Table& role) {
  role.set("nPlayerLevel", 40);
  role.set("nPlayerTickets", diamonds);
  role.set("nMobility", fullStamina);
  role.set("nConsortiaId", 1);
  for (const char* mine : {"101", "102"}) Roles::part(role, "mines").set(mine, true);  // a held one follows
}

class SlowStarts : public testing::TestWithParam<std::tuple<Trouble, int>> {
 protected:
  using Left = std::map<std::string, double>;
  struct Way {
    MessageId start;
    std::string button;
    Walker::Keys keys;
    Value mode;  // as the server calls it
    Left left;   // once it has been paid for
  };

  // ---- the ways

  /// Every button that begins a battle, found by pressing everything while the server refuses each start.
  void findWays() {
    refuseStarts("不行");
    player.server.refuse(CONSORTIA_ExitConsortia, "不行");  // its battles need a member
    player.walk(0, 1,
                {[this](HXUIElement& button) {
                   player.server.forgetReceived();
                   Driver::tap(Driver::middleOf(button));
                   player.run(0.8);
                   for (const auto& [request, fields] : std::vector(player.server.received()))
                     if (answeringOf(request).beginsBattle) noteWay(request, button.getName(), *fields);
                 },
                 [this] { rest(); }});
    refuseStarts("");
  }
  void refuseStarts(std::string_view text) {
    for (const MessageFormat& request : ProtocolCToS::all())
      if (answeringOf(request.id).beginsBattle) player.server.refuse(request.id, text);
  }
  /// A copy of the role begins the battle and tells what that costs.
  void noteWay(MessageId start, const std::string& button, const Table& fields) {
    if (std::ranges::any_of(ways, [&](const Way& way) { return way.start == start && way.button == button; }))
      return;
    Visitor twin{player.server, -1, player.player, 1, Starts::copyOf(player.role())};
    answeringOf(start).handler(twin, fields);
    ways.push_back({start, button, player.way(), twin.role->get("battle")["mode"], whatIsLeft(*twin.role)});
  }

  /// All tries and points are there again, and nothing cools down.
  void rest() {
    Table& role = player.role();
    for (const char* member : {"today", "battle"}) role.remove(member);
    role.set("nPlayerTickets", diamonds);
    role.set("nMobility", fullStamina);
    role.set("devilEnergy", 10);
    Roles::part(role, "starBattle").set("energy", 10);
    Roles::part(role, "devils").remove("readyAt");
    Roles::part(role, "arena").remove("fightsAt");
  }
  static Left whatIsLeft(Table& role) {
    Left left = {{"diamonds", role["nPlayerTickets"].number()},
                 {"stamina", role["nMobility"].number()},
                 {"energy", role["devilEnergy"].number()},
                 {"stars", role["starBattle"]["energy"].number()},
                 {"waits for devils", role["devils"]["readyAt"].truthy()},
                 {"waits for duels", role["arena"]["fightsAt"].truthy()}};
    for (const auto& [name, value] : Roles::today(role))
      if (name.text().starts_with("tries")) left[name.toText()] = value.number();
    return left;
  }

  // ---- the player

  /// Goes on from the last button of the way that shows.
  void press(const Way& way) {
    const std::span<const std::string> keys = way.keys;
    size_t from = keys.size();
    while (from > 0 && !player.follow(keys.subspan(from - 1, 1), 0.1)) --from;
    for (; from < keys.size() && player.isInTown(); ++from) {
      player.run(0.7);
      player.follow(keys.subspan(from, 1), 0.1);
    }
  }
  void tapOut() {
    for (int windows = 0; windows < 4 && player.isInTown() && Walker::topWindow(); ++windows) {
      for (const HXUIElement* button : buttonsOf(Walker::topWindow()->root()))
        if (leadsOut(*button)) {
          Driver::tap(Driver::middleOf(*button));
          break;
        }
      player.run(0.6);
    }
  }

  /// Taps the button that begins the battle. Gives whether the battle is still to be expected.
  bool meetTrouble(const Way& way) {
    constexpr double delays[] = {0.7, 2, 5};
    const std::span<const std::string> start = std::span(way.keys).last(1);
    switch (trouble) {
      case Trouble::Late:
      case Trouble::Overtaken:
        player.server.setDelay(delays[plays % std::size(delays)]);
        player.follow(start, 0.4);
        player.server.setDelay(0);
        if (trouble == Trouble::Overtaken) player.server.push(DEVIL_CheckDevilOk);
        return true;
      case Trouble::TooLate:
        player.server.setDelay(20);
        player.follow(start, 0.4);
        player.server.setDelay(0);
        player.run(16);
        return true;
      case Trouble::Refused:
        player.server.refuse(way.start, "不行");
        player.follow(start, 1);
        player.server.refuse(way.start, "");
        EXPECT_EQ(player.agree(), "不行");
        player.run(0.5);  // a button may rest for two seconds
        return false;
      case Trouble::RequestLost:
      case Trouble::ReplyLost: {
        player.server.forgetReceived();
        player.server.setSilent(trouble == Trouble::RequestLost);
        player.server.setDelay(2);
        player.follow(start, 0.4);
        const bool isStartLost = !player.server.received(way.start).empty();
        player.server.cut();
        player.server.setSilent(false);
        player.server.setDelay(0);
        player.run(0.6);
        EXPECT_EQ(player.agree(), LangMgr::get("TEXT_RECONNECT"));
        player.run(3);
        return !isStartLost;  // a list that is needed first is asked for again, and leads on
      }
    }
    return false;
  }

  void play(const Way& first, const Way& second) {
    rest();
    if (!player.isInTown()) player.logInAgain();
    player.leaveWindows();
    ASSERT_TRUE(player.follow(std::span(first.keys).first(first.keys.size() - 1), 1));
    const Way& fought = meetTrouble(first) ? first : second;
    if (&first != &second || trouble == Trouble::TooLate) tapOut();
    if (trouble != Trouble::TooLate) press(second);  // he has waited long enough
    ASSERT_TRUE(isFighting()) << player.state();
    const Value mode = player.role()["battle"]["mode"];
    EXPECT_EQ(mode, fought.mode);
    EXPECT_EQ(modes.try_emplace(world().mode(), mode).first->second, mode) << "the client plays another one";
    EXPECT_EQ(whatIsLeft(player.role()), fought.left);
  }
  /// Talks and boxes before the battle answer themselves.
  bool isFighting() {
    PopUp::unattended = true;
    for (int patience = 300; patience > 0 && !player.isInBattle(); --patience) player.run(0.1);
    PopUp::unattended = false;
    return player.isInBattle();
  }

  const Trouble trouble = std::get<0>(GetParam());
  Walker player{makeReady};
  std::vector<Way> ways;
  int plays = 0;
  std::map<int, Value> modes;  // the server's by the client's
};

TEST_P(SlowStarts, TwoByTwo) {
  findWays();
  for (const MessageFormat& request : ProtocolCToS::all())
    EXPECT_TRUE(!answeringOf(request.id).beginsBattle || std::ranges::count(ways, request.id, &Way::start))
        << request.name << " has no button";
  for (size_t first = std::get<1>(GetParam()); first < ways.size(); first += shares) {
    const bool isAgain = (++plays + int(trouble)) % 2;
    const Way& second = ways[(first + (isAgain ? 0 : 1 + int(trouble))) % ways.size()];
    SCOPED_TRACE(ways[first].button + ", then " + second.button);
    ASSERT_NO_FATAL_FAILURE(play(ways[first], second));
  }
}

INSTANTIATE_TEST_SUITE_P(Soak, SlowStarts,
                         testing::Combine(testing::Values(Trouble::Late, Trouble::Overtaken, Trouble::TooLate,
                                                          Trouble::Refused, Trouble::RequestLost,
                                                          Trouble::ReplyLost),
                                          testing::Range(0, played)),
                         [](const auto& info) {
                           return names[int(std::get<0>(info.param))] +
                                  std::to_string(std::get<1>(info.param));
                         });
}  // namespace
