/*
 * Lets a player without a guild apply to one or found his own. The rows are read from the player's
 * stored "ConsortiaList" and not from a reply, so a new list appears once it has been stored and
 * showStoredList is called. A founding and an application accepted at once both end in enterGuild,
 * which replaces this window with the guild's own.
 */
#include "UI/Consortia/WndConsortiaList.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "UI/Consortia/WndConsortia.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndConsortiaList, showStoredList, isExist, getPosition)

int foundingPrice() { return GlobalData.m_tSysSetUp->get("nCreateSpanAmount").integerOr(0); }
}  // namespace

SCP_METHODS(WndConsortiaList, onCreate)
SCP_METHODS(CellConsortia, onApply)

WndConsortiaList::WndConsortiaList()
    : ListWindow({.cover = Cover::Scene}, "ConsortiaList",
                 {.table = "tabGuilds", .cell = newCell<CellConsortia>, .onScreen = 6}) {}

void WndConsortiaList::showStoredList() {
  if (WndConsortiaList* window = instance()) window->openSch();
}

void WndConsortiaList::onOpen() {
  regOne<&WndConsortiaList::parse_CONSORTIA_ApplyJoinConsortiaOk>(CONSORTIA_ApplyJoinConsortiaOk);
  regOne<&WndConsortiaList::enterGuild>(CONSORTIA_CreateConsortiaOk);
  setText("txtPrice", foundingPrice());
  CellTeach::nextTeach();
}

void WndConsortiaList::requestList() { send(CONSORTIA_GetConsortiaList, {{"sContent", ""}}); }

Ref<Table> WndConsortiaList::getDataInfoList() { return findPlayerList("ConsortiaList"); }

void WndConsortiaList::updateUIWnd() {
  // "LeaveTime" is compared with the present clock in seconds, so it is the moment the wait ends.
  // Once it has passed, the text is hidden.
  const double mayJoinAt = OwnGuild::data().get("LeaveTime").number();
  show("txtWait", mayJoinAt > Clock::seconds());
  showCountdown(
      "txtWait", mayJoinAt, [this] { show("txtWait", false); },
      [](double left) { return LangMgr::format("GUILD_LIST_WAIT", Util::chgTimeFormat(left)); });
}

void WndConsortiaList::onCreate() {
  const std::string name = child<HXUITextField>("fieldName").getText();
  if (name.empty()) return Tips::notice(LangMgr::get("GUILD_CREATE_NAME"));
  // The price is checked before the question is put, so a player who can't pay is never asked. The
  // name is copied into the callback: what he confirms is what gets sent, even if the field
  // changes meanwhile.
  if (!VipProcess::chkDiamonds(foundingPrice())) return;
  Tips::ask(LangMgr::format("GUILD_CREATE_ASK", foundingPrice()), callback(this, [this, name] {
              send(CONSORTIA_CreateConsortia, {{"sConsortiaName", name}});
            }));
}

// An accepted application doesn't always mean membership. Without the auto-join flag the list is
// requested again, so that the row can show its new standing.
void WndConsortiaList::parse_CONSORTIA_ApplyJoinConsortiaOk(const Table& reply) {
  reply["bIsAutoJoinConsortia"].truthy() ? enterGuild() : requestList();
}

void WndConsortiaList::enterGuild() {
  remove();
  if (!WndConsortia::isExist()) WndConsortia::open();
}

void CellConsortia::updateUICell() {
  constexpr int mayJoin = 2;
  const Record& guild = record();
  setText("txtName", LangMgr::format("GUILD_NAME_LEVEL", guild.get("Name"), guild.get("ConsortiaLevel")));
  setText("txtDetails", LangMgr::format("GUILD_LIST_DETAILS", guild.get("HeadName"), guild.get("CurCount"),
                                        guild.get("MaxCount"), guild.get("ConsortiaCombat")));
  // A missing status counts as 0, which hides the button. Any standing but 2 is explained by a
  // text whose key ends in its number, so 1 reads "GUILD_STANDING_1".
  const int standing = guild.get("ApprovalStatus").integerOr(0);
  show("btnApply", standing == mayJoin);
  setText("txtStanding",
          standing == mayJoin ? "" : LangMgr::get("GUILD_STANDING_" + std::to_string(standing)));
}

void CellConsortia::onApply() {
  if (chkClickInterval()) send(CONSORTIA_ApplyJoinConsortia, {{"nConsortiaId", record().get("Id")}});
}
