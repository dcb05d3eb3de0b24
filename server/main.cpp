// The practice server as a program of its own.
#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/resource.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string_view>
#include <thread>

#include "core/error.h"
#include "platform/device/utility.h"
#include "platform/io/files.h"
#include "platform/io/scratchfolder.h"
#include "platform/io/settings.h"
#include "server/HeadStart.h"
#include "server/LocalData.h"
#include "server/PracticeServer.h"
#include "server/Testers.h"

namespace {

constexpr const char* help =
    R"(Plays the game's servers, for games on this machine. It prints how a game joins.

  --network      games on other machines can join, too
  --port N       HTTP port instead of the one in data/settings.json
  --data FOLDER  keeps accounts and roles there instead of in "save"
  --level N      new roles start at that level, past their first battle
  --stage 1001   new roles have come so far
  --tester NAME  only marks the roles of that name, in that folder, as testers
  --ship-tables  only makes the copies of the tables that ship with the game, in that folder
  --help         prints this

A port that is taken is replaced by a free one.
)";

constexpr const char* playersFile = "players.json";

volatile std::sig_atomic_t stopped = 0;

/// The addresses under which other machines can reach this one.
std::vector<std::string> ownAddresses() {
  std::vector<std::string> addresses;
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return addresses;
  for (const ifaddrs* one = all; one; one = one->ifa_next) {
    char text[INET_ADDRSTRLEN];
    if (!one->ifa_addr || one->ifa_addr->sa_family != AF_INET || (one->ifa_flags & IFF_LOOPBACK)) continue;
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(one->ifa_addr)->sin_addr, text, sizeof text);
    addresses.emplace_back(text);
  }
  freeifaddrs(all);
  return addresses;
}

void tellHowToJoin(const PracticeServer& server, bool isOpenToOthers) {
  std::printf("listening on HTTP %d, game %d, %s\n", server.httpPort(), server.gamePort(),
              isOpenToOthers ? "on all addresses" : "for this machine only");
  std::vector<std::string> addresses = {"127.0.0.1"};
  if (isOpenToOthers) std::ranges::copy(ownAddresses(), std::back_inserter(addresses));
  for (const std::string& address : addresses)
    std::printf("to join: ./run --server %s:%d\n", address.c_str(), server.httpPort());
  std::fflush(stdout);
}

/// Each connection counts as an open file. However many somebody opens, the others' can be taken, and the
/// players saved.
void allowManyConnections() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

int run(int port, const std::string& folder, const HeadStart& headStart, bool isOpenToOthers) {
  std::filesystem::create_directories(folder);
  KEngine::setPaths(std::filesystem::absolute(folder).string() + "/", GAME_DATA);
  PoktaCmUtil::setEncryptKey(Settings::secret("m_sProtocolKey"));
  PoktaCmUtil::setEncryptProtocol(true);

  allowManyConnections();
  if (!port) port = Settings::get("practiceHttpPort").integerOr(0);
  PracticeServer server({.httpPort = port,
                         .gamePort = Settings::get("practiceGamePort").integerOr(0),
                         .file = playersFile,
                         .keepsRequests = false,
                         .isOpenToOthers = isOpenToOthers});
  server.memory().newRoles = headStart.role();
  if (port && server.httpPort() != port) std::printf("port %d is taken\n", port);
  tellHowToJoin(server, isOpenToOthers);
  while (!stopped) {
    server.pump();
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  return 0;
}

int markTester(std::string_view name, const std::string& folder) {
  KEngine::setPaths(std::filesystem::absolute(folder).string() + "/", GAME_DATA);
  Memory memory(playersFile);
  int marked = 0;
  for (const Value& role : memory.roles().items()) {
    if (role["sPlayerName"] != name) continue;
    Testers::mark(role.table());
    ++marked;
  }
  check(marked > 0, "there is no role of that name");
  memory.save();
  return 0;
}

/// From data/tables to LocalData in that folder. The build does this.
int shipTables(const std::filesystem::path& folder) {
  const ScratchFolder device;
  std::filesystem::create_directories(folder);
  KEngine::setPaths(device.path, GAME_DATA);
  LocalData::write(LocalData::make(), folder.string());
  LocalData::writeLevels(folder.string());
  return 0;
}

}  // namespace

int main(int argc, char** argv) {
  int port = 0;
  bool tablesOnly = false, isOpenToOthers = false;
  HeadStart headStart;
  std::string folder = "save", tester;
  for (int i = 1; i < argc; ++i) {
    const std::string_view option = argv[i];
    const char* value = i + 1 < argc ? argv[i + 1] : nullptr;
    const Value number = Value(value ? value : "").toNumber();
    if (option == "--port" && (port = number.integerOr(0)) > 0 && port < 65536) {
      ++i;
    } else if (option == "--data" && value) {
      folder = value;
      ++i;
    } else if (option == "--tester" && value) {
      tester = value;
      ++i;
    } else if ((option == "--level" || option == "--stage") && number.isNumber()) {
      (option == "--level" ? headStart.level : headStart.stage) = number.integer();
      ++i;
    } else if (option == "--network") {
      isOpenToOthers = true;
    } else if (option == "--ship-tables") {
      tablesOnly = true;
    } else {
      const bool asked = option == "--help";
      std::fputs(help, asked ? stdout : stderr);
      return asked ? 0 : 2;
    }
  }
  setErrorHook([](const std::string& text) { std::fprintf(stderr, "%s\n", text.c_str()); });
  std::signal(SIGINT, [](int) { stopped = 1; });
  std::signal(SIGTERM, [](int) { stopped = 1; });
  try {
    if (!tester.empty()) return markTester(tester, folder);
    return tablesOnly ? shipTables(std::filesystem::absolute(folder))
                      : run(port, folder, headStart, isOpenToOthers);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "error: %s\n", error.what());
    return 1;
  }
}
