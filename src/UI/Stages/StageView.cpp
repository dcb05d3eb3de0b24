#include "UI/Stages/StageView.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerPictures.h"
#include "Records/Record.h"
#include "UI/Announce/WndUpgradeGuide.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndPopupBox.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

std::string StageView::getSectionHeadFile(int sectionId) {
  constexpr const char* numbers[] = {"yi", "er", "san", "si", "wu", "liu", "qi", "ba", "jiu", "shi", "shiyi"};
  const bool isNamed = sectionId >= 1 && sectionId <= std::ssize(numbers);
  return "common/text/headline/text_head_" +
         (isNamed ? "di" + std::string(numbers[sectionId - 1]) + "zhang" : "fuben") + ".png";
}

int StageView::numberInChapter(int pointId) { return pointId % 10 == 0 ? 10 : pointId % 10; }

std::string_view StageView::chestFile(bool isClaimed) {
  return isClaimed ? "items/item_box_open_2.png" : "items/item_box_2.png";
}

void StageView::showCondition(View& view, std::string_view image, std::string_view label, const Value& text,
                              bool isMet) {
  view.setText(label, text);
  view.child<HXUIImage>(image).setFile(isMet ? star : missedStar);
  if (isMet) view.child(label).setColor(255, 255, 0);
}

std::string StageView::asMarkup(const std::string& remark, int fontSize) {
  auto isCapitalAt = [&](size_t at) { return at < remark.size() && remark[at] >= 'A' && remark[at] <= 'Z'; };
  const size_t opening = remark.find('<'), closing = remark.find("</");
  if (closing != remark.npos && opening < closing && isCapitalAt(opening + 1) && isCapitalAt(closing + 2))
    return remark;
  return R"(<T C="255,255,255" S=")" + std::to_string(fontSize) + "\">" + remark + "</T>";
}

std::string StageView::powerRow(std::string_view titleKey, int power, bool isBeyondPlayer) {
  return LangMgr::format("POINT_POWER_ROW", LangMgr::get(titleKey),
                         isBeyondPlayer ? "255,0,0" : "255,255,255", power);
}

std::string StageView::triesOf(const Record& stage) {
  return std::to_string(stage.get("CurChallengingTimes").integerOr(0)) + "/" +
         std::to_string(stage.get("TotalChallengingTimes").integerOr(0));
}

void StageView::addDrop(HXUITableContainer& drops, const Value& item, double scale, int kindOfGoods) {
  const bool isGun = item["m_nItemType"] == GlobalDefine::ItemType::GUN;
  auto [element, icon] = CellEquipment::createElement();
  icon->setWndData(scale, item, isGun ? GlobalDefine::ItemWndType::POPUPBOXGUN : kindOfGoods,
                   callback<&WndPopupBox::showOther>(), item);
  drops.setCellElement(element);
}

void StageView::showHelper(View& view, const Table& helper, const HelperElements& elements) {
  PlayerProcess::setPlayerIcon(view.child<HXUIImage>(elements.head),
                               *table({{"nLoginType", 1}, {"nPlayerSex", helper["sex"]}}));
  view.setText(elements.name, helper["name"]);
  view.setText(elements.level, helper["level"]);
  view.setText(elements.combat, helper["combat"]);
}

void StageView::adviseToGrow(std::string_view advice, std::string_view otherKey, const Callback& other) {
  WndShowTip::openMultiTipWindow(
      {LangMgr::get(otherKey), "common/button/btn_blue_144.png", other},
      {LangMgr::get("POINT_TXT_UPGRADE_COMBAT_YELLOW"), "common/button/btn_yellow_144.png",
       callback<&WndUpgradeGuide::onOpenWnd>(), WndUpgradeGuide::Stronger},
      advice);
}
