/*
 * Lets the player choose between the two arenas and shows a notice for each. The server's answer
 * is turned into the end times of the cross-server season's phases, and updateTime counts down to
 * them every second. The same end times, with the menu's opening level and status, decide whether
 * a click may enter the cross-server arena.
 */
#include "UI/Arena/WndArenaMain.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Arena/WndArena.h"
#include "UI/Arena/WndArenaCrossServers.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace {
OFFER(WndArenaMain, onOpenWnd, isExist, getTeachPos, getPosition)

enum AreaType { regular, crossServers };
constexpr const char* menuKey = "ArenaCrossServers";
// An opening level from this value up means that the arena is closed to everybody, whatever their
// level.
constexpr double closedForAll = 10000;

// A menu entry that is not listed counts as closed for all.
double openLevel() {
  const auto found = GlobalData.m_tMenuOpenLevel.find(menuKey);
  return found == GlobalData.m_tMenuOpenLevel.end() ? closedForAll : found->second;
}

// This is the test for the single player, and a missing entry counts as not open. Callers test
// openLevel first, as the text about the needed level makes sense only if the level can be
// reached.
bool isOpenForPlayer() {
  const auto found = GlobalData.m_tMenuOpenStatus.find(menuKey);
  return found != GlobalData.m_tMenuOpenStatus.end() && found->second;
}

std::string openLevelText() { return LangMgr::format("TEXT_STATE_OPENLEVEL", openLevel()); }

std::string timeLeftText(std::string_view key, int64_t end) {
  return LangMgr::format(key, Util::chgTimeFormatReckon(double(end - Clock::seconds())).duration);
}
}  // namespace

SCP_METHODS(WndArenaMain, updateTime, onClickArena, onClickTiaozhan)

void WndArenaMain::onOpen() {
  regOne<&WndArenaMain::parse_ARENA_GetArenaInfoOk>(ProtocolDefine::ARENA_GetArenaInfoOk);
  send(ProtocolDefine::ARENA_GetArenaInfo);
  // Called once by hand so that the label does not wait for the first tick; before the answer it
  // can only show the needed level.
  updateTime();
  root().enableSchedule("updateTime", 1);
}

void WndArenaMain::parse_ARENA_GetArenaInfoOk(const Table& reply) {
  const int64_t now = Clock::seconds();
  for (int i = 1; i <= reply["vnAreaType"].table().length(); ++i) {
    if (reply["vnAreaType"][i] == int(regular)) setText("txtChanguiNews", reply["vsRemark"][i]);
    if (reply["vnAreaType"][i] != int(crossServers)) continue;
    setText("txtTiaozhanNews", reply["vsRemark"][i]);
    const int match = reply["vnMatchTime"][i].integerOr(0), settlement = reply["vnOverTime"][i].integerOr(0);
    // The phase that is not running gets an end of now, which the later tests count as over. At
    // time 1000 a match of 300 seconds gives ends of 1299 and 1000, and a settlement of 60 seconds
    // gives 1000 and 1059.
    m_season = settlement == 0 ? Season{now + match - 1, now} : Season{now, now + settlement - 1};
  }
  updateTime();
  CellTeach::nextTeach();
}

// The match is tested before the settlement, and at most one of them lies ahead.
void WndArenaMain::updateTime() {
  if (openLevel() >= closedForAll) return;
  if (!isOpenForPlayer()) return setText("txtTiaozhanCount", openLevelText());
  if (!m_season) return;
  if (m_season->matchEnds > Clock::seconds())
    setText("txtTiaozhanCount", timeLeftText("TEXT_CROSSSERVERS_MATCH", m_season->matchEnds));
  else if (m_season->settlementEnds > Clock::seconds())
    setText("txtTiaozhanCount", timeLeftText("TEXT_CROSSSERVERS_SETTLEACCOUNTS", m_season->settlementEnds));
}

void WndArenaMain::onClickArena() {
  onClose();
  WndArena::onOpenWndArena();
}

void WndArenaMain::onClickTiaozhan() {
  if (openLevel() >= closedForAll) return Tips::tell(LangMgr::get("POPUPBOX_NOTOPEN"));
  if (!_JudgePlayerQualification()) return;
  onClose();
  WndArenaCrossServers::onOpenWnd();
}

/// Says whether the player may enter the cross-server arena now, and tells him why not.
bool WndArenaMain::_JudgePlayerQualification() {
  if (!isOpenForPlayer()) {
    Tips::notice(openLevelText());
    return false;
  }
  if (!m_season) {  // the information was refused
    // The handler from onOpen takes this answer too, so a later click can get through.
    send(ProtocolDefine::ARENA_GetArenaInfo);
    return false;
  }
  // Only the settlement keeps a player out. With an end of 1059, a click at 1030 is refused and
  // the notice tells of 29 seconds.
  const bool isSettling = m_season->settlementEnds > Clock::seconds();
  if (isSettling) Tips::notice(timeLeftText("TEXT_CROSSSERVERS_SETTLEACCOUNTS", m_season->settlementEnds));
  return !isSettling;
}
