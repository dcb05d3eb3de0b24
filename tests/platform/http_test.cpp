#include "platform/net/http.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <sstream>
#include <thread>

#include "platform/io/files.h"
#include "platform/ui/director.h"
#include "tests/support/await.h"

namespace {
struct Result {
  int calls = 0, task = 0, status = 0;
  std::string text;
  bool failed = false;
};

/// Keeps what a request's callback was given.
Callback into(Result& result) {
  return callback([&result](int task, const std::string& text, int status, bool failed) {
    result = {result.calls + 1, task, status, text, failed};
  });
}

/// Takes connections on a free port.
struct Listener {
  Listener() {
    sockaddr_in own{};
    socklen_t size = sizeof own;
    ::listen(socket, 10);
    ::getsockname(socket, reinterpret_cast<sockaddr*>(&own), &size);
    port = ntohs(own.sin_port);
  }
  ~Listener() { ::close(socket); }

  int socket = ::socket(AF_INET, SOCK_STREAM, 0), port = 0;
};

/// A server that knows a few addresses, and frames that run until something has come about.
class Http : public testing::Test {
 protected:
  void SetUp() override {
    serving = std::thread([this] {
      for (int client; (client = ::accept(listener.socket, nullptr, nullptr)) >= 0; ::close(client)) {
        char head[4096];
        std::istringstream request(
            std::string(head, std::max<ssize_t>(::recv(client, head, sizeof head, 0), 0)));
        std::string method, path;
        request >> method >> path;
        const std::string reply = "HTTP/1.0 " + replyTo(path);
        ::send(client, reply.data(), reply.size(), MSG_NOSIGNAL);
      }
    });
  }
  void TearDown() override {
    ::shutdown(listener.socket, SHUT_RDWR);
    serving.join();
  }

  static std::string replyTo(const std::string& path) {
    const std::string good = "200 OK\r\n\r\n";
    if (path.starts_with("/hello")) return good + "hello " + path.substr(path.find('=') + 1);
    if (path == "/huge") return good + std::string(40 << 20, 'x');
    if (path == "/away") return "302 Found\r\nLocation: /hello?name=you\r\n\r\n";
    if (path == "/file") return "302 Found\r\nLocation: file:///etc/hostname\r\n\r\n";
    if (path != "/slow") return "404 Not Found\r\n\r\n";
    std::this_thread::sleep_for(std::chrono::milliseconds(600));
    return good + "late";
  }
  std::string address(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(listener.port) + path;
  }
  template <class Condition>
  static void runUntil(Condition met) {
    await(met, [] { Director::frame(0.002); });
  }
  Result get(const std::string& where) {
    Result result;
    int task = HttpTask::get(where, into(result));
    EXPECT_EQ(result.calls, 0);
    runUntil([&] { return result.calls > 0; });
    EXPECT_EQ(result.task, task);
    return result;
  }

  Listener listener;
  std::thread serving;
};
}  // namespace

TEST_F(Http, RepliesArriveBetweenFrames) {
  Result one, two;
  HttpTask::get(address("/hello?name=one"), into(one));
  HttpTask::get(address("/away"), into(two));
  runUntil([&] { return one.calls && two.calls; });
  EXPECT_EQ(one.text, "hello one");
  EXPECT_FALSE(one.failed);
  EXPECT_EQ(two.text, "hello you");
}

TEST_F(Http, FailuresAreReportedOnce) {
  EXPECT_EQ(get(address("/none")).status, 404);
  HttpTask::setTimeout(0.2);
  for (const std::string& where :
       {address("/none"), address("/file"), address("/slow"), std::string("http://127.0.0.1:1/"),
        std::string("file:///etc/hostname"), std::string("nonsense")}) {
    Result result = get(where);
    EXPECT_TRUE(result.failed) << where;
    EXPECT_EQ(result.calls, 1) << where;
    EXPECT_EQ(result.text, "") << where;
  }
  HttpTask::setTimeout(15);
  EXPECT_TRUE(get(address("/huge")).failed);
}

TEST_F(Http, DownloadsGoToTheWritableDirectory) {
  int good = 0, bad = 0;
  auto count = callback([&](bool failed) { ++(failed ? bad : good); });
  HttpTask::download(address("/hello?name=file"), "icon.png", count);
  HttpTask::download(address("/none"), "none.png", count);
  HttpTask::download(address("/hello"), "../icon.png", count);
  runUntil([&] { return good + bad == 3; });
  EXPECT_EQ(good, 1);
  EXPECT_EQ(HXFileUtil::getFileContent("icon.png"), "hello file");
  EXPECT_FALSE(HXFileUtil::isFileExist("none.png"));
}

TEST_F(Http, NobodyIsCalledWhoseOwnerIsGone) {
  auto owner = make<Object>();
  bool called = false;
  HttpTask::get(address("/hello"), callback(owner.get(), [&] { called = true; }));
  owner = nullptr;
  Result other = get(address("/hello"));
  EXPECT_EQ(other.calls, 1);
  EXPECT_FALSE(called);
}

TEST(HttpEnd, TheProgramEndsWhileARequestHangs) {
  const Listener silent;
  auto start = std::chrono::steady_clock::now();
  EXPECT_EXIT(
      {
        HttpTask::get("http://127.0.0.1:" + std::to_string(silent.port), Callback());
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        std::exit(0);
      },
      testing::ExitedWithCode(0), "");
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST(HttpScript, AnswersInPlaceOfTheNetwork) {
  std::vector<std::string> asked;
  HttpTask::setScript(callback([&](const std::string& address) {
    asked.push_back(address);
    return address.ends_with("good") ? Value("reply") : nil;
  }));
  Result good, bad;
  HttpTask::get("http://server/good", into(good));
  HttpTask::get("http://server/bad", into(bad));
  HttpTask::send("http://server/event");
  EXPECT_EQ(good.calls, 0);
  Director::frame(0.1);
  EXPECT_EQ(good.text, "reply");
  EXPECT_FALSE(good.failed);
  EXPECT_TRUE(bad.failed);
  EXPECT_EQ(asked.size(), 3u);
}
