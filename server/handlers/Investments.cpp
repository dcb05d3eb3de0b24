// Diamonds that come back as more diamonds: the fund pays by levels, the wishing well by chance.
#include "Protocol/ProtocolDefine.h"
#include "core/random.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/Roles.h"
#include "server/handlers/Status.h"

namespace {
using namespace ProtocolDefine;

const Value& rules(std::string_view topic) { return DataFiles::kept("server/investments.json")[topic]; }

void pay(Visitor& visitor, int diamonds) {
  visitor.role->set("nPlayerTickets", visitor.role->get("nPlayerTickets").integer() + diamonds);
  Roles::tell(visitor);
}

// ---- the fund. Its packs are numbered from 1.

enum FundStatus { nothingToClaim, somethingToClaim, allClaimed };
constexpr int buyTheFund = 0;  // in place of a pack's number

const Table& packs() { return rules("fund")["packs"].table(); }
bool isBought(const Table& role) { return role["hasFund"].truthy(); }
bool isClaimed(Table& role, int pack) { return Roles::part(role, "fundPacks").has(std::to_string(pack)); }
bool canClaim(Table& role, int pack) {
  return isBought(role) && packs().has(pack) && !isClaimed(role, pack) &&
         role["nPlayerLevel"].integer() >= packs()[pack]["level"].integer();
}

FundStatus fundStatus(Table& role) {
  for (int pack = 1; pack <= packs().length(); ++pack)
    if (canClaim(role, pack)) return somethingToClaim;
  return static_cast<int>(Roles::part(role, "fundPacks").count()) < packs().length() ? nothingToClaim
                                                                                     : allClaimed;
}

Ref<Table> fundInfo(Visitor& visitor, const Table&) {
  auto rows = list();
  int total = 0;
  for (int pack = 1; pack <= packs().length(); ++pack) {
    total += packs()[pack]["diamonds"].integer();
    rows->append(table({{"nFlagNum", pack},
                        {"nTicket", packs()[pack]["diamonds"]},
                        {"nNeedPlayerLevel", packs()[pack]["level"]},
                        {"bReceived", isClaimed(*visitor.role, pack)}}));
  }
  const int price = rules("fund")["price"].integer();
  return table({{"nNeedVipLevel", rules("fund")["vipLevel"]},
                {"bBought", isBought(*visitor.role)},
                {"nNeedTicket", price},
                {"nTotalTicket", total},
                {"nMultiple", total / price},
                {"packs", rows}});
}

void buyFund(Visitor& visitor) {
  Table& role = *visitor.role;
  if (isBought(role)) refuse("已经购买过了");
  if (role["nPlayerVipLevel"].integerOr(0) < rules("fund")["vipLevel"].integer()) refuse("VIP等级不足");
  Roles::spendTickets(role, rules("fund")["price"].integer());
  role.set("hasFund", true);
  Roles::tell(visitor);
}

void claimPack(Visitor& visitor, int pack) {
  if (!canClaim(*visitor.role, pack)) refuse("不能领取");
  Roles::part(*visitor.role, "fundPacks").set(std::to_string(pack), true);
  pay(visitor, packs()[pack]["diamonds"].integer());
}

Ref<Table> receiveFund(Visitor& visitor, const Table& request) {
  const int pack = request["nFlagNum"].integer();
  pack == buyTheFund ? buyFund(visitor) : claimPack(visitor, pack);
  return table();
}

// ---- the wishing well. Each wish is dearer than the one before.

int wishesMade(const Table& role) { return role["wishes"].integerOr(0); }
int wishesLeft(const Table& role) { return rules("wishes").table().length() - wishesMade(role); }

const Value& nextWish(const Table& role) {
  if (wishesLeft(role) <= 0) refuse("许愿次数已用完");
  return rules("wishes")[wishesMade(role) + 1];
}

Ref<Table> wishTerms(Visitor& visitor, const Table&) {
  const Value& terms = nextWish(*visitor.role);
  return table(
      {{"nNeedTicket", terms["price"]}, {"nMinTicket", terms["least"]}, {"nMaxTicket", terms["most"]}});
}

Ref<Table> wish(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  const Value& terms = nextWish(role);
  Roles::spendTickets(role, terms["price"].integer());
  role.set("wishes", wishesMade(role) + 1);
  const int won = Random::whole(terms["least"].integer(), terms["most"].integer());
  pay(visitor, won);
  return table({{"nTicket", won}, {"bEndWish", wishesLeft(role) == 0}});
}

void tellStatus(Visitor& visitor, Table& reply) {
  Status::tell(visitor, reply, "nFundStatus", fundStatus(*visitor.role));
  reply.set("nWishPoolCount", wishesLeft(*visitor.role));
}

void watchFund(Visitor& visitor) { Status::watch(visitor, "nFundStatus", fundStatus(*visitor.role)); }

const Answers answers = {
    {ACTIVITIES_GetOpenFundInfo, fundInfo},
    {ACTIVITIES_ReceiveOpenFund, receiveFund},
    {ACTIVITIES_GetWishPoolInfo, wishTerms},
    {ACTIVITIES_ReceiveWishPool, wish},
};
const Feature investments({.status = tellStatus, .watch = watchFund});
}  // namespace
