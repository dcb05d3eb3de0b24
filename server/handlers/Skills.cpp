// The soldier's skills. A role's "skills" are those that it has learnt, each {id, level, slot}; one that
// isn't on the control pad has no slot. Learning and raising cost gold and a skill point.
#include "Battle/BattleDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Features.h"
#include "server/GameTables.h"
#include "server/Growth.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

int padSlots() { return Growth::rules("skills")["slots"].integer(); }
Table& learnt(Table& role) { return Roles::part(role, "skills"); }
bool isActive(const Table& row) { return row["skillType"] == roleActiveSkill; }
const Value& textsOf(const Table& row) { return Growth::rules("skills")["texts"][row["skillId"].toText()]; }
std::string iconOf(const Table& row) { return "skill/icon_skill_" + row["skillId"].toText() + ".png"; }

/// The rows of all that a soldier can learn.
std::vector<const Table*> soldierSkills() {
  std::vector<const Table*> rows;
  for (const Value& row : Tables::rows(Tables::skills)->items())
    if (isActive(row.table()) || row["skillType"] == rolePassiveSkill) rows.push_back(&row.table());
  return rows;
}

/// The "level" or "slot" that the role has it at; 0: none.
int own(Table& role, const Table& row, const char* member) {
  const Table* skill = rowWhere(learnt(role), "id", row["skillId"]);
  return skill ? skill->get(member).integerOr(0) : 0;
}

/// Nil at the highest level.
const Value& nextLevel(Table& role, const Table& row) {
  return row["skillLevelList"][own(role, row, "level") + 1];
}

void raise(Table& role, const Table& row, int level) {
  if (Table* skill = rowWhere(learnt(role), "id", row["skillId"])) return skill->set("level", level);
  const int slot = isActive(row) ? Growth::freeSlot(learnt(role), padSlots()) : 0;
  learnt(role).append(table({{"id", row["skillId"]}, {"level", level}, {"slot", slot ? Value(slot) : nil}}));
}

/// What a skill does at a level, in words: its "effect" with that level's values in place of "{para1}", and
/// of "{para1%}" for one that counts in ten-thousandths. Empty for a level that it hasn't.
std::string effectOf(const Table& row, int level) {
  const Value& values = row["skillLevelList"][level];
  std::string text = values.isNil() ? "" : textsOf(row)["effect"].textOr("");
  for (size_t from; (from = text.find('{')) != text.npos;) {
    const size_t to = text.find('}', from);
    const bool isShare = text[to - 1] == '%';
    const double value = values[text.substr(from + 1, to - from - 1 - isShare)].number();
    text.replace(from, to - from + 1,
                 Value(isShare ? value / 100 : value).toText().append(isShare ? "%" : ""));
  }
  return text;
}

/// Where it stands, and what the next level needs.
Ref<Table> progressOf(Table& role, const Table& row) {
  const Value& next = nextLevel(role, row);
  return table({{"nCurrLevel", own(role, row, "level")},
                {"sSkillDesc", textsOf(row)["does"]},
                {"sAddAttribute", effectOf(row, own(role, row, "level"))},
                {"sUpLevelAdd", effectOf(row, own(role, row, "level") + 1)},
                {"nNeedLevel", next.isNil() ? Value(-1) : next["needLevel"]},
                {"nNeedGold", next.isNil() ? Value(-1) : next["needGold"]}});
}

Ref<Table> skillList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  auto rows = table();
  for (const Table* row : soldierSkills()) {
    const Ref<Table> told = progressOf(role, *row);
    for (const auto& [field, value] : {std::pair<const char*, Value>{"nSkillId", row->get("skillId")},
                                       {"sSkillName", row->get("remark")},
                                       {"sSkillIcon", iconOf(*row)},
                                       {"nSkillType", row->get("skillType")},
                                       {"bIsStudy", own(role, *row, "level") == 0},
                                       {"nOpenLevel", row->get("needLevel")},
                                       {"nOpenGeneStar", -1},
                                       {"nMaxLevel", row->get("maxLevel")},
                                       {"nAttributeType", row->get("attributeType")},
                                       {"nSkillSort", own(role, *row, "slot")}})
      told->set(field, value);
    rows->append(told);
  }
  return table({{"skills", rows},
                {"vnOpenVipLevel", listOf(std::vector(padSlots(), 0))},
                {"nSkillTime", Roles::skillPoints(role)}});
}

