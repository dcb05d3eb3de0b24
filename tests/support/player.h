// A player who has logged in, without a server, and a way to look at his records.
#pragma once

#include <string>

#include "Global/State/GlobalData.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Records/Record.h"
#include "tests/support/server.h"

/// Writes members of a record, "Key=value" each, in the order asked for.
inline std::string shown(const Record* record, std::initializer_list<const char*> keys) {
  // A missing record gives a text too, so a comparison in a test fails with readable words and
  // nothing is read through null.
  if (!record) return "no record";
  std::string text;
  // The space goes in only once there is text, so keys "a" and "b" with values 1 and 2 give "a=1
  // b=2", and no keys give an empty text. The inner brackets matter: they make a string of "=" and
  // the value first, since two bare character pointers can't be added.
  for (const char* key : keys) text += (text.empty() ? "" : " ") + (key + ("=" + record->get(key).toText()));
  return text;
}

// Builds the login reply by laying `more` over a fixed role. The five battle values run from 71 to
// 75, so two that get swapped on the way into the record show up in a test.
inline Ref<Table> roleLogin(Fields more = {}) {
  Ref<Table> message =
      serverRecord(ProtocolDefine::ACCOUNT_RoleActorLoginOk, {{"nPlayerId", 7},
                                                              {"sPlayerName", "Ann"},
                                                              {"nPlayerLevel", 12},
                                                              {"nPlayerSex", 1},
                                                              {"nPlayerVipLevel", 2},
                                                              {"nPlayerTickets", 30},
                                                              {"nPlayerGold", 400},
                                                              {"sPlayerTitleIcon", "title"},
                                                              {"nCurrentExp", 50},
                                                              {"nNextExp", 60},
                                                              {"nAttack", 71},
                                                              {"nDefense", 72},
                                                              {"nHp", 73},
                                                              {"nCrit", 74},
                                                              {"nAccurate", 75},
                                                              {"nCombat", 800},
                                                              {"sMapId", "12"},
                                                              {"nMobility", 90},
                                                              {"nMobilityCountdown", 100},
                                                              {"nCurrPointsId", 3},
                                                              {"nCurrChapterId", 2},
                                                              {"nWorldHornFreeCount", 4},
                                                              {"nWorldVoiceFreeCount", 5},
                                                              {"nGeneStar", 6},
                                                              {"sPlayerMedalIcon", "medal"}});
  // Comes after the defaults, so that the caller wins: {{"nPlayerLevel", 30}} turns level 12 into
  // 30 and leaves the rest.
  for (const auto& [field, value] : more) message->set(field, value);
  return message;
}

/// Gives the player's tree as such a login leaves it.
inline Record& logIn(Fields more = {}) {
  // Replaces the whole table, so an address and port that TestServer::connect() put there are gone
  // afterwards.
  NetGlobalData.m_tLastLoginInfo = table({{"serviceId", "s1"}, {"serviceName", "First"}});
  // The message passes through the game's own conversion, so the record has that function's keys
  // and values. Each call puts a new record into the global; a reference from an earlier call no
  // longer shows the current player.
  GlobalData.m_tPlayerInfo = Record::create("PlayerInfo", PlayerProcess::formatPlayerInfo(*roleLogin(more)));
  return *GlobalData.m_tPlayerInfo;
}
