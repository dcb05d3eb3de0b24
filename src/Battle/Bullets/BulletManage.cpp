/*
 * Makes bullets from the rows of the bullet table and holds a reference to each until it is dead.
 * update() steps the list, then drops those in ST_DEAD, moves the cartridges and leaves the
 * milliseconds this took in world().bulletCost. A bullet may add others to the list while it moves
 * or bursts, so the loops that allow for this go by index.
 */
#include "Battle/Bullets/BulletManage.h"

#include <chrono>

#include "Battle/Sprite/FetchAhead.h"
#include "Battle/World/BattleProfile.h"
#include "Battle/World/SpriteFactory.h"
#include "Battle/World/World.h"
#include "ClientData/Tables/ServerTables.h"

Bullet* BulletManage::createBullet(int templateId, const ShotInf& shot) {
  constexpr size_t mostInFlight = 5000;
  const Profiled cost(BattleProfile::bulCreate);
  const BulletRow* row = BattleUtil::bullet(templateId);
  if (!row || row->armature.empty() || bullets_.size() >= mostInFlight) return nullptr;
  const Ref<GameSprite> made = world().factory.createSprite(row->scpTable, templateId, true);
  auto* bullet = dynamic_cast<Bullet*>(made.get());
  if (!bullet) return nullptr;
  bullet->initBullet(*row, shot);
  bullets_.emplace_back(bullet);
  return bullet;
}

void BulletManage::update(double clock) {
  const Profiled cost(BattleProfile::bulletUpt);
  using Time = std::chrono::steady_clock;
  const Time::time_point start = Time::now();
  for (size_t i = 0, count = bullets_.size(); i < count; ++i) {
    if (const Bullet* soon = fetchAhead(bullets_, i))
      prefetch<sizeof(Bullet) - sizeof(Actor)>(&soon->m_bulletRow);
    // The reference names the bullet and not its place in bullets_, so it holds when a new bullet
    // makes the list reallocate.
    if (Bullet& bullet = *bullets_[i]; bullet.m_nState != ST_DEAD) bullet.updateMove(clock);
  }
  std::erase_if(bullets_, [](const Ref<Bullet>& bullet) { return bullet->m_nState == ST_DEAD; });
  shells.update(clock);
  world().bulletCost = std::chrono::duration<double, std::milli>(Time::now() - start).count();
}

void BulletManage::killAll() {
  // The size is read anew on each pass, unlike in update(), so bullets that a burst adds are told
  // to die too.
  for (size_t i = 0; i < bullets_.size(); ++i) {
    Bullet& bullet = *bullets_[i];
    bullet.m_nSplitGroupId = 0;  // or its fragments would fly on
    bullet.setState(ST_DIE);
  }
}

void BulletManage::setUIContainer(HXUIElement& container) {
  if (m_UIContainer.get() == &container) return;
  releaseUIBullet();
  m_UIContainer = &container;
}

void BulletManage::releaseUIBullet() {
  // The list is emptied before any bullet changes its state, and the copy taken out keeps them
  // alive through the loop.
  for (const Ref<Bullet>& bullet : std::exchange(bullets_, {})) bullet->setState(ST_DEAD);
  world().factory.releaseUIBullet();
  m_UIContainer = nullptr;
}
