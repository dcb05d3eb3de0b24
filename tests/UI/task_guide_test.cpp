/*
 * Checks how a guide script, a JSON list of entries, becomes the guide table in GlobalData and
 * then a lesson, a walk, an opened window or a notice that something is not open. doWhat only
 * fills that table, doChkGuideScript also starts the guide and reports whether it could, and
 * doTask chooses between script and walk by the status of the task. The fixture catches screen
 * tips in a string and drives the game with a Finger, whose run lets game time pass. Walks need
 * that time, so a check that follows one has to run the game first.
 */
#include "UI/Task/TaskGuide.h"

#include "Battle/Player/Role.h"
#include "Battle/Props/Portal.h"
#include "Global/View/Tips.h"
#include "UI/Pay/WndPay.h"
#include "UI/Stages/CellPointList.h"
#include "UI/Stages/WndSection.h"
#include "UI/Task/WndTaskList.h"
#include "UI/Teach/CellTeach.h"
#include "platform/io/json.h"
#include "tests/support/finger.h"

namespace {
using namespace TaskProcess;
using namespace GlobalDefine::TaskStatus;

struct TaskGuide : testing::Test {
  // Each test gets a new fixture, so the handler is set anew and writes into that test's own
  // string.
  TaskGuide() {
    Tips::screen().notice = [this](std::string_view text) { notice = text; };
  }
  // Builds a task that stands alone, outside the player's list, so getTaskById would not find it.
  // The codes to receive (2_1) and to submit (1_3) differ on purpose: where the player ends up
  // tells which of them doTask took.
  static Ref<Record> task(int status, std::string_view script, std::string_view opens = "") {
    return Record::create("PlayerTaskInfo",
                          table({{"m_nTaskStatus", status},
                                 {"m_sTaskGuideValue", script},
                                 {"m_sTaskOpenFunction", opens},
                                 {"m_sReceiveNpcCode", "2_1"},
                                 {"m_sSubmitNpcCode", "1_3"},
                                 {"m_tTaskTarget", list({table({{"m_bIsFinish", false}})})}}));
  }
  // Looked up at each call, so a check sees the table of the guide that was started last.
  static const Table& guide() { return *GlobalData.m_tTaskGuideInfo; }

  Finger player{1};
  std::string notice;
};

TEST_F(TaskGuide, TakesWhatEachKindOfEntrySays) {
  // Each pair holds a script entry and the guide table it must leave. NPC "2_2" also yields
  // chapter 2, while "1_2" yields no chapter. The string "1" turns isPoint into true, but as bWeak
  // it leaves no field, and awardBox is dropped. A type given as a string is kept as a string, and
  // its pointsId is then not taken.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"type": 0, "NPCId": "1_2"})", R"({"nType": 0, "sNPCID": "1_2"})"},
      {R"({"type": 0, "NPCId": "2_2"})", R"({"nType": 0, "sNPCID": "2_2", "nChapterId": 2})"},
      {R"({"type": 1, "pointsId": "1001", "isPoint": "1", "awardBox": "1", "isNeedFriend": 1})",
       R"({"nType": 1, "nPointsId": 1001, "bIsPoint": true, "nIsNeedFriend": 0})"},
      {R"({"type": 3, "subType": 5, "skillId": 102, "bWeak": 0})",
       R"({"nType": 3, "nSubType": 5, "nSkillId": 102, "bWeak": false})"},
      {R"({"type": 3, "subType": 12, "bossId": 7, "bWeak": "1"})",
       R"({"nType": 3, "nSubType": 12, "nEliteId": 7})"},
      {R"({"type": 9, "subType": 10, "chapterId": 2})", R"({"nType": 9, "nSubType": 10})"},
      {R"({"type": 9, "subType": 18, "shopType": 9})", R"({"nType": 9, "nSubType": 18, "nShopType": 9})"},
      {R"({"type": "1", "pointsId": 1001})", R"({"nType": "1"})"}};
  for (auto [entry, taken] : cases) {
    EXPECT_FALSE(doWhat(std::string("[").append(entry).append("]"))) << entry;
    const Value expected = parseJson(taken);
    // Equal counts together with the loop below rule out both a missing field and an extra one.
    EXPECT_EQ(guide().count(), expected.table().count()) << entry;
    for (auto [name, value] : expected.table()) EXPECT_EQ(guide()[name], value) << entry;
  }
}

