#include "UI/Social/WndMailbox.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndGetReward.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/richtext.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndMailbox, onTake)
SCP_METHODS(CellMail, onRead)

namespace {
using namespace ProtocolDefine;

OFFER(WndMailbox, onOpenWnd, isExist)

/// Null when the mailbox holds none of that id.
Record* findMail(const Value& id) {
  const Table* mails = findPlayerList("MailItemList");
  return mails ? Record::from(mails->get(id)) : nullptr;
}

Ref<Table> goodsOf(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  return PlayerProcess::formatItemList(reply);
}
}  // namespace

WndMailbox::WndMailbox()
    : ListWindow({.cover = Cover::Scene}, "PlayerMail",
                 {.table = "tabMails", .cell = newCell<CellMail>, .onScreen = 7}) {}

void WndMailbox::onOpenWnd() {
  if (!isExist()) open();
}

void WndMailbox::onOpen() {
  regOne<&WndMailbox::parse_MAIL_GetMailListOk>(MAIL_GetMailListOk);
  regOne<&WndMailbox::parse_MAIL_ReceiveMailItemOk>(MAIL_ReceiveMailItemOk);
  CellTeach::nextTeach();
}

// ---- the list

void WndMailbox::requestList() { send(MAIL_GetMailList); }

void WndMailbox::parse_MAIL_GetMailListOk(const Table& reply) {
  const Ref<Table> mails = ServerRows::fromLists(
      reply,
      {"vnMailId", "vnMailType", "vsMailInfo", "vsReceiveTime", "vbIsRead", {"vbIsAttacg", "m_bIsAttach"}});
  for (int index = 0; const Value& mail : mails->items()) mail.table().set("m_nMailIndex", ++index);
  playerRecord("PlayerInfo")
      .set("PlayerMail", table({{"m_sTipMessage", reply["sTipMessage"]}, {"m_tMailItemList", mails}}));
  openSch();
}

/// In the server's order.
Ref<Table> WndMailbox::getDataInfoList() {
  auto rows = list();
  if (const Table* mails = findPlayerList("MailItemList"))
    for (const auto& [id, mail] : *mails) rows->append(mail);
  rows->sort(
      [](const Value& a, const Value& b) { return a["m_nMailIndex"].number() < b["m_nMailIndex"].number(); });
  return rows;
}

void WndMailbox::updateUIWnd() {
  setText("txtTip", playerRecord("PlayerMail").get("TipMessage"));
  show("txtEmpty", m_list.getCount() == 0);
  if (m_list.getCount() == 0) return;
  read(findMail(m_shownId) ? m_shownId : m_list.getCellDataByTag(0)["m_nMailId"].integer());
}

// ---- one mail

void WndMailbox::read(int mailId) {
  ask(MAIL_GetMailContent, {{"nMailId", mailId}}, [this, mailId](Table& reply) { takeUp(mailId, reply); });
}

void WndMailbox::takeUp(int mailId, Table& reply) {
  Record* mail = findMail(mailId);
  if (!mail) return;
  mail->set("IsRead", true);
  mail->set("SendName", reply["sSendName"]);
  mail->set("Content", reply["sContent"]);
  mail->set("AttachList", goodsOf(reply));
  m_shownId = mailId;
  showMail(*mail);
}

void WndMailbox::showMail(const Record& mail) {
  const Table* goods = mail.get("AttachList").tableOrNull();
  const bool canTake = mail.get("IsAttach").truthy();
  show("conMail");
  setText("txtSubject", mail.get("MailInfo"));
  setText("txtSender", LangMgr::format("MAIL_SENDER", mail.get("SendName")));
  setText("listContent",
          "<T C=\"232,238,248\" S=\"21\">" + escapeMarkup(mail.get("Content").text()) + "</T>");
  show("conGoods", goods != nullptr);
  if (goods) showGoods(child<HXUITableContainer>("tabGoods"), *goods);
  show("btnTake", canTake);
  show("txtTaken", goods && !canTake);
  m_list.refreshCellAll();
}

void WndMailbox::onTake() {
  AudioMgr::playClick();
  if (chkClickInterval()) send(MAIL_ReceiveMailItem, {{"vnMailId", list({m_shownId})}});
}

void WndMailbox::parse_MAIL_ReceiveMailItemOk(Table& reply) {
  for (const Value& id : reply["vnMailId"].itemsOrNone())
    if (Record* mail = findMail(id)) mail->set("IsAttach", false);
  // In a list that has been asked for anew the text is still to come, and shows by itself then.
  if (const Record* shown = findMail(m_shownId); shown && !shown->get("Content").isNil()) showMail(*shown);
  WndGetReward::onOpenGetReward()->setWndData(*table({{"tRewardList", goodsOf(reply)}}),
                                              WndGetReward::Received);
}

void CellMail::updateUICell() {
  const Record& mail = record();
  const bool isRead = mail.get("IsRead").truthy();
  child<HXUIImage>("imgLetter").setFile(isRead ? "mail/ico_mail_read.png" : "mail/ico_mail.png");
  show("imgNew", !isRead || mail.get("IsAttach").truthy());
  show("imgChosen", mail.get("MailId") == parent<WndMailbox>()->shownId());
  setText("txtSubject", mail.get("MailInfo"));
  setText("txtTime", mail.get("ReceiveTime"));
}

void CellMail::onRead() {
  AudioMgr::playClick();
  parent<WndMailbox>()->read(record().get("MailId").integer());
}
