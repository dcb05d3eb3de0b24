#include "Protocol/ProtocolProcessorCommon.h"

#include <gtest/gtest.h>

#include "Global/State/GlobalDefine.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginFlow.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"
#include "tests/support/server.h"

using namespace ProtocolDefine;
using namespace ProtocolProcessorCommon;
using GlobalDefine::ConnectStatus::CONNECTED, GlobalDefine::ConnectStatus::RECONNECTING,
    GlobalDefine::ConnectStatus::DISCONNECT;

namespace {

using Words = std::vector<std::string>;
Words notes;  // what windows and handlers were told, in order

Callback note(const char* word) {
  return callback([word](const Value&) { notes.push_back(word); });
}

/// Windows note what they are told; the player is in the game, where a lost connection is being restored.
void preparePlayer() {
  Tips::screen().showLoading = [](auto) { note("loading")(); };
  Tips::screen().hideLoading = [] { note("loaded")(); };
  Tips::screen().openBox = [](auto&&...) { note("weak network")(); };
  LoginFlow::flow.stage = LoginFlow::Stage::InGame;
  LoginFlow::flow.road = LoginFlow::Road::Directory;
}

Ref<Table> taskListRequest() { return table({{"nPlayerId", 7}}); }
Ref<Table> loginAgain() {
  auto fields = make<Table>();
  for (const auto& field : ProtocolCToS::get(ACCOUNT_LoginAgain)->fields) fields->set(field.name, "x");
  fields->set("nChannel", 1);
  return fields;
}

TEST(Protocol, RequestReachesTheServer) {
  TestServer game;
  game.connect();
  preparePlayer();
  notes.clear();
  send_ProtocolProcessor(TASK_ReceiveTask, table({{"nPlayerId", 7}, {"nTaskId", 12}, {"nSurplus", 1}}));
  send_ProtocolProcessor(TASK_UpdateNewTaskStatus, table(), false);
  auto requests = game.take();
  ASSERT_EQ(requests.size(), 2u);
  EXPECT_EQ(requests[0].message, TASK_ReceiveTask);
  EXPECT_EQ(requests[0].fields->get("nTaskId"), Value(12));
  EXPECT_EQ(requests[1].message, TASK_UpdateNewTaskStatus);
  EXPECT_EQ(notes, Words{"loading"});
}

TEST(Protocol, WrongFieldsAreAnErrorEvenWithoutAConnection) {
  preparePlayer();
  notes.clear();
  EXPECT_THROW(send_ProtocolProcessor(TASK_ReceiveTask, table({{"nPlayerId", 7}})), ScriptError);
  EXPECT_THROW(send_ProtocolProcessor(TASK_ReceiveTask, nullptr), ScriptError);
  EXPECT_THROW(send_ProtocolProcessor(TASK_ReceiveTaskOk, table()), ScriptError);
  try {
    auto fields = loginAgain();
    fields->set("sAccountName", 5);
    fields->set("sAccountPwd", "hunter2");
    send_ProtocolProcessor(ACCOUNT_LoginAgain, fields);
    ADD_FAILURE();
  } catch (const ScriptError& error) {
    EXPECT_STREQ(error.what(), "ACCOUNT_LoginAgain needs sAccountName as String, got number");
  }
  EXPECT_TRUE(notes.empty());
}

TEST(Protocol, GateLetsOutWhatTheConnectionAllows) {
  TestServer game;
  game.connect();
  preparePlayer();
  const struct {
    int status;
    bool noReconnect, announced;
    Words told;
    size_t sent;
  } cases[] = {
      {CONNECTED, false, false, {"loading"}, 1},
      {CONNECTED, true, false, {"loading"}, 1},
      {RECONNECTING, false, false, {}, 0},
      {RECONNECTING, true, false, {}, 0},
      {DISCONNECT, false, true, {}, 0},
      {DISCONNECT, true, false, {}, 0},
      {DISCONNECT, true, true, {"weak network"}, 0},
  };
  for (const auto& c : cases) {
    SocketConnect::setConnectStatus(c.status);
    NetGlobalData.m_bConnAllTheTime = c.announced;
    NetGlobalData.m_bReConnect = false;
    notes.clear();
    takeUnanswered();
    LoginFlow::flow.waiting.clear();
    const bool waits = !c.noReconnect && c.status != CONNECTED;
    send_ProtocolProcessor(TASK_GetTaskList, taskListRequest(), true, c.noReconnect);
    EXPECT_EQ(notes, c.told);
    EXPECT_EQ(game.take().size(), c.sent);
    EXPECT_EQ(takeUnanswered().size(), c.sent);
    EXPECT_EQ(LoginFlow::flow.waiting.size(), waits ? 1u : 0u);
    EXPECT_EQ(NetGlobalData.m_bReConnect, waits);
  }
}

TEST(Protocol, LoginIsRepeatedOncePerConnection) {
  TestServer game;
  NetGlobalData.m_bReConnect = true;
  for (int connection = 0; connection < 2; ++connection) {
    game.connect();
    ASSERT_EQ(SocketConnect::_getConnectStatus(), RECONNECTING);
    send_ProtocolProcessor(ACCOUNT_LoginAgain, loginAgain());
    send_ProtocolProcessor(ACCOUNT_LoginAgain, loginAgain());
    EXPECT_EQ(game.take().size(), 1u);
  }
}

/// By the server's word on each, in the order of the requests.
TEST(Protocol, RequestsAreRememberedUntilTheyAreAnsweredOrRefused) {
  TestServer game;
  game.connect();
  for (int task : {1, 2, 3})
    ask(TASK_ReceiveTask, table({{"nPlayerId", 7}, {"nTaskId", task}}), callback([task](const Table& reply) {
          notes.push_back(std::to_string(task) + reply["sMessage"].toText());
        }));
  send_ProtocolProcessor(TASK_GetTaskList, taskListRequest(), false);
  regOne(ERROR_ProtocolError, note("no"));
  notes.clear();
  game.reply(TASK_ReceiveTaskOk, {{"sMessage", "a"}});
  game.reply(ERROR_ProtocolError,
             {{"nErrorType", TASK_ReceiveTask.main}, {"nErrorSubType", TASK_ReceiveTask.sub}});
  game.reply(TASK_ReceiveTaskOk, {{"sMessage", "c"}});
  game.reply(TASK_ReceiveTaskOk, {{"sMessage", "unasked"}});
  EXPECT_EQ(notes, (Words{"1a", "no", "3c"}));
  const auto left = takeUnanswered();
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0].message, TASK_GetTaskList);
}

