#include "server/HttpService.h"

#include <arpa/inet.h>
#include <microhttpd.h>

#include <atomic>
#include <charconv>
#include <chrono>
#include <future>
#include <mutex>
#include <utility>

#include "core/cut.h"
#include "core/error.h"

using std::chrono::steady_clock;

namespace {
/// Work that a request's thread waits for.
struct Waiting {
  const std::function<void()>& work;
  std::promise<void> done;
};

/// Reads "%2F" as "/" and "+" as a blank.
std::string decoded(std::string_view text) {
  std::string plain;
  while (!text.empty()) {
    const char* digits = text.data() + 1;
    unsigned char code = 0;
    const bool isCoded =
        text[0] == '%' && text.size() > 2 && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2;
    plain += isCoded ? static_cast<char>(code) : text[0] == '+' ? ' ' : text[0];
    text.remove_prefix(isCoded ? 3 : 1);
  }
  return plain;
}

MHD_Result reply(MHD_Connection* connection, unsigned status, const std::string& text = "") {
  MHD_Response* response =
      MHD_create_response_from_buffer(text.size(), const_cast<char*>(text.data()), MHD_RESPMEM_MUST_COPY);
  MHD_add_response_header(response, "Content-Type", "text/plain; charset=utf-8");
  const MHD_Result result = MHD_queue_response(connection, status, response);
  MHD_destroy_response(response);
  return result;
}

/// Keeps the address of a request as it was sent.
void* keepAddress(void*, const char* address, MHD_Connection*) { return new std::string(address); }
void dropAddress(void*, MHD_Connection*, void** address, MHD_RequestTerminationCode) {
  delete static_cast<std::string*>(*address);
}

/// Is called once a request's head has come. A reply at that point also ends the connection, before any body
/// is read: no request has one.
MHD_Result serve(void* answer, MHD_Connection* connection, const char*, const char* method, const char*,
                 const char*, size_t*, void** address) {
  if (std::string_view(method) != "GET") return reply(connection, MHD_HTTP_METHOD_NOT_ALLOWED);
  const char* host = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, "Host");
  try {
    const auto request = HttpService::Request::of("http://" + std::string(host ? host : "") +
                                                  *static_cast<std::string*>(*address));
    const auto text = (*static_cast<HttpService::Answer*>(answer))(request);
    return text ? reply(connection, MHD_HTTP_OK, *text) : reply(connection, MHD_HTTP_NOT_FOUND);
  } catch (const std::exception&) {
    return reply(connection, MHD_HTTP_INTERNAL_SERVER_ERROR);
  }
}
}  // namespace

struct HttpService::Threads {
  static constexpr unsigned patience = 2;  // seconds, for a request to come and for each silence
  Answer answer;
  MHD_Daemon* daemon = nullptr;
  std::mutex lock, lanes[2];  // for work beside pump()
  std::atomic<unsigned> nextLane = 0;
  std::vector<Waiting> waiting;
  std::map<MHD_socket, steady_clock::time_point> opened;  // those still listened to
  std::atomic<bool> closed = false;

  std::vector<Waiting> take() {
    std::lock_guard guard(lock);
    return std::exchange(waiting, {});
  }

  /// Gives false when the port is taken. The library refuses heads of more than 32 KB by itself.
  bool listen(int port, bool onAllAddresses) {
    constexpr unsigned connections = 1000, fromOnePlace = 500;
    const in_addr from{htonl(onAllAddresses ? INADDR_ANY : INADDR_LOOPBACK)};
    const sockaddr_in address{AF_INET, htons(port), from, {}};
    daemon = MHD_start_daemon(
        MHD_USE_AUTO_INTERNAL_THREAD | MHD_USE_THREAD_PER_CONNECTION, 0, nullptr, nullptr, &serve, &answer,
        MHD_OPTION_SOCK_ADDR, &address, MHD_OPTION_CONNECTION_TIMEOUT, patience, MHD_OPTION_CONNECTION_LIMIT,
        connections, MHD_OPTION_PER_IP_CONNECTION_LIMIT, fromOnePlace, MHD_OPTION_NOTIFY_CONNECTION,
        &noteConnection, this, MHD_OPTION_URI_LOG_CALLBACK, &keepAddress, nullptr,
        MHD_OPTION_NOTIFY_COMPLETED, &dropAddress, nullptr, MHD_OPTION_END);
    return daemon != nullptr;
  }

  static void noteConnection(void* threads, MHD_Connection* connection, void**,
                             MHD_ConnectionNotificationCode change) {
    auto& self = *static_cast<Threads*>(threads);
    const MHD_socket socket =
        MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
    std::lock_guard guard(self.lock);
    if (change == MHD_CONNECTION_NOTIFY_STARTED)
      self.opened[socket] = steady_clock::now();
    else
      self.opened.erase(socket);
  }

  /// Listens no longer to those who should have asked by now: a byte now and then breaks the silence.
  void endSlowRequests() {
    const auto latest = steady_clock::now() - std::chrono::seconds(patience);
    std::lock_guard guard(lock);
    std::erase_if(opened, [latest](const auto& one) {
      return one.second < latest && shutdown(one.first, SHUT_RD) == 0;
    });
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
  for (std::string_view rest = address.substr(std::min(query + 1, address.size())); !rest.empty();) {
    std::string_view value = cut(rest, '&');
    const std::string_view name = cut(value, '=');
    request.query.emplace(decoded(name), decoded(value));
  }
  return request;
}

HttpService::HttpService(int port, bool onAllAddresses, Answer answer)
    : threads_(std::make_unique<Threads>()) {
  threads_->answer = std::move(answer);
  check((port && threads_->listen(port, onAllAddresses)) || threads_->listen(0, onAllAddresses),
        "no port is free for HTTP");
  port_ = MHD_get_daemon_info(threads_->daemon, MHD_DAEMON_INFO_BIND_PORT)->port;
}

HttpService::~HttpService() {
  threads_->closed = true;
  for (Waiting& entry : threads_->take()) entry.done.set_value();
  MHD_stop_daemon(threads_->daemon);
}

void HttpService::pump() {
  threads_->endSlowRequests();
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
