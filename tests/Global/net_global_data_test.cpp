/*
 * Feeds answers of the server directory to NetGlobalData and looks at the records that come of
 * them. An answer goes through parseJson into setGlobalC, which fills m_tServerList and returns
 * the merged ids; setGlobalB takes those and puts the chosen server into m_tLastLoginInfo. Role
 * names are a record of their own, which writeFileC and removeFileC keep in step with the file
 * RoleInfo. The tests work on the one global NetGlobalData, so a test sets what it depends on
 * first.
 */
#include "Global/Net/NetGlobalData.h"

#include <gtest/gtest.h>

#include "Global/Save/SaveFile.h"
#include "platform/io/json.h"
#include "platform/ui/driver.h"

namespace {

/// The ids of the server list in its order.
std::string ids() {
  std::string text;
  for (const Value& server : NetGlobalData.m_tServerList->items()) text += server["serviceId"].toText() + " ";
  return text;
}

// The answer is a pair: the list of servers, then a table whose "merger" text may name merged
// servers as "old-new".
NetGlobalDataTable::Merged setDirectory(const char* answer) {
  return NetGlobalData.setGlobalC(parseJson(answer));
}

// Both servers have the id 1, so the key needs the area as well: "TW_1" must find the second
// entry, not the first.
TEST(NetGlobalDataTest, AServerIsFoundByAreaAndId) {
  setDirectory(R"([[{"serviceId": 1, "areaCode": "CN"}, {"serviceId": 1, "areaCode": "TW"}], {}])");
  EXPECT_EQ(NetGlobalData._checkIsServerExist2("TW_1")->get("areaCode"), "TW");
  EXPECT_FALSE(NetGlobalData._checkIsServerExist2("TW_2"));
}

TEST(NetGlobalDataTest, TheServerListIsSortedByTheNumberWithinItsArea) {
  constexpr const char* answer = R"([[{"serviceId": 10003, "mark": 1}, {"serviceId": 10000, "mark": 1},
      {"serviceId": 3, "mark": 1}, "nonsense", {}], {"merger": "10-1,11-1,x,,12-3"}])";
  const auto merged = setDirectory(answer);
  // The pairs before the malformed "x" are kept; "12-3" behind it is not in the result.
  EXPECT_EQ(merged, (NetGlobalDataTable::Merged{{"10", "1"}, {"11", "1"}}));
  // Sorted downwards by the id without its area part: 10003 and 3 both count as 3 and keep their
  // order, 10000 counts as 0. "nonsense" and the entry without an id are dropped.
  EXPECT_EQ(ids(), "10003 3 10000 ");
  // Positions count from 1, so 3 is server 10000. Its mark came as 1 and is 0 in the list.
  EXPECT_EQ(NetGlobalData.m_tServerList->get(3)["mark"], Value(0));

  // On a reconnect the same answer keeps the order in which it came.
  NetGlobalData.m_bReConnect = true;
  setDirectory(answer);
  EXPECT_EQ(ids(), "10003 10000 3 ");
}

// One server with status 1 is enough for no notice at all. Otherwise the first remark in the order
// of the answer counts, even an empty one; a server without the field is passed over, and the
// fixed text stands in when no remark is found.
TEST(NetGlobalDataTest, TheNoticeOfAMaintenance) {
  struct Case {
    const char* servers;
    // Tells "no notice" from a notice with an empty text.
    std::optional<std::string> notice;
  } cases[] = {
      {R"({"serviceId": 1, "status": 0, "remark": "x"}, {"serviceId": 2, "status": 1})", {}},
      {R"({"serviceId": 1, "status": 0, "remark": ""}, {"serviceId": 2, "status": 0, "remark": "x"})", ""},
      {R"({"serviceId": 1, "status": 0}, {"serviceId": 2, "status": 0, "remark": "x"})", "x"},
      {R"({"serviceId": 1, "status": 0})", "服务器全部维护中"},
      {R"({"serviceId": 2, "status": 0, "remark": "first"}, {"serviceId": 1, "status": 0, "remark": "x"})",
       "first"},
      {"", "服务器全部维护中"},
  };
  for (const Case& c : cases) {
    setDirectory(("[[" + std::string(c.servers) + "], {}]").c_str());
    EXPECT_EQ(NetGlobalData._checkIsAllServerRepairing(), c.notice) << c.servers;
  }
}

