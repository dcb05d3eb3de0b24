#include "server/handlers/MonthCards.h"

#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/Roles.h"
#include "server/handlers/Products.h"
#include "server/handlers/Status.h"

namespace {
const Value& rules() { return DataFiles::kept("server/investments.json")["monthCards"]; }
int cardCount() { return rules()["daily"].table().length(); }

/// By card: the first day on which it no longer runs.
Table& ends(Table& role) { return Roles::part(role, "monthCards"); }
Table& claimedToday(Table& role) { return Roles::part(Roles::today(role), "monthCards"); }

Ref<Table> cardInfo(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Ref<Table> shop = DataFiles::read("server/shop.json"), rows = list();
  for (int card = 1; card <= cardCount(); ++card) {
    const Table& product = *rowWhere(shop->get("products").table(), "card", card);
    const int daysLeft = MonthCards::daysLeft(role, card);
    rows->append(table({{"nCardPrice", product["price"]},
                        {"nCardTicket", product["tickets"]},
                        {"nCardTicketDaily", rules()["daily"][card]},
                        {"nRestDay", daysLeft > 0 ? daysLeft : -1},
                        {"bReceivedToday", claimedToday(role).has(std::to_string(card))},
                        {"bCanBuy", MonthCards::canBuy(role, card)}}));
  }
  return table({{"nCardLastDay", rules()["days"]}, {"cards", rows}});
}

bool canClaimAny(Table& role) {
  for (int card = 1; card <= cardCount(); ++card)
    if (MonthCards::canClaim(role, card)) return true;
  return false;
}

void startCard(Visitor& visitor, const Table& product, Table& confirmation) {
  MonthCards::extend(*visitor.role, product["card"].integer());
  confirmation.set("bCardReceive", canClaimAny(*visitor.role));
}

void tellWhichAreOnSale(Visitor& visitor, Table& productList) {
  productList.set("bIsBuyMonthCard", MonthCards::canBuy(*visitor.role, 1));
  productList.set("bIsBuyMonthCard2", MonthCards::canBuy(*visitor.role, 2));
  productList.set("sBuyMonthCardTip", "月卡生效中，即将到期时才能续费");
}

void tellRedDot(Visitor& visitor, Table& reply) {
  Status::tell(visitor, reply, "bCardReceive", canClaimAny(*visitor.role));
}
void watchRedDot(Visitor& visitor) { Status::watch(visitor, "bCardReceive", canClaimAny(*visitor.role)); }

const Answers answers = {{ProtocolDefine::ACTIVITIES_GetMonthCardInfo, cardInfo}};
const Feature monthCards({.status = tellRedDot, .watch = watchRedDot});
const ProductType cards(1, {.give = startCard, .describe = tellWhichAreOnSale});
}  // namespace

void MonthCards::extend(Table& role, int card) {
  ends(role).set(std::to_string(card), Roles::day() + daysLeft(role, card) + rules()["days"].integer());
}

int MonthCards::daysLeft(Table& role, int card) {
  return std::max(0, ends(role)[std::to_string(card)].integerOr(0) - Roles::day());
}

bool MonthCards::canBuy(Table& role, int card) {
  return daysLeft(role, card) <= rules()["renewDays"].integer();
}

bool MonthCards::canClaim(Table& role, int card) {
  return daysLeft(role, card) > 0 && !claimedToday(role).has(std::to_string(card));
}

void MonthCards::claim(Visitor& visitor, int card) {
  Table& role = *visitor.role;
  if (!canClaim(role, card)) refuse("今天没有可领取的月卡奖励");
  claimedToday(role).set(std::to_string(card), true);
  role.set("nPlayerTickets", role["nPlayerTickets"].integer() + rules()["daily"][card].integer());
  Roles::tell(visitor);
}
