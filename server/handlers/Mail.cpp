// Mailboxes: data/server/social.json has their size and the welcome that each role finds in his.
#include "server/handlers/Mail.h"

#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/LocalTime.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr int systemMail = 1;

const Value& rule(std::string_view name) { return DataFiles::kept("server/social.json")["mail"][name]; }
Table& mailbox(Table& role) { return Roles::part(role, "mailbox"); }
/// Newest first.
Table& mailsOf(Table& role) { return Roles::part(mailbox(role), "mails"); }

/// Whether a mail is unread or still has its goods.
bool hasWaiting(Table& role) {
  return std::ranges::any_of(mailsOf(role).items(), [](const Value& mail) {
    return !mail["isRead"].truthy() || mail["hasGoods"].truthy();
  });
}

Table& mailOf(Table& role, const Value& id) {
  if (Table* mail = rowWhere(mailsOf(role), "id", id)) return *mail;
  refuse("没有这封邮件");
}

Ref<Table> mailList(Visitor& visitor, const Table&) {
  auto rows = list();
  for (const Value& mail : mailsOf(*visitor.role).items())
    rows->append(table({{"nMailId", mail["id"]},
                        {"nMailType", systemMail},
                        {"sMailInfo", mail["subject"]},
                        {"sReceiveTime", mail["time"]},
                        {"bIsRead", mail["isRead"].truthy()},
                        {"bIsAttacg", mail["hasGoods"].truthy()}}));
  return table(
      {{"mails", rows},
       {"sTipMessage", "邮箱保留最近" + rule("kept").toText() + "封邮件，更早邮件的附件会自动领取"}});
}

Ref<Table> readMail(Visitor& visitor, const Table& request) {
  Table& mail = mailOf(*visitor.role, request["nMailId"]);
  mail.set("isRead", true);
  return table({{"sSendName", mail["sender"]},
                {"sContent", mail["text"]},
                {"nMailType", systemMail},
                {"items", mail["items"]}});
}

/// Mails whose goods are gone already are passed over.
Ref<Table> takeGoods(Visitor& visitor, const Table& request) {
  auto ids = list(), items = list();
  for (const Value& mail : mailsOf(*visitor.role).items()) {
    const auto asked = request["vnMailId"].itemsOrNone();
    if (!mail["hasGoods"].truthy() || std::ranges::find(asked, mail["id"]) == asked.end()) continue;
    mail.table().set("hasGoods", false);
    ids->append(mail["id"]);
    for (const Value& item : mail["items"].itemsOrNone()) items->append(item);
  }
  if (ids->empty()) refuse("没有可领取的附件");
  Roles::give(*visitor.role, *items);
  Roles::tell(visitor);
  return table({{"vnMailId", ids}, {"sTipMsg", "领取成功"}, {"items", items}});
}

/// Says whether mail waits, and notes that the client knows.
bool tellWaiting(Table& role) {
  const bool waits = hasWaiting(role);
  mailbox(role).set("told", waits);
  return waits;
}

Ref<Table> checkMail(Visitor& visitor, const Table&) {
  return table({{"bCheckMail", tellWaiting(*visitor.role)}});
}

/// The first login brings the welcome.
void addRedDot(Visitor& visitor, Table& status) {
  Table& role = *visitor.role;
  if (const Value& welcome = rule("welcome"); !mailbox(role).has("told"))
    Mail::send(role, {welcome["sender"].toText(), welcome["subject"].toText(), welcome["text"].toText(),
                      &welcome["items"].table()});
  status.set("bCheckMail", tellWaiting(role));
}

void pushNews(Visitor& visitor) {
  Table* box = visitor.role->get("mailbox").tableOrNull();
  if (box && box->has("hasPaid")) {
    box->remove("hasPaid");
    Roles::tell(visitor);
  }
  if (box && box->has("told") && box->get("told").truthy() != hasWaiting(*visitor.role))
    visitor.push(MAIL_LoginCheckMailOk, checkMail(visitor, {}));
}

const Answers answers = {{MAIL_GetMailList, mailList},
                         {MAIL_GetMailContent, readMail},
                         {MAIL_ReceiveMailItem, takeGoods},
                         {MAIL_LoginCheckMail, checkMail}};
const Feature mail({.status = addRedDot, .watch = pushNews});
}  // namespace

void Mail::send(Table& role, const Letter& letter) {
  Table& mails = mailsOf(role);
  mails.insertAt(1, table({{"id", mails.empty() ? 1 : mails[1]["id"].integer() + 1},
                           {"sender", letter.sender},
                           {"subject", letter.subject},
                           {"text", letter.text},
                           {"time", localTime("%Y-%m-%d %H:%M")},
                           {"items", letter.items},
                           {"hasGoods", !letter.items->empty()}}));
  if (mails.length() <= rule("kept").integer()) return;
  const Value oldest = mails.removeAt(mails.length());
  if (!oldest["hasGoods"].truthy()) return;
  Roles::give(role, oldest["items"].table());
  mailbox(role).set("hasPaid", true);  // of which his client is still to be told
}
