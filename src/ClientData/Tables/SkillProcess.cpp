/*
 * Keeps the levels of skills and the buffs, and finds them by id. A list from the server is first
 * brought into the form of the copy on the device and then taken up by the same functions that
 * read a copy, so both ways give the same data. Each take-up builds a fresh set and puts it in
 * place only when it has rows. Skills live in m_tSkillTemp and buffs in GlobalData; a skill level
 * that is missing here is looked up in a file.
 */
#include "ClientData/Tables/SkillProcess.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Timer.h"
#include "core/error.h"

namespace {

// Levels by skill id, in the order of the list they came in. Level n is the entry at n - 1,
// whatever its SkillLevel says.
std::unordered_map<int, std::vector<PlayerSkillLevel>> m_tSkillTemp;

// The server's name stands first and the copy's name second. The shared names in skillEntry and
// PlayerSkillLevel::take have to match the second ones.
constexpr ServerRows::Column skillColumns[] = {
    {"skillType", "m_nSkillType"},       {"maxLevel", "m_nMaxLevel"},
    {"skillStatus", "m_bSkillStatus"},   {"needLevel", "m_nNeedLevel"},
    {"scptableName", "m_sScpTableName"}, {"attributeType", "m_nAttributeType"}};
// buffOf reads by the second names, so a change to one of them has to be made there too, and it
// makes copies already written unreadable for that column.
constexpr ServerRows::Column buffColumns[] = {
    {"id", "m_nEffectId"},           {"norAni", "m_sNorAnimation"}, {"ani", "m_sArmAnimation"},
    {"effectName", "m_sEffectName"}, {"gainType", "m_nGainType"},   {"remark", "m_sRemark"},
    {"value1", "m_nParma1"},         {"value2", "m_nParma2"},       {"actionTime", "m_nActionTime"},
    {"effectScp", "m_sEffectScp"}};

/// Hands each column of a level's row to `use`, with the member that holds it.
void forEachColumn(PlayerSkillLevel& level, const auto& use) {
  // levelEntry writes a copy through this list and PlayerSkillLevel::take reads one through it, so
  // a column that is added here works in both directions.
  use("skillId", level.SkillId);
  use("skillLevel", level.SkillLevel);
  use("cdTime", level.CdTime);
  use("range", level.Range);
  use("releaseFrom", level.ReleaseFrom);
  use("bulletId", level.BulletId);
  use("para1", level.Para1);
  use("para2", level.Para2);
  use("para3", level.Para3);
  use("percentHurt", level.PercentHurt);
  use("buffType", level.BuffType);
  use("buffTime", level.BuffTime);
  use("buffPara1", level.BuffPara1);
  use("buffPara2", level.BuffPara2);
  use("needLevel", level.NeedLevel);
  use("needGold", level.NeedGold);
  use("combat", level.Combat);
}

/// Names a level's column as the copy does: "cdTime" is "m_nCdTime" there.
std::string keptName(std::string column) {
  // The difference of the two letters turns a small ASCII letter into its capital. The name must
  // not be empty and must start with a small letter, as the columns above do.
  column[0] -= 'a' - 'A';
  return "m_n" + column;
}

/// A level's row as the copy keeps it.
Ref<Table> levelEntry(const Table& row) {
  auto kept = table({{"m_nId", row["id"]}});
  // Only there because forEachColumn wants a level to point into; its values aren't used.
  PlayerSkillLevel any;
  forEachColumn(any, [&](const char* column, auto&) { kept->set(keptName(column), row[column]); });
  return kept;
}

/// A skill with its levels, as the copy keeps it.
Ref<Table> skillEntry(const Table& row) {
  Ref<Table> skill = ServerRows::renamed(row, skillColumns);
  auto levels = make<Table>();
  if (const Value& rows = row["skillLevelList"]; !rows.isNil())
    for (const Value& levelRow : ServerRows::check(rows).items()) {
      Ref<Table> level = levelEntry(levelRow.table());
      // A level is later read without its skill at hand, so it carries the skill's shared values
      // itself.
      for (const char* shared : {"m_sScpTableName", "m_nSkillType", "m_nAttributeType"})
        level->set(shared, skill->get(shared));
      // skillColumns has no id, so the skill gets it from its levels, the last one deciding. A
      // skill without levels gets none here, and _fillTheSkillData then leaves it out.
      skill->set("m_nSkillId", level->get("m_nSkillId"));
      levels->append(level);
    }
  skill->set("m_tSkillLevelList", levels);
  return skill;
}

void takeUpSkills(const Table& skills) {
  std::unordered_map<int, std::vector<PlayerSkillLevel>> fresh;
  for (auto [id, skill] : skills) {
    // Keys are the ids as text, so "207" is turned back into 207. The time of the list stands in
    // the same table under a name that is no number, and is passed over here.
    if (id.toNumber().isNil() || !skill.isTable()) continue;
    auto& levels = fresh[id.toNumber().integer()];
    for (const Value& row : ServerRows::check(skill["m_tSkillLevelList"]).items())
      levels.emplace_back().take(row.table());
  }
  // Raises before the assignment, so an empty table leaves the old skills in use.
  check(!fresh.empty(), "the skill table has no rows");
  m_tSkillTemp = std::move(fresh);
}

PlayerBufferInfo buffOf(const Table& row) {
  PlayerBufferInfo buff;
  using ServerRows::take;
  take(row, "m_nEffectId", buff.EffectId);
  take(row, "m_sEffectName", buff.EffectName);
  take(row, "m_sEffectScp", buff.EffectScp);
  take(row, "m_sArmAnimation", buff.ArmAnimation);
  take(row, "m_sNorAnimation", buff.NorAnimation);
  take(row, "m_nGainType", buff.GainType);
  take(row, "m_nParma1", buff.Parma1);
  take(row, "m_nParma2", buff.Parma2);
  take(row, "m_nActionTime", buff.ActionTime);
  take(row, "m_sRemark", buff.Remark);
  return buff;
}

void takeUpBuffs(const Table& rows) {
  // Fills a new object instead of the one in use, so a failure halfway leaves the old buffs whole.
  // Of two rows with one id the later one stays.
  auto fresh = make<PlayerSkillBufferData>();
  for (const Value& row : rows.items()) {
    const Value id = row["m_nEffectId"].toNumber();
    if (id.isNumber()) fresh->PlayerBuffList[id.integer()] = buffOf(row.table());
  }
  check(!fresh->PlayerBuffList.empty(), "the buff table has no rows");
  GlobalData.m_tPlayerSkillBufferData = fresh;
}

/// The time follows the table, so it never stands for an older one.
void writeSkills(const Ref<Table>& skills, const std::string& updateTime) {
  skills->set("m_sSkillListTime", updateTime);
  GlobalFunc::writeFile(skills, "SkillBuffTotalFile");
  GlobalFunc::writeFile(table({{"m_sSkillListTime", updateTime}}), "SkillBuffDateFile");
}

}  // namespace

