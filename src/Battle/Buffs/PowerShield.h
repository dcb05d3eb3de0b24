// An elite's shield of one element. It takes his hits, those of its own element best, grows back when it is
// left alone, and is gone for good once it has burst.
#pragma once

#include "Battle/Monsters/MonsterParams.h"
#include "platform/ui/element.h"

class Actor;
struct AttInf;

class PowerShield {
 public:
  PowerShield(Actor& monster, const PowerShieldInf& inf);

  void update(double clock);
  /// Takes a hit, and tells whether it did. A shield that has burst doesn't.
  bool beAttack(const AttInf& hit);

 private:
  void changePro(double by);

  Actor& m_tSprite;
  const AttributeType m_nAttributeType;
  const double m_nReduceRate, m_nMaxHP;
  double m_nHP;
  double m_nBeAttackStamp = 0, m_nHpReplyStamp = 0;
  Ref<HXUIElement> m_element;  // null once it has burst
};
