// The bullets in flight: world().bullets. They move after all sprites, and no list of sprites knows of them.
#pragma once

#include <vector>

#include "Battle/Bullets/Bullet.h"
#include "Battle/Bullets/BulletShells.h"

class BulletManage {
 public:
  /// Makes a bullet that stands on the map and waits to be launched. Gives null without a row, when that
  /// names no armature or no class of bullets, and while thousands fly.
  Bullet* createBullet(int templateId, const ShotInf& shot);
  /// Makes a bullet of that class. One of another class leaves the map at once, and the result is null.
  template <class Class>
  Class* create(int templateId, const ShotInf& shot) {
    Bullet* made = createBullet(templateId, shot);
    auto* wanted = dynamic_cast<Class*>(made);
    if (made && !wanted) made->setState(ST_DEAD);
    return wanted;
  }

  /// Steps each bullet once. Those that are made meanwhile begin in the next frame.
  void update(double clock);
  /// Lets all bullets burst when the battle is over.
  void killAll();
  /// Gives the bullets. The list grows whenever one is made, so walk it by index. The dead stay in it until
  /// the next update. Only tests call this so far.
  const std::vector<Ref<Bullet>>& getBulletList() const { return bullets_; }

  // These serve a window of the town that shows a gun firing. Its bullets meet no walls and hit nobody.
  /// Makes new bullets fly inside this element, in its coordinates. Those in an earlier one are released.
  void setUIContainer(HXUIElement& container);
  /// Gives that element, or null while bullets fly on the map.
  HXUIElement* getUIContainer() const { return m_UIContainer.get(); }
  /// Ends the preview: frees all bullets, living or dead.
  void releaseUIBullet();

  BulletShells shells;

 private:
  friend class Bullet;

  std::vector<Ref<Bullet>> bullets_;
  Ref<HXUIElement> m_UIContainer;
  // Bullets borrow it, so that looking for targets takes no memory.
  std::vector<GameSprite*> spareCandidates_;
};
