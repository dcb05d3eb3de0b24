#pragma once

#include <compare>

/// Names a message: its group and its number in the group. ProtocolDefine.h has one constant for each.
struct MessageId {
  int main = 0;
  int sub = 0;
  auto operator<=>(const MessageId&) const = default;
};
