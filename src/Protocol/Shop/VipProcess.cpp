/*
 * Leads a purchase for diamonds from the first question to the server's answer. For some goods
 * doBuyWnd first asks the server for an item that would serve instead; doBuy then looks up the
 * offer, opens a window or asks about the price, and buy sends the request if the diamonds
 * suffice. The reply updates the offer and goes to the caller's callback. Prices and counts live
 * in the PlayerVipPrivileges record, which must have arrived before anything can be bought. The
 * windows for gold and stamina call doBuy again while they are open.
 */
#include "Protocol/Shop/VipProcess.h"

#include <algorithm>

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/Util/Modules.h"
#include "Global/Util/Tables.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/error.h"
#include "core/registry.h"
#include "platform/device/clock.h"

using namespace VipProcess;
using Tips::ask;

namespace {
// Is captured by value in the callbacks, since the player's answer and the server's reply come
// long after the function that made it has returned.
struct Purchase {
  int type = 0, subType = 0;
  Callback bought;
};

/// Gold and stamina have windows of their own, which buy without a further question.
struct Panel {
  // The first two texts name functions that are called through Modules, the third is the key of
  // the question asked before the window opens.
  int type;
  const char *isOpen, *open, *question;
};
constexpr Panel panels[] = {
    {ShopItem::Stamina, "CellBuyEnargy:isExistWnd", "CellBuyEnargy:onOpenWnd", "TEXT_ISTOGETENARGY"},
    {ShopItem::Gold, "CellBuyGold:isExistWnd", "CellBuyGold:onOpenWnd", "TEXT_ISTOGETGOLD"}};

// Gives null for a type without a window of its own, which is then bought after a question about
// its price.
const Panel* panelOf(int type) {
  const auto panel = std::find_if(std::begin(panels), std::end(panels),
                                  [type](const Panel& each) { return each.type == type; });
  return panel == std::end(panels) ? nullptr : panel;
}

void askWhich(const std::string& text, const Callback& use, std::string_view otherLabel,
              const Callback& other) {
  constexpr const char* button = "common/button/btn_blue_144.png";
  Tips::choose(text, {"<I>common/text/button/text_btn_shiyong.png</I>", button, use},
               {std::string(otherLabel), button, other});
}

Record& shop() { return playerRecord("PlayerVipPrivileges"); }

// With 3 of 3 bought it is used up, with 2 of 3 it isn't. Something without an offer doesn't count
// as used up, so callers have to look for the offer themselves.
bool isUsedUp(int type) {
  const Record* offer = offerOf(type);
  return offer && offer->get("CurrBuyCount").integerOr(0) >= offer->get("TotalBuyCount").integerOr(0);
}

/// Each of several purchases of gold has its own price.
int64_t priceOf(const Purchase& purchase) {
  // Gold with a sub type of 0 or 1 costs what its offer says, as does anything else. For three
  // purchases together the first three rows are added up: 10, 20 and 40 make 70.
  auto costOf = [](const Record* one) { return one ? one->get("CostTicket").integerOr(0) : 0; };
  if (purchase.type != ShopItem::Gold || purchase.subType < 2) return costOf(offerOf(purchase.type));
  const Value& next = shop().get("VipGetGoldList");
  int64_t price = 0;
  for (int i = 1; i <= purchase.subType; ++i) price += costOf(Record::from(next[i]));
  return price;
}

/// All tries of a stage come back at once; the window that shows it knows how many there are.
Value amountOf(const Record& offer) {
  // The count in the offer is passed over for these two types, and the result is 0 if the window
  // gives no number.
  const Value& type = offer.get("ShopItemType");
  if (type == ShopItem::StageTries)
    return Modules::tell("WndPointDetail:getCurTotalChallengeTimes").integerOr(0);
  if (type == ShopItem::EliteTries)
    return Modules::tell("WndElite:getEliteCurTotalChallengeTimes").integerOr(0);
  return offer.get("ShopItemNum");
}

// Amount and price are read before the offer is overwritten, because the reply already describes
// the next purchase. If the offer says 50 and the reply 100, the callback hears 50 and the next
// question names 100. A cost of -1 in the reply leaves the price as it is.
void takeUp(const Purchase& purchase, const Table& reply) {
  setGoldPurchases(reply);
  const Value& type = reply["nShopItemType"];
  Value amount, price;
  if (Record* offer = offerOf(type.integer())) {
    amount = amountOf(*offer);
    price = offer->get("CostTicket");
    offer->set("CurrBuyCount", reply["nCurrBuyCount"]);
    offer->set("ShopItemNum", reply["nShopItemNum"]);
    constexpr int asBefore = -1;
    if (reply["nCostTicket"] != asBefore) offer->set("CostTicket", reply["nCostTicket"]);
  }
  purchase.bought(type, amount, price, reply["sMultiple"]);
}

void buy(const Purchase& purchase) {
  // The recharge has already been offered when this fails, so there is nothing more to say and the
  // callback isn't called.
  if (!chkDiamonds(priceOf(purchase))) return;
  // An equal request that is still unanswered isn't sent again, so a second tap doesn't buy twice.
  ProtocolProcessorCommon::ask(
      ProtocolDefine::TRATE_BuySingleItem,
      table({{"nShopItemType", purchase.type}, {"nShopItemSubType", purchase.subType}}),
      callback([purchase](const Table& reply) { takeUp(purchase, reply); }));
}

// Gold may not be open to the player yet; he then reads the level it needs, or 0 if that isn't
// known. Otherwise it depends on whether purchases are left and whether a VIP level matters.
void openPanel(const Panel& panel, const Callback& bought) {
  if (panel.type == ShopItem::Gold && !GlobalData.isOpen("Gold")) {
    const auto level = GlobalData.m_tMenuOpenLevel.find("Gold");
    const std::string text = LangMgr::format("TEXT_OPENMSG_MATCH", LangMgr::get("POPUPBOX_YAOJINBI"),
                                             level == GlobalData.m_tMenuOpenLevel.end() ? 0 : level->second);
    Tips::openBox(Tips::Yes, text, {}, true);
  } else if (!isUsedUp(panel.type)) {
    // The callback is handed on only here, where purchases are left.
    Modules::tell(panel.open, bought);
  } else if (GlobalFunc::chkNotNeedVip()) {
    ask(LangMgr::get("TEXT_NOTNEEDVIP_CANNOTBUY"));
  } else {
    // The window opens even though everything is used up.
    Modules::tell(panel.open);
  }
}

void explainUsedUp(const Record& offer) {
  if (GlobalFunc::chkNotNeedVip()) return ask(LangMgr::get("TEXT_NOTNEEDVIP_CANNOTBUY"));
  const Value &name = offer.get("BuyMessage"), &count = offer.get("CurrBuyCount");
  // The slots are filled in order, and the name goes in twice, before and after the count.
  offerVip(Util::fillSlots(shop().get("VipTipMessage").textOr(""), {name, count, name}));
}

// The time left is the end less the present: an end at 1000 seen at 940 leaves 60 seconds. Without
// a record, or once the end has passed, it is 0 and never negative.
std::string devilCooldown() {
  const Record* devils = findPlayerRecord("PlayerDevilInfo");
  const double end = devils ? devils->get("CoolDownTime").numberOr(0) : 0;
  return Util::chgTimeFormat(std::max(0.0, end - static_cast<double>(Clock::seconds())));
}

// The two waiting times have texts of their own: the arena's is shown as it came, the devil's gets
// the time left at the moment of asking. For the rest, the order of the values has to match the
// slots in the server's text.
std::string priceQuestion(const Record& offer) {
  if (offer.get("ShopItemType") == ShopItem::ArenaCooldown) return shop().get("ArenaTimeMessage").textOr("");
  if (offer.get("ShopItemType") == ShopItem::DevilCooldown)
    return Util::fillSlots(shop().get("DevilTimeMessage").textOr(""), {devilCooldown()});
  return Util::fillSlots(shop().get("BuyTipMessage").textOr(""),
                         {offer.get("CostTicket"), amountOf(offer), offer.get("UnitMessage"),
                          offer.get("BuyMessage"), offer.get("CurrBuyCount")});
}

/// The player may own an item that serves instead of the purchase.
void buyUnlessOwned(const Purchase& purchase, const Table& owned) {
  const bool isArena = purchase.type == ShopItem::ArenaTries;
  // With none owned the purchase goes on as if the bag had not been looked at, except for arena
  // tries.
  if (owned["nCount"] == 0) {
    if (isArena) return doShowTip(purchase.type);  // more of them come with VIP levels only
    return doBuy(purchase.type, purchase.subType, purchase.bought);
  }
  const Ref<Record> item = Record::create("ItemBase", PlayerProcess::formatItemOne(owned));
  // Holds a reference to the item, which must live until the player presses the button.
  const Callback use = callback([item] { Modules::tell("WndUseOrSale:openWnd", "USE", item); });
  const Value& name = item->get("ItemName");
  // Arena tries offer the item alone and no purchase beside it. For stamina the other button opens
  // its window, for skill points it goes on to doBuy.
  if (isArena)
    ask(LangMgr::format("TEXT_ISUSEORBUYARENA", name), use);
  else if (purchase.type == ShopItem::Stamina)
    askWhich(LangMgr::format("TEXT_ISUSEORBUYENARGY", name), use,
             "<I>common/text/button/text_btn_chijitui.png</I>",
             callback([] { Modules::tell("CellBuyEnargy:onOpenWnd"); }));
  else
    askWhich(LangMgr::format("TEXT_ISUSEORBUYSKILL", name), use,
             "<I>common/text/button/text_btn_goumai.png</I>",
             callback([purchase] { doBuy(purchase.type, purchase.subType, purchase.bought); }));
}
}  // namespace

