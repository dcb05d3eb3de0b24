#include "UI/Item/WndChangeEquip.h"

#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/ProtocolProcessorPLAYER.h"
#include "UI/Item/CellEquipment.h"
#include "UI/ListWindow.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
OFFER(WndChangeEquip, onOpenWnd, isExist)
OFFER(WndGetEquip, doShowGetEquip)
}  // namespace

SCP_METHODS(WndChangeEquip)
SCP_METHODS(CellChangeEquip, onWear)

void WndChangeEquip::onOpenWnd(const Ref<Table>& items, const Value& mode) {
  removeOld(instance());
  open(items, mode != "ShowGet");
}

void WndChangeEquip::onOpen() {
  setText("txtTitle", LangMgr::get(m_offers ? "CHANGEEQUIP_BETTER" : "REWARD_TITLE_5"));
  showRows(*this, "tabItems", *m_items, newCell<CellChangeEquip>);
}

void CellChangeEquip::updateUICell() {
  showItem(*this, m_tDataIn, 0.9);
  const int combat = m_tDataIn["m_nItemCombat"].integerOr(0);
  setText("txtCombat", combat > 0 ? LangMgr::format("ITEM_COMBAT", combat) : "");
  show("btnWear", parent<WndChangeEquip>()->offers());
}

/// An item that came with a reward is known by its kind only.
void CellChangeEquip::onWear() {
  if (!chkClickInterval()) return;
  const int own = m_tDataIn["m_nItemIndexId"].integerOr(0);
  ProtocolProcessorPLAYER::chkInherit(m_tDataIn["m_nItemType"].integerOr(0), own ? Value(own) : nil,
                                      m_tDataIn["m_nItemId"], 0, callback<&CellChangeEquip::onWorn>(this));
}

void CellChangeEquip::onWorn() {
  if (!m_root) return;
  show("btnWear", false);
  show("txtWorn");
}

void WndGetEquip::doShowGetEquip(std::string_view queue) {
  auto better = list();
  for (const StrongerItem& gained : std::exchange(GlobalData.m_tStrongerList, {}))
    if (gained.stronger) better->append(gained.item);
  if (better->empty()) return;
  PopupEntry offer{.sName = "WndChangeEquip:onOpenWnd",
                   .work = callback<&WndChangeEquip::onOpenWnd>(),
                   .DataIn = better,
                   .fChkFinish = callback<&WndChangeEquip::isClosed>(),
                   .nIndex = 0};
  if (queue == "insertRecordSpecial")
    GlobalFuncOrder::insertRecordSpecial(std::move(offer));
  else
    GlobalFuncOrder::insertRecord(std::move(offer));
}
