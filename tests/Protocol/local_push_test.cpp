#include <gtest/gtest.h>

#include <ctime>

#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "SDK/DeviceStart.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"
#include "platform/ui/uisystem.h"

namespace {

constexpr int day = 86'400;

class LocalPush : public testing::Test {
 protected:
  LocalPush() {
    HXUISystem::setPlatformInfo(GlobalDefine::Platform::PLATFORM_ANDROID);
    Clock::advance(untilNoon(1) - 3600);
  }

  struct Row {
    const char *type, *time = "12:00:00";
    Value weekday = -1;
    std::string begin = {}, end = {};
  };

  /// Rebuilds from these rows; gives the notifications as "id time extra".
  std::vector<std::string> rebuild(std::initializer_list<Row> rows) {
    Ref<Table> list = make<Table>();
    for (const Row& row : rows)
      list->append(table({{"m_sPushType", row.type},
                          {"m_sPushTime", row.time},
                          {"m_nPushWeekday", row.weekday},
                          {"m_sPushBody", "x"},
                          {"m_sPushTimeBeginData", row.begin},
                          {"m_sPushTimeEndData", row.end}}));
    GlobalData.m_tPlayerInfo =
        Record::create("PlayerInfo", table({{"m_tPlayerInfoBase", table({{"m_nPlayerMobility", 95}})},
                                            {"m_tPlayerLocalPush", table({{"m_tLocalPushList", list}})}}));
    GlobalData.localPush();
    std::vector<std::string> result;
    for (const Ref<Table>& notice : JuxLocalPushInterface::pending())
      result.push_back(notice->get(1).toText() + " " + notice->get(6).toText() + " " +
                       notice->get(8).toText());
    return result;
  }

  /// Date of the day so many days from today, and the seconds until noon of that day.
  static std::string date(int days) {
    std::time_t time = Clock::seconds() + days * day;
    char text[16];
    std::strftime(text, sizeof text, "%Y-%m-%d", std::localtime(&time));
    return text;
  }
  static int untilNoon(int days) {
    std::time_t time = Clock::seconds() + days * day;
    std::tm noon = *std::localtime(&time);
    noon.tm_hour = 12;
    noon.tm_min = noon.tm_sec = 0;
    return static_cast<int>(std::mktime(&noon) - Clock::seconds());
  }
  static std::string notice(int id, int time, const std::string& extra) {
    return std::to_string(id) + " " + std::to_string(time) + " " + extra;
  }
  using Notices = std::vector<std::string>;
};

TEST_F(LocalPush, EveryRowTakesANumber) {
  GlobalData.m_tCountDown->set("nFreeTicketLottery", Clock::seconds() + 600);
  EXPECT_EQ(rebuild({{"a"}, {"z"}, {"b3"}}), (Notices{"2 12:00:00 -1", "4 600 -1"}));
}

TEST_F(LocalPush, TheyAreRebuiltWhenTheGameLeavesTheScreen) {
  rebuild({{"a"}});
  Bridge::reset();
  GlobalFunc::applicationInBackGround(true);
  EXPECT_EQ(JuxLocalPushInterface::pending().size(), 1u);
  EXPECT_TRUE(GlobalData.m_bIntoBackGround);
}

TEST_F(LocalPush, FullStamina) {
  EXPECT_EQ(rebuild({{"b1"}}), Notices{});
  GlobalData.m_tSysSetUp->set("nTotalMobility", 100);
  GlobalData.m_tSysSetUp->set("nMobilityTime", 360);
  GlobalData.m_tCountDown->set("nPlayerMobility", Clock::seconds() + 100);
  EXPECT_EQ(rebuild({{"b1"}}), Notices{"2 1900 -1"});
}

TEST_F(LocalPush, WeekdaysCountFromSunday) {
  EXPECT_EQ(rebuild({{"f", "8:00", 7}, {"f", "8:00", 3}, {"f", "8:00", 9}, {"f", "8:00", nil}}),
            (Notices{"2 8:00 1", "3 8:00 4"}));
}

TEST_F(LocalPush, OneComeBackReminder) {
  EXPECT_EQ(rebuild({{"d", "2"}, {"d", "2"}, {"d", "soon"}}), Notices{notice(5, untilNoon(2), "nil")});
}

TEST_F(LocalPush, EventsRemindOnEachDayThatIsLeft) {
  EXPECT_EQ(rebuild({{"e", "12:00:00", -1, date(-3), date(2)}, {"e", "12:00:00", -1, date(2), date(4)}}),
            (Notices{notice(4, untilNoon(2), "4"), notice(5, untilNoon(1), "5"), notice(6, 3600, "6")}));
  EXPECT_EQ(rebuild({{"e"}, {"e", "12:00:00", -1, date(-3), date(2)}}), Notices{});
}

TEST_F(LocalPush, AnEventWithoutARealEndRemindsForAYear) {
  size_t count = rebuild({{"e", "12:00:00", -1, date(-3), "9999-12-31"}}).size();
  EXPECT_GE(count, 365u);
  EXPECT_LE(count, 367u);
}

}  // namespace
