#include "server/OtherPlayers.h"

#include <algorithm>
#include <numeric>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"
#include "server/Roles.h"

namespace {
constexpr int firstRivalId = 1'000'000;

const Value& rule(std::string_view name) { return DataFiles::kept("server/rivals.json")[name]; }
const Table& servers() { return DataFiles::kept("server/directory.json")[1].table(); }
int rivalsPerServer() { return rule("topLevel").integer() * rule("perLevel").integer(); }

/// The place of a game server in the directory, from 0; one that isn't listed counts as the first.
int placeOfServer(int serviceId) {
  for (int i = 1; i <= servers().length(); ++i)
    if (servers()[i]["serviceId"] == serviceId) return i - 1;
  return 0;
}

/// Each rival gets another pair of words, and neighbours share none.
std::string nameOfRival(int number) {
  constexpr int stride = 77;
  const Table &first = rule("first").table(), &second = rule("second").table();
  const int pair = number * stride % (first.length() * second.length());
  return first[pair % first.length() + 1].toText() + second[pair / first.length() + 1].toText();
}

Ref<Table> makeRival(int id) {
  const int number = id - firstRivalId;
  Ref<Table> role = DataFiles::read("server/newrole.json");
  role->set("nPlayerId", id);
  role->set("nServiceId", servers()[number / rivalsPerServer() + 1]["serviceId"]);
  role->set("sPlayerName", nameOfRival(number));
  role->set("nPlayerSex", number % 5 % 2);
  role->set("bIsRobot", true);
  role->set("nPlayerLevel", OtherPlayers::levelOfRival(id));
  Growth::makeVeteran(*role);
  // So that rivals differ, only some wear an outfit, and the first of each level has forged a little more.
  for (const Ref<Table> worn = listOf(Bag::worn(*role).items()); const Value& item : worn->items()) {
    const Ref<Table> whole = Items::whole(item.table());
    if (whole->get("type") == GlobalDefine::ItemType::DRESSED && number % 3 != 0)
      Bag::takeOff(*role, item.table());
    else if (Items::isGear(*whole) && number % rule("perLevel").integer() == 0)
      item.table().set("level", std::min(item["level"].integerOr(1) + 1, whole->get("maxLevel").integer()));
  }
  Roles::refresh(*role);
  return role;
}

const Table& passersBy() { return *Replies::fromFiles(ProtocolDefine::MAP_MoveOk); }

/// The passer-by of that place, from 1, as this role meets him.
Ref<Table> makePasserBy(const Table& met, int place) {
  constexpr int firstGun = 9001, guns = 3;
  Ref<Table> role = DataFiles::read("server/newrole.json");
  role->set("nPlayerId", passersBy()["vnPlayerId"][place]);
  role->set("nServiceId", met["nServiceId"]);
  role->set("sPlayerName", passersBy()["vsPlayerName"][place]);
  role->set("nPlayerSex", passersBy()["vnPlayerSex"][place]);
  role->set("bIsRobot", passersBy()["vbIsMachine"][place]);
  role->set("nPlayerLevel", met["nPlayerLevel"].integer() + place);
  role->get("worn")[1].table().set("id", firstGun + place % guns);
  Roles::refresh(*role);
  return role;
}
}  // namespace

Ref<Table> OtherPlayers::find(const Memory& memory, const Value& id) {
  static std::map<int, Ref<Table>> rivals;
  if (levelOfRival(id) == 0) return memory.roleById(id);
  Ref<Table>& rival = rivals[id.integer()];
  if (!rival) rival = makeRival(id.integer());
  return rival;
}

Ref<Table> OtherPlayers::byId(Visitor& visitor, const Value& id) {
  if (Ref<Table> found = find(visitor.server.memory(), id)) return found;
  for (int i = 1; i <= passersBy()["vnPlayerId"].table().length(); ++i)
    if (passersBy()["vnPlayerId"][i] == id) return makePasserBy(*visitor.role, i);
  refuse("没有这个玩家");
}

bool OtherPlayers::isPasserBy(const Value& id) {
  return std::ranges::count(passersBy()["vnPlayerId"].table().items(), id) > 0;
}

Ref<Table> OtherPlayers::around(Visitor& visitor) {
  Table& own = *visitor.role;
  auto others = list();
  for (const Value& role : visitor.server.memory().roles().items())
    if (role["nServiceId"] == own["nServiceId"] && role["nPlayerId"] != own["nPlayerId"])
      others->append(role);
  for (int i = 1; i <= passersBy()["vnPlayerId"].table().length(); ++i) others->append(makePasserBy(own, i));
  others->sort([&](const Value& a, const Value& b) {
    return isFriend(own, a["nPlayerId"]) > isFriend(own, b["nPlayerId"]);
  });
  return others;
}

std::vector<int> OtherPlayers::rivalsOf(int serviceId) {
  std::vector<int> ids(rivalsPerServer());
  std::iota(ids.begin(), ids.end(), firstRivalId + placeOfServer(serviceId) * rivalsPerServer());
  return ids;
}

std::vector<int> OtherPlayers::rivalsNear(int serviceId, int level, int count) {
  std::vector<int> ids = rivalsOf(serviceId);
  std::ranges::stable_sort(ids, {}, [&](int id) { return std::abs(levelOfRival(id) - level); });
  ids.resize(std::clamp(count, 0, rivalsPerServer()));
  std::ranges::sort(ids);
  return ids;
}

int OtherPlayers::levelOfRival(const Value& id) {
  if (id.integerOr(0) < firstRivalId) return 0;
  const int number = id.integer() - firstRivalId;
  if (number >= servers().length() * rivalsPerServer()) return 0;
  return rule("topLevel").integer() - number % rivalsPerServer() / rule("perLevel").integer();
}

int OtherPlayers::otherServer(int serviceId) {
  return servers()[(placeOfServer(serviceId) + 1) % servers().length() + 1]["serviceId"].integer();
}

std::string OtherPlayers::serverName(int serviceId) {
  return servers()[placeOfServer(serviceId) + 1]["serviceName"].toText();
}

bool OtherPlayers::isFriend(Table& role, const Value& id) {
  return Roles::part(role, "friends").has(id.toText());
}

int OtherPlayers::assistsAllowed(const Table& role) { return 5 + role["nPlayerVipLevel"].integerOr(0); }

int OtherPlayers::assistsLeft(Table& role) {
  return assistsAllowed(role) - Roles::today(role)["assists"].integerOr(0);
}

void OtherPlayers::countAssist(Table& role) {
  Table& today = Roles::today(role);
  today.set("assists", today["assists"].integerOr(0) + 1);
}
