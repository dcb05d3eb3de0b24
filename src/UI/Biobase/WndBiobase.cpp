#include "UI/Biobase/WndBiobase.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/BioStart.h"
#include "UI/Common/TextPages.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndGetRareItem.h"
#include "UI/Item/WndPopupBox.h"
#include "UI/Shop/WndAllShop.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;

SCP_METHODS(WndBiobase, fitList, onReset, onAdd, onBuy)
OFFER(WndBiobase, openWnd, isExist, backopenWnd, getTeachPos, getPosition)

namespace {
/// Where the nodes stand on the map. A longer board is cut off.
constexpr Point tPos[] = {{145, 177},  {380, 144},  {313, 278},  {205, 411},  {440, 438},  {579, 338},
                          {595, 183},  {756, 129},  {862, 245},  {821, 396},  {1058, 388}, {1117, 175},
                          {1308, 131}, {1330, 338}, {1439, 432}, {1657, 377}, {1511, 271}, {1516, 114},
                          {1727, 121}, {1797, 267}, {2039, 238}, {2165, 108}, {2280, 251}, {2175, 382},
                          {2365, 432}, {2440, 289}, {2462, 132}, {2640, 110}, {2790, 213}, {2710, 338}};

/// How much of the map's right end is hidden from a player who stands before that node.
constexpr struct Fog {
  int before;
  double width;
} tFogWidth[] = {{6, 1800}, {10, 1318}, {14, 982}, {16, 657}, {18, 543}, {22, 205}};
constexpr int fogTag = 100, fogOrder = 1000;

struct LastBattle {
  enum { Nothing, Lost, Left } m_nShowTip = Nothing;
};

bool isDone(const Record& node) { return node.get("Status").truthy(); }

/// Dots that lead from one node to the next.
void addPath(HXUIElement& map, Point from, Point to) {
  constexpr double spacing = 24;
  const int steps = static_cast<int>(std::hypot(to.x - from.x, to.y - from.y) / spacing);
  for (int i = 1; i < steps; ++i) {
    const auto dot = HXUIImage::create();
    dot->setFile("biobase/biobase_step.png");
    dot->setPosition(from + (to - from) * (1.0 * i / steps));
    map.addChild(dot, -1);
  }
}
}  // namespace

WndBiobase::WndBiobase()
    : Window({.cover = Cover::Scene, .buttons = StandardButtons{.info = true}, .closeAfter = std::nullopt}) {}

void WndBiobase::openWnd() {
  dealOutSide(OutSide::close);
  open();
}

void WndBiobase::backopenWnd() {
  GlobalFuncOrder::reopenAfterBattle({popupOf("WndBiobase.openWnd"), waitForWindow("WndAllShop")});
}

void WndBiobase::noteDefeat() {
  auto& tip = loginPart<LastBattle>().m_nShowTip;
  if (tip == LastBattle::Nothing) tip = LastBattle::Lost;
}

void WndBiobase::noteLeaving() { loginPart<LastBattle>().m_nShowTip = LastBattle::Left; }

Value WndBiobase::getTeachPos() {
  const CellBiobaseBtn* first = isExist() ? instance()->cellAt(0) : nullptr;
  return first ? Util::getElementPos(first->findChild("btnNode")) : nil;
}

void WndBiobase::onOpen() {
  AudioMgr::playClick();
  regOne<&WndBiobase::parse_POINTS_GetBiochemistryListOk>(POINTS_GetBiochemistryListOk);
  regOne<&WndBiobase::requestBoard>(POINTS_ResetBiochemistryPointsOk);
  regOne<&WndBiobase::parse_POINTS_GetGunCollectInfoOk>(POINTS_GetGunCollectInfoOk);
  fitList();
  root().enableSchedule("fitList", 0.5);  // the screen may change its shape
  requestBoard();
  CellTeach::nextTeach();
  if (std::exchange(loginPart<LastBattle>().m_nShowTip, LastBattle::Nothing) != LastBattle::Lost) return;
  ask(POINTS_GetChangeGunList, {}, [](const Table& guns) {  // with the injury of the last defeat
    if (const int seconds = guns["nHurtTime"].integerOr(0); seconds > 0)
      Tips::ask(LangMgr::format("TEXT_BIOBASE_FAILTIP", seconds));
  });
}

