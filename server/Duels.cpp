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

/// Fits a passer-by or a rival to his challenger. As he is, an equal would win or fall within seconds, or,
/// with a gun of the challenger's element, do next to nothing.
void makeSparringPartner(Table& role, const Table& challenger, const Value& tiers) {
  if (!OtherPlayers::levelOfRival(role["nPlayerId"])) Growth::makeVeteran(role);
  Roles::refresh(role);
  const double strength = std::sqrt(role["nCombat"].number() / challenger["nCombat"].number());
  const Value tier = Growth::Tier(tiers, role["nPlayerLevel"].integer()).reached;
  for (const Ref<Table> worn = listOf(Bag::worn(role).items()); const Value& item : worn->items()) {
    const Value type = Items::whole(item.table())->get("type");
    if (type == GlobalDefine::ItemType::GUN) item.table().set("id", tier["gun"]);
    // In the outfit that everybody of his level has he couldn't be told from his challenger.
    if (type == GlobalDefine::ItemType::DRESSED) Bag::takeOff(role, item.table());
  }
  Roles::refresh(role);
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
  constexpr const char* file = "server/duels.json";
  constexpr int seconds = 60;
  Ref<Table> opponent = OtherPlayers::byId(visitor, request["nPlayerId"]);
  if (opponent == visitor.role) refuse("不能挑战自己");
  if (pay) pay();
  if (!opponent->has("sAccount")) {
    opponent = Ref(&parseJson(toJson(opponent)).table());  // a rival himself stays as he is
    makeSparringPartner(*opponent, *visitor.role, DataFiles::kept(file)["sparring"]);
  }
  const auto stage = table({{"file", DataFiles::read(file)->get(kind)}, {"id", 1}});
  Ref<Table> reply = Levels::map(*stage, file, request["sUpdateTime"]);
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

Duels::Outcome Duels::finish(Visitor& visitor, std::string_view kind, const Table& request, const Value& id) {
  const Value battle = Battles::finish(*visitor.role, kind, id), own = visitor.role->get("nPlayerId");
  const bool won = request["vbyWinnerId"] == Value(own.toText());
  if (won) Deeds::noteVictory(*visitor.role, kind, id);
  return {won, won ? battle["opponent"] : own};
}
