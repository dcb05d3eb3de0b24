/*
 * Checks reading and writing below two roots, the compressed and encrypted blocks, and the values
 * taken from configuration and settings files. The Files fixture builds a writable folder, a
 * package folder and a third folder outside both, then makes the first two the roots. Reads look
 * in the writable root before the package, while writes and removals touch only the writable one.
 * Missing, refused or damaged input gives std::nullopt or false, whereas a bad settings file or
 * key throws a ScriptError.
 */
#include "platform/io/files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/settings.h"
#include "tests/support/files.h"

namespace fs = std::filesystem;

namespace {
void put(const std::string& path, std::string_view content) {
  // The temporary stream closes at the end of this statement, so the content is in the file when
  // put returns.
  std::ofstream(path, std::ios::binary) << content;
}

/// A package of its own, and a secret outside of all roots.
class Files : public testing::Test {
 protected:
  void SetUp() override {
    // This must be read before setPaths below, which makes the save folder the writable path.
    base = KEngine::getWritablePath();
    for (const char* folder : {"save", "package", "outside"}) fs::create_directory(base + folder);
    put(base + "outside/secret.txt", "secret");
    put(base + "package/both.txt", "package");
    put(base + "package/only.txt", "package");
    KEngine::setPaths(base + "save", base + "package");
  }
  std::string base;
};
}  // namespace

TEST_F(Files, WritableDirectoryComesBeforeThePackage) {
  EXPECT_EQ(HXFileUtil::getFileContent("both.txt"), "package");
  // A leading slash still means a name below the roots. The copy written here hides the one in the
  // package until it is removed.
  EXPECT_TRUE(HXFileUtil::writeStringToFile("/both.txt", "own", false));
  EXPECT_EQ(HXFileUtil::getFileContent("/both.txt"), "own");
  EXPECT_EQ(HXFileUtil::getFileContent(KEngine::getPackagePath() + "both.txt"), "package");
  EXPECT_TRUE(HXFileUtil::removeFile("both.txt"));
  // The package still has a file of this name, but removal does not reach it.
  EXPECT_FALSE(HXFileUtil::removeFile("both.txt"));
  EXPECT_EQ(HXFileUtil::getFileContent("both.txt"), "package");
  EXPECT_EQ(HXFileUtil::getFileContent("none.txt"), std::nullopt);
  EXPECT_TRUE(HXFileUtil::writeBytesToFile("empty", ""));
  // An empty file gives an empty string, which callers can tell from the std::nullopt of a missing
  // one.
  EXPECT_EQ(HXFileUtil::getFileContent("empty"), "");
}

TEST_F(Files, NamesThatLeadOutsideAreRefused) {
  fs::create_symlink(base + "outside", base + "save/link");
  fs::create_symlink(base + "outside/secret.txt", base + "save/secret.txt");
  // The names through link and secret.txt look harmless as text, so links have to be resolved
  // before the check. The length 12 keeps the zero inside the string: 8 characters, the zero and 3
  // more. Cut at the zero, it would name the existing only.txt.
  const std::string names[] = {"../outside/secret.txt",
                               "a/../../outside/secret.txt",
                               "..\\outside\\secret.txt",
                               "C:/outside/secret.txt",
                               base + "outside/secret.txt",
                               base + "save/../outside/secret.txt",
                               "link/secret.txt",
                               "secret.txt",
                               std::string("only.txt\0/..", 12),
                               "",
                               "."};
  for (const std::string& name : names) {
    SCOPED_TRACE(name);
    EXPECT_FALSE(HXFileUtil::isFileExist(name));
    EXPECT_EQ(HXFileUtil::getFileContent(name), std::nullopt);
    EXPECT_FALSE(HXFileUtil::writeBytesToFile(name, "changed"));
    EXPECT_FALSE(HXFileUtil::removeFile(name));
  }
  // A full path into the package can be read but not written.
  EXPECT_FALSE(HXFileUtil::writeBytesToFile(KEngine::getPackagePath() + "only.txt", "changed"));
  KEngine::setPaths(base + "outside", base + "package");
  // The same file can be read once its folder is a root, so the refusals above depend on the roots
  // and not on the file.
  EXPECT_EQ(HXFileUtil::getFileContent("secret.txt"), "secret");
  EXPECT_EQ(HXFileUtil::getFileContent("only.txt"), "package");
}

TEST_F(Files, DirectoriesStayBelowTheRoots) {
  std::string own = KEngine::getWritablePath();
  EXPECT_TRUE(HXFileUtil::makeDirectory(own + "/a"));
  // The parent b does not exist, and only one level is created at a time.
  EXPECT_FALSE(HXFileUtil::makeDirectory(own + "b/c"));
  EXPECT_TRUE(HXFileUtil::isDirectoryExist(own + "a"));
  EXPECT_TRUE(HXFileUtil::writeStringToFile("a/x.txt", "x", false));
  // The directory goes together with the file in it.
  EXPECT_TRUE(HXFileUtil::removeDirectory(own + "/a"));
  EXPECT_FALSE(HXFileUtil::isFileExist("a/x.txt"));

  // The writable root itself may not be removed either, however it is spelled.
  for (std::string path : {own, own + ".", own + "../outside", base + "outside", std::string("/")})
    EXPECT_FALSE(HXFileUtil::removeDirectory(path)) << path;
  EXPECT_FALSE(HXFileUtil::makeDirectory(base + "fresh"));
  EXPECT_TRUE(fs::exists(base + "outside/secret.txt"));
  EXPECT_TRUE(fs::exists(own));
}

