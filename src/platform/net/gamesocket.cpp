#include "platform/net/gamesocket.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <thread>

#include "core/error.h"
#include "platform/device/clock.h"

namespace {

constexpr int connectSeconds = 15;
/// Heartbeats bring a message every few seconds. Bytes that make none for so long are nonsense, which would
/// swallow all that follows.
constexpr int messageSeconds = 90;

int newSocket(int family) {
  int socket = ::socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (socket < 0) return socket;
  int on = 1;
  ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  return socket;
}

/// Lets the system end connections whose peer hasn't confirmed anything for a minute: a phone whose battery
/// dies or that changes its network doesn't say so. One that sleeps still confirms what it gets.
void endWhenUnconfirmed(int socket) {
  constexpr int on = 1, quietSeconds = 20, secondsBetweenQuestions = 10, longestMilliseconds = 60'000;
  ::setsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
  ::setsockopt(socket, IPPROTO_TCP, TCP_KEEPIDLE, &quietSeconds, sizeof quietSeconds);
  ::setsockopt(socket, IPPROTO_TCP, TCP_KEEPINTVL, &secondsBetweenQuestions, sizeof secondsBetweenQuestions);
  ::setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &longestMilliseconds, sizeof longestMilliseconds);
}

bool wouldBlock() { return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR; }

}  // namespace

// ---- PacketStream

PacketStream::PacketStream(int socket, Packet::Splitter::Damage damage) : socket_(socket), in_(damage) {}

PacketStream::PacketStream(PacketStream&& o) noexcept
    : socket_(std::exchange(o.socket_, -1)),
      out_(std::move(o.out_)),
      in_(std::move(o.in_)),
      ended_(o.ended_) {}

PacketStream& PacketStream::operator=(PacketStream o) noexcept {
  std::swap(socket_, o.socket_);
  std::swap(out_, o.out_);
  std::swap(in_, o.in_);
  std::swap(ended_, o.ended_);
  return *this;
}

PacketStream::~PacketStream() {
  if (socket_ >= 0) ::close(socket_);
}

void PacketStream::flush() {
  size_t sent = 0;
  while (sent < out_.size()) {
    ssize_t n = ::send(socket_, out_.data() + sent, out_.size() - sent, MSG_NOSIGNAL);
    if (n < 0) {
      ended_ = ended_ || !wouldBlock();
      break;
    }
    sent += static_cast<size_t>(n);
  }
  out_.erase(0, sent);
}

void PacketStream::giveUp() {
  out_.clear();
  in_ = Packet::Splitter();
  ended_ = true;
}

bool PacketStream::receive(size_t enough) {
  char chunk[1 << 16];
  size_t received = 0;
  while (!ended_ && received < enough) {
    ssize_t n = ::recv(socket_, chunk, sizeof chunk, 0);
    if (n <= 0) {
      ended_ = ended_ || n == 0 || !wouldBlock();
      break;
    }
    in_.add({chunk, static_cast<size_t>(n)});
    received += static_cast<size_t>(n);
  }
  return received > 0;
}

// ---- KScpMutiRegSocket

/// Where a server can be reached. Names are looked up on a thread of their own, since that may take long.
struct KScpMutiRegSocket::Addresses {
  struct Address {
    sockaddr_storage address;
    socklen_t length;
  };
  std::vector<Address> left;  // not yet tried
  std::atomic<bool> known = false;

  /// Gives whether the host could be found out in this way.
  bool find(const std::string& host, const std::string& port, int flags) {
    addrinfo hints{}, *found = nullptr;
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = flags | AI_NUMERICSERV;
    if (::getaddrinfo(host.c_str(), port.c_str(), &hints, &found) != 0) return false;
    for (const addrinfo* a = found; a; a = a->ai_next) {
      Address& address = left.emplace_back();
      std::memcpy(&address.address, a->ai_addr, a->ai_addrlen);
      address.length = a->ai_addrlen;
    }
    ::freeaddrinfo(found);
    return true;
  }
};

KScpMutiRegSocket& KScpMutiRegSocket::getInstance() {
  static KScpMutiRegSocket socket;
  return socket;
}

