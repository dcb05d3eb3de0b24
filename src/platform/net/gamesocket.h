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
  /// Gives the bytes that wait to be sent. What is appended leaves with the next flush, or as soon as the
  /// peer can take it.
  std::string& out() { return out_; }
  void flush();
  /// Takes in what came. Tells whether anything did. A peer that never stops leaves time for the rest of the
  /// frame: after so many bytes it is enough.
  bool receive(size_t enough = Packet::maxSize);
  /// Takes the next message that came.
  std::optional<Packet::Message> next() { return in_.next(); }
  /// Tells whether the peer has gone or sends nonsense. Messages that came before may still wait.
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

  /// Sets what is called with each message that comes. One without a format comes undecoded, without a
  /// record.
  void setReceiver(FormatLookup formatOf, void (*receive)(MessageId message, const Ref<Table>& record));
  /// Starts a connection. Later either `connected` or `failed` is called, and `lost` when the open connection
  /// ends.
  void connect(std::string_view address, int port, Callback connected, Callback failed, Callback lost);
  /// Closes the connection without calling `lost`.
  void closeSocket();
  /// Sends and receives what is due. It is called in every frame.
  void breath();
  /// Sets after how long a silence an open connection counts as lost. Only the time counts in which the
  /// program runs.
  void setTimeoutSecond(int seconds) { silenceSeconds_ = seconds; }
  /// Sends packets written by Packet::write. Without a connection it does nothing.
  void send(std::string_view packets);

 private:
  struct Addresses;
  enum class State { Closed, Connecting, Open };

  bool isOver(int64_t start, int seconds) const;
  void tryConnect();
  void receive();
  void end(const Callback& report);

  State state_ = State::Closed;
  int attempt_ = 0;  // changes whenever a connection starts or is closed
  bool justStarted_ = false, breathing_ = false;
  int silenceSeconds_ = 45;
  // In microseconds; the last two are of the clock `awake_`, which goes on while the program runs.
  int64_t lastBreath_ = 0, awake_ = 0, lastHeard_ = 0, lastMessage_ = 0;
  std::shared_ptr<Addresses> addresses_;  // shared with the look-up while it runs
  PacketStream stream_;
  Callback connected_, failed_, lost_;
  FormatLookup formatOf_ = nullptr;
  void (*receive_)(MessageId message, const Ref<Table>& record) = nullptr;
};

/// The server's end of all connections. Everything happens inside pump(), so that a test can run it beside
/// the client. Whoever sends what can't be read or is too long, or doesn't take his replies, loses his
/// connection. Whoever sends without end waits himself, and not the others.
class PacketServer {
 public:
  /// Listens on a port (0: a free one) of this machine's loopback address, or of all its addresses.
  PacketServer(FormatLookup requests, FormatLookup replies, int port = 0, bool onAllAddresses = false);
  ~PacketServer();
  PacketServer(const PacketServer&) = delete;
  PacketServer& operator=(const PacketServer&) = delete;

  int port() const { return port_; }
  std::function<void(int client, MessageId message, const Ref<Table>& fields)> onMessage;
  std::function<void(int client)> onLeave;
  void pump();

  /// Sends a message. For a client that has gone it does nothing.
  void send(int client, MessageId message, const Table& fields);
  /// Sends bytes as they are. Tests damage packets with it.
  void sendBytes(int client, std::string_view bytes);
  void cut(int client);
  /// Sets how many bytes the fields of a message may have.
  void setLongest(size_t bytes) { longest_ = bytes; }
  /// Makes replies leave so many seconds late from now on.
  void setDelay(double seconds) { delay_ = seconds; }
  /// Tells whether a message to the client is still to leave.
  bool isSendingTo(int client) const;
  std::vector<int> clients() const;

 private:
  struct Client : PacketStream {
    using PacketStream::PacketStream;
    bool isBehind = false;  // messages of his still wait here, for which his last turn was too short
  };
  struct Late {
    int64_t due;
    int client;
    std::string bytes;
  };
  void accept();
  void receive(int client);
  /// Hands the client's messages over until one can't be read or his turn is over; tells whether all could.
  bool handleMessages(int client);

  FormatLookup requests_, replies_;
  int listener_ = -1, port_ = 0, lastClient_ = 0;
  std::map<int, Client> clients_;
  std::vector<Late> late_;
  double delay_ = 0;
  size_t longest_ = Packet::maxSize;
  int64_t turn_ = 0;  // how long each may keep the others waiting; those who are behind share it
};
