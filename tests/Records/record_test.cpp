/*
 * Checks the record trees that hold the game's state: how plain tables become typed records, how
 * children and lists are replaced, merged and detached, and which time stamps a change leaves.
 * Plain data uses prefixed keys such as m_nItemId, while a record's own methods take the bare name
 * ItemId, so both forms appear side by side. PlayerTree supplies a filled tree and stampedBy(),
 * which moves the clock, runs a change and lists the members stamped by it. The last tests cover
 * quick paths, which find a record deep in the tree by its name alone.
 */
#include "Records/Record.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

#include "Records/RecordSchema.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "tests/support/files.h"

namespace {

using Texts = std::vector<std::string>;

Ref<Table> item(int id, int count = 1) { return table({{"m_nItemId", id}, {"m_nItemCount", count}}); }

// Keys come out in the table's own order and as text, so a numeric key 1 reads "1".
Texts keysOf(const Table& list) {
  Texts keys;
  for (const auto& [key, value] : list) keys.push_back(key.toText());
  return keys;
}

// Turns a refusal into its message, so that tables of cases can compare exact texts. Work that is
// not refused gives "no error", which then fails the comparison. Other exceptions pass through.
std::string errorOf(const std::function<void()>& work) {
  try {
    work();
  } catch (const ScriptError& error) {
    return error.what();
  }
  return "no error";
}

/// A player's tree as a login leaves it, ten seconds ago.
class PlayerTree : public testing::Test {
 protected:
  // root_ is initialised before this body runs, so the tree's first stamps are ten seconds old
  // when a test begins.
  PlayerTree() { Clock::advance(10); }

  /// The stamps that the work leaves, in the order of their names.
  Texts stampedBy(const std::function<void()>& work) {
    // Stamp times are compared by whole seconds, so each call needs a second of its own. Without
    // this step, stamps of the previous call would be counted again.
    Clock::advance(1);
    work();
    // The root is nobody's member and would not turn up in the classes' lists, so its key is added
    // by hand.
    Texts keys{"PlayerInfo"};
    for (const RecordClass& one : recordSchema().classes)
      for (const RecordMember* member : one.stamped) keys.push_back(member->key);
    // What remains are the keys whose stamp bears the present second. They are looked up in root_,
    // so the work must leave root_ in place.
    std::erase_if(keys, [&](const std::string& key) {
      const Record::Stamp* stamp = root_->stamp(key);
      return !stamp || stamp->time != static_cast<double>(Clock::seconds());
    });
    std::ranges::sort(keys);
    return keys;
  }

  // The data covers the cases that the tests need: a filled and an empty equipment slot, a bag
  // list kept by index and a task list keyed by task id, so that the tasks are found under 501 and
  // 502.
  Ref<Record> root_ = Record::create(
      "PlayerInfo",
      table({{"m_tPlayerInfoBase",
              table({{"m_nPlayerId", 7}, {"m_sPlayerName", "Ann"}, {"m_nPlayerGold", 100}})},
             {"m_tPlayerAttribute", table({{"m_tPlayerAttributebase", table({{"m_nAttack", 10}})}})},
             {"m_tPlayerEquipment", table({{"m_tGun", item(1)}, {"m_tHelmet", table()}})},
             {"m_tPlayerPack", table({{"m_tArmPacklist", list({item(11), item(12), item(13)})}})},
             {"m_tPlayerTask", table({{"m_tPlayerTaskInfoList", list({table({{"m_nTaskId", 501}}),
                                                                      table({{"m_nTaskId", 502}})})}})}}));
};

}  // namespace

TEST(Record, HoldsWhatItsClassDeclares) {
  // Undeclared entries, here m_nOther and the numeric key 7, are dropped without an error, which
  // leaves 2 of the 4. The name looks like a number but has to stay text.
  auto item = Record::create(
      "ItemBase", table({{"m_nItemId", 5}, {"m_sItemName", "-123456789"}, {"m_nOther", 1}, {7, "x"}}));
  EXPECT_EQ(item->getRecordName(), "ItemBase");
  EXPECT_EQ(item->get("ItemId"), Value(5));
  EXPECT_EQ(item->get("ItemName"), Value("-123456789"));
  EXPECT_TRUE(item->get("ItemCount").isNil());
  EXPECT_EQ(item->count(), 2);
}

