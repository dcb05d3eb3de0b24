#include "server/ContentCheck.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "Battle/Abilities/FeatureSkill.h"
#include "Battle/Buffs/BuffBase.h"
#include "Battle/Buffs/BuffEffect.h"
#include "Battle/Monsters/MonsterParams.h"
#include "Battle/Pets/PetSkill.h"
#include "Battle/Skills/RoleSkill.h"
#include "Global/Text/Text.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "server/Campaign.h"
#include "server/JsonMistake.h"
#include "server/LevelPlan.h"

namespace {
using Names = std::set<std::string, std::less<>>;

Names namesIn(std::string_view words) {
  const auto names = Util::Split(words, " ");
  return {names.begin(), names.end()};
}

/// Adds the names of an object's members.
Names withMembers(Names names, const Value& object) {
  if (object.isTable())
    for (const auto& [name, value] : object.table()) names.insert(name.toText());
  return names;
}

bool isSpriteClass(std::string_view name) {
  return Factory<GameSprite>::has(name) || name == "RoleEludePoint";  // a dodge point only marks a place
}
bool isSkillClass(std::string_view name) {
  return RoleSkill::Classes::has(name) || FeatureSkillFactory::has(name) || Factory<PetSkill>::has(name);
}

/// The form of a file in data/tables.
struct TableForm {
  std::string name;
  const char* id;       // the column that tells rows apart
  const char* columns;  // those that have no entry in the file's "defaults"; null: any
  bool (*isClass)(std::string_view) = nullptr;
  /// Columns that hold an id, each with the table of that id.
  std::vector<std::pair<const char*, const char*>> references = {};
};
const TableForm tableForms[] = {
    {"barrages", "id", "normal elite"},
    {"buffs", "id", "ScpTableName", Factory<BuffBase>::has},
    {"bulletgroups",
     "id",
     "",
     nullptr,
     {{"bulletId", "bullets"}, {"splitId", "bulletgroups"}, {"bulletBuff", "buffs"}}},
    {"bullets", "id", "", isSpriteClass},
    {"guns", "id", "", nullptr, {{"groupId", "bulletgroups"}, {"groupId2", "bulletgroups"}}},
    {"localpushes", "id", "pushType content"},
    {"mineenemies",
     "",
     "pointsId groupId template1 num1 level1",
     nullptr,
     {{"template1", "npctemplates"}, {"template2", "npctemplates"}, {"template3", "npctemplates"}}},
    {"npcparams", "id", nullptr, isSpriteClass},
    {"npcproperties", "block", "attack defense hp"},
    {"npctemplates",
     "NpcTemplateId",
     "NpcName NpcModel ExParam",
     nullptr,
     {{"ExParam", "npcparams"}, {"NpcAttribute", "npcproperties"}, {"BulletGroupIndex", "barrages"}}},
    {"skills",
     "skillId",
     "skillType ScpTableName cdTime range releaseFrom bulletId para1 para2 para3 percentHurt buffType "
     "buffTime buffPara1 buffPara2 combat",
     isSkillClass,
     {{"buffType", "buffs"}}},
    {"suits", "suitId", "suitName starLevel effectId neetCount effectRemark part"},
    {"vipprivileges", "vptId", "vipType vipLevelNeed"}};

constexpr const char* itemsFile = "server/items.json";

/// Tells whether a row of a file in data/server stands for an item: by the name of its list, or because it
/// has only an id and a count.
bool isItem(std::string_view list, const Table& row) {
  static const Names itemLists =
      namesIn("items drops reward awards yields holds goods bargains gifts worn bag");
  return row.has("id") && (itemLists.contains(list) || (row.has("count") && row.count() == 2));
}

/// Tells whether two names differ only in case, or by one letter that is wrong, missing or swapped.
bool looksLike(std::string a, std::string b) {
  constexpr size_t shortest = 4;
  if (a.size() < b.size()) a.swap(b);
  if (a.size() < shortest || a.size() > b.size() + 1) return false;
  for (std::string* name : {&a, &b}) std::ranges::transform(*name, name->begin(), ::tolower);
  const size_t at = std::ranges::mismatch(a, b).in1 - a.begin();
  if (at == a.size()) return true;
  if (std::isdigit(static_cast<unsigned char>(a[at]))) return false;  // para1 and para2
  if (a.size() > b.size()) return a.erase(at, 1) == b;
  if (a.substr(at + 1) == b.substr(at + 1)) return true;
  std::swap(a[at], a[at + 1]);
  return a == b;
}

std::string rowName(const Value& row, std::string_view id, int place) {
  return row.isTable() && !row[id].isNil() ? row[id].toText() : "#" + std::to_string(place);
}

class Checker {
 public:
  explicit Checker(const ContentCheck::Files& texts) {
    for (const auto& [name, text] : texts) {
      const At file(*this, "data/" + name);
      if (const auto mistake = findJsonMistake(text))
        note(*mistake);
      else
        files_[name] = parseJson(text);
    }
    if (!mistakes.empty()) return;  // all that refers to a broken file would seem wrong
    collectNames();
    for (const auto& [name, content] : files_) {
      const At file(*this, "data/" + name);
      try {
        checkFile(name, content);
      } catch (const ScriptError& wrongShape) {
        note(wrongShape.what());
      }
    }
  }

