#include "UI/Login/WndServerList.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Text/LangMgr.h"

SCP_METHODS(WndServerList)
SCP_METHODS(CellServer, onChoose)

const std::string& WndServerList::stateOf(const Table& server) {
  if (server["status"] == 0) return LangMgr::get("TEXT_SERVER_CLOSED");
  return LangMgr::get(server["mark"] == 0 ? "TEXT_SERVER_NEW" : "TEXT_SERVER_BUSY");
}

void WndServerList::onOpen() {
  addRowsOneByOne("tabServers", NetGlobalData.m_tServerList, newCell<CellServer>, 0);
}

void WndServerList::choose(const Ref<Table>& server) {
  NetGlobalData.chooseServer(server);
  remove();
  m_chosen();
}

void CellServer::updateUICell() {
  const Ref<Table>& roles = NetGlobalData.m_tServerRoleList;
  setText("txtName", m_tDataIn["serviceName"].textOr(""));
  setText("txtState", WndServerList::stateOf(m_tDataIn.table()));
  setText("txtRole", roles ? roles->get(m_tDataIn["serviceId"]).textOr("") : "");
}

void CellServer::onChoose() {
  AudioMgr::playClick();
  if (auto* list = parent<WndServerList>()) list->choose(&m_tDataIn.table());
}