TEST(Protocol, ARefusedOrderLetsTheScreenAskAnew) {
  TestServer game;
  game.connect();
  const auto refuse = [&](MessageId request) {
    game.take();
    game.reply(ERROR_ProtocolError,
               {{"sCause", "not now"}, {"nErrorType", request.main}, {"nErrorSubType", request.sub}});
    std::vector<MessageId> asked;
    for (const auto& next : game.take()) asked.push_back(next.message);
    return asked;
  };
  regOne(ERROR_ProtocolError,
         callback([](const Table& refusal) { notes.push_back(refusal["sCause"].toText()); }));
  const auto window = make<Object>();
  sendRequest({.message = PET_GetPetList, .fields = table(), .view = window});
  game.reply(PET_GetPetListOk);
  send_ProtocolProcessor(TASK_ReceiveTask, table({{"nPlayerId", 7}, {"nTaskId", 1}}));
  EXPECT_EQ(refuse(TASK_ReceiveTask), std::vector{PET_GetPetList});
  EXPECT_EQ(refuse(PET_GetPetList), std::vector<MessageId>{}) << "it would be refused for ever";
  EXPECT_EQ(notes, (Words{"not now", ""})) << "he has asked for the first only";
}

TEST(Protocol, TheLoadingTipStaysUntilNothingIsAwaited) {
  TestServer game;
  game.connect();
  preparePlayer();
  const auto receive = [] {
    send_ProtocolProcessor(TASK_ReceiveTask, table({{"nPlayerId", 7}, {"nTaskId", 1}}));
  };
  receive();
  send_ProtocolProcessor(VIP_GetVipPreferential, table());
  send_ProtocolProcessor(PET_GetPetList, table(), false);
  notes.clear();
  game.reply(TASK_CommitTaskOk);  // nobody has asked for this
  game.reply(VIP_GetVipPreferentialOk);
  EXPECT_EQ(notes, Words{});
  game.reply(TASK_ReceiveTaskOk);
  EXPECT_EQ(notes, Words{"loaded"});

  receive();
  Clock::advance(16);  // the server won't answer any more
  notes.clear();
  game.reply(TASK_CommitTaskOk);
  EXPECT_EQ(notes, Words{"loaded"});
}

