// The connection to the game server, and the server's end of it for the practice server and for tests.
#pragma once

#include <functional>
#include <map>
#include <memory>

#include "core/callback.h"
#include "platform/net/packet.h"

/// A connected socket that carries packets both ways without ever blocking.
class PacketStream {
 public:
  PacketStream() = default;
  explicit PacketStream(int socket, Packet::Splitter::Damage damage = {});
  PacketStream(PacketStream&& o) noexcept;
  PacketStream& operator=(PacketStream o) noexcept;
  ~PacketStream();

  int socket() const { return socket_; }
  /// What is appended here leaves with the next flush; what the peer can't take yet waits.
  std::string& out() { return out_; }
  void flush();
  /// Takes in what came. Gives whether anything did.
  bool receive();
  /// The next message that came.
  std::optional<Packet::Message> next() { return in_.next(); }
  /// The peer has gone or sends nonsense; messages that came before may still wait.
  bool ended() const { return ended_ || in_.broken(); }
  bool isNonsense() const { return in_.broken(); }
  /// Drops what still waits for the peer, and counts him as gone.
  void giveUp();

 private:
  int socket_ = -1;
  std::string out_;
  Packet::Splitter in_;
  bool ended_ = false;
};

/// The one game socket. All calls into the logic come from inside breath(); they may close the connection,
/// start another one and send.
class KScpMutiRegSocket {
 public:
  static KScpMutiRegSocket& getInstance();

  /// Gives each message to the receiver; one without a format comes undecoded, without a record.
  void setReceiver(FormatLookup formatOf, void (*receive)(MessageId message, const Ref<Table>& record));
  /// Later calls either connected or failed, and lost when an open connection ends.
  void connect(std::string_view address, int port, Callback connected, Callback failed, Callback lost);
  /// Calls nothing.
  void closeSocket();
  void breath();
  /// An open connection on which nothing came for so long is lost.
  void setTimeoutSecond(int seconds) { silenceSeconds_ = seconds; }
  /// Packets written by Packet::write. Does nothing without a connection.
  void send(std::string_view packets);

 private:
  struct Addresses;
  enum class State { Closed, Connecting, Open };

  void tryConnect();
  void receive();
  void end(const Callback& report);

  State state_ = State::Closed;
  int attempt_ = 0;  // changes whenever a connection starts or is closed
  bool justStarted_ = false, breathing_ = false;
  int silenceSeconds_ = 45;
  int64_t lastHeard_ = 0, lastMessage_ = 0;
  std::shared_ptr<Addresses> addresses_;  // shared with the look-up while it runs
  PacketStream stream_;
  Callback connected_, failed_, lost_;
  FormatLookup formatOf_ = nullptr;
  void (*receive_)(MessageId message, const Ref<Table>& record) = nullptr;
};

/// Everything happens inside pump(), so that a test can run it beside the client. Whoever sends what can't be
/// read, or doesn't take his replies, loses his connection.
class PacketServer {
 public:
  /// Port 0 takes a free one. It listens on this machine's loopback address, or on all addresses.
  PacketServer(FormatLookup requests, FormatLookup replies, int port = 0, bool onAllAddresses = false);
  ~PacketServer();
  PacketServer(const PacketServer&) = delete;
  PacketServer& operator=(const PacketServer&) = delete;

  int port() const { return port_; }
  std::function<void(int client, MessageId message, const Ref<Table>& fields)> onMessage;
  std::function<void(int client)> onLeave;
  void pump();

  /// Harmless for a client that has gone.
  void send(int client, MessageId message, const Table& fields);
  /// Any bytes, for tests of damaged packets.
  void sendBytes(int client, std::string_view bytes);
  void cut(int client);
  /// From now on replies leave so many seconds late.
  void setDelay(double seconds) { delay_ = seconds; }
  /// Whether a message to the client is still to leave.
  bool isSendingTo(int client) const;
  std::vector<int> clients() const;

 private:
  struct Late {
    int64_t due;
    int client;
    std::string bytes;
  };
  void accept();
  void receive(int client);
  /// Hands the client's messages over until one can't be read; tells whether all could.
  bool handleMessages(int client);

  FormatLookup requests_, replies_;
  int listener_ = -1, port_ = 0, lastClient_ = 0;
  std::map<int, PacketStream> clients_;
  std::vector<Late> late_;
  double delay_ = 0;
};
