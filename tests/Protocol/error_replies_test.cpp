#include <gtest/gtest.h>

#include "Battle/BattleDefine.h"
#include "ClientData/Record.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;

TEST(ProtocolProcessorERROR, TellsThePlayerAndFollowsUp) {
  std::string told;
  auto note = [&](const char* name, const char* word) {
    NamedFunctions::replace(name, callback([&told, word] { told += std::string(word) + " "; }));
  };
  Tips::screen().openBox = [&](Tips::Kind, std::string_view text, const Callback& answer, const Value& data) {
    told += std::string(text) + " ";
    answer(GlobalDefine::MsgBoxRet::RET_CONFIRM, data);
  };
  int mode = BattleMode::BT_MODE_NORMAL;
  NamedFunctions::replace("GameCtrl:getBattleMode", callback([&] { return mode; }));
  note("GameCtrl:dealErrorProtocol", "controller");
  note("WndPlayerInformation:openPackWnd", "pack");
  note("VipProcess:doBuyWnd", "stamina");
  note("WndTalking:onCloseWndOut", "talk");
  note("CellTeach:closeTeach", "teach");
  Modules::call("ProtocolProcessorERROR:regAll");

  const struct {
    const char* cause;
    int followUp, mode;
    const char* told;
  } cases[] = {
      {"", 0, BattleMode::BT_MODE_NORMAL, "teach "},
      {"no", 0, BattleMode::BT_MODE_NORMAL, "no teach "},
      {"no", 1, BattleMode::BT_MODE_NORMAL, "no talk teach "},
      {"full", 2, BattleMode::BT_MODE_NORMAL, "full pack teach "},
      {"tired", 3, BattleMode::BT_MODE_NORMAL, "tired stamina teach "},
      {"no", 0, BattleMode::BT_MODE_CONSORTIA, "controller teach "},
      {"no", 0, BattleMode::BT_MODE_CONSORTI_WARBOSS, "controller teach "},
  };
  for (const auto& c : cases) {
    told.clear();
    mode = c.mode;
    ProtocolProcessorCommon::dispatch(
        ERROR_ProtocolError,
        serverRecord(ERROR_ProtocolError,
                     {{"sCause", c.cause}, {"nErrorType", MAIN_TASK}, {"nSubmitErrorType", c.followUp}}));
    EXPECT_EQ(told, c.told);
  }
}

}  // namespace
