/*
 * Shows the player's guild on four pages and sends what he does there to the server. Choosing a
 * page only sends its requests; the replies are stored elsewhere, and a tick that watches
 * "ConsortiaInfo" for changes then draws the current page from the stored records. Donations and
 * studies end in a new request for the page, so the numbers come from the server and are not
 * reckoned here. Membership decides whether the guild or the list of guilds opens, and its loss
 * closes the guild's windows.
 */
#include "UI/Consortia/WndConsortia.h"

#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Records/Record.h"
#include "UI/Consortia/WndConsortiaBoss.h"
#include "UI/Consortia/WndConsortiaList.h"
#include "UI/Consortia/WndConsortiasFlightPanel.h"
#include "UI/ListWindow.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

/// Whoever waits for the guild to close waits for the list too, which opens in its place.
bool isEitherOpen() { return WndConsortia::isExist() || WndConsortiaList::isExist(); }

OFFER(WndConsortia, openWnd, followMembership, getPosition)
ON_LOAD(NamedFunctions::add("WndConsortia:isExist", callback<&isEitherOpen>());)

int guildLevel() { return OwnGuild::info().get("ConsortiaLevel").integerOr(0); }
// A setting that is missing counts as 0 and so bars no guild.
int levelFor(std::string_view setting) { return GlobalData.m_tSysSetUp->get(setting).integerOr(0); }

// Missing numbers count as 0: 12 and nil give "12 / 0".
std::string outOf(const Value& part, const Value& whole) {
  return std::to_string(part.integerOr(0)) + " / " + std::to_string(whole.integerOr(0));
}
}  // namespace

SCP_METHODS(WndConsortia, onTab, onTick, onBoss, onWar, onLeave, onDonateGold, onDonateDiamonds)
SCP_METHODS(CellConsortiaMember)
SCP_METHODS(CellConsortiaTechnology, onStudy)

void WndConsortia::openWnd() {
  // The open list counts too, so a second call can't put the guild over it.
  if (isEitherOpen()) return;
  if (OwnGuild::isMember())
    open();
  else
    WndConsortiaList::open();
}

void WndConsortia::followMembership() {
  if (OwnGuild::isMember()) {
    // Only an open list has to lead on to the guild; otherwise a new member sees no change here.
    if (WndConsortiaList* guilds = WndConsortiaList::instance()) guilds->enterGuild();
    return;
  }
  // Must come before the loop, which closes the window that this asks for. Players who have no
  // guild window open are not told.
  if (isExist()) Tips::notice(LangMgr::get("GUILD_LEFT"));
  // The windows of the battles go first, then the guild's own.
  for (auto dealOutSide :
       {&WndConsortiaBoss::dealOutSide, &WndConsortiasFlightPanel::dealOutSide, &WndConsortia::dealOutSide})
    dealOutSide(OutSide::close);
}

void WndConsortia::reopenAfterBattle(void (*openBattleWindow)()) {
  // Runs after the battle, when the player may have lost his guild. `openWnd` then shows the list
  // of guilds, and the second test keeps the battle's window from opening over it.
  const auto openBoth = [openBattleWindow] {
    openWnd();
    if (OwnGuild::isMember()) openBattleWindow();
  };
  GlobalFuncOrder::reopenAfterBattle(
      {{.sName = "WndConsortia:openWnd", .work = callback(openBoth), .fChkFinish = callback<&isClosed>()}});
}

void WndConsortia::onOpen() {
  constexpr double tick = 0.1;
  regOne<&WndConsortia::remove>(CONSORTIA_ExitConsortiaOk);
  regOne<&WndConsortia::parse_CONSORTIA_DonateOk>(CONSORTIA_DonateOk);
  regOne<&WndConsortia::requestPage>(CONSORTIA_UpgradeTechnologyOk);
  // Asking once takes the present state as seen, so that the tick draws nothing before the next
  // change. It has to stand before the request.
  chkNeedUpdate("ConsortiaInfo");  // what it holds may be of a guild that he has left
  root().enableSchedule("onTick", tick);
  requestPage();
  OwnGuild::checkRedDots();
  CellTeach::nextTeach();
}

// ---- pages

void WndConsortia::onTab() {
  // The boxes of the group must stand in the order of `Page`: index 2 is Donation.
  m_page = static_cast<Page>(child<HXUICheckBoxGroup>("groupPages").getCheckIndex());
  requestPage();
}

