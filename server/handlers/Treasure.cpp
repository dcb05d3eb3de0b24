// The mines: data/server/mines.json says what there is. A role's own mines are won once and for all, and open
// the next floor. Public mines are contested: whoever takes one holds it for some hours, and gets by mail
// what it has yielded.
#include <algorithm>

#include "Protocol/ProtocolDefine.h"
#include "platform/device/clock.h"
#include "server/Battles.h"
#include "server/Campaign.h"
#include "server/DataFiles.h"
#include "server/Duels.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"
#include "server/handlers/Mail.h"

namespace {
using namespace ProtocolDefine;

constexpr const char *minesFile = "server/mines.json", *duel = "mineduel";
constexpr int publicMine = 10;

Ref<Table> floors() { return &DataFiles::read(minesFile)->get("floors").table(); }

bool isWon(Table& role, const Value& mine) {
  return Roles::part(role, "mines")[mine["id"].toText()].truthy();
}

/// Public mines don't count, since others may hold them.
int openFloors(Table& role, const Table& floors) {
  const auto isDone = [&](const Value& mine) { return mine["type"] == publicMine || isWon(role, mine); };
  int open = 1;
  for (const Value& floor : floors.items()) {
    if (!std::ranges::all_of(floor["mines"].table().items(), isDone)) break;
    ++open;
  }
  return std::min(open, floors.length());
}

/// Null when there is none, or none any more.
Ref<Table> findMine(const Value& id) {
  const Ref<Table> all = floors();
  for (const Value& floor : all->items())
    if (Ref<Table> mine = rowWhere(floor["mines"].table(), "id", id)) return mine;
  return nullptr;
}

Ref<Table> mineOf(const Value& id) {
  if (Ref<Table> mine = findMine(id)) return mine;
  refuse("没有这个矿洞");
}

Ref<Table> publicMineOf(const Value& id) {
  Ref<Table> mine = mineOf(id);
  if (mine->get("type") != publicMine) refuse("这个矿洞不能争夺");
  return mine;
}

// ---- who holds a public mine

constexpr int secondsPerHour = 60 * 60;

/// The numbers of a holding: how long it lasts, how long nobody may seize it, and what a seizure takes.
const Value& rule(std::string_view name) { return DataFiles::kept(minesFile)["holding"][name]; }

/// A public mine as it stands for all players of a game server. Its guards hold it when nobody else does. A
/// mine that "isHeld" has a rival in their place, who has always mined for half of his time.
class Holding {
 public:
  Holding(Visitor& visitor, const Table& mine)
      : mine_(mine), state_(Roles::part(visitor.shared("mines"), mine["id"].toText())) {
    const double now = Clock::seconds();
    if (isTaken() && state_["since"].number() > now) state_.set("since", now);  // the clock was set back
    since_ = isTaken() ? state_["since"].number() : now - lasts() / 2;
    if (isTaken())
      holder = OtherPlayers::byId(visitor, state_["holder"]);
    else if (mine["isHeld"].truthy())
      holder = OtherPlayers::byId(
          visitor, OtherPlayers::rivalsNear(visitor.serviceId, mine["level"].integer(), 1).front());
  }

  Ref<Table> holder;  // null for the guards

  /// By a player, who may have won it from its guards or its rival.
  bool isTaken() const { return state_.has("holder"); }
  bool isHeldBy(const Value& playerId) const { return holder && holder->get("nPlayerId") == playerId; }
  double secondsLeft() const { return holder ? std::max(0.0, since_ + lasts() - Clock::seconds()) : 0; }
  double protectedFor() const {
    const double ends = since_ + rule("protectedMinutes").number() * 60;
    return isTaken() ? std::max(0.0, ends - Clock::seconds()) : 0;
  }
  int perHour() const { return mine_["yields"]["count"].integer(); }
  int most() const { return perHour() * rule("hours").integer(); }
  int mined() const {
    return holder ? static_cast<int>(perHour() * (lasts() - secondsLeft()) / secondsPerHour) : 0;
  }
  int seized() const { return mined() * rule("seizedPercent").integer() / 100; }

