// Roles that were saved with items, pets and skills that the game doesn't have any more.
#include "server/Unknown.h"

#include <set>

#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/Growth.h"
#include "server/handlers/Mail.h"
#include "tests/support/files.h"
#include "tests/support/finger.h"

namespace {
// The gun is the one the role must be given when its own is unknown; the gem goes into a hole and
// the material into a mail.
constexpr int gun = 9001, gem = 7001, material = 6004;

/// Gives all that the role owns ids which the game doesn't know, or those that it had before.
void renumber(Table& role, bool isGone) {
  // Going, 9001 becomes 1009001; coming back, 1009001 % 1000000 is 9001 again. An id below a
  // million passes the way back unchanged, so things received in the meantime keep theirs.
  constexpr int beyond = 1'000'000;
  const auto idFrom = [&](int id) { return isGone ? id + beyond : id % beyond; };
  const auto renumberAll = [&](const Value& rows) {
    for (const Value& row : rows.itemsOrNone()) row.table().set("id", idFrom(row["id"].integer()));
  };
  // The parts set aside are renumbered too, since that is where the things are when their ids
  // become known again.
  for (const char* part : {"bag", "worn", "pets", "skills", "unknownItems", "unknownPets", "unknownSkills"})
    renumberAll(role[part]);
  for (const Value& mail : role["mailbox"]["mails"].itemsOrNone()) renumberAll(mail["items"]);
  for (const auto& [hole, id] : role["gems"].table()) role["gems"].table().set(hole, idFrom(id.integer()));
  // Outfits are keyed by their id, so the keys themselves have to change. The old table is held
  // here while a new one is filled.
  const Value outfits = role["outfits"];
  role.set("outfits", table());
  for (const auto& [id, isActive] : outfits.table())
    role["outfits"].table().set(std::to_string(idFrom(id.toNumber().integer())), isActive);
}

/// All that has a level, in whatever place it is.
std::multiset<std::string> raised(const Table& role) {
  // A multiset, so that two equal rows count as two and a lost or doubled one is noticed.
  std::multiset<std::string> all;
  for (const char* part : {"bag", "worn", "pets", "skills"})
    for (const Value& row : role[part].itemsOrNone())
      if (row.table().has("level")) {
        // Copied by way of text, as removing the slot from the row itself would change the role.
        // The slot is left out because a thing may return to another place.
        const Value copy = parseJson(toJson(row));
        copy.table().remove("slot");
        all.insert(toJson(copy));
      }
  return all;
}

TEST(Unknown, IsSetAsideWhenRolesAreLoaded) {
  putFile("old.json", R"({"accounts": {}, "roles": [{"bag": [{"id": 3101}, {"id": 3001}], "worn": []}]})");
  // Loading alone must sort out the unknown 3101; the test doesn't call setAside.
  const Memory memory("old.json");
  EXPECT_EQ(toJson(memory.roles()[1]["bag"]), R"([{"id":3001}])");
  EXPECT_EQ(toJson(memory.roles()[1]["unknownItems"]), R"([{"id":3101}])");
}

TEST(Unknown, WhatHasLeftTheGameLocksNobodyOutAndComesBackWithIt) {
  Finger player([](Table& role) {
    role.set("nPlayerLevel", 45);
    Growth::makeVeteran(role);
  });
  Table& role = player.role();
  role.set("gems", table({{"0_0", gem}}));
  Mail::send(role, {"", "", "", list({table({{"id", material}, {"count", 3}})})});
  const int gems = Bag::countOf(role, gem), materials = Bag::countOf(role, material);
  // Taken while everything still has its real id, as the measure for what must be there in the
  // end.
  const auto before = raised(role);

  // Now everything the role owns is unknown, down to the gun in its hand, and it must still be
  // able to log in and enter a stage.
  renumber(role, true);
  Unknown::setAside(role);
  player.logInAgain();
  ASSERT_TRUE(player.isInTown()) << player.state();
  EXPECT_EQ(role["worn"][1]["id"], Value(gun)) << "he is given one";
  ASSERT_TRUE(player.enterStage(1001)) << player.state();
  player.end(End::Quit);

  renumber(role, false);
  Unknown::setAside(role);
  // The second call must change nothing: repeated returns would show in the counts below.
  Unknown::setAside(role);
  player.logInAgain();
  EXPECT_EQ(raised(role), before);
  // The gem comes back into the bag and not into its hole, hence one more than before. The 3 of
  // the material, which had been in the mail, are in the bag as well.
  EXPECT_EQ(Bag::countOf(role, gem), gems + 1);
  EXPECT_EQ(Bag::countOf(role, material), materials + 3);
}
}  // namespace
