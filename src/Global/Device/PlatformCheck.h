// On what the game runs, which rules the build and the server set for it, and the addresses it opens.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/callback.h"

namespace GlobalFunc {
/// GlobalDefine::Platform.
int getPlatform();
bool isIOS();
bool isAndroid();
/// The development build.
bool isWin32();

struct ChannelCheck {
  bool same;
  std::string project, install, sdk;
};
/// Whether build, version files and channel SDK name the same channel.
ChannelCheck checkChannel();

/// True while a store reviews the build: nothing about VIP and payment shows.
bool chkNotNeedVip();
bool chkShowIndulgeTip();
/// Level "1", "2" or "3" of the build's play-time rule for minors; none when it doesn't apply.
std::optional<std::string> chkNeedIndulge();
/// Whether the channel SDK's own rule applies.
bool chkNeedIndulge360();
/// Calls notice(data) when the player is to be told of the play-time rule: at once, or when the SDK says that
/// the account is a minor's.
void getNeedIndulge(Callback notice, const Value& data);

/// Shows a web page outside the game, which learns who asks.
void openUrl(std::string_view address);
/// {"key":"value",...} in the order given.
std::string makeJson(std::initializer_list<std::pair<std::string_view, std::string_view>> members);
}  // namespace GlobalFunc