// Gives null both when the server's list hasn't come yet and when it has nothing of this type.
Record* VipProcess::offerOf(int type) {
  const Table* offers = findPlayerList("VipPrivilegesList");
  return offers ? Record::from(offers->get(type)) : nullptr;
}

void VipProcess::doBuyWnd(int type, int subType, const Callback& bought) {
  // Only for these three is the bag looked at; everything else goes straight to doBuy.
  if (type != ShopItem::Stamina && type != ShopItem::ArenaTries && type != ShopItem::SkillPoints)
    return doBuy(type, subType, bought);
  // The reply doesn't name the type it was asked for, so the callback keeps type, sub type and the
  // caller's callback by value.
  ProtocolProcessorCommon::ask(ProtocolDefine::PLAYER_GetPlayerItem, table({{"nShopItemType", type}}),
                               callback([=](const Table& owned) {
                                 buyUnlessOwned({type, subType, bought}, owned);
                               }));
}

// The order of the tests counts. A window that isn't open comes first, since openPanel deals with
// used-up purchases itself; then those that are used up; then an open window, which buys at once;
// and last the question about the price.
void VipProcess::doBuy(int type, int subType, const Callback& bought) {
  check(type != ShopItem::NotForSale, "nShopItemType[" + std::to_string(type) + "] err");
  const Record* offer = offerOf(type);
  if (!offer) return ask(LangMgr::get("TEXT_CANNOTRECEIVE"));
  const Purchase purchase{type, subType, bought};
  const Panel* panel = panelOf(type);
  // Waiting times are sold without regard to how often they were bought, so the count isn't tested
  // for them.
  const bool isCooldown = type == ShopItem::ArenaCooldown || type == ShopItem::DevilCooldown;
  // An open window means that the player is buying in it and has seen the price, so he isn't asked
  // again.
  if (panel && !Modules::tell(panel->isOpen).truthy())
    ask(LangMgr::get(panel->question), callback([panel, bought] { openPanel(*panel, bought); }));
  else if (!isCooldown && isUsedUp(type))
    explainUsedUp(*offer);
  else if (panel)
    buy(purchase);
  else
    ask(priceQuestion(*offer), callback([purchase] { buy(purchase); }));
}

