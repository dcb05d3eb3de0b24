// Things found by a name that comes from data: functions ("WndArena:getTeachPos") and classes
// ("BattleBoss1").
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/callback.h"
#include "core/error.h"

/// Registry of free functions. A name is "Module:function" or "Module.function"; both find the same entry.
namespace NamedFunctions {
/// Adds a function. A second one of the same name is an error. Most are added by OFFER, below.
void add(std::string_view name, Callback function);
/// Replaces the function of that name. Only tests call this, to listen in a module's place.
void replace(std::string_view name, Callback function);
/// Finds a function. Gives an unset callback when nothing bears the name.
Callback find(std::string_view name);
/// Gives the whole names of a module's functions: "Enter:arena", "Enter:devil" ... Only tests call this.
std::vector<std::string> offeredBy(std::string_view module);
}  // namespace NamedFunctions

/// Classes by name, one registry per base class: Factory<GameSprite>::create("CommonEnemy", ...).
template <class Base, class... A>
class Factory {
 public:
  using Create = Ref<Base> (*)(A...);
  static void add(std::string_view name, Create create) {
    if (!all().emplace(name, create).second) fail("there are two classes named " + std::string(name));
  }
  static bool has(std::string_view name) { return all().contains(name); }
  /// Makes an object of the class. Gives null when no class bears the name.
  static Ref<Base> create(std::string_view name, A... args) {
    auto found = all().find(name);
    return found == all().end() ? nullptr : found->second(args...);
  }

 private:
  static std::map<std::string, Create, std::less<>>& all() {
    static std::map<std::string, Create, std::less<>> entries;
    return entries;
  }
};

/// At namespace scope, runs its statements before main: ON_LOAD(Factory<Buff>::add("BuffStun", newBuffStun);)
#define ON_LOAD_NAME2(count) onLoad##count
#define ON_LOAD_NAME(count) ON_LOAD_NAME2(count)
#define ON_LOAD(...) \
  [[maybe_unused]] static const bool ON_LOAD_NAME(__COUNTER__) = ([] { __VA_ARGS__ }(), true);

/// At namespace scope, offers functions of a class or namespace under their own names:
/// OFFER(WndShop, onOpenWnd, isExist) adds "WndShop:onOpenWnd" and "WndShop:isExist".
#define OFFER(Module, ...) ON_LOAD(SCP_EXPAND(OFFER_STEP(Module, __VA_ARGS__)))
#define OFFER_STEP(Module, function, ...)                                    \
  NamedFunctions::add(#Module ":" #function, callback<&Module::function>()); \
  __VA_OPT__(OFFER_AGAIN SCP_PARENS(Module, __VA_ARGS__))
#define OFFER_AGAIN() OFFER_STEP
