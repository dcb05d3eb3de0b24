/*
 * Shows the planet that was found last together with the player's energy, and starts the duel that
 * plunders it. A search reply is stored in the player's record, and both the drawing and the
 * plundering read it back from there, so a found planet outlives the window. Energy comes with the
 * replies, and a countdown asks for it again when the next point is due. The "plunder" entry takes
 * the same path without the window: it stores the planet, waits and asks for the duel.
 */
#include "UI/Treasure/WndStarBattle.h"

#include "Global/Save/ServerRows.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/DuelEntry.h"
#include "Records/Record.h"
#include "UI/Player/Figure.h"
#include "UI/Treasure/WndTreasure.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

/// The planet that was found last, or null.
Record* foundStar() {
  // Null while there is no sky battle record, and also while that record holds no planet; both
  // callers test for it.
  const Record* sky = findPlayerRecord("PlayerSkyBattle");
  return sky ? sky->child("OtherStarInfo") : nullptr;
}

// The second name of a pair is the one stored. Readers leave out the prefix, so m_nHolderId is
// read as HolderId and nPointsId as PointsId; a name changed here must change in showStar and
// plunder too.
void storeStar(const Table& reply) {
  const Ref<Table> star = ServerRows::renamed(reply, {"nFailCoolTime",
                                                      "nPointsId",
                                                      "sPointsName",
                                                      "sPointsIcon",
                                                      "nPointsQuality",
                                                      "nStarItemId",
                                                      "sStarItemIcon",
                                                      "nStarItemCount",
                                                      "nPlunderAddScore",
                                                      "nPlunderNeedEnergy",
                                                      {"nAreaId", "m_nHolderAreaId"},
                                                      {"sAreaName", "m_sHolderAreaName"},
                                                      {"nPlayerId", "m_nHolderId"},
                                                      {"nPlayerLevel", "m_nHolderLevel"},
                                                      {"bIsRobot", "m_bHolderIsRobot"},
                                                      {"sPlayerName", "m_sHolderName"},
                                                      {"nPlayerSex", "m_nHolderSex"},
                                                      {"nPlayerCombat", "m_nHolderCombat"}});
  // The outfit is converted before it is stored, so showStar can hand HolderDressed straight to
  // getPlayerDress.
  star->set("m_tHolderDressed",
            PlayerProcess::formatDressed(reply["vsPlayerAnimationIndexCode"].table().items()).dressed);
  // The cool-down arrives as a duration. Only together with this time of arrival does it give a
  // moment that still holds when the window is opened again later.
  star->set("m_nFreshTime", Clock::seconds());
  playerRecord("PlayerInfo").setIn("PlayerSkyBattle", "OtherStarInfo", star);
}

// Does nothing without a stored planet. The window passes queueReturn as the callback, the entry
// without a window an empty one.
void plunder(const Callback& entering) {
  const Record* star = foundStar();
  if (!star) return;
  DuelEntry::requestPlunder(
      {star->get("HolderId").integer(), star->get("HolderName").toText(), star->get("HolderLevel").integer(),
       star->get("HolderCombat").number(), star->get("HolderIsRobot").truthy(),
       star->get("HolderAreaId").integer(), entering},
      star->get("PointsId").integer());
}

/// Unless it was plundered, the planet is there for another try.
void reopenAfterDuel() {
  // The mines come first, so that the star window joins the layer after them and lies on top.
  WndTreasure::onOpenWnd();
  WndStarBattle::openWnd();
}

// The finish check looks at the mines window: closing the star window alone doesn't fulfil it.
void queueReturn() {
  GlobalFuncOrder::reopenAfterBattle({{.sName = "WndStarBattle:openWnd",
                                       .work = callback<&reopenAfterDuel>(),
                                       .fChkFinish = callback<&WndTreasure::isClosed>()}});
}

/// Without the window the player searches once, and waits for his cool-down to end.
void plunderFound(const Table& reply) {
  // The planet must be stored before the wait begins, because plunder takes no planet but reads
  // the record when the delay is over.
  storeStar(reply);
  after(reply["nFailCoolTime"].number(), [] { plunder({}); });
}

OFFER(WndStarBattle, openWnd, isExist)
ON_LOAD(BattleEntry::offer("plunder", TREASURE_SearchOtherStar, plunderFound);)

std::function<std::string(double)> timeLeftIn(const char* text) {
  // Only the pointer is kept, so the key must outlive the countdown, as a string literal does.
  return [text](double left) { return LangMgr::format(text, Util::chgTimeFormat(left)); };
}
}  // namespace

SCP_METHODS(WndStarBattle, onSearch, onPlunder)

void WndStarBattle::openWnd() {
  // An open window stays as it is, with its countdowns running.
  if (!isExist()) open();
}

