/*
 * Collects the images and layouts that a skill needs, so that they can be loaded ahead. The row of
 * level 1 names either a bullet or a map thing; a bullet brings its armature and particle layouts
 * and ends the search, while a thing's armature is completed from the extras table. preLoad then
 * hands over the images and creates each layout once.
 */
#include "Battle/Abilities/SkillRes.h"

#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "platform/ui/images.h"
#include "platform/ui/uisystem.h"

namespace {
// Ids above this are looked up as bullets; 10000 itself still counts as a template.
constexpr int BULLET_TEMPLATE_OFFSET = 10000;

/// What abilities, and the soldier's skills, show beside the thing that their row names.
constexpr struct {
  int skillId;
  std::string_view armature, crack = {};
  // Drops the image of the row's own thing, so that just the extra one is loaded.
  bool leavesNothing = false;
} extras[] = {{5, "ani_eskill_eskill001_1", "image/battle/img_eskill_eskill001.png"},
              {6, "ani_eskill_eskill002_1", "image/battle/img_eskill_eskill002.png"},
              {7, "ani_eskill_eskill003_1"},
              {9, "ani_eskill_eskill004_1"},
              {10, "ani_eskill_eskill006_1", {}, true},
              {11, "ani_eskill_eskill007_1", {}, true},
              {16, "ani_eskill_eskill012_1", {}, true},
              {21, "ani_bskill_bskill006_1", "image/effect/ani_bskill_bskill006_1_dilie.png"},
              {102, "ani_rskill_rskill002_1"},
              {102, "ani_rskill_rskill002_2"},
              {103, "ani_rskill_rskill003_2"},
              {103, "ani_rskill_rskill003_3"},
              {123, "ani_rskill_rskill012_2"},
              {124, "ani_rskill_rskill011_1"},
              {125, "ani_rskill_rskill013_1"},
              {127, "ani_rskill_rskill015_1"}};
}  // namespace

SkillRes SkillRes::of(int skillId) {
  SkillRes res;
  auto addArmature = [&res](std::string_view name) {
    if (!name.empty()) res.image.push_back("armatures/" + std::string(name) + ".png");
  };
  const auto row = SkillProcess::getSkillInfo(skillId, 1);
  if (!row) return res;
  // An id above the offset without a bullet row falls through to the template lookup below.
  if (const BulletRow* bullet =
          row->BulletId > BULLET_TEMPLATE_OFFSET ? BattleUtil::bullet(row->BulletId) : nullptr) {
    addArmature(bullet->armature);
    for (const std::string& layout : {bullet->particular, bullet->flyParticle})
      if (!layout.empty()) res.particular.push_back(layout);
    return res;
  }
  if (const NpcTemplate* thing = BattleUtil::npcTemplate(row->BulletId)) addArmature(thing->NpcModel);
  for (const auto& extra : extras) {
    // The loop runs on after a match, since a skill may have several entries: 102 adds two
    // armatures.
    if (extra.skillId != skillId) continue;
    // Must come before addArmature, or it would wipe out the entry's own image too.
    if (extra.leavesNothing) res.image.clear();
    addArmature(extra.armature);
    if (!extra.crack.empty()) res.image.emplace_back(extra.crack);
  }
  return res;
}

void SkillRes::preLoad() const {
  ImagePreLoader::addAllImageFile("skillimage", image);
  // The element itself isn't kept; it is created only for the loading that this causes.
  for (const std::string& layout : particular) HXUISystem::createElement(layout);
}
