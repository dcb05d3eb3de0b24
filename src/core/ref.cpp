#include "core/ref.h"

#include "core/error.h"

void failOnMissing(const char* user) {
  const std::string_view text(user);  // "T* Ref<T>::operator->() const [with T = Table]"
  const size_t type = text.find("T = ") + 4;
  fail("a missing " + std::string(text.substr(type, text.find_first_of("];", type) - type)) + " was used");
}

void WeakBlock::free() { Pool::give(this, sizeof *this); }

Shared::~Shared() {
  if (!weak_) return;
  weak_->target = nullptr;
  weak_->release();
}

void Shared::destroy() const {
  // Destructors may take and drop references to this object; it must not be destroyed twice.
  refs_ = 1u << 30;
  if (weak_) weak_->target = nullptr;
  delete this;
}

WeakBlock* Shared::weakBlock() const {
  if (!weak_) weak_ = new (Pool::take(sizeof(WeakBlock))) WeakBlock{const_cast<Shared*>(this), 1};
  return weak_;
}
