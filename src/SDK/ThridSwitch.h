// Which native bridges are switched on, and with what the outside SDKs are started. Their keys are settings:
// see docs/settings.md.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

namespace ThridSwitch {
bool getSwitch(std::string_view bridge);

// These give what the SDK's start takes, in order; a key that the platform lacks is nil.
std::vector<Value> getTalkingDataStatisticPlatform();
std::vector<Value> getUmengStatisticPlatform();
std::vector<Value> getInitXinGePlatform();
std::vector<Value> getInitSocialPlatform();
std::vector<Value> getAppsFlyerAppKey();
std::string getInmobiPropertyId();
std::string getTalkingDataAppCpaAppKey();
std::string getQinJiaChatAppKey();
/// Gives the address of the offer wall; "" until the server has sent its settings.
const std::string& getJiFenQiangRequestUrl();

struct SocialPlatform {
  std::string_view name, icon;
};
/// Gives a social network by its number, 0 to 5; null for any other.
const SocialPlatform* getSocialPlatform(int index);

/// Local name of the head picture of an outside account.
constexpr std::string_view userIcon = "UserIcon.png";
}  // namespace ThridSwitch
