/*
 * Shows cartridges as armatures on the map's object layer and uses them again. showBulletShell()
 * stores the start, the way and the time of a throw; update() derives the place from the age alone
 * and hides the armature after two seconds, which frees it for a later shot with the same name.
 */
#include "Battle/Bullets/BulletShells.h"

#include "Battle/Effects/Effects.h"
#include "Battle/Rules/Geometry.h"
#include "Battle/World/GameMap.h"
#include "Battle/World/World.h"
#include "core/random.h"

using namespace BattleUtil;

BulletShells::Shell& BulletShells::getBulletShell(std::string_view name) {
  for (Shell& shell : shells_)
    if (!shell.armature->getVisible() && shell.armature->getArmatureName() == name) return shell;
  // The reference is good only until the next cartridge is added, since shells_ may reallocate.
  return shells_.emplace_back(Shell{Effects::addArmature(world().map.getObjLayer(), name)});
}

void BulletShells::showBulletShell(std::string_view name, Point muzzle, double angle, double scaleX) {
  if (name.empty()) return;
  Shell& shell = getBulletShell(name);
  shell.armature->setVisible(true);
  shell.armature->play(Random::whole(0, 3));
  shell.armature->setPosition(muzzle);
  shell.armature->setScaleX(scaleX);
  const bool shotLeft = angle >= PI / 2 && angle <= PI * 3 / 2;
  shell.from = muzzle;
  shell.way = GetPointByAngle(shotLeft ? 30 : 150, {}, Random::whole(90, 120));
  shell.thrown = world().clock;
}

void BulletShells::update(double clock) {
  constexpr double flight = 0.5, roll = 0.5, rest = 1;
  for (Shell& shell : shells_) {
    if (!shell.armature->getVisible()) continue;
    const double age = clock - shell.thrown;
    // Half the way is covered at 0.25 s and all of it at 0.5 s. The roll then adds up to a tenth,
    // fast at first: 1.05 at 0.5625 s, 1.1 from 1 s on.
    const double covered =
        age < flight ? age / flight : 1 + 0.1 * std::cbrt(std::min((age - flight) / roll, 1.0));
    shell.armature->setPosition(shell.from + shell.way * covered);
    shell.armature->setVisible(age < flight + roll + rest);
  }
}
