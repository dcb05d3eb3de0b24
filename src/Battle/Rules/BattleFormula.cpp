/*
 * Turns a hit's attack into damage. GetAttackDamage draws a minimum, takes the skill or the normal
 * formula, both scaled by commonFactor, and lets finish apply the element, duel and flat parts. If
 * the defence holds, the minimum alone counts. Each hit needs its tAttacker set, since the
 * formulas read it without a test.
 */
#include "Battle/Rules/BattleFormula.h"

#include <algorithm>
#include <cmath>

#include "Battle/BattleDesign.h"
#include "Battle/Buffs/EffPoolManager.h"
#include "Battle/Sprite/Actor.h"
#include "Battle/World/World.h"
#include "Global/State/GlobalData.h"
#include "Records/Record.h"
#include "core/random.h"
#include "core/whole.h"

namespace {
/// The server's coefficients come in hundredths.
std::optional<double> coefficient(std::string_view setting, int number) {
  // Gives none when the settings aren't loaded or the entry is no number, so each caller picks its
  // own default. An entry of 150 gives 1.5.
  const Table* list = GlobalData.m_tSysSetUp ? GlobalData.m_tSysSetUp->get(setting).tableOrNull() : nullptr;
  if (!list || !list->get(number).isNumber()) return {};
  return list->get(number).number() * 0.01;
}

/// The more accurate, the higher the draw may go.
double GetAttackAccurateValue(double rate) {
  // With the default base of 10000 and a rate of 2000, the draw lies between 10000 and 12000, a
  // factor of 1 to 1.2. The bounds are sorted below because a negative rate would turn them round.
  const int base = wholeOf(std::round(coefficient("vnAccurateRate", 5).value_or(1) * 10000));
  const int other = wholeOf(base + rate, base);
  return Random::whole(std::min(base, other), std::max(base, other)) * 0.0001;
}

double getAttributeHurtRate(const Actor& attacker, const Actor& target) {
  // The attacker's own element decides, not the one in the hit. A bonus of 0.3 against a
  // resistance of 0.1 gives 1.2.
  switch (attacker.m_nAttributeType) {
    case AttributeType::FIRE:
      return 1 + attacker.getPro(PRO_FIRE_HIR) - target.getPro(PRO_FIRE_HDR);
    case AttributeType::ICE:
      return 1 + attacker.getPro(PRO_ICE_HIR) - target.getPro(PRO_ICE_HDR);
    case AttributeType::THUNDER:
      return 1 + attacker.getPro(PRO_THUNDER_HIR) - target.getPro(PRO_THUNDER_HDR);
    default:
      return 1;
  }
}

double getBossEtraHurtRate() {
  return 1 + (world().role ? world().role->getEffPoolProperty(EP_ADD_BOSS_HURT) : 0);
}

/// What counts for shots and skills alike.
double commonFactor(const AttInf& hit, const Actor& target) {
  const Actor& attacker = *hit.tAttacker;
  double factor = (1 - target.getPro(PRO_HURT_HDR)) * (1 + attacker.getPro(PRO_HURT_HIR)) *
                  getAttributeHurtRate(attacker, target) *
                  GetAttackAccurateValue(attacker.getPro(PRO_ACC_RATE));
  if (target.m_nCamp == CAMP_MONSTER && target.m_bIsElite) factor *= getBossEtraHurtRate();
  // With a bonus of 0.2 a critical hit counts 1.5 * 1.2 = 1.8 times.
  if (hit.bIsCri) factor *= 1.5 * (1 + attacker.getPro(PRO_CRIT_HURT_DIR));
  return factor;
}

// Each gives none when the defence holds.

std::optional<double> GetAttackDamageNormal(const AttInf& hit, double attack, const Actor& target) {
  // A defence equal to the attack already holds here.
  if (target.getPro(PRO_DEF) >= attack) return {};
  const double bonus = hit.tAttacker->m_nWeaponAddtional;
  // The weapon's bonus is in ten-thousandths: 12000 gives 1.2. Values up to 1 change nothing.
  const double gun = bonus > 1 ? bonus * 0.0001 : 1;
  const double scene = hit.nAttType == ATT_TYPE_SCENEOBJ ? 1 - target.getPro(PRO_SCENE_OBJ_HDR) : 1;
  return (attack - target.getPro(PRO_DEF)) * gun * scene * commonFactor(hit, target) +
         hit.nBulletGroup2AddDamage;
}

std::optional<double> GetAttackDamageSkill(const AttInf& hit, double attack, const Actor& target) {
  if (target.getPro(PRO_DEF) > attack * hit.nSkillPara1 + hit.nSkillPara2) return {};
  // Attack 500, defence 300, nSkillPara1 150 and nSkillPara2 40 give 200 * 1.5 + 40 = 340 before
  // the common factor.
  return ((attack - target.getPro(PRO_DEF)) * hit.nSkillPara1 * 0.01 + hit.nSkillPara2) *
         commonFactor(hit, target);
}

/// Duels would be over at once.
double duelFactor(const Actor& target) {
  const World& w = world();
  if (w.design.FindCamp != CAMP_PVP_PLAYER) return 1;
  // Levels 50 and 60 take away 0.5 + 0.22 = 0.72, leaving 0.28 of the damage. From a sum of 150
  // on, the cut stays at 0.8. Either player may be absent and then counts as level 0.
  const double levels = (w.role ? w.role->m_nNpcLevel : 0.0) + (w.pvpRole ? w.pvpRole->m_nNpcLevel : 0.0);
  return (1 - std::min(0.8, 0.5 + 0.002 * levels)) * (1 - target.m_nArenaCombatPressHurtRate);
}

// The order matters: the head shot's bonus and the share of full life are added last, so neither
// the tenth for equal elements nor the duel's cut shrinks them.
double finish(double damage, const AttInf& hit, const Actor& target) {
  const Actor& attacker = *hit.tAttacker;
  if (attacker.m_nAttributeType != AttributeType::NONE &&
      attacker.m_nAttributeType == target.m_nAttributeType)
    damage *= 0.1;
  damage *= duelFactor(target);
  // The attacker may be a bullet, so the bonus is read from the player of its side.
  const Actor* marksman = attacker.m_nCamp == CAMP_ROLE ? world().role : world().pvpRole;
  if (hit.bIsBaoTou && marksman) damage += marksman->m_nBaoTouAddHurt;
  if (hit.nAttType == ATT_TYPE_SKILL) damage += target.getPro(PRO_MAX_HP) * hit.nSkillDamegeRate / 100;
  return damage;
}
}  // namespace

