/*
 * Checks that a record holds only declared fields, answers nil for one not yet set, and throws on
 * names or values that do not fit.
 */
#include "ClientData/Record.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "platform/clock.h"

TEST(Record, HoldsWhatItsClassDeclares) {
  auto item =
      Record::create("ItemBase", table({{"m_nItemId", 5}, {"m_sItemName", "-123456789"}, {"m_nOther", 1}}));
  EXPECT_EQ(item->get("ItemId"), Value(5));
  EXPECT_EQ(item->get("ItemName"), Value("-123456789"));
  EXPECT_TRUE(item->get("ItemCount").isNil());
  // The undeclared m_nOther was dropped without an error.
  EXPECT_EQ(item->count(), 2);
  EXPECT_THROW(item->get("ItemIdd"), ScriptError);
  EXPECT_THROW(item->set("DataIndex", 1), ScriptError);
  EXPECT_THROW(item->set("ItemCount", "5"), ScriptError);
  EXPECT_THROW((*item)["m_nItemIdd"], ScriptError);
  EXPECT_THROW(Record::create("ItemBas"), ScriptError);
}