void KScpMutiRegSocket::setReceiver(FormatLookup formatOf, void (*receive)(MessageId, const Ref<Table>&)) {
  formatOf_ = formatOf;
  receive_ = receive;
}

void KScpMutiRegSocket::connect(std::string_view address, int port, Callback connected, Callback failed,
                                Callback lost) {
  closeSocket();
  connected_ = std::move(connected);
  failed_ = std::move(failed);
  lost_ = std::move(lost);
  state_ = State::Connecting;
  justStarted_ = true;
  lastHeard_ = awake_;

  auto addresses = addresses_ = std::make_shared<Addresses>();
  std::string host(address), service = std::to_string(port);
  if (addresses->find(host, service, AI_NUMERICHOST)) {
    addresses->known = true;
  } else {
    std::thread([addresses, host, service] {
      addresses->find(host, service, 0);
      addresses->known = true;
    }).detach();
  }
}

void KScpMutiRegSocket::closeSocket() {
  ++attempt_;
  state_ = State::Closed;
  stream_ = {};
  addresses_ = nullptr;
}

bool KScpMutiRegSocket::isOver(int64_t start, int seconds) const {
  return awake_ - start >= seconds * 1'000'000ll;
}

void KScpMutiRegSocket::breath() {
  // Phones let the program stand still in the background, where nobody can hear the server.
  constexpr int64_t longestFrame = 1'000'000;
  const int64_t now = Clock::ticks();
  awake_ += std::min(now - std::exchange(lastBreath_, now), longestFrame);
  // Reports of an attempt come in the next frame at the earliest.
  if (std::exchange(justStarted_, false) || breathing_) return;
  breathing_ = true;
  if (state_ == State::Connecting)
    tryConnect();
  else if (state_ == State::Open)
    receive();
  breathing_ = false;
}

/// Goes through the server's addresses until one answers.
void KScpMutiRegSocket::tryConnect() {
  if (isOver(lastHeard_, connectSeconds)) return end(failed_);
  if (!addresses_->known) return;
  auto& left = addresses_->left;
  while (true) {
    if (stream_.socket() >= 0) {
      pollfd waiting{stream_.socket(), POLLOUT, 0};
      if (::poll(&waiting, 1, 0) <= 0) return;
      int error = 0;
      socklen_t size = sizeof error;
      ::getsockopt(stream_.socket(), SOL_SOCKET, SO_ERROR, &error, &size);
      if (!error) break;
      stream_ = {};
    }
    if (left.empty()) return end(failed_);
    Addresses::Address next = left.front();
    left.erase(left.begin());
    stream_ = PacketStream(newSocket(next.address.ss_family));
    auto* address = reinterpret_cast<const sockaddr*>(&next.address);
    if (::connect(stream_.socket(), address, next.length) != 0 && errno != EINPROGRESS) stream_ = {};
  }
  state_ = State::Open;
  lastHeard_ = lastMessage_ = awake_;
  guarded([call = connected_] { call(); });
}

/// Delivers what came. A handler may close the connection or start another one; then the rest is no longer
/// wanted.
void KScpMutiRegSocket::receive() {
  const int attempt = attempt_;
  stream_.flush();
  if (stream_.receive()) lastHeard_ = awake_;
  while (auto message = stream_.next()) {
    lastMessage_ = awake_;
    const MessageFormat* format = formatOf_(message->id);
    const Ref<Table> record = format ? Packet::read(*format, message->fields) : nullptr;
    if (format && !record)
      reportError("dropped a damaged " + format->name);
    else
      guarded([id = message->id] { return std::to_string(id.main) + "/" + std::to_string(id.sub); },
              [&] { receive_(message->id, record); });
    if (attempt != attempt_) return;
  }
  const bool isSilent = isOver(lastHeard_, silenceSeconds_) || isOver(lastMessage_, messageSeconds);
  if (stream_.ended() || isSilent) end(lost_);
}

void KScpMutiRegSocket::end(const Callback& report) {
  Callback call = report;
  closeSocket();
  guarded([&] { call(); });
}

