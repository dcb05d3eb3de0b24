#include "server/HttpService.h"

#include <httplib.h>
#include <poll.h>

#include <atomic>
#include <chrono>
#include <future>
#include <mutex>
#include <thread>
#include <utility>

#include "core/error.h"

namespace {
/// Work that a request's thread waits for.
struct Waiting {
  const std::function<void()>& work;
  std::promise<void> done;
};

/// Reads each request's head itself, up to a limit: the library would take a line of any length.
class BoundedServer : public httplib::Server {
  bool process_and_close_socket(socket_t socket) override {
    const std::string head = readHead(socket);
    httplib::detail::BufferStream stream;  // the reply is written behind the request
    stream.write(head.data(), head.size());
    bool isClosed = false;
    const bool isAnswered = !head.empty() && process_request(stream, true, isClosed, nullptr);
    const std::string_view reply = std::string_view(stream.get_buffer()).substr(head.size());
    send(socket, reply.data(), reply.size(), MSG_NOSIGNAL);
    shutdown(socket, SHUT_RDWR);
    close(socket);
    return isAnswered;
  }

  /// Empty when it is too long, comes too slowly or doesn't end.
  static std::string readHead(socket_t socket) {
    using namespace std::chrono;
    constexpr size_t longest = 32768;
    const auto deadline = steady_clock::now() + seconds(2);
    std::string head(longest, 0);
    for (size_t size = 0; size < longest;) {
      pollfd coming{socket, POLLIN, 0};
      const auto left = duration_cast<milliseconds>(deadline - steady_clock::now()).count();
      if (left <= 0 || poll(&coming, 1, static_cast<int>(left)) <= 0) break;
      const ssize_t count = recv(socket, head.data() + size, longest - size, 0);
      if (count <= 0) break;
      size += count;
      if (const size_t end = head.find("\r\n\r\n"); end != head.npos) return head.substr(0, end + 4);
    }
    return {};
  }
};
}  // namespace

struct HttpService::Threads {
  BoundedServer server;
  std::thread listening;
  std::mutex lock, lanes[2];  // for work beside pump()
  std::atomic<unsigned> nextLane = 0;
  std::vector<Waiting> waiting;
  std::atomic<bool> closed = false;

  std::vector<Waiting> take() {
    std::lock_guard guard(lock);
    return std::exchange(waiting, {});
  }
};

std::string HttpService::Request::given(const std::string& name) const {
  const auto found = query.find(name);
  return found == query.end() ? "" : found->second;
}

HttpService::Request HttpService::Request::of(std::string_view address) {
  const size_t host = address.find("://") + 3;
  const size_t path = std::min(address.find('/', host), address.find('?', host));
  const size_t query = std::min(address.find('?', host), address.size());
  Request request;
  request.host = address.substr(host, std::min(path, address.size()) - host);
  request.path = path < query ? address.substr(path, query - path) : "/";
  httplib::Params parameters;
  httplib::detail::parse_query_text(std::string(address.substr(std::min(query + 1, address.size()))),
                                    parameters);
  request.query.insert(parameters.begin(), parameters.end());
  return request;
}

HttpService::HttpService(int port, bool onAllAddresses, Answer answer)
    : threads_(std::make_unique<Threads>()) {
  httplib::Server& server = threads_->server;
  // A connection holds a thread for as long as it dawdles.
  server.new_task_queue = [] { return new httplib::ThreadPool(32); };
  // Before any body is read: no request has one.
  server.set_pre_routing_handler([](const httplib::Request& asked, httplib::Response& reply) {
    if (asked.method == "GET") return httplib::Server::HandlerResponse::Unhandled;
    reply.status = 405;
    return httplib::Server::HandlerResponse::Handled;
  });
  // Two servers must not share a port, as the library's own options would let them.
  server.set_socket_options([](socket_t socket) {
    int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  });
  server.Get(".*", [answer = std::move(answer)](const httplib::Request& asked, httplib::Response& reply) {
    Request request{.path = asked.path, .host = asked.get_header_value("Host")};
    request.query.insert(asked.params.begin(), asked.params.end());
    if (const auto text = answer(request))
      reply.set_content(*text, "text/plain; charset=utf-8");
    else
      reply.status = 404;
  });
  const char* address = onAllAddresses ? "0.0.0.0" : "127.0.0.1";
  port_ = port && server.bind_to_port(address, port) ? port : server.bind_to_any_port(address);
  check(port_ > 0, "no port is free for HTTP");
  threads_->listening = std::thread([&server] { server.listen_after_bind(); });
}

HttpService::~HttpService() {
  threads_->closed = true;
  for (Waiting& entry : threads_->take()) entry.done.set_value();
  while (!threads_->server.is_running()) std::this_thread::yield();  // a stop before the start would be lost
  threads_->server.stop();
  threads_->listening.join();
}

void HttpService::pump() {
  for (Waiting& entry : threads_->take()) {
    guarded(entry.work);
    entry.done.set_value();
  }
}

void HttpService::inPump(const std::function<void()>& work) {
  Waiting entry{work, {}};
  std::future<void> done = entry.done.get_future();
  {
    std::lock_guard guard(threads_->lock);
    if (threads_->closed) return;
    threads_->waiting.push_back(std::move(entry));
  }
  done.get();
}

void HttpService::besidePump(const std::function<void()>& work) {
  std::lock_guard guard(threads_->lanes[threads_->nextLane++ % std::size(threads_->lanes)]);
  if (!threads_->closed) work();
}