// Asks for the data of the current page and draws nothing. It also serves as the handler after a
// study, and so follows the page that is open when the reply comes.
void WndConsortia::requestPage() {
  switch (m_page) {
    case Information:
      return send(CONSORTIA_GetConsortiaInfo);
    case Members:
      // The member list is asked for by guild id, which comes from the player's own record; 0
      // stands in when it is missing.
      return send(CONSORTIA_GetMemberList,
                  {{"nConsortiaId", playerRecord("PlayerInfoBase").get("ConsortiaId").integerOr(0)}});
    case Donation:
      return send(CONSORTIA_GetDonateInfo);
    case Technologies:
      send(CONSORTIA_GetDonateInfo);  // tells the guild's level, which opens technologies
      return send(CONSORTIA_GetTechnology);
  }
}

/// A page shows once its reply has been stored.
void WndConsortia::onTick() {
  // The dots follow their flags at each tick, whether or not the page has changed.
  show("imgBossDot", GlobalData.m_tIsNew->get("bNewConsortiaBoss").truthy());
  show("imgWarDot", GlobalData.m_tIsNew->get("bNewConsortiaWarBoss").truthy());
  // After a change of tab the former page stays until something new is stored, so the panels are
  // switched below this line and not in `onTab`.
  if (!chkNeedUpdate("ConsortiaInfo").changed) return;
  show("conInformation", m_page == Information);
  show("conMembers", m_page == Members);
  show("conDonation", m_page == Donation);
  show("conTechnologies", m_page == Technologies);
  show("txtContribution", m_page == Donation || m_page == Technologies);
  setText("txtContribution", LangMgr::format("GUILD_CONTRIBUTION", OwnGuild::contribution()));
  switch (m_page) {
    case Information:
      return showInformation(OwnGuild::info());
    case Members:
      return showList("tabMembers", "MemberList", newCell<CellConsortiaMember>);
    case Donation:
      return showDonation(OwnGuild::info());
    case Technologies:
      return showList("tabTechnologies", "TechnologyList", newCell<CellConsortiaTechnology>);
  }
}

void WndConsortia::showList(std::string_view table, std::string_view list, NewCell cell) {
  // A list that isn't stored yet is shown as an empty one, so `showRows` gets a table in either
  // case.
  const Table none, *rows = findPlayerList(list);
  showRows(*this, table, rows ? *rows : none, cell);
}

// ---- information

void WndConsortia::showInformation(const Record& guild) {
  setText("txtName", guild.get("Name"));
  setText("txtLevel", LangMgr::format("GUILD_LEVEL", guildLevel()));
  setText("txtLeader", guild.get("HeadName"));
  setText("txtMembers", outOf(guild.get("CurCount"), guild.get("MaxCount")));
  setText("txtNotice", guild.get("Notice"));
}

void WndConsortia::onBoss() {
  // With a needed level of 3, a guild of level 2 gets the notice and one of level 3 goes in.
  if (const int needed = levelFor("nConsortiaBossOpenLevel"); guildLevel() < needed)
    return Tips::notice(LangMgr::format("GUILD_LEVEL_NEEDED", needed));
  WndConsortiaBoss::openWnd();
}

void WndConsortia::onWar() {
  // Here the refusal is a text from the guild's record, not one built from the needed level.
  if (guildLevel() < levelFor("nConWarBossOpenLevel"))
    return Tips::notice(OwnGuild::info().get("OpenBossWarMsg").textOr(""));
  WndConsortiasFlightPanel::openWnd();
}

// Leaving takes a confirmed question. The window stays open until CONSORTIA_ExitConsortiaOk
// removes it.
void WndConsortia::onLeave() {
  Tips::ask(OwnGuild::info().get("ExitInfo").textOr(""), callback(this, [this] {
              send(CONSORTIA_ExitConsortia, {{"nPlayerId", ThePlayer::id()}});
            }));
}

// ---- donations

void WndConsortia::showDonation(const Record& guild) {
  const Value &exp = guild.get("ConsortiaExp"), &needed = guild.get("NeedConsortiaExp");
  setText("txtGuildLevel", LangMgr::format("GUILD_NAME_LEVEL", guild.get("Name").textOr(""), guildLevel()));
  // 300 of 1200 gives 25. The divisor is at least 1, so a missing or zero need can't divide by
  // zero.
  child<HXUIProgress>("barExp").setPercentage(100 * exp.numberOr(0) / std::max(1.0, needed.numberOr(0)));
  setText("txtExp", outOf(exp, needed));
  // At the highest level there is no next member limit to show. Below it the text gives the
  // present limit and the next one.
  setText("txtNextLevel",
          OwnGuild::data().get("MaxConsortiaLevel") == guildLevel()
              ? LangMgr::get("GUILD_LEVEL_HIGHEST")
              : LangMgr::format("GUILD_LEVEL_NEXT", guild.get("MaxCount"), guild.get("NextMaxCount")));

  // A multiple of 2 adds " ×2" to the earnings; 1 or a missing value adds nothing.
  const int multiple = guild.get("GoldDonateMultiple").integerOr(1);
  setText("txtGoldInfo", guild.get("DonateGoldInfo"));
  setText("txtGoldPrice", guild.get("DonateGold"));
  setText("txtGoldEarns", LangMgr::format("GUILD_DONATE_EARNS", guild.get("DonateGoldMobility")) +
                              (multiple > 1 ? " ×" + std::to_string(multiple) : ""));
  setText("txtGoldTimes",
          LangMgr::format("GUILD_DONATE_TIMES", guild.get("UseDonateTimes"), guild.get("MaxDonateTimes")));

  setText("txtDiamondsInfo", guild.get("DonateAmountInfo"));
  setText("txtDiamondsPrice", guild.get("DonateAmount"));
  setText("txtDiamondsEarns", LangMgr::format("GUILD_DONATE_EARNS", guild.get("DonateAmountMobility")));
  setText("txtDiamondsTimes", LangMgr::format("GUILD_DONATE_TIMES", guild.get("UseDonateTimesDiamond"),
                                              guild.get("MaxDonateTimesDiamond")));
}