Ref<Table> upSkill(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Table& row = Growth::skillRow(request["nSkillId"]);
  if (!std::ranges::count(soldierSkills(), &row)) refuse("没有这个技能");
  const int level = own(role, row, "level");
  if (request["nLevel"] != level || request["bIsStudy"].truthy() != (level == 0)) refuse("技能等级已变化");
  const Value& next = nextLevel(role, row);
  if (next.isNil()) refuse("技能已达到最高等级");
  Roles::checkLevel(role, next["needLevel"]);
  const int wait = Roles::skillPoints(role);
  if (role["nCurrSkillCount"].integer() < 1) refuse("技能点不足");
  Bag::pay(role, next["needGold"].integer());
  role.set("nCurrSkillCount", role["nCurrSkillCount"].integer() - 1);
  raise(role, row, level + 1);
  Roles::tell(visitor);
  const Ref<Table> reply = progressOf(role, row);
  reply->set("nSkillTime", wait);
  return reply;
}

/// A slot for each skill of the list, in its order; 0: none.
Ref<Table> saveSlots(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const auto rows = soldierSkills();
  const auto slots = request["vnSkillSort"].table().items();
  if (slots.size() != rows.size()) refuse("技能位置不对");
  for (size_t i = 0; i < rows.size(); ++i) {
    const bool fits = slots[i].integer() > 0 && slots[i].integer() <= padSlots() && isActive(*rows[i]) &&
                      own(role, *rows[i], "level") > 0 && std::ranges::count(slots, slots[i]) == 1;
    if (slots[i] != 0 && !fits) refuse("技能位置不对");
  }
  for (size_t i = 0; i < rows.size(); ++i)
    if (Table* skill = rowWhere(learnt(role), "id", rows[i]->get("skillId")))
      skill->set("slot", slots[i] == 0 ? nil : slots[i]);
  Roles::tell(visitor);
  return table();
}

Ref<Table> hasNewSkill(Table& role) {
  return table({{"bIsNew", std::ranges::any_of(soldierSkills(), [&](const Table* row) {
                   return own(role, *row, "level") == 0 &&
                          row->get("needLevel").number() <= role["nPlayerLevel"].number();
                 })}});
}

/// The menu's red dot is told at the login, and from then on whenever it changes.
void tellRedDot(Visitor& visitor, Table&) {
  visitor.push(SKILL_CheckSkillStatusOk, follow(visitor, SKILL_CheckSkillStatusOk, hasNewSkill));
}
const Feature skills({.status = tellRedDot});

const Answers answers = {{SKILL_GetSkillAttribute, followed<SKILL_GetSkillAttributeOk, Growth::skillsOf>},
                         {SKILL_GetSkillListInfo, skillList},
                         {SKILL_UpSkill, upSkill},
                         {SKILL_SaveSkillSort, saveSlots},
                         {SKILL_CheckSkillStatus, followed<SKILL_CheckSkillStatusOk, hasNewSkill>}};
}  // namespace

const Table& Growth::skillRow(const Value& id) {
  const Table* row = rowWhere(*Tables::rows(Tables::skills), "skillId", id);
  if (!row) refuse("没有这个技能");
  return *row;
}

Ref<Table> Growth::skillsOf(Table& role) {
  auto rows = table();
  for (const Value& skill : learnt(role).items()) {
    const Table& row = skillRow(skill["id"]);
    rows->append(table({{"nSkillId", skill["id"]},
                        {"nSkillLevel", skill["level"]},
                        {"nSkillType", row["skillType"]},
                        {"sSkillIcon", iconOf(row)},
                        {"nSkillSort", skill["slot"].integerOr(0)}}));
  }
  return table({{"skills", rows}});
}

/// Each a little after it has opened, and raised at half the pace that gold could buy.
void Growth::setVeteranSkills(Table& role) {
  const Value& pace = rules("skills");
  auto rows = soldierSkills();
  std::ranges::stable_sort(rows, {}, [](const Table* row) { return row->get("needLevel").integer(); });
  for (const Table* row : rows) {
    const int since =
        role["nPlayerLevel"].integer() - row->get("needLevel").integer() - pace["veteranAfter"].integer();
    if (since < 0) break;
    const int level = std::min(1 + since / pace["veteranEvery"].integer(), row->get("maxLevel").integer());
    if (own(role, *row, "level") < level) raise(role, *row, level);
  }
}
