#include "Global/Net/HttpConnect.h"

#include <gtest/gtest.h>

#include "Global/Net/NetGlobalData.h"
#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"
#include "platform/net/http.h"
#include "platform/ui/driver.h"

namespace {
using HttpConnect::Kind;

class HttpConnectTest : public testing::Test {
 protected:
  HttpConnectTest() {
    HttpTask::setScript(callback([this](std::string_view address) {
      tried.emplace_back(address);
      return nil;
    }));
  }
  static Ref<Table> addresses(std::initializer_list<const char*> hosts) {
    auto all = make<Table>();
    for (const char* host : hosts)
      all->append(table({{"serverIP", host}, {"serverPort", "80"}, {"address", host}}));
    return all;
  }
  /// Runs one request to its end.
  void ask(const HttpConnect::Request& request) {
    tried.clear();
    int calls = 0;
    HttpConnect::connectHttp(request, callback([&](bool hasFailed, std::string_view text) {
                               ++calls;
                               failed = hasFailed;
                               reply = text;
                             }));
    Driver::advance(1);
    EXPECT_EQ(calls, 1);
  }
  /// The hosts in the order in which they were asked.
  std::string hosts() const {
    std::string text;
    for (const std::string& address : tried) text += address.substr(7, address.find(':', 7) - 7) + " ";
    return text;
  }

  std::vector<std::string> tried;
  bool failed = false;
  std::string reply;
};

TEST_F(HttpConnectTest, AddressesAreTriedInTurn) {
  ask({.kind = Kind::IPD, .addresses = addresses({"a", "b", "c"})});
  EXPECT_EQ(hosts(), "a b c ");
  EXPECT_TRUE(failed);
  ask({.kind = Kind::IPD, .addresses = addresses({"a", "b"}), .retries = 1});
  EXPECT_EQ(hosts(), "a b a b ");
}

TEST_F(HttpConnectTest, ADirectoryUnderMaintenanceIsPassedOver) {
  HttpTask::setScript(callback([this](std::string_view address) {
    tried.emplace_back(address);
    return tried.size() == 1 ? R"([[], {"maintance": true}])" : "no JSON at all";
  }));
  ask({.kind = Kind::IPD, .addresses = addresses({"a", "b", "c"})});
  EXPECT_EQ(hosts(), "a b ");
  EXPECT_FALSE(failed);
  EXPECT_EQ(reply, "no JSON at all");
}

TEST_F(HttpConnectTest, WhatEachKindAsks) {
  NetGlobalData.m_tThirdAuthorizeInfo = table({{"uuId", "a b&c"}});
  ask({.kind = Kind::IPD, .addresses = addresses({"a"})});
  EXPECT_TRUE(tried[0].starts_with("http://a:80?appId=zorquel&version=1.0.0&device=iOS&serverType=0&mac="));
  EXPECT_TRUE(tried[0].ends_with("&channel=1001&language=zh-cn&area=CN&uuid=a%20b%26c"));
  NetGlobalData.m_bReConnect = true;
  ask({.kind = Kind::IPD, .addresses = addresses({"a"})});
  EXPECT_TRUE(tried[0].ends_with("&area=CN"));
  ask({.kind = Kind::UPDATE,
       .addresses = addresses({"http://u/x?y"}),
       .parameters = table({{"installVersion", "1.0.0"}})});
  EXPECT_EQ(tried[0], "http://u/x?y?channelId=1001&device=iOS&appId=zorquel&installVersion=1.0.0");
  ask({.kind = Kind::RoleList, .addresses = addresses({"http://r/x"})});
  EXPECT_EQ(tried[0], "http://r/x?&serverType=0&udid=a%20b%26c");
  ask({.kind = Kind::RoleList, .addresses = addresses({"http://r/x?y=1"})});
  EXPECT_EQ(tried[0], "http://r/x?y=1&serverType=0&udid=a%20b%26c");
  ask({.kind = Kind::Notice, .addresses = addresses({"http://n/x"})});
  EXPECT_EQ(tried[0], "http://n/x");
}

TEST_F(HttpConnectTest, AccountDataIsEnciphered) {
  ask({.kind = Kind::ACCOUNT,
       .addresses = addresses({"accounts:8080"}),
       .parameters = table({{"username", "anna"}, {"appId", "zorquel"}, {"password", "secret"}, {"n", 5}})});
  const std::string start = "http://accounts:8080/api/user?appId=zorquel&username=anna&data=";
  ASSERT_TRUE(tried[0].starts_with(start));
  auto data = PoktaCmUtil::DeCrypt(PoktaCmUtil::transformStringToBytes(tried[0].substr(start.size())),
                                   Settings::secret("m_sSecretKey1"));
  EXPECT_EQ(data.value_or(""), R"({"password":"secret","n":"5"})");
  EXPECT_THROW(HttpConnect::connectHttp({.kind = Kind::ACCOUNT, .addresses = addresses({"a"})}, {}),
               ScriptError);
}

}  // namespace
