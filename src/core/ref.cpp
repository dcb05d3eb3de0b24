#include "core/ref.h"

void WeakBlock::free() { delete this; }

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
  if (!weak_) weak_ = new WeakBlock{const_cast<Shared*>(this), 1};
  return weak_;
}