  std::vector<std::string> mistakes;

 private:
  /// Adds a step to the place at which mistakes are noted, for as long as it lives.
  struct At {
    At(Checker& checker, std::string step) : place(checker.place_) { place.push_back(std::move(step)); }
    ~At() { place.pop_back(); }
    std::vector<std::string>& place;
  };

  void note(const std::string& mistake) {
    std::string line;
    for (const std::string& step : place_) line.append(line.empty() ? "" : ", ").append(step);
    mistakes.push_back(line.append(": ").append(mistake));
  }

  const Value& file(std::string_view name) const {
    const auto found = files_.find(name);
    check(found != files_.end(), "data/" + std::string(name) + " is missing");
    return found->second;
  }

  template <class Check>
  void forRows(const Value& rows, const std::string& list, std::string_view id, Check checkRow) {
    for (int place = 0; const Value& row : rows.itemsOrNone()) {
      const At at(*this, (list.empty() ? "row" : list) + " " + rowName(row, id, ++place));
      checkRow(row);
    }
  }

  void collectNames() {
    for (const TableForm& form : tableForms)
      for (const Value& row : file("tables/" + form.name + ".json")["rows"].itemsOrNone())
        ids_[form.name].insert(row[form.id].toText());
    for (const Value& item : file(itemsFile).itemsOrNone()) ids_["items"].insert(item["id"].toText());

    const Value& common = file(LevelPlan::signsFile);
    spawnParams_ =
        withMembers(namesIn("groupID condition template1 template2 template3 level1 level2 level3"),
                    common["wave"]["exparam"]);
    waveMembers_ = withMembers(spawnParams_, common["monsters"]);
    waveMembers_.merge(namesIn("elite beside spread"));
    spriteParams_ = spawnParams_;
    spriteParams_.merge(namesIn("effectArmature effectXML layerID isCollide"));
    for (const Value& row : file("tables/npcparams.json")["rows"].itemsOrNone())
      spriteParams_ = withMembers(std::move(spriteParams_), row);
  }

  void checkFile(const std::string& name, const Value& content) {
    if (name == LevelPlan::signsFile) return checkCommonSigns(content);
    if (name.starts_with("levels/")) return checkLevel(content);
    if (name.starts_with("server/replies/")) return;  // the formats of their messages check them
    if (name == Campaign::file) checkChapters(content);
    if (name.starts_with("server/")) return checkServerData("", content);
    for (const TableForm& form : tableForms)
      if (name == "tables/" + form.name + ".json") return checkTable(form, content);
    note("the server hands out no such table");
  }

  // ---- What all files share

  void allowOnly(const Value& object, const Names& known) {
    if (object.isNil()) return;
    for (const auto& [name, value] : object.table())
      if (!known.contains(name.toText())) note("unknown member " + name.toText());
  }

  /// Notes an id that the table lacks. Nothing, the empty text and numbers below 1 stand for "none".
  void requireId(const std::string& table, const Value& id) {
    if (id.isNil() || id == "" || id.numberOr(1) < 1) return;
    if (!ids_[table].contains(id.toText())) note(table + ".json has no row " + id.toText());
  }

