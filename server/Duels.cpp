#include "server/Duels.h"

#include <cmath>

#include "Battle/BattleDefine.h"
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "platform/io/json.h"
#include "server/Bag.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/Levels.h"
#include "server/OtherPlayers.h"
#include "server/PracticeServer.h"
#include "server/Roles.h"

namespace {
constexpr const char* file = "server/duels.json";

/// Those of his control pad, and the passive ones.
Ref<Table> skillsInUse(Table& role) {
  auto rows = table();
  for (const Ref<Table> all = Growth::skillsOf(role); const Value& skill : all->get("skills").table().items())
    if (skill["nSkillSort"] != 0 || skill["nSkillType"] == rolePassiveSkill)
      rows->append(table({{"nSkillId", skill["nSkillId"]},
                          {"nSkillLevel", skill["nSkillLevel"]},
                          {"nSkillType", skill["nSkillType"]}}));
  return rows;
}

bool isRole(const Table& player) { return player.has("sAccount"); }

Value tierOf(const Table& player) {
  return Growth::Tier(DataFiles::kept(file)["sparring"], player["nPlayerLevel"].integer()).reached;
}

/// A copy of a passer-by or a rival, fitted out for a duel. He keeps his outfit and his combat power, but
/// takes a gun without element: with one of the challenger's element he would do next to nothing.
Ref<Table> armedCopyOf(Table& player) {
  Ref<Table> copy(&parseJson(toJson(&player)).table());
  const bool isPasserBy = !OtherPlayers::levelOfRival(player["nPlayerId"]);
  if (isPasserBy) Growth::makeVeteran(*copy);
  Roles::refresh(*copy);
  const Value combat = copy->get("nCombat");
  for (const Ref<Table> worn = listOf(Bag::worn(*copy).items()); const Value& item : worn->items()) {
    const Value type = Items::whole(item.table())->get("type");
    if (type == GlobalDefine::ItemType::GUN) item.table().set("id", tierOf(player)["gun"]);
    if (type == GlobalDefine::ItemType::DRESSED && isPasserBy)
      Bag::takeOff(*copy, item.table());  // as in town
  }
  Roles::refresh(*copy);
  copy->set("nCombat", combat);
  return copy;
}

/// Fits such a copy to his challenger. As he is, an equal would win or fall within seconds.
void makeSparringPartner(Table& role, const Table& challenger) {
  const double strength = std::sqrt(role["nCombat"].number() / challenger["nCombat"].number());
  const Value tier = tierOf(role);
  const double attack = challenger["nAttack"].number();
  const double defence = std::min(role["nDefense"].number(), attack / 2);
  const double hit = challenger["nHp"].number() * tier["hit"].number() * strength;
  role.set("nDefense", std::floor(defence));
  role.set("nHp", std::floor((attack - defence) * tier["life"].number() * strength));
  role.set("nAttack", std::floor(challenger["nDefense"].number() + hit));
}
}  // namespace

Ref<Table> Duels::begin(Visitor& visitor, std::string_view kind, const Table& request, const Value& id,
                        const std::function<void()>& pay) {
  constexpr int seconds = 60;
  Ref<Table> opponent = OtherPlayers::byId(visitor, request["nPlayerId"]);
  if (opponent == visitor.role) refuse("不能挑战自己");
  if (pay) pay();
  if (!isRole(*opponent)) {
    opponent = armedCopyOf(*opponent);
    makeSparringPartner(*opponent, *visitor.role);
  }
  const auto stage = table({{"file", DataFiles::read(file)->get(kind)}, {"id", 1}});
  Ref<Table> reply = Levels::map(*stage, request["sUpdateTime"]);
  reply->set("bIsSuccess", true);
  reply->set("nBattleTime", seconds);
  for (const char* field : {"nPlayerSex", "nAttack", "nDefense", "nHp", "nCrit", "nAccurate",
                            "vsAnimationIndexCode", "sTakingGuns"})
    reply->set(field, opponent->get(field));
  reply->set("skills", skillsInUse(*opponent));
  reply->set("effects", Growth::effectsOf(*opponent)->get("effects"));
  visitor.ahead.push_back({ProtocolDefine::PET_GetPetSkillAttributeOk, Growth::petsOf(*opponent)});
  Battles::begin(*visitor.role, kind, id).set("opponent", request["nPlayerId"]);
  return reply;
}

Value Duels::looksOf(Table& player) {
  return isRole(player) ? player["vsAnimationIndexCode"] : armedCopyOf(player)->get("vsAnimationIndexCode");
}

Duels::Outcome Duels::finish(Visitor& visitor, std::string_view kind, const Table& request, const Value& id) {
  const Value battle = Battles::finish(*visitor.role, kind, id), own = visitor.role->get("nPlayerId");
  const bool won = request["vbyWinnerId"] == Value(own.toText());
  if (won) Deeds::noteVictory(*visitor.role, kind, id);
  return {won, won ? battle["opponent"] : own};
}
