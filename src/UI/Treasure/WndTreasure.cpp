/*
 * Lists the mines of one floor and leads from floor to floor. The buttons only send a request; the
 * floor, the rows and the buttons change when the reply comes, so what shows is what the server
 * has told. A row opens its mine in WndTreasurePop.
 */
#include "UI/Treasure/WndTreasure.h"

#include "Global/Save/ServerRows.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/TableSync.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/ListWindow.h"
#include "UI/Teach/CellTeach.h"
#include "UI/Treasure/WndStarBattle.h"
#include "UI/Treasure/WndTreasurePop.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
OFFER(WndTreasure, onOpenWnd, isExist)
}

SCP_METHODS(WndTreasure, onUp, onDown, onStars)
SCP_METHODS(CellMine, onLook)

void WndTreasure::onOpenWnd() {
  // An open window is replaced, not kept, so the list is asked for anew.
  removeOld(instance());
  open();
}

void WndTreasure::onOpen() {
  regOne<&WndTreasure::parse_TREASURE_GetMineListOk>(ProtocolDefine::TREASURE_GetMineListOk);
  TableSync::fetchMineGuards();
  request(0);
  CellTeach::nextTeach();
}

void WndTreasure::onStars() { WndStarBattle::openWnd(); }

void WndTreasure::request(int floor) { send(ProtocolDefine::TREASURE_GetMineList, {{"nMineLevel", floor}}); }

void WndTreasure::parse_TREASURE_GetMineListOk(const Table& reply) {
  const int floor = reply["nLevelId"].integer();
  // Stores the new floor and compares it with the old one. Only a change scrolls back to the first
  // row; another reply for the same floor leaves the scroll position alone.
  if (std::exchange(m_floor, floor) != floor)
    child<HXUITableContainer>("tabMines").setContentOffsetByRowIndex(1);
  const Ref<Table> mines = ServerRows::fromLists(reply, {{"vnMineId", "id"},
                                                         {"vnPointsType", "type"},
                                                         {"vsMineName", "name"},
                                                         {"vsMineTreasureIcon", "icon"},
                                                         {"vsHolderName", "holder"},
                                                         {"vbCanFight", "canFight"},
                                                         {"vbIsClearance", "isWon"}});
  showRows(*this, "tabMines", *mines, newCell<CellMine>);
  setText("txtFloor", LangMgr::format("MINE_FLOOR", m_floor, reply["nMaxLevelId"]));
  // On floor 3 with nCurLevelId 3 and nMaxLevelId 10, the text names 3 and 10, "btnUp" shows and
  // "btnDown" doesn't.
  show("btnUp", m_floor > 1);
  show("btnDown", m_floor < reply["nCurLevelId"].integer());
}

void CellMine::updateUICell() {
  const std::string holder = m_tDataIn["holder"].textOr("");
  child<HXUIImage>("imgIcon").setFile(m_tDataIn["icon"].textOr(""));
  setText("txtName", m_tDataIn["name"]);
  // The first match counts: a holder hides that the mine was won, and a mine that is merely open
  // to fight gets no text.
  setText("txtStatus", !holder.empty()                  ? LangMgr::format("MINE_HELD", holder)
                       : m_tDataIn["isWon"].truthy()    ? LangMgr::get("MINE_WON")
                       : m_tDataIn["canFight"].truthy() ? ""
                                                        : LangMgr::get("MINE_CLOSED"));
  show("btnLook", m_tDataIn["canFight"].truthy());
}

// The type goes along because it decides which request the pop-up sends.
void CellMine::onLook() { WndTreasurePop::openWnd(m_tDataIn["id"].integer(), m_tDataIn["type"].integer()); }
