// The server's description of what each VIP level gives, kept in the player's tree as PlayerVipPrivilegesMax.
#pragma once

#include <optional>
#include <string>

#include "core/callback.h"
#include "platform/ui/units.h"

namespace VipProcess {
/// Stores the server's table {m_tVipPrivilegesMaxList} in the player's tree and on the device.
void writeVipPrivilageMaxFile(const Ref<Table>& data, const std::string& updateTime);
/// Takes up the copy on the device and gives its update time.
std::optional<std::string> readVipPrivilageMaxFile();

/// The privileges. The first four have the numbers of the shop items whose tries they add to.
enum Privilege : int {
  VIPPRIVILAGE_JINGJICHANGTIAOZHAN = 2,  // arena tries
  VIPPRIVILAGE_SHENGCUNCOUNT = 3,        // endless tries
  VIPPRIVILAGE_DUOBICOUNT = 4,           // dodge tries
  VIPPRIVILAGE_SHENGHUACOUNT = 11,       // bio-base resets
  VIPPRIVILAGE_COIN1 = 30,               // bought gold is always multiplied
  VIPPRIVILAGE_COIN2 = 31,               // by more
  VIPPRIVILAGE_JUNTUANGUAJI = 32,        // the automatic battle against guild bosses
  VIPPRIVILAGE_SAODANGBACI = 33,         // many sweeps of a stage at once
  VIPPRIVILAGE_NORMALRAIDS = 34,         // a sweep for diamonds
  VIPPRIVILAGE_PAIMINGJIANGLI = 35,      // the guild boss's reward by rank is doubled
  VIPPRIVILAGE_YONGQIJIACHENG = 36,      // more courage
  VIPPRIVILAGE_JINGJICHANGPAIMING = 37,  // the arena's reward by rank is doubled
  VIPPRIVILAGE_SHENGCUN = 38,            // more gems in the limits mode
  VIPPRIVILAGE_SHENGHUA = 39,            // the bio-base's chests are doubled
  VIPPRIVILAGE_JITUI = 40,               // the meal outside its hours
  VIPPRIVILAGE_SAODANGDUOBI = 41,        // sweeps of the dodge mode
  VIPPRIVILAGE_SAODANGSHENGCUN = 42,     // sweeps of the endless mode
  VIPPRIVILAGE_ENDJIXIAN = 43            // a limits challenge is finished at once
};

struct ShowText {
  Color color{0, 0, 0};
  std::string show{};      // the hint beside a counter; empty while the player isn't to see it
  bool isReached = false;  // by the player's VIP level
  std::string tip{};       // what he may do, or which level would let him
};
/// Gives the texts of the tier that applies to the player. With `courage`, the hint tells the bonus on that
/// amount.
ShowText getShowText(int privilege, std::optional<int> courage = {});

struct RaidsTickets {
  bool suffice;
  int needed;
};
/// Tells whether the player has the sweep tickets that this privilege's sweep costs.
RaidsTickets chkRaidsTicketOK(int privilege);
/// Offers a sweep of the challenge hub, or the VIP level that it needs.
void doVipRaidsTD(int privilege, const Callback& agreed);

/// Tells the player that he lacks tickets for a sweep. He may look for some, or pay with diamonds if he has
/// the privilege.
void doVipRaids(int privilege, const Callback& paysDiamonds);
/// Tells where sweep tickets come from.
void showGetRaidsWnd();

/// Tells what VIP levels do for a privilege when its tries are used up, and offers a higher level if that
/// helps.
void doShowTip(int privilege);
/// Asks the player, and leads him to the VIP page when he agrees.
void offerVip(const std::string& text);
}  // namespace VipProcess
