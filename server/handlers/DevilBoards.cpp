#include "server/handlers/DevilBoards.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/BossStrength.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"
#include "server/handlers/Mail.h"

namespace {
using namespace ProtocolDefine;

constexpr std::string_view single = "single", total = "total";
constexpr int essence = GlobalDefine::tPlayerExtendItemId::JINGYUAN;

const Table& rules() { return DataFiles::kept(DevilBoards::file); }
const Table& bandsOf(std::string_view board) { return rules()["bands"][board].table(); }

/// The damage of a game server's roles, by their ids.
Table& damageOf(const Memory& memory, int serviceId, std::string_view board) {
  return Roles::part(Roles::part(memory.gameServer(serviceId), "devilBoards"), board);
}

/// In a fight a rival takes about the life of the weakest devil of his level. It differs from day to day.
double rivalsDamage(int id, std::string_view board, int day) {
  std::mt19937 chance(static_cast<unsigned>(id) * 1000u + static_cast<unsigned>(day));
  const double life = BossStrength::value(rules()["kinds"][1], "hp", OtherPlayers::levelOfRival(id));
  const double best = life * (0.4 + static_cast<double>(chance() % 700) / 1000);
  return std::floor(board == single ? best : best * (1 + static_cast<double>(chance() % 40) / 10));
}

struct Entry {
  int id;
  double damage;
};

/// The best first.
std::vector<Entry> ranking(const Memory& memory, int serviceId, std::string_view board, int day) {
  std::vector<Entry> entries;
  for (auto [id, damage] : damageOf(memory, serviceId, board))
    entries.push_back({id.toNumber().integer(), damage.number()});
  const Value& rivals = rules()["rivals"];
  for (int id : OtherPlayers::rivalsNear(serviceId, rivals["level"].integer(), rivals["count"].integer()))
    entries.push_back({id, rivalsDamage(id, board, day)});
  std::ranges::sort(entries, {}, [](const Entry& entry) { return std::pair(-entry.damage, entry.id); });
  return entries;
}

std::vector<Entry> todaysRanking(Visitor& visitor, std::string_view board) {
  return ranking(visitor.server.memory(), visitor.serviceId, board, Roles::day());
}

/// From 1; 0 for one who isn't on the board.
int placeOf(const std::vector<Entry>& entries, const Value& id) {
  const auto found = std::ranges::find(entries, id.integer(), &Entry::id);
  return found == entries.end() ? 0 : static_cast<int>(found - entries.begin()) + 1;
}

/// The leaders, and the role between its neighbours when it isn't among them.
Ref<Table> showBoard(Visitor& visitor, const Table& request) {
  constexpr int leaders = 10;
  const std::string_view board = request["nRankType"] == 0 ? total : single;
  const std::vector<Entry> entries = todaysRanking(visitor, board);
  const int own = placeOf(entries, visitor.role->get("nPlayerId"));
  auto rows = table(), bands = table();
  for (int place = 1; place <= std::ssize(entries); ++place) {
    if (place > leaders && (own <= leaders || std::abs(place - own) > 1)) continue;
    const Ref<Table> player = OtherPlayers::byId(visitor, entries[place - 1].id);
    auto row = table({{"nPlayerRank", place}, {"sPlayerHurt", Value(entries[place - 1].damage).toText()}});
    for (auto field : {"nPlayerId", "sPlayerName", "nPlayerSex", "nPlayerLevel"})
      row->set(field, player->get(field));
    rows->append(row);
  }
  for (const Value& band : bandsOf(board).items())
    bands->append(table({{"nFirstRank", band["first"]},
                         {"nSecondRank", band["last"]},
                         {"sItemIcon", Items::ofKind(essence)->get("icon")},
                         {"nItemNum", band["essence"]}}));
  return table({{"rows", rows},
                {"bands", bands},
                {"bIsShowMe", own > leaders},
                {"nMyNum", leaders},
                {"nRankType", request["nRankType"]}});
}

Ref<Table> explainBoards(Visitor&, const Table&) {
  auto reply = table({{"sRemark", "排行榜每天重置，精元奖励在一天结束时通过邮件发放。"}});
  for (auto [board, field] : {std::pair{total, "vsTotalReward"}, {single, "vsSingleReward"}}) {
    auto places = table(), rewards = table();
    for (const Value& band : bandsOf(board).items()) {
      std::string text = "第" + band["first"].toText();
      if (band["last"] != band["first"]) text.append("至").append(band["last"].toText());
      places->append(text + "名");
      rewards->append("精元×" + band["essence"].toText());
    }
    reply->set(std::string(field) + "Rank", places);
    reply->set(std::string(field) + "Value", rewards);
  }
  return reply;
}

Mail::Letter prizeLetter(std::string_view board, int place, const Value& amount) {
  const std::string name = board == single ? "单次伤害榜" : "累计伤害榜";
  return {"魔神", name + "奖励", "您在魔神" + name + "上排名第" + std::to_string(place) + "，这是您的奖励。",
          list({table({{"id", essence}, {"count", amount}})})};
}

void payPlaces(PracticeServer& server, int serviceId) {
  const Memory& memory = server.memory();
  const int day = Roles::part(memory.gameServer(serviceId), "devilBoards")["day"].integerOr(0);
  for (std::string_view board : {single, total})
    for (int place = 0; const Entry& entry : ranking(memory, serviceId, board, day)) {
      ++place;
      const Ref<Table> role = memory.roleById(entry.id);
      for (const Value& band : bandsOf(board).items())
        if (role && band["first"].integer() <= place && place <= band["last"].integer())
          Mail::send(*role, prizeLetter(board, place, band["essence"]));
    }
  memory.gameServer(serviceId).remove("devilBoards");
}

const Answers answers = {{DEVIL_GetDevilTop, showBoard}, {DEVIL_GetTopRewardInfo, explainBoards}};
const Feature boards({.dayEnd = payPlaces});
}  // namespace

void DevilBoards::noteDamage(Visitor& visitor, double more, double inThisFight) {
  if (inThisFight <= 0) return;
  const std::string id = visitor.role->get("nPlayerId").toText();
  Table &best = damageOf(visitor.server.memory(), visitor.serviceId, single),
        &sum = damageOf(visitor.server.memory(), visitor.serviceId, total);
  best.set(id, std::max(best[id].numberOr(0), inThisFight));
  sum.set(id, sum[id].numberOr(0) + more);
  visitor.shared("devilBoards").set("day", Roles::day());
}

void DevilBoards::addStanding(Visitor& visitor, Table& reply) {
  const Value& id = visitor.role->get("nPlayerId");
  const auto damage = [&](std::string_view board) {
    return Value(damageOf(visitor.server.memory(), visitor.serviceId, board)[id.toText()].numberOr(-1));
  };
  reply.set("nCurrHurt", damage(single));
  reply.set("nCurrHurtRank", placeOf(todaysRanking(visitor, single), id));
  reply.set("sTotalHurt", damage(total).toText());
  reply.set("nTotalHurtRank", placeOf(todaysRanking(visitor, total), id));
}
