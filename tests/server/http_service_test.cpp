/*
 * Checks how an address is split into host with port, path and a decoded query map.
 */
#include "server/HttpService.h"

#include <gtest/gtest.h>

TEST(HttpService, ReadsWhatAnAddressAsksFor) {
  const auto request =
      HttpService::Request::of("http://here:80/a/b?none&empty=&x=1+2%2b%E6%9E%AA&x=later&cut=%4&e=a=b");
  EXPECT_EQ(request.host, "here:80");
  EXPECT_EQ(request.path, "/a/b");
  // The first x wins, the incomplete %4 stays as written, and e is split only at its first equals
  // sign.
  const std::map<std::string, std::string> expected = {
      {"none", ""}, {"empty", ""}, {"x", "1 2+枪"}, {"cut", "%4"}, {"e", "a=b"}};
  EXPECT_EQ(request.query, expected);
  EXPECT_EQ(HttpService::Request::of("http://here").path, "/");
}