TEST(Record, RefusesWhatItsClassDoesNotDeclare) {
  auto item = Record::create("ItemBase");
  auto pack = Record::create("PlayerPack");
  // The cases share both records. Record methods want the bare name, so m_nItemId is refused by
  // set(), while access in the manner of a table wants the prefixed name. Merging is refused for a
  // list, a list's bad element is named by its index, and the bag lists can be read through
  // getPreListValue() only.
  struct {
    std::function<void()> work;
    std::string text;
  } cases[] = {
      {[&] { item->get("DataIndex"); }, "ItemBase:get <<sKey[value=DataIndex,type=string] is not define>>"},
      {[&] { item->set("m_nItemId", 1); },
       "ItemBase:set <<sKey[value=m_nItemId,type=string] is not define>>"},
      {[&] { item->set("ItemCount", "5"); }, "ItemCount: <<tData[value=5,type=string] need number>>"},
      {[&] { (*item)["m_nDataIndex"]; }, "ItemBase has no field 'm_nDataIndex'"},
      {[&] { Value(item).table().set("m_nDataIndex", 1); }, "ItemBase has no field 'm_nDataIndex'"},
      {[&] { Record::create("ItemBasis"); }, "no record class is called 'ItemBasis'"},
      {[&] { Record::create("PlayerToTem")->get("X"); },
       "PlayerToTem:get <<sKey[value=X,type=string] is not define>>"},
      {[&] { item->insertList("ItemId", list()); },
       "ItemBase:insertList <<sKeyIn[value=ItemId,type=string] is not tablelist>>"},
      {[&] { item->set("GetGuild", list({table()}), true); },
       "ItemBase:set <<sNewType[value=setCover,type=string] cannot setCover>>"},
      {[&] { item->set("GetGuild", list({5})); }, "GetGuild[1]: <<DataIn[value=5,type=number] need table>>"},
      {[&] { pack->get("ArmPacklist"); }, "type is pretablelist,need use getPreListValue()"},
      {[&] { pack->getPreListValue("ArmPacklist", 1); }, "tTmpData[1] is nil"},
      {[&] { pack->replaceData("ArmPacklist", "2", table()); },
       "PlayerPack:replaceData <<sKeyValue[value=2,type=string] need number>>"},
  };
  for (const auto& one : cases) EXPECT_EQ(errorOf(one.work), one.text);
}

TEST(Record, KeepsDataOfAnotherTypeWhileArgumentsAreNotChecked) {
  // Only data handed over at creation gets this leniency: a text given to set() for a number is
  // refused even without the debug switch.
  auto item = Record::create("ItemBase", table({{"m_nItemId", "5"}}));
  EXPECT_EQ(item->get("ItemId"), Value("5"));
}

TEST(Record, RefusesDataOfAnotherTypeWhileArgumentsAreChecked) {
  // The switch has to be on before the record is created. The same data as in the test above then
  // throws.
  putFile("debug.conf", "{\"ForcePrint\": \"true\"}");
  EXPECT_THROW(Record::create("ItemBase", table({{"m_nItemId", "5"}})), ScriptError);
}

TEST(Record, DerivedClassesHoldTheMembersOfTheirBases) {
  // The derived class answers for Attack as well as for Level, while its base knows nothing of
  // Level.
  auto level = Record::create("ItemLevelUpInfo", table({{"m_nLevel", 3}, {"m_nAttack", 9}}));
  EXPECT_EQ(level->get("Attack"), Value(9));
  EXPECT_THROW(Record::create("AttributeBase")->get("Level"), ScriptError);
  // A member added to or taken from one of these classes changes the number here. A class may also
  // have none, as PlayerToTem shows.
  struct {
    const char* name;
    size_t members;
  } cases[] = {
      {"PlayerInfo", 56}, {"ItemArm", 50}, {"ItemGemstone", 33}, {"PlayerArmPart", 51}, {"PlayerToTem", 0}};
  for (auto [name, members] : cases)
    EXPECT_EQ(recordSchema().classByName.find(name)->members.size(), members) << name;
}

