/*
 * Follows saved data from a table to a file and back. Util::serialize and unserialize turn values
 * into text, and writeTableToFile and readFileToTable add the folder and the way of encryption. On
 * top of these, GlobalFunc::writeFile looks up the place of a type through Config and either
 * writes at once or leaves the table in a queue that the frames of Director work off. The tests of
 * the queue therefore let frames pass by seconds() before they look for a file.
 */
#include "Global/Save/SaveFile.h"

#include <gtest/gtest.h>
#include <filesystem>

#include "Global/Config/Config.h"
#include "Global/Save/Folders.h"
#include "Global/Util/Tables.h"
#include "SDK/DeviceStart.h"
#include "core/callback.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/ui/director.h"
#include "tests/support/errors.h"
#include "tests/support/files.h"

// 99999999999999 has 14 digits and is written out; 1e14 has 15 and takes an exponent. Trailing
// zeros are cut, so 0.1 + 0.2 becomes "0.3".
TEST(TableText, WritesNumbersWith14Digits) {
  struct {
    double number;
    const char* text;
  } cases[] = {{0.1 + 0.2, "0.3"},
               {1.0 / 3, "0.33333333333333"},
               {99999999999999, "99999999999999"},
               {1e14, "1e+14"},
               {9007199254740992, "9.007199254741e+15"},
               {0.00001, "1e-05"},
               {-7, "-7"}};
  for (const auto& c : cases) {
    EXPECT_EQ(Util::serialize(c.number), c.text);
    // Rounding to 14 digits loses up to 5e-14 of the value, so what is read back is near the
    // number but not always equal.
    EXPECT_NEAR(Util::unserialize(c.text).number(), c.number, std::abs(c.number) * 1e-13);
  }
}

TEST(TableText, ComesBackEqual) {
  // The length is given because the text contains a zero byte, which would end it early. The
  // Chinese character takes 3 of the 10 bytes.
  std::string odd("\"\\\r\n\0\t中\x01", 10);
  auto value =
      table({{1, 10}, {2, 20}, {"s", odd}, {odd, true}, {"no", false}, {"in", table({{2.5, table()}})}});
  EXPECT_TRUE(Util::chkIsTheSame(Util::unserialize(Util::serialize(value)), value));
  // Lists are written with their keys, and a comma follows every entry, the last one too.
  EXPECT_EQ(Util::serialize(list({10, "x"})), "{[1]=10,[2]=\"x\",}");
  EXPECT_EQ(Util::serialize(table()), "{}");
  EXPECT_EQ(Util::serialize(nil), "");
}

// A table is written where it is met first and left out after that, so "b" is missing here.
// Callbacks and bytes are left out as well.
TEST(TableText, LeavesOutWhatIsNoDataOrStandsTwice) {
  auto inner = table({{"n", 1}});
  auto value = table({{"a", inner}, {"b", inner}, {"f", callback([] {})}, {"bytes", Value::bytes("x")}});
  EXPECT_EQ(Util::serialize(value), "{[\"a\"]={[\"n\"]=1,},}");
  // The outermost table doesn't count as met, so it appears once more under "a". In there its own
  // "a" is dropped and "b" is written, which leaves nothing for the outer "b". This is what ends
  // the recursion.
  value->set("a", value);
  EXPECT_EQ(Util::serialize(value), "{[\"a\"]={[\"b\"]={[\"n\"]=1,},},}");
  // Breaks the circle, so that the table no longer holds itself.
  value->clear();
  // Inside a table a callback is skipped, but as the whole value it is an error.
  EXPECT_THROW(Util::serialize(callback([] {})), ScriptError);
}