  /// Checks a text of skills and their levels: "13_1_9_2".
  void requireSkills(const Value& text) {
    for (const FeatureSkillEntry& skill : parseFeatureSkills(text)) requireId("skills", skill.id);
  }

  void checkIdsDiffer(const Value& rows, const std::string& list, const char* id) {
    Names seen;
    forRows(rows, list, id, [&](const Value& row) {
      if (row.isTable() && row.table().has(id) && !isItem(list, row.table()) &&
          !seen.insert(row[id].toText()).second)
        note("this id is given twice");
    });
  }

  /// Finds misspelt members in a list whose columns aren't declared: one that only a single row has, and that
  /// looks like one which this row lacks and others have.
  void checkSpelling(const Value& rows, const std::string& list) {
    std::map<std::string, int> uses;
    for (const Value& row : rows.itemsOrNone())
      for (const std::string& name : withMembers({}, row)) ++uses[name];
    forRows(rows, list, "id", [&](const Value& row) {
      for (const auto& [name, count] : uses)
        if (count == 1 && row.isTable() && row.table().has(name))
          for (const auto& [usual, others] : uses)
            if (!row.table().has(usual) && looksLike(name, usual))
              note("unknown member " + name + ", other rows have " + usual);
    });
  }

  // ---- data/tables

  void checkTable(const TableForm& form, const Value& content) {
    allowOnly(content, namesIn("about defaults rows"));
    checkIdsDiffer(content["rows"], "", form.id);
    if (!form.columns) checkSpelling(content["rows"], "");
    const Value& defaults = content["defaults"];
    Names columns = withMembers(namesIn(form.columns ? form.columns : ""), defaults);
    columns.insert({form.id, "remark"});
    forRows(content["rows"], "", form.id, [&](const Value& row) {
      auto column = [&](const char* name) {
        return row[name].isNil() && defaults.isTable() ? defaults[name] : row[name];
      };
      if (form.columns) allowOnly(row, columns);
      if (*form.id && row[form.id].isNil()) note(std::string("it has no ") + form.id);
      if (const std::string name = column("ScpTableName").toText(); form.isClass && !form.isClass(name))
        note("ScpTableName: there is no class " + name);
      for (const auto& [name, table] : form.references) requireId(table, column(name));
      if (form.name == "buffs" && !BuffEffect::findStyle(column("effectScp").toText()))
        note("effectScp: there is no style " + column("effectScp").toText());
      if (form.name == "skills") checkSkillTexts(row);
    });
  }

  void checkSkillTexts(const Value& row) {
    const bool isSoldiers = row["skillType"] == roleActiveSkill || row["skillType"] == rolePassiveSkill;
    if (isSoldiers && file("server/growth.json")["skills"]["texts"][row["skillId"].toText()].isNil())
      note("growth.json has no texts for this skill");
  }

  // ---- data/levels

  void checkLevel(const Value& level) {
    static const Names members = namesIn("about ground road spread waves signs plan level monsters"),
                       grounds = namesIn("grass sand snow metal lab earth stone");
    allowOnly(level, members);
    if (!grounds.contains(level["ground"].toText())) note("unknown ground " + level["ground"].toText());
    checkSigns(level["signs"]);
    std::string plan;
    for (const Value& line : level["plan"].itemsOrNone()) plan += line.text();
    char sign = '0';
    forRows(level["waves"], "wave", "", [&](const Value& wave) {
      checkWave(wave);
      if (++sign > '9') return note("a level holds nine waves");
      if (plan.find(sign) == plan.npos) note("the plan lacks its spawn point");
    });
  }

  void checkWave(const Value& wave) {
    static const Names eliteMembers = namesIn("is num level skill skillNum attribute para");
    allowOnly(wave, waveMembers_);
    checkSpawnParams(wave);
    const Value& elite = wave["elite"];
    if (elite.isNil()) return;
    allowOnly(elite, eliteMembers);
    requireSkills(elite["skill"]);
    if (file(LevelPlan::signsFile)["monsters"][elite["is"].toText()].isNil())
      note("signs.json has no monster " + elite["is"].toText());
  }

