#include "server/PracticeServer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <climits>
#include <thread>

#include "Global/Save/SaveFile.h"
#include "Protocol/Chat/ChatProcess.h"
#include "Protocol/MessageSchema.h"
#include "Protocol/ProtocolDefine.h"
#include "core/error.h"
#include "platform/device/clock.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"
#include "platform/net/http.h"
#include "platform/ui/director.h"
#include "server/PracticeSDK.h"
#include "server/Replies.h"
#include "server/Roles.h"
#include "tests/support/await.h"
#include "tests/support/errors.h"
#include "tests/support/files.h"

namespace {
using namespace ProtocolDefine;

struct Heard {
  MessageId message;
  Ref<Table> fields;
};
std::vector<Heard> heard;  // by the game socket, in order
std::vector<std::string> states;

/// The game's own socket and HTTP tasks beside the server.
class PracticeServerTest : public testing::Test {
 protected:
  PracticeServerTest() {
    heard.clear();
    states.clear();
    socket.setReceiver(ProtocolSToC::get, [](MessageId message, const Ref<Table>& record) {
      heard.push_back({message, record});
    });
  }
  ~PracticeServerTest() override { socket.closeSocket(); }

  static Callback note(const char* word) {
    return callback([word] { states.push_back(word); });
  }
  void frame(double seconds = 0.02) {
    Clock::advance(seconds);
    Director::frame(seconds);
    socket.breath();
    server->pump();
  }
  template <class Condition>
  void runUntil(Condition met) {
    await(met, [this] { frame(0.001); });  // in more of the game's time silence would end the connection
  }
  void frames(int count) {
    for (int i = 0; i < count; ++i) frame();
  }

  void connect() {
    states.clear();
    socket.connect("127.0.0.1", server->gamePort(), note("connected"), note("failed"), note("lost"));
    runUntil([] { return !states.empty(); });
    ASSERT_EQ(states.back(), "connected");
  }
  void send(MessageId request, const Ref<Table>& fields = table()) {
    std::string packet;
    Packet::write(packet, *ProtocolCToS::get(request), *fields);
    socket.send(packet);
  }
  /// The next message after the request.
  Heard ask(MessageId request, const Ref<Table>& fields = table()) {
    const size_t before = heard.size();
    send(request, fields);
    runUntil([&] { return heard.size() > before; });
    return heard[before];
  }
  /// Like ask(), for a request that the server refuses. Gives its words.
  std::string askInVain(MessageId request, const Ref<Table>& fields = table()) {
    Heard reply = ask(request, fields);
    EXPECT_EQ(reply.message, ERROR_ProtocolError);
    EXPECT_EQ(reply.fields->get("nErrorType"), Value(request.main));
    EXPECT_EQ(reply.fields->get("nErrorSubType"), Value(request.sub));
    return reply.fields->get("sCause").toText();
  }

