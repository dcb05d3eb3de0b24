#include "server/HttpService.h"

#include <httplib.h>

#include <future>
#include <mutex>
#include <thread>
#include <utility>

#include "core/error.h"

namespace {
using Text = std::optional<std::string>;

struct Waiting {
  HttpService::Request request;
  std::promise<Text> reply;
};
}  // namespace

struct HttpService::Threads {
  httplib::Server server;
  std::thread listening;
  std::mutex lock;
  std::vector<Waiting> waiting;
  bool closed = false;

  /// Runs on a thread of the library until pump() has answered.
  Text ask(const httplib::Request& asked) {
    Waiting entry;
    entry.request.path = asked.path;
    entry.request.query.insert(asked.params.begin(), asked.params.end());
    std::future<Text> reply = entry.reply.get_future();
    {
      std::lock_guard guard(lock);
      if (closed) return {};
      waiting.push_back(std::move(entry));
    }
    return reply.get();
  }

  std::vector<Waiting> take(bool close) {
    std::lock_guard guard(lock);
    closed = close;
    return std::exchange(waiting, {});
  }
};

HttpService::Request HttpService::Request::of(std::string_view address) {
  const size_t host = address.find("://") + 3;
  const size_t path = std::min(address.find('/', host), address.find('?', host));
  const size_t query = std::min(address.find('?', host), address.size());
  Request request;
  request.path = path < query ? address.substr(path, query - path) : "/";
  httplib::Params parameters;
  httplib::detail::parse_query_text(std::string(address.substr(std::min(query + 1, address.size()))),
                                    parameters);
  request.query.insert(parameters.begin(), parameters.end());
  return request;
}

HttpService::HttpService(int port, Answer answer)
    : answer_(std::move(answer)), threads_(std::make_unique<Threads>()) {
  httplib::Server& server = threads_->server;
  // A connection holds a thread for as long as it dawdles.
  server.new_task_queue = [] { return new httplib::ThreadPool(32); };
  server.set_keep_alive_timeout(2);
  server.set_read_timeout(2);
  // Before any body is read: no request has one.
  server.set_pre_routing_handler([](const httplib::Request& asked, httplib::Response& reply) {
    if (asked.method == "GET") return httplib::Server::HandlerResponse::Unhandled;
    reply.status = 405;
    return httplib::Server::HandlerResponse::Handled;
  });
  server.set_keep_alive_max_count(1);
  // Two servers must not share a port, as the library's own options would let them.
  server.set_socket_options([](socket_t socket) {
    int on = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  });
  server.Get(".*", [threads = threads_.get()](const httplib::Request& asked, httplib::Response& reply) {
    if (Text text = threads->ask(asked))
      reply.set_content(*text, "text/plain; charset=utf-8");
    else
      reply.status = 404;
  });
  port_ = port && server.bind_to_port("127.0.0.1", port) ? port : server.bind_to_any_port("127.0.0.1");
  check(port_ > 0, "no port is free for HTTP");
  threads_->listening = std::thread([&server] { server.listen_after_bind(); });
}

HttpService::~HttpService() {
  for (Waiting& entry : threads_->take(true)) entry.reply.set_value({});
  while (!threads_->server.is_running()) std::this_thread::yield();  // a stop before the start would be lost
  threads_->server.stop();
  threads_->listening.join();
}

void HttpService::pump() {
  for (Waiting& entry : threads_->take(false)) {
    Text text;
    guarded([&] { text = answer_(entry.request); });
    entry.reply.set_value(std::move(text));
  }
}
