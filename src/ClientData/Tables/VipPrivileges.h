// The server's description of what each VIP level gives, kept in the player's tree as PlayerVipPrivilegesMax.
#pragma once

#include <optional>
#include <string>

#include "core/callback.h"

namespace VipProcess {
/// Stores {m_tVipPrivilegesMaxList}.
void writeVipPrivilageMaxFile(const Ref<Table>& data, const std::string& updateTime);
/// Takes up the copy on the device and gives its update time.
std::optional<std::string> readVipPrivilageMaxFile();

/// Sweeping a stage many times at once, and paying one sweep with diamonds.
constexpr int VIPPRIVILAGE_SAODANGBACI = 33, VIPPRIVILAGE_NORMALRAIDS = 34;

struct ShowText {
  bool isReached = false;  // by the player's VIP level
  std::string tip;         // what he may do, or which level would let him
};
ShowText getShowText(int privilege);

/// Tickets for a sweep are lacking: the player may look for some, and pay with diamonds if he has the
/// privilege.
void doVipRaids(int privilege, const Callback& paysDiamonds);
/// Tells where such tickets come from.
void showGetRaidsWnd();

/// Tells what VIP levels do for a privilege when its tries are used up, and offers a higher level if that
/// helps.
void doShowTip(int privilege);
/// Leads to the VIP page when the player agrees.
void offerVip(const std::string& text);
}  // namespace VipProcess
