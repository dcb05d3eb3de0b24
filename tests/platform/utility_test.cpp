#include "platform/device/utility.h"

#include <gtest/gtest.h>

#include "platform/io/settings.h"

TEST(Cipher, OnlyTheSameKeyUndoesIt) {
  for (std::string text : {std::string(), std::string("short"), std::string(5000, '\0')}) {
    std::string bytes = *PoktaCmUtil::EnCrypt(text, "tenletters");
    EXPECT_EQ(PoktaCmUtil::DeCryptQuick(bytes, "tenletters"), text);
    EXPECT_EQ(PoktaCmUtil::DeCrypt(bytes, "tenletterz"), std::nullopt);
    EXPECT_NE(bytes, *PoktaCmUtil::EnCrypt(text, "tenletters"));
    bytes.back() ^= 1;
    EXPECT_EQ(PoktaCmUtil::DeCrypt(bytes, "tenletters"), std::nullopt);
  }
  EXPECT_EQ(PoktaCmUtil::DeCrypt("", "k"), std::nullopt);
}

TEST(Cipher, BytesTravelAsHexadecimalText) {
  std::string bytes("\x00\xff\x10", 3);
  EXPECT_EQ(PoktaCmUtil::transformBytesToString(bytes), "00ff10");
  EXPECT_EQ(PoktaCmUtil::transformStringToBytes("00ff10"), bytes);
  for (const char* text : {"0", "0g", "00f", "00 ff"})
    EXPECT_EQ(PoktaCmUtil::transformStringToBytes(text), "") << text;
}

TEST(Device, AnswersComeFromTheSettings) {
  Settings::set("deviceModel", "phone5,2");
  Settings::set("deviceMemory", "1073741824");
  EXPECT_EQ(HXDeviceInfo::systemName(), "phone5,2");
  EXPECT_EQ(HXDeviceInfo::getTotalMemory(), 1073741824);
  EXPECT_NE(PoktaCmUtil::getDeviceInfo().find("&model=phone5,2&netType="), std::string::npos);
}

TEST(Browser, OpensWebAddressesOnly) {
  static std::string opened;
  EXPECT_FALSE(PoktaCmUtil::openURL("http://example.org"));
  PoktaCmUtil::setUrlOpener([](const std::string& address) {
    opened = address;
    return true;
  });
  EXPECT_TRUE(PoktaCmUtil::openURL("HTTPS://example.org/a?b=c"));
  EXPECT_EQ(opened, "HTTPS://example.org/a?b=c");
  for (const char* address : {"", "http://", "file:///etc/passwd", "javascript:alert(1)", "--help",
                              "http://a b", "httpx://example.org", "http://a\n"})
    EXPECT_FALSE(PoktaCmUtil::openURL(address)) << address;
}
