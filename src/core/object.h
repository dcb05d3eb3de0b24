// Base of everything that acts: sprites, windows, controllers, elements. Data files, schedules and action
// ends call their methods by name; each class lists the methods that may be called so.
#pragma once

#include <span>

#include "core/value.h"

using Args = std::span<const Value>;

struct Method {
  std::string_view name;
  Value (*function)(Object* self, Args args);
};

struct ClassInfo {
  std::string_view name;
  const ClassInfo* base;
  std::span<const Method> methods;
};

class Object : public Shared {
 public:
  static const ClassInfo& staticClass();
  virtual const ClassInfo& classInfo() const { return staticClass(); }
  std::string_view className() const { return classInfo().name; }

  /// Finds a method by name in the class or its bases. Gives null when there is none.
  const Method* findMethod(std::string_view name) const;
  /// Finds a method by name. A missing one is a script error "<class>:<method> missing".
  const Method& method(std::string_view name) const;
  Value callMethod(std::string_view name, Args args);
  template <class... A>
  Value call(std::string_view name, const A&... args) {
    const Value values[] = {Value(args)..., nil};
    return callMethod(name, Args(values, sizeof...(A)));
  }
};

[[noreturn]] void wrongObject(const Object& object, const ClassInfo& wanted);

/// Casts an object to a class. An object of another class is a script error.
template <class T>
T& objectAs(Object& object) {
  if (T* wanted = dynamic_cast<T*>(&object)) return *wanted;
  wrongObject(object, T::staticClass());
}

/// Turns a value into a parameter; the wrong kind is a script error. Optional parameters are declared as
/// `const Value&` or as a pointer.
template <class P>
decltype(auto) argument(const Value& v) {
  using T = std::remove_cvref_t<P>;
  if constexpr (std::is_same_v<T, Value>) {
    return static_cast<const Value&>(v);
  } else if constexpr (std::is_same_v<T, bool>) {
    return v.truthy();
  } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
    if constexpr (std::is_floating_point_v<T>)
      return static_cast<T>(v.number());
    else
      return static_cast<T>(v.integer());
  } else if constexpr (std::is_same_v<T, std::string_view> || std::is_same_v<T, std::string>) {
    return T(v.text());
  } else if constexpr (std::is_same_v<T, Callback>) {
    return v.isNil() ? T() : T(v.function());
  } else if constexpr (std::is_same_v<T, Table*>) {
    return v.isNil() ? nullptr : &v.table();
  } else if constexpr (std::is_same_v<T, Ref<Table>>) {
    return v.isNil() ? T() : T(&v.table());
  } else if constexpr (std::is_same_v<T, Table>) {
    return static_cast<Table&>(v.table());
  } else if constexpr (std::is_pointer_v<T>) {
    return v.isNil() ? nullptr : &objectAs<std::remove_pointer_t<T>>(v.object());
  } else {
    return objectAs<T>(v.object());
  }
}

template <class R, class... P, class F>
Value applyArgs(F&& f, Args args) {
  return [&]<size_t... I>(std::index_sequence<I...>)->Value {
    auto at = [&](size_t i) -> const Value& { return i < args.size() ? args[i] : nil; };
    (void)at;
    if constexpr (std::is_void_v<R>) {
      f(argument<P>(at(I))...);
      return nil;
    } else {
      return Value(f(argument<P>(at(I))...));
    }
  }
  (std::index_sequence_for<P...>());
}

namespace detail {
template <class C, class R, class... P>
Value callMember(Object* self, R (C::*method)(P...), Args args) {
  return applyArgs<R, P...>(
      [&](auto&&... a) { return (static_cast<C*>(self)->*method)(std::forward<decltype(a)>(a)...); }, args);
}
template <class C, class R, class... P>
Value callMember(Object* self, R (C::*method)(P...) const, Args args) {
  return applyArgs<R, P...>(
      [&](auto&&... a) { return (static_cast<C*>(self)->*method)(std::forward<decltype(a)>(a)...); }, args);
}
template <class R, class... P>
Value callFree(R (*function)(P...), Args args) {
  return applyArgs<R, P...>(function, args);
}
}  // namespace detail

template <auto method>
Value methodThunk(Object* self, Args args) {
  return detail::callMember(self, method, args);
}
template <auto function>
Value functionThunk(Object*, Args args) {
  return detail::callFree(function, args);
}

// Macro that applies another to each of its arguments.
#define SCP_PARENS ()
#define SCP_EXPAND(...) SCP_EXPAND3(SCP_EXPAND3(SCP_EXPAND3(SCP_EXPAND3(__VA_ARGS__))))
#define SCP_EXPAND3(...) SCP_EXPAND2(SCP_EXPAND2(SCP_EXPAND2(SCP_EXPAND2(__VA_ARGS__))))
#define SCP_EXPAND2(...) SCP_EXPAND1(SCP_EXPAND1(SCP_EXPAND1(SCP_EXPAND1(__VA_ARGS__))))
#define SCP_EXPAND1(...) __VA_ARGS__
#define SCP_EACH(macro, ...) __VA_OPT__(SCP_EXPAND(SCP_EACH_STEP(macro, __VA_ARGS__)))
#define SCP_EACH_STEP(macro, first, ...) \
  macro(first) __VA_OPT__(SCP_EACH_AGAIN SCP_PARENS(macro, __VA_ARGS__))
#define SCP_EACH_AGAIN() SCP_EACH_STEP

/// Declares a class's name and base for calls by name. Write it in the class: SCP_CLASS(WndShop, Window)
#define SCP_CLASS(Self, Base)                                           \
 public:                                                                \
  using Super = Base;                                                   \
  static const ClassInfo& staticClass();                                \
  const ClassInfo& classInfo() const override { return staticClass(); } \
                                                                        \
 private:                                                               \
  using ThisClass = Self;

#define SCP_METHOD(name) {#name, &methodThunk<&ThisClass::name>},
/// Lists the methods that data or schedules may call by name. Write it in the class's source file:
/// SCP_METHODS(WndShop, onBuy, onTick)
#define SCP_METHODS(Self, ...)                                                        \
  const ClassInfo& Self::staticClass() {                                              \
    static const Method methods[] = {SCP_EACH(SCP_METHOD, __VA_ARGS__){{}, nullptr}}; \
    static const ClassInfo info{#Self, &Super::staticClass(), methods};               \
    return info;                                                                      \
  }
