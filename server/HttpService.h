// HTTP for the clients. Each request is answered on a thread of its own. What concerns the rest of the server
// it leaves to pump(), so that all of that is done on one thread.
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
    std::map<std::string, std::string> query = {};
    std::string host = {};  // with its port, as the client has reached it

    /// Gives a parameter of the query; "" when it is missing.
    std::string given(const std::string& name) const;
    /// Reads what a GET of this address asks for.
    static Request of(std::string_view address);
  };
  /// Gives the reply's text, or none when the address leads nowhere. Several requests are answered at once.
  using Answer = std::function<std::optional<std::string>(const Request& request)>;

  /// Listens on a port, or on a free one when this is taken or 0: on the loopback address, or on all.
  HttpService(int port, bool onAllAddresses, Answer answer);
  ~HttpService();

  int port() const { return port_; }
  /// Does what the requests leave to the server's thread.
  void pump();

  // These are called while a request is answered, and come back once the work is done. When the service ends,
  // it isn't done any more.

  /// Leaves work to pump().
  void inPump(const std::function<void()>& work);
  /// Does work that takes long while pump() goes on, for two requests at once. Others wait their turn.
  void besidePump(const std::function<void()>& work);

 private:
  struct Threads;
  int port_ = 0;
  std::unique_ptr<Threads> threads_;
};
