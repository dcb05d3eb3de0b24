/*
 * Checks calls by name, callbacks, references and the registries of names. Door adds up widths and
 * keeps who opened it last, so a test can see that a call arrived with its arguments, and IronDoor
 * adds nothing, so its calls must be found in the base.
 */
#include "core/callback.h"

#include <gtest/gtest.h>

#include "core/error.h"
#include "core/registry.h"

namespace {
class Door : public Object {
  SCP_CLASS(Door, Object)
 public:
  // A `by` that is left out arrives as nil and becomes "nobody". Widths add up: 3 and then 4 leave
  // 7.
  void open(int width, const Value& by) {
    width_ += width;
    by_ = by.isNil() ? "nobody" : by.text();
  }
  bool isOpen() const { return width_ > 0; }
  int width_ = 0;
  std::string by_;
};
SCP_METHODS(Door, open, isOpen)

class IronDoor : public Door {
  SCP_CLASS(IronDoor, Door)
};
SCP_METHODS(IronDoor)

int twice(int n) { return 2 * n; }
}  // namespace

TEST(Object, MethodsAreCalledByNameThroughTheBases) {
  auto door = make<IronDoor>();
  door->call("open", 3);
  EXPECT_EQ(door->by_, "nobody");
  door->call("open", 4, "Ann");
  EXPECT_EQ(door->width_, 7);
  EXPECT_EQ(door->by_, "Ann");
  EXPECT_THROW(door->call("close"), ScriptError);
  // Unlike `by`, the width is an int and can't be left out.
  EXPECT_THROW(door->call("open"), ScriptError);
}

TEST(Callback, ComparesByFunctionAndOwner) {
  auto a = make<Door>(), b = make<Door>();
  EXPECT_EQ(callback<&Door::isOpen>(a.get()), callback<&Door::isOpen>(a.get()));
  EXPECT_NE(callback<&Door::isOpen>(a.get()), callback<&Door::isOpen>(b.get()));
  EXPECT_NE(callback<&Door::isOpen>(a.get()), callback<&Door::open>(a.get()));
}

TEST(References, UsingNothingIsAScriptError) {
  Ref<Door> door = make<Door>();
  Weak<Door> seen = door;
  EXPECT_FALSE(seen->isOpen());
  // Drops the last owner, so the empty Ref and the Weak must both throw instead of reaching a dead
  // object.
  door = nullptr;
  EXPECT_THROW(door->isOpen(), ScriptError);
  EXPECT_THROW((*door).isOpen(), ScriptError);
  EXPECT_THROW(seen->isOpen(), ScriptError);
}

TEST(Callback, ADeadOwnerIsNeverCalledNorMistakenForANewOne) {
  auto door = make<Door>();
  Callback open = callback<&Door::open>(door.get());
  door = nullptr;
  // May get the very address that the first door had, so comparing addresses alone could take one
  // for the other.
  auto next = make<Door>();
  EXPECT_FALSE(open);
  EXPECT_TRUE(open(1).isNil());
  EXPECT_NE(open, callback<&Door::open>(next.get()));
}

TEST(NamedFunctions, ColonAndDotFindTheSame) {
  NamedFunctions::add("Maths:twice", callback<&twice>());
  EXPECT_EQ(NamedFunctions::find("Maths.twice")(4).integer(), 8);
  EXPECT_FALSE(NamedFunctions::find("Maths:thrice"));
}

TEST(Registries, RefuseASecondEntryOfOneName) {
  NamedFunctions::add("Once:only", callback([] { return 1; }));
  // Colon and dot make the same name, so this is refused and the first function stays.
  EXPECT_THROW(NamedFunctions::add("Once.only", callback([] { return 2; })), ScriptError);
  EXPECT_EQ(NamedFunctions::find("Once:only")(), Value(1));

  auto create = [] { return make<Object>(); };
  Factory<Object>::add("Once", create);
  EXPECT_THROW(Factory<Object>::add("Once", create), ScriptError);
}