// Texts need not look like those of serialize: spaces, a missing last comma and decimal escapes
// are accepted.
TEST(TableText, ReadsTextsOfOthers) {
  Value look = Util::unserialize(
      R"({["m_tGunDressed"]={["m_sGun_index"]="1",["m_sDressPart"]="gun",["m_sDressAni"]="ani_ui_gun001"}})");
  EXPECT_EQ(look["m_tGunDressed"]["m_sDressPart"].text(), "gun");
  Value odd = Util::unserialize(
      " { [ 1 ] = -1.5E+2 , [1] = 3, [ \"a\\65\\n\\'\" ] = nil , [true]=\"\\065\\\n\" } \n");
  // The later of two equal keys wins, and the key set to nil leaves no entry, so two remain. In
  // the text, \065 is "A" and a backslash before a line feed gives the line feed.
  EXPECT_EQ(odd[1].integer(), 3);
  EXPECT_EQ(odd[true].text(), "A\n");
  EXPECT_EQ(odd.table().count(), 2);
}

// A text is read as a whole or gives nil, never a part of a table and never an exception. Keys
// must stand in brackets, so "{1,2}" and "{a=1}" are refused too. The long rows of braces check
// that deep nesting, in values and in keys, ends in nil and doesn't use up the stack.
TEST(TableText, RefusesEverythingElse) {
  const std::string cases[] = {"",
                               "word",
                               "{1,2}",
                               "{a=1}",
                               "{[1]=2",
                               "{[1]=2}x",
                               "{[nil]=1}",
                               "{[1]=os}",
                               "\"open",
                               "\"a\nb\"",
                               "\"\\999\"",
                               "\"\\x41\"",
                               "{[1]=2 3}",
                               "{,}",
                               "-",
                               "1.",
                               "0x10",
                               "1e999",
                               "inf",
                               "{[1]=f()}",
                               "\"\\",
                               "--[[x]]1",
                               "{[1]=1;}",
                               std::string(1, '\0'),
                               std::string(1'000'000, '{'),
                               "{[" + std::string(100'000, '{')};
  for (const auto& text : cases) EXPECT_TRUE(Util::unserialize(text).isNil()) << text.substr(0, 20);
}

// Each way must give back an equal table, and a damaged file must read as nil instead of failing.
// Only "noCrypt" leaves the key "name" readable in the file.
TEST(SaveFile, EveryWayOfStoringReadsWhatItWrote) {
  auto value = table({{"name", "中"}, {"list", list({1, 2})}});
  for (const char* crypt : {"noCrypt", "simpleCrypt", "doubleCrypt", "jsonDoubleCrypt", "doLocalCrypt"}) {
    Util::writeTableToFile("T", value, "f", "a/b", crypt);
    EXPECT_TRUE(Util::chkIsTheSame(Util::readFileToTable("T", "f", "a/b", crypt), value)) << crypt;
    bool isPlain = HXFileUtil::getFileContent("a/b/f")->find("name") != std::string::npos;
    EXPECT_EQ(isPlain, std::string_view(crypt) == "noCrypt");
    putFile("a/b/f", "damaged");
    EXPECT_TRUE(Util::readFileToTable("T", "f", "a/b", crypt).isNil()) << crypt;
  }
  // The map ways are handed bytes that are already encrypted and deflated, and reading turns them
  // into a table.
  Value map = Value::bytes(HXFileUtil::enCryptAndDeflateString("{\"id\":5}"));
  for (const char* crypt : {"mapCrypt", "doLocalMapCrypt"}) {
    Util::writeTableToFile("T", map, "m", "", crypt);
    EXPECT_EQ(Util::readFileToTable("T", "m", "", crypt)["id"].integer(), 5) << crypt;
  }
  EXPECT_TRUE(Util::readFileToTable("T", "missing", "", "noCrypt").isNil());
}

// A path that leads out of the writable directory throws. Creating a folder that exists succeeds,
// but below a file it can't. Removing "" must leave the writable directory itself standing.
TEST(SaveFile, FoldersAndNamesStayBelowTheWritableDirectory) {
  EXPECT_THROW(Util::writeStringToFile("x", "f", "../out"), ScriptError);
  EXPECT_TRUE(Util::createFolder("a/b"));
  EXPECT_TRUE(Util::createFolder("a/b"));
  Util::writeStringToFile("x", "f", "a/b");
  EXPECT_FALSE(Util::createFolder("a/b/f/c"));
  Util::removeDirectory("a");
  EXPECT_FALSE(HXFileUtil::isDirectoryExist(KEngine::getWritablePath() + "a"));
  Util::removeDirectory("");
  EXPECT_TRUE(HXFileUtil::isDirectoryExist(KEngine::getWritablePath()));
}

// The line feed comes before each line, so the text starts with an empty one.
TEST(SaveFile, LinesEachFollowALineFeed) {
  Util::writeStringToFileEx({"b", "a"});
  EXPECT_EQ(HXFileUtil::getFileContent("error.txt"), "\nb\na");
}

namespace {
// Looks for the file itself, so a write that is still waiting doesn't count.
bool isStored(const char* type, const std::vector<std::string>& names = {}) {
  auto file = Config::getSaveFileInfo(type, names);
  return HXFileUtil::isFileExist(file->sFilePath + "/" + file->sFileName);
}
// Passes the time in frames of 0.05 seconds, as the queue moves on with the frames.
void seconds(double count) {
  for (double passed = 0; passed < count; passed += 0.05) Director::frame(0.05);
}
}  // namespace

// The queue keeps the table and not a copy: the volume set to 2 after writeFile is what gets
// stored. After 1.2 seconds only the first file is there, after 2.2 the second too.
TEST(SaveQueue, WritesOneFileASecondWithWhatTheTableHoldsThen) {
  auto settings = table({{"volume", 1}});
  GlobalFunc::writeFile(settings, "LocalPushInfo");
  GlobalFunc::writeFile(table({{"id", 7}}), "MineEnemyFile");
  settings->set("volume", 2);
  EXPECT_FALSE(isStored("LocalPushInfo"));
  seconds(1.2);
  EXPECT_EQ(GlobalFunc::readFile("LocalPushInfo")["volume"].integer(), 2);
  EXPECT_FALSE(isStored("MineEnemyFile"));
  seconds(1);
  EXPECT_EQ(GlobalFunc::readFile("MineEnemyFile")["id"].integer(), 7);

  // The result tells whether there was a file to delete.
  EXPECT_TRUE(GlobalFunc::delFile("LocalPushInfo"));
  EXPECT_FALSE(GlobalFunc::delFile("LocalPushInfo"));
}

// With 7 in the file and 8 still waiting, a read must give 8. It gets a copy: the 9 set in it must
// not reach the table that is about to be written.
TEST(SaveQueue, AFileReadsAsItWillBe) {
  for (const char* type : {"LocalPushInfo", "ChatInfo"}) {
    GlobalFunc::writeFile(table({{"id", 7}}), type);
    seconds(1.2);
    const Ref<Table> newer = table({{"id", 8}});
    GlobalFunc::writeFile(newer, type);
    const Value read = GlobalFunc::readFile(type);
    EXPECT_EQ(read["id"], 8) << type;
    read.table().set("id", 9);
    EXPECT_EQ(newer->get("id"), 8) << type;
  }
}

TEST(SaveQueue, NothingIsLostWhenTheGameLeavesTheScreen) {
  for (const char* type : {"LocalPushInfo", "MineEnemyFile", "ChatInfo"})
    GlobalFunc::writeFile(table({{"id", 7}}), type);
  // Stores everything that waits within this call, without a frame, since none may come any more.
  // The queue has to work as before afterwards, which the write of 8 checks.
  GlobalFunc::applicationInBackGround(true);
  for (const char* type : {"LocalPushInfo", "MineEnemyFile", "ChatInfo"}) EXPECT_TRUE(isStored(type)) << type;
  GlobalFunc::writeFile(table({{"id", 8}}), "LocalPushInfo");
  seconds(1.2);
  EXPECT_EQ(GlobalFunc::readFile("LocalPushInfo")["id"].integer(), 8);
}

// A callback can't be turned into text, so its write fails. In 3 seconds that gives one error, so
// the entry isn't tried again; the next file gets its turn, and the same type can be saved later.
TEST(SaveQueue, AFailedWriteDoesNotHoldUpTheOthers) {
  const auto& errors = expectErrors();
  GlobalFunc::writeFile(callback([] {}), "LocalPushInfo");
  GlobalFunc::writeFile(table({{"id", 7}}), "MineEnemyFile");
  seconds(3);
  EXPECT_EQ(errors.size(), 1);
  EXPECT_TRUE(isStored("MineEnemyFile"));
  GlobalFunc::writeFile(table(), "LocalPushInfo");
  seconds(2);
  EXPECT_TRUE(isStored("LocalPushInfo"));
}

// Level data can be read back with no frame in between. The name becomes part of the file name, so
// one with a slash or backslash is refused: nothing is stored, read or deleted under it.
TEST(SaveQueue, LevelDataIsWrittenAtOnceUnderSafeNamesOnly) {
  Value level = Value::bytes(HXFileUtil::enCryptAndDeflateString("{\"id\":5}"));
  GlobalFunc::writeFile(level, "BioPointFile", {"map1"});
  EXPECT_EQ(GlobalFunc::readFile("BioPointFile", {"map1"})["id"].integer(), 5);
  for (const char* name : {"../map", "a/b", "a\\b"}) {
    GlobalFunc::writeFile(level, "BioPointFile", {name});
    EXPECT_TRUE(GlobalFunc::readFile("BioPointFile", {name}).isNil());
    EXPECT_FALSE(GlobalFunc::delFile("BioPointFile", {name}));
  }
  // A type that Config doesn't know must not throw.
  GlobalFunc::writeFile(level, "NoSuchType");
}

// sLocalFilePath is the place of the copy and sFilePath that of the saved file. The copy is read
// when there is no saved file, and also when there is one that can't be read.
TEST(SaveQueue, ADamagedFileGivesWayToTheCopyOfThePackage) {
  auto file = *Config::getSaveFileInfo("BufferListFile");
  Util::writeTableToFile("copy", table({{"from", "package"}}), file.sFileName, file.sLocalFilePath,
                         "doLocalCrypt");
  EXPECT_EQ(GlobalFunc::readFile("BufferListFile")["from"].text(), "package");
  Util::writeStringToFile("damaged", file.sFileName, file.sFilePath);
  EXPECT_EQ(GlobalFunc::readFile("BufferListFile")["from"].text(), "package");
}

TEST(SaveQueue, SignInAndSettingsAreWrittenAtOnceForTheirOwnerOnly) {
  // Something already waits in the queue, so the files below can't just be the next in turn; they
  // have to go past it.
  GlobalFunc::writeFile(table(), "LocalPushInfo");
  for (const char* type : {"ThirdAuthorizeInfo", "LastLoginInfo", "AudioConf", "PlayerSysConf"}) {
    GlobalFunc::writeFile(table({{"id", 7}}), type);
    ASSERT_TRUE(isStored(type)) << type;
    const auto file = *Config::getSaveFileInfo(type);
    using std::filesystem::perms;
    // The file may be read and written by its owner, with no rights for group or others.
    EXPECT_EQ(
        std::filesystem::status(HXFileUtil::fullPath(file.sFilePath + "/" + file.sFileName)).permissions(),
        perms::owner_read | perms::owner_write);
  }
}

TEST(SaveQueue, ASaveThatFailsIsTold) {
  const auto& errors = expectErrors();
  const auto file = *Config::getSaveFileInfo("AudioConf");
  // A folder under the name of the file makes the write fail. The error is told within writeFile,
  // without a frame.
  Util::createFolder(file.sFilePath + "/" + file.sFileName);
  GlobalFunc::writeFile(table({{"id", 7}}), "AudioConf");
  EXPECT_EQ(errors, std::vector{"SaveData/" + file.sFileName + " could not be saved"});
}