  void checkSpawnParams(const Value& params) {
    for (const std::string kind : {"1", "2", "3"}) {
      requireId("npctemplates", params["template" + kind]);
      requireSkills(params["skill" + kind]);
    }
  }

  void checkSigns(const Value& signs) {
    static const Names members = namesIn("template exparam baseInf picture cell flat whole"),
                       placement = namesIn("acitveBox flag actorId order rotation scaleX scaleY x y");
    if (signs.isNil()) return;
    for (const auto& [name, sign] : signs.table()) {
      const At at(*this, "sign " + name.toText());
      allowOnly(sign, members);
      allowOnly(sign["baseInf"], placement);
      allowOnly(sign["exparam"], spriteParams_);
      requireId("npctemplates", sign["template"]);
      if (sign["exparam"].isTable()) checkSpawnParams(sign["exparam"]);
    }
  }

  void checkCommonSigns(const Value& common) {
    checkSigns(common["signs"]);
    for (const auto& [name, monster] : common["monsters"].table()) {
      const At at(*this, "monster " + name.toText());
      allowOnly(monster, namesIn("template para"));
      requireId("npctemplates", monster["template"]);
    }
  }

  // ---- data/server

  /// Checks any part of any file by the conventions that all share, so a new file needs no code here.
  void checkServerData(const std::string& name, const Value& value) {
    if (name == "file" && !files_.contains("levels/" + value.toText() + ".json"))
      note("data/levels has no file " + value.toText() + ".json");
    if (name == "template" || (name == "monsters" && value.isNumber())) requireId("npctemplates", value);
    if (name == "skills" && value.isText()) requireSkills(value);
    if (!value.isTable()) return;
    if (value.table().length() > 0) {
      checkIdsDiffer(value, name, "id");
      checkSpelling(value, name);
      return forRows(value, name, "id", [&](const Value& row) { checkServerData(name, row); });
    }
    if (isItem(name, value.table())) requireId("items", value["id"]);
    for (const auto& [member, part] : value.table()) {
      std::optional<At> at;
      if (part.isTable() && part.table().length() == 0) at.emplace(*this, member.toText());
      checkServerData(member.toText(), part);
    }
  }

  /// Clients read a stage's number in its chapter from the last digit of its id.
  void checkChapters(const Value& world) {
    constexpr int mostStages = 10, idsPerChapter = 1000;
    const Names members =
        namesIn("id name level cost at icon file remark drops adjust combat boss monsters weather");
    forRows(world["chapters"], "chapters", "id", [&](const Value& chapter) {
      if (chapter["stages"].itemsOrNone().empty()) note("it has no stages");
      int place = 0;
      forRows(chapter["stages"], "stages", "id", [&](const Value& stage) {
        const int id = chapter["id"].integer() * idsPerChapter + ++place;
        if (place > mostStages) note("a chapter holds ten stages; begin a new one");
        if (stage["id"] != id) note("the stage in this place must have the id " + std::to_string(id));
        allowOnly(stage, members);
      });
    });
    forRows(world["elites"], "elites", "id", [&](const Value& stage) { allowOnly(stage, members); });
  }

  std::map<std::string, Value, std::less<>> files_;
  std::map<std::string, Names> ids_;  // by table
  Names spawnParams_, spriteParams_, waveMembers_;
  std::vector<std::string> place_;
};
}  // namespace

ContentCheck::Files ContentCheck::readFiles() {
  namespace fs = std::filesystem;
  const fs::path data = KEngine::getPackagePath();
  Files files;
  for (const char* folder : {"tables", "levels", "server"})
    for (const auto& entry : fs::recursive_directory_iterator(data / folder))
      if (entry.path().extension() == ".json") {
        const std::string name = entry.path().lexically_relative(data);
        files[name] = HXFileUtil::getFileContent(name).value_or("");
      }
  return files;
}

std::vector<std::string> ContentCheck::mistakesIn(const Files& files) { return Checker(files).mistakes; }

void ContentCheck::requireSoundFiles() {
  static const std::vector<std::string> mistakes = mistakesIn(readFiles());
  std::string text = "the practice server's files have mistakes:";
  for (const std::string& mistake : mistakes) text.append("\n  ").append(mistake);
  check(mistakes.empty(), text);
}
