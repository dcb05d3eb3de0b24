#include "UI/Biobase/CellBiobaseBtn.h"

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "UI/BattleHud/WndBiobaseGun.h"
#include "UI/Biobase/WndBiobase.h"
#include "UI/Biobase/WndBiobaseRaids.h"
#include "UI/Item/WndGetReward.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;
using namespace GlobalDefine::tBioMonster;

SCP_METHODS(CellBiobaseBtn, onBtn)

namespace {
/// Empty for monsters that resist nothing.
std::string_view resistancePicture(const Value& resistance) {
  return resistance == 1   ? "icon/ico_dfire.png"
         : resistance == 2 ? "icon/ico_dray.png"
         : resistance == 3 ? "icon/ico_dices.png"
                           : "";
}

/// Tells what must be done first.
void tellBlocked(const Record& blocking) {
  const Value& type = blocking.get("Type");
  Tips::ask(LangMgr::get(type == STAGE     ? "TEXT_BIOBASE_NOPASS"
                         : type == CHEST   ? "TEXT_BIOBASE_BOXREWARD"
                         : type == GUNCHIP ? "TEXT_BIOBASE_BOXPIECE"
                                           : "TEXT_BIOBASE_BOXSHOOT"));
}

void parse_POINTS_PreviewBiochemistryRewardOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  WndGetReward::onOpenGetReward()->setWndData(*table({{"tRewardList", PlayerProcess::formatItemList(reply)},
                                                      {"sMark", LangMgr::get("TEXT_STATE_CANPASS")}}),
                                              WndGetReward::Preview);
}

/// The rewards show even when the map has been closed meanwhile.
void parse_POINTS_ReceiveBiochemistryRewardOk(Record& node, Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  node.set("Status", true);
  const Ref<Table> items = ProtocolProcessorBattleRelate::processMoreStronger(reply);
  WndGetReward::onOpenGetReward()->setWndData(*table({{"tRewardList", items}}), WndGetReward::Received);
  WndBiobase* map = WndBiobase::instance();
  if (!map || node.getParentNode() != findPlayerRecord("PlayerBioBase")) return;
  if (reply["nNewGunId"].integer() > 0)
    map->getNewGun(reply["nNewGunId"].integer());
  else if (node.get("Type") == GUNCHIP)
    map->addGunDebris(1);
  map->updateMosterListItem(node.get("Index").integer());
  map->setMonSterSignByTag(node.get("Index").integer() + 1);
}
}  // namespace

void CellBiobaseBtn::onOpen() {
  if (type() < STAGE || type() > CLIP) return show("conMain", false);
  update();
  GlobalFunc::doCellScaleEffect(child("conMain"));
}

std::string CellBiobaseBtn::picture() const {
  if (type() == CHEST) return isDone() ? "items/item_box_open_1.png" : "items/item_box_1.png";
  return type() == CLIP ? "shopitems/ico_prop126.png" : std::string(m_tData->get("Ico").textOr(""));
}

void CellBiobaseBtn::update() {
  auto& image = child<HXUIImage>("imgNode");
  image.setFile(picture());
  image.setGrayRender(isDone());
  child("btnNode").setTouchEnable(!isDone());
  show("conStage", type() == STAGE);
  show("imgPad", type() != STAGE);
  setText("txtNumber", index() / 2 + 1);
  const std::string_view resistance = resistancePicture(m_tData->get("Resistance"));
  show("imgAttr", !resistance.empty());
  child<HXUIImage>("imgAttr").setFile(resistance);
  if (!isDone()) return;
  shine(false);
  child<HXUIImage>("imgBottomNor").setFile("biobase/ico_biobase_boss_bg_144_nor.png");
}

void CellBiobaseBtn::setCanAttack(bool shines) {
  child<HXUIImage>("imgBottomNor").setFile("biobase/ico_biobase_boss_bg_144_sel.png");
  shine(shines);
}

void CellBiobaseBtn::shine(bool shines) {
  constexpr int aboveOthers = 100;
  if (shines) root().setZOrder(aboveOthers);
  show("conCan", shines);
}

// ---- taps

void CellBiobaseBtn::onBtn() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_ROLE, false);
  if (index() == 0) return openStage();
  const auto [isReached, blocking] = WndBiobase::instance()->getBtnItemStatusByIndex(index() - 1);
  if (isReached) return type() == STAGE ? openStage() : sendReward();
  type() == CHEST || type() == CLIP ? sendGetRewardInfo() : tellBlocked(*blocking);
}

void CellBiobaseBtn::openStage() {
  if (index() / 2 < playerRecord("PlayerBioBase").get("SkipPointsNum").integerOr(0))
    WndBiobaseRaids::onOpenWnd(*m_tData);
  else
    WndBiobaseGun::openWnd(*m_tData);
}

void CellBiobaseBtn::sendReward() {
  ProtocolProcessorCommon::ask(
      POINTS_ReceiveBiochemistryReward, table({{"nPointsNum", index() / 2}}),
      callback([node = m_tData](Table& reply) { parse_POINTS_ReceiveBiochemistryRewardOk(*node, reply); }));
}

void CellBiobaseBtn::sendGetRewardInfo() {
  ProtocolProcessorCommon::ask(POINTS_PreviewBiochemistryReward, table({{"nPointsNum", index() / 2}}),
                               callback<&parse_POINTS_PreviewBiochemistryRewardOk>());
}
