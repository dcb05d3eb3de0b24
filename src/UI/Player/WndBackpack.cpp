#include "UI/Player/WndBackpack.h"

#include "Global/State/CarriedGuns.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Common/WndShowTip.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Player/CellEquipmentSubPopupBox.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

namespace {
OFFER(WndBackpack, setCreateStatus, getGunList, getEquipmentPos, getGunPos)

/// The items of the bag's lists, one list after another.
Ref<Table> itemsOf(std::initializer_list<const char*> lists) {
  auto items = list();
  if (Record* pack = findPlayerRecord("PlayerPack"))
    for (const char* name : lists)
      if (Value stored = pack->getPreListValue(name); stored.isTable())
        for (const auto& [key, item] : stored.table()) items->append(item);
  return items;
}
}  // namespace

SCP_METHODS(WndBackpack, onPage, onTick, onUnlock)
SCP_METHODS(CellPackItem)

WndBackpack::WndBackpack()
    : m_items(*this, {.table = "tabItems", .cell = newCell<CellPackItem>, .perTick = 5, .onScreen = 30}) {}

WndBackpack* WndBackpack::instance() {
  HXUIElement* windows = Window::layer();
  HXUIElement* bag = windows ? windows->getChildElement("WndBackpack") : nullptr;
  return boundTo<WndBackpack>(bag);
}

Value WndBackpack::findItem(const Record& item) {
  const Ref<Table> items = itemsOf({"ArmPacklist", "EquipmentPacklist", "OtherPacklist", "DressedPacklist"});
  for (const Value& other : items->items())
    if (other["m_nItemIndexId"] == item.get("ItemIndexId") && other["m_nItemId"] == item.get("ItemId"))
      return other;
  return nil;
}

void WndBackpack::setCreateStatus(int page, bool isChanged) {
  WndBackpack* bag = instance();
  if (bag && isChanged && page == bag->m_page) bag->showPage();
}

Value WndBackpack::getGunList() { return instance() ? Value(itemsOf({"ArmPacklist"})) : nil; }

Value WndBackpack::placeOfWearable(int itemType) {
  const WndBackpack* bag = instance();
  for (int tag = 0; bag && tag < bag->m_items.getCount(); ++tag) {
    const Value item = bag->m_items.getCellDataByTag(tag);
    const Cell* cell = bag->m_items.getCell(tag);
    if (cell && item["m_nItemType"] == itemType &&
        item["m_nItemNeedLevel"].integerOr(0) <= ThePlayer::level())
      return CellTeach::middleOf(cell->root());
  }
  return nil;
}

void WndBackpack::onOpen() {
  regOne<&WndBackpack::parse_PLAYER_GetPackListOk>(ProtocolDefine::PLAYER_GetPackListOk);
  regOne<&WndBackpack::parse_PLAYER_UnlockPackOk>(ProtocolDefine::PLAYER_UnlockPackOk);
  child<HXUICheckBoxGroup>("groupPage").setCheckIndex(m_page);
  showPage();
  root().enableSchedule("onTick", 2.0 / 30);
}

void WndBackpack::onPage() {
  m_page = child<HXUICheckBoxGroup>("groupPage").getCheckIndex();
  showPage();
  m_items.moveToSelTag(0);
}

void WndBackpack::showPage() {
  m_items.reCreateCellAll(m_page == 0   ? itemsOf({"ArmPacklist", "EquipmentPacklist"})
                          : m_page == 1 ? itemsOf({"OtherPacklist"})
                                        : itemsOf({"DressedPacklist"}));
}

// ---- room

void WndBackpack::parse_PLAYER_GetPackListOk(const Table& reply) {
  m_used = reply["vnItemId"].table().length();
  m_cells = reply["nCanUseCount"].integer();
  showRoom(reply["vnUnlockUseTicket"].table());
}

void WndBackpack::parse_PLAYER_UnlockPackOk(const Table& reply) {
  m_cells += reply["nAddCount"].integer();
  showRoom(reply["vnUnlockUseTicket"].table());
}

void WndBackpack::showRoom(const Table& prices) {
  m_price = prices[1].integerOr(0);
  setText("txtRoom", LangMgr::format("PACK_ROOM", m_used, m_cells));
  show("btnUnlock", m_price > 0);
}

void WndBackpack::onUnlock() {
  auto answered = [this](int answer) {
    if (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM)
      send(ProtocolDefine::PLAYER_UnlockPack, {{"nUnlockCount", 1}});
  };
  WndShowTip::openWnd(Tips::YesOrNo, LangMgr::format("PACK_ASKUNLOCK", m_price), callback(this, answered));
}

// ---- items

void CellPackItem::updateUICell() {
  auto [element, icon] = CellEquipment::createElement();
  auto showDetails = callback([](const Value& item) { CellEquipmentSubPopupBox::openWnd(item, false); });
  icon->setWndData(1, m_tDataIn, GlobalDefine::ItemWndType::PACKGOODS, showDetails, m_tDataIn);
  root().addChild(element);
  const bool isCarried = GlobalFunc::countCarriedBeside(*itemRecord(m_tDataIn)) > 0;
  setText("txtCarried", isCarried ? LangMgr::get("PACK_CARRIED") : "");
}
