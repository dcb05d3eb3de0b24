#include "server/GameTables.h"

#include <array>

#include "core/error.h"
#include "platform/io/json.h"
#include "server/DataFiles.h"

namespace {

/// A number that grows with the level stands as [at level 1, more with every level].
Value atLevel(const Value& value, int level) {
  if (!value.isTable()) return value;
  return value[1].number() + value[2].number() * (level - 1);
}

Ref<Table> asTheyStand(const Ref<Table>& rows) { return rows; }

/// Renames the class column, which all files call "ScpTableName", to what clients expect of this table.
Ref<Table> withClassAs(const char* column, const Ref<Table>& rows) {
  for (const Value& row : rows->items()) {
    row.table().set(column, row["ScpTableName"]);
    row.table().remove("ScpTableName");
  }
  return rows;
}

Ref<Table> buffs(const Ref<Table>& rows) { return withClassAs("effectName", rows); }

Ref<Table> bullets(const Ref<Table>& rows) {
  for (const Value& row : rows->items()) row.table().set("templateId", row["id"]);
  return withClassAs("scpTable", rows);
}

/// A row for each level of each block.
Ref<Table> npcProperties(const Ref<Table>& blocks) {
  constexpr int levels = 100;
  auto rows = make<Table>();
  for (const Value& block : blocks->items())
    for (int level = 1; level <= levels; ++level) {
      auto row = table({{"id", levels * (block["block"].integer() - 1) + level}});
      for (const char* column :
           {"attack", "defense", "hp", "crit", "accurate", "minusHurt", "sceneAvoidInjury"})
        row->set(column, atLevel(block[column], level));
      rows->append(row);
    }
  return rows;
}

/// Lines with tabs under a line of titles: the class, and then names and values in turn.
Ref<Table> npcParams(const Ref<Table>& rows) {
  size_t most = 0;
  auto lines = make<Table>();
  for (const Value& row : rows->items()) {
    std::string line = row["ScpTableName"].toText();
    size_t params = 0;
    for (auto [name, value] : row.table())
      if (name != "id" && name != "ScpTableName") {
        line += "\t" + name.toText() + "\t" + value.toText();
        ++params;
      }
    most = std::max(most, params);
    lines->append(table({{"id", row["id"]}, {"content", line}}));
  }
  std::string titles = "ScpTableName";
  for (size_t i = 0; i < most; ++i) titles += "\tParamName\tParamValue";
  lines->insertAt(1, table({{"id", "ID"}, {"content", titles}}));
  return lines;
}

Ref<Table> skills(const Ref<Table>& rows) {
  auto result = make<Table>();
  for (const Value& row : rows->items()) {
    auto levels = make<Table>();
    for (int level = 1; level <= row["maxLevel"].integer(); ++level) {
      auto entry = table({{"skillLevel", level}});
      for (const char* column :
           {"skillId", "cdTime", "range", "releaseFrom", "bulletId", "para1", "para2", "para3", "percentHurt",
            "buffType", "buffTime", "buffPara1", "buffPara2", "needLevel", "needGold", "combat"})
        entry->set(column, atLevel(row[column], level));
      entry->set("id", row["skillId"].integer() * 100 + level);
      levels->append(entry);
    }
    result->append(table({{"skillId", row["skillId"]},
                          {"remark", row["remark"]},
                          {"skillType", row["skillType"]},
                          {"maxLevel", row["maxLevel"]},
                          {"skillStatus", true},
                          {"needLevel", atLevel(row["needLevel"], 1)},
                          {"scptableName", row["ScpTableName"]},
                          {"attributeType", row["attributeType"]},
                          {"skillLevelList", levels}}));
  }
  return result;
}

/// {"3_far_attack": "11_12"} becomes {"3": {"cdTime": 0, "barrage": {"3_far_attack": {"group": "11_12"}}}} as
/// a text.
std::string barrageText(const Table& groups) {
  auto animations = make<Table>();
  for (auto [event, group] : groups) {
    const std::string name = event.toText(), animation = name.substr(0, name.find('_'));
    if (!animations->has(animation))
      animations->set(animation, table({{"cdTime", 0}, {"barrage", make<Table>()}}));
    animations->get(animation)["barrage"].table().set(name, table({{"group", group}}));
  }
  return toJson(animations);
}

Ref<Table> barrages(const Ref<Table>& rows) {
  auto result = make<Table>();
  for (const Value& row : rows->items())
    result->append(table({{"id", row["id"]},
                          {"content", barrageText(row["normal"].table())},
                          {"content2", barrageText(row["elite"].table())}}));
  return result;
}

/// What each type is made of.
constexpr struct {
  const char* file;
  Ref<Table> (*inServerForm)(const Ref<Table>& rows);
} sources[Tables::count] = {{"guns", asTheyStand},
                            {"bulletgroups", asTheyStand},
                            {"bullets", bullets},
                            {"npcproperties", npcProperties},
                            {"npctemplates", asTheyStand},
                            {"npcparams", npcParams},
                            {"skills", skills},
                            {"buffs", buffs},
                            {"localpushes", asTheyStand},
                            {"suits", asTheyStand},
                            {"barrages", barrages},
                            {"vipprivileges", asTheyStand},
                            {"mineenemies", asTheyStand}};

struct Entry {
  Ref<Table> rows;
  std::string updateTime;
};

/// The file's rows over its defaults.
Ref<Table> readRows(const std::string& file) {
  const Value content = DataFiles::read("tables/" + file + ".json");
  const Table* defaults = content["defaults"].tableOrNull();
  auto rows = make<Table>();
  for (const Value& row : content["rows"].table().items()) {
    auto whole = make<Table>();
    if (defaults)
      for (auto [column, value] : *defaults) whole->set(column, value);
    for (auto [column, value] : row.table()) whole->set(column, value);
    rows->append(whole);
  }
  return rows;
}

const Entry& entry(int type) {
  static std::array<Entry, Tables::count> entries;
  check(type >= 1 && type <= Tables::count, "there is no table of type " + std::to_string(type));
  Entry& found = entries[type - 1];
  if (!found.rows) {
    const auto& source = sources[type - 1];
    found.rows = source.inServerForm(readRows(source.file));
    found.updateTime = DataFiles::timeFrom(toJson(found.rows));
  }
  return found;
}

}  // namespace

Ref<Table> Tables::rows(int type) { return entry(type).rows; }
const std::string& Tables::updateTime(int type) { return entry(type).updateTime; }
