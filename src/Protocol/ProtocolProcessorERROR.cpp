// The server refuses a request: this comes in place of its reply.
#include <string>

#include "Global/Debug/DebugUnit.h"
#include "Global/Scene/Playing.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginProcess.h"
#include "Protocol/Login/SceneReturn.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Task/TaskProcess.h"
#include "Records/Record.h"
#include "core/registry.h"

namespace {

/// What follows a refusal.
enum FollowUp { nothing, taskFailed, openPack, buyStamina, backToTown };

// Gets the followUp that showCause has kept until the tip is confirmed. With nothing and
// taskFailed no window opens here, since parse_ERROR_ProtocolError sees to the tasks itself.
void onConfirmed(int followUp) {
  if (followUp == openPack) Modules::tell("WndPlayerInformation:openPackWnd");
  if (followUp == buyStamina) VipProcess::doBuyWnd(VipProcess::ShopItem::Stamina);
  if (followUp == backToTown) GlobalFunc::returnCurSceneTown();
}

/// Guild boss battles show the text themselves.
bool isGuildBossBattle() {
  const int mode = Playing::battleMode();
  return mode == BattleMode::BT_MODE_CONSORTIA || mode == BattleMode::BT_MODE_CONSORTI_WARBOSS;
}

// In a guild boss battle the controller gets the text alone, so onConfirmed isn't reached there
// and the follow-up is dropped.
void showCause(std::string_view cause, int followUp) {
  if (isGuildBossBattle())
    Playing::controller()->dealErrorProtocol(cause);
  else
    Tips::tellOnTop(cause, callback([followUp] { onConfirmed(followUp); }));
}

/// The tasks may have changed without the client.
void refreshTasks() {
  Modules::tell("WndTalking:onCloseWndOut");
  TaskProcess::requestTaskList();
}

// The login flow is asked first, and a refusal that it claims by returning true shows no cause. An
// empty cause shows no tip either, and with it goes the follow-up: buyStamina with an empty text
// opens no shop.
void parse_ERROR_ProtocolError(const Table& reply) {
  const std::string cause(reply["sCause"].text());
  const int followUp = reply["nSubmitErrorType"].integer();
  const MessageId refused{reply["nErrorType"].integer(), reply["nErrorSubType"].integer()};
  klog("refused", reply["nCode"], cause, refused.main, refused.sub, followUp);
  if (!LoginProcess::onRefused(refused, cause) && !cause.empty()) showCause(cause, followUp);
  // Stands outside the condition above, so the tasks are asked for anew even when no tip was
  // shown.
  if (followUp == taskFailed) refreshTasks();
  Modules::tell("CellTeach:closeTeach");
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("ERROR", {{ProtocolDefine::ERROR_ProtocolError,
                                                         callback<&parse_ERROR_ProtocolError>()}});)

}  // namespace