void KScpMutiRegSocket::send(std::string_view packets) {
  if (state_ != State::Open) return;
  stream_.out().append(packets);
  stream_.flush();
}

// ---- PacketServer

PacketServer::PacketServer(FormatLookup requests, FormatLookup replies, int port, bool onAllAddresses)
    : requests_(requests), replies_(replies), listener_(newSocket(AF_INET)) {
  int on = 1;
  ::setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  endWhenUnconfirmed(listener_);  // accepted connections inherit it
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(port));
  address.sin_addr.s_addr = htonl(onAllAddresses ? INADDR_ANY : INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  auto* any = reinterpret_cast<sockaddr*>(&address);
  if (::bind(listener_, any, size) != 0 || ::listen(listener_, SOMAXCONN) != 0 ||
      ::getsockname(listener_, any, &size) != 0) {
    ::close(listener_);
    fail("can't listen on port " + std::to_string(port));
  }
  port_ = ntohs(address.sin_port);
}

PacketServer::~PacketServer() { ::close(listener_); }

std::vector<int> PacketServer::clients() const {
  std::vector<int> ids;
  for (const auto& [client, stream] : clients_) ids.push_back(client);
  return ids;
}

bool PacketServer::isSendingTo(int client) const {
  return std::ranges::any_of(late_, [&](const Late& late) { return late.client == client; });
}

void PacketServer::pump() {
  accept();
  constexpr int64_t all = 10'000;  // microseconds
  turn_ = all / (1 + std::ranges::count_if(clients_, [](const auto& at) { return at.second.isBehind; }));
  for (int client : clients()) receive(client);
  std::erase_if(late_, [&](const Late& late) {
    if (late.due > Clock::ticks()) return false;
    sendBytes(late.client, late.bytes);
    return true;
  });
}

void PacketServer::accept() {
  int socket;
  while ((socket = ::accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0)
    clients_.emplace(++lastClient_, Client(socket, Packet::Splitter::Damage::EndStream));
}

void PacketServer::receive(int client) {
  auto at = clients_.find(client);
  if (at == clients_.end()) return;
  at->second.flush();
  if (!at->second.isBehind) at->second.receive(longest_);
  const bool makesSense = handleMessages(client);
  at = clients_.find(client);
  if (at == clients_.end() || (makesSense && (at->second.isBehind || !at->second.ended()))) return;
  if (!makesSense) reportError("the server closed a connection that sent nonsense");
  clients_.erase(at);
  if (onLeave) onLeave(client);
}

bool PacketServer::handleMessages(int client) {
  const int64_t start = Clock::ticks();
  for (auto at = clients_.find(client); at != clients_.end(); at = clients_.find(client)) {
    at->second.isBehind = Clock::ticks() - start > turn_;
    if (at->second.isBehind) return true;
    const auto message = at->second.next();
    if (!message) return !at->second.isNonsense();
    if (message->fields.size() > longest_) {
      at->second.giveUp();
      return true;
    }
    const MessageFormat* format = requests_(message->id);
    const Ref<Table> fields = format ? Packet::read(*format, message->fields) : nullptr;
    if (!fields) return false;
    if (onMessage) guarded([&] { onMessage(client, format->id, fields); });
  }
  return true;  // a handler has ended the connection
}

void PacketServer::send(int client, MessageId message, const Table& fields) {
  const MessageFormat* format = replies_(message);
  check(format, "the server sends no " + std::to_string(message.main) + "/" + std::to_string(message.sub));
  std::string packet;
  Packet::write(packet, *format, fields);
  if (delay_ > 0)
    late_.push_back({Clock::ticks() + static_cast<int64_t>(delay_ * 1e6), client, std::move(packet)});
  else
    sendBytes(client, packet);
}

void PacketServer::sendBytes(int client, std::string_view bytes) {
  auto at = clients_.find(client);
  if (at == clients_.end()) return;
  constexpr size_t mostUnread = 2 * Packet::maxSize;
  at->second.out().append(bytes);
  at->second.flush();
  if (at->second.out().size() > mostUnread) at->second.giveUp();  // the next pump closes the connection
}

void PacketServer::cut(int client) { clients_.erase(client); }