  /// The text that an address gives; none when it fails.
  std::optional<std::string> get(const std::string& path) {
    std::optional<std::string> text;
    bool done = false;
    HttpTask::get("http://127.0.0.1:" + std::to_string(server->httpPort()) + path,
                  callback([&](int, const std::string& reply, int, bool failed) {
                    done = true;
                    if (!failed) text = reply;
                  }));
    runUntil([&] { return done; });
    return text;
  }
  /// So many connections to the HTTP port, on which nothing has been said yet.
  std::vector<int> openHttp(size_t count) {
    const sockaddr_in address{AF_INET, htons(server->httpPort()), {htonl(INADDR_LOOPBACK)}, {}};
    std::vector<int> open(count);
    for (int& one : open) {
      one = ::socket(AF_INET, SOCK_STREAM, 0);
      EXPECT_EQ(::connect(one, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    }
    return open;
  }
  /// One request of the account service, as the client puts it.
  static std::string accountPath(const std::string& type, const std::string& name, const Ref<Table>& fields) {
    fields->set("type", type);
    auto data = PoktaCmUtil::EnCrypt(toJson(fields), Settings::secret("m_sSecretKey1"));
    return "/api/user?appId=zorquel&username=" + name + "&data=" + PoktaCmUtil::transformBytesToString(*data);
  }
  Value account(const std::string& type, const std::string& name, const Ref<Table>& fields) {
    return parseJson(get(accountPath(type, name, fields)).value_or("null"));
  }

  Ref<Table> loginFields(const std::string& name, const std::string& session) const {
    return table({{"sAccountName", name},
                  {"sAccountPwd", ""},
                  {"sUuid", session},
                  {"sVersion", "1.0.0"},
                  {"sModel", "iOS"},
                  {"sToken", ""},
                  {"nChannel", 1},
                  {"sIdfa", ""},
                  {"sChioceAreaId", "CN_1"},
                  {"sPlayerName", name}});
  }
  Ref<Table> roleFields(const char* name) const {
    return table(
        {{"sPlayerName", name}, {"nPlayerSex", 1}, {"nPlayerHeadIcon", 1}, {"sDevice", ""}, {"sArea", ""}});
  }
  /// Connects and takes the account's role, named like it, into the game.
  void enter(const std::string& name) {
    const std::string session = server->accounts().signIn(name, "secret");
    connect();
    ASSERT_EQ(ask(ACCOUNT_ThirdLogin, loginFields(name, session)).message, ACCOUNT_LoginOk);
    if (ask(ACCOUNT_GetRoleActorList).fields->get("nPlayerCount") == Value(0))
      ask(ACCOUNT_CreateRoleActor, roleFields(name.c_str()));
    ASSERT_EQ(ask(ACCOUNT_RoleActorLogin, table({{"sPlayerName", name}})).message, ACCOUNT_RoleActorLoginOk);
  }
  /// Enters a server that keeps its players in a file. Gives the role.
  Table& enterKept(const std::string& name) {
    server = std::make_unique<PracticeServer>(PracticeServer::Options{.file = "players.json"});
    enter(name);
    return *server->memory().roleByName(name, 1);
  }
  /// Without room something lies where that file is written.
  static void setRoomOnDisk(bool hasRoom) {
    const std::string obstacle = KEngine::getWritablePath() + "players.json.new";
    EXPECT_TRUE(hasRoom ? HXFileUtil::removeDirectory(obstacle) : HXFileUtil::makeDirectory(obstacle));
  }

  std::unique_ptr<PracticeServer> server = std::make_unique<PracticeServer>();
  KScpMutiRegSocket& socket = KScpMutiRegSocket::getInstance();
};

TEST_F(PracticeServerTest, TheDirectoryLeadsToTheGameServer) {
  Value reply = parseJson(get("/?appId=zorquel&version=1.0.0").value_or(""));
  ASSERT_EQ(reply.table().length(), 2);
  const Value& first = reply[1][1];
  EXPECT_EQ(first["serviceId"], Value(1));
  EXPECT_EQ(first["address"], Value("127.0.0.1"));
  EXPECT_EQ(first["port"], Value(std::to_string(server->gamePort())));
  EXPECT_EQ(first["status"], Value(1));
  EXPECT_EQ(reply[2]["maintance"], Value(false));
  EXPECT_FALSE(get("/nowhere"));
  server->leadClientHere();
  EXPECT_EQ(Settings::get("m_tIpdServList")[1]["serverPort"], Value(server->httpPort()));
}

TEST_F(PracticeServerTest, AccountsAreMadeAndProved) {
  const auto password = [](const char* text) { return table({{"password", text}}); };
  EXPECT_EQ(account("login", "anna", password("one"))["code"], Value(0));
  EXPECT_EQ(account("checkUsername", "anna", table())["code"], Value(1));
  EXPECT_EQ(account("register", "anna", password("one"))["code"], Value(1));
  EXPECT_EQ(account("register", "anna", password("two"))["code"], Value(0));
  EXPECT_EQ(account("login", "anna", password("two"))["code"], Value(0));
  EXPECT_EQ(account("bindEmail", "anna", table({{"password", "one"}, {"email", "a@b.c"}}))["code"], Value(1));
  EXPECT_EQ(account("info", "anna", password("one"))["email"], Value("a@b.c"));
  EXPECT_EQ(account("info", "anna", password(""))["code"], Value(0));
  EXPECT_EQ(
      account("changePassword", "anna", table({{"oldPassword", "one"}, {"newPassword", "two"}}))["code"],
      Value(1));
  EXPECT_EQ(account("login", "anna", password("one"))["code"], Value(0));
  Value login = account("login", "anna", password("two"));
  EXPECT_EQ(login["code"], Value(1));
  EXPECT_TRUE(server->accounts().holdsSession("anna", login["uuId"].text()));
  EXPECT_EQ(parseJson(get("/api/user?username=anna&data=beef").value_or(""))["code"], Value(0));
}

TEST_F(PracticeServerTest, APlayerSignsInAndMakesARole) {
  const std::string session = server->accounts().signIn("anna", "secret");
  server->accounts().signIn("bert", "secret");
  connect();
  askInVain(PLAYER_GetPlayerInfo);
  askInVain(ACCOUNT_ThirdLogin, loginFields("anna", "wrong"));
  askInVain(ACCOUNT_ThirdLogin, loginFields("bert", session));
  askInVain(ACCOUNT_GetRoleActorList);

  const auto channelCode = [&](const std::string& text) {
    return ask(ACCOUNT_ChannelLogin, table({{"nChannel", 1}, {"vsParameter", list({text, text, "anna"})}}))
        .fields->get("sCode");
  };
  EXPECT_EQ(channelCode(session), Value("0"));
  EXPECT_NE(channelCode("wrong"), Value("0"));
  EXPECT_EQ(ask(ACCOUNT_ThirdLogin, loginFields("anna", session)).message, ACCOUNT_LoginOk);
  EXPECT_EQ(ask(ACCOUNT_GetRoleActorList).fields->get("nPlayerCount"), Value(0));
  askInVain(ACCOUNT_RoleActorLogin, table({{"sPlayerName", "Anna"}}));
  Heard roles = ask(ACCOUNT_CreateRoleActor, roleFields("Anna"));
  EXPECT_EQ(roles.message, ACCOUNT_GetRoleActorListOk);
  EXPECT_EQ(roles.fields->get("vsPlayerName")[1], Value("Anna"));
  Heard login = ask(ACCOUNT_RoleActorLogin, table({{"sPlayerName", "Anna"}}));
  EXPECT_EQ(login.message, ACCOUNT_RoleActorLoginOk);
  EXPECT_EQ(login.fields->get("sPlayerName"), Value("Anna"));
  EXPECT_EQ(login.fields->get("nPlayerSex"), Value(1));
  EXPECT_EQ(login.fields->get("bIsNew"), Value(true));
  EXPECT_EQ(ask(PLAYER_GetPlayerInfo).message, PLAYER_GetPlayerInfoOk);

  const std::string other = server->accounts().signIn("bert", "secret");
  EXPECT_EQ(ask(ACCOUNT_ThirdLogin, loginFields("bert", other)).message, ACCOUNT_LoginOk);
  for (const char* taken : {"Anna", "Anna ", "Anna\u3000", "An\u200Bna", "\uFE0FAnna", "<T>Anna</T>"})
    askInVain(ACCOUNT_CreateRoleActor, roleFields(taken));
}

TEST_F(PracticeServerTest, RolesAreMadeOnListedServersOnlyAndOldOnesStay) {
  const auto fields = loginFields("anna", server->accounts().signIn("anna", "secret"));
  fields->set("sChioceAreaId", "CN_77");
  connect();
  ASSERT_EQ(ask(ACCOUNT_ThirdLogin, fields).message, ACCOUNT_LoginOk);
  askInVain(ACCOUNT_CreateRoleActor, roleFields("anna"));
  Roles::create(server->memory(), "anna", 77, "an na ", 0);  // when nothing was checked
  EXPECT_EQ(ask(ACCOUNT_RoleActorLogin, table({{"sPlayerName", "an na "}})).message,
            ACCOUNT_RoleActorLoginOk);
}

TEST_F(PracticeServerTest, OnlyTheNewestSignInKeepsTheRole) {
  enter("anna");
  // The same account signs in on another device.
  PacketStream other(::socket(AF_INET, SOCK_STREAM, 0));
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(server->gamePort()));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  ASSERT_EQ(::connect(other.socket(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
  const std::string session = server->accounts().signIn("anna", "secret");
  Packet::write(other.out(), *ProtocolCToS::get(ACCOUNT_ThirdLogin), *loginFields("anna", session));
  Packet::write(other.out(), *ProtocolCToS::get(ACCOUNT_RoleActorLogin), *loginFields("anna", session));
  other.flush();
  runUntil([] { return heard.back().message == ACCOUNT_RoleActorRepeat; });
  askInVain(PLAYER_GetPlayerInfo);
}

TEST_F(PracticeServerTest, ALostConnectionIsTakenUpAgainWithItsSessionOnly) {
  enter("anna");
  const std::string session = server->accounts().signIn("anna", "secret");
  server->cut();
  runUntil([] { return states.back() == "lost"; });
  connect();
  askInVain(ACCOUNT_LoginAgain, loginFields("anna", "wrong"));
  Heard login = ask(ACCOUNT_LoginAgain, loginFields("anna", session));
  EXPECT_EQ(login.message, ACCOUNT_RoleActorLoginOk);
  EXPECT_EQ(login.fields->get("sPlayerName"), Value("anna"));
}

/// A value of the kind, as a client might send it.
Value sample(MessageFormat::Type type) {
  using Type = MessageFormat::Type;
  switch (type) {
    case Type::Int:
      return 1;
    case Type::Boolean:
      return true;
    case Type::Ints:
      return list({1});
    case Type::Texts:
      return list({"1"});
    case Type::Booleans:
      return list({true});
    default:
      return "1";
  }
}

TEST_F(PracticeServerTest, EveryRequestIsAnswered) {
  auto& errors = expectErrors();
  server->admit("anna");
  connect();
  for (const MessageFormat& request : ProtocolCToS::all()) {
    auto fields = table();
    for (const auto& [name, type] : request.fields) fields->set(name, sample(type));
    heard.clear();
    send(request.id, fields);
    frames(2);
    const auto reply = Replies::replyTo(request.id);
    const bool isPlayed = answeringOf(request.id).handler || !reply || Replies::fromFiles(*reply);
    EXPECT_EQ(std::exchange(errors, {}).size(), isPlayed ? 0u : 1u) << request.name;
    ASSERT_EQ(!heard.empty(), reply.has_value()) << request.name;
    // Those that are remembered may refuse what makes no sense; nothing may go wrong.
    const bool mayRefuse = answeringOf(request.id).handler && heard[0].message == ERROR_ProtocolError;
    EXPECT_TRUE(!reply || mayRefuse || heard[0].message == *reply) << request.name;
  }
}

TEST_F(PracticeServerTest, RulesAreToldByFeature) {
  server->admit("anna");
  connect();
  Ref<Table> arena = ask(RULE_GetDirectionsInfo, table({{"nGenre", 3}})).fields;
  EXPECT_EQ(arena->get("sTitle"), "竞技场");
  EXPECT_GT(arena->get("vsContent").table().length(), 1);
  askInVain(RULE_GetDirectionsInfo, table({{"nGenre", 999}}));
}

TEST_F(PracticeServerTest, AWonStageOpensTheNextAndPays) {
  Table& role = server->admit("anna");
  connect();
  const auto begin = [](int id, const Value& time) {
    return table({{"nPointsId", id}, {"sUpdateTime", time}, {"nFriendId", 0}, {"bIsRobot", false}});
  };
  askInVain(POINTS_BeginPoints, begin(1002, ""));  // not open yet
  Ref<Table> started = ask(POINTS_BeginPoints, begin(1001, "")).fields;
  auto text = HXFileUtil::inflateAndDeCryptString(started->get("vbyPointsData").byteView());
  EXPECT_GT(tryParseJson(text.value_or(""))["sceneWidth"].numberOr(0), 960);
  EXPECT_EQ(ask(POINTS_BeginPoints, begin(1001, started->get("sUpdateTime"))).fields->get("bHasData"),
            Value(false));

  // More is said to have been picked up than the stage has.
  auto won = table({{"nPointsId", 1001},
                    {"nHp", 1000},
                    {"nConsumeTime", 60},
                    {"bIsSend", true},
                    {"vnItemId", list({6001, 9005})},
                    {"vnItemNum", list({99, 1})}});
  for (const auto& [name, type] : ProtocolCToS::get(POINTS_PassPoints)->fields)
    if (!won->has(name)) won->set(name, type == MessageFormat::Type::Texts ? Value(table()) : sample(type));
  const double gold = role["nPlayerGold"].number();
  heard.clear();
  Ref<Table> passed = ask(POINTS_PassPoints, won).fields;
  EXPECT_EQ(passed->get("nStar"), Value(3));
  EXPECT_EQ(passed->get("nCurrPointsId"), Value(1002));
  EXPECT_EQ(toJson(passed->get("vnItemId")), "[6001,1003]") << "with the battle's gold";
  EXPECT_EQ(toJson(passed->get("vnItemNum")), "[2,120]");
  EXPECT_EQ(role["nPlayerGold"].number(), gold + passed->get("nGoldBonus").number());
  frames(2);
  const auto heardOf = [](MessageId message) {
    return std::any_of(heard.begin(), heard.end(), [&](const Heard& h) { return h.message == message; });
  };
  EXPECT_TRUE(heardOf(POINTS_SendPointsInfoOk));
  const auto news = std::ranges::find(heard, POINTS_SendPointsInfoOk, &Heard::message);
  EXPECT_TRUE(news->fields->get("vbyPointsData").isBytes()) << "the next level comes along";
  EXPECT_TRUE(heardOf(PLAYER_UpdatePlayerInfo));
  EXPECT_EQ(toJson(ask(POINTS_GetPointsList).fields->get("vnPointsId")), "[1001,1002]");
  EXPECT_EQ(ask(POINTS_GetStarReward, table({{"nPointsId", 1001}})).message, POINTS_GetStarRewardOk);
  askInVain(POINTS_GetStarReward, table({{"nPointsId", 1001}}));

  won->set("nPointsId", 1002);
  askInVain(POINTS_PassPoints, won);  // was never begun
  ask(POINTS_BeginPoints, begin(1002, ""));
  won->set("vnItemId", list({6001, 6001, 6001}));
  won->set("vnItemNum", list({2, 2, -2}));
  EXPECT_EQ(toJson(ask(POINTS_PassPoints, won).fields->get("vnItemNum")), "[2,120]");
}

TEST_F(PracticeServerTest, FirstVictoriesCarryAPlayerThroughAllChapters) {
  Table& role = server->admit("anna");
  connect();
  const auto won = table();
  for (const auto& [name, type] : ProtocolCToS::get(POINTS_PassPoints)->fields)
    won->set(name, MessageFormat::emptyValue(type));
  for (Value stage; stage != role["nCurrPointsId"];) {
    stage = role["nCurrPointsId"];
    role.remove("tasks");  // they catch up, and pay nothing
    const auto begin =
        table({{"nPointsId", stage}, {"sUpdateTime", ""}, {"nFriendId", 0}, {"bIsRobot", false}});
    ASSERT_EQ(ask(POINTS_BeginPoints, begin).message, POINTS_BeginPointsOk) << stage.toText();
    won->set("nPointsId", stage);
    ASSERT_EQ(ask(POINTS_PassPoints, won).message, POINTS_PassPointsOk);
  }
  EXPECT_GT(role["nCurrPointsId"].integer(), 3000);
}

TEST_F(PracticeServerTest, GearIsOfferedWhenItsOwnStageBringsTheLevelForIt) {
  Table& role = server->admit("anna");
  role.set("nCurrPointsId", 1009);
  role.set("nPlayerLevel", 7);
  Roles::refresh(role);
  connect();
  ask(POINTS_BeginPoints,
      table({{"nPointsId", 1009}, {"sUpdateTime", ""}, {"nFriendId", 0}, {"bIsRobot", false}}));
  const auto won = table({{"nPointsId", 1009}, {"vnItemId", list({8011})}, {"vnItemNum", list({1})}});
  for (const auto& [name, type] : ProtocolCToS::get(POINTS_PassPoints)->fields)
    if (!won->has(name)) won->set(name, MessageFormat::emptyValue(type));
  EXPECT_EQ(toJson(ask(POINTS_PassPoints, won).fields->get("vbIsStronger")), "[true,false]");
}

TEST_F(PracticeServerTest, WhatIsWornCounts) {
  Table& role = server->admit("anna");
  role.set("nPlayerLevel", 3);
  Roles::refresh(role);
  Roles::addItem(role, 9002, 1);
  connect();
  const double attack = role["nAttack"].number();
  const Value gun = role["lastItem"];
  Ref<Table> pack = ask(PLAYER_GetPackList, table({{"nPlayerId", 1}})).fields;
  EXPECT_EQ(pack->get("vnPlayerItemId").table().length(), pack->get("vsItemName").table().length());
  Ref<Table> after =
      ask(PLAYER_UseEquipment, table({{"nPlayerItemId", gun}, {"bIsInherit", false}, {"nTakeStatus", 0}}))
          .fields;
  EXPECT_GT(after->get("nPlayerAttack").number(), attack);
  EXPECT_EQ(role["worn"].table().length(), 1);  // the old gun went into the bag
  askInVain(PLAYER_UseEquipment, table({{"nPlayerItemId", gun}, {"bIsInherit", false}, {"nTakeStatus", 0}}));
}

TEST_F(PracticeServerTest, SettingsNameTheTablesThatItSends) {
  server->admit("anna");
  connect();
  Heard settings = ask(SYSTEM_GetIslandState);
  EXPECT_EQ(settings.fields->get("vsResourceUpdateTime").table().length(), 13);
  EXPECT_EQ(settings.fields->get("vsMenuOpenMark").table().length(),
            settings.fields->get("vsMenuOpenLevel").table().length());
  for (int type = 1; type <= 13; ++type) {
    Heard reply = ask(SYSTEM_GetResource, table({{"nResourceType", type}, {"sLastUpdateTime", ""}}));
    EXPECT_EQ(reply.fields->get("sLastUpdateTime"), settings.fields->get("vsResourceUpdateTime")[type]);
    auto text = HXFileUtil::inflateAndDeCryptString(reply.fields->get("vbyJsonData").byteView());
    EXPECT_TRUE(text && tryParseJson(*text).isTable()) << type;
  }
}

TEST_F(PracticeServerTest, TestsRuleWhatItDoes) {
  server->admit("anna");
  connect();
  server->refuse(PLAYER_Rename, "no", 2);
  EXPECT_EQ(askInVain(PLAYER_Rename, table({{"sNewName", "x"}})), "no");
  server->refuse(PLAYER_Rename, "");
  server->setReply(PLAYER_RenameOk, table({{"sNewName", "y"}}));
  EXPECT_EQ(ask(PLAYER_Rename, table({{"sNewName", "x"}})).fields->get("sNewName"), Value("y"));
  ASSERT_EQ(server->received(PLAYER_Rename).size(), 2u);
  EXPECT_EQ(server->received(PLAYER_Rename)[1]->get("sNewName"), Value("x"));

  heard.clear();
  server->push(SYSTEM_SendMaintenance, table({{"nTime", 60}}));
  frames(2);
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0].fields->get("nTime"), Value(60));

  server->setSilent(true);
  send(PLAYER_GetPlayerInfo);
  frames(5);
  EXPECT_EQ(heard.size(), 1u);
  server->setSilent(false);
  server->setDelay(1);
  send(PLAYER_GetPlayerInfo);
  frames(20);
  EXPECT_EQ(heard.size(), 1u);
  frames(40);
  EXPECT_EQ(heard.size(), 2u);
  server->sendBytes("\xFF\xFF\xFF\xFF");
  frames(2);
  EXPECT_EQ(states.back(), "lost");
}

TEST_F(PracticeServerTest, RowsBecomeParallelLists) {
  server->admit("anna");
  server->setReply(TASK_GetTaskListOk, parseJson(R"({"nTaskCount": 2, "tasks": [
      {"nTaskId": 1, "nTargetCount": 2, "targets": [{"sTargetText": "a"}, {"sTargetText": "b", "bTargetIsFinish": true}]},
      {"nTaskId": 2, "sTaskName": "x", "nTargetCount": 1, "targets": [{"sTargetText": "c"}]}]})")
                                           .tableOrNull());
  connect();
  Ref<Table> reply = ask(TASK_GetTaskList, table({{"nPlayerId", 1}})).fields;
  EXPECT_EQ(toJson(reply->get("vnTaskId")), "[1,2]");
  EXPECT_EQ(toJson(reply->get("vsTaskName")), R"(["","x"])");
  EXPECT_EQ(toJson(reply->get("vsTargetText")), R"(["a","b","c"])");
  EXPECT_EQ(toJson(reply->get("vbTargetIsFinish")), "[false,true,false]");
  EXPECT_THROW(server->push(SYSTEM_ShowMessageOk, table({{"sMesage", "x"}})), ScriptError);
}

TEST_F(PracticeServerTest, AReturningPlayerExists) {
  server = std::make_unique<PracticeServer>(PracticeServer::Options{.file = "players.json"});
  enter("anna");
  server = nullptr;
  const std::string file = HXFileUtil::getFileContent("players.json").value_or("");
  EXPECT_NE(file.find("anna"), file.npos);
  EXPECT_EQ(file.find("secret"), file.npos);

  server = std::make_unique<PracticeServer>(PracticeServer::Options{.file = "players.json"});
  EXPECT_EQ(account("login", "anna", table({{"password", "secret"}}))["code"], Value(1));
  EXPECT_TRUE(server->memory().roleByName("anna", 1));

  EXPECT_THROW(Memory("players.json"), ScriptError);  // it is in use
  server = nullptr;
  EXPECT_NO_THROW(Memory("players.json"));
  for (size_t left : {file.size() / 2, size_t(0)}) {
    putFile("players.json", file.substr(0, left));
    EXPECT_THROW(Memory("players.json"), ScriptError);
  }
}

TEST_F(PracticeServerTest, ADamagedRoleIsNamed) {
  putFile("players.json", R"({"accounts": {}, "roles": [{}, {"sPlayerName": "anna", "bag": [7]}]})");
  try {
    Memory("players.json");
    ADD_FAILURE() << "the role can't be used";
  } catch (const ScriptError& error) {
    EXPECT_TRUE(std::string_view(error.what()).starts_with("players.json is damaged at role 2 (anna): "))
        << error.what();
  }
}

TEST_F(PracticeServerTest, WhatAnOwnerHasAddedToItsFileStays) {
  putFile("players.json", R"({"note": "of friends", "roles": [], "accounts": {}})");
  Memory("players.json").save();
  EXPECT_EQ(parseJson(HXFileUtil::getFileContent("players.json").value_or(""))["note"], "of friends");
}

TEST_F(PracticeServerTest, WhatItConfirmsIsSaved) {
  auto& errors = expectErrors();
  server = std::make_unique<PracticeServer>(PracticeServer::Options{.file = "players.json"});
  auto saved = [] { return parseJson(HXFileUtil::getFileContent("players.json").value_or("")); };
  EXPECT_EQ(account("register", "a%FF", table({{"password", "secret"}}))["code"], 0);
  EXPECT_EQ(account("register", "anna", table({{"password", "secret"}}))["code"], 1);
  EXPECT_EQ(saved()["accounts"].table().count(), 1);
  enter("anna");
  EXPECT_EQ(saved()["roles"].table().count(), 1);

  setRoomOnDisk(false);
  askInVain(PLAYER_UnlockPack, table({{"nUnlockCount", 1}}));
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(PracticeServerTest, WithoutRoomOnTheDiskNothingIsPaidAndNoVictoryIsLost) {
  expectErrors();
  Table& role = enterKept("anna");
  role.set("nPlayerLevel", 18);
  role.set("nPlayerTickets", 1000);
  const auto unlock = table({{"nUnlockCount", 1}}), heartbeat = table({{"nCode", 0}});
  const auto line = table({{"nChannel", ChatProcess::World},
                           {"sPlayerName", ""},
                           {"sMessage", "heard by all"},
                           {"nMessageType", ChatProcess::Text}});
  const auto victory = Replies::complete(*ProtocolCToS::get(TREASURE_PassMine),
                                         {table({{"nPointsId", 101}, {"nHp", 5}}).get()}, nullptr);
  const auto saved = [](const char* member) {
    return parseJson(HXFileUtil::getFileContent("players.json").value_or(""))["roles"][1][member];
  };
  ask(TREASURE_BeginMine, table({{"nPointsId", 101}, {"nPointsType", 9}, {"sUpdateTime", ""}}));
  const double gold = role["nPlayerGold"].number();

  const Value number =
      ask(PURCHASE_GetOrderNum, table({{"nChargePointId", 1}, {"nChannel", 0}})).fields->get("sOrderNum");
  const auto order = table({{"sOrderNum", number},
                            {"nChannelId", 0},
                            {"nPlayerId", role["nPlayerId"]},
                            {"sKey", PracticeSDK::issueKey(number.text(), 1)},
                            {"nProductId", 1}});

  setRoomOnDisk(false);
  for (const auto& [request, fields] :
       {std::pair(PLAYER_UnlockPack, unlock), {PURCHASE_CheckProductInfo, order}})
    EXPECT_EQ(askInVain(request, fields), "服务器暂时无法保存，请稍后再试");
  EXPECT_EQ(role["nPlayerTickets"], 1000);
  EXPECT_EQ(ask(SYSTEM_ShakeHands, heartbeat).message, SYSTEM_ShakeHands);
  EXPECT_EQ(ask(TREASURE_PassMine, victory).message, TREASURE_PassMineOk);
  EXPECT_EQ(ask(CHAT_SendMessage, line).message, CHAT_ReceiveMessage);
  askInVain(PLAYER_UnlockPack, unlock);
  EXPECT_GT(role["nPlayerGold"].number(), gold);
  EXPECT_EQ(saved("nPlayerGold"), gold);

  setRoomOnDisk(true);
  ask(SYSTEM_ShakeHands, heartbeat);
  EXPECT_EQ(saved("nPlayerGold"), role["nPlayerGold"]);
  ask(PLAYER_UnlockPack, unlock);
  EXPECT_LT(saved("nPlayerTickets").number(), 1000);
}

TEST_F(PracticeServerTest, ASkillThatIsLearntOnceThereIsRoomOnTheDiskIsTold) {
  expectErrors();
  Table& role = enterKept("anna");
  role.set("nPlayerLevel", 18);
  role.set("nPlayerGold", 100000);
  ask(SKILL_GetSkillAttribute);
  const auto learn = table({{"nSkillId", 103}, {"nLevel", 0}, {"bIsStudy", true}});
  setRoomOnDisk(false);
  askInVain(SKILL_UpSkill, learn);
  setRoomOnDisk(true);
  heard.clear();
  EXPECT_EQ(ask(SKILL_UpSkill, learn).message, SKILL_UpSkillOk);
  frames(5);
  EXPECT_EQ(std::ranges::count(heard, SKILL_GetSkillAttributeOk, &Heard::message), 1);
}

TEST_F(PracticeServerTest, AResultThatComesAgainIsPaidOnce) {
  enter("anna");
  Table& role = *server->memory().roleByName("anna", 1);
  role.set("nPlayerLevel", 18);
  const auto begin = table({{"nPointsId", 101}, {"nPointsType", 9}, {"sUpdateTime", ""}});
  const auto result = Replies::complete(*ProtocolCToS::get(TREASURE_PassMine),
                                        {table({{"nPointsId", 101}, {"nHp", 5}}).get()}, nullptr);
  auto answerTo = [&](MessageId request, const Ref<Table>& fields) {
    heard.clear();
    ask(request, fields);
    frames(5);
    std::string all;
    for (const Heard& one : heard) all += Util::serialize(one.fields);
    return all;
  };
  answerTo(TREASURE_BeginMine, begin);
  const std::string first = answerTo(TREASURE_PassMine, result);
  const double gold = role["nPlayerGold"].number();
  enter("anna");
  EXPECT_EQ(answerTo(TREASURE_PassMine, result), first);
  EXPECT_EQ(role["nPlayerGold"], gold);

  answerTo(TREASURE_BeginMine, begin);
  answerTo(TREASURE_PassMine, result);
  EXPECT_GT(role["nPlayerGold"].number(), gold);
}

TEST_F(PracticeServerTest, NoCountIsBelowOne) {
  enter("anna");
  const Value item = server->memory().roleByName("anna", 1)->get("bag")[1];
  askInVain(PLAYER_SaleItem,
            table({{"nPlayerItemId", item["playerItemId"]}, {"nItemId", item["id"]}, {"nSaleNum", INT_MIN}}));
}

TEST_F(PracticeServerTest, SilentConnectionsAndHugeBodiesHoldUpNobody) {
  const std::vector<int> silent = openHttp(10);
  EXPECT_TRUE(get("/update"));

  const int poster = silent.back();
  const std::string_view post = "POST / HTTP/1.1\r\nHost: here\r\nContent-Length: 9000000000\r\n\r\n";
  ::send(poster, post.data(), post.size(), MSG_NOSIGNAL);
  std::string status(12, ' ');
  ::recv(poster, status.data(), status.size(), MSG_WAITALL);
  EXPECT_EQ(status, "HTTP/1.1 405");

  const std::string endless(1 << 20, 'x');
  int megabytes = 0;
  while (megabytes < 64 && ::send(silent.front(), endless.data(), endless.size(), MSG_NOSIGNAL) > 0)
    ++megabytes;
  EXPECT_LT(megabytes, 64);
  for (int one : silent) ::close(one);
}

TEST_F(PracticeServerTest, WhoeverSendsAByteNowAndThenHoldsUpNobodyAndIsCutOff) {
  const std::vector<int> slow = openHttp(40);
  const auto drip = [&] {
    return std::ranges::all_of(slow, [](int one) { return ::send(one, "G", 1, MSG_NOSIGNAL) == 1; });
  };
  EXPECT_TRUE(drip());
  EXPECT_TRUE(get("/update"));
  constexpr int patience = 1000;
  int bytes = 1;
  for (; bytes < patience && drip(); ++bytes) {
    frame(0.001);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  }
  EXPECT_LT(bytes, patience);
  for (int one : slow) ::close(one);
}

TEST_F(PracticeServerTest, TheGameGoesOnWhilePasswordsAreGuessed) {
  server->accounts().signIn("anna", "secret");
  server->admit("bert");
  connect();
  const std::string guess =
      "GET " + accountPath("login", "anna", table({{"password", "guess"}})) + " HTTP/1.0\r\n\r\n";
  const std::vector<int> guesses = openHttp(10);
  for (int one : guesses) ::send(one, guess.data(), guess.size(), MSG_NOSIGNAL);
  const auto answered = [&] {
    char reply;
    return std::ranges::count_if(
        guesses, [&](int one) { return ::recv(one, &reply, 1, MSG_PEEK | MSG_DONTWAIT) > 0; });
  };
  runUntil([&] { return answered() > 0; });
  ask(PLAYER_GetPlayerInfo);
  EXPECT_LT(answered(), 10) << "the game has waited for all of them";
  for (int one : guesses) ::close(one);
}

TEST_F(PracticeServerTest, OthersAreLedToTheAddressUnderWhichTheyHaveFoundIt) {
  server = std::make_unique<PracticeServer>(PracticeServer::Options{.isOpenToOthers = true});
  const std::string port = std::to_string(server->httpPort());
  const auto directory = [&](const std::string& host) {
    return parseJson(server->get("http://" + host + ":" + port + "/?appId=zorquel").value_or("null"));
  };
  EXPECT_EQ(directory("192.168.1.20")[1][2]["address"], "192.168.1.20");
  EXPECT_EQ(directory("anna.local")[2]["noticeUrl"], "http://anna.local:" + port + "/notice");
  EXPECT_EQ(parseJson(get("/").value_or("null"))[1][1]["address"], "127.0.0.1");
}

TEST_F(PracticeServerTest, TakenPortsAreReplaced) {
  PracticeServer second({.httpPort = server->httpPort(), .gamePort = server->gamePort()});
  EXPECT_NE(second.httpPort(), server->httpPort());
  EXPECT_NE(second.gamePort(), server->gamePort());
}

}  // namespace
