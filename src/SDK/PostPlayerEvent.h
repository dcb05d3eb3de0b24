// Funnel events tell the feedback service how far a new player has come. Most go out once per installation
// or once per server; a file on the device remembers which have. Nobody waits for an answer.
#pragma once

#include "core/value.h"

namespace PostPlayerEvent {
enum Event {
  event_startgame = 1001,
  event_startsdk,
  event_loadscp,
  event_loadscpSuccess,
  event_downloadTipOpen = 1005,
  event_downloadClickConfirm,
  event_downloadFail,
  event_sdkloginUIShow = 1008,
  event_sdkloginOK,      // extra: account, accountId, accountName
  event_sdkloginFail,    // extra: reason
  event_sdkloginCancle,  // extra: reason
  event_clickStart = 1012,
  event_selectCharaStart,
  event_selectCharaSendCreate,
  event_selectCharaCreatSuccess,
  event_loadingToNewBattleStart = 1016,
  event_NewBattleStart,
  event_NewBattleCar,
  event_NewBattleStartFight,
  event_NewBattleMove,
  event_NewBattleShoot,
  event_NewBattleBoom,
  event_NewBattlePet,
  event_NewBattleGate,
  event_NewBattleBoss,
  event_NewBattleBossDead,
  event_NewBattleSendSettle,
  event_NewBattleGetResult,
  event_loadingToCity,
  event_level5 = 1030,
  event_level10,
  event_level20,
  event_level30,
  event_level40,
  event_level50,
  event_startIpdConnect = 1036,
  event_finishIpdConnect,  // extra: isSuccess
  event_checkUpdate,
  event_checkUpdateFinish,  // extra: isSuccess, isJson
  event_level2 = 1040,
  event_level3,
  event_level4,
  event_firstBuyShowed,
  event_firstBuyClick,
  event_sdkVerityStart = 1045,
  event_sdkVerityEnd,
  event_errorlog = 2001,  // extra: errorlog
};

/// Begins a run. Before it, and when the settings name no feedback address, nothing is sent.
void init();
/// Names the server that events count for from now on; nil keeps the last.
void setServiceName(const Value& serverId);
void postEvent(Event event, const Ref<Table>& extra = nullptr);
/// Gives the installed version; nil when it can't be read.
Value getVersion();
}  // namespace PostPlayerEvent
