/*
 * Shows the war's bosses and lets the player fight the chosen one or take a bonus position around
 * it. Opening requests the war; its reply stores the bosses and calls choose, which requests the
 * details of one boss, and that second reply fills the window. The cells draw from the stored
 * records, so data must be stored before rows are shown. The chosen id is kept outside the window,
 * and the fights get a callback that opens the window again.
 */
#include "UI/Consortia/WndConsortiasFlightPanel.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Guild/OwnGuild.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BossEntry.h"
#include "Protocol/Stages/DuelEntry.h"
#include "Records/Record.h"
#include "UI/Consortia/BossCard.h"
#include "UI/Consortia/WndConsortia.h"
#include "UI/ListWindow.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;
using namespace OwnGuild::BossType;

OFFER(WndConsortiasFlightPanel, openWnd, isExist, getEffectStringByTypeAndValue)

/// Who holds a position: its "AdditiveType".
enum Holder { Guard, OwnSide, OtherGuild };

// Kept through loginPart and not in the window, so the choice is still there when the window is
// opened again after a battle.
struct Chosen {
  Value bossId;
};

/// Null before the war's reply, and when the war doesn't have that boss.
Record* chosenBoss() {
  // The boss is looked up by id each time, because every war reply stores a new list. The result
  // points into the stored war, which lets a row find out whether it is the chosen one by
  // comparing addresses.
  const Record* war = findPlayerRecord("ConsortiaBOSSAllChallenge");
  if (const Table* bosses = war ? war->get("ConsortiaBOSSAllList").tableOrNull() : nullptr)
    for (const Value& boss : bosses->items())
      if (boss["m_nBossId"] == loginPart<Chosen>().bossId) return Record::from(boss);
  return nullptr;
}

// The callback captures nothing of this window, so it can still run after the window has been
// closed for the battle.
Callback returnHere() {
  return callback([] { WndConsortia::reopenAfterBattle(WndConsortiasFlightPanel::openWnd); });
}

/// Messages have the value in hundredths of a percent.
std::string bonusText(const Value& type, const Value& value) {
  // A value of 1250 is passed on as 12.5. A missing type becomes 0, which has no attribute of its
  // own and gets the general name.
  return WndConsortiasFlightPanel::getEffectStringByTypeAndValue(type.integerOr(0), value.numberOr(0) / 100);
}

// The types and values are parallel lists: entry i of one belongs to entry i of the other. Bonuses
// are joined by two spaces, and an empty list gives the text for "none".
std::string ownBonuses(const Table& reply) {
  std::string all;
  for (auto [i, type] : reply["vnOurEffectType"].table())
    all.append(all.empty() ? "" : "  ").append(bonusText(type, reply["vnOurEffectValue"][i]));
  return all.empty() ? LangMgr::get("TEXT_NONE") : all;
}

// Turns the reply's parallel lists into one row per position. The lists that need converting are
// read afterwards by the row's index, so the rows have to stay in the order of the lists.
Ref<Table> positionsOf(const Table& reply) {
  Ref<Table> positions = ServerRows::fromLists(reply, {"vnBossSubId",
                                                       "vnHolderId",
                                                       {"vsBossSubIcon", "m_sIco"},
                                                       {"vsHolderName", "m_sOwnerName"},
                                                       {"vsHolderConsortiaName", "m_sConsortiaName"},
                                                       {"vnHolderCombat", "m_nCombat"}});
  for (auto [i, entry] : *positions) {
    Table& position = entry.table();
    // A holder id of 0 means that no player holds the position. This is tested first, so the guild
    // flag counts only for positions with a holder.
    position.set("m_nAdditiveType", position["m_nHolderId"].integerOr(0) == 0 ? Guard
                                    : reply["vbIsMyConsortia"][i].truthy()    ? OwnSide
                                                                              : OtherGuild);
    // The reply gives the seconds that remain. They are stored as a point in time, which stays
    // right however late it is read; 30 seconds at clock 1000 become 1030.
    position.set("m_nCoolDownTime", Clock::seconds() + reply["vnProtectRestTime"][i].numberOr(0));
    position.set("m_sAdditiveInfo", bonusText(reply["vnEffectType"][i], reply["vnEffectValue"][i]));
  }
  return positions;
}
}  // namespace

SCP_METHODS(WndConsortiasFlightPanel, onFight)
SCP_METHODS(CellWarBoss, onChoose)
SCP_METHODS(CellWarPosition, onAttack)

void WndConsortiasFlightPanel::openWnd() {
  if (!isExist()) open();
}

std::string WndConsortiasFlightPanel::getEffectStringByTypeAndValue(int type, const Value& value) {
  constexpr const char* attributes[] = {"ATTR_ATTACK", "ATTR_DEFENSE", "ATTR_HP", "ATTR_CRIT",
                                        "ATTR_ACCURATE"};
  // Types count from 1 and the array from 0, so type 1 is the attack and type 5 the accuracy. Type
  // 0 or 6 would index outside the array and gets "ATTR_OTHER" instead.
  const bool isKnown = type >= 1 && type <= static_cast<int>(std::size(attributes));
  return LangMgr::get(isKnown ? attributes[type - 1] : "ATTR_OTHER") + "+" + value.toText() + "%";
}

void WndConsortiasFlightPanel::onOpen() {
  regOne<&WndConsortiasFlightPanel::parse_WARBOSS_GetWarInfoOk>(WARBOSS_GetWarInfoOk);
  regOne<&WndConsortiasFlightPanel::parse_WARBOSS_GetBossInfoOk>(WARBOSS_GetBossInfoOk);
  send(WARBOSS_GetWarInfo);
}

