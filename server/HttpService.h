// HTTP for the clients. The library answers on threads of its own; they hand each request over to
// pump(), so that all of the server's work is done on one thread.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

class HttpService {
 public:
  struct Request {
    std::string path;
    std::map<std::string, std::string> query;
    std::string host = {};  // with its port, as the client has reached it

    /// Reads what a GET of this address asks for.
    static Request of(std::string_view address);
  };
  /// Gives the reply's text, or none when the address leads nowhere.
  using Answer = std::function<std::optional<std::string>(const Request& request)>;

  /// Listens on a port, or on a free one when this is taken or 0: on the loopback address, or on all.
  HttpService(int port, bool onAllAddresses, Answer answer);
  ~HttpService();

  int port() const { return port_; }
  /// Answers the requests that have come.
  void pump();

 private:
  struct Threads;
  Answer answer_;
  int port_ = 0;
  std::unique_ptr<Threads> threads_;
};
