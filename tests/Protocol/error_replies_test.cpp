#include <gtest/gtest.h>

#include "Battle/BattleDefine.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Modules.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "tests/support/controller.h"
#include "tests/support/player.h"
#include "tests/support/server.h"

namespace {
using namespace ProtocolDefine;

TEST(ProtocolProcessorERROR, TellsThePlayerAndFollowsUp) {
  std::string told;
  auto note = [&](const char* name, const char* word) {
    // The word is copied because the callback outlives this call; the text is shared by all of
    // them.
    NamedFunctions::replace(name, callback([&told, word] { told += std::string(word) + " "; }));
  };
  Tips::screen().openBox = [&](Tips::Kind, std::string_view text, const Callback& answer, const Value& data) {
    told += std::string(text) + " ";
    // The box is confirmed at once, so what waits for the answer runs before dispatch returns.
    answer(GlobalDefine::MsgBoxRet::RET_CONFIRM, data);
  };
  const auto battle = NotingController::start();
  note("WndPlayerInformation:openPackWnd", "pack");
  TestServer server;
  server.connect();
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
      {"tired", 3, BattleMode::BT_MODE_NORMAL, "tired teach stamina "},
      {"no", 0, BattleMode::BT_MODE_CONSORTIA, "teach controller:no "},
      {"no", 0, BattleMode::BT_MODE_CONSORTI_WARBOSS, "teach controller:no "},
  };
  for (const auto& c : cases) {
    told.clear();
    battle->mode = c.mode;
    ProtocolProcessorCommon::dispatch(
        ERROR_ProtocolError,
        serverRecord(ERROR_ProtocolError,
                     {{"sCause", c.cause}, {"nErrorType", MAIN_TASK}, {"nSubmitErrorType", c.followUp}}));
    // The refusal is taken out, so it cannot count for the next case. It is added after dispatch,
    // so its place in the text says nothing about when it came.
    if (const std::string cause = std::exchange(battle->refusal, ""); !cause.empty())
      told += "controller:" + cause + " ";
    for (const auto& request : server.take())
      if (request.message == PLAYER_GetPlayerItem) told += "stamina ";
    EXPECT_EQ(told, c.told);
  }
}

}  // namespace
