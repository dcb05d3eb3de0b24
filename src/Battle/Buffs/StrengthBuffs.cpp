// Buffs that make their carrier stronger or weaker, faster or slower.
#include "Battle/BattleDesign.h"
#include "Battle/Buffs/BuffBase.h"
#include "Battle/Guns/Weapon.h"
#include "Battle/Monsters/CommonEnemy.h"
#include "Battle/Player/Role.h"
#include "Battle/World/World.h"

namespace {
/// Adds parameter 2 to a property.
template <Property which>
class BuffChangeProperty : public BuffBase {
 protected:
  void _do() override { m_tSprite->changePro(which, m_nEffectParma2); }
  void _undo() override { m_tSprite->changePro(which, -m_nEffectParma2); }
  void resetEndless(const BuffBase& newcomer) override {
    _undo();
    BuffBase::resetEndless(newcomer);
    _do();
  }
};

class BuffChangeAttack : public BuffChangeProperty<PRO_ATT> {
  void _do() override {
    BuffChangeProperty::_do();
    if (m_tSprite->m_nCamp == CAMP_ROLE)
      m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_ATT, m_nEffectParma2);
  }
};
BUFF_CLASS(BuffChangeAttack)

using BuffChangeDefense = BuffChangeProperty<PRO_DEF>;
BUFF_CLASS(BuffChangeDefense)

/// He walks, and his animations play, faster by parameter 1.
class BuffChangeSpeed : public BuffBase {
  void _do() override { changeScales(m_nSpeedScale = m_nEffectParma1); }
  void _undo() override { changeScales(-m_nSpeedScale); }
  bool isShortened() const override { return m_nEffectParma1 < 1; }
  bool isLimitMoveBuff() const override {
    return m_nEffectId != BUFF_IMPRISON && BuffBase::isLimitMoveBuff();
  }

  void changeScales(double by) {
    Actor& carrier = *m_tSprite;
    carrier.m_tMoveCtrl.changeSpeedScale(by);
    carrier.m_nAniPlayScale += by;
    if (carrier.m_armature && !carrier.m_bIsStun && !carrier.isDying()) carrier.continueAction();
  }

  double m_nSpeedScale = 0;  // what it gave; stacking changes only the parameter
};
BUFF_CLASS(BuffChangeSpeed)

/// A soldier's own gun fires faster by parameter 1, and for free. A melee monster waits that much longer.
class BuffChangeAttSpeed : public BuffBase {
  void _do() override {
    if (auto* monster = dynamic_cast<CommonEnemy*>(m_tSprite); monster && monster->m_bIsCloseCompbat) {
      monster_ = monster;
      given_ = monster->m_nAttackInterval * m_nEffectParma1;
      monster->m_nAttackInterval += given_;
    }
    auto* soldier = dynamic_cast<Role*>(m_tSprite);
    if (!soldier || !soldier->m_tWeapon || soldier->m_nCamp == CAMP_FRIEND) return;
    gun_ = soldier->m_tWeapon;
    gun_->upgradeShotSpeed(given_ = m_nEffectParma1);
    if (world().design.ChangeGun) gun_->m_bIsReduceBullet = false;
  }
  void _undo() override {
    if (monster_) monster_->m_nAttackInterval -= given_;
    if (!gun_) return;
    gun_->upgradeShotSpeed(-given_);
    gun_->m_bIsReduceBullet = true;
  }

  double given_ = 0;
  CommonEnemy* monster_ = nullptr;
  Weak<Weapon> gun_;  // he may hold another by the end
};
BUFF_CLASS(BuffChangeAttSpeed)
}  // namespace
