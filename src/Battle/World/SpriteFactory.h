// Makes sprites by the name of their class, and keeps the bodies of the dead for the next of their kind.
//   A sprite object is one life. Nothing is reset for the next one: that is a new object, and a Weak<> to the
//   old one is null from the frame after its death. Only the body is used again, which is the sprite's
//   element with those of its children that have a tag.
#pragma once

#include <unordered_map>
#include <vector>

#include "core/registry.h"

class GameSprite;
class HXUIElement;

class SpriteFactory {
 public:
  SpriteFactory();
  ~SpriteFactory();

  /// Makes a sprite. Gives null when no class has the name. One that is made during play (`bExSprite`) gets
  /// the body of the last of its template who died, if there is one; it is as new, and hidden.
  Ref<GameSprite> createSprite(std::string_view className, int templateId, bool bExSprite);
  /// Takes over a dead sprite, which can be used until the next sweep.
  void recovery(Ref<GameSprite> dead);
  /// Frees the dead sprites, and keeps their bodies for the next ones. It is called at the start of a frame.
  void sweep();
  /// Frees the bodies of all dead bullets.
  void releaseUIBullet();
  /// Frees the waiting bodies of common monsters: the endless mode's next wave brings other kinds.
  void releaseTDEnemy();

 private:
  void releaseBodies(bool (*ofTemplate)(int id));

  std::vector<Ref<GameSprite>> dead_;
  std::unordered_map<int, std::vector<Ref<HXUIElement>>> bodies_;
};

/// Registers a class of sprites that the server's tables may name. Write it in the class's source file.
#define SPRITE_CLASS(Class) \
  ON_LOAD(Factory<GameSprite>::add(#Class, []() -> Ref<GameSprite> { return make<Class>(); });)
