#include "UI/Player/CellEquipmentSubPopupBox.h"

#include <algorithm>

#include "Global/State/CarriedGuns.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Item/WndUseOrSale.h"
#include "UI/Player/WndBackpack.h"
#include "core/registry.h"

namespace {
using namespace GlobalDefine;

OFFER(CellEquipmentSubPopupBox, isExist, updateWndStuff)

bool canBeWorn(int type) {
  return type == ItemType::EQUIPMENT || type == ItemType::GUN || type == ItemType::DRESSED ||
         type == ItemType::VEHICLE;
}
bool canBeUsed(int type) {
  return type == ItemType::BUFF || type == ItemType::GIFT || type == ItemType::KEY ||
         type == ItemType::FRAGMENTS;
}

/// How many guns just like this one the bag holds.
int countInBag(const Record& gun) {
  const Value guns = playerRecord("PlayerPack").getPreListValue("ArmPacklist");
  return static_cast<int>(std::ranges::count_if(guns.itemsOrNone(), [&](const Value& other) {
    return other["m_nItemId"] == gun.get("ItemId") && other["m_sItemBuffString"] == gun.get("ItemBuffString");
  }));
}
}  // namespace

SCP_METHODS(CellEquipmentSubPopupBox, onWear, onCarry, onTakeOff, onUse, onSell)

void CellEquipmentSubPopupBox::openWnd(const Value& item, bool isWorn) {
  removeOld(instance());
  open(itemRecord(item), isWorn);
}

void CellEquipmentSubPopupBox::updateWndStuff() {
  CellEquipmentSubPopupBox* box = instance();
  if (!box) return;
  const Value inBag = box->m_isWorn ? nil : WndBackpack::findItem(*box->m_item);
  if (!inBag.isNil()) box->m_item = itemRecord(inBag);
  box->onOpen();
}

/// The buttons that fit the item stand side by side.
void CellEquipmentSubPopupBox::onOpen() {
  WndPopupBox::onOpen();
  const int type = m_item->get("ItemType").integerOr(0);
  const int carried = m_isWorn ? 0 : GlobalFunc::countCarriedBeside(*m_item);
  // Nobody goes without a gun.
  const bool takesOff = carried > 0 || (m_isWorn && type != ItemType::GUN);
  const bool carries = !m_isWorn && carried == 0 && type == ItemType::GUN && PlayerProcess::chkChgGun();
  const bool sells = !m_isWorn && (carried == 0 || countInBag(*m_item) > carried) &&
                     GlobalFunc::getItemBuff(*m_item, ItemBuffKind::ItemSalePrice).numberOr(-1) > 0;
  std::vector<HXUIElement*> shown;
  for (auto [button, fits] : {std::pair("btnTakeOff", takesOff),
                              {"btnWear", !m_isWorn && canBeWorn(type)},
                              {"btnCarry", carries},
                              {"btnUse", !m_isWorn && canBeUsed(type)},
                              {"btnSell", sells}}) {
    show(button, fits);
    if (fits) shown.push_back(&child(button));
  }
  const double room = child("conPanel").getContentSize().w / static_cast<double>(shown.size());
  double x = room / 2;
  for (HXUIElement* button : shown) {
    button->setPosition(x, button->getPositionY());
    x += room;
  }
}

/// To the first slot that is free, else to the last one that is open.
void CellEquipmentSubPopupBox::onCarry() {
  const std::vector<Value> carried = GlobalFunc::getPosGunItemIdList();
  int slot = 2;
  while (slot < mostCarriedGuns && !carried[slot - 1].isNil() &&
         GlobalData.isOpen("GunMulti" + std::to_string(slot)))
    ++slot;
  putOn(slot);
}

void CellEquipmentSubPopupBox::putOn(int gunPosition) {
  if (m_item->get("ItemNeedLevel").numberOr(0) > ThePlayer::level())
    return Tips::notice(LangMgr::get("ITEM_LEVELTOOLOW"));
  remove();
  ProtocolProcessorPLAYER::chkInherit(m_item->get("ItemType").integer(), m_item->get("ItemIndexId"),
                                      m_item->get("ItemId"), gunPosition);
}

/// Outfits are known by their kind.
void CellEquipmentSubPopupBox::onTakeOff() {
  const Value& type = m_item->get("ItemType");
  remove();
  send(ProtocolDefine::PLAYER_UnloadEquipment,
       {{"nEquipmentType", type},
        {"nPlayerItemId", type == ItemType::DRESSED ? Value(0) : m_item->get("ItemIndexId")},
        {"nItemId", m_item->get("ItemId")},
        {"nTakeStatus", 0}});
}

void CellEquipmentSubPopupBox::pass(std::string_view what) {
  remove();
  WndUseOrSale::openWnd(what, m_item);
}
