// Bubbles over what a beginner should know about in a battle. A bubble is a child of what it tells of, and
// goes with that.
#pragma once

#include <string_view>

#include "platform/ui/units.h"

class GameSprite;
class HXUIElement;

namespace BattleTeachManager {
enum Hint {
  TEACH_MUXIANG = 1,  // a crate
  TEACH_BULLET_BOX,
  TEACH_GOLD_MONSTER,
  TEACH_BULLET_STRONGER,
  TEACH_OIL_DRUM,
  TEACH_GUN_BOX,
  TEACH_BETTER_GUN,
  TEACH_CHANGE_GUN,
  TEACH_POWERSHEILD
};

/// A parent has one bubble at a time.
void createTeachById(Hint hint, Point place, HXUIElement& parent);
/// Over the sprite's head.
void createTeachOver(Hint hint, const GameSprite& sprite);
/// With the glow. None is fine.
void removeTeach(HXUIElement& parent);
/// A glow under it.
void showNewTeachingArmature(HXUIElement& element);

// Whether the running battle has those hints.
bool isFirstChapter();
bool isGoldMonsterGuide();
bool isChangeGunGuide();
bool isBulletBoxGuide();
bool isPowerSheildGuide();
/// The name of the lesson that a task's guide has for this stage, about a skill that the soldier carries or
/// the friend whom he has invited. Empty when there is none.
std::string_view lesson();
/// Whether the controls wait for that lesson, as they do under a forced guide.
bool isLessonDue();
}  // namespace BattleTeachManager
