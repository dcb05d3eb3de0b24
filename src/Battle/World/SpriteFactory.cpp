/*
 * Creates sprites by class name and passes bodies from the dead to the living. A dead sprite goes
 * from recovery into dead_, and sweep strips its body and files it in bodies_ under its template
 * id, where createSprite takes it for a sprite made during play. The two public release functions
 * empty parts of that store.
 */
#include "Battle/World/SpriteFactory.h"

#include "Battle/Sprite/GameSprite.h"
#include "ClientData/Tables/ServerTables.h"

namespace {
/// Undoes what a life may have done to a part of the body.
void clean(HXUIElement& part) {
  part.stopAllActions();
  part.setScale(1);
  part.setRotation(0);
  part.setOpacity(255);
  part.setColor(Color{});
  part.setVisible(true);
}

void removeUntagged(HXUIElement& parent) {
  const auto& children = parent.getChildren();
  // Goes from the end and tests the index again, because a removal shortens this very list.
  for (size_t i = children.size(); i-- > 0;)
    if (i < children.size() && children[i]->getTag() < 0) children[i]->removeFromParentAndCleanup();
}

void cleanBody(GameSprite& dead) {
  HXUIElement& body = *dead.m_element;
  // Children without a tag go first, so that clean only touches the parts that stay.
  removeUntagged(body);
  for (const auto& part : body.getChildren()) clean(*part);
  if (dead.m_armature) {
    removeUntagged(*dead.m_armature);
    dead.m_armature->resetShader();
    dead.m_armature->setAnimationFinishScpCallback({});
    dead.m_armature->setKeyFrameScpCallback({});
  }
  clean(body);
  body.disableSchedule();
  body.setScpObjectIndex(nullptr);
  body.setVisible(false);
}

bool isBullet(int templateId) { return BattleUtil::bullet(templateId); }

bool isCommonEnemy(int templateId) {
  const NpcTemplate* row = BattleUtil::npcTemplate(templateId);
  const Table* params = row ? BattleUtil::npcExParam(row->ExParam) : nullptr;
  return params && params->get("ScpTableName") == "CommonEnemy";
}
}  // namespace

SpriteFactory::SpriteFactory() = default;
SpriteFactory::~SpriteFactory() = default;

Ref<GameSprite> SpriteFactory::createSprite(std::string_view className, int templateId, bool bExSprite) {
  Ref<GameSprite> sprite = Factory<GameSprite>::create(className);
  if (!sprite) return nullptr;
  sprite->m_nNpcTemplateId = templateId;
  sprite->m_bIsExSprite = bExSprite;
  // A sprite from the scene file starts without a waiting body, even when there is one.
  if (auto& waiting = bodies_[templateId]; bExSprite && !waiting.empty()) {
    sprite->m_element = std::move(waiting.back());
    waiting.pop_back();
  }
  return sprite;
}

void SpriteFactory::recovery(Ref<GameSprite> dead) { dead_.push_back(std::move(dead)); }

void SpriteFactory::sweep() {
  for (const Ref<GameSprite>& dead : dead_) {
    if (!dead->m_element) continue;
    cleanBody(*dead);
    dead->m_armature = nullptr;
    bodies_[dead->m_nNpcTemplateId].push_back(std::move(dead->m_element));
  }
  dead_.clear();
}

void SpriteFactory::releaseUIBullet() {
  // Bullets that died since the last sweep go as well; otherwise the next sweep would put their
  // bodies back into the store.
  std::erase_if(dead_, [](const Ref<GameSprite>& dead) {
    if (!isBullet(dead->m_nNpcTemplateId)) return false;
    dead->m_element->removeFromParentAndCleanup();
    return true;
  });
  releaseBodies(isBullet);
}

void SpriteFactory::releaseTDEnemy() { releaseBodies(isCommonEnemy); }

void SpriteFactory::releaseBodies(bool (*ofTemplate)(int id)) {
  // The list is moved out first, so the removals work on one that bodies_ no longer holds.
  for (auto& [templateId, waiting] : bodies_)
    if (ofTemplate(templateId))
      for (const Ref<HXUIElement>& body : std::exchange(waiting, {})) body->removeFromParentAndCleanup();
}
