// Callables that can be compared: the same function of the same owner is the same callback. Owners are
// held weakly; a call to a dead owner does nothing and gives nil.
#pragma once

#include <functional>
#include <span>

#include "core/object.h"

class Callback {
 public:
  using Function = Value (*)(Object* owner, Args args);

  Callback() = default;
  explicit Callback(Function function) : function_(function) {}
  Callback(Function function, Object* owner) : function_(function), owner_(owner), owned_(true) {}

  /// Tells whether the callback is set and its owner, if it has one, is alive.
  explicit operator bool() const { return (function_ || closure_) && (!owned_ || owner_); }
  Object* owner() const { return owner_.get(); }

  Value invoke(Args args) const;
  template <class... A>
  Value operator()(const A&... args) const {
    if constexpr (sizeof...(A) == 0) {
      return invoke({});
    } else {
      const Value values[] = {Value(args)...};
      return invoke(values);
    }
  }

  bool operator==(const Callback& o) const {
    return function_ == o.function_ && closure_ == o.closure_ && owner_ == o.owner_;
  }
  /// Gives a number that is the same for equal callbacks.
  uint64_t identity() const;

  struct Closure : Shared {
    virtual Value work(Args args) const = 0;
  };
  Callback(Ref<Closure> closure, Object* owner, bool owned)
      : closure_(std::move(closure)), owner_(owner), owned_(owned) {}

 private:
  Function function_ = nullptr;
  Ref<Closure> closure_;
  Weak<Object> owner_;
  bool owned_ = false;
};

namespace detail {
/// Wraps a lambda as a closure, in one pool block with its captures.
template <class F, class R, class... P>
Ref<Callback::Closure> closureOf(F f, R (F::*)(P...) const) {
  struct Holder final : Callback::Closure {
    explicit Holder(F&& given) : held(std::move(given)) {}
    Value work(Args args) const override {
      if constexpr (std::is_same_v<void(P...), void(Args)>)
        return held(args);
      else
        return applyArgs<R, P...>(held, args);
    }
    F held;
  };
  return make<Holder>(std::move(f));
}
}  // namespace detail

/// Makes a callback of a method: callback<&WndShop::onBuyOk>(this). It is compared by method and owner.
template <auto method>
Callback callback(Object* owner) {
  return {&methodThunk<method>, owner};
}
/// Makes a callback of a free function: callback<&GlobalFunc::gcMemory>().
template <auto function>
Callback callback() {
  return Callback(&functionThunk<function>);
}
/// Makes a callback of a lambda, which equals only its own copies. A lambda that takes `Args` gets all
/// arguments.
template <class F>
requires requires { &F::operator(); }
Callback callback(F f) { return {detail::closureOf(std::move(f), &F::operator()), nullptr, false}; }
/// Makes a callback of a lambda that does nothing once its owner is destroyed.
template <class F>
requires requires { &F::operator(); }
Callback callback(Object* owner, F f) {
  return {detail::closureOf(std::move(f), &F::operator()), owner, true};
}
