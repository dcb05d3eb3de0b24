// What the connection asks of windows and of the login flow, which install themselves here.
#pragma once

#include <functional>
#include <string>

#include "core/value.h"
#include "platform/messageid.h"

/// A request that may have to go out once more.
struct Request {
  MessageId message;
  Ref<Table> fields;
  bool showLoading = true;
};

struct ProtocolHooks {
  /// A busy indicator over the screen; the remark may be empty.
  std::function<void(const std::string& remark)> showLoading = [](const std::string&) {};
  std::function<void()> closeLoading = [] {};
  /// Tells the player that the network is weak.
  std::function<void()> showReconnectMessage = [] {};
  /// Connects, logs in again and then sends the request.
  std::function<void(const Request&)> startGame = [](const Request&) {};
  std::function<bool()> isLoginSceneShown = [] { return false; };
};

extern ProtocolHooks protocolHooks;
