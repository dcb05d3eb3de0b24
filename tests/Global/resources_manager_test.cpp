/*
 * Loads resources named by zq_res.xml, which sorts files by group and kind. loadXml and loadScp
 * put the entries of one group on a list, and the loading then works through it a few at a time,
 * frame by frame.
 */
#include "Global/Scene/ResourcesManager.h"

#include <gtest/gtest.h>

#include "platform/ui/director.h"
#include "platform/ui/uisystem.h"
#include "tests/support/errors.h"
#include "tests/support/files.h"

namespace {

TEST(ResourcesManager, LoadsInStepsAndGoesOnWithoutAFile) {
  putFile("zq_res.xml", R"(<r>
    <file group="UI" kind="xml" path="/a.xml"/><file group="UI" kind="xml" path="/missing.xml"/>
    <file group="UI" kind="scp" path="/UI"/><file group="Login" kind="xml" path="/b.xml"/></r>)");
  putFile("a.xml", R"(<Layouts><Window name="WndA"/></Layouts>)");
  putFile("b.xml", R"(<Layouts><Window name="WndB"/></Layouts>)");

  const auto& errors = expectErrors();
  std::vector<double> steps;
  bool ended = false;
  ResourcesManager::loadXml("UI");
  ResourcesManager::loadScp("UI");
  // The group UI has three entries, so steps of two report 2/3 and then 1. The missing file is
  // told as an error but counts as done; otherwise the end would never be reached.
  ResourcesManager::doStartLoadingStep(2, callback([&](double loaded) { steps.push_back(loaded); }),
                                       callback([&] { ended = true; }));
  for (int i = 0; i < 5; ++i) Director::frame(0.03);
  EXPECT_EQ(steps, (std::vector<double>{2 / 3.0, 1}));
  EXPECT_TRUE(ended);
  EXPECT_EQ(errors, std::vector<std::string>{"can't load /missing.xml"});
  EXPECT_TRUE(HXUISystem::hasLayout("WndA"));

  // This only puts the file on the list. The quick way loads the list within the call, with no
  // frame needed.
  ResourcesManager::loadXmlByName("b.xml", true);
  EXPECT_FALSE(HXUISystem::hasLayout("WndB"));
  ResourcesManager::doStartLoadingListQuick(false);
  EXPECT_TRUE(HXUISystem::hasLayout("WndB"));
}

}  // namespace
