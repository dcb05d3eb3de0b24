#include "server/Roles.h"

#include "Global/State/CarriedGuns.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/LocalTime.h"
#include "server/Names.h"
#include "server/Recovery.h"
#include "server/Replies.h"
#include "server/TaskBook.h"
#include "server/handlers/Shop.h"

namespace {

void add(Table& role, std::string_view name, double amount) {
  role.set(name, role.get(name).numberOr(0) + amount);
}

/// Whether the role can wear it, and would gain by that.
bool isStronger(const Table& role, const Table& item) {
  const Ref<Table> found = Items::whole(item);
  if (!Items::isGear(*found) || found->get("useLevel").number() > role["nPlayerLevel"].number()) return false;
  const Table* rival = Bag::rivalOf(role, item);
  return !rival || Items::whole(*rival)->get("combat").number() < found->get("combat").number();
}

/// What the fight is fought with: slot, attributes, look, icon and id of a gun.
std::string takingGun(int slot, const Table& gun) {
  std::string text = std::to_string(slot) + "|";
  for (std::string_view name : {"attack", "defense", "crit", "accurate", "hp"})
    text += std::to_string(gun["otherInfo"][name].integerOr(0)) + (name == "hp" ? "|" : ",");
  return text + gun["animationIndexCode"].toText() + "|" + gun["icon"].toText() + "|" + gun["id"].toText();
}

/// The one that is worn, and those of the bag that are carried too. Slots have no gaps.
std::string takingGuns(const Table& role) {
  const Table* worn = Bag::wornOfType(role, GlobalDefine::ItemType::GUN);
  if (!worn) return "";
  std::string text = takingGun(1, *Items::whole(*worn));
  int slot = 1;
  for (int position = 2; position <= mostCarriedGuns; ++position)
    for (const Value& item : Bag::of(role).items())
      if (Bag::carriedAt(role, item["playerItemId"]) == position)
        text += "#" + takingGun(++slot, *Items::whole(item.table()));
  return text;
}

/// Names the features that have opened above that level and were announced before. The level-up window has
/// room for a few.
std::string openedAbove(Table& role, int level) {
  constexpr int most = 2;
  const Table& settings = *Replies::fromFiles(ProtocolDefine::SYSTEM_GetIslandStateOk);
  std::string text;
  int count = 0;
  for (int i = 1; i <= settings["vsMenuOpenMark"].table().length(); ++i) {
    const std::string mark = settings["vsMenuOpenMark"][i].toText();
    const std::string_view type = settings["vsMenuOpenType"][i].text();  // "openByLevel-1011"
    const bool wasAnnounced = type[type.find('-') + 3] == '1';
    if (!wasAnnounced || settings["vsMenuOpenLevel"][i].toNumber().integer() <= level ||
        !Roles::isOpen(role, mark))
      continue;
    if (++count > most) return text + "等";
    text += (count > 1 ? "、" : "") + LangMgr::wndName(mark);
  }
  return text;
}

/// The role's table of that name, which is made anew when it is of another day than this.
Table& keptSince(Table& role, std::string_view name, int day) {
  if (Roles::part(role, name)["day"] != day) role.set(name, table({{"day", day}}));
  return role[name].table();
}

}  // namespace

int Roles::experienceFor(int level) { return 100 * level + 20 * level * level; }

int Roles::setting(std::string_view name) {
  const Table* settings = Replies::fromFiles(ProtocolDefine::SYSTEM_GetIslandStateOk);
  return settings ? settings->get(name).integerOr(0) : 0;
}

Ref<Table> Roles::create(Memory& memory, std::string_view account, int serviceId, std::string_view name,
                         int sex) {
  Ref<Table> role = DataFiles::read("server/newrole.json");
  const Value own = parseJson(toJson(memory.newRoles));  // no two share a bag
  for (auto [name, value] : own.table()) role->set(name, value);
  role->set("nPlayerId", 10001 + memory.roles().length());
  role->set("sAccount", account);
  role->set("nServiceId", serviceId);
  role->set("sPlayerName", name);
  role->set("nPlayerSex", sex);
  role->set("mobilityAt", Clock::seconds());
  if (role->get("nPlayerLevel") != 1) {
    Growth::makeVeteran(*role);
    Features::call(&Hooks::veteran, *role);
  }
  refresh(*role);
  memory.roles().append(role);
  return role;
}

