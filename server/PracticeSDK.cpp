#include "server/PracticeSDK.h"

#include "Global/Config/Config.h"
#include "Global/Net/HttpConnect.h"
#include "Global/View/Tips.h"
#include "platform/device/bridges.h"
#include "platform/device/utility.h"
#include "platform/io/json.h"
#include "platform/io/settings.h"
#include "platform/ui/director.h"
#include "server/DataFiles.h"

namespace {
constexpr int loginChannel = 9001;
constexpr const char *success = R"({"Return":"success"})", *failure = R"({"Return":"fail"})";

void answerLater(const Callback& done, const Ref<Table>& answer) {
  Director::post([done, text = toJson(answer)] { done(text); });
}

/// Asks the account service to "login"; an account that doesn't exist is registered.
void signIn(const Callback& done, const std::string& operation) {
  const Value account = Settings::get("testAccount");
  const auto parameters = table({{"username", account},
                                 {"appId", Config::get("m_sAppId")},
                                 {"type", operation},
                                 {"password", Settings::get("testPassword")}});
  auto onAnswer = [=](bool failed, std::string_view text) {
    const Value reply = failed ? nil : tryParseJson(text);
    if (reply.isTable() && reply["code"] == 1)
      done(toJson(table({{"thirdChannel", loginChannel},
                         {"sessionId", reply["sessionId"]},
                         {"uuId", reply["uuId"]},
                         {"accountId", account}})));
    else if (reply.isTable() && operation == "login")
      signIn(done, "register");
    else
      done(failure);
  };
  HttpConnect::connectHttp({HttpConnect::Kind::ACCOUNT, Config::getAcctServList(), 0, parameters},
                           callback(onAnswer));
}

void login(const Callback& done) { signIn(done, "login"); }

void accountOthers(const Callback& done, std::string_view json) {
  const Value request = tryParseJson(json);
  if (request.isTable() && request["funcode"] == "doAntiAddictionQuery")
    answerLater(done, table({{"status", Settings::get("practiceAge")}}));
}

void startPurchase(const Callback& done, std::string_view json) {
  const Value order = parseJson(json);
  auto pay = [=] {
    const int product = order["productId"].toNumber().integerOr(0);
    done(toJson(table({{"code", 1}, {"key", PracticeSDK::issueKey(order["orderid"].toText(), product)}})));
  };
  Tips::ask("练习支付：用" + order["amount"].toText() + "元练习币购买" + order["description"].toText() +
                "？不会扣除真钱。",
            callback(pay), callback([=] { done(R"({"code":0})"); }));
}

/// Answers a list of the store's product ids, "diamonds.1", with their prices.
void purchaseOthers(const Callback& done, std::string_view json) {
  const Value asked = tryParseJson(json);
  const Ref<Table> shop = DataFiles::read("server/shop.json"), prices = list();
  for (const Value& id : asked.itemsOrNone())
    for (const Value& product : shop->get("products").table().items())
      if (id == "diamonds." + product["id"].toText())
        prices->append(table({{"ProductId", id}, {"ProductPrice", "¥" + product["price"].toText()}}));
  answerLater(done, prices);
}

std::string receipt(std::string_view order, int productId) { return toJson(list({order, productId})); }
}  // namespace

void PracticeSDK::install() {
  Bridge::answer("JuxPlAdapterManager", "createAdapter",
                 callback([](std::string_view wanted) { return wanted == name; }));
  for (const char* method : {"initSDK", "logout"}) Bridge::answerLater(name, method, success);
  Bridge::answer(name, "login", callback<&login>());
  Bridge::answer(name, "accountOthers", callback<&accountOthers>());
  Bridge::answer(name, "startPurchase", callback<&startPurchase>());
  Bridge::answer(name, "purchaseOthers", callback<&purchaseOthers>());
  Bridge::answerLater("UmengSocialInterface", "shareData", true);
}

void PracticeSDK::logOut() {
  if (PlAdapter* adapter = JuxPlAdapterManager::find(name)) adapter->report("logout", success);
}

std::string PracticeSDK::issueKey(std::string_view order, int productId) {
  return PoktaCmUtil::transformBytesToString(
      *PoktaCmUtil::EnCrypt(receipt(order, productId), Settings::secret("practicePayKey")));
}

bool PracticeSDK::isIssued(std::string_view key, std::string_view order, int productId) {
  return PoktaCmUtil::DeCrypt(PoktaCmUtil::transformStringToBytes(key), Settings::secret("practicePayKey")) ==
         receipt(order, productId);
}
