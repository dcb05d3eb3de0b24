// Spiders: they never strike, but run at the soldier and blow up beside him.
#pragma once

#include "Battle/Monsters/CommonEnemy.h"

class BlastEnemy : public CommonEnemy {
  SCP_CLASS(BlastEnemy, CommonEnemy)

 public:
  BlastEnemy();
  void initExtendParams(const Table& params) override;
  void onCreated() override;
  /// Ignores the abilities given to it, since to blow up is its only one.
  void initFeatureSkill(FeatureSkillList&, int) override {}
  void setFeatureSkills(FeatureSkillList) override {}
  void setState(int state) override;

  /// How far the blast reaches with which it dies; 0: it is harmless. Whoever sets this puts the blast's
  /// strength, and an ice spider's buff, into m_tAttInf.
  double m_nAOERange = 0;

 protected:
  void setAIType(int type) override;
  void startDying() override;
};

/// The ice spider, whose blast is given a buff.
class BlastIceEnemy : public BlastEnemy {
  SCP_CLASS(BlastIceEnemy, BlastEnemy)
};