TEST(Protocol, RepliesReachTheirHandlersInOrder) {
  TestServer game;
  game.connect();
  preparePlayer();
  regOne(TASK_ReceiveTaskOk, note("first"));
  regOne(TASK_ReceiveTaskOk,
         callback([](const Table& record) { notes.push_back(record["sMessage"].toText()); }));
  notes.clear();
  game.reply(TASK_ReceiveTaskOk, {{"sMessage", "well done"}});
  EXPECT_EQ(notes, (Words{"loaded", "first", "well done"}));

  unregOne(TASK_ReceiveTaskOk);
  notes.clear();
  game.reply(TASK_ReceiveTaskOk);  // nobody wants it any more, but the player waits behind the loading tip
  EXPECT_EQ(notes, Words{"loaded"});
}

TEST(Protocol, HandlersMayChangeWhileAMessageIsHandedOut) {
  const auto record = serverRecord(TASK_ReceiveTaskOk, {});
  auto dispatched = [&] {
    notes.clear();
    dispatch(TASK_ReceiveTaskOk, record);
    return notes;
  };
  Callback a = note("a"), b = note("b"), added = note("added");
  Callback remover = callback([&](const Value&) {
    unregOne(TASK_ReceiveTaskOk, b);
    regOne(TASK_ReceiveTaskOk, added);
  });
  for (const Callback& handler : {a, a, remover, b}) regOne(TASK_ReceiveTaskOk, handler);
  EXPECT_EQ(dispatched(), Words{"a"});
  EXPECT_EQ(dispatched(), (Words{"a", "added"}));

  Callback takeOver = callback([&](const Value&) {
    unregOne(TASK_ReceiveTaskOk);
    regOne(TASK_ReceiveTaskOk, added);
  });
  unregOne(TASK_ReceiveTaskOk);
  for (const Callback& handler : {takeOver, b}) regOne(TASK_ReceiveTaskOk, handler);
  EXPECT_EQ(dispatched(), Words{"b"});
  EXPECT_EQ(dispatched(), Words{"added"});
  unregOne(TASK_ReceiveTaskOk, added);
  EXPECT_FALSE(wantedFormat(TASK_ReceiveTaskOk));
}

TEST(Protocol, ForgetsHandlersWhoseOwnersAreGone) {
  auto owner = make<Object>();
  regOne(TASK_ReceiveTaskOk, callback(owner.get(), [](const Value&) { notes.push_back("ghost"); }));
  owner = nullptr;
  notes.clear();
  dispatch(TASK_ReceiveTaskOk, serverRecord(TASK_ReceiveTaskOk));
  EXPECT_TRUE(notes.empty());
}

TEST(Protocol, OnlyServerMessagesHaveHandlers) {
  EXPECT_THROW(regOne(TASK_ReceiveTask, note("never")), ScriptError);
}

}  // namespace