TEST_F(PlayerTree, BuildsChildrenAndLeavesOutEmptyOnes) {
  Record* gun = root_->child("PlayerEquipment")->child("Gun");
  EXPECT_EQ(gun->getRecordName(), "Gun");
  EXPECT_EQ(gun->getParentNode(), root_->child("PlayerEquipment"));
  // An empty table makes no child, so an empty slot and a child that the data never mentioned both
  // read as null.
  EXPECT_EQ(root_->child("PlayerEquipment")->child("Helmet"), nullptr);
  EXPECT_EQ(root_->child("PlayerMail"), nullptr);
}

TEST_F(PlayerTree, CoverKeepsWhatTheNewDataLacks) {
  // The flag starts as true so that the merge below can show that false counts as a given value
  // and is not taken for an absent one.
  root_->child("PlayerInfoBase")->set("IsFriend", true);
  root_->set("PlayerInfoBase", table({{"m_sPlayerName", "Bea"}, {"m_bIsFriend", false}}), true);
  Record* base = root_->child("PlayerInfoBase");
  EXPECT_EQ(base->get("PlayerName"), Value("Bea"));
  EXPECT_EQ(base->get("IsFriend"), Value(false));
  EXPECT_EQ(base->get("PlayerId"), Value(7));
  // Without the third argument the child is replaced, not merged: only the id 8 is left, and the
  // name and gold are gone.
  root_->set("PlayerInfoBase", table({{"m_nPlayerId", 8}}));
  EXPECT_EQ(root_->child("PlayerInfoBase")->count(), 1);

  // An empty child or list in the data is given: it removes the current one.
  root_->set("PlayerEquipment", table({{"m_tGun", table()}, {"m_tBelt", item(2)}}), true);
  // The gun went because an empty table was given for it, and the belt was added.
  EXPECT_EQ(keysOf(*root_->child("PlayerEquipment")), Texts{"m_tBelt"});
  root_->set("PlayerTask", table({{"m_nPlayerCurTaskId", 1}}), true);
  // The merged data did not mention the list, so both tasks are still there.
  EXPECT_EQ(getListByQuick(root_.get(), "PlayerTaskInfoList")->count(), 2);
}

TEST_F(PlayerTree, SetInMakesTheChildThatIsMissing) {
  root_->setIn("PlayerInfoBaseExtend", "RaidsVolume", 3);
  // Holding a reference makes the next check meaningful: the second setIn() has to write into the
  // same record and not build a new one.
  Ref<Record> extend = root_->child("PlayerInfoBaseExtend");
  root_->setIn("PlayerInfoBaseExtend", "KeyCount", 4);
  EXPECT_EQ(root_->child("PlayerInfoBaseExtend"), extend.get());
  EXPECT_EQ(keysOf(*extend), (Texts{"m_nRaidsVolume", "m_nKeyCount"}));
  EXPECT_THROW(root_->setIn("PlayerMail", "KeyCount", 4), ScriptError);
  EXPECT_THROW(root_->setIn("PlayerInfoBattle", "PlayerAllSkillList", 4), ScriptError);
}

TEST_F(PlayerTree, WhatLeavesTheTreeIsDetached) {
  // These references keep the two records alive after they leave the tree, so that their state can
  // still be examined.
  Ref<Record> base = root_->child("PlayerInfoBase");
  Ref<Record> task = Record::from((*getListByQuick(root_.get(), "PlayerTaskInfoList"))[501]);
  root_->set("PlayerInfoBase", table());
  // Key 77 is not in the list and is passed over, while 501 is removed. Key 502 stays where it is,
  // since a keyed list does not renumber.
  root_->child("PlayerTask")->removeData("PlayerTaskInfoList", {501, 77});
  EXPECT_EQ(root_->child("PlayerInfoBase"), nullptr);
  EXPECT_EQ(keysOf(*getListByQuick(root_.get(), "PlayerTaskInfoList")), Texts{"502"});
  // Changes to detached records must no longer reach the old tree's stamps.
  EXPECT_EQ(stampedBy([&] {
              base->set("PlayerGold", 5);
              task->set("TaskId", 5);
            }),
            Texts{});
  // The detached record keeps stamps of its own.
  EXPECT_TRUE(base->stamp("PlayerInfoBase"));

  Ref<Record> gun = root_->child("PlayerEquipment")->child("Gun");
  // A child does not keep its parent alive: with the root gone the equipment is freed although the
  // gun is still held. The gun's parent then reads null instead of pointing at freed memory, and
  // the gun can still be written.
  Weak<Record> equipment = root_->child("PlayerEquipment");
  root_ = nullptr;
  EXPECT_FALSE(equipment);
  EXPECT_EQ(gun->getParentNode(), nullptr);
  gun->set("ItemCount", 2);
  EXPECT_EQ(gun->get("ItemCount"), Value(2));
}

