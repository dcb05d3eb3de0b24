// The sign-in at the game server, message by message: account, role list, a new role if there is none, role.
#include <string>

#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/SceneSwitch.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/PostPlayerEvent.h"
#include "SDK/SDKManager.h"
#include "core/error.h"
#include "platform/device/bridges.h"
#include "platform/device/clock.h"

using LoginFlow::flow, LoginFlow::Road, LoginFlow::Stage, LoginFlow::textOf;
namespace Define = ProtocolDefine;

namespace {

const Table& account() {
  check(bool(NetGlobalData.m_tThirdAuthorizeInfo), "nobody is signed in");
  return *NetGlobalData.m_tThirdAuthorizeInfo;
}

int numberOf(const Value& value) { return value.toNumber().integerOr(0); }

/// What a fresh login and a repeated one have in common.
Ref<Table> accountFields() {
  const DeviceInfo& device = GlobalData.m_tDeviceInfo;
  return table({{"sAccountName", textOf(account()["accountId"])},
                {"sAccountPwd", textOf(account()["accountPwd"])},
                {"sUuid", textOf(account()["uuId"])},
                {"sVersion", Config::getServerData("version")},
                {"sModel", device.sDeviceType},
                {"nChannel", numberOf(account()["channelId"])},
                {"sIdfa", device.sUDId},
                {"sChioceAreaId", NetGlobalData.chosenAreaId()}});
}

/// A request of the sign-in must not be kept and repeated later: without a connection the login has failed.
void ask(Stage stage, MessageId message, const Ref<Table>& fields = make<Table>()) {
  if (!LoginFlow::isConnected()) return LoginFlow::loginFailed();
  flow.stage = stage;
  LoginFlow::expectAnswer([question = ++flow.question] { return question == flow.question; });
  ProtocolProcessorCommon::send_ProtocolProcessor(message, fields, true, true);
}

void askForAccount() {
  auto fields = accountFields();
  fields->set("sToken", GlobalData.m_tDeviceInfo.sTokenId);
  ask(Stage::Account, Define::ACCOUNT_ThirdLogin, fields);
}

void askForRole(const std::string& name) {
  NetGlobalData.m_tLastLoginInfo->set("gamePlayerName", name);
  NetGlobalData.writeFileB();
  ask(Stage::RoleLogin, Define::ACCOUNT_RoleActorLogin, table({{"sPlayerName", name}}));
}

constexpr const char* sessionFields[] = {"channelId", "thirdChannel", "sessionId", "uuId"};

/// Notes the session in which the role is logged in.
void noteSession() {
  for (const char* field : sessionFields) NetGlobalData.m_tLastLoginInfo->set(field, account()[field]);
}

/// The account in which the role was logged in is still the one that is signed in.
bool isSameAccount() {
  for (const char* field : sessionFields)
    if (textOf(account()[field]) != textOf(NetGlobalData.m_tLastLoginInfo->get(field))) return false;
  return true;
}

}  // namespace

void LoginFlow::signIn() {
  if (isOwnAccount()) return askForAccount();
  ask(Stage::Channel, Define::ACCOUNT_ChannelLogin,
      table({{"nChannel", numberOf(account()["thirdChannel"])},
             {"vsParameter", list({textOf(account()["sessionId"]), textOf(account()["uuId"]),
                                   textOf(account()["accountId"])})}}));
}

void LoginFlow::loginAgain() {
  if (!isSameAccount()) return LoginProcess::noticeReLogin(LangMgr::get("TEXT_BACKLOGIN"));
  flow.road = Road::LoginAgain;
  after(secondsWithoutProgress, [repeat = ++flow.repeats] {
    if (flow.road == Road::LoginAgain && repeat == flow.repeats) giveUpConnection();
  });
  auto fields = accountFields();
  fields->set("sPlayerName", textOf(NetGlobalData.m_tLastLoginInfo->get("gamePlayerName")));
  ProtocolProcessorCommon::send_ProtocolProcessor(Define::ACCOUNT_LoginAgain, fields, true, true);
}

void LoginProcess::takeAccount(const Ref<Table>& account) {
  const Ref<Table> before = std::exchange(NetGlobalData.m_tThirdAuthorizeInfo, account);
  if (GlobalFunc::isSceneRunning("SceneLogin")) {
    if (flow.stage != Stage::Idle) startGame();  // the session that it began with has ended
    return;
  }
  NetGlobalData.writeFileA();
  if (before && before->get("accountId") == account->get("accountId"))
    noteSession();
  else
    SDKManager::returnToLoginSoon();
}

// ---- the server's answers

void LoginProcess::thirdChannelLoginCallBack(bool success, std::string_view message) {
  if (flow.stage != Stage::Channel) return;
  if (success) return askForAccount();
  if (!onRefused(Define::ACCOUNT_ChannelLogin, message)) LoginFlow::showTip(Tips::YesHight, message);
}