void PlayerSkillLevel::take(const Table& row) {
  using ServerRows::take;
  // Reads by the names of the copy, not by those of the server; a row from the server has to go
  // through levelEntry first.
  forEachColumn(*this, [&](const char* column, auto& member) { take(row, keptName(column), member); });
  take(row, "m_nSkillType", SkillType);
  take(row, "m_nAttributeType", AttributeType);
  ScpTableName = row["m_sScpTableName"].textOr("");
}

std::optional<PlayerSkillLevel> SkillProcess::getSkillInfo(int skillId, int level) {
  klog("SkillProcess:getSkillInfo", skillId, level);
  auto skill = m_tSkillTemp.find(skillId);
  // Levels count from 1, so level 3 is the entry at 2. Level 0 or one beyond the list goes on to
  // the file. The result is a copy, which outlives a change of the table.
  if (skill != m_tSkillTemp.end() && level >= 1 && level <= static_cast<int>(skill->second.size()))
    return skill->second[level - 1];
  const std::string id = std::to_string(skillId);
  const Value row = GlobalFunc::readFile("SkillFile", {id, std::to_string(level)}, {id});
  if (!row.isTable()) {
    xlog("SkillProcess:getSkillInfo:", skillId, level, " not exist");
    return std::nullopt;
  }
  PlayerSkillLevel info;
  info.take(row.table());
  return info;
}

const PlayerBufferInfo* SkillProcess::getBufferInfo(int effectId) {
  // There are no buffs until a list or a copy has been taken up. The pointer leads into the
  // current set and is good only as long as that set is.
  if (!GlobalData.m_tPlayerSkillBufferData) return nullptr;
  const auto& buffs = GlobalData.m_tPlayerSkillBufferData->PlayerBuffList;
  auto found = buffs.find(effectId);
  return found == buffs.end() ? nullptr : &found->second;
}

std::vector<Ref<Record>> SkillProcess::getPlayerSkill() {
  std::vector<Ref<Record>> learned;
  Record* player = findPlayerRecord("PlayerInfo");
  Record* battle = player ? player->child("PlayerInfoBattle") : nullptr;
  const Table* skills = battle ? battle->get("PlayerAllSkillList").tableOrNull() : nullptr;
  if (!skills) return learned;
  // A skill counts as learned from level 1 on; a missing level reads as 0. The order of the
  // player's list is kept.
  for (const Value& entry : skills->items())
    if (Record* skill = Record::from(entry); skill->get("CurrLevel").numberOr(0) > 0)
      learned.emplace_back(skill);
  return learned;
}

void SkillProcess::_fillTheSkillData(const Value& rows, const std::string& updateTime) {
  auto skills = make<Table>();
  for (const Value& row : ServerRows::check(rows).items()) {
    Ref<Table> skill = skillEntry(row.table());
    if (const Value& id = skill->get("m_nSkillId"); !id.isNil()) skills->set(id.toText(), skill);
  }
  // Runs before the write is planned, so a list that raises is never written.
  takeUpSkills(*skills);
  // The write comes later by timer, when the caller's arguments may be gone. Both are therefore
  // captured by value, and the Ref keeps the table alive until then.
  after(1, [skills, updateTime] { writeSkills(skills, updateTime); });
}

void SkillProcess::updateBufferList(const Value& rows, const std::string& updateTime) {
  auto buffs = make<Table>();
  for (const Value& row : ServerRows::check(rows).items())
    buffs->append(ServerRows::renamed(row.table(), buffColumns));
  // Taking up comes first here as well, so a list without usable rows doesn't replace the file.
  takeUpBuffs(*buffs);
  buffs->set("m_sBufferListTime", updateTime);
  GlobalFunc::writeFile(buffs, "BufferListFile");
}

std::optional<std::string> SkillProcess::_readSkillBuffDateFile() {
  // Gets just the time, from the small file that writeSkills writes last, without loading the
  // skills.
  return ServerRows::readCopy("SkillBuffDateFile", "m_sSkillListTime", [](const Ref<Table>&) {});
}

std::optional<std::string> SkillProcess::_readSkillTotal() {
  return ServerRows::readCopy("SkillBuffTotalFile", "m_sSkillListTime",
                              [](const Ref<Table>& copy) { takeUpSkills(*copy); });
}

std::optional<std::string> SkillProcess::readBufferListFile() {
  return ServerRows::readCopy("BufferListFile", "m_sBufferListTime",
                              [](const Ref<Table>& copy) { takeUpBuffs(*copy); });
}
