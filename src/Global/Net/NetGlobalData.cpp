/*
 * Keeps the records of the account, the servers and the last login, and carries three of them
 * between memory and save files. The directory's answer goes to setGlobalC, which fills the server
 * lists and returns the merged servers; setGlobalB then takes these and picks a server from the
 * list, so it has to run second. The chosen server is copied into m_tLastLoginInfo, which the
 * notices and chosenAreaId read. Changes stay in memory until one of the writeFile methods is
 * called.
 */
#include "Global/Net/NetGlobalData.h"

#include <algorithm>
#include <vector>

#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Tables.h"

NetGlobalDataTable NetGlobalData;

namespace {
Ref<Table> readTable(std::string_view type) { return GlobalFunc::readFile(type).tableOrNull(); }

/// "10-1,11-1": servers 10 and 11 now live on in server 1. The first empty piece ends the list.
NetGlobalDataTable::Merged readMerged(std::string_view text) {
  NetGlobalDataTable::Merged merged;
  for (const std::string& piece : Util::Split(text, ",")) {
    if (piece.empty()) break;
    // "10-1" is cut at its first dash into the key 10 and the value 1. A piece without a dash is
    // passed over, and a later pair for the same old id replaces the earlier one.
    if (size_t dash = piece.find('-'); dash != piece.npos)
      merged[piece.substr(0, dash)] = piece.substr(dash + 1);
  }
  return merged;
}

/// Only entries that name a server.
Ref<Table> readServers(const Value& received) {
  auto servers = make<Table>();
  if (!received.isTable()) return servers;
  for (const Value& server : received.table().items())
    if (server.isTable() && server["serviceId"].toNumber().isNumber()) servers->append(server);
  return servers;
}

/// Areas number their servers from 10000 on; players see the number within the area.
int indexOf(const Value& server) {
  // 10003 gives 3 and 57 stays 57. The comparison is strict, so 10000 itself stays 10000.
  const int id = server["serviceId"].toNumber().integer();
  return id > 10000 ? id % 10000 : id;
}

// chosenAreaId and _checkIsServerExist2 both rely on this form, so it must change for both at
// once. Without an area code server 1 gives "_1".
std::string areaIdOf(const Table& server) {
  return server["areaCode"].textOr("") + "_" + server["serviceId"].toText();
}

bool isOpen(const Table& server) { return server["status"] == 1; }

// The general text stands in both for a missing server and for a server without a remark.
std::string noticeOf(const Ref<Table>& server) {
  const std::string& allClosed = LangMgr::get("SERVER_ALLCLOSED");
  return server ? server->get("remark").textOr(allClosed) : allClosed;
}

// Gives the first match, so the order of the list decides between several. The result is the entry
// itself, not a copy: writing to it changes the list.
template <class Condition>
Ref<Table> findServer(const Ref<Table>& servers, Condition condition) {
  if (!servers) return nullptr;
  for (const Value& server : servers->items())
    if (condition(server.table())) return &server.table();
  return nullptr;
}

void setFields(Ref<Table>& record, const Ref<Table>& fields) {
  // Without a record the fields are dropped; none is created for them.
  if (record && fields) Util::copyTableNew(*record, fields);
}

}  // namespace

// ---- the server directory

NetGlobalDataTable::Merged NetGlobalDataTable::setGlobalC(const Value& answer) {
  // The file is read only while memory holds no names, so it can't overwrite newer ones from
  // updateGlobalC.
  if (!m_tServerRoleList) m_tServerRoleList = readTable("RoleInfo");
  if (!m_tServerRoleList) m_tServerRoleList = make<Table>();
  // Built separately from m_tServerList, because the sorting below must not disturb the
  // directory's order.
  m_tServersAsReceived = readServers(answer[1]);
  m_tServerList = readServers(answer[1]);
  m_tServerOtherInfo = answer[2].isTable() ? &answer[2].table() : make<Table>();
  // While a lost login is restored the list is only searched for the old server, so index, order
  // and mark are left out.
  if (!m_bReConnect) {
    for (const Value& server : m_tServerList->items()) server.table().set("serviceIndex", indexOf(server));
    m_tServerList->sort([](const Value& a, const Value& b) {
      return a["serviceIndex"].number() < b["serviceIndex"].number();
    });
    if (!m_tServerList->empty()) m_tServerList->items().back().table().set("mark", 0);  // the newest
  }
  return readMerged(m_tServerOtherInfo->get("merger").textOr(""));
}

std::optional<std::string> NetGlobalDataTable::_checkIsAllServerRepairing() const {
  if (findServer(m_tServerList, isOpen)) return {};
  // Takes the first remark in the directory's order, not in the sorted one. An empty list also
  // ends here, with the general text.
  return noticeOf(findServer(m_tServersAsReceived, [](const Table& one) { return one["remark"].isText(); }));
}

std::optional<std::string> NetGlobalDataTable::noticeOfClosedServer() const {
  // Restoring a login requires a last login record, which is read here without a null check. Its
  // status is the one copied when the server was last chosen, so setGlobalB has to refresh it
  // first.
  if (!m_bReConnect || m_tLastLoginInfo->get("status") != 0) return {};
  return noticeOf(m_tLastLoginInfo);
}

