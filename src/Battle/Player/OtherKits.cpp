// The kits of soldiers who copy other players. All that these have told is cut down to what a battle can
// bear.
#include <algorithm>

#include "Battle/BattleDefine.h"
#include "Battle/Player/RoleKit.h"
#include "ClientData/Tables/ServerTables.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/Text.h"
#include "Protocol/Player/PetProcess.h"
#include "Protocol/Stages/StageStart.h"

namespace {
constexpr int longestName = 16, longestList = 64, mostParts = 24, mostSkills = 5;
constexpr size_t longestCode = 4096;

/// What is no number counts as the least.
double within(const Value& value, double least, double most) {
  const double number = value.numberOr(least);
  // The test is written so that a NaN fails it and becomes the least value, while std::clamp would
  // pass it on. Between 1 and 1000, a told 1500 gives 1000 and a told -5 gives 1.
  return number > least ? std::min(number, most) : least;
}

std::span<const Value> listOf(const Table& data, const char* field) {
  const auto items = data[field].itemsOrNone();
  // The span copies nothing, so the table must outlive it.
  return items.first(std::min<size_t>(items.size(), longestList));
}

std::string nameOf(const Value& told) {
  std::string name = told.textOr("");
  // The parameter is unsigned because the bytes of UTF-8 letters beyond ASCII are negative in a
  // signed char, and would be erased along with the control characters.
  std::erase_if(name, [](unsigned char c) { return c < ' '; });
  // A UTF-8 character takes at most four bytes, so the first 64 bytes have room for sixteen of the
  // longest. The cut in bytes comes first and bounds the work of the cut in characters.
  const auto pieces = Util::getSubUTF8String(name.substr(0, 4 * longestName), longestName);
  return pieces.empty() ? "" : pieces[0];
}

PlayerLook limited(PlayerLook look) {
  constexpr double mostShots = 30, longestRange = 2000, most = 1e6;
  if (look.dressedList.size() > mostParts) look.dressedList.resize(mostParts);
  // Wings are layouts, as windows are.
  for (std::string& wing : look.wings)
    if (!wing.starts_with("ani_")) wing.clear();
  // An index for which there is no gun feature is dropped, which leaves the look without a gun
  // index.
  if (!look.gunIndex || !BattleUtil::gunFeature(*look.gunIndex)) look.gunIndex.reset();
  if (auto& gun = look.gunInfo)
    gun = {within(gun->shootSpeed, 0, mostShots), within(gun->shootRange, 0, longestRange),
           within(gun->hurtAddition, 0, most), within(gun->ammunitionNum, 1, most)};
  return look;
}

// Name, level and sex are passed in because the two callers find them under different fields,
// while the fighting values have the same names in both tables. Hit points start at 1, so a
// missing or negative number still gives a soldier who has some.
RoleKit kitOf(const Table& data, const Value& name, const Value& level, const Value& sex) {
  constexpr double most = 2e9, highestLevel = 1000;
  RoleKit kit;
  kit.name = nameOf(name);
  // The bounds come before the cast, as converting a double that does not fit into an int is
  // undefined.
  kit.level = static_cast<int>(within(level, 1, highestLevel));
  kit.isMan = sex.integerOr(0) == 0;
  kit.attack = within(data["nAttack"], 0, most);
  kit.defense = within(data["nDefense"], 0, most);
  kit.hp = within(data["nHp"], 1, most);
  kit.crit = within(data["nCrit"], 0, most);
  kit.accurate = within(data["nAccurate"], 0, most);
  return kit;
}

PlayerLook lookOf(std::span<const Value> told, bool isMan) {
  std::vector<Value> codes;
  // Codes that are no text or are too long are left out whole, because half a code would mean
  // something else or nothing.
  for (const Value& code : told)
    if (code.isText() && code.text().size() <= longestCode) codes.push_back(code);
  // The parsed dress is a temporary. It lives until getPlayerDress returns, so the bare pointer
  // may be used within this call only.
  return PlayerProcess::getPlayerDress(LookKind::Battle, PlayerProcess::formatDressed(codes).dressed.get(),
                                       isMan ? 0 : 1);
}

// Of lists that stand side by side, the shortest counts.

void readSkills(RoleKit& kit, const Table& data) {
  const auto ids = listOf(data, "vnSkillId"), levels = listOf(data, "vnSkillLevel"),
             types = listOf(data, "vnSkillType");
  for (size_t i = 0; i < std::min({ids.size(), levels.size(), types.size()}); ++i) {
    // The next slot is one more than the number of skills taken so far. Active, passive, active
    // thus fill slots 1 and 2 without a gap. After the fifth active skill further ones are
    // dropped, but passive ones are still read, and of two with the same id the later level
    // counts.
    const int id = ids[i].integerOr(0), level = levels[i].integerOr(0), slot = std::ssize(kit.skills) + 1;
    if (types[i] == rolePassiveSkill) kit.passiveSkills[id] = level;
    if (types[i] == roleActiveSkill && slot <= mostSkills) kit.skills[slot] = {id, level, ""};
  }
}

Ref<Table> effectsOf(const Table& data) {
  const auto types = listOf(data, "vnEffectType"), values = listOf(data, "vnEffectValue"),
             added = listOf(data, "vsEffectAddValue"), kinds = listOf(data, "vnValueType");
  // Lists of 5, 5, 4 and 5 entries give four effects. The fifth would have no added value, so it
  // is left out.
  const size_t count = std::min({types.size(), values.size(), added.size(), kinds.size()});
  if (count < types.size()) xlog("the opponent's effects are incomplete");
  Ref<Table> effects = list();
  for (size_t i = 0; i < count; ++i)
    effects->append(Record::create("EffectPool", table({{"m_nEffectType", types[i].integerOr(0)},
                                                        {"m_nEffectValue", values[i].integerOr(0)},
                                                        {"m_sEffectAddValue", added[i].textOr("")},
                                                        {"m_nValueType", kinds[i].integerOr(0)}})));
  return effects;
}
}  // namespace

RoleKit RoleKit::ofOpponent(const Table& data) {
  RoleKit kit = kitOf(data, data["sCompetitorName"], data["nCompetitorLevel"], data["nCompetitorSex"]);
  // The sex in the kit chooses the dress, so kitOf has to run before this.
  kit.look = limited(lookOf(listOf(data, "vsAnimationIndexCode"), kit.isMan));
  kit.effects = effectsOf(data);
  readSkills(kit, data);
  if (Table* pets = data["m_tPlayerPetBattle"].tableOrNull())
    kit.pets = PetProcess::getPetList(Record::create("PlayerPetBattle", pets).get());
  return kit;
}

RoleKit RoleKit::ofFriend(const Table& invited) {
  constexpr double ATTACK_XISHU_1 = 0.3, ATTACK_XISHU_2 = 0.1;  // of his own attack; of the player's
  RoleKit kit = kitOf(invited, invited["name"], invited["level"], invited["sex"]);
  const Record* player = findPlayerRecord("PlayerAttributebase");
  // A friend with an attack of 1000 beside a player with 5000 gets 300 + 500 = 800. Without a
  // player record the second part is 0.
  kit.attack =
      kit.attack * ATTACK_XISHU_1 + (player ? player->get("Attack").numberOr(0) : 0) * ATTACK_XISHU_2;
  kit.look = limited(StageStart::lookOf(invited));
  // A friend never brings a vehicle into the battle, whatever his look says.
  kit.look.vehicle.clear();
  return kit;
}