/// A wider screen shows more of the map. A tutorial holds it still.
void WndBiobase::fitList() {
  auto& list = child<HXUIFreeListContainer>("freeList");
  const Rect screen = Director::visiblePart();
  const Size window = root().getContentSize();
  const Size size{std::max(window.w, window.h * screen.w / screen.h), list.getContentSize().h};
  if (size != list.getContentSize()) list.setContentSize(size);
  list.setEnableMoveHorizontal(!GlobalData.m_tTeach.m_bTeach);
}

void WndBiobase::requestBoard() { send(POINTS_GetBiochemistryList); }

void WndBiobase::parse_POINTS_GetBiochemistryListOk(const Table& reply) {
  BioStart::storeBoard(reply);
  m_tData = &playerRecord("PlayerBioBase");
  buildMap();
  showResets();
  updateGun();
  for (auto [label, privilege] : {std::pair{"ttfVIPTip", VipProcess::VIPPRIVILAGE_SHENGHUACOUNT},
                                  {"ttfHunshiVIPTip", VipProcess::VIPPRIVILAGE_SHENGHUA}}) {
    const VipProcess::ShowText hint = VipProcess::getShowText(privilege);
    setText(label, hint.show);
    child(label).setColor(hint.color);
  }
}

// ---- nodes

int WndBiobase::nodeCount() const {
  const Table* nodes = m_tData ? m_tData->get("BioMonsterList").tableOrNull() : nullptr;
  return nodes ? std::min<int>(nodes->length(), std::ssize(tPos)) : 0;
}

Record& WndBiobase::nodeAt(int index) const {
  return *Record::from(m_tData->get("BioMonsterList")[index + 1]);
}

CellBiobaseBtn* WndBiobase::cellAt(int index) const {
  return boundTo<CellBiobaseBtn>(child("conNodes").getChildByTag(index));
}

WndBiobase::NodeStatus WndBiobase::getBtnItemStatusByIndex(int index) const {
  if (isDone(nodeAt(index))) return {true, &nodeAt(index)};
  while (index > 0 && !isDone(nodeAt(index - 1))) --index;
  return {false, &nodeAt(index)};
}

void WndBiobase::setMonSterSignByTag(int index) {
  if (CellBiobaseBtn* cell = cellAt(index)) cell->setCanAttack(true);
}

void WndBiobase::setBoxCanOpen(int index) {
  if (CellBiobaseBtn* cell = cellAt(index)) cell->setBoxCanOpen();
}

void WndBiobase::markCurrent(int index) {
  if (isDone(nodeAt(index))) return;
  const bool isStage = nodeAt(index).get("Type") == GlobalDefine::tBioMonster::STAGE;
  isStage ? setMonSterSignByTag(index) : setBoxCanOpen(index);
}

void WndBiobase::updateMosterListItem(int index) {
  if (CellBiobaseBtn* cell = cellAt(index)) cell->update();
}

/// The nodes come outwards from the current one, which follows the last that is done.
void WndBiobase::buildMap() {
  child("conNodes").removeAllChildrenWithCleanup();
  const int count = nodeCount();
  int current = count - 1;
  while (current > 0 && !isDone(nodeAt(current)) && !isDone(nodeAt(current - 1))) --current;
  oneByOne("conNodes", count, 0.08, [this, current](int distance) {
    addNode(current + distance);
    distance > 0 ? addNode(current - distance) : markCurrent(current);
  });
  if (count == 0) return;
  _createFogByIndex(current);
  setMoveElementPos(tPos[current].x);
}

void WndBiobase::addNode(int index) {
  if (index < 0 || index >= nodeCount()) return;
  auto [element, cell] = CellBiobaseBtn::createElement(nodeAt(index));
  element->setPosition(tPos[index]);
  child("conNodes").addChild(element, 0, index);
  if (index > 0) return addPath(child("conNodes"), tPos[index - 1], tPos[index]);
  CellTeach::nextTeach();
}

void WndBiobase::setMoveElementPos(double x) {
  auto& list = child<HXUIFreeListContainer>("freeList");
  list.setPositionUpdatePolicy(1);
  list.update();
  list.setPositionUpdatePolicy(0);
  list.slideToPosition(0, list.getContentSize().w / 2 - x, 0, 1, "");
}

