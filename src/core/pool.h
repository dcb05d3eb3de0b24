// Memory for the many small blocks that data, elements and sprites are made of. Blocks given back wait in a
// list for the next one of their size, so that taking and giving one costs a few instructions. Each thread
// has lists of its own.
#pragma once

#include <cstddef>
#include <new>
#include <vector>

class Pool {
 public:
  static void* take(size_t size) {
    size_t steps = (size + step - 1) / step;
    if (steps > most) return ::operator new(size);
    Free*& first = free_[steps];
    if (!first) return carve(steps * step);
    Free* block = first;
    first = block->next;
    return block;
  }
  static void give(void* block, size_t size) {
    size_t steps = (size + step - 1) / step;
    if (steps > most)
      ::operator delete(block);
    else
      free_[steps] = new (block) Free{free_[steps]};
  }

  /// Lets the containers of the standard library take their memory here.
  template <class T>
  struct Allocator {
    using value_type = T;
    Allocator() = default;
    template <class U>
    Allocator(const Allocator<U>&) {}
    T* allocate(size_t count) { return static_cast<T*>(take(count * sizeof(T))); }
    void deallocate(T* first, size_t count) { give(first, count * sizeof(T)); }
    bool operator==(const Allocator&) const { return true; }
  };
  /// A vector for short lists that are made and dropped many times a second.
  template <class T>
  using Vector = std::vector<T, Allocator<T>>;

 private:
  struct Free {
    Free* next;
  };
  static constexpr size_t step = 16;
#ifdef __SANITIZE_ADDRESS__
  static constexpr size_t most = 0;  // the sanitizer watches each block by itself
#else
  static constexpr size_t most = 256;
#endif
  static void* carve(size_t size);

  static inline thread_local constinit Free* free_[most + 1] = {};
};