// Without a last run a server with status 1 goes before one with "enter" 1, and if all are down
// the first is taken. A last server must match in id and area: 12 of CN isn't 12 of TW, so the
// merger 12-3 leads to 3. Server 13 is gone without a successor, which ends a reconnect but
// otherwise falls back to the list.
TEST(NetGlobalDataTest, WhichServerIsChosen) {
  struct Case {
    const char* last;     // of the last run; empty: none
    const char* servers;  // of the directory
    bool reconnect;
    const char* chosen;  // empty: none may be
  } cases[] = {
      {"", R"({"serviceId": 1, "status": 1, "enter": 0}, {"serviceId": 2, "status": 1, "enter": 1})", false,
       "2"},
      {"", R"({"serviceId": 1, "status": 0, "enter": 1}, {"serviceId": 2, "status": 1, "enter": 0})", false,
       "2"},
      {"", R"({"serviceId": 1, "status": 0}, {"serviceId": 2, "status": 0})", false, "1"},
      {"", R"({"serviceId": 1, "status": 1})", true, ""},
      {R"({"serviceId": 12, "areaCode": "CN"})", R"({"serviceId": 3}, {"serviceId": 12, "areaCode": "CN"})",
       true, "12"},
      {R"({"serviceId": 12, "areaCode": "CN"})", R"({"serviceId": 3}, {"serviceId": 12, "areaCode": "TW"})",
       true, "3"},
      {R"({"serviceId": 13, "areaCode": "CN"})", R"({"serviceId": 3})", true, ""},
      {R"({"serviceId": 13, "areaCode": "CN"})", R"({"serviceId": 3})", false, "3"},
  };
  for (const Case& c : cases) {
    // Drops what the row before has chosen. The file LastLoginInfo isn't deleted here, which is
    // why the rows without a last run stand first.
    NetGlobalData = {};
    if (*c.last) {
      Value last = parseJson(c.last);
      last.table().set("gamePlayerName", "anna");
      GlobalFunc::writeFile(last, "LastLoginInfo");
      Driver::advance(2);
    }
    NetGlobalData.m_bReConnect = c.reconnect;
    const auto merged = setDirectory(("[[" + std::string(c.servers) + R"(], {"merger": "12-3"}])").c_str());
    EXPECT_EQ(NetGlobalData.setGlobalB(merged), *c.chosen != 0) << c.servers;
    if (!*c.chosen) continue;
    EXPECT_EQ(NetGlobalData.m_tLastLoginInfo->get("serviceId").toText(), c.chosen) << c.servers;
    // The name was only in the stored file, so it shows that the choice carries the old record on,
    // even to another server.
    if (*c.last) {
      EXPECT_EQ(NetGlobalData.m_tLastLoginInfo->get("gamePlayerName"), Value("anna"));
    }
  }
}

// Ids and names are parallel lists. The flag true replaces the record, false adds to it: 2 names
// and 1 more make 3, then the replacing call leaves 2.
TEST(NetGlobalDataTest, RoleNamesAreAddedOrReplaced) {
  NetGlobalData.updateGlobalC(*list({1, 2}), *list({"a", "b"}), true);
  NetGlobalData.updateGlobalC(*list({3}), *list({"c"}), false);
  EXPECT_EQ(NetGlobalData.m_tServerRoleList->count(), 3);
  NetGlobalData.updateGlobalC(*list({3, 7}), *list({"a", "b"}), true);
  NetGlobalData.writeFileC();
  // The write waits in a queue, so time has to pass before the file can be read.
  Driver::advance(2);
  const Value saved = GlobalFunc::readFile("RoleInfo");
  EXPECT_EQ(saved.table().count(), 2);
  EXPECT_EQ(saved[7], Value("b"));
}

}  // namespace

// Removing must reach the stored file and the waiting write, but not m_tServerRoleList.
TEST(NetGlobalDataTest, ARemovedFileLeavesTheRecordInMemory) {
  NetGlobalData.m_tServerRoleList = table({{"3", "a"}});
  NetGlobalData.writeFileC();
  NetGlobalData.removeFileC();
  Driver::advance(2);  // the write that was waiting must not bring it back
  EXPECT_TRUE(GlobalFunc::readFile("RoleInfo").isNil());
  EXPECT_EQ(NetGlobalData.m_tServerRoleList->get("3"), "a");
}