  /// Gives it to the visitor. Who loses it keeps what a seizure leaves.
  void take(Visitor& visitor) {
    const std::string name = visitor.role->get("sPlayerName").toText();
    pay(visitor, mined() - seized(), name + "夺走了您的矿场，这是您保住的产出。");
    state_.set("holder", visitor.role->get("nPlayerId"));
    state_.set("since", Clock::seconds());
  }
  void end(Visitor& visitor) {
    pay(visitor, most(), "您对矿场的占领已经结束，这是它的产出。");
    state_.remove("holder");
  }
  static bool isOver(const Value& state) {
    return state["holder"].truthy() && state["since"].number() + lasts() <= Clock::seconds();
  }

  /// Who has challenged its holders, the latest first.
  Table& challenges() const { return Roles::part(state_, "challenges"); }
  void noteChallenge(const Table& challenger) {
    constexpr int kept = 20;
    challenges().insertAt(1, table({{"id", challenger["nPlayerId"]}, {"at", Clock::seconds()}}));
    if (challenges().length() > kept) challenges().removeAt(kept + 1);
  }

 private:
  static int lasts() { return rule("hours").integer() * secondsPerHour; }
  /// Rivals get no mail.
  void pay(Visitor& visitor, int amount, const std::string& text) const {
    const Ref<Table> role = holder ? visitor.server.memory().roleById(holder->get("nPlayerId")) : nullptr;
    if (!role) return;
    auto items = list();
    if (amount > 0) items->append(table({{"id", mine_["yields"]["id"]}, {"count", amount}}));
    Mail::send(*role, {"矿洞", mine_["name"].toText(), text, items});
  }