void LoginProcess::gameAccountLoginCallBack(const Table& reply) {
  if (flow.stage != Stage::Account) return;
  NetGlobalData.writeFileA(table(
      {{"status", 1}, {"loginTime", Clock::seconds()}, {"accountAddress", NetGlobalData.m_sAccountAddress}}));
  NetGlobalData.updateGlobalC(reply["vnServiceIds"].table(), reply["vsPlayerNames"].table(), true);
  NetGlobalData.writeFileC();
  noteSession();
  ask(Stage::RoleList, Define::ACCOUNT_GetRoleActorList);
}

namespace {

void onRoleCreated(const std::string& name) {
  PostPlayerEvent::postEvent(PostPlayerEvent::event_selectCharaCreatSuccess);
  NetGlobalData.updateGlobalC(*list({NetGlobalData.m_tLastLoginInfo->get("serviceId")}), *list({name}),
                              false);
  NetGlobalData.writeFileC();
  if (LoginFlow::isPublisherEdition())
    Bridge::call("AppCpaInterface", "onRegister", textOf(account()["accountId"]));
}

void openRoleCreation() {
  NetGlobalData.m_tLastLoginInfo->remove("gamePlayerName");
  LoginFlow::rememberLogin(make<Table>());
  flow.stage = Stage::CreateRole;
  ++flow.question;  // the player may take his time
  if (!GlobalFunc::isSceneRunning("SceneCreateRole")) GlobalFunc::replaceSceneOf("SceneCreateRole");
}

}  // namespace

void LoginProcess::getGameRoleListCallBack(const Table& reply) {
  if (flow.stage != Stage::RoleList && flow.stage != Stage::CreateRole) return;
  NetGlobalData.m_tLastLoginInfo->remove("gamePlayerId");
  const std::string name = reply["vsPlayerName"].table()[1].textOr("");
  if (name.empty()) return openRoleCreation();
  if (flow.stage == Stage::CreateRole) onRoleCreated(name);
  askForRole(name);
}

void LoginProcess::createRole(const NewRole& role) {
  const DeviceInfo& device = GlobalData.m_tDeviceInfo;
  ask(Stage::CreateRole, Define::ACCOUNT_CreateRoleActor,
      table({{"sPlayerName", role.name},
             {"nPlayerSex", role.sex},
             {"nPlayerHeadIcon", role.headIcon},
             {"sDevice", device.sDeviceType},
             {"sArea", device.sArea}}));
}

bool LoginProcess::isCreatingRole() { return flow.stage == Stage::CreateRole; }

void LoginProcess::gamePlayerLoginCallBack(const Ref<Table>& role) {
  if (flow.stage != Stage::RoleLogin && flow.road != Road::LoginAgain) return;
  LoginFlow::rememberLogin(
      table({{"gamePlayerId", role->get("nPlayerId")}, {"gamePlayerName", role->get("sPlayerName")}}));
  if (flow.road == Road::LoginAgain)
    LoginFlow::loginRestored(role);
  else
    LoginFlow::startSync(role);
}

/// The chosen server moves to the front of those played on last.
void LoginFlow::rememberLogin(const Ref<Table>& fields) {
  Table& last = *NetGlobalData.m_tLastLoginInfo;
  const Value server = last["serviceId"];
  auto servers = list({server});
  if (const Table* before = last["tLastServList"].tableOrNull())
    for (const Value& other : before->items())
      if (other != server) servers->append(other);
  last.set("tLastServList", servers);
  last.set("loginTime", Clock::seconds());
  NetGlobalData.writeFileB(fields);
}

bool LoginProcess::onRefused(MessageId request, std::string_view text) {
  if (request.main == Define::MAIN_ACCOUNT) ++flow.question;
  const bool endsLogin = request == Define::ACCOUNT_ChannelLogin || request == Define::ACCOUNT_ThirdLogin ||
                         request == Define::ACCOUNT_LoginAgain ||
                         request == Define::ACCOUNT_GetRoleActorList ||
                         request == Define::ACCOUNT_RoleActorLogin;
  if (!endsLogin) return false;
  // The session has run out: the next login needs a new one.
  if (request == Define::ACCOUNT_ChannelLogin || request == Define::ACCOUNT_ThirdLogin ||
      request == Define::ACCOUNT_LoginAgain)
    NetGlobalData.forgetSession();
  if (!GlobalFunc::isSceneRunning("SceneLogin")) {  // nowhere else can another login begin
    noticeReLogin(text.empty() ? LangMgr::get("TEXT_BACKLOGIN") : std::string(text));
    return true;
  }
  endLogin();
  LoginFlow::showLoginCover(false);
  return false;
}
