// One node of the bio-base's map: a stage, or the chest, gun fragment or clip behind it.
#pragma once

#include "ClientData/Record.h"
#include "UI/Window.h"

class CellBiobaseBtn : public View {
  UI_VIEW(CellBiobaseBtn, View)

 public:
  /// A BioMonster record of the board.
  explicit CellBiobaseBtn(Record& node) : m_tData(&node) {}
  /// Draws it again from its record.
  void update();
  /// Lets it shine as the one to tap next, unless it is done.
  void mark();

 private:
  void onOpen() override;
  int type() const { return m_tData->get("Type").integerOr(-1); }
  int index() const { return m_tData->get("Index").integer(); }
  bool isDone() const { return m_tData->get("Status").truthy(); }
  std::string picture() const;

  void onBtn();
  void openStage();
  void sendReward();
  void sendGetRewardInfo();

  Ref<Record> m_tData;
};
