// Sells for diamonds, again and again, what players run out of: stamina, gold, tries, waiting times. Prices
// and the number of purchases come from the server.
#pragma once

#include "Records/Record.h"
#include "core/callback.h"

namespace VipProcess {
/// Some of what the server sells. Anything else that it lists is bought after a look at the price.
namespace ShopItem {
constexpr int Stamina = 0, DevilEnergy = 1, ArenaTries = 2, EndlessTries = 3, DodgeTries = 4, Gold = 5,
              SkillPoints = 6, ArenaCooldown = 7, NotForSale = 8, DevilCooldown = 9, EliteTries = 10,
              BioBaseReset = 11, StageTries = 18, CrossArenaTries = 19, CrossArenaRefresh = 20;
}

/// Lets the player buy what he has run out of: asks him, and looks first for something in the bag that would
/// do. The sub type is the stage of stage and elite tries. `bought` gets the shop item, how much of it came,
/// the diamonds that it cost, and for gold the multiple as a text; it isn't called when nothing is bought.
void doBuyWnd(int type, int subType = 0, const Callback& bought = {});
/// Buys without asking whether something in the bag would do. The windows that sell gold and stamina buy with
/// it at once; the sub type of gold is how many purchases are made together.
void doBuy(int type, int subType, const Callback& bought);
/// Opens the window that sells gold or stamina, without asking whether the player wants it.
void doWndBuyGoldOrEnargy(int type, const Callback& bought = {});
/// Offers a higher VIP level when tries are used up, with that text or the usual one, unless there is none
/// higher.
void showPayTip(const Value& text = nil);
/// Asks the question, and opens the recharge window when the player agrees.
void offerRecharge(std::string_view text);
/// Tells whether the player has so many diamonds. If not, he is told so and offered the recharge.
bool chkDiamonds(int64_t price);

/// Gives the price of something and how often it can be bought, a VipPrivileges record; null when the server
/// doesn't sell it.
Record* offerOf(int type);

/// Takes up what the next purchases of gold cost and give.
void setGoldPurchases(const Table& message);
}  // namespace VipProcess
