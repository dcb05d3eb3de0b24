#include "Protocol/Player/EquipProcess.h"

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"

bool EquipProcess::judge(const Value& step, const Table& stuff, bool isQuiet) {
  if (step.isNil() || step["m_tMaterialList"].isNil()) return false;
  for (const auto& [key, material] : step["m_tMaterialList"].table()) {
    const Value& owned = stuff[material["m_nItemId"]];
    if (!owned.isNil() && owned["m_nItemCount"].number() >= material["m_nItemCountHope"].number()) continue;
    if (!isQuiet) Tips::ask(LangMgr::get("POPUPBOX_NORANKSTUFF"));
    return false;
  }
  if (isQuiet || step["m_nSpandGold"].numberOr(0) <= ThePlayer::gold()) return true;
  VipProcess::doBuyWnd(VipProcess::ShopItem::Gold);
  return false;
}

void EquipProcess::getAttrListDesc(std::vector<std::string>& lines, std::string_view color,
                                   const Table& attributes, std::string_view prefix) {
  constexpr struct {
    const char *member, *label, *unit = "";
  } shown[] = {
      {"m_nHp", "ATTR_HP"},     {"m_nAttack", "ATTR_ATTACK"},     {"m_nDefense", "ATTR_DEFENSE"},
      {"m_nCrit", "ATTR_CRIT"}, {"m_nAccurate", "ATTR_ACCURATE"}, {"m_nAmplifyDamage", "ATTR_ADDHARM", "%"}};
  for (const auto& [member, label, unit] : shown) {
    const Value& value = attributes[member];
    if (value.numberOr(-1) == -1) continue;
    lines.push_back("<T C=\"" + std::string(color) + "\" S=\"22\" P=\"1\">" + std::string(prefix) +
                    LangMgr::get(label) + ":" + value.toText() + unit + "</T>");
    lines.push_back("<BR>5</BR>");
  }
}

bool EquipProcess::_judgeUpRank(const Table& item, const Table& stuff, bool bChkNew) {
  return judge(item["m_tItemUpQualityInfo"], stuff, bChkNew);
}

bool EquipProcess::_judgeGild(const Table& item, const Table& stuff, bool bChkNew) {
  return judge(item["m_tItemGoldPlatingInfo"], stuff, bChkNew);
}

bool EquipProcess::_judgeAdvanced(const Table& item, const Table& stuff, bool bChkNew) {
  return judge(item["m_tItemAdvancedInfo"], stuff, bChkNew);
}
