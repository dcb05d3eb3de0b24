// Lets a walk over many sprites find the next ones in the processor's cache.
#pragma once

#include "Battle/Sprite/GameSprite.h"
#include "core/prefetch.h"

/// Asks for the memory of sprites after `at` and of their bodies. Gives the sprite that was newly asked for,
/// if any: its class may need more of it.
template <class Pointer>
[[gnu::always_inline]] inline auto fetchAhead(const std::vector<Pointer>& sprites, size_t at)
    -> decltype(&*sprites[at]) {
  constexpr size_t headOfElement = 96;
  if (sprites.size() < objectsInCache || at + 6 >= sprites.size()) return nullptr;
  auto* far = &*sprites[at + 6];
  const GameSprite& near = *sprites[at + 3];
  prefetch<sizeof(GameSprite)>(far);
  prefetch<headOfElement>(near.m_element.get());
  prefetch<headOfElement>(near.m_armature.get());
  return far;
}
