#include "server/Roles.h"

#include "Global/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "core/utf8.h"
#include "platform/clock.h"
#include "server/DataFiles.h"
#include "server/Items.h"
#include "server/Replies.h"

namespace {

void add(Table& role, std::string_view name, double amount) {
  role.set(name, role.get(name).numberOr(0) + amount);
}

/// Whether the role can wear it, and would gain by that.
bool isStronger(const Table& role, const Table& item) {
  const Ref<Table> found = Items::whole(item);
  const bool isGun = found->get("type") == GlobalDefine::ItemType::GUN;
  if (!isGun && found->get("type") != GlobalDefine::ItemType::EQUIPMENT) return false;
  for (const Value& worn : role["worn"].table().items()) {
    const Ref<Table> own = Items::whole(worn.table());
    const bool isRival =
        own->get("type") == found->get("type") && (isGun || own->get("subType") == found->get("subType"));
    if (isRival && own->get("combat").number() >= found->get("combat").number()) return false;
  }
  return found->get("useLevel").number() <= role["nPlayerLevel"].number();
}

/// Grows with the level and by what the role wears.
struct Attribute {
  std::string_view field, ofItem;
  int atStart, perLevel;
};
constexpr Attribute attributes[] = {{"nAttack", "attack", 100, 12},
                                    {"nDefense", "defense", 50, 6},
                                    {"nHp", "hp", 1000, 120},
                                    {"nCrit", "crit", 20, 3},
                                    {"nAccurate", "accurate", 20, 3}};

/// What the fight is fought with: slot, attributes, look, icon and id of a gun.
std::string takingGun(int slot, const Table& gun) {
  std::string text = std::to_string(slot) + "|";
  for (std::string_view name : {"attack", "defense", "crit", "accurate", "hp"})
    text += std::to_string(gun["otherInfo"][name].integerOr(0)) + (name == "hp" ? "|" : ",");
  return text + gun["animationIndexCode"].toText() + "|" + gun["icon"].toText() + "|" + gun["id"].toText();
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
  for (auto [name, value] : *memory.newRoles) role->set(name, value);
  role->set("nPlayerId", 10001 + memory.roles().length());
  role->set("sAccount", account);
  role->set("nServiceId", serviceId);
  role->set("sPlayerName", name);
  role->set("nPlayerSex", sex);
  role->set("mobilityAt", Clock::seconds());
  refresh(*role);
  memory.roles().append(role);
  return role;
}

void Roles::checkName(const Memory& memory, std::string_view name, int serviceId) {
  if (name.empty() || name.size() > 60 || wellFormedSize(name) < name.size()) refuse("名字不可用");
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

void Roles::refresh(Table& role) {
  const int level = role["nPlayerLevel"].integer();
  double combat = 0;
  role.set("nNextExp", experienceFor(level));
  for (const Attribute& attribute : attributes)
    role.set(attribute.field, attribute.atStart + attribute.perLevel * (level - 1));
  auto looks = table();
  role.set("sTakingGuns", "");
  for (const Value& worn : role["worn"].table().items()) {
    const Ref<Table> item = Items::whole(worn.table());
    for (const Attribute& attribute : attributes)
      add(role, attribute.field, std::max(0, item->get("otherInfo")[attribute.ofItem].integerOr(0)));
    if (!item->get("animationIndexCode").text().empty()) looks->append(item->get("animationIndexCode"));
    if (item->get("type") == GlobalDefine::ItemType::GUN) role.set("sTakingGuns", takingGun(1, *item));
  }
  // Those of the bag that are carried into battle, too. Slots have no gaps.
  int slot = 1;
  for (const auto& [position, gun] : part(role, "carried"))
    if (const int place = placeOf(role["bag"].table(), gun))
      role.set("sTakingGuns", role["sTakingGuns"].toText() + "#" +
                                  takingGun(++slot, *Items::whole(role["bag"][place].table())));
  role.set("vsAnimationIndexCode", looks);
  for (const Attribute& attribute : attributes) combat += role[attribute.field].number();
  role.set("nCombat", combat);
}

Ref<Table> Roles::reward(Visitor& visitor, int gold, int experience) {
  Table& role = *visitor.role;
  const Value oldLevel = role["nPlayerLevel"], oldMobility = role["nMobility"];
  auto result = table({{"nGoldBonus", gold},
                       {"nExpBonus", experience},
                       {"nCurExp", role["nCurrentExp"]},
                       {"nUpgradeExp", role["nNextExp"]}});
  add(role, "nPlayerGold", gold);
  add(role, "nCurrentExp", experience);
  while (role["nCurrentExp"].number() >= role["nNextExp"].number()) {
    add(role, "nCurrentExp", -role["nNextExp"].number());
    add(role, "nPlayerLevel", 1);
    refresh(role);
  }
  result->set("nPlayerLevel", oldLevel);  // from which the bar of the result runs on
  result->set("nNextUpgradeExp", experienceFor(oldLevel.integer() + 1));
  if (role["nPlayerLevel"] != oldLevel) {
    role.set("nMobility", std::max(oldMobility.integer(), setting("nTotalMobility")));
    visitor.push(ProtocolDefine::PLAYER_PlayerUpLevelInfo,
                 table({{"nCurrLevel", oldLevel},
                        {"nUpLevel", role["nPlayerLevel"]},
                        {"nCurrMobility", oldMobility},
                        {"nUpMobility", role["nMobility"]},
                        {"nMaxMobility", setting("nTotalMobility")}}));
  }
  tell(visitor);
  return result;
}

void Roles::tell(Visitor& visitor) {
  const Table& role = *visitor.role;
  visitor.push(ProtocolDefine::PLAYER_UpdatePlayerInfo, table({{"nTicket", role["nPlayerTickets"]},
                                                               {"nGold", role["nPlayerGold"]},
                                                               {"nExp", role["nCurrentExp"]},
                                                               {"nLevel", role["nPlayerLevel"]},
                                                               {"sTitleIcon", role["sPlayerTitleIcon"]},
                                                               {"nVipLevel", role["nPlayerVipLevel"]}}));
}

Ref<Table> Roles::mobility(Table& role) {
  const int interval = std::max(1, setting("nMobilityTime")), most = setting("nTotalMobility");
  const int64_t now = Clock::seconds(), passed = now - static_cast<int64_t>(role["mobilityAt"].number());
  const int missing = std::max(0, most - role["nMobility"].integer());
  add(role, "nMobility", static_cast<double>(std::min<int64_t>(missing, passed / interval)));
  role.set("mobilityAt", now - passed % interval);
  return table({{"nMobility", role["nMobility"]}, {"nMobilityTime", interval - passed % interval}});
}

void Roles::spendMobility(Table& role, int amount) {
  mobility(role);
  if (role["nMobility"].integer() < amount) refuse("体力不足", 3);
  add(role, "nMobility", -amount);
}

void Roles::spendTickets(Table& role, int amount) {
  if (role["nPlayerTickets"].integer() < amount) refuse("钻石不足");
  add(role, "nPlayerTickets", -amount);
}

void Roles::addItem(Table& role, int id, int count) {
  Table& bag = role["bag"].table();
  const Ref<Table> kind = Items::whole(*table({{"id", id}}));
  const int type = kind->get("type").integer();
  if (type == GlobalDefine::ItemType::CURRENCY)
    return add(role, kind->get("countsAs").textOr("nPlayerGold"), count);
  const bool apart = type == GlobalDefine::ItemType::EQUIPMENT || type == GlobalDefine::ItemType::GUN;
  for (const Value& item : bag.items())
    if (!apart && item["id"] == id) return add(item.table(), "count", count);
  add(role, "lastItem", 1);
  bag.append(table({{"playerItemId", role["lastItem"]}, {"id", id}, {"count", count}}));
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

Table& Roles::today(Table& role) {
  const int64_t day = Clock::seconds() / (24 * 60 * 60);
  if (part(role, "today")["day"] != day) role.set("today", table({{"day", day}}));
  return role["today"].table();
}

Table& Roles::part(Table& role, std::string_view name) {
  if (!role[name].isTable()) role.set(name, table());
  return role[name].table();
}

int Roles::placeOf(const Table& items, const Value& playerItemId) {
  for (int i = 1; i <= items.length(); ++i)
    if (items[i]["playerItemId"] == playerItemId) return i;
  return 0;
}
