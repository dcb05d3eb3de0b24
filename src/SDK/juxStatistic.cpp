/*
 * Turns a report of the game into the calls that the Umeng, TalkingData and AppsFlyer bridges
 * take. Where the first two accept the same arguments tellBoth serves them; elsewhere the report
 * is reshaped for each. AppsFlyer hears of nothing but its start and three level milestones.
 */
#include "SDK/juxStatistic.h"

#include "Global/Device/PlatformCheck.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/SDKManager.h"
#include "SDK/ThridSwitch.h"
#include "core/registry.h"
#include "platform/device/bridges.h"
#include "platform/io/json.h"

namespace {
OFFER(juxStatistic, event)

constexpr std::string_view umeng = "UmengStatisticInterface", talkingData = "TalkingDataStatisticInterface",
                           appsFlyer = "JuxAppsFlyerInterface";

template <class... A>
void tellBoth(std::string_view method, const A&... args) {
  for (std::string_view bridge : {umeng, talkingData}) Bridge::call(bridge, method, args...);
}

void tellPage(std::string_view method, std::string_view page) {
  Bridge::call(umeng, method, page);
  // TalkingData gets a page view as an event with the page as its id. The beginning and the end of
  // a visit differ just in the second argument, the name of the method.
  Bridge::call(talkingData, "onEvent", page, method, page);
}

// The shape depends on the platform. Level 20 on Android gives the number 20 as af_level inside
// "map"; on iOS the text "20" stands beside the event's name. Elsewhere the text is empty.
std::string milestoneText(int level) {
  if (GlobalFunc::isAndroid())
    return toJson(table({{"event", "af_level_achieved"}, {"map", table({{"af_level", level}})}}));
  if (!GlobalFunc::isIOS()) return "";
  return toJson(table({{"event", "AFEventLevelAchieved"},
                       {"levelKey", "AFEventParamLevel"},
                       {"level", std::to_string(level)}}));
}
}  // namespace

void juxStatistic::init() {
  setDefaultBattleModeName();
  Bridge::callValues(umeng, "init", ThridSwitch::getUmengStatisticPlatform());
  Bridge::callValues(talkingData, "init", ThridSwitch::getTalkingDataStatisticPlatform());
  // Off iOS and Android this list is empty, while the two above still hold nil in the key's place.
  Bridge::callValues(appsFlyer, "init", ThridSwitch::getAppsFlyerAppKey());
  Bridge::call(umeng, "setCrashReportEnabled", false);
  Bridge::call(umeng, "setLogEnabled", false);
}

void juxStatistic::setAppVersion(std::string_view version) { Bridge::call(umeng, "setAppVersion", version); }

void juxStatistic::setPlayerInfo(const Table& player) {
  const Value &user = player["server_player_Id"], &sex = player["sex"], &vip = player["vipLevel"];
  // playerId decides whether Umeng hears of the player, but the id sent is server_player_Id. The
  // level goes out in both cases.
  if (player.has("playerId")) Bridge::call(umeng, "setUserID", user, sex, vip, player["channelId"]);
  Bridge::call(umeng, "setUserLevel", player["level"]);
  Bridge::call(talkingData, "setUserID", user, 1, player["playerId"].toText(), player["level"], sex, vip,
               player["serverId"].toText());
}

void juxStatistic::changeLevel(const Table& player) {
  setPlayerInfo(player);
  // A level that is no number becomes 0 and so matches no milestone. The match is exact: a jump
  // from 19 to 21 reports nothing to AppsFlyer.
  const int level = player["level"].toNumber().integerOr(0);
  if (SDKManager::isNeedAppsFlyer() && (level == 20 || level == 40 || level == 50))
    Bridge::call(appsFlyer, "onEvent", milestoneText(level));
}

void juxStatistic::startLevel(std::string_view level) { tellBoth("startLevel", level); }
void juxStatistic::finishLevel(std::string_view level) { tellBoth("finishLevel", level); }

void juxStatistic::failLevel(std::string_view level, std::string_view cause) {
  Bridge::call(umeng, "failLevel", level);
  Bridge::call(talkingData, "failLevel", level, cause);
}

void juxStatistic::beginLogPageView(std::string_view page) { tellPage("beginLogPageView", page); }
void juxStatistic::endLogPageView(std::string_view page) { tellPage("endLogPageView", page); }

void juxStatistic::pay(std::string_view orderId, std::string_view item, double amount,
                       std::string_view currency, double virtualAmount, int payType) {
  // Umeng hears of money first in paySuccess, which gives TalkingData no amount but the order's
  // id. Hence both calls need the same orderId.
  Bridge::call(talkingData, "pay", orderId, item, amount, currency, virtualAmount, payType);
}

void juxStatistic::paySuccess(double cash, int source, double coin, std::string_view orderId) {
  Bridge::call(umeng, "pay", cash, source, coin);
  Bridge::call(talkingData, "paySuccess", orderId);
}

void juxStatistic::buy(std::string_view item, int amount, double price) {
  tellBoth("buy", item, amount, price);
}

void juxStatistic::event(std::string_view id, std::string_view name, std::string_view text) {
  Bridge::call(umeng, "event", id, text, 0);
  Bridge::call(talkingData, "onEvent", id, name, text);
  PostPlayerEvent::postEvent(PostPlayerEvent::event_errorlog, table({{"errorlog", text}}));
}