void WndBiobase::_createFogByIndex(int index) {
  removeBeforeCon();
  const Fog* fog = std::ranges::find_if(tFogWidth, [index](const Fog& row) { return index < row.before; });
  if (fog == std::end(tFogWidth)) return;
  HXUIElement& map = child("conMap");
  const Ref<HXUIElement> element = HXUISystem::createElement("conFog_WndBiobase");
  element->setPosition(map.getContentSize().w - fog->width, 0);
  map.addChild(element, fogOrder, fogTag);
}

void WndBiobase::removeBeforeCon() {
  if (HXUIElement* fog = child("conMap").getChildByTag(fogTag)) fog->removeFromParentAndCleanup();
}

// ---- the gun that is being collected

void WndBiobase::updateGun() {
  const Value& gun = m_tData->get("CurCollectGun");
  if (gun.isNil()) return;
  auto [element, icon] = CellEquipment::createElement();
  icon->setWndData(1, gun, GlobalDefine::ItemWndType::POPUPBOXGUN, callback<&WndPopupBox::showOther>(), gun);
  icon->setGun();
  child("conGunIcon").removeAllChildrenWithCleanup();
  child("conGunIcon").addChild(element);
  setText("txtGunDebris_WndBioBase", LangMgr::get("TEXT_BIOBASE_GUNDEBRIS"));
  setText("txtGunDebrisValue_WndBioBase", m_tData->get("CurCollectProcess"));
}

void WndBiobase::addGunDebris(int count) {
  int owned = 0, needed = 0;
  std::sscanf(m_tData->get("CurCollectProcess").toText().c_str(), "%d/%d", &owned, &needed);
  if (owned >= needed - count) return;  // the server tells of a complete gun
  m_tData->set("CurCollectProcess", std::to_string(owned + count) + "/" + std::to_string(needed));
  updateGun();
}

void WndBiobase::getNewGun(int nNewGunId) {
  WndGetRareItem::openWnd("Record", m_tData->get("CurCollectGun"));
  send(POINTS_GetGunCollectInfo, {{"nNewGunId", nNewGunId}});
}

void WndBiobase::parse_POINTS_GetGunCollectInfoOk(const Table& reply) {
  if (!m_tData) return;
  BioStart::storeCollectedGun(reply);
  updateGun();
  for (int i = 0; i < nodeCount(); ++i) {
    if (nodeAt(i).get("Type") != GlobalDefine::tBioMonster::GUNCHIP) continue;
    nodeAt(i).set("Ico", reply["sItemIcon"]);
    updateMosterListItem(i);
  }
}

// ---- buttons

void WndBiobase::showResets() {
  setText("txtResetCount_WndBisbase",
          LangMgr::format("TEXT_BIOBASE_RESETS", LangMgr::get("TEXT_BIOBASE_REST"),
                          m_tData->get("ReSetTimes").integerOr(0)));
}

void WndBiobase::onReset() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_ROLE, false);
  if (!m_tData) return requestBoard();  // it was refused
  if (m_tData->get("ReSetTimes").integerOr(0) <= 0)
    return VipProcess::doShowTip(VipProcess::VIPPRIVILAGE_SHENGHUACOUNT);
  Tips::ask(m_tData->get("ResetTip").textOr(""),
            callback(this, [this] { send(POINTS_ResetBiochemistryPoints); }));
}

void WndBiobase::onAdd() {
  AudioMgr::playClick();
  VipProcess::doBuyWnd(VipProcess::ShopItem::BioBaseReset, 0, callback<&WndBiobase::onResetsBought>(this));
}

void WndBiobase::onResetsBought(int, const Value& amount) {
  if (!m_root || !m_tData) return;
  m_tData->set("ReSetTimes", m_tData->get("ReSetTimes").integerOr(0) + amount.integerOr(0));
  showResets();
}

void WndBiobase::onBuy() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_ROLE, false);
  WndAllShop::onOpenWnd(GlobalDefine::ShopType::WRAITHSTONESHOPS);
}

void WndBiobase::onInfo() {
  constexpr int bioBaseRules = 28;
  WndExplain::openWnd(bioBaseRules);
}
