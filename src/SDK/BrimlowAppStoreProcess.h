// The publisher's App Store edition reports installs and payments to its advertising partners. In every other
// edition the switch is off and nothing is sent.
#pragma once

#include "core/value.h"

namespace BrimlowAppStoreProcess {
void setSwitch(bool on);
bool isBrimlowAppstore();
/// Sends the device's identifiers to the offer wall that the game server has named.
void sendJiFenQiangToserver();
/// Reports that the player has reached the level that counts as an activation: {level, accountName,
/// sessionName}.
void sendActivitySession(const Ref<Table>& activation);
/// Reports a payment: {accountName, orderNum, currency, amount, payType, sessionName, price}.
void sendPaySession(const Ref<Table>& payment);
}  // namespace BrimlowAppStoreProcess
