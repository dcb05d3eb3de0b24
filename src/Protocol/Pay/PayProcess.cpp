/*
 * Keeps the orders that a player has paid for until the server has confirmed them, and sets up the
 * SDK and its prices. dealOrderInfo puts a new order into the PlayerPay record and the file, or
 * only into the file of the buyer's role when that role isn't playing. sendMsgToServer reports the
 * orders in the record, and callbackServerGotMsg removes one that the server has confirmed.
 * readPayFile sets incomplete orders apart, so that they aren't reported, and writePayFile joins
 * them again in the file.
 */
#include "Protocol/Pay/PayProcess.h"

#include <map>

#include "Global/Device/PlatformCheck.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/View/Tips.h"
#include "Protocol/Login/LoginFlow.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "SDK/SDKManager.h"
#include "SDK/SDK_Util.h"
#include "platform/io/json.h"

namespace {
constexpr const char *fileType = "PayInfo", *ordersField = "m_tProductPayOrderList";

/// The orders that were charged during this login.
struct Charged {
  std::map<std::string, int, std::less<>> m_tRecord;  // product ids by order number
};

/// Orders of the role's file that lack something, by their keys there. They hold up no other, and stay in the
/// file for whoever can make sense of them.
struct Incomplete {
  Ref<Table> orders = table();
};

// Asks for the five members that sendMsgToServer copies into its message.
bool isWhole(const Value& order) {
  return order.isTable() && order["m_sOrderNum"].isText() && order["m_sKey"].isText() &&
         order["m_nChannelId"].isNumber() && order["m_nPlayerId"].isNumber() &&
         order["m_nProductId"].isNumber();
}

/// The role's record. It begins as its file has it, so that no writing loses an order.
Record& payRecord() {
  if (!findPlayerRecord("PlayerPay")) PayProcess::readPayFile();
  // No file could be read: setting this member makes the record that the last line needs.
  if (!findPlayerRecord("PlayerPay")) playerRecord("PlayerInfo").setIn("PlayerPay", "UpdateTime", "");
  return playerRecord("PlayerPay");
}

/// The first product with that value of a member, or null.
Record* findProduct(std::string_view member, const Value& value) {
  for (const Value& product : payRecord().get("ProductPayList").itemsOrNone())
    if (Record::from(product)->get(member) == value) return Record::from(product);
  return nullptr;
}

SDK_Passport* ownSDK() { return static_cast<SDK_Passport*>(GlobalData.m_tSDK_jux.get()); }

/// The SDK has started, and gets the codes of billing by SMS.
void initSDK() {
  const Value codes = tryParseJson(GlobalData.m_sSDK_ConsumeCodeJson);
  if (codes.isNil() || !ownSDK()) return;
  ownSDK()->accountOthers(toJson(table({{"function", "PropList"}, {"params", codes}})));
}

/// The store has answered with its prices.
void purchaseOthers(std::string_view answer) {
  Tips::hideLoading();
  const Value prices = tryParseJson(answer);
  // A late answer must not bring back a record that is gone, so this looks for it with
  // findPlayerRecord and not with payRecord, which would make one.
  if (!prices.isTable() || !findPlayerRecord("PlayerPay")) return;
  for (const Value& price : prices.itemsOrNone()) {
    if (!price.isTable() || !price["ProductPrice"].isText()) continue;
    if (Record* product = findProduct("CommodityId", price["ProductId"]))
      product->set("ProductPices", price["ProductPrice"]);
  }
  // The time of the offer counts only now. An answer that is no table returns above and leaves
  // UpdateTime as it was.
  payRecord().set("UpdateTime", payRecord().get("TmpUpdateTime"));
  PayProcess::writePayFile();
}

// The path of the save file tells the roles apart here, not the player id.
bool isPlaying(const PayProcess::Buyer& buyer) {
  return findPlayerRecord("PlayerInfoBase") &&
         PayProcess::currentBuyer().file.sFilePath == buyer.file.sFilePath;
}

/// The orders of a file's content; they are made when there are none.
Table& ordersIn(Table& file) {
  if (!file[ordersField].isTable()) file.set(ordersField, table());
  return file[ordersField].table();
}

/// Adds an order to the file of a role that isn't playing.
void addToFile(const SaveFileInfo& file, const Ref<Table>& order) {
  const Value stored = Util::readFileToTable(fileType, file.sFileName, file.sFilePath, file.sCrypt);
  const Ref<Table> pay = stored.isTable() ? Ref(&stored.table()) : table();
  // The order number is the key, so an order that is saved twice stays one entry.
  ordersIn(*pay).set(order->get("m_sOrderNum"), order);
  Util::writeTableToFile(fileType, pay, file.sFileName, file.sFilePath, file.sCrypt);
}
}  // namespace