void WndConsortia::onDonateGold() {
  // The message has a field for each currency, and the one not given is 0.
  if (chkClickInterval())
    send(CONSORTIA_Donate, {{"nGold", OwnGuild::info().get("DonateGold").integerOr(0)}, {"nAmount", 0}});
}

void WndConsortia::onDonateDiamonds() {
  const int price = OwnGuild::info().get("DonateAmount").integerOr(0);
  // The interval is tested first, so a tap that comes too soon doesn't get as far as the check of
  // the diamonds.
  if (chkClickInterval() && VipProcess::chkDiamonds(price))
    send(CONSORTIA_Donate, {{"nGold", 0}, {"nAmount", price}});
}

void WndConsortia::parse_CONSORTIA_DonateOk(const Table& reply) {
  Tips::notice(LangMgr::format("GUILD_DONATE_EARNS", reply["nAddMobility"]));
  // Experience, times used and contribution come from the server again. If the player has changed
  // the tab meanwhile, the new page is asked for.
  requestPage();
}

// ---- rows

void CellConsortiaMember::updateUICell() {
  const Record& member = record();
  setText("txtName", member.get("PlayerName"));
  // A member without a position gets the text GUILD_POSITION_3.
  setText("txtPosition",
          LangMgr::get("GUILD_POSITION_" + std::to_string(member.get("Position").integerOr(3))));
  setText("txtLevel", member.get("PlayerLevel"));
  setText("txtCombat", member.get("PlayerCombat"));
  setText("txtContribution", member.get("Contribute"));
  setText("ftOnline", member.get("OnlineStatusDesc"));
}

void CellConsortiaTechnology::updateUICell() {
  constexpr const char* attributes[] = {"ATTR_ATTACK", "ATTR_DEFENSE",           "ATTR_HP",
                                        "ATTR_CRIT",   "ATTR_GUILD_ARMOURBREAK", "ATTR_GUILD_CRITRESIST"};
  const Record& technology = record();
  // Keeps the index within the six attributes: 0 becomes 1, and 9 becomes 6, which reads
  // `attributes[5]`. The picture's name uses the same number, so a new attribute needs both a name
  // and a picture.
  const int type = std::clamp<int>(technology.get("BonusesType").integer(), 1, std::size(attributes));
  const Value &level = technology.get("CurLevel"), &bonus = technology.get("BonusesNum");
  const int opens = technology.get("OpenLevel").integerOr(0);
  // The guild's level opens a technology. Without an OpenLevel it is open from the start.
  const bool isTop = level == technology.get("MaxLevel"), isOpen = guildLevel() >= opens;
  child<HXUIImage>("imgIcon").setFile("guild/guild_technology_" + std::to_string(type) + ".png");
  setText("txtName", LangMgr::format("GUILD_TECHNOLOGY", LangMgr::get(attributes[type - 1]), level,
                                     technology.get("MaxLevel")));
  setText("txtBonus", isTop
                          ? LangMgr::format("GUILD_TECHNOLOGY_TOP", bonus)
                          : LangMgr::format("GUILD_TECHNOLOGY_NEXT", bonus, technology.get("NextBonusesNum"),
                                            technology.get("SpanContribute")));
  setText("txtClosed", isOpen ? "" : LangMgr::format("GUILD_LEVEL_NEEDED", opens));
  // A closed technology and one at its top level both hide the button, the first with the level it
  // needs shown beside.
  show("btnStudy", isOpen && !isTop);
}

void CellConsortiaTechnology::onStudy() {
  // Sends the type as the record has it, not the clamped one. The reply makes the window ask for
  // its page again, which brings the new level.
  if (chkClickInterval())
    send(CONSORTIA_UpgradeTechnology, {{"nTechnologyBonusesType", record().get("BonusesType")}});
}
