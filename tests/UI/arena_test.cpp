// Both arenas, played with fingers against the practice server.
#include "Battle/Player/PvPPlayer.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Records/Record.h"
#include "UI/Arena/ArenaLists.h"
#include "UI/Arena/CrossServersLists.h"
#include "UI/Arena/WndArena.h"
#include "UI/Arena/WndArenaCrossServers.h"
#include "UI/Arena/WndArenaMain.h"
#include "UI/Arena/WndHistoryBest.h"
#include "UI/PopUp.h"
#include "core/random.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/Growth.h"
#include "tests/support/finger.h"
#include "tests/support/guest.h"
#include "tests/support/mail.h"
#include "tests/support/windows.h"

namespace {
using namespace ProtocolDefine;

// Adds this file's windows to the list that the walk over all windows uses; a window without an
// entry isn't walked over. WndHistoryBest gets figures here because it shows what its caller hands
// it.
ON_LOAD(addWindows({{"WndArenaMain", WndArenaMain::onOpenWnd},
                    {"WndArena", WndArena::onOpenWndArena},
                    {"WndBattleRecord", WndBattleRecord::onOpenWndBattleRecord},
                    {"WndRankingList", WndRankingList::onOpenWndRankingList},
                    {"WndHistoryBest", [] { WndHistoryBest::open()->setDataInfoWnd(120, 97, 46); }},
                    {"WndArenaCrossServers", WndArenaCrossServers::onOpenWnd},
                    {"WndArenaCrossServersRanking", WndArenaCrossServersRanking::onOpenWnd},
                    {"WndArenaCrossServersWinningAward", WndArenaCrossServersWinningAward::onOpenWnd}});)

constexpr const char *challenge = "btnChallenge_CellCompetitor",
                     *crossChallenge = "btnTiaozhan_CellArenaCrossServersRodeoPlayer";

// Level 30 by default lies above the 25 at which the cross-server arena opens, so both arenas can
// be entered.
struct Gladiator : Finger {
  explicit Gladiator(int level = 30) : Finger(level) {}

