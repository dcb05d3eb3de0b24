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

/// Shows a bubble in a parent, which has one at a time.
void createTeachById(Hint hint, Point place, HXUIElement& parent);
/// Shows a bubble over the sprite's head.
void createTeachOver(Hint hint, const GameSprite& sprite);
/// Removes the parent's bubble and its glow, if it has them.
void removeTeach(HXUIElement& parent);
/// Shows a glow under an element.
void showNewTeachingArmature(HXUIElement& element);

// These tell whether the running battle has the hints for that.
bool isFirstChapter();
bool isGoldMonsterGuide();
bool isChangeGunGuide();
bool isBulletBoxGuide();
bool isPowerSheildGuide();
/// Gives the name of the lesson that a task's guide has for this stage, about a skill that the soldier
/// carries or the friend whom he has invited. Gives "" when there is none.
std::string_view lesson();
/// Tells whether the controls wait for that lesson, as they do under a forced guide.
bool isLessonDue();
}  // namespace BattleTeachManager