SDK_Passport* PayProcess::getSDK() {
  if (SDK_Passport* passport = SDKManager::getPassportObj()) {
    Tips::hideLoading();
    return passport;
  }
  // An SDK is created only while there is none. Without a channel row, or when create gives
  // nothing, the result is null.
  if (const Ref<Table> row = Config::getChannelInfo(); row && !ownSDK()) {
    GlobalData.m_tSDK_jux = SDK_Passport::create(row->get("sSDKUrl").textOr(""));
    if (ownSDK()) ownSDK()->initSDK(callback<&initSDK>());
  }
  return ownSDK();
}

int PayProcess::channel() { return Value(Config::getServerData("channel")).toNumber().integerOr(0); }

void PayProcess::setOffer(const Ref<Table>& offer) {
  // Must come first: the next line replaces PlayerPay as a whole and would lose the orders that
  // still wait for the server.
  offer->set(ordersField, payRecord().getWithOutCrypt("ProductPayOrderList"));
  playerRecord("PlayerInfo").set("PlayerPay", offer, true);
}

void PayProcess::setIOSPrice(std::string_view query, const Callback& priced) {
  SDK_Passport* sdk = GlobalFunc::isIOS() ? getSDK() : nullptr;
  if (!sdk) return;
  Tips::showLoading(15);
  sdk->purchaseOthers(query, callback([priced](std::string_view answer) {
                        // The prices are stored before priced runs, so it can show them. It also
                        // runs when the answer brought none; without an SDK it isn't called at
                        // all.
                        purchaseOthers(answer);
                        priced();
                      }));
}

// ---- orders

PayProcess::Buyer PayProcess::currentBuyer() { return {ThePlayer::id(), *Config::getSaveFileInfo(fileType)}; }

void PayProcess::dealOrderInfo(int productId, std::string_view order, std::string_view key,
                               const Buyer& buyer) {
  const auto row = table({{"m_nProductId", productId},
                          {"m_sOrderNum", order},
                          {"m_nChannelId", channel()},
                          {"m_nPlayerId", buyer.playerId},
                          {"m_sKey", key}});
  if (!isPlaying(buyer)) return addToFile(buyer.file, row);
  loginPart<Charged>().m_tRecord[std::string(order)] = productId;
  payRecord().insertList("ProductPayOrderList", list({row}));
  // The file is written before anything is sent, so the order outlasts a crash or a lost
  // connection.
  writePayFile();
  if (!LoginFlow::isLoggingIn()) sendMsgToServer();  // else his next town sends it
}

// Sends each order of the list again at every call; none is removed until callbackServerGotMsg
// gets its number.
void PayProcess::sendMsgToServer() {
  const Table* orders = findPlayerList("ProductPayOrderList");
  if (!orders) return;
  for (const auto& [number, order] : *orders)
    ProtocolProcessorCommon::send_ProtocolProcessor(ProtocolDefine::PURCHASE_CheckProductInfo,
                                                    table({{"sOrderNum", order["m_sOrderNum"]},
                                                           {"nChannelId", order["m_nChannelId"]},
                                                           {"nPlayerId", order["m_nPlayerId"]},
                                                           {"sKey", order["m_sKey"]},
                                                           {"nProductId", order["m_nProductId"]}}));
}

void PayProcess::callbackServerGotMsg(std::string_view order) {
  if (findPlayerList("ProductPayOrderList")) payRecord().removeData("ProductPayOrderList", {Value(order)});
  // extract also takes the entry out, so a repeated confirmation finds nothing. An order from an
  // earlier login has no entry either, and its product stays as it is.
  if (const auto charged = loginPart<Charged>().m_tRecord.extract(std::string(order)))
    if (Record* product = findProduct("ProductId", charged.mapped())) product->set("IsShow", false);
  writePayFile();
}

void PayProcess::readPayFile() {
  const Value stored = GlobalFunc::readFile(fileType);
  if (!stored.isTable()) return;
  auto whole = table(), incomplete = table();
  // With three orders of which one lacks m_sKey, two go into the record and one into Incomplete,
  // and writePayFile writes all three back.
  for (const auto& [key, order] : ordersIn(stored.table()))
    (isWhole(order) ? whole : incomplete)->set(key, order);
  loginPart<Incomplete>().orders = incomplete;
  stored.table().set(ordersField, whole);
  playerRecord("PlayerInfo").set("PlayerPay", stored);
}

void PayProcess::writePayFile() {
  const Record* pay = findPlayerRecord("PlayerPay");
  if (!pay) return;
  const Ref<Table> file = pay->copy();
  for (const auto& [key, order] : *loginPart<Incomplete>().orders) ordersIn(*file).set(key, order);
  GlobalFunc::writeFile(file, fileType);
}
