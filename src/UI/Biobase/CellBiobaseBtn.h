// One node of the bio-base's map: a stage, or the chest, gun fragment or clip behind it.
#pragma once

#include "Records/Record.h"
#include "UI/Window.h"

class CellBiobaseBtn : public View {
  UI_VIEW(CellBiobaseBtn, View)

 public:
  /// Makes the node of a BioMonster record.
  explicit CellBiobaseBtn(Record& node) : m_tData(&node) {}
  /// Draws the node again from its record.
  void update();
  /// Lights a stage's base, and lets the stage shine as the one to fight next or ends that.
  void setCanAttack(bool shines);
  /// Lets a reward of any kind shine as the one to claim next.
  void setBoxCanOpen() { shine(true); }

 private:
  void onOpen() override;
  int type() const { return m_tData->get("Type").integerOr(-1); }
  int index() const { return m_tData->get("Index").integer(); }
  bool isDone() const { return m_tData->get("Status").truthy(); }
  std::string picture() const;
  void shine(bool shines);

  void onBtn();
  void openStage();
  void sendReward();
  void sendGetRewardInfo();

  Ref<Record> m_tData;
};