TEST_F(PlayerTree, PlainCopiesShareNothingWithTheTree) {
  // The names passed to copy() are left out. The gun was the only child, as the empty helmet was
  // never built, so nothing remains.
  auto copy = root_->child("PlayerEquipment")->copy({"Gun"});
  EXPECT_TRUE(copy->empty());
  const Value tasks = root_->child("PlayerTask")->getWithOutCrypt("PlayerTaskInfoList");
  // The elements are plain tables and not records, and writing to one leaves the tree's task at
  // 501.
  EXPECT_EQ(Record::from(tasks[501]), nullptr);
  tasks[501].table().set("m_nTaskId", 1);
  EXPECT_EQ((*getListByQuick(root_.get(), "PlayerTaskInfoList"))[501]["m_nTaskId"], Value(501));
  EXPECT_TRUE(root_->getWithOutCrypt("PlayerMail").isNil());
}

TEST(RecordList, KeptByIndexGrowsAtItsEnd) {
  auto pack = Record::create("PlayerPack");
  // Keys given to a list kept by index serve only as an order: 4, 9 and 20 become 1, 2 and 3, so
  // the item with id 1 comes first.
  pack->set("PlayerPacklist", table({{9, item(2)}, {4, item(1)}, {20, item(3)}}));
  Table& list = pack->get("PlayerPacklist").table();
  EXPECT_EQ(list[1]["m_nItemId"], Value(1));
  EXPECT_EQ(keysOf(list), (Texts{"1", "2", "3"}));

  // Removal leaves a gap at 1 with 2 and 3 in place. Insertion does not fill it but goes on after
  // the highest key, so the new items land at 4 and 5, and the result lists those places in the
  // order of the input.
  pack->removeData("PlayerPacklist", {1});
  auto places = pack->insertList("PlayerPacklist", ::list({item(4), item(5)}));
  EXPECT_EQ((*places)[1], Value(4));
  EXPECT_EQ((*places)[2], Value(5));
  // Closing the gap moves 2 to 5 down to 1 to 4 and keeps their order: id 2 is now first and id 5
  // last.
  pack->reSortList("PlayerPacklist");
  EXPECT_EQ(keysOf(list), (Texts{"1", "2", "3", "4"}));
  EXPECT_EQ(list[1]["m_nItemId"], Value(2));
  EXPECT_EQ(list[4]["m_nItemId"], Value(5));

  pack->insertList("PlayerPacklist", nullptr);
  EXPECT_EQ(list.count(), 4);
  // An empty list is not kept as an empty table; the member reads nil afterwards.
  pack->set("PlayerPacklist", table());
  EXPECT_TRUE(pack->get("PlayerPacklist").isNil());
}

TEST(RecordList, KeyedHoldsOneElementAKey) {
  auto arm = Record::create("ItemArm");
  auto level = [](int number, int attack) { return table({{"m_nLevel", number}, {"m_nAttack", attack}}); };
  // The level is the key here. Two of the three elements have level 5, so two entries remain and
  // the later one, with attack 3, wins.
  arm->set("ItemLevelUpList", list({level(5, 1), level(1, 2), level(5, 3)}));
  Table& levels = arm->get("ItemLevelUpList").table();
  EXPECT_EQ(levels.count(), 2);
  EXPECT_EQ(levels[5]["m_nAttack"], Value(3));
  // Inserting under a key that exists replaces the element, and the result names the key that was
  // used.
  EXPECT_EQ((*arm->insertList("ItemLevelUpList", list({level(1, 4)})))[1], Value(1));
  EXPECT_EQ(levels[1]["m_nAttack"], Value(4));

  // The element goes under the key passed in, 9, although its own level is 2. Passing null for the
  // same key removes it again.
  arm->replaceData("ItemLevelUpList", 9, level(2, 6));
  EXPECT_EQ(Record::from(levels[9])->getParentNode(), arm.get());
  arm->replaceData("ItemLevelUpList", 9, nullptr);
  EXPECT_EQ(levels.count(), 2);
  // Closing gaps would change keys that carry meaning, so a keyed list refuses it.
  EXPECT_THROW(arm->reSortList("ItemLevelUpList"), ScriptError);

  // A list with a bad element changes nothing.
  EXPECT_THROW(arm->set("ItemLevelUpList", list({level(7, 7), table({{"m_nAttack", 1}})})), ScriptError);
  // The good element of level 7 came before the bad one, yet it was not taken over, and levels 5
  // and 1 are still there.
  EXPECT_EQ(arm->get("ItemLevelUpList").table().count(), 2);
}