TEST_F(Files, AFailedWriteKeepsTheOldFile) {
  fs::create_directory(base + "save/taken");
  EXPECT_FALSE(HXFileUtil::writeBytesToFile("taken", "x"));
  EXPECT_FALSE(HXFileUtil::writeBytesToFile("nowhere/x", "x"));
  EXPECT_TRUE(fs::is_directory(base + "save/taken"));
  // Only the directory taken is left, so a failed write leaves no partial or temporary file
  // behind.
  EXPECT_EQ(std::distance(fs::directory_iterator(base + "save"), {}), 1);
}

TEST(Blocks, CompressionAndCipherAreUndone) {
  std::string text = "{\"n\":1}" + std::string(100000, 'x');
  EXPECT_EQ(HXFileUtil::inflateStringEx(HXFileUtil::deflateStringEx(text)), text);
  EXPECT_EQ(HXFileUtil::inflateString(HXFileUtil::deflateStringEx("")), "");
  Bytes blob = HXFileUtil::enCryptAndDeflateString(text);
  EXPECT_EQ(HXFileUtil::inflateAndDeCryptString(blob), text);

  EXPECT_TRUE(HXFileUtil::writeStringToFile("secret", text, true));
  EXPECT_EQ(HXFileUtil::getStringFromFile("secret", true), text);
  // The long run of x would show if the text were stored plainly.
  EXPECT_EQ(HXFileUtil::getFileContent("secret")->find("xxxx"), std::string::npos);
  // The key is looked up again for each call, so a changed one applies at once, and the old file
  // gives nothing instead of garbled text.
  Settings::set("m_sFileKey", "another");
  EXPECT_EQ(HXFileUtil::getStringFromFile("secret", true), std::nullopt);
}

TEST(Blocks, DamagedOnesGiveNothing) {
  Bytes blob = HXFileUtil::enCryptAndDeflateString("level data");
  for (size_t i = 0; i < blob.size(); ++i) {
    Bytes changed = blob;
    changed[i] ^= 0x10;
    // One flipped bit may give nothing or still the true text, but never a different text;
    // value_or lets the first two pass. A block cut short, even to no bytes, has to give nothing.
    EXPECT_EQ(HXFileUtil::inflateAndDeCryptString(changed).value_or("level data"), "level data") << i;
    EXPECT_EQ(HXFileUtil::inflateAndDeCryptString(blob.substr(0, i)), std::nullopt) << i;
  }
  // This block is compressed but not encrypted, so it lacks what decryption expects.
  EXPECT_EQ(HXFileUtil::inflateAndDeCryptString(HXFileUtil::deflateStringEx("plain")), std::nullopt);
  EXPECT_EQ(HXFileUtil::inflateString("no zlib data"), std::nullopt);
}

TEST(Blocks, ABombIsRefused) {
  // 65 MiB of zeros shrink to less than 1 MiB, so the limit has to apply to the output and not to
  // the size of the input.
  Bytes bomb = HXFileUtil::deflateStringEx(std::string(65 << 20, 0));
  EXPECT_LT(bomb.size(), 1u << 20);
  EXPECT_EQ(HXFileUtil::inflateString(bomb), std::nullopt);
}

TEST(Configuration, ValuesComeFromTheBuildFile) {
  putFile("project.conf", "<conf><ChannelId>1230</ChannelId><AppName/></conf>");
  EXPECT_EQ(HXFileUtil::getNodeValueFromXml("ChannelId"), "1230");
  // An element without content gives an empty string, a missing one std::nullopt.
  EXPECT_EQ(HXFileUtil::getNodeValueFromXml("AppName"), "");
  EXPECT_EQ(HXFileUtil::getNodeValueFromXml("Other"), std::nullopt);
}

TEST(Settings, OwnFileOverridesEntryByEntry) {
  putFile("settings.json", R"({"m_sFileKey": "own", "m_sBlobKey": ""})");
  Settings::load();
  EXPECT_EQ(Settings::secret("m_sFileKey"), "own");
  // An entry that the file does not mention keeps its former value.
  EXPECT_EQ(Settings::secret("m_sSecretKey1").size(), 10u);
  try {
    // The empty entry gets through load and throws only when the key is asked for, with its name
    // in the message.
    Settings::secret("m_sBlobKey");
    FAIL() << "an empty key was accepted";
  } catch (const ScriptError& e) {
    EXPECT_NE(std::string(e.what()).find("m_sBlobKey"), std::string::npos);
  }
  // The closing brace is missing, so parsing fails. The message must not quote the content, since
  // that would put keys into logs.
  putFile("settings.json", "{\"m_sFileKey\": \"hidden\"");
  try {
    Settings::load();
    FAIL() << "a damaged file was accepted";
  } catch (const ScriptError& e) {
    EXPECT_EQ(std::string(e.what()).find("hidden"), std::string::npos);
  }
}
