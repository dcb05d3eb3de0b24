// Turns what the server says of activities, the sign-in and medals into red dots and queued pop-ups.
#include <algorithm>

#include "Global/Scene/PopupQueue.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Protocol/Activity/ActivityDots.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

/// Shows pop-ups in the town, unless one named like the first waits already.
void queueOnce(std::initializer_list<PopupEntry> entries) {
  using namespace GlobalFuncOrder;
  // Which check applies depends on whether a battle runs. Only the first entry's name is looked
  // up, so a group is queued whole or not at all.
  if (!(GlobalFunc::isInBattle() ? chkIsExistRecord : chkIsExistRecordSpecial)(entries.begin()->sName))
    showInTown(entries);
}

// ---- activities

void parse_ACTIVITIES_GetActivitiesStatusOk(const Table& reply) {
  const Table& ids = reply["vnActivitiesId"].table();
  // Starting from an empty table takes the dots from activities that the reply no longer lists.
  GlobalData.m_tIsNew->set("tNewActivities", table());
  // The two lists run side by side from 1: the flag at place 3 belongs to the id at place 3.
  for (int i = 1; i <= ids.length(); ++i)
    ActivityDots::set(ids[i].integer(), reply["vbIsReceive"][i].truthy());
  if (!ids.empty()) ActivityDots::updateMenu();
  Modules::tell("WndActivity:showDots");
}

void parse_ACTIVITIES_ActivitiesStatusChanged(const Table& push) {
  // The push carries no flag of its own: its arrival means that there is something to claim.
  ActivityDots::set(push["nActivitiesId"].integer(), true);
  GlobalData.m_tIsNew->set("bNewAward", true);
  ActivityDots::updateMenu();
  Modules::tell("WndActivity:markChanged", push["nActivitiesId"]);
}

// ---- sign-in

void parse_ACTIVITIES_GetSignAwardStatusOk() {
  // The reply's content is not read; that it came is enough to set the dot.
  GlobalFunc::chgNew("bNewLoginReward", true);
  PopupEntry signIn = popupOf("WndLoginReward.onOpenWndLoginReward");
  signIn.nIndex = GlobalFunc::isInBattle() ? 2 : -1;
  queueOnce({signIn});
}

// ---- medals

enum Announcement { newMedal = 3, achievementNews = 4 };

/// The pop-up's button leads to the medal. Later pop-ups wait while that window or the chapter map shows.
void announceMedal(Announcement kind, const Value& medalId, const Ref<Table>& tip) {
  // Medal ids count from 1, the index from 0: medal 5 gives 4. An id of 0 or less gives 0, as
  // medal 1 does.
  tip->set("nDefauleIndex", std::max(medalId.integer(), 1) - 1);
  tip->set("sIconBgPath", "common/other/light_blue_bg.png");
  tip->set("sBtnBgPath", "common/button/btn_yellow_144.png");
  tip->set("sBtnTextPath", "common/text/button/text_btn_chakanxunzhang.png");
  constexpr const char* opener = "WndBadgeInfo:onOpenWnd";
  PopupEntry badges = popupOf(opener);
  badges.sName = "WndBadgeInfo";
  badges.bStatus = true;  // the queue only waits for it
  // The tip comes first, so its name decides for all three: while a pop-up of that name waits, the
  // medal's window and the wait for the map are left out with it.
  queueOnce({popupOf("WndOpenFunction.onOpenFunctionWnd", list({kind, tip, opener})), badges,
             waitForWindow("WndSection")});
}

void parse_MEDAL_AchievementStatusChange(const Table& push) {
  Table& dots = *GlobalData.m_tIsNew;
  if (!dots["tNewBadgeList"].isTable()) dots.set("tNewBadgeList", table());
  // The id is the key, so a medal that is reported twice is noted once.
  dots["tNewBadgeList"].table().set(push["nMedalId"], true);
  dots.set("bNewBadgesAll", true);
  // The dots are set before this call and do not depend on it, so they show even when no pop-up is
  // queued.
  announceMedal(achievementNews, push["nMedalId"],
                table({{"sTipMessage", LangMgr::get("TEXT_ACHIEVEMENT_NEWSHOW")},
                       {"sIconPath", "mainscreen/btn_ico_xunzhang.png"}}));
}

// Sets no dot, unlike the achievement push. The tip has a title picture in place of a message, and
// its icon comes from the server.
void parse_MEDAL_OpenNewMedal(const Table& push) {
  announceMedal(newMedal, push["nMedalId"],
                table({{"sTitlePath", "common/text/others/text_others_jiesuoxindexunzhang.png"},
                       {"sIconPath", push["sMedalIcon"]}}));
}

void addProcessors() {
  using ProtocolProcessorCommon::addProcessor;
  addProcessor("ACTIVITIES",
               {{ACTIVITIES_GetActivitiesStatusOk, callback<&parse_ACTIVITIES_GetActivitiesStatusOk>()},
                {ACTIVITIES_ActivitiesStatusChanged, callback<&parse_ACTIVITIES_ActivitiesStatusChanged>()},
                {MEDAL_AchievementStatusChange, callback<&parse_MEDAL_AchievementStatusChange>()}});
  addProcessor("LoginReward",
               {{ACTIVITIES_GetSignAwardStatusOk, callback<&parse_ACTIVITIES_GetSignAwardStatusOk>()}});
  addProcessor("MEDAL", {{MEDAL_OpenNewMedal, callback<&parse_MEDAL_OpenNewMedal>()}});
}
// Registration happens on load, so no other code has to call these handlers by name. A new handler
// has to be entered in the lists above to be reached.
ON_LOAD(addProcessors();)
}  // namespace