void Roles::checkName(const Memory& memory, std::string_view name, int serviceId) {
  constexpr size_t longest = 60;
  if (!Names::isName(name, longest)) refuse("名字不能含有空格或特殊字符");
  if (memory.roleByName(name, serviceId)) refuse("名字已被使用");
}

Ref<Table> Roles::listOf(const Memory& memory, std::string_view account) {
  auto roles = table();
  for (const Value& role : memory.roles().items())
    if (role["sAccount"] == account)
      roles->append(table({{"serviceId", role["nServiceId"]},
                           {"playerName", role["sPlayerName"]},
                           {"playerLevel", role["nPlayerLevel"]}}));
  return roles;
}

bool Roles::isOpen(Table& role, std::string_view feature) {
  const Table& settings = *Replies::fromFiles(ProtocolDefine::SYSTEM_GetIslandStateOk);
  for (int i = 1; i <= settings["vsMenuOpenMark"].table().length(); ++i)
    if (settings["vsMenuOpenMark"][i] == feature)
      return settings["vsMenuOpenLevel"][i].toNumber().number() <= role["nPlayerLevel"].number() &&
             !TaskBook::withholds(role, feature);
  return false;
}

void Roles::checkOpen(Table& role, std::string_view feature) {
  if (!isOpen(role, feature)) refuse("该功能尚未开放");
}

void Roles::checkLevel(const Table& role, const Value& needed) {
  if (role["nPlayerLevel"].number() < needed.number()) refuse("需要角色达到" + needed.toText() + "级");
}

void Roles::refresh(Table& role) {
  Growth::catchUp(role);
  const Bonus bonus = Growth::bonusOf(role);
  const Value stars = Growth::starMaster(role).reached;
  bonus.tell(role);
  role.set("nCombat", bonus.combat());
  role.set("nNextExp", experienceFor(role["nPlayerLevel"].integer()));
  role.set("vsAnimationIndexCode", bonus.looks);
  role.set("vsSpecialAttribute", bonus.remarks);
  role.set("sFullSuitRankIcon", stars.isNil() ? "" : stars["icon"]);
  role.set("sTakingGuns", takingGuns(role));
}

Ref<Table> Roles::rewardBattle(Visitor& visitor, int gold, int experience) {
  const int percentPerLevel = DataFiles::kept("server/shop.json")["vipExperience"].integer();
  const int vipLevel = visitor.role->get("nPlayerVipLevel").integerOr(0);
  const int percent =
      percentPerLevel * std::max(1, vipLevel);  // without a VIP level the text names the first
  const int more = vipLevel > 0 ? experience * percent / 100 : 0;
  Ref<Table> result = reward(visitor, gold, experience + more);
  result->set("nExpBonus", experience);
  result->set("nExpVipAdd", more);
  result->set("sExpVipText",
              "(VIP" + std::to_string(std::max(1, vipLevel)) + "+" + std::to_string(percent) + "%)");
  return result;
}

Ref<Table> Roles::reward(Visitor& visitor, int gold, int experience) {
  Table& role = *visitor.role;
  const Value oldLevel = role["nPlayerLevel"], oldMobility = mobility(role)->get("nMobility");
  auto result = table({{"nGoldBonus", gold},
                       {"nExpBonus", experience},
                       {"nCurExp", role["nCurrentExp"]},
                       {"nUpgradeExp", role["nNextExp"]}});
  add(role, "nPlayerGold", gold);
  add(role, "nCurrentExp", experience);
  while (role["nCurrentExp"].number() >= role["nNextExp"].number()) {
    add(role, "nCurrentExp", -role["nNextExp"].number());
    add(role, "nPlayerLevel", 1);
    role.set("nNextExp", experienceFor(role["nPlayerLevel"].integer()));
  }
  result->set("nPlayerLevel", oldLevel);  // from which the bar of the result runs on
  result->set("nNextUpgradeExp", experienceFor(oldLevel.integer() + 1));
  if (role["nPlayerLevel"] != oldLevel) {
    role.set("nMobility", std::max(oldMobility.integer(), setting("nTotalMobility")));
    auto news = table({{"nCurrLevel", oldLevel},
                       {"nUpLevel", role["nPlayerLevel"]},
                       {"nCurrMobility", oldMobility},
                       {"nUpMobility", role["nMobility"]},
                       {"sCurrUnLock", openedAbove(role, oldLevel.integer())},
                       {"nMaxMobility", setting("nTotalMobility")}});
    Shop::tellGoldPrices(role, *news);
    visitor.push(ProtocolDefine::PLAYER_PlayerUpLevelInfo, news);
  }
  tell(visitor);
  return result;
}