TEST_F(PlayerTree, BagElementsAreReadAsCopies) {
  Record* pack = root_->child("PlayerPack");
  // Without an index the call returns the live list, so later changes to the bag show through tab.
  // With an index it builds a new record from the element on each call.
  const Value tab = pack->getPreListValue("ArmPacklist");
  tab[2].table().set("m_bIsStronger", true);  // a plain element keeps whatever is put into it
  const Value one = pack->getPreListValue("ArmPacklist", 2), other = pack->getPreListValue("ArmPacklist", 2);
  // The copy is built from declared members only, so the extra flag does not come along.
  EXPECT_FALSE(one.table().has("m_bIsStronger"));
  EXPECT_EQ(Record::from(one)->getRecordName(), "ArmPacklist");
  // Writing to the copy already stamps the list and what stands above it, though the stored
  // element stays as it was until replaceData() puts the copy back.
  EXPECT_EQ(stampedBy([&] { Record::from(one)->set("ItemCount", 9); }),
            (Texts{"ArmPacklist", "PlayerInfo", "PlayerPack"}));
  EXPECT_EQ(other["m_nItemCount"], Value(1));
  EXPECT_EQ(tab[2]["m_nItemCount"], Value(1));
  EXPECT_THROW(pack->getPreListValue("ArmPacklist", "2"), ScriptError);

  // This is how a changed copy gets into the bag: the count in tab goes from 1 to 9. The data is
  // taken over and not linked, so setting the copy to 10 afterwards does not reach the bag.
  pack->replaceData("ArmPacklist", 2, &one.table());
  EXPECT_EQ(tab[2]["m_nItemCount"], Value(9));
  Record::from(one)->set("ItemCount", 10);
  EXPECT_EQ(tab[2]["m_nItemCount"], Value(9));
}

