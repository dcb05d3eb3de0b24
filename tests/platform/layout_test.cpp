#include <gtest/gtest.h>

#include <filesystem>

#include "core/error.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/io/xml.h"
#include "platform/ui/action.h"
#include "platform/ui/containers.h"
#include "platform/ui/director.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"
#include "tests/support/errors.h"
#include "tests/support/files.h"

namespace {
class Result : public Bindable {
  SCP_CLASS(Result, Bindable)
 public:
  void onEnter(HXUIElement&) override { seen.push_back("enter"); }
  void _runProg(HXUIElement& element) { seen.push_back("run " + element.getName()); }
  void handleActionOver(HXUIElement&, int data) { seen.push_back("over " + std::to_string(data)); }
  std::vector<std::string> seen;
};
SCP_METHODS(Result, _runProg, handleActionOver)
ON_LOAD(Factory<Bindable>::add("ResultModule", [] { return Ref<Bindable>(make<Result>()); });)

class LayoutTest : public testing::Test {
 protected:
  LayoutTest() { Director::runScene(Director::newScene()); }
  void load(std::string_view layouts) {
    ASSERT_TRUE(HXUISystem::loadLayouts("<Layouts>" + std::string(layouts) + "</Layouts>"));
  }
};

TEST_F(LayoutTest, BuildsTheTreeItDescribes) {
  load(R"(
    <Window name="WndShop" size="400,200" rel="0.5,0.5" anchor="0.5,0.5">
      <LabelTTF name="txtTitle" text="金币" fontSize="30" color="255,0,10" rel="0.5,0.9" tag="7"/>
      <FrameElement name="frames" shown="1"><Container/><Container/></FrameElement>
      <TableContainer name="table" size="100,100" columns="2" cell="50,40">
        <Container/><Container/><Container/>
      </TableContainer>
      <Container name="under" z="-1" visible="false" touchable="false" scale="2" rotation="90"/>
      <Container name="part" pos="5,6" layout="CellGold"/>
    </Window>
    <Container name="CellGold"><Image name="imgGold" size="3,4"/></Container>)");
  Ref<HXUIElement> window = HXUISystem::createElement("WndShop");
  ASSERT_TRUE(window);
  EXPECT_TRUE(HXUIWindow::scpTo(window.get()));
  EXPECT_EQ(window->getName(), "WndShop");
  EXPECT_EQ(window->getPosition(), (Point{480, 320}));

  auto* title = HXUILabelTTF::scpTo(window->getChildElement("txtTitle"));
  ASSERT_TRUE(title);
  EXPECT_EQ(title->getPosition(), (Point{200, 180}));
  EXPECT_EQ(title->getContentSize(), (Size{60, 36}));
  EXPECT_EQ(title->getColor(), (Color{255, 0, 10}));
  EXPECT_EQ(window->getChildByTag(7), title);

  EXPECT_FALSE(window->getChildElement("frames")->getChildren()[0]->getVisible());
  EXPECT_TRUE(window->getChildElement("frames")->getChildren()[1]->getVisible());
  auto* table = HXUITableContainer::scpTo(window->getChildElement("table"));
  EXPECT_EQ(table->getCellElement(2)->getPosition(), (Point{0, 0}));
  HXUIElement* under = window->getChildren()[0].get();
  EXPECT_EQ(under->getName(), "under");
  EXPECT_FALSE(under->getVisible() || under->getTouchEnable());
  EXPECT_EQ(window->getChildElement("imgGold")->convertToWorldSpace({0, 0}),
            window->convertToWorldSpace({3.5, 4}));
}

TEST_F(LayoutTest, OpeningAnimationCallsTheBoundModule) {
  load(R"(
    <Container name="WndResult" module="ResultModule">
      <Container name="conStar">
        <Sequence finish="handleActionOver" finishData="3">
          <DelayTime duration="0.2" finish="_runProg"/>
          <Spawn><FadeTo opacity="0" duration="0.1"/><MoveTo moveX="0.5" duration="0.3" rateType="EasyIn"/></Spawn>
        </Sequence>
      </Container>
    </Container>)");
  Ref<HXUIElement> window = HXUISystem::createElement("WndResult");
  auto* module = dynamic_cast<Result*>(window->getScpObjectIndex());
  ASSERT_TRUE(module);
  for (int i = 0; i < 10; ++i) Director::frame(0.1);
  EXPECT_TRUE(module->seen.empty());  // starts with its entrance
  Director::runningScene()->addChild(window);
  for (int i = 0; i < 4; ++i) Director::frame(0.1);
  EXPECT_EQ(module->seen, (std::vector<std::string>{"enter", "run conStar"}));
  Director::frame(0.1);
  EXPECT_EQ(module->seen.back(), "over 3");
  EXPECT_EQ(window->getChildElement("conStar")->getOpacity(), 0);
}

TEST_F(LayoutTest, LayoutsAreFoundByFileAndByPattern) {
  HXFileUtil::makeDirectory(KEngine::getWritablePath() + "layouts");
  putFile("layouts/WndMail.xml", "<Layouts><Window name=\"WndMail\"/></Layouts>");
  EXPECT_TRUE(HXUISystem::hasLayout("WndMail"));
  EXPECT_EQ(HXUISystem::createElement("bul_7_die"), nullptr);
  load("<Container name=\"*_die\" size=\"1,1\"/><Container name=\"bul_9_die\" size=\"2,2\"/>");
  ASSERT_TRUE(HXUISystem::createElement("bul_7_die"));
  EXPECT_EQ(HXUISystem::createElement("bul_7_die")->getName(), "bul_7_die");
  EXPECT_EQ(HXUISystem::createElement("bul_9_die")->getContentSize(), (Size{2, 2}));
  EXPECT_EQ(HXUISystem::createElement("_di"), nullptr);
  load("<Container name=\"bul_7_die\" size=\"3,3\"/>");
  EXPECT_EQ(HXUISystem::createElement("bul_7_die")->getContentSize(), (Size{3, 3}));
}

TEST_F(LayoutTest, AStyleGivesWhatTheElementLeavesOut) {
  load(R"(
    <Style name="Panel" size="400,200" scale="2"><Image name="back" relSize="1,1"/></Style>
    <Style name="SmallPanel" style="Panel" size="100,50"/>
    <Container name="WndA"><Container name="panel" style="SmallPanel" scale="3"><Image name="own"/></Container></Container>)");
  Ref<HXUIElement> window = HXUISystem::createElement("WndA");
  HXUIElement* panel = window->getChildElement("panel");
  EXPECT_EQ(panel->getContentSize(), (Size{100, 50}));
  EXPECT_EQ(panel->getScaleX(), 3);
  ASSERT_EQ(panel->getChildren().size(), 2u);
  EXPECT_EQ(panel->getChildren()[0]->getName(), "back");
  EXPECT_EQ(panel->getChildren()[0]->getContentSize(), (Size{100, 50}));
}

TEST_F(LayoutTest, FaultsAreReportedAndHarmless) {
  for (std::string_view name : {"", "WndNone", "../settings", "/etc/passwd"})
    EXPECT_EQ(HXUISystem::createElement(name), nullptr) << name;
  EXPECT_FALSE(HXUISystem::loadUIFile("layouts/none.xml"));
  EXPECT_FALSE(HXUISystem::loadLayouts("<Layouts><Window"));
  auto& errors = expectErrors();
  const std::pair<const char*, const char*> cases[] = {
      {"<Container name='A' colums='3'/>", "colums"},
      {"<Container name='A' size='3'/>", "size"},
      {"<Container name='A' tag='x'/>", "tag"},
      {"<Container name='A'><Nothing/></Container>", "Nothing"},
      {"<Container name='A'><Sequence><Container/></Sequence></Container>", "Container"},
      {"<Container name='A' file='a.png'/>", "file"},
      {"<Container name='A' layout='A'/>", "holds itself"},
      {"<Container name='A' module='None'/>", "None"},
      {"<Container name='A' style='None'/>", "no style"},
  };
  for (auto [layout, fault] : cases) {
    errors.clear();
    load(layout);
    EXPECT_TRUE(HXUISystem::createElement("A")) << layout;
    ASSERT_FALSE(errors.empty()) << layout;
    EXPECT_NE(errors[0].find(fault), std::string::npos) << errors[0];
  }
}

TEST_F(LayoutTest, ActionsAreBuiltFromTexts) {
  auto element = HXUIElement::create();
  Director::runningScene()->addChild(element);
  element->runUIAction(HXUISystem::createUIActionFromXmlText(
      R"(<Sequence loop="true"><DelayTime duration="0.2"/><Hide/><DelayTime duration="0.1"/><Show/></Sequence>)"));
  std::string shown;
  for (int i = 0; i < 7; ++i) {
    Director::frame(0.1);
    shown += element->getVisible() ? '1' : '0';
  }
  EXPECT_EQ(shown, "1011011");
  EXPECT_EQ(HXUISystem::createUIActionFromXmlText("<Nothing/>"), nullptr);
  EXPECT_EQ(HXUISystem::createUIActionFromXmlText("no xml"), nullptr);
}

TEST_F(LayoutTest, ThoseOfTheGameAreWithoutFaults) {
  std::filesystem::path folder = KEngine::getPackagePath() + "layouts";
  ASSERT_TRUE(exists(folder) && !is_empty(folder)) << folder;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    std::string path = "layouts/" + file.path().filename().string();
    SCOPED_TRACE(path);
    EXPECT_TRUE(HXUISystem::loadUIFile(path));
    std::unique_ptr<XmlNode> layouts = parseXml(*HXFileUtil::getFileContent(path));
    for (const XmlNode& layout : layouts->children)
      EXPECT_TRUE(layout.name == "Style" || HXUISystem::createElement(layout.get("name")));
  }
}

TEST_F(LayoutTest, StylesAndLayoutsThatDoubleWithEachLevelEndEarly) {
  auto& errors = expectErrors();
  std::string styles = R"(<Style name="s0"/>)", layouts = R"(<Container name="l0"/>)";
  for (int i = 1; i <= 40; ++i) {
    const std::string own = std::to_string(i), below = std::to_string(i - 1);
    const std::string styled = "<Container style='s" + below + "'/>",
                      part = "<Container layout='l" + below + "'/>";
    styles += "<Style name='s" + own + "'>" + styled + styled + "</Style>";
    layouts += "<Container name='l" + own + "'>" + part + part + "</Container>";
  }
  load(styles + layouts);
  EXPECT_FALSE(std::exchange(errors, {}).empty());
  EXPECT_TRUE(HXUISystem::createElement("l40"));
  EXPECT_FALSE(errors.empty());
}

TEST_F(LayoutTest, NumbersBeyondIntAreMalformed) {
  auto& errors = expectErrors();
  load(R"(<Container name="Huge" tag="3e9" z="nan" color="0,0,-1e99" size="inf,1"/>)");
  EXPECT_EQ(errors.size(), 4u);
}

}  // namespace