void Roles::tell(Visitor& visitor) {
  Table& role = *visitor.role;
  refresh(role);
  visitor.push(ProtocolDefine::PLAYER_UpdatePlayerInfo,
               table({{"nTicket", role["nPlayerTickets"]},
                      {"nGold", role["nPlayerGold"]},
                      {"nExp", role["nCurrentExp"]},
                      {"nLevel", role["nPlayerLevel"]},
                      {"nMobilityTime", mobility(role)->get("nMobilityTime")},
                      {"sTitleIcon", role["sPlayerTitleIcon"]},
                      {"nVipLevel", role["nPlayerVipLevel"]}}));
  for (auto& [message, known] : visitor.followed) {
    const Ref<Table> fields = known.fieldsOf(role);
    if (const std::string now = toJson(fields); std::exchange(known.last, now) != now)
      visitor.push(message, fields);
  }
}

void Roles::tellAsPlayer(const Table& role, Table& reply) {
  for (const std::string name : {"Attack", "Defense", "Hp", "Crit", "Accurate", "Combat"})
    reply.set("nPlayer" + name, role["n" + name]);
  reply.set("vsPlayerAnimationIndexCode", role["vsAnimationIndexCode"]);
}

Ref<Table> Roles::mobility(Table& role) {
  const int wait =
      recover(role, "nMobility", "mobilityAt", setting("nMobilityTime"), setting("nTotalMobility"));
  return table({{"nMobility", role["nMobility"]}, {"nMobilityTime", wait}});
}

int Roles::skillPoints(Table& role) {
  return recover(role, "nCurrSkillCount", "skillPointsAt", setting("nSkillTime"), setting("nTotalSkill"));
}

void Roles::spendMobility(Table& role, int amount) {
  if (amount == 0) return;  // a battle that costs none doesn't tell the player what has come back
  mobility(role);
  if (role["nMobility"].integer() < amount) refuse("体力不足", 3);
  add(role, "nMobility", -amount);
  Deeds::note(role, "stamina spent", amount);
}

void Roles::spendTickets(Table& role, int amount) {
  if (role["nPlayerTickets"].integer() < amount) refuse("钻石不足");
  add(role, "nPlayerTickets", -amount);
  Deeds::note(role, "diamonds spent", amount);
}

void Roles::addItem(Table& role, int id, int count) {
  const Ref<Table> kind = Items::ofKind(id);
  if (kind->get("type") == GlobalDefine::ItemType::CURRENCY)
    return add(role, kind->get("countsAs").textOr("nPlayerGold"), count);
  const bool apart = Items::isWearable(*kind);
  if (Table* stack = apart ? nullptr : rowWhere(Bag::of(role), "id", id))
    return stack->set("count", stack->get("count").numberOr(1) + count);
  for (int i = 0; i < (apart ? count : 1); ++i) {
    add(role, "lastItem", 1);
    Bag::of(role).append(
        table({{"playerItemId", role["lastItem"]}, {"id", id}, {"count", apart ? 1 : count}}));
  }
}

Ref<Table> Roles::give(Table& role, const Table& items) {
  auto given = table();
  for (const Value& item : items.items()) {
    const int count = item["count"].integerOr(1);
    addItem(role, item["id"].integer(), count);
    given->append(
        table({{"id", item["id"]}, {"count", count}, {"isStronger", isStronger(role, item.table())}}));
  }
  return given;
}

void Roles::offerBetterGear(Visitor& visitor, int afterItem) {
  auto better = table();
  for (const Value& item : Bag::of(*visitor.role).items())
    if (item["playerItemId"].integer() > afterItem && isStronger(*visitor.role, item.table()))
      better->append(item);
  if (!better->empty())
    visitor.push(ProtocolDefine::PLAYER_StrongerEquipmentList, table({{"items", better}}));
}

int Roles::day() { return static_cast<int>(localSeconds() / secondsPerDay); }

Table& Roles::today(Table& role) { return keptSince(role, "today", day()); }

Table& Roles::thisWeek(Table& role) {
  constexpr int mondayToFirstDay = 3;  // 1970 began on a Thursday
  return keptSince(role, "thisWeek", day() - (day() + mondayToFirstDay) % 7);
}

Table& Roles::part(Table& role, std::string_view name) {
  if (!role[name].isTable()) role.set(name, table());
  return role[name].table();
}