TEST_F(TaskGuide, SaysWhatIsNotOpen) {
  // The second value is only the front of the notice; the check below adds the common ending.
  // Stage 2010 of chapter 2 is named "2-10". An entry that lacks its NPC, a bare number and text
  // that is no JSON all end in the same message about index 1.
  const std::pair<const char*, const char*> cases[] = {
      {R"([{"type": 9, "subType": 5}])", "技能"},
      {R"([{"type": 9, "subType": 18, "shopType": 5}])", "商城"},
      {R"([{"type": 9, "subType": 10, "chapterId": 2, "pointsId": 2010}])", "2-10"},
      {R"([{"type": 0}])", "not find when nIndex =1"},
      {"[1]", "not find when nIndex =1"},
      {"no JSON", "not find when nIndex =1"}};
  for (auto [script, missing] : cases) {
    EXPECT_FALSE(doChkGuideScript(script)) << script;
    EXPECT_EQ(notice, missing + std::string("尚未开启"));
  }
  // This stage is open, so the call succeeds and leaves a guide running, which the condition below
  // needs.
  EXPECT_TRUE(doChkGuideScript(R"([{"type": 9, "subType": 10, "chapterId": 1, "pointsId": 1001}])"));
  // The callback is fetched once and asked twice: it answers false while the guide runs and true
  // once stopGuide has ended it.
  const Callback isClosed = getExistCondition();
  EXPECT_EQ(isClosed(), false);
  stopGuide();
  EXPECT_EQ(isClosed(), true);
  EXPECT_FALSE(GlobalData.m_bTaskGuide);
}

TEST_F(TaskGuide, LeadsByTheTasksStatus) {
  // The same unreadable script gives a notice through doChkGuideScript; doTask treats it as no
  // guide and stays silent.
  doTask(task(ACCEPTED, "no JSON").get());
  EXPECT_EQ(notice, "") << "a task without a guide";

  // A finished task leads to the NPC of its submit code, 1_3, where the talk opens. The step that
  // is on during the walk must be over shortly after that.
  doTask(task(FINISHED, R"([{"type": 3, "subType": 94}])").get());
  EXPECT_EQ(CellTeach::currentStep(), "1-2");
  EXPECT_TRUE(player.runUntil([] { return Finger::shows("txtTalk_WndTalking"); }, 10));
  player.run(0.1);
  EXPECT_FALSE(GlobalData.m_tTeach.m_bTeach);
  Driver::key(27);

  // The receive code 2_1 belongs to chapter 2, so the way goes over the big map instead of
  // straight to the NPC.
  doTask(task(CANACCEPT, "").get());
  EXPECT_TRUE(player.runUntil([] { return Finger::shows("imgTown_CellSelectBigMap"); }, 15));
}

TEST_F(TaskGuide, AWalkToSomebodyOnlyPassesThePortalToTheStages) {
  const Point entrance = Portal::getInstance()->entrance();
  // He starts on the portal itself, the place where it would open the stages if he were not
  // walking to somebody.
  Role::current()->resetPosition(entrance);
  doTask(task(FINISHED, "").get());
  EXPECT_TRUE(player.runUntil([] { return Finger::shows("txtTalk_WndTalking"); }, 20));
  EXPECT_FALSE(WndSection::isExist());
  Driver::key(27);
  // The same spot without a walk: now the portal must react, which shows that the check above did
  // not pass because of a wrong position.
  Role::current()->resetPosition(entrance);
  player.run(0.5);
  EXPECT_TRUE(WndSection::isExist()) << "for whoever stands there";
}

TEST_F(TaskGuide, AnotherGuideEndsTheWalkToTheStages) {
  ASSERT_TRUE(doChkGuideScript(R"([{"type": 1, "chapterId": 1, "pointsId": 1001}])"));
  player.run(0.3);
  // Without a walk under way the rest would prove nothing, hence the assertions up to here.
  ASSERT_TRUE(Role::current()->isWalking());
  ASSERT_TRUE(doChkGuideScript(R"([{"type": 3, "subType": 14}])"));
  // Ten seconds are left for the old walk to arrive, had it not been cancelled.
  EXPECT_FALSE(player.runUntil(WndSection::isExist, 10)) << "the map lies over the lesson";

  CellTeach::closeTeach();
  // The second case cuts off a walk to an NPC while he still stands in the portal. Being stopped
  // there must not count as having come for the stages.
  Role::current()->resetPosition(Portal::getInstance()->entrance());
  doTask(task(FINISHED, "").get());
  player.run(0.1);
  ASSERT_TRUE(doChkGuideScript(R"([{"type": 3, "subType": 14}])"));
  EXPECT_FALSE(player.runUntil(WndSection::isExist, 1)) << "he has stopped on his way through the portal";
}

