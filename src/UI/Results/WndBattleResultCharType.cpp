#include "UI/Results/WndBattleResultCharType.h"

#include <map>

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Protocol/Stages/BattleEntry.h"
#include "core/error.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndBattleResultCharType, _runProg, _setMaterialCon)

void WndBattleResultCharType::onOpenWnd(const Ref<Table>& tData, std::string_view sType) {
  static const std::map<std::string_view, int> m_tAllInfo = {
      {"BIO", BattleInfo | Delay}, {"CONSORTIA", Coins | Delay | FTBox}, {"WARBUFF", Tip},
      {"ROLL", Coins | Delay},     {"TD", Prog | Tip | FTBox},           {"PVPCROSS", Delay | FTBox}};
  check(m_tAllInfo.contains(sType), "no result is of the type " + std::string(sType));
  if (isExist()) return;
  endControls();
  const int parts = m_tAllInfo.at(sType);
  // A reply would refuse the names that it lacks.
  const Ref<Table> data = tData ? BattleEntry::dataOf(*tData) : table();
  whileInBattle(parts & Delay ? 1.5 : 0, [data, parts] {
    if (!isExist()) open(data, parts);
  });
}

void WndBattleResultCharType::onOpen() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::EFFECT_FIGHT_WIN, false);
  const Table& info = *m_tInfoFromBattle;
  if (info.has("sTitle")) setText("txtTitle", info["sTitle"]);
  setText("txtNote", info["sNote"]);
  show("conCoins", m_parts & Coins);
  setText("txtCoins", info["nGoldBonus"].isNumber() ? info["nGoldBonus"] : Value(0));
  const Value& experienceGained = info["nExpBonus"];
  show("conExp", m_parts & Coins && experienceGained.numberOr(0) > 0);
  setText("txtExp", experienceGained);
  show("conLevelAndProg", m_parts & Prog);
  if (m_parts & Prog) showExperience(*experience(), 50);
  const std::string message = m_parts & Tip ? info["sMsg"].textOr("") : "";
  show("conResultTip", !message.empty());
  setText("ttfResultTip", message);
  show("conMiddleAll", m_parts & BattleInfo);
  if (m_parts & BattleInfo) showStatistics();
  if (m_parts & FTBox) showLines();
  show("conDrops", drops() && drops()->length() > 0);
  arrangeParts();
}

Ref<Table> WndBattleResultCharType::experience() const {
  auto fields = table({{"nExpBonus", m_tInfoFromBattle->get("nExpBonus")}});
  for (auto [field, member] : {std::pair{"nPlayerLevel", "PlayerLevel"},
                               {"nCurExp", "PlayerCurrentExp"},
                               {"nUpgradeExp", "PlayerNextExp"},
                               {"nNextUpgradeExp", "PlayerNextExp"}})
    fields->set(field, m_tInfoFromBattle->has(field) ? m_tInfoFromBattle->get(field)
                                                     : playerRecord("PlayerInfoBase").get(member));
  return fields;
}

void WndBattleResultCharType::showLines() {
  const Table* lines = m_tInfoFromBattle->get("tFreeTextDisplay").tableOrNull();
  for (int i = 1; lines && i <= std::min(3, lines->length()); ++i) {
    const std::string number = std::to_string(i);
    show("conLine" + number);
    child<HXUIImage>("imgParam" + number).setFile(m_tInfoFromBattle->get("tImgDes")[i].text());
    setText("ftPos" + number, lines->get(i));
  }
}

/// Those that show stand one below the other, in the middle of their room.
void WndBattleResultCharType::arrangeParts() {
  constexpr double gap = 12;
  std::vector<HXUIElement*> shown;
  double height = -gap;
  for (auto name : {"conResultTip", "conLine1", "conLine2", "conLine3", "conCoins", "conExp", "conMiddleAll",
                    "conLevelAndProg", "conDrops"})
    if (HXUIElement& part = child(name); part.getVisible()) {
      shown.push_back(&part);
      height += part.getContentSize().h + gap;
    }
  double top = (child("conParts").getContentSize().h + height) / 2;
  for (HXUIElement* part : shown) {
    top -= part->getContentSize().h;
    part->setPosition({0, top});
    top -= gap;
  }
}

void WndBattleResultCharType::_runProg() {
  if (m_parts & Prog && m_tInfoFromBattle->get("nExpBonus").numberOr(0) > 0) runExperience(0);
}

void WndBattleResultCharType::_setMaterialCon() {
  if (drops()) showDrops(*drops(), {});
}
