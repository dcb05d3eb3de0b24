// On what the game runs, which rules the build and the server set for it, and the addresses it opens.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "core/callback.h"

namespace GlobalFunc {
/// Gives the device's GlobalDefine::Platform.
int getPlatform();
bool isIOS();
bool isAndroid();
/// Tells whether this is the development build.
bool isWin32();

struct ChannelCheck {
  bool same;
  std::string project, install, sdk;
};
/// Tells whether build, version files and channel SDK name the same channel.
ChannelCheck checkChannel();

/// Tells whether a store reviews the build. Then nothing about VIP and payment shows.
bool chkNotNeedVip();
/// Tells whether the build shows the notice about healthy play. Nothing asks for it yet.
bool chkShowIndulgeTip();
/// Gives the level of the build's play-time rule for minors, "1", "2" or "3"; none when it doesn't apply.
std::optional<std::string> chkNeedIndulge();
/// Tells whether the channel SDK's own play-time rule applies.
bool chkNeedIndulge360();
/// Calls notice(data) when the player is to be told of the play-time rule: at once, or when the SDK says that
/// the account is a minor's.
void getNeedIndulge(Callback notice, const Value& data);

/// Shows a web page outside the game. Its address tells version, device and channel. Only tests call this so
/// far.
void openUrl(std::string_view address);
/// Writes texts as JSON, {"key":"value",...}, in the order given.
std::string makeJson(std::initializer_list<std::pair<std::string_view, std::string_view>> members);
}  // namespace GlobalFunc
