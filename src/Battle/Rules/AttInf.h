// One hit on its way from the attacker to the target, which rolls the critical hit into it and replaces the
// attack by the damage.
#pragma once

#include <optional>

#include "Battle/BattleDefine.h"

class Actor;

struct AttInf {
  /// Who hits, valid only during the hit. For a shot it is the bullet, whose m_tOwner is the shooter.
  Actor* tAttacker = nullptr;
  double nAtt = 1;
  AttType nAttType = ATT_TYPE_NORMAL;
  AttributeType nAttributesType = AttributeType::NONE;
  bool bIsCri = false, bIsBaoTou = false;  // critical; a head shot on top of that
  bool bIsJinZhanGongJi = false;           // melee
  int nJinZhanLeiXing = DunQi;             // its weapon, blunt or sharp
  double nHitBackSpeed = 0, nHitBackAngle = 0;
  bool bHurtToBlood = false;  // the attacker's side gains life from it
  double nBulletGroup2AddDamage = 0;

  int nSkillId = -1;
  double nSkillPara1 = 1;       // percent of what the attack exceeds the defence by
  double nSkillPara2 = 0;       // flat damage
  double nSkillDamegeRate = 0;  // percent of the target's full life

  // Of the player's passive skills: attack for his kill streak, a factor on critical hits from afar.
  double nPassiveSkillAtt = 0, nPassiveSkillCritRate = 1;

  // The buff that it carries; 0: none. Units as in SkillBuffData.
  int nBuffType = 0;
  double nBuffTime = 0;
  std::optional<double> nBuffPara1 = {}, nBuffPara2 = {};
  bool bIgnoreImmune = false;
};
