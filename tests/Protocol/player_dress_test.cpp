/*
 * Turns dress codes, small JSON texts, into looks and compares each look as one text. The helpers
 * build a code, pass it through formatDressed, hand the table to getPlayerDress and flatten the
 * result, so one comparison covers the body, the pieces and their order. Other tests log a player
 * in first, because the calls without pieces read the look from GlobalData. What is set there
 * decides the outcome, so the order of steps within such a test matters.
 */
#include "Global/State/BattleMode.h"
#include "Protocol/Player/PlayerDress.h"

#include <gtest/gtest.h>

#include "Battle/BattleDefine.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/State/GlobalDefine.h"
#include "core/registry.h"
#include "platform/io/json.h"
#include "tests/support/controller.h"
#include "tests/support/player.h"

namespace {

namespace Sex = GlobalDefine::RoleSex;
namespace Dress = GlobalDefine::DressedType;

// The texts are pasted in unescaped, so they must not hold quotes, and more has to bring its own
// leading comma. piece(7, "g", ",\"gun_index\":6") gives
// [{"dressedType":7,"dressedAni":"g","gun_index":6}].
std::string piece(int type, const std::string& animation, const std::string& more = "") {
  return R"([{"dressedType":)" + std::to_string(type) + R"(,"dressedAni":")" + animation + "\"" + more + "}]";
}
std::string part(const std::string& name) { return R"(,"dressedPart":")" + name + "\""; }

const std::string gun = piece(Dress::GUNDRESSED, "ani_ui_gun005", part("gun") + R"(,"gun_index":"5")");
const std::string helmet = piece(Dress::HELMETDRESSED, "ani_ui_helmet1", part("head"));
// The %s is filled with boy or girl when the look is made, so one code serves both sexes.
const std::string gene = piece(Dress::GENEPARTDRESSED, "ani_ui_%s_ear", part("ear"));
const std::string geneGirl = piece(Dress::GENEPARTDRESSED_GIRL, "ani_ui_%s_tail", part("tail"));
// This code and the outfit name no part: they replace the body instead of adding an entry to the
// list of pieces.
const std::string geneBody = piece(Dress::GENEALLDRESSED, "ani_chara_%s005_playerinfo");
const std::string outfit = piece(Dress::WHOLEOUTFIT, "ani_chara_%s009_playerinfo");

// The result is null when there are no codes at all, which getPlayerDress accepts.
Ref<Table> dressed(const std::vector<std::string>& codes) {
  return PlayerProcess::formatDressed(listOf(codes)->items()).dressed;
}

/// "body: part=animation ..."
std::string shown(const PlayerLook& look) {
  // The order of dressedList is kept, so the expectations also fix it: gun first, then head, then
  // genes.
  std::string text = look.body + ":";
  for (const DressPart& one : look.dressedList) text += " " + one.sDressPart + "=" + one.sDressAni;
  return text;
}
// The table from dressed is a temporary that lives until the end of the full expression, so the
// raw pointer stays valid throughout the call.
std::string look(LookKind kind, const std::vector<std::string>& codes, int sex) {
  return shown(PlayerProcess::getPlayerDress(kind, dressed(codes).get(), sex));
}

}  // namespace