// The handlers are registered before the request goes out. A planet from an earlier search is
// drawn at once, without waiting for a reply.
void WndStarBattle::onOpen() {
  regOne<&WndStarBattle::parse_TREASURE_GetMyStarInfoOk>(TREASURE_GetMyStarInfoOk);
  regOne<&WndStarBattle::parse_TREASURE_SearchOtherStarOk>(TREASURE_SearchOtherStarOk);
  showStar();
  send(TREASURE_GetMyStarInfo);
}

// The maximum has to be set before takeUpEnergy compares with it. A search reply isn't read for a
// maximum, so it relies on the value kept here.
void WndStarBattle::parse_TREASURE_GetMyStarInfoOk(const Table& reply) {
  m_maxEnergy = reply["nMaxEnergy"].integer();
  playerRecord("PlayerInfo").setIn("PlayerSkyBattle", "OtherSearchNeedNum", reply["nSearchOtherNeedNum"]);
  setText("txtSearchCost", LangMgr::format("STAR_COST", reply["nSearchOtherNeedNum"]));
  takeUpEnergy(reply);
}

// The reply is stored first, since showStar draws from the record and not from the reply.
void WndStarBattle::parse_TREASURE_SearchOtherStarOk(const Table& reply) {
  storeStar(reply);
  takeUpEnergy(reply);
  showStar();
}

/// Stores and shows the energy, and asks again when the next point is due.
void WndStarBattle::takeUpEnergy(const Table& reply) {
  // The server gives the seconds until the next point. At clock 1000 with 90 seconds to go, nextAt
  // is 1090, and the countdown asks again then.
  const double nextAt = Clock::seconds() + reply["nEnergyTime"].number();
  playerRecord("PlayerInfo").setIn("PlayerInfoBaseExtend", "SkyBattleEnergy", reply["nMyEnergy"]);
  GlobalData.m_tCountDown->set("nSkyBattleEnergyTime", nextAt);
  setText("txtEnergy", LangMgr::format("STAR_ENERGY", reply["nMyEnergy"], m_maxEnergy));
  // Full energy has nothing to wait for. A time that isn't in the future must not start a
  // countdown either: it would end in its first tick, send the request and, with the same answer,
  // go on doing so.
  const bool recovers = reply["nMyEnergy"].integer() < m_maxEnergy && nextAt > Clock::seconds();
  show("txtNextEnergy", recovers);
  if (!recovers) return stopCountdown("txtNextEnergy");
  // No loading tip, since the player didn't ask for this. A reply that comes earlier replaces the
  // countdown on the label, so requests don't pile up.
  showCountdown(
      "txtNextEnergy", nextAt, [this] { send(TREASURE_GetMyStarInfo, {}, false); },
      timeLeftIn("STAR_ENERGY_NEXT"));
}

void WndStarBattle::showStar() {
  const Record* star = foundStar();
  show("conNothing", !star);
  show("conStar", star);
  if (!star) return;
  child<HXUIImage>("imgPlanet").setFile(star->get("PointsIcon").text());
  setText("txtPlanet", star->get("PointsName"));
  child<HXUIImage>("imgYield").setFile(star->get("StarItemIcon").text());
  setText("txtYield",
          LangMgr::format("STAR_YIELD", star->get("StarItemCount"), star->get("PlunderAddScore")));
  setText("txtHolder",
          LangMgr::format("GUILD_NAME_LEVEL", star->get("HolderName"), star->get("HolderLevel")));
  setText("txtArea", LangMgr::format("STAR_HOLDER", star->get("HolderAreaName"), star->get("HolderCombat")));
  showFigure(child("conFigure"), PlayerProcess::getPlayerDress(LookKind::UI, star->child("HolderDressed"),
                                                               star->get("HolderSex").integer()));
  setText("txtPlunderCost", LangMgr::format("STAR_COST", star->get("PlunderNeedEnergy")));

  // A planet found at 1000 with a cool-down of 30 seconds can be plundered from 1030 on. When the
  // window opens at 1040, the button shows at once.
  const double readyAt = star->get("FreshTime").number() + star->get("FailCoolTime").number();
  const auto showWaiting = [this](bool waits) {
    show("txtCoolDown", waits);
    show("conPlunder", !waits);
  };
  // Sets the state for now; the countdown below changes it only when it ends.
  showWaiting(readyAt > Clock::seconds());
  showCountdown(
      "txtCoolDown", readyAt, [showWaiting] { showWaiting(false); }, timeLeftIn("STAR_COOLDOWN"));
}

void WndStarBattle::onSearch() {
  if (chkClickInterval()) send(TREASURE_SearchOtherStar);
}

// Both buttons share the view's guard, so a tap on one holds back the other for a moment as well.
void WndStarBattle::onPlunder() {
  if (chkClickInterval(1)) plunder(callback<&queueReturn>());
}