bool NetGlobalDataTable::setGlobalB(const Merged& merged) {
  // The file is written some time after the record has changed, so what is in memory counts.
  Ref<Table> last = m_tLastLoginInfo ? m_tLastLoginInfo : readTable("LastLoginInfo");
  Ref<Table> server;
  if (last && !last->get("serviceId").isNil()) {
    const Value& id = last->get("serviceId");
    server = _checkIsServerExist(id, last->get("areaCode"));
    // With 10 merged into 1, a last login on 10 leads to server 1, but only if 10 is no longer
    // listed. The lookup goes one step and ignores the area code, so a pair has to name a server
    // that is still in the list.
    auto successor = merged.find(id.toText());
    if (!server && successor != merged.end()) server = _checkIsServerExist(successor->second);
  }
  // A restored login must not land on a server the player did not choose; the record stays
  // untouched.
  if (!server && m_bReConnect) return false;
  if (!server) server = _getRecommendServer();
  // The list is empty: that is no failure, but nothing is chosen.
  if (!server) return true;
  // Must come before chooseServer, which would otherwise start an empty record and lose the
  // account and role read from the file.
  m_tLastLoginInfo = last;
  chooseServer(server);
  return true;
}

void NetGlobalDataTable::chooseServer(const Ref<Table>& server) {
  if (!m_tLastLoginInfo) m_tLastLoginInfo = make<Table>();
  Util::copyTableNew(*m_tLastLoginInfo, server);
}

Ref<Table> NetGlobalDataTable::_getRecommendServer() const {
  // Prefers an open server with enter 1, then any open one, then simply the first. The result can
  // therefore be a closed server, and is null only without any entries.
  auto isWanted = [](const Table& server) { return isOpen(server) && server["enter"] == 1; };
  Ref<Table> server = findServer(m_tServerList, isWanted);
  if (!server) server = findServer(m_tServerList, isOpen);
  if (!server) server = findServer(m_tServerList, [](const Table&) { return true; });
  return server;
}

Ref<Table> NetGlobalDataTable::_checkIsServerExist(const Value& serviceId, const Value& areaCode) const {
  return findServer(m_tServerList, [&](const Table& server) {
    // Compared as texts, because the ids from the merger list are texts while the directory may
    // send numbers.
    return server["serviceId"].toText() == serviceId.toText() &&
           (areaCode.isNil() || server["areaCode"].toText() == areaCode.toText());
  });
}

Ref<Table> NetGlobalDataTable::_checkIsServerExist2(std::string_view areaId) const {
  return findServer(m_tServerList, [&](const Table& server) { return areaIdOf(server) == areaId; });
}

// Needs a chosen server; the record is not checked for null.
std::string NetGlobalDataTable::chosenAreaId() const { return areaIdOf(*m_tLastLoginInfo); }

// ---- the records and their files

void NetGlobalDataTable::setGlobalA() {
  // Without a saved account the record in memory stays as it is.
  if (Ref<Table> account = readTable("ThirdAuthorizeInfo")) m_tThirdAuthorizeInfo = account;
}

void NetGlobalDataTable::updateGlobalC(const Table& serviceIds, const Table& playerNames, bool reset) {
  if (reset || !m_tServerRoleList) m_tServerRoleList = make<Table>();
  // The two lists run in parallel, and what one has beyond the other is ignored: three ids with
  // two names give two entries.
  for (int i = 1; i <= std::min(serviceIds.length(), playerNames.length()); ++i)
    m_tServerRoleList->set(serviceIds[i], playerNames[i]);
}

void NetGlobalDataTable::writeFileA(const Ref<Table>& fields) {
  setFields(m_tThirdAuthorizeInfo, fields);
  // Without an account no file is written, unlike the other two, which then save an empty table.
  if (m_tThirdAuthorizeInfo) GlobalFunc::writeFile(m_tThirdAuthorizeInfo, "ThirdAuthorizeInfo");
}

void NetGlobalDataTable::writeFileB(const Ref<Table>& fields) {
  setFields(m_tLastLoginInfo, fields);
  // An empty saved record has no serviceId, so setGlobalB passes on to the recommended server.
  GlobalFunc::writeFile(m_tLastLoginInfo ? m_tLastLoginInfo : make<Table>(), "LastLoginInfo");
}

void NetGlobalDataTable::writeFileC() {
  if (!m_tServerRoleList) m_tServerRoleList = make<Table>();
  GlobalFunc::writeFile(m_tServerRoleList, "RoleInfo");
}

void NetGlobalDataTable::forgetSession() {
  // Memory has to be cleared too, or the next writeFileA would save the ended session again. The
  // other fields of the account remain.
  if (m_tThirdAuthorizeInfo)
    for (const char* secret : {"sessionId", "uuId", "accountPwd"}) m_tThirdAuthorizeInfo->remove(secret);
  removeFileA();
}

void NetGlobalDataTable::removeFileA() { GlobalFunc::delFile("ThirdAuthorizeInfo"); }
// While the names are still in memory, setGlobalC does not look for the file again.
void NetGlobalDataTable::removeFileC() { GlobalFunc::delFile("RoleInfo"); }