TEST(PlayerDress, PiecesMakeALook) {
  // A look without a gun piece still gets gun 001. A battle look turns ani_ui_gun005 into
  // ani_gun_gun005, but leaves the helmet's ani_ui_helmet1 as it is.
  const std::string plain = " gun=ani_gun_gun001", own = " gun=ani_gun_gun005";
  struct {
    std::vector<std::string> codes;
    std::string boy, girl;
  } cases[] = {
      {{""}, "ani_chara_boy001:" + plain, "ani_chara_girl001:" + plain},
      {{gun, helmet},
       "ani_chara_boy001:" + own + " head=ani_ui_helmet1",
       "ani_chara_girl001:" + own + " head=ani_ui_helmet1"},
      // Genes of one sex hide those of both.
      {{gene, geneGirl, geneBody},
       "ani_chara_boy005:" + plain + " ear=ani_boy_ear",
       "ani_chara_girl005:" + plain + " tail=ani_girl_tail"},
      // An outfit hides the genes, not the other pieces.
      {{gene, geneBody, outfit, helmet},
       "ani_chara_boy009:" + plain + " head=ani_ui_helmet1",
       "ani_chara_girl009:" + plain + " head=ani_ui_helmet1"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(look(LookKind::Battle, c.codes, Sex::MALE), c.boy);
    EXPECT_EQ(look(LookKind::Battle, c.codes, Sex::FEMALE), c.girl);
  }
  // The UI keeps the names as they were sent. For battle the body loses _playerinfo and the gene
  // loses ui_, so ani_ui_%s_ear becomes ani_boy_ear there and ani_ui_boy_ear here.
  EXPECT_EQ(look(LookKind::UI, {gun, gene, geneBody}, Sex::MALE),
            "ani_chara_boy005_playerinfo: gun=ani_ui_gun005 ear=ani_ui_boy_ear");
}

TEST(PlayerDress, GunsHaveAttributes) {
  // The rows have to be loaded before getGunInfo is called, since they supply each attribute that
  // a code leaves out.
  BattleUtil::updateGunFeatures(
      parseJson(
          R"([{"id":1},{"id":5,"shootSpeed":7,"shootRange":400,"hurtAddition":10000,"ammunitionNum":30}])"),
      "t");
  // A code's own numbers win over the row of gun 5, whether written as numbers or as text. Hurt is
  // divided by 100, so 10000 becomes 100 and "7400" becomes 74. Text that is no number, and an
  // ammunition of zero, fall back to the row: "x" gives speed 7 and "0" gives 30.
  struct {
    const char* more;
    double speed, range, hurt, ammunition;
  } cases[] = {
      {"", 7, 400, 100, 30},
      {R"(,"shootSpeed":"9","shootRange":500,"hurtAddition":"7400","ammunitionNum":"40")", 9, 500, 74, 40},
      {R"(,"shootSpeed":"x","ammunitionNum":"0")", 7, 400, 100, 30},
  };
  for (const auto& c : cases) {
    auto found =
        PlayerProcess::getGunInfo(piece(Dress::GUNDRESSED, "g", R"(,"gun_index":"5")" + std::string(c.more)));
    // ASSERT ends the test here, because the next line dereferences gunInfo.
    ASSERT_TRUE(found && found->gunInfo);
    const PlayerGunInfo& info = *found->gunInfo;
    EXPECT_EQ(found->gunIndex, 5);
    EXPECT_EQ(std::tuple(info.shootSpeed, info.shootRange, info.hurtAddition, info.ammunitionNum),
              std::tuple(c.speed, c.range, c.hurt, c.ammunition));
  }
  EXPECT_FALSE(PlayerProcess::getGunInfo(helmet));
  // Gun 6 has no row: the code is still recognised as a gun, but its gunInfo stays empty. A helmet
  // gives no result at all.
  EXPECT_FALSE(PlayerProcess::getGunInfo(piece(Dress::GUNDRESSED, "g", R"(,"gun_index":6)"))->gunInfo);
  EXPECT_EQ(PlayerProcess::getPlayerDress(LookKind::Battle, nullptr, Sex::MALE).gunIndex, 1);
}

TEST(PlayerDress, HandGlowWingsAndMount) {
  auto lookOf = [](const std::string& code) {
    return PlayerProcess::getPlayerDress(LookKind::UI, dressed({code}).get(), Sex::MALE);
  };
  // The values are JSON texts, so the flag is tried both as a number and as a quoted string. The
  // first pair is spelled out because the element type is deduced from it.
  for (auto [value, glows] : {std::pair("1", true), {"\"1\"", true}, {"0", false}, {"\"0\"", false}})
    EXPECT_EQ(
        lookOf(piece(Dress::GUNDRESSED, "g", R"(,"showHandEffect":)" + std::string(value))).showHandEffect,
        glows);
  // Only ^ separates wings; what follows & stays part of its wing.
  EXPECT_EQ(lookOf(piece(Dress::WING, "a&1,2,3^b")).wings, (std::vector<std::string>{"a&1,2,3", "b"}));
  EXPECT_TRUE(lookOf(helmet).wings.empty());
  // In a vehicle the ^ separates the animation from its colour, three numbers with commas between
  // them. Without it the colour stays empty.
  const PlayerLook rider = lookOf(piece(Dress::VEHICLE, "ani_mount_mount003_1^250,251,252"));
  EXPECT_EQ(rider.vehicle, "ani_mount_mount003_1");
  EXPECT_EQ(rider.vehicleColor, (Color{250, 251, 252}));
  EXPECT_FALSE(lookOf(piece(Dress::VEHICLE, "m")).vehicleColor);
}

TEST(PlayerDress, DamagedCodesOfOtherPlayersAreHarmless) {
  // Each entry breaks another assumption: incomplete JSON, a wrong outer type, members of wrong
  // types, separators with nothing between them, format signs other than one %s, a number beyond
  // the range of int, and very deep nesting. The good gun and helmet come last, so they are
  // reached only if reading goes on after the damaged ones.
  const std::vector<std::string> codes = {
      "{",
      "5",
      "null",
      "[5,\"x\",null,[[]],{}]",
      R"({"dressedType":7})",
      R"([{"dressedType":{"a":1},"dressedAni":[]}])",
      R"([{"dressedType":9,"dressedAni":{}},{"dressedType":8,"dressedAni":5,"dressedPart":true}])",
      piece(Dress::VEHICLE, "^,,,^"),
      piece(Dress::GENEPARTDRESSED, "%s%s%n%d", part("x")),
      piece(Dress::GUNDRESSED, "g", R"(,"gun_index":"1e300")"),
      std::string(100000, '['),
      gun,
      helmet};
  for (LookKind kind : {LookKind::UI, LookKind::Battle}) {
    // Sex 99 is neither of the two known values, so only the helmet, which doesn't depend on sex,
    // is looked for.
    const std::string text = look(kind, codes, 99);
    EXPECT_NE(text.find("head=ani_ui_helmet1"), std::string::npos) << text;
  }
  // Other clients send the pieces themselves, not their codes.
  const Ref<Table> pieces = table({{"m_tGunDressed", 5},
                                   {"m_tWholeOutfit", table({{"m_sDressAni", true}})},
                                   {"m_tGeneDressed", list({5, table()})},
                                   {"m_tWingDressed", table()}});
  // The results are dropped: the point is that both calls return although members have the wrong
  // types or are empty.
  PlayerProcess::getPlayerDress(LookKind::Battle, pieces.get(), Sex::MALE);
  PlayerProcess::getSpecialDress(LookKind::Battle, pieces.get(), Sex::MALE);
}

TEST(PlayerDress, TheLastGunOfTheCodesCounts) {
  // This code names no part, yet the entry below still has "gun". Its index is a number here, but
  // the table keeps it as text, while gunIndex is an integer.
  const std::string second = piece(Dress::GUNDRESSED, "ani_ui_gun001", R"(,"gun_index":62)");
  const auto codes = PlayerProcess::formatDressed(listOf(std::vector{gun, second})->items());
  EXPECT_EQ(codes.gunIndex, 62);
  EXPECT_EQ(codes.dressed->get("m_tGunDressed")["m_sDressPart"], "gun");
  EXPECT_EQ(codes.dressed->get("m_tGunDressed")["m_sGun_index"], "62");
  EXPECT_FALSE(PlayerProcess::formatDressed({}).dressed);
}

TEST(PlayerDress, ThePlayersOwnLook) {
  // This must come before logIn: with no player there is only the default boy with gun 001.
  EXPECT_EQ(shown(PlayerProcess::getPlayerDress(LookKind::UI)),
            "ani_chara_boy001_playerinfo: gun=ani_ui_gun001");
  logIn({{"vsAnimationIndexCode", listOf(std::vector{gun, gene, outfit})}});
  EXPECT_EQ(shown(PlayerProcess::getPlayerDress(LookKind::Battle)), "ani_chara_girl009: gun=ani_gun_gun005");
  EXPECT_EQ(PlayerProcess::getPlayerGunIndex(), 5);
  // With the outfit switched off, the gene it was hiding appears and the body goes back from 009
  // to 001.
  GlobalData.m_bNotShowWholeOutfit = true;
  EXPECT_EQ(shown(PlayerProcess::getPlayerDress(LookKind::Battle)),
            "ani_chara_girl001: gun=ani_gun_gun005 ear=ani_girl_ear");
}

TEST(PlayerDress, OtherPiecesAreLaidOverTheOwnLook) {
  logIn({{"vsAnimationIndexCode", listOf(std::vector{gun, helmet, gene})}});
  auto with = [](const std::vector<std::string>& codes) {
    return shown(PlayerProcess::getPlayerDressWithChgDress(LookKind::UI, listOf(codes)->items()));
  };
  const std::string body = "ani_chara_girl001_playerinfo:", own = " gun=ani_ui_gun005 head=ani_ui_helmet1";
  // A helmet laid over the look doesn't replace the one already worn, whereas a gun does, as the
  // case with "new" shows.
  EXPECT_EQ(with({piece(Dress::HELMETDRESSED, "other", part("head"))}), body + own + " ear=ani_ui_girl_ear");
  EXPECT_EQ(with({outfit}), "ani_chara_girl009_playerinfo:" + own);
  // The girl's gene replaces the worn ear even though the gene for both sexes is laid over as
  // well.
  EXPECT_EQ(with({geneGirl, gene, geneBody}),
            "ani_chara_girl005_playerinfo:" + own + " tail=ani_ui_girl_tail");
  EXPECT_EQ(with({piece(Dress::GUNDRESSED, "new", part("gun"))}),
            body + " gun=new head=ani_ui_helmet1 ear=ani_ui_girl_ear");
  EXPECT_EQ(with({}), body + own + " ear=ani_ui_girl_ear");

  // The first battle sets its own gun, body and earmark. Only the helmet remains of what the
  // player wears.
  EXPECT_EQ(shown(PlayerProcess::getFirstBattleDress()),
            "ani_chara_girl005: gun=ani_gun_gun034 head=ani_ui_helmet1 earmark=ani_girl_earmark003");
  // The special look drops the outfit for body 005 and an earmark but keeps the helmet. No gun was
  // given, so it is gun 001.
  EXPECT_EQ(
      shown(PlayerProcess::getSpecialDress(LookKind::Battle, dressed({helmet, outfit}).get(), Sex::MALE)),
      "ani_chara_boy005: gun=ani_gun_gun001 head=ani_ui_helmet1 earmark=ani_boy_earmark003");
}

TEST(PlayerDress, TheFirstBattleHasAGunOfItsOwn) {
  // The mode replaces the default gun: with no pieces the index is 62 instead of 1, and the
  // animation has its battle name even in a UI look.
  const auto battle = NotingController::start(BattleMode::BT_MODE_NEW);
  const PlayerLook soldier = PlayerProcess::getPlayerDress(LookKind::UI, nullptr, Sex::MALE);
  EXPECT_EQ(soldier.dressedList[0].sDressAni, "ani_gun_gun022");
  EXPECT_EQ(soldier.gunIndex, 62);
}