void WndConsortiasFlightPanel::parse_WARBOSS_GetWarInfoOk(const Table& reply) {
  const Ref<Table> bosses = ServerRows::fromLists(
      reply, {"vnBossId", "vsBossName", {"vsBossBodyIcon", "m_sBossBody"}, "vnBossQuality"});
  // The war has to be stored before choose is called, since chosenBoss searches the stored list.
  OwnGuild::data().set("ConsortiaBOSSAllChallenge", table({{"m_nCurChallengeCount", reply["nMyActiveNum"]},
                                                           {"m_tConsortiaBOSSAllList", bosses}}));
  // An earlier choice is kept if the war still has that boss; otherwise the first one is taken, at
  // index 1 because these lists count from 1. Without bosses no further request is sent.
  if (!bosses->empty()) choose(chosenBoss() ? loginPart<Chosen>().bossId : reply["vnBossId"][1]);
}

// The positions are scrolled back to their first row, so that a new boss's list isn't shown from
// the middle. The window itself changes only when the reply arrives.
void WndConsortiasFlightPanel::choose(const Value& bossId) {
  loginPart<Chosen>().bossId = bossId;
  child<HXUITableContainer>("tabPositions").setContentOffsetByRowIndex(1);
  requestBoss();
}

void WndConsortiasFlightPanel::requestBoss() {
  send(WARBOSS_GetBossInfo, {{"nBossId", loginPart<Chosen>().bossId}});
}

void WndConsortiasFlightPanel::parse_WARBOSS_GetBossInfoOk(const Table& reply) {
  Record* boss = chosenBoss();
  // Without a stored boss there is no record to hang the positions on, so the reply is dropped.
  if (!boss) return;
  Record& war = playerRecord("ConsortiaBOSSAllChallenge");
  // Kept in the war's record because the position cells read it there before an attack.
  war.set("AlreadyHoldOne", reply["bAlreadyHold"]);
  const Ref<Table> positions = positionsOf(reply);
  boss->set("AdditiveList", positions);

  const int state = reply["nBossState"].integer();
  show("conChosen");
  // The boss rows are drawn again with every reply, since their check marks depend on the choice.
  showRows(*this, "tabBosses", war.get("ConsortiaBOSSAllList").table(), newCell<CellWarBoss>);
  // Both life values come as text and count as 0 if they can't be read. The rest time becomes a
  // point in time. The callback requests the war again after a short delay, and that reply goes
  // through choose, so the boss's details are renewed as well.
  showBoss(*this, {reply["sBossName"], reply["nBossLevel"], boss->get("BossBody").textOr(""), state,
                   reply["sCurrHp"].toNumber().numberOr(0), reply["sFullHp"].toNumber().numberOr(0),
                   Clock::seconds() + reply["nRestTime"].number(),
                   [this] { after(1, [this] { send(WARBOSS_GetWarInfo); }); }});  // a new day brings new ones
  // A boss being fought can be attacked by hand; a killed one only if the reply allows it. In any
  // other state the button is hidden.
  show("btnFight", state == Fighting || (state == Killed && reply["bCanFight"].truthy()));
  setText("txtBonuses", LangMgr::format("GUILD_WAR_BONUSES", ownBonuses(reply)));
  showRows(*this, "tabPositions", positions->empty() ? *positions : boss->get("AdditiveList").table(),
           newCell<CellWarPosition>);
}

void WndConsortiasFlightPanel::onFight() {
  if (chkClickInterval(1)) BossEntry::requestWarBoss(loginPart<Chosen>().bossId.integer(), 0, returnHere());
}

void CellWarBoss::updateUICell() {
  setText("txtName", record().get("BossName"));
  // Equal addresses mean the same stored boss. The comparison gives index 1 for the chosen row and
  // 0 for the others.
  child<HXUICheckBox>("checkBoss").setIndex(&record() == chosenBoss());
}

void CellWarBoss::onChoose() {
  if (auto* window = parent<WndConsortiasFlightPanel>()) window->choose(record().get("BossId"));
}

void CellWarPosition::updateUICell() {
  const Record& position = record();
  const Value& holder = position.get("AdditiveType");
  child<HXUIImage>("imgIcon").setFile(position.get("Ico").textOr(""));
  setText("txtBonus", position.get("AdditiveInfo"));
  setText("txtHolder", holder == Guard ? LangMgr::get("GUILD_WAR_FREE")
                                       : LangMgr::format("GUILD_WAR_HOLDER", position.get("ConsortiaName"),
                                                         position.get("OwnerName")));
  // The holder is exactly one of the three kinds, so a position shows either one of the two
  // buttons or the text that it is ours.
  show("btnOccupy", holder == Guard);
  show("btnSeize", holder == OtherGuild);
  show("txtOurs", holder == OwnSide);
}

void CellWarPosition::onAttack() {
  if (!chkClickInterval(1)) return;
  // A player who already holds a position is asked before he attacks another. The flag dates from
  // the last boss reply.
  if (!playerRecord("ConsortiaBOSSAllChallenge").get("AlreadyHoldOne").truthy()) return attack();
  Tips::ask(LangMgr::get("GUILD_WAR_SWITCH"), callback<&CellWarPosition::attack>(this));
}

/// No message tells the holder's level; he fights as one of the player's own.
void CellWarPosition::attack() {
  const Record& position = record();
  const int id = position.get("BossSubId").integer();
  // A position without a holder leads to a battle against its guard. One held by a player leads to
  // a duel, for which his id, name and combat come from the position's row.
  if (position.get("AdditiveType") == Guard) return BossEntry::requestSubBoss(id, returnHere());
  DuelEntry::requestHold({.playerId = position.get("HolderId").integer(),
                          .name = position.get("OwnerName").textOr(""),
                          .level = ThePlayer::level(),
                          .combat = position.get("Combat").numberOr(0),
                          .entering = returnHere()},
                         id);
}