TEST_F(PlayerTree, StampsTheChangedMemberAndWhatStandsAboveIt) {
  Record* root = root_.get();
  Record* pack = root->child("PlayerPack");
  // The cases run in order on one tree and build on each other: removing index 1 opens the gap
  // that the next case closes, and growing the consortia list needs the one set before it. A
  // change inside a member without a stamp marks the nearest stamped members above it. Inserting
  // nothing still stamps, while removing an unknown key or closing no gaps does not.
  struct {
    const char* change;
    std::function<void()> work;
    Texts stamped;
  } cases[] = {
      {"a plain member",
       [&] { root->child("PlayerInfoBase")->set("PlayerGold", 1); },
       {"PlayerInfo", "PlayerInfoBase"}},
      {"a child without stamp",
       [&] { getByQuick(root, "PlayerAttributebase")->set("Attack", 1); },
       {"PlayerAttribute", "PlayerInfo"}},
      {"inside a slot",
       [&] { getByQuick(root, "Gun")->set("ItemRank", 1); },
       {"Gun", "PlayerEquipment", "PlayerInfo"}},
      {"inside a list element",
       [&] { Record::from((*getListByQuick(root, "PlayerTaskInfoList"))[501])->set("TaskId", 1); },
       {"PlayerInfo", "PlayerTask"}},
      {"an unstamped list",
       [&] {
         // This list has no stamp of its own, so only the root shows the change.
         root->set("ChgGunInfoList", list({table({{"m_nDataIndex", 1}})}));
       },
       {"PlayerInfo"}},
      {"a whole child",
       [&] {
         // Building a new PlayerAttribute also stamps SpecilBuffList, a stamped member inside it.
         // Removing the child, as the next case does, stamps only the child and the root.
         root->set("PlayerAttribute", table({{"m_tPlayerAttributebase", table()}}));
       },
       {"PlayerAttribute", "PlayerInfo", "SpecilBuffList"}},
      {"a removed child", [&] { root->set("PlayerAttribute", nil); }, {"PlayerAttribute", "PlayerInfo"}},
      {"nothing inserted",
       [&] { pack->insertList("ArmPacklist", nullptr); },
       {"ArmPacklist", "PlayerInfo", "PlayerPack"}},
      {"nothing removed", [&] { pack->removeData("ArmPacklist", {99}); }, {}},
      {"no gaps closed", [&] { pack->reSortList("ArmPacklist"); }, {}},
      {"removed", [&] { pack->removeData("ArmPacklist", {1}); }, {"ArmPacklist", "PlayerInfo", "PlayerPack"}},
      {"gaps closed", [&] { pack->reSortList("ArmPacklist"); }, {"ArmPacklist", "PlayerInfo", "PlayerPack"}},
      {"replaced",
       [&] { pack->replaceData("OtherPacklist", 1, item(1)); },
       {"OtherPacklist", "PlayerInfo", "PlayerPack"}},
      {"reading",
       [&] {
         // Neither a full copy nor a copied bag element may count as a change.
         root->copy();
         pack->getPreListValue("ArmPacklist", 1);
       },
       {}},
      // Records built with their holder leave stamps of their own, those in a list that is set do not.
      {"a list set",
       [&] {
         // PlayerConsortia is built anew here, so its stamped members appear even without data.
         // The element's own members, such as MemberList, show up only in the next case, which
         // inserts into the existing list.
         root->set("PlayerConsortia", table({{"m_tConsortiaList", list({table()})}}));
       },
       {"ConsortiaBOSSAllChallenge", "ConsortiaInfo", "ConsortiaList", "PlayerConsortia", "PlayerInfo"}},
      {"a list grown",
       [&] { root->child("PlayerConsortia")->insertList("ConsortiaList", list({table()})); },
       {"ApprovalList", "ConsortiaBOSSRelevant", "ConsortiaList", "DonateList", "MemberList",
        "PlayerConsortia", "PlayerInfo", "TechnologyList"}},
  };
  for (const auto& one : cases) EXPECT_EQ(stampedBy(one.work), one.stamped) << one.change;
  EXPECT_EQ(root->getRecordTime(), root->stamp("PlayerInfo")->time);
}

TEST(RecordStamps, OfANewTreeCoverAllItsStampedMembers) {
  // The key m_tX is not declared and is dropped, but it makes the table non-empty, so
  // PlayerAttribute is built and SpecilBuffList gets its stamp.
  auto root = Record::create("PlayerInfo", table({{"m_tPlayerAttribute", table({{"m_tX", 1}})}}));
  const double now = static_cast<double>(Clock::seconds());
  for (const char* key : {"PlayerInfo", "PlayerMail", "PlayerToTem", "PlayerAttribute", "SpecilBuffList"}) {
    ASSERT_TRUE(root->stamp(key)) << key;
    EXPECT_EQ(root->stamp(key)->time, now);
    // One clock reading serves the whole new tree, so no member looks newer than another.
    EXPECT_EQ(root->stamp(key)->clock, root->stamp("PlayerInfo")->clock);
  }
  // ArmPacklist belongs to PlayerPack, which this data does not build, and ChgGunInfoList is not a
  // stamped member.
  for (const char* key : {"ChgGunInfoList", "ArmPacklist", "ItemBase"}) EXPECT_FALSE(root->stamp(key)) << key;

  // Removing a child that is already absent still renews its stamp. The clock value rises although
  // the test does not move the time, so it orders changes within one second.
  const double before = root->stamp("PlayerMail")->clock;
  root->set("PlayerMail", nil);
  EXPECT_GT(root->stamp("PlayerMail")->clock, before);
  EXPECT_FALSE(Record::create("PlayerToTem")->hasStamps());
}