  void openArena() {
    tapMenu("Arena");
    tap("btnArena_WndArenaMain");
  }
  void openCrossArena() {
    tapMenu("Arena");
    tap("btnTiaozhan_WndArenaMain");
  }
  /// From a card's button through the duel back to the town.
  void duel(const char* button, size_t card, End how, const std::string& resultPicture = "") {
    // Pop-ups close by themselves while nobody attends, so none can hold up the duel. The flag
    // goes off again before the town, where the tests want to see the windows that appear.
    PopUp::unattended = true;
    tap(button, card);
    ASSERT_TRUE(awaitBattle());
    end(how);
    // An outcome that already leads to the town has no result window to picture or leave.
    if (awaitResult() != Outcomes::town) {
      run(1);
      if (!resultPicture.empty()) picture(resultPicture);
      PopUp::unattended = false;
      ASSERT_TRUE(backToTown());
    }
    PopUp::unattended = false;
    run(2);
  }
  // Reads the server's record, not what the client shows. A field that was never written counts as
  // 0.
  int has(const char* field) { return role()[field].integerOr(0); }
  // stoi takes the leading digits and throws on a text without any, so a label that is still empty
  // ends the test.
  static int number(std::string_view element, size_t which = 0) { return std::stoi(textOf(element, which)); }
  // The labels share a pattern: "txtVictory" becomes "txtVictoryNum_WndArenaCrossServers".
  static int cross(const std::string& figure) { return number(figure + "Num_WndArenaCrossServers"); }
};

TEST(Arena, AWinTakesTheOpponentsPlaceAndPays) {
  Gladiator player;
  EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewArena").truthy());
  player.tapMenu("Arena");
  player.picture("arena_hub");
  player.tap("btnArena_WndArenaMain");
  player.picture("arena");
  // Both ranks are read before the duel, since the win changes them. A smaller number is a better
  // rank.
  const int before = player.number("labelRanking_WndArena"),
            his = player.number("labelRanking_CellCompetitor");
  const int diamonds = ThePlayer::diamonds();
  const std::string name = player.textOf("ttfName_CellCompetitor");
  ASSERT_LT(his, before);
  EXPECT_FALSE(WndArena::getChallengePos().isNil());

  player.duel(challenge, 0, End::Won, "arena_result");
  player.picture("arena_best");
  // The window shows the rank held until now as the old best.
  EXPECT_EQ(player.number("labelHistoryRandking_WndHistoryBest"), before);
  player.tap("btnSure_WndHistoryBest");
  player.picture("arena_cooling");
  EXPECT_EQ(player.textOf("ttfChallengeCount_WndArena"), "9/10");
  // Each place gained pays two diamonds: a rise from 120 to 97 is 23 places and pays 46.
  EXPECT_EQ(ThePlayer::diamonds(), diamonds + 2 * (before - his));
  EXPECT_EQ(player.has("nHonor"), 40);

  // After a new login the rank and the record can only come from the server, so this proves that
  // the win was stored there.
  player.logInAgain();
  player.openArena();
  EXPECT_EQ(player.number("labelRanking_WndArena"), his);
  player.tap("btnBattleRecord_WndArena");
  player.picture("arena_records");
  EXPECT_EQ(player.textOf("ttfName_CellBattleRecord"), name);
  EXPECT_EQ(player.number("ttfUpValue_CellBattleRecord"), before - his);
  player.tap("CellBattleRecord");
  player.picture("arena_rival");
  EXPECT_TRUE(player.shows("WndPlayerInformation"));
}

TEST(Arena, TheFirstFightIsEasierAndTheRedDotComesBackWithTheNextTry) {
  Gladiator player;
  // The same card is fought twice and lost both times. The rival's attack in the first fight must
  // stay below half of that in the second.
  double attacks[2];
  for (double& attack : attacks) {
    player.openArena();
    PopUp::unattended = true;
    player.tap(challenge, 2);
    ASSERT_TRUE(player.awaitBattle());
    // The rival exists only during the battle, so his attack is read before it is ended.
    attack = PvPPlayer::current()->getPro(PRO_ATT);
    player.end(End::Dead);
    player.awaitResult();
    ASSERT_TRUE(player.backToTown());
    PopUp::unattended = false;
    player.run(2);
    player.closeWindows();
    // The try just spent starts the cool-down, so the dot is off at first. After 200 more seconds
    // it has to be back without a new login.
    EXPECT_FALSE(GlobalData.m_tIsNew->get("bNewArena").truthy());
    player.run(200);
    EXPECT_TRUE(GlobalData.m_tIsNew->get("bNewArena").truthy()) << "the cool-down is over";
  }
  EXPECT_LT(attacks[0], attacks[1] / 2);
}

TEST(Arena, ADefeatKeepsTheRankAndTheCooldownCanBeBought) {
  Gladiator player;
  player.openArena();
  const int rank = player.number("labelRanking_WndArena"), diamonds = ThePlayer::diamonds();
  player.duel(challenge, 2, End::Dead);
  EXPECT_FALSE(WndHistoryBest::isExist());
  EXPECT_EQ(player.number("labelRanking_WndArena"), rank);
  // While the cool-down runs, opponents can't be changed, and a tap on a card asks whether to buy
  // it off. Declining sends nothing, so the one request is still that of the duel.
  EXPECT_FALSE(player.shows("btnChangeChallenge_WndArena"));
  player.tap(challenge);
  player.decline();
  EXPECT_EQ(player.server.received(ARENA_BeginArena).size(), 1u);

  player.tap("btnBuyChallenge_WndArena");
  player.agree();
  // Ending the cool-down costs 10 diamonds and makes the cards ready for a challenge again.
  EXPECT_EQ(ThePlayer::diamonds(), diamonds - 10);
  EXPECT_TRUE(player.shows("ani_btnChallenge_CellCompetitor"));
  // Meanwhile the next one on the ladder has beaten him.
  Table& ladder = player.server.visitorOf(player.role())->shared("ladder");
  // The ladder is indexed by rank. The neighbour's entry is saved first because the next line
  // overwrites it: at rank 120, the entry from 121 moves up and the player's goes down to 121.
  const Value next = ladder[rank + 1];
  ladder.set(rank + 1, ladder[rank]);
  ladder.set(rank, next);
  for (int taps = 0; taps < 2; ++taps) player.tap("btnChangeChallenge_WndArena");
  EXPECT_EQ(player.server.received(ARENA_ChangePlayer).size(), 1u) << "the second tap falls into the wait";
  // The client learns of the lost place with the new opponents.
  EXPECT_EQ(player.number("labelRanking_WndArena"), rank + 1);
  // Leaving a duel spends a try just as losing does: the defeat left 9 of 10, this one 8.
  player.duel(challenge, 0, End::Quit);
  EXPECT_EQ(player.textOf("ttfChallengeCount_WndArena"), "8/10");
  EXPECT_FALSE(player.shows("ani_btnChallenge_CellCompetitor"));
  player.run(200);
  EXPECT_TRUE(player.shows("ani_btnChallenge_CellCompetitor")) << "the cool-down has ended";
}

TEST(Arena, TheTopListStandsInForTheWindowAndRanksArePaidOnceADay) {
  Gladiator player;
  player.openArena();
  player.tap("btnRankingList_WndArena");
  player.picture("arena_top");
  // The list hides the arena instead of lying over it. The back button brings the arena back,
  // while the close button further down ends both.
  EXPECT_FALSE(player.shows("WndArena"));
  player.tap("conBackBtn");
  player.tap("btnRankingList_WndArena");
  // The second visit to the list needs no new request for the rules, as the first answer is kept.
  EXPECT_EQ(player.server.received(RULE_GetDirectionsInfo).size(), 1u);
  player.tap("conCloseBtn");
  EXPECT_FALSE(WndArena::isExist());

  // Taken before the day passes, so the difference is the rank's pay alone.
  const int gold = ThePlayer::gold();
  player.passDays(1);
  player.openArena();
  takeMail(player);
  // Another login on the same day must not pay again: honor stays at 200 and gold at 8000 more.
  player.logInAgain();
  EXPECT_EQ(player.has("nHonor"), 200);
  EXPECT_EQ(ThePlayer::gold(), gold + 8000);
}

TEST(Arena, ShortListsLeaveNoOldCards) {
  Gladiator player;
  player.openArena();
  // One opponent comes back where several cards were filled. The first card stays, and the second
  // has to be emptied rather than keep its old rival.
  player.server.setReply(ARENA_ChangePlayerOk,
                         table({{"vnRodeoId", list({7})}, {"vnAnimationIndexCount", list({999})}}));
  player.tap("btnChangeChallenge_WndArena");
  EXPECT_TRUE(player.shows(challenge));
  EXPECT_EQ(player.textOf("conCompetitorTwo_WndArena"), "");
}

TEST(Arena, TheCloseButtonFliesOutAndATapOutsideClosesAtOnce) {
  Gladiator player;
  player.openArena();
  // A tap outside removes the window within the call, without any time passing.
  WndArena::instance()->onClickOut();
  EXPECT_FALSE(WndArena::isExist());
  player.run(1);
  player.openArena();
  // The element is tapped directly so that the moment right after it can be looked at: the window
  // is still there and flies out during the next half second.
  WndArena::instance()->root().getChildElement("conCloseBtn")->tap();
  EXPECT_TRUE(WndArena::isExist());
  player.run(0.5);
  EXPECT_FALSE(WndArena::isExist());
}

TEST(Arena, HonorAndFeatsBuyTheGoodsOfTheirShops) {
  Gladiator player;
  // Sets the currency to 310 and buys the first goods for 300, which leaves 10. The item is
  // counted before and after, so one that was already owned doesn't disturb the check.
  const auto buyFirstGoods = [&](const char* shopButton, const char* currency, int item) {
    const int owned = Bag::countOf(player.role(), item);
    player.role().set(currency, 310);
    player.tap(shopButton);
    player.tap("btnBuy_CellShopGoods");
    player.agree();
    EXPECT_EQ(player.has(currency), 10);
    EXPECT_EQ(Bag::countOf(player.role(), item), owned + 1);
    // The colon and the space belong to the search, so that balances such as 310 or 100 don't pass
    // for 10.
    EXPECT_NE(player.textOf("txtBalance_WndAllShop").find("：10 "), std::string::npos);
    player.closeWindows();
  };
  player.openArena();
  buyFirstGoods("btnExchangeRewards_WndArena", "nHonor", 8013);
  player.openCrossArena();
  buyFirstGoods("btnShop_WndArenaCrossServers", "nFeats", 8014);
}

// Runs the same duel at several levels, with a player equipped as a veteran of that level.
class EqualRival : public testing::TestWithParam<int> {};

TEST_P(EqualRival, GivesAndTakesRealDamage) {
  Fight play([](Table& role) {
    role.set("nPlayerLevel", GetParam());
    Growth::makeVeteran(role);
  });
  ASSERT_TRUE(play.enter("arena"));
  // Seeded after entering, so that the fight itself draws the same numbers in every run.
  Random::seed(2);
  play.fight();
  // Life as a share of its maximum makes one limit fit all levels. The fight must last over 5
  // seconds, cost the player more than a tenth and leave the rival less than three tenths.
  const auto life = [](const Actor* fighter) {
    return fighter->getPro(PRO_HP) / fighter->getPro(PRO_MAX_HP);
  };
  EXPECT_GT(world().clock, 5);
  EXPECT_LT(life(world().role), 0.9);
  EXPECT_LT(life(world().pvpRole), 0.3);
}
INSTANTIATE_TEST_SUITE_P(Arena, EqualRival, testing::Values(7, 14, 21, 30));

TEST(CrossArena, ItOpensAtItsLevel) {
  // Level 10 is below the 25 that the button names, so tapping it must open nothing.
  Gladiator player(10);
  player.openCrossArena();
  EXPECT_EQ(player.textOf("txtTiaozhanCount_WndArenaMain"), "25级开启");
  EXPECT_FALSE(WndArenaCrossServers::isExist());
}

TEST(CrossArena, AStreakEarnsAPackThatIsClaimedOnce) {
  Gladiator player;
  player.openCrossArena();
  // Two wins make a streak of 2 and leave 3 tries, which the checks below read from the window.
  for (int wins = 0; wins < 2; ++wins) player.duel(crossChallenge, 0, End::Won);
  player.picture("cross");
  EXPECT_EQ(player.cross("txtVictory"), 2);
  EXPECT_EQ(player.cross("txtChallenge"), 3);
  EXPECT_GT(player.cross("txtIntegral"), 0);
  EXPECT_TRUE(player.shows("conYitiaozhan_CellArenaCrossServersRodeoPlayer"));
  // Quitting breaks the streak, yet the pack earned by it can still be claimed below.
  player.duel(crossChallenge, 0, End::Quit);
  EXPECT_EQ(player.cross("txtVictory"), 0);

  // Read after the duels, which pay feats too, so that the 30 at the end are those of the pack.
  const int feats = player.has("nFeats");
  EXPECT_GT(feats, 0);
  player.tap("btnGiftBag_WndArenaCrossServers");
  player.picture("cross_packs");
  player.tap("btnReceive_CellArenaCrossServersWinningAward");
  EXPECT_EQ(player.textOf("conStatus_CellArenaCrossServersWinningAward"), "已领取");
  // The claim must be known to the server: after a new login the pack offers no button.
  player.logInAgain();
  player.openCrossArena();
  player.tap("btnGiftBag_WndArenaCrossServers");
  EXPECT_FALSE(player.shows("btnReceive_CellArenaCrossServersWinningAward"));
  EXPECT_EQ(player.has("nFeats"), feats + 30);
}

TEST(CrossArena, TriesAndRefreshesAreBoughtWhenTheyRunOut) {
  Gladiator player;
  player.openCrossArena();
  // Uses up the free refreshes, after which another button sells new ones.
  for (int refreshes = 0; refreshes < 3; ++refreshes) player.tap("btnRefresh_WndArenaCrossServers");
  player.tap("btnAddRefresh_WndArenaCrossServers");
  player.agree();
  EXPECT_EQ(player.cross("txtRefresh"), 5);

  // The tries are taken on the server alone, so the client still sends its challenge and offers a
  // purchase only after the refusal. The one try bought is all there is, also after the next
  // login.
  Battles::addTries(player.role(), "crossarena", -5);  // the client doesn't know: the server refuses
  player.tap(crossChallenge);
  player.agree();
  EXPECT_EQ(player.cross("txtChallenge"), 1);
  player.logInAgain();
  player.openCrossArena();
  EXPECT_EQ(player.cross("txtChallenge"), 1);
  EXPECT_EQ(player.cross("txtRefresh"), 5);
}

TEST(CrossArena, TheSeasonsEndPaysTheRankAndClosesItForAWhile) {
  Gladiator player;
  player.openCrossArena();
  // The score is set on the server and puts the player first, so the list can be checked against
  // known figures.
  player.role()["crossarena"].table().set("score", 5000);
  player.tap("btnBillboard_WndArenaCrossServers");
  player.run(1);
  player.picture("cross_ranking");
  EXPECT_EQ(player.textOf("ttfCurRank_WndArenaCrossServersRanking"), "我的排名：1");
  EXPECT_EQ(player.textOf("ttfConbatValue_CellTabConArenaCrossServersRanking"), "5000");
  player.closeWindows();

  // Just past seven days the season is over and the arena shut. A tenth of a day later the next
  // one runs, with points back at 0 and the old rank's 2000 feats in the mail.
  player.passDays(7.01);
  player.openCrossArena();
  EXPECT_FALSE(WndArenaCrossServers::isExist());
  player.closeWindows();
  player.passDays(0.1);
  player.openCrossArena();
  EXPECT_EQ(player.cross("txtIntegral"), 0);
  takeMail(player);
  EXPECT_EQ(player.has("nFeats"), 2000);
}

TEST(CrossArena, AReplyWithoutDataKeepsOpponentsPointsAndRank) {
  Gladiator player;
  player.openCrossArena();
  const std::string first = player.textOf("txtName_CellArenaCrossServersRodeoPlayer");
  // The score of 77 must be ignored because bHasData is false, while the streak of 4 is taken
  // over.
  player.server.setReply(
      ARENA_GetChallengeListOk,
      table({{"bHasData", false}, {"nScore", 77}, {"nStraight", 4}, {"vnPlayerIds", list()}}));
  player.tap("conBackBtn");
  player.tap("btnTiaozhan_WndArenaMain");
  // The client names the four opponents it already shows, so an answer without data can leave them
  // in place.
  EXPECT_EQ(player.server.received(ARENA_GetChallengeList).back()->get("vnPlayerId").table().length(), 4);
  EXPECT_EQ(player.textOf("txtName_CellArenaCrossServersRodeoPlayer"), first);
  EXPECT_EQ(player.cross("txtIntegral"), 0);
  EXPECT_EQ(player.cross("txtVictory"), 4);
}

TEST(CrossArena, ItsRankFollowsWhatOthersWinAndLose) {
  Gladiator player;
  player.openCrossArena();
  const int rank = player.cross("txtRanking");
  Guest bert(player.server, "bert", 30);
  // With 9999 points the guest passes the player, who drops one rank; with 0 he falls back and the
  // rank returns. The window is reopened each time to get the new figure.
  for (const auto& [hisScore, now] : {std::pair(9999, rank + 1), {0, rank}}) {
    bert.role().set("crossarena", table({{"score", hisScore}}));
    player.closeWindows();
    player.openCrossArena();
    EXPECT_EQ(player.cross("txtRanking"), now);
  }
}

TEST(CrossArena, AChallengeAnsweredAfterTheWindowHasClosedIsFought) {
  Gladiator player;
  player.openCrossArena();
  // Tapped directly, so that the window closes before the answer to the challenge arrives. The
  // battle has to start all the same.
  WndArenaCrossServers::instance()->root().getChildElement(crossChallenge)->tap();
  WndArenaCrossServers::dealOutSide(OutSide::close);
  player.run(3);
  EXPECT_TRUE(GlobalFunc::isSceneRunning("SceneBattle")) << "its try is spent";
}

TEST(CrossArena, WithoutPacksTheStreakLinesAreDrawnAllTheSame) {
  Gladiator player;
  player.openCrossArena();
  player.server.setReply(ARENA_GetStraightPackListOk, table({{"vnPackId", list()}, {"sTipMessages", "无"}}));
  player.tap("btnGiftBag_WndArenaCrossServers");
  EXPECT_EQ(player.textOf("ttfStreakTip_WndArenaCrossServersWinningAward"), "无");
}

TEST(CrossArena, ARankGetsItsFirstBandAndOneWithoutABandIsLeftOut) {
  Gladiator player;
  player.openCrossArena();
  // The bands are 2 to 2 and 1 to 5. Rank 1 fits the second alone, rank 2 fits both and takes the
  // first, and rank 9 fits none, so two rows remain.
  player.server.setReply(ARENA_GetChallengeTopListOk,
                         table({{"vnRank", list({1, 2, 9})},
                                {"vnRankleast", list({2, 1})},
                                {"vnRankmax", list({2, 5})},
                                {"vsRewardDetail", list({"7@a@x||8@b@1@2@c@item/item_gold.png@3", ""})}}));
  player.tap("btnBillboard_WndArenaCrossServers");
  const Value rows =
      WndArenaCrossServers::season()->child("ArenaCrossServersResultRanking")->get("RankingList");
  ASSERT_EQ(rows.table().length(), 2);
  EXPECT_TRUE(rows[1]["m_tAwardItemList"].isNil());
  // Rank 2 has two awards, split at the double bar. The first has too few fields and so gets no
  // item rank; the last field of the second is its count, 3.
  EXPECT_TRUE(rows[2]["m_tAwardItemList"][1]["m_nItemRank"].isNil());
  EXPECT_EQ(rows[2]["m_tAwardItemList"][2]["m_nItemCount"], 3);
}
}  // namespace
