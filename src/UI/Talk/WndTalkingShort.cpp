/*
 * Fills the prompt with the name and picture of the current NPC, and on a tap removes it before
 * opening the full talk.
 */
#include "UI/Talk/WndTalkingShort.h"

#include "Global/State/GlobalData.h"
#include "UI/Talk/WndTalking.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndTalkingShort, onShowDetail)

void WndTalkingShort::onOpen() {
  const auto& npc = GlobalData.m_tNPCTalkInfo;
  if (!npc) return;
  setText("txtName", npc->m_sNPCName);
  child<HXUIImage>("imgNpc").setFile(npc->m_sNPCImg);
}

void WndTalkingShort::onShowDetail() {
  root().removeFromParentAndCleanup();
  WndTalking::openWithNpc();
}
