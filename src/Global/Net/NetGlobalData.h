// State of the connection and of the login: who is signed in, the servers, the server and role of the last
// login. Three of its records outlive the program in save files.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "core/value.h"

struct NetGlobalDataTable {
  /// A lost login is being restored: the next connection logs in again instead of afresh.
  bool m_bReConnect = false;
  /// The account was taken over by another device: the loss of this connection is final.
  bool m_bNoReConnect = false;
  /// A lost connection is announced at once, not only when a request needs the server.
  bool m_bConnAllTheTime = false;
  /// The player switches the server from inside the game: the next server list chooses none.
  bool m_bChgServer = false;
  /// Attempts made silently after failures.
  int m_nReConnectTimes = 0;

  /// The signed-in account {channelId, thirdChannel, sessionId, profileURL, iconURL, uuId, accountId,
  /// accountPwd, status, loginTime, accountAddress}. Holds secrets: never log it.
  Ref<Table> m_tThirdAuthorizeInfo;
  /// The chosen server with all that the directory says of it (`serviceId`, `address`, `port` ...), the
  /// account that logged in there and its role (`gamePlayerId`, `gamePlayerName`); null until one is chosen.
  Ref<Table> m_tLastLoginInfo;
  /// Server id to the name of the account's role there.
  Ref<Table> m_tServerRoleList;

  /// What the server directory said last; null before its first answer.
  Ref<Table> m_tServerList, m_tServerOtherInfo;
  Ref<Table> m_tServersAsReceived;  // m_tServerList in the order of the directory
  /// The account server that was asked last.
  std::string m_sAccountAddress;
  /// Whether an extra resource package waits to be loaded; none before the update check has been answered.
  std::optional<bool> m_bExtUpdateRet;

  /// Servers that were merged into others: old id to new id.
  using Merged = std::map<std::string, std::string>;
  /// Takes over the directory's answer: the list of servers and a table of other information.
  Merged setGlobalC(const Value& answer);
  /// Gives the notice to show when all listed servers are closed; none when one is open.
  std::optional<std::string> _checkIsAllServerRepairing() const;
  /// Gives the notice to show when a lost login's server is closed; none when it is open.
  std::optional<std::string> noticeOfClosedServer() const;
  /// Chooses the server of the last login, the one it was merged into, or the recommended one. While a lost
  /// login is restored only the first two will do: false when there is neither.
  bool setGlobalB(const Merged& merged);
  /// Chooses an entry of the server list, which the player has picked.
  void chooseServer(const Ref<Table>& server);
  /// Takes up the signed-in account of the last run, if there is one.
  void setGlobalA();

  /// These find an entry of the server list. They give null when there is none.
  Ref<Table> _getRecommendServer() const;
  Ref<Table> _checkIsServerExist(const Value& serviceId, const Value& areaCode = nil) const;
  /// Finds a server by its area code and id, "CN_1". Only tests call this so far.
  Ref<Table> _checkIsServerExist2(std::string_view areaId) const;
  /// Gives area code and id of the chosen server: "CN_1".
  std::string chosenAreaId() const;

  /// Adds role names to those known, or replaces them all.
  void updateGlobalC(const Table& serviceIds, const Table& playerNames, bool reset);
  /// These set the given fields of m_tThirdAuthorizeInfo (A), m_tLastLoginInfo (B) or m_tServerRoleList (C),
  /// and save it.
  void writeFileA(const Ref<Table>& fields = nullptr);
  void writeFileB(const Ref<Table>& fields = nullptr);
  void writeFileC();
  /// Forgets the account's session, which has ended. Nobody gets in with it any more, now or after a new
  /// start.
  void forgetSession();
  /// These delete the saved file only; the record in memory stays. Only tests call the second so far.
  static void removeFileA();
  static void removeFileC();

  /// Sets m_bConnAllTheTime. With true a missing connection is restored at once.
  void setConnAllTheTime(bool allTheTime);
};

extern NetGlobalDataTable NetGlobalData;
