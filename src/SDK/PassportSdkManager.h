// A general road of payment through a passport SDK, for editions that bring their own recharge windows and
// recharge processor. Those modules are reached over Bridge; a payment page is a module that offers
// "showRechargePage". The game's own payment runs through PayProcess.
#pragma once

#include "SDK/SingleSdkManagers.h"

class PassportSdkManager : public SingleSdkManager<SDK_Passport> {
 public:
  /// Gives the channel id of that SDK, else of the current one; 0 without either.
  int getSDKChannelId(const SDK_Passport* sdk = nullptr) const;
  /// Tells whether a flag is on in the current SDK's entry.
  bool isOn(std::string_view flag) const { return m_tCurSdkObj && m_tCurSdkObj->isOn(flag); }

  /// Opens a payment page in that layer, or pays without one.
  void gotoPaymentPage(int order);

  // These start a payment, in place of the last one, by asking the game server for its callback address. The
  // callback gets the SDK's answer, or nothing when there is no SDK.
  void doPayWithSDKForNoShowPage();
  void doPay(std::string_view json, const Callback& answered);
  void doPayWithSDK(const Callback& answered = {}) { doPay("{}", answered); }
  /// Notes a payment, which goes on when a callback address comes.
  void doPayWithPrice(double price, std::string_view orderId, std::string_view description,
                      const Callback& answered);

  // These take the game server's answers.
  void getCallBackUrlOk(std::string_view ip, std::string_view port);
  void GetSerialNumOk(const Value& serialNum);

  void paymentCallback(Args values = {}) const { m_tPaymentCallback.invoke(values); }

 private:
  /// Chooses a payment page. Gives false when that is the Android window, which it opens.
  bool choosePage(const std::string& name);
  void _payMent();

  std::string m_tPaymentPage;
  Ref<Table> m_tPaymentParams = table();
  Callback m_tPaymentCallback;
};

/// Deals with those answers of the SDK for which nobody else listens. All others are ignored.
namespace PassportDefaultCallback {
void logoutCallback();
/// Merges the SDK's products, a JSON array, into the shop's parallel lists: ids, icons, pices,
/// localizedTitle, discount, productPrice.
void purchaseOthersCallback(const PassportSdkManager& manager, Table& products, std::string_view json);
}  // namespace PassportDefaultCallback
