// The forge: guns and equipment are strengthened, starred, advanced and gilded, or taken apart.
#pragma once

#include "UI/Growth/GrowthWindow.h"

class WndEquipment : public GrowthWindow {
  GROWTH_WINDOW(WndEquipment)

 public:
  /// Opens the forge on a tab: 1 strengthening (also without one), 2 stars, 3 advancing, 4 gilding.
  static void onOpenWnd(const Value& tab = nil);
  static void reFreshUI() { refresh(); }
  static Value getStarTabPos() { return getPosition("tab2"); }
  static Value getAdvanceTabPos() { return getPosition("tab3"); }
  static Value getGildTabPos() { return getPosition("tab4"); }
  /// Gives the anchor of the first piece that is no gun; nil without one.
  static Value getArmourRowPos();
  static Value getDecomposeBtnPos() { return getPosition("btnDecompose"); }
  explicit WndEquipment(int tab);

 private:
  void onOpen() override;
  void onDecompose();
  void requestChoices() override;
  void offerChosen() override;
  void parse_PLAYER_GetEquipmentGrowListOk(Table& reply);
  void parse_SMITHY_GetUpgradeInfoOk(const Table& reply);
  void parse_StepInfoOk(const Table& reply);

  Ref<Table> m_gear = table();
};

class WndDecomEquipment : public GrowthWindow {
  GROWTH_WINDOW(WndDecomEquipment)

 public:
  static void openWnd();
  WndDecomEquipment() : GrowthWindow("DecomEquipment") {}

 private:
  void onOpen() override;
  void requestChoices() override;
  void offerChosen() override;
  void parse_SMITHY_GetDecomposeListOk(Table& reply);
  void parse_SMITHY_DecomposeOk();

  Ref<Table> m_gear = table();
};
