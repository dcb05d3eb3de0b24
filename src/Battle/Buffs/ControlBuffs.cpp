// Buffs that keep their carrier from moving, acting or seeing.
#include "Battle/Buffs/BuffBase.h"
#include "Battle/Player/Role.h"
#include "core/random.h"

namespace {
/// Holds him where he stands, and is seen to break shortly before it lets go.
class BuffHold : public BuffBase {
 protected:
  void _do() override {
    if (std::exchange(broken_, false)) m_tBuffEffect.changeToExploe(false);
    m_tSprite->setState(ST_STAND);
  }
  void update(double clock) override {
    constexpr double breakTime = 0.4;
    BuffBase::update(clock);
    if (m_bTimeControll && age(clock) > m_nBuffTime - breakTime && !std::exchange(broken_, true))
      m_tBuffEffect.changeToExploe();
  }

 private:
  bool broken_ = false;
};

class BuffStun : public BuffHold {
  void _do() override {
    m_tSprite->m_tBufferMgr.clearImprisonBuff();
    BuffHold::_do();
    m_tSprite->m_bIsStun = true;
    holdPose();
  }
  /// A hit makes him flinch, after which his animations would play on.
  void update(double clock) override {
    BuffHold::update(clock);
    if (m_tSprite && m_tSprite->m_nState == ST_STAND) holdPose();
  }
  void holdPose() const {
    if (m_tSprite->m_armature) m_tSprite->m_armature->pause();
  }
  void _undo() override {
    m_tSprite->m_bIsStun = false;
    if (m_tSprite->m_armature) m_tSprite->m_armature->resume();
  }
};
BUFF_CLASS(BuffStun)

/// He can still fight.
class BuffImprison : public BuffHold {
  void _do() override {
    m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_IMPRISON);
    BuffHold::_do();
    m_tSprite->m_bIsImprison = true;
  }
  void _undo() override { m_tSprite->m_bIsImprison = false; }
  bool isLimitMoveBuff() const override { return true; }
};
BUFF_CLASS(BuffImprison)

/// It only shows.
class BuffFrozen : public BuffBase {
  bool isShortened() const override { return true; }
  bool isLimitMoveBuff() const override { return true; }
};
BUFF_CLASS(BuffFrozen)

/// The soldier walks against the stick while he has it.
class BuffConfusion : public BuffBase {
  void _do() override { m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_CONFUSION); }
};
BUFF_CLASS(BuffConfusion)

class BuffSilent : public BuffBase {
  void _do() override {
    m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_SILENT);
    m_tSprite->m_bIsSilent = true;
  }
  void _undo() override { m_tSprite->m_bIsSilent = false; }
};
BUFF_CLASS(BuffSilent)

/// Parameter 1 of his attacks miss.
class BuffBlindness : public BuffBase {
  void _do() override { m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_BLINDNESS); }
  void resetEndless(const BuffBase& newcomer) override {
    BuffBase::resetEndless(newcomer);
    _do();
  }
  bool checkBlindness() const override { return Random::whole(1, 100) / 100.0 <= m_nEffectParma1; }
};
BUFF_CLASS(BuffBlindness)

/// The player sees only as far as parameter 2.
class BuffBlind : public BuffBase {
  void _do() override {
    m_tSprite->showGeneralTetEffByImg(JumpFont::TEXT_BLIND);
    setBlind(true);
  }
  void _undo() override { setBlind(false); }
  void setBlind(bool blind) const {
    if (m_tSprite == Role::current()) Role::current()->setBlind(blind, m_nEffectParma2);
  }
};
BUFF_CLASS(BuffBlind)
}  // namespace
