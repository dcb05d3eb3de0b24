/*
 * Sends script errors through the hook and checks where they arrive: stderr, a counter, the
 * statistics, the list in GlobalData, error.txt and the panel. The last three depend on
 * ShowErrPrint in project.conf. The fixture replaces the named functions of statistics and panel
 * by its own to see what they are given.
 */
#include "Global/Debug/ScriptError.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalData.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/ui/director.h"
#include "tests/support/files.h"

namespace {
class ScriptErrorTest : public testing::Test {
 protected:
  ScriptErrorTest() {
    // error.txt holds local times, so the zone is fixed to get the same text on every machine.
    setenv("TZ", "UTC", 1);
    installScriptErrorHook();
    listen("juxStatistic:event",
           callback([this](const std::string& id, const std::string&, const std::string& text) {
             EXPECT_EQ(id, "scpErr");
             counted += text;
           }));
    listen("WndShowLog:openWnd", callback([this](Table& errors) { shown = errors.length(); }));
  }
  static void listen(const char* name, const Callback& function) { NamedFunctions::replace(name, function); }
  // Has to come before the first error of a test that expects the list.
  static void showErrors() { putFile("project.conf", "<conf><ShowErrPrint>1</ShowErrPrint></conf>"); }
  std::string counted;
  int shown = 0;
};
}  // namespace

TEST_F(ScriptErrorTest, AreOnlyToldAndCountedInAReleasedBuild) {
  testing::internal::CaptureStderr();
  guarded([] { fail("A"); });
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "script error: A\n");
  EXPECT_EQ(scriptErrorCount(), 1);
  Director::frame(0.1);
  EXPECT_EQ(counted, "A");
  EXPECT_TRUE(GlobalData.m_tErrList.empty());
  EXPECT_FALSE(HXFileUtil::isFileExist("error.txt"));
}

// Repeats in a row are listed once: A, A, B, A gives three lines, while the statistics get all
// four. The file is written in the next frame and not within the report.
TEST_F(ScriptErrorTest, AreListedNewestFirstAndStored) {
  showErrors();
  for (const char* text : {"A", "A", "B", "A"}) reportError(text);
  EXPECT_FALSE(HXFileUtil::isFileExist("error.txt"));
  Director::frame(0.1);
  EXPECT_EQ(HXFileUtil::getFileContent("error.txt"),
            "\n[20231114 22:13:20]A\n[20231114 22:13:20]B\n[20231114 22:13:20]A");
  EXPECT_EQ(counted, "AABA");
  EXPECT_EQ(shown, 0);
}

// The panel is given the whole list, so after the second error it has 2 entries.
TEST_F(ScriptErrorTest, OpenThePanelOnceThePlayerHasSignedIn) {
  showErrors();
  listen("SceneLogin:isFinishSDKLogin", callback([] { return true; }));
  reportError("A");
  reportError("B");
  EXPECT_EQ(shown, 2);
}

// Here the question whether the player has signed in fails itself. That error must not be reported
// in turn, or the report would call itself without end: the list keeps 2 entries and the
// statistics get only A and B.
TEST_F(ScriptErrorTest, AnErrorInTheReportEndsThere) {
  showErrors();
  listen("SceneLogin:isFinishSDKLogin", callback([]() -> bool { fail("and again"); }));
  reportError("A");
  reportError("B");
  EXPECT_EQ(GlobalData.m_tErrList.size(), 2);
  EXPECT_EQ(counted, "AB");
}