TEST(QuickPath, LeadsDownFromThePlayerOrAListElement) {
  // Each row gives the chain that must stand above its names. MemberList, for one, has to come out
  // as PlayerInfo.PlayerConsortia.ConsortiaInfo.MemberList. In the last row nothing stands above:
  // such a path is its top class with no steps.
  struct {
    std::string above;
    Texts names;
  } cases[] = {
      {"PlayerInfo.",
       {"PlayerInfoBase", "PlayerInfoBaseExtend", "PlayerAttribute", "PlayerConsortia", "PlayerDevil",
        "PlayerVipPrivileges", "PlayerSmithy", "PlayerTD", "PlayerArena", "PlayerArenaCrossServers",
        "PlayerTask", "PlayerUpGradeList", "PlayerFriend", "PlayerDecomposeList", "ChgGunInfoList",
        "ContrastFriend"}},
      {"PlayerInfo.PlayerAttribute.", {"PlayerAttributebase", "PlayerAttributeProvisionalConsortia"}},
      {"PlayerInfo.PlayerConsortia.", {"ConsortiaInfo", "ConsortiaBOSSAllChallenge", "ConsortiaList"}},
      {"PlayerInfo.PlayerConsortia.ConsortiaInfo.",
       {"ConsortiaBOSSRelevant", "CurConsortiaBOSS", "MemberList", "ApprovalList"}},
      {"PlayerInfo.PlayerDevil.",
       {"PlayerDevilInfo", "PlayerExchange", "PlayerDamageOneRank", "PlayerDamageALLRank",
        "PlayerDamageRewardRank"}},
      {"PlayerInfo.PlayerActivities.",
       {"ActivityShareBliss", "ActivityOpenServiceList", "ActivitySupplementaryMobility", "ActivityShareCost",
        "ActivityShare", "ActivityMonthCard", "ActivityDescList", "ActivityContact"}},
      {"PlayerInfo.PlayerPay.", {"ProductPayList", "ProductPayOrderList"}},
      {"PlayerInfo.PlayerTask.", {"PlayerTaskInfoList"}},
      {"PlayerInfo.PlayerSmithy.", {"PlayerInlayList"}},
      {"PlayerInfo.PlayerEquipment.", {"Gun"}},
      {"PlayerInfo.PlayerInfoBaseExtend.", {"SkillBookList", "ExperienceList"}},
      {"PlayerInfo.PlayerChgGun.", {"CurGunInfo", "GunInfoList"}},
      {"PlayerInfo.PlayerInfoBattle.", {"PlayerAllSkillList"}},
      {"PlayerInfo.PlayerFriend.", {"Friendlist", "FriendInvitelist"}},
      {"ChgGunInfo.", {"AttributeGun"}},
      {"", {"PlayerInfo", "ChgGunInfo", "SkillInfo", "PlayerFriendInfo"}},
  };
  for (const auto& [above, names] : cases) {
    for (const auto& name : names) {
      const QuickPath& path = *recordSchema().pathByName.find(name);
      // The chain starts with the class at the top and takes one key per step, which includes the
      // target itself.
      std::string chain = path.top->name;
      for (const auto* step : path.steps) chain += "." + step->key;
      EXPECT_EQ(chain, above + name);
    }
  }
}

TEST_F(PlayerTree, QuickPathsReachRecordsFromAnyRecordOnTheWay) {
  Record* root = root_.get();
  Record* equipment = root->child("PlayerEquipment");
  EXPECT_EQ(getByQuick(root, "PlayerInfo"), root);
  EXPECT_EQ(getByQuick(root, "Gun"), equipment->child("Gun"));
  // The search may start halfway down, as long as the start lies on the path to the name.
  EXPECT_EQ(getByQuick(equipment, "Gun"), equipment->child("Gun"));
  EXPECT_EQ(getByQuick(root, "PlayerDevilInfo"), nullptr);
  // A record that is absent anywhere on the way gives null, and so does a null start. Only misuse
  // throws: an unknown name, a list asked for as a record, or a start that is not on the path,
  // such as the gun for PlayerInfoBase.
  EXPECT_EQ(getByQuick(root, "PlayerDamageRewardRank"), nullptr);
  EXPECT_EQ(getByQuick(nullptr, "Gun"), nullptr);
  EXPECT_THROW(getByQuick(root, "Gunn"), ScriptError);
  EXPECT_THROW(getByQuick(root, "PlayerTaskInfoList"), ScriptError);
  EXPECT_THROW(getByQuick(equipment->child("Gun"), "PlayerInfoBase"), ScriptError);
}