void BattleFormula::GetAttackDamage(AttInf& hit, const Actor& target) {
  // The upper limit keeps twice the level within an int.
  const int level = std::clamp(hit.tAttacker->m_nNpcLevel, 0, 1'000'000);
  const double least = Random::whole(level, 2 * level), attack = hit.nAtt + hit.nPassiveSkillAtt;
  const auto damage = hit.nAttType == ATT_TYPE_SKILL ? GetAttackDamageSkill(hit, attack, target)
                                                     : GetAttackDamageNormal(hit, attack, target);
  constexpr double rounding = 1e-6;  // 1439.9999... is 1440
  hit.nAtt = damage ? std::floor(std::max(least, finish(*damage, hit, target)) + rounding) : least;
}

// With first coefficient 0.8, second 10, third 100, strength 300 and level 20, the divisor is 600
// and the rate 0.8 * 300 / 600 = 0.4, given as 4000. The cap is 10000. Without the first
// coefficient the rate is 1, one ten-thousandth.
double BattleFormula::GetAttackRate(double strength) {
  const auto most = coefficient("vnCritRate", 1);
  if (!most) return 1;
  const Record* player = findPlayerRecord("PlayerInfoBase");
  const double level = player ? player->get("PlayerLevel").numberOr(1) : 1;
  const double divisor =
      strength + coefficient("vnCritRate", 2).value_or(0) * level + coefficient("vnCritRate", 3).value_or(0);
  return divisor == 0 ? 0 : std::min(1.0, *most * strength / divisor) * 10000;
}