  const Table& mine_;
  Table& state_;
  double since_;
};

void endHoldings(Visitor& visitor) {
  for (const auto& [id, state] : visitor.shared("mines"))
    if (const Ref<Table> mine = Holding::isOver(state) ? findMine(id.toNumber()) : nullptr)
      Holding(visitor, *mine).end(visitor);
}

/// As it stands now.
Holding holdingOf(Visitor& visitor, const Table& mine) {
  endHoldings(visitor);
  return {visitor, mine};
}

int heldBy(Visitor& visitor) {
  int count = 0;
  for (const auto& [id, state] : visitor.shared("mines"))
    count += state["holder"] == visitor.role->get("nPlayerId");
  return count;
}

/// How many mines a role may hold, by its VIP level.
struct Allowance {
  explicit Allowance(const Table& role) {
    for (const Value& tier : rule("most").table().items())
      if (tier["vipLevel"].number() <= role["nPlayerVipLevel"].numberOr(0))
        count = tier["count"].integer();
      else if (next.isNil())
        next = tier;
  }
  int count = 0;
  Value next;  // the tier that allows more, if there is one
};

/// Refuses unless the visitor may take the mine once it is won.
void checkMayHold(Visitor& visitor) {
  if (heldBy(visitor) >= Allowance(*visitor.role).count) refuse("您占领的矿场已达上限");
}

void addHolder(const Holding& holding, Table& fields) {
  if (!holding.holder) return;
  fields.set("nHolderId", holding.holder->get("nPlayerId"));
  fields.set("sHolderName", holding.holder->get("sPlayerName"));
  fields.set("nHolderLevel", holding.holder->get("nPlayerLevel"));
  fields.set("nProtectRemain", holding.protectedFor());
}

// ---- what players are told

std::string iconOf(const Value& item) { return Items::whole(item.table())->get("icon").toText(); }

/// Floor 0 is asked for by whoever opens the mines; he learns the floors, too.
Ref<Table> mineList(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> all = floors();
  const int open = openFloors(role, *all), wanted = request["nMineLevel"].integer();
  const int shown = wanted == 0 ? open : std::clamp(wanted, 1, open);
  auto names = table(), mines = table();
  for (int i = 1; wanted == 0 && i <= open; ++i)
    names->append(table({{"nLevelIds", i}, {"sLevelNames", all->get(i)["name"]}}));
  for (const Value& mine : all->get(shown)["mines"].table().items()) {
    auto row = table({{"nMineId", mine["id"]},
                      {"sMineName", mine["name"]},
                      {"sMineIcon", mine["icon"]},
                      {"sMineCoord", mine["at"]},
                      {"nPointsType", mine["type"]},
                      {"bCanFight", mine["level"].number() <= role["nPlayerLevel"].number()},
                      {"bIsClearance", isWon(role, mine)},
                      {"bHasThief", false},
                      {"nHolderId", 0},
                      {"sHolderName", ""},
                      {"nProtectRemain", 0},
                      {"sParentIds", ""},
                      {"nHolderLevel", 0},
                      {"sMineTreasureIcon", iconOf(mine["yields"])}});
    if (mine["type"] == publicMine) addHolder(holdingOf(visitor, mine.table()), *row);
    mines->append(row);
  }
  return table({{"floors", names},
                {"mines", mines},
                {"nLevelId", shown},
                {"nCurLevelId", open},
                {"nMaxLevelId", all->length()}});
}

Ref<Table> mineInfo(const Table& request) {
  const Ref<Table> mine = mineOf(request["nPointsId"]);
  const int suggested = Campaign::suggestedCombat(*mine);
  return table({{"nTreasureItemId", mine->get("yields")["id"]},
                {"sTreasureIcon", iconOf(mine->get("yields"))},
                {"nTreasureOutNum", mine->get("yields")["count"]},
                {"nPointsId", mine->get("id")},
                {"nPointsType", mine->get("type")},
                {"nConsume", mine->get("cost")},
                {"sRemark", mine->get("remark")},
                {"sName", mine->get("name")},
                {"nSuggestCombat", suggested},
                {"nSuggestCombatStar", suggested * 115 / 100}});
}

Ref<Table> openMineInfo(Visitor& visitor, const Table& request) {
  const Ref<Table> mine = publicMineOf(request["nPointsId"]);
  const Holding holding = holdingOf(visitor, *mine);
  const Allowance allowed(*visitor.role);
  Ref<Table> info = mineInfo(request);
  addHolder(holding, *info);
  info->set("nHolderSex", holding.holder ? holding.holder->get("nPlayerSex") : Value(0));
  info->set("sFreeMaxRemark",
            "占领满" + rule("hours").toText() + "小时共产出" + std::to_string(holding.most()));
  info->set("nHoldGrapPercent", rule("seizedPercent"));
  info->set("nHoldGrapNum", holding.seized());
  info->set("nHoldAccumulateNum", holding.mined());
  info->set("nHoldRestNum", holding.holder ? holding.most() - holding.mined() : 0);
  info->set("nHoldRemain", holding.secondsLeft());
  info->set("bHoldCountLimit", heldBy(visitor) >= allowed.count);
  info->set("nNextVipLevel", allowed.next.isNil() ? Value(0) : allowed.next["vipLevel"]);
  info->set("nNextVipCount", allowed.next.isNil() ? Value(0) : allowed.next["count"]);
  return info;
}

Ref<Table> challengeLog(Visitor& visitor, const Table& request) {
  const Ref<Table> mine = publicMineOf(request["nPointsId"]);
  auto rows = table();
  for (const Value& challenge : holdingOf(visitor, *mine).challenges().items()) {
    const Ref<Table> player = OtherPlayers::byId(visitor, challenge["id"]);
    rows->append(table({{"nPlayerId", challenge["id"]},
                        {"sPlayerName", player->get("sPlayerName")},
                        {"nPlayerLevel", player->get("nPlayerLevel")},
                        {"nPlayerSex", player->get("nPlayerSex")},
                        {"nChallengeTime", challenge["at"]}}));
  }
  return table({{"challenges", rows}});
}

Ref<Table> ownMineInfo(Visitor&, const Table& request) {
  Ref<Table> info = mineInfo(request);
  info->set("sMaybeDropRemark", "可能掉落");
  info->set("items", mineOf(request["nPointsId"])->get("drops"));
  return info;
}

// ---- battles

/// Takes the stamina for a mine's guards or its holder.
void payEntry(Table& role, const Table& mine) {
  Roles::checkLevel(role, mine["level"]);
  Roles::spendMobility(role, mine["cost"].integer());
}

/// Gives a won public mine to the visitor, unless somebody else was faster. The result is what he has seized.
int takeOver(Visitor& visitor, const Table& mine, const Value& loserId = nil) {
  Holding holding = holdingOf(visitor, mine);
  if (holding.isTaken() && !holding.isHeldBy(loserId)) {
    const std::string faster = holding.holder->get("sPlayerName").toText();
    visitor.push(SYSTEM_ShowMessageOk, table({{"sMessage", faster + "抢先占领了这个矿场"}}));
    return 0;
  }
  const int seized = holding.seized();
  holding.take(visitor);
  return seized;
}

void noteVictory(Table& role, const Table& mine) {
  Roles::part(role, "mines").set(mine["id"].toText(), true);
}

Ref<Table> beginMine(Visitor& visitor, const Table& request) {
  const Ref<Table> mine = mineOf(request["nPointsId"]);
  if (mine->get("type") == publicMine) {
    if (holdingOf(visitor, *mine).holder) refuse("矿场已被占领");
    checkMayHold(visitor);
  }
  payEntry(*visitor.role, *mine);
  Battles::begin(*visitor.role, "mine", mine->get("id"));
  return Levels::start(*mine, request["sUpdateTime"]);
}

/// Gives the goods of a mine whose guards are beaten. An own one yields at once, a public one to its holder.
Ref<Table> conquer(Visitor& visitor, const Table& mine) {
  noteVictory(*visitor.role, mine);
  auto goods = listOf(mine["drops"].table().items());
  if (mine["type"] == publicMine)
    takeOver(visitor, mine);
  else
    goods->insertAt(1, mine["yields"]);
  return Roles::give(*visitor.role, *goods);
}

Ref<Table> passMine(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> mine = mineOf(request["nPointsId"]);
  const bool won = request["nHp"].number() > 0;
  (won ? Battles::win : Battles::finish)(role, "mine", mine->get("id"));
  const int level = mine->get("level").integer();
  // Before the reward, which tells the client his gold.
  const Ref<Table> items = won ? conquer(visitor, *mine) : nullptr;
  Ref<Table> reply = Roles::rewardBattle(visitor, won ? 20 * level : 0, won ? 12 * level : 0);
  Battles::addStamina(*reply, role);
  if (!won) return reply;
  Battles::tellGold(*items, reply->get("nGoldBonus").integer());
  reply->set("nStar", 3);
  reply->set("items", items);
  return reply;
}

Ref<Table> beginDuel(Visitor& visitor, const Table& request) {
  const Ref<Table> mine = publicMineOf(request["nPointsId"]);
  Holding holding = holdingOf(visitor, *mine);
  if (!holding.isHeldBy(request["nPlayerId"])) refuse("矿场已经易主");
  if (holding.protectedFor() > 0) refuse("矿场还在保护时间内");
  return Duels::begin(visitor, duel, request, mine->get("id"), [&] {
    checkMayHold(visitor);
    payEntry(*visitor.role, *mine);
    holding.noteChallenge(*visitor.role);
  });
}

Ref<Table> finishDuel(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> mine = publicMineOf(request["nPointsId"]);
  const auto [won, loserId] = Duels::finish(visitor, duel, request, mine->get("id"));
  auto reply = table({{"nLoserId", loserId}});
  Battles::addStamina(*reply, role);
  if (!won) return reply;
  noteVictory(role, *mine);
  if (const int seized = takeOver(visitor, *mine, loserId); seized > 0)
    reply->set("items",
               Roles::give(role, *list({table({{"id", mine->get("yields")["id"]}, {"count", seized}})})));
  return reply;
}

const Answers answers = {
    {TREASURE_FightMine, beginsBattle<beginDuel>},
    {TREASURE_FightMineOver, paidOnce<finishDuel>},
    {TREASURE_GetMineList, mineList},
    {TREASURE_GetMyMineInfo, ownMineInfo},
    {TREASURE_GetOpenMineInfo, openMineInfo},
    {TREASURE_GetChallengeLog, challengeLog},
    {TREASURE_BeginMine, beginsBattle<beginMine>},
    {TREASURE_PassMine, paidOnce<passMine>},
};
const Feature mines({.watch = endHoldings, .payDue = endHoldings});

}  // namespace