// Falls back to doBuy when the window is already open, which then buys once, and when there is no
// offer, which doBuy tells the player.
void VipProcess::doWndBuyGoldOrEnargy(int type, const Callback& bought) {
  const Panel* panel = panelOf(type);
  if (panel && offerOf(type) && !Modules::tell(panel->isOpen).truthy())
    openPanel(*panel, bought);
  else
    doBuy(type, 0, bought);
}

void VipProcess::offerRecharge(std::string_view text) {
  ask(text, callback([] { Modules::tell("WndPay:onOpenWnd", 0); }));
}

bool VipProcess::chkDiamonds(int64_t price) {
  // Exactly enough will do: 100 diamonds pay a price of 100.
  if (ThePlayer::diamonds() >= price) return true;
  offerRecharge(LangMgr::get("PAY_TICKETSLACK"));
  return false;
}

void VipProcess::showPayTip(const Value& text) {
  // At the highest level the given text is ignored, since no higher level could be offered.
  const bool isHighest = ThePlayer::vipLevel() >= GlobalData.m_tSysSetUp->get("nVipMaxLevel").integerOr(0);
  offerVip(isHighest ? LangMgr::get("TEXT_CHALLENGE_TDDONE") : text.textOr(LangMgr::get("PAY_VIPBUY")));
}

// Changes the rows in place and adds none. With 10 rows and 8 prices the first 8 change and the
// last 2 stay. Before the shop has arrived there is no list, and nothing happens.
void VipProcess::setGoldPurchases(const Table& message) {
  const Table* next = findPlayerList("VipGetGoldList");
  if (!next) return;
  const Table &prices = message["vnMultiGoldTicket"].table(), &amounts = message["vnMultiGoldGet"].table();
  for (int i = 1; i <= std::min(prices.length(), next->length()); ++i) {
    Record* purchase = Record::from(next->get(i));
    purchase->set("CostTicket", prices[i]);
    purchase->set("GetGold", amounts[i]);
  }
}
