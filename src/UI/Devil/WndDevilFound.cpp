/*
 * Opens a popup in place of an earlier one, shows the picture that the data may name, and on its
 * button closes itself and starts a fresh popup order with the devil panel.
 */
#include "UI/Devil/WndDevilFound.h"

#include "Global/Scene/PopupQueue.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndDevilFound, onCheakButton)
OFFER(WndDevilFound, onOpenWnd, isExist)

void WndDevilFound::onOpenWnd(const Value& tDataIn) {
  removeOld(instance());
  open(tDataIn);
}

void WndDevilFound::onOpen() {
  if (m_tDataIn.isTable() && m_tDataIn["sFile"].isText())
    child<HXUIImage>("imgBOSS").setFile(m_tDataIn["sFile"].text());
}

void WndDevilFound::onCheakButton() {
  remove();
  GlobalFuncOrder::reSetRecord();
  GlobalFuncOrder::insertRecord(popupOf("WndDevilPanel.onOpenWnd"));
  GlobalFuncOrder::startRecord(true);
}
