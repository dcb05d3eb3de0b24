// The stand-in for a channel's SDK, under the name that data/SDK.conf gives it. It runs in the game's process
// and always answers in a later frame. It signs in as the settings' test account, tells the age that
// "practiceAge" names, and sells for play money after asking the player.
#pragma once

#include <string>

#include "core/value.h"

namespace PracticeSDK {
constexpr std::string_view name = "PracticeSDK";

/// Gives the native layer this SDK. From now on every share succeeds, too.
void install();
/// Lets the SDK end the session by itself.
void logOut();

/// Makes the key that proves the payment of a product under an order number. isIssued checks it.
std::string issueKey(std::string_view order, int productId);
bool isIssued(std::string_view key, std::string_view order, int productId);
}  // namespace PracticeSDK
