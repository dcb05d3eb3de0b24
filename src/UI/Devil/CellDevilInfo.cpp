/*
 * Draws one devil's row from its record and passes taps, and the end of the countdown, to the
 * WndDevilPanel that owns it. updateUICell fills pictures, texts and the health bar and then calls
 * showState for what depends on the status. The row keeps no selection of its own: the panel
 * decides which devil is selected and tells each row through the setCell methods.
 */
#include "UI/Devil/CellDevilInfo.h"

#include "Records/Record.h"
#include "UI/Devil/WndDevilPanel.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellDevilInfo, onBtnSelect, onGainAward)

namespace {
using Pictures = std::array<const char*, 3>;
constexpr Pictures frames = {"common/button/btn_item_green_bg_nor.png",
                             "common/button/btn_item_blue_bg_nor.png",
                             "common/button/btn_item_purple_bg_nor.png"};
constexpr Pictures captions = {"legion/text_taopaoshijian.png", "devil/text_moshenyitaopao.png",
                               "devil/text_moshenbeijisha.png"};

/// Shows the picture of that number, from 1. Another number changes nothing.
void choosePicture(HXUIImage& image, const Pictures& pictures, const Value& number) {
  // The numbers count from 1 and the array from 0, so quality 3 takes pictures[2], the purple
  // frame. A value that is no integer becomes 0 and fails the check.
  if (const int place = number.integerOr(0); place >= 1 && place <= std::ssize(pictures))
    image.setFile(pictures[place - 1]);
}
}  // namespace

const Value& CellDevilInfo::id() const { return devil().get("DevilId"); }

void CellDevilInfo::updateUICell() {
  choosePicture(child<HXUIImage>("imgIconBg"), frames, devil().get("DevilQuality"));
  child<HXUIImage>("imgIcon").setFile(devil().get("DevilIcon").textOr(""));
  setText("txtDevilLevel", devil().get("DevilLevel"));
  setText("txtDevilName", devil().get("DevilName"));
  setText("txtFinder", devil().get("PlayerName"));
  showState();

  const double left = devil().get("RemainderHp").toNumber().numberOr(0),
               total = devil().get("DevilTotalHp").toNumber().numberOr(0);
  setText("txtCurrentHP", devil().get("RemainderHp"));
  // A devil with 250 of 1000 points left fills 25 percent. A total of 0, or one that is no number,
  // gives an empty bar and avoids the division.
  child<HXUIProgress>("progHP").setPercentage(total > 0 ? 100 * left / total : 0);
}

void CellDevilInfo::showState() {
  const Value &status = devil().get("DevilStatus"), &deadline = devil().get("FleeTime");
  choosePicture(child<HXUIImage>("imgDevilState"), captions, status);
  show("btnGainAward", status == DevilStatus::killed);
  show("conRight", status != DevilStatus::killed);
  if (status == DevilStatus::active && deadline.isNumber())
    showCountdown("txtRunTime", deadline.number(), [this] { flee(); });
}

void CellDevilInfo::setCellBtnEnable(bool takesTaps) {
  child("btnSelect_CellGemInfo").setTouchEnable(takesTaps);
}

void CellDevilInfo::setCellBtnVisible(bool isSelected) { show("conKuang", isSelected); }

void CellDevilInfo::setCellFontColor(bool isSelected) {
  for (auto label : {"txtDevilName", "txtRunTime", "txtFinder", "txtFinderCaption"})
    child(label).setColor(isSelected ? Color{49, 49, 49} : Color{255, 255, 255});
}

// Runs when the countdown ends. id() refers into the record, so the panel gets a copy that
// outlives the devil's entry, which it takes out of the list during this call.
void CellDevilInfo::flee() {
  record().set("DevilStatus", DevilStatus::fled);
  parent<WndDevilPanel>()->runAwayCallBack(Value(id()));
}

void CellDevilInfo::onBtnSelect() { parent<WndDevilPanel>()->selectCallBack(id()); }

void CellDevilInfo::onGainAward() { parent<WndDevilPanel>()->gainCallBack(id()); }
