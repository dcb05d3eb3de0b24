#include "ClientData/Tables/SkillProcess.h"

#include "Global/Debug/DebugUnit.h"
#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Timer.h"
#include "core/error.h"

namespace {

std::unordered_map<int, std::vector<PlayerSkillLevel>> m_tSkillTemp;

constexpr ServerRows::Column skillColumns[] = {
    {"skillType", "m_nSkillType"},       {"maxLevel", "m_nMaxLevel"},
    {"skillStatus", "m_bSkillStatus"},   {"needLevel", "m_nNeedLevel"},
    {"scptableName", "m_sScpTableName"}, {"attributeType", "m_nAttributeType"}};
constexpr ServerRows::Column levelColumns[] = {{"skillId", "m_nSkillId"},
                                               {"skillLevel", "m_nSkillLevel"},
                                               {"id", "m_nId"},
                                               {"cdTime", "m_nCdTime"},
                                               {"range", "m_nRange"},
                                               {"releaseFrom", "m_nReleaseFrom"},
                                               {"bulletId", "m_nBulletId"},
                                               {"para1", "m_nPara1"},
                                               {"para2", "m_nPara2"},
                                               {"para3", "m_nPara3"},
                                               {"percentHurt", "m_nPercentHurt"},
                                               {"buffType", "m_nBuffType"},
                                               {"buffTime", "m_nBuffTime"},
                                               {"buffPara1", "m_nBuffPara1"},
                                               {"buffPara2", "m_nBuffPara2"},
                                               {"needLevel", "m_nNeedLevel"},
                                               {"needGold", "m_nNeedGold"},
                                               {"combat", "m_nCombat"}};
constexpr ServerRows::Column buffColumns[] = {
    {"id", "m_nEffectId"},           {"norAni", "m_sNorAnimation"}, {"ani", "m_sArmAnimation"},
    {"effectName", "m_sEffectName"}, {"gainType", "m_nGainType"},   {"remark", "m_sRemark"},
    {"value1", "m_nParma1"},         {"value2", "m_nParma2"},       {"actionTime", "m_nActionTime"},
    {"effectScp", "m_sEffectScp"}};

/// A skill with its levels, as the copy keeps it.
Ref<Table> skillEntry(const Table& row) {
  Ref<Table> skill = ServerRows::renamed(row, skillColumns);
  auto levels = make<Table>();
  if (const Value& rows = row["skillLevelList"]; !rows.isNil())
    for (const Value& levelRow : ServerRows::check(rows).items()) {
      Ref<Table> level = ServerRows::renamed(levelRow.table(), levelColumns);
      for (const char* shared : {"m_sScpTableName", "m_nSkillType", "m_nAttributeType"})
        level->set(shared, skill->get(shared));
      skill->set("m_nSkillId", level->get("m_nSkillId"));
      levels->append(level);
    }
  skill->set("m_tSkillLevelList", levels);
  return skill;
}

void takeUpSkills(const Table& skills) {
  std::unordered_map<int, std::vector<PlayerSkillLevel>> fresh;
  for (auto [id, skill] : skills) {
    if (id.toNumber().isNil() || !skill.isTable()) continue;
    auto& levels = fresh[id.toNumber().integer()];
    for (const Value& row : ServerRows::check(skill["m_tSkillLevelList"]).items())
      levels.emplace_back().take(row.table());
  }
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
  take(row, "m_nSkillId", SkillId);
  take(row, "m_nSkillLevel", SkillLevel);
  take(row, "m_nSkillType", SkillType);
  ScpTableName = row["m_sScpTableName"].textOr("");
  take(row, "m_nAttributeType", AttributeType);
  take(row, "m_nCdTime", CdTime);
  take(row, "m_nRange", Range);
  take(row, "m_nReleaseFrom", ReleaseFrom);
  take(row, "m_nBulletId", BulletId);
  take(row, "m_nPara1", Para1);
  take(row, "m_nPara2", Para2);
  take(row, "m_nPara3", Para3);
  take(row, "m_nPercentHurt", PercentHurt);
  take(row, "m_nBuffType", BuffType);
  take(row, "m_nBuffTime", BuffTime);
  take(row, "m_nBuffPara1", BuffPara1);
  take(row, "m_nBuffPara2", BuffPara2);
  take(row, "m_nNeedLevel", NeedLevel);
  take(row, "m_nNeedGold", NeedGold);
  take(row, "m_nCombat", Combat);
}

std::optional<PlayerSkillLevel> SkillProcess::getSkillInfo(int skillId, int level) {
  klog("SkillProcess:getSkillInfo", skillId, level);
  auto skill = m_tSkillTemp.find(skillId);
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
  takeUpSkills(*skills);
  after(1, [skills, updateTime] { writeSkills(skills, updateTime); });
}

void SkillProcess::updateBufferList(const Value& rows, const std::string& updateTime) {
  auto buffs = make<Table>();
  for (const Value& row : ServerRows::check(rows).items())
    buffs->append(ServerRows::renamed(row.table(), buffColumns));
  takeUpBuffs(*buffs);
  buffs->set("m_sBufferListTime", updateTime);
  GlobalFunc::writeFile(buffs, "BufferListFile");
}

std::optional<std::string> SkillProcess::_readSkillBuffDateFile() {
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
