// The account server and the other services beside the game server.
#include "Global/Config/Config.h"
#include "Global/Net/HttpConnect.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"
#include "platform/io/json.h"

using HttpConnect::Kind;

namespace {

void ask(Kind kind, std::string_view address, int retries, const Callback& done) {
  HttpConnect::connectHttp(
      {.kind = kind, .addresses = list({table({{"address", address}})}), .retries = retries}, done);
}

}  // namespace

void LoginProcess::connectAccount(std::string_view operation, const Ref<Table>& fields, Callback done) {
  auto parameters = table({{"appId", Config::get("m_sAppId")},
                           {"type", operation},
                           {"token", GlobalData.m_tDeviceInfo.sTokenId}});
  for (const auto& [name, value] : *fields) parameters->set(name, value);
  const bool isSilent = operation == GlobalDefine::ConnetAcctType::GETACCOUNTINFO;
  auto onAnswer = [isSilent, done = std::move(done)](bool failed, std::string_view text) {
    Value answer = failed ? nil : tryParseJson(text);
    if (answer.isTable())
      done(answer["code"].toText() == "1", answer["message"].textOr(""), answer);
    else if (!isSilent)
      LoginFlow::showTip(Tips::YesHight, LangMgr::get("TEXT_RECONNECT"));
  };
  HttpConnect::connectHttp({.kind = Kind::ACCOUNT,
                            .addresses = Config::getAcctServList(),
                            .retries = Config::get("m_AccountRetryTime").integer(),
                            .parameters = parameters},
                           callback(onAnswer));
}

void LoginProcess::getAccountInfo(Callback done, const Ref<Table>& account) {
  connectAccount(GlobalDefine::ConnetAcctType::GETACCOUNTINFO, account, std::move(done));
}
OFFER(LoginProcess, getAccountInfo)

void LoginProcess::connectRoleList(std::string_view address, Callback done) {
  ask(Kind::RoleList, address, 0, done);
}

void LoginProcess::connectSeverNotice(std::string_view address, Callback done) {
  ask(Kind::Notice, address, Config::get("m_SeverNoticeRetryTime").integer(), done);
}

void LoginProcess::_callbackGetMachineScreenFix(std::string_view device) {
  Value answer = tryParseJson(device);
  if (!answer.isTable()) return;
  ProtocolProcessorCommon::send_ProtocolProcessor(
      ProtocolDefine::SYSTEM_GetMachineScreenFix,
      table({{"sBrand", answer["brand"].textOr("")}, {"sModel", answer["model"].textOr("")}}), false);
}
