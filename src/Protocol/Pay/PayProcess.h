// The payment service. An order that the payment SDK has charged is saved at once in its role's file
// "PayInfo", and is sent to the game server after each login until the server has confirmed it.
#pragma once

#include <optional>
#include <string>

#include "Global/Config/Config.h"
#include "core/callback.h"

struct SDK_Passport;

namespace PayProcess {
/// Gives the channel's passport SDK, else the payment SDK that the channel's row names; null when there is
/// neither.
SDK_Passport* getSDK();
/// Gives the build's channel, as the messages of payment name it.
int channel();

// ---- products

/// Takes over the products on offer, members of a PlayerPay record. The waiting orders stay.
void setOffer(const Ref<Table>& offer);
/// Asks the store for its price texts, on iOS only, and puts them into the products. Calls `priced`
/// afterwards.
void setIOSPrice(std::string_view query, const Callback& priced = {});
/// Tells whether a price of the store is known in advance, which none is.
inline bool getExistPrice(std::string_view /*priceKey*/) { return false; }

// ---- orders

/// The role that orders. The SDK may answer when another role plays, or none.
struct Buyer {
  int playerId;
  SaveFileInfo file;
};
Buyer currentBuyer();

/// Keeps an order that the SDK has charged, and sends it when its buyer is playing.
void dealOrderInfo(int productId, std::string_view order, std::string_view key,
                   const Buyer& buyer = currentBuyer());
/// Sends all waiting orders for verification.
void sendMsgToServer();
/// Forgets an order that the server has verified.
void callbackServerGotMsg(std::string_view order);
void readPayFile();
void writePayFile();

// ---- the limit of payments by SMS

void readLastPayInfoFile();
/// Checks a payment before it is made. Gives the text that refuses it, or none when it may be made.
std::optional<std::string> chkPayAndRecord(double amount);
/// Counts the payment that was last allowed.
void doPaySuc();
}  // namespace PayProcess