TEST_F(TaskGuide, TheMapMarksItsStageUntilTheTargetIsMet) {
  // The task has to be in the player's list here, because getTaskById looks it up by its id.
  playerRecord("PlayerInfo")
      .set("PlayerTask",
           table({{"m_tPlayerTaskInfoList",
                   list({table({{"m_nTaskId", 7},
                                {"m_nTaskStatus", ACCEPTED},
                                {"m_sTaskGuideValue", R"([{"type": 1, "chapterId": 1, "pointsId": 1003}])"},
                                {"m_tTaskTarget", list({table({{"m_bIsFinish", false}})})}})})}}));
  Record& held = *getTaskById(7);
  doTask(&held);
  EXPECT_EQ(StageGuide::current().pointId, 1003);
  // Changes the held record in place, with no new doTask: the mark must follow the task's present
  // state. The list counts from 1. Only the mark goes; the guide itself goes on.
  Record::from(held.get("TaskTarget")[1])->set("IsFinish", true);
  EXPECT_FALSE(StageGuide::current().namesStage);
  EXPECT_TRUE(GlobalData.m_bTaskGuide);
}

TEST_F(TaskGuide, WhoIsTooLowForATaskIsLedToAnotherOne) {
  // Gives the player one task for each id, all with the same level limit of 15, and starts the
  // first. With {7, 8} the guide starts from 7 and has only 8 to turn to.
  const auto begin = [](std::initializer_list<int> held) {
    auto tasks = list();
    for (const int id : held)
      tasks->append(table({{"m_nTaskId", id},
                           {"m_nTaskType", GlobalDefine::TaskType::BRANCH},
                           {"m_nTaskStatus", ACCEPTED},
                           {"m_sTaskGuideValue", R"([{"type": 9, "subType": 17, "limitLevel": 15}])"},
                           {"m_tTaskTarget", list({table({{"m_bIsFinish", false}})})}}));
    playerRecord("PlayerInfo").set("PlayerTask", table({{"m_tPlayerTaskInfoList", tasks}}));
    doTask(getTaskById(held.begin()[0]));
  };
  begin({7});
  EXPECT_EQ(CellTeach::currentStep(), "") << "there is no other";
  player.closeWindows();
  begin({7, 8});
  ASSERT_EQ(CellTeach::currentStep(), "55-5");
  WndTaskList::openWnd();
  player.run(1);
  // Asserted because the next line dereferences it.
  ASSERT_TRUE(CellTeach::pointedAt());
  Driver::tap(*CellTeach::pointedAt());
  EXPECT_EQ(guide()["nTaskId"], 8);
}

TEST_F(TaskGuide, AnnouncesATasksFeaturesBeforeItLeadsThere) {
  GlobalData.m_tMenuOpenStatus["FashionTmp"] = GlobalData.m_tMenuOpenStatus["Fashion"] = false;
  // The bar separates two features. Skill opens within the call, Fashion stays closed, and the
  // window of the guide waits until the announcement has been made.
  doTask(task(ACCEPTED, R"([{"type": 9, "subType": 22}])", "Fashion|Skill").get());
  EXPECT_TRUE(GlobalData.isOpen("Skill"));
  EXPECT_FALSE(GlobalData.isOpen("Fashion"));
  EXPECT_TRUE(WndPay::isClosed());
  player.run(0.1);
  // The exchange empties the notice, so that the loop below sees only new ones.
  EXPECT_NE(std::exchange(notice, "").find("技能"), std::string::npos);
  EXPECT_TRUE(WndPay::isExist());

  // Skill is open by now and is not announced again, unless the key carries the <RE> mark.
  for (auto [key, isAnnounced] : {std::pair("Skill", false), {"Skill<RE>", true}}) {
    doTask(task(ACCEPTED, "", key).get());
    player.run(0.1);
    EXPECT_EQ(!notice.empty(), isAnnounced) << key;
  }
}

TEST_F(TaskGuide, SpeakersTakeTurns) {
  const Ref<Record> finished = task(FINISHED, "");
  // Bars separate the turns, and the empty part between two bars is no turn: the NPC has two, not
  // three. Priority 1 lets the player begin, and each {0} becomes the player's name.
  finished->set("TaskCompleteNpcText", "{0}, {0}!||c");
  finished->set("TaskCompletePlayerText", "a|b");
  finished->set("TaskCompleteTextPriority", 1);
  std::string said;
  for (const auto& [isPlayer, text] : setSpeakText(finished.get()))
    said.append(isPlayer ? "[P]" : "[N]").append(text);
  EXPECT_EQ(said, "[P]a[N]anna, anna![P]b[N]c");
}
}  // namespace
