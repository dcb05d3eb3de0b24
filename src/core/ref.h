// Shared ownership and weak references. All logic runs on one thread, so counts are plain integers.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

#include "core/pool.h"

class Shared;

/// What the weak references to an object point at. It outlives the object as long as one of them does.
struct WeakBlock {
  Shared* target;
  uint32_t refs;
  void release() {
    if (--refs == 0) free();
  }

 private:
  void free();
};

/// Raises the script error for the use of an empty reference. `user` is the __PRETTY_FUNCTION__ of a
/// template, which names the type.
[[noreturn]] void failOnMissing(const char* user);

/// Base of everything that is held by reference.
class Shared {
 public:
  Shared() = default;
  Shared(const Shared&) = delete;
  Shared& operator=(const Shared&) = delete;
  virtual ~Shared();
  static void* operator new(size_t size) { return Pool::take(size); }
  static void operator delete(void* object, size_t size) { Pool::give(object, size); }

  void retain() const { ++refs_; }
  void release() const {
    if (--refs_ == 0) destroy();
  }
  uint32_t references() const { return refs_; }
  WeakBlock* weakBlock() const;

 private:
  void destroy() const;

  mutable uint32_t refs_ = 0;
  mutable WeakBlock* weak_ = nullptr;
};

/// Owning pointer to a Shared. Using what an empty one points at is a script error, not a crash.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* p) : p_(p) {
    if (p_) p_->retain();
  }
  Ref(const Ref& o) : Ref(o.p_) {}
  Ref(Ref&& o) noexcept : p_(std::exchange(o.p_, nullptr)) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& o) : Ref(o.get()) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> Ref(Ref<U>&& o)
  noexcept : p_(o.detach()) {}
  ~Ref() {
    if (p_) p_->release();
  }
  Ref& operator=(Ref o) noexcept {
    std::swap(p_, o.p_);
    return *this;
  }

  T* get() const { return p_; }
  T* operator->() const {
    if (!p_) [[unlikely]]
      failOnMissing(__PRETTY_FUNCTION__);
    return p_;
  }
  T& operator*() const { return *operator->(); }
  explicit operator bool() const { return p_ != nullptr; }
  /// Gives up the reference without releasing it.
  T* detach() { return std::exchange(p_, nullptr); }

  template <class U>
  bool operator==(const Ref<U>& o) const {
    return p_ == o.get();
  }
  bool operator==(const T* o) const { return p_ == o; }
  bool operator==(std::nullptr_t) const { return p_ == nullptr; }

 private:
  T* p_ = nullptr;
};

/// Pointer that becomes null when its object dies. Using it then is a script error.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* p) : block_(p ? p->weakBlock() : nullptr) {
    if (block_) ++block_->refs;
  }
  Weak(const Ref<T>& p) : Weak(p.get()) {}
  Weak(const Weak& o) : block_(o.block_) {
    if (block_) ++block_->refs;
  }
  Weak(Weak&& o) noexcept : block_(std::exchange(o.block_, nullptr)) {}
  ~Weak() {
    if (block_) block_->release();
  }
  Weak& operator=(Weak o) noexcept {
    std::swap(block_, o.block_);
    return *this;
  }

  T* get() const { return block_ ? static_cast<T*>(block_->target) : nullptr; }
  T* operator->() const {
    T* target = get();
    if (!target) [[unlikely]]
      failOnMissing(__PRETTY_FUNCTION__);
    return target;
  }
  explicit operator bool() const { return get() != nullptr; }
  /// Tells whether both point at the same object, dead or alive. A dead one never equals a new one at its
  /// address.
  bool operator==(const Weak& o) const { return block_ == o.block_; }
  bool operator==(const T* o) const { return get() == o; }

 private:
  WeakBlock* block_ = nullptr;
};

template <class T, class... A>
Ref<T> make(A&&... args) {
  return Ref<T>(new T(std::forward<A>(args)...));
}
