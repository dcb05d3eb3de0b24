/*
 * Turns the server's tables of guns, bullets and monsters into typed rows and keeps a copy of each
 * on the device. An update and a read of the copy both build a fresh map and then put it into
 * newest(), while the lookups go to inUse. As long as a HeldRows lives, these are two separate
 * sets, so a pointer from a lookup stays good; when the last one goes, the waiting set moves in.
 * MineEnemyData stands outside of this and is replaced at once.
 */
#include "ClientData/Tables/ServerTables.h"

#include <functional>

#include "ClientData/Tables/TestGun.h"
#include "Global/Debug/DebugUnit.h"
#include "Global/Save/SaveFile.h"
#include "Global/Save/ServerRows.h"
#include "Global/Text/Text.h"
#include "core/error.h"
#include "core/whole.h"
#include "platform/io/json.h"

Ref<Table> BattleGlobalData::MineEnemyData;

namespace {

// Property rows of all blocks share one range of ids, so block 1 has 1 to 100, block 2 has 101 to
// 200 and so on.
constexpr int levelsPerBlock = 100;

template <class Row>
using Rows = std::unordered_map<int, Row>;

// The whole set is copied and moved as one value. A copy shares the tables behind each Ref, such
// as the extra parameters and the source of a bullet group.
struct Tables {
  Rows<GunFeature> gunFeatures;
  Rows<BulletGroupRow> bulletGroups;
  Rows<BulletRow> bullets;
  Rows<NpcTemplate> npcTemplates;
  Rows<NpcProperty> npcProperties;
  Rows<NpcBarrage> npcBarrages;
  Rows<Ref<const Table>> npcExParams;
};
Tables inUse;
std::optional<Tables> waiting;  // until nobody holds those in use
// Counts the living HeldRows. They can't be copied, so one constructor call pairs with one
// destructor call.
int holders = 0;

// Gives the set that changes go to. The first change under a hold copies the whole set, so tables
// that get no news carry over when it replaces the one in use; later changes under that hold go to
// the same copy.
Tables& newest() {
  if (holders == 0) return inUse;
  if (!waiting) waiting = inUse;
  return *waiting;
}

// The pointer leads into the map itself. Adding other rows leaves it good, but replacing the map
// destroys the row behind it.
template <class Row>
auto find(Rows<Row>& rows, int id) {
  auto found = rows.find(id);
  return found == rows.end() ? nullptr : &found->second;
}

/// The rows of a table by the number in their id column. Of two with one id the later one stays.
Ref<Table> byId(const Table& rows, std::string_view idColumn) {
  auto result = make<Table>();
  for (const Value& row : rows.items()) {
    // The conversion lets an id that came as text, such as "12", land on the same key as the
    // number 12.
    const Value id = row[idColumn].toNumber();
    if (id.isNumber())
      result->set(id, row);
    else
      xlog("a row of a server table has no", idColumn);
  }
  return result;
}

/// Makes typed rows of a table by id; other members of the table are passed over.
template <class Row>
Rows<Row> typed(const Table& table, void (*fill)(Row& row, const Table& from)) {
  Rows<Row> rows;
  // A new row starts with the defaults of its members and `fill` goes over them, so a column that
  // is missing keeps its default. Members under a text key, such as the update time in a copy,
  // fail the number test.
  for (auto [id, row] : table)
    if (id.isNumber() && row.isTable()) fill(rows[id.integer()], row.table());
  // Raises before the caller assigns the result, so a table without usable rows leaves the old
  // ones in place.
  check(!rows.empty(), "a server table has no rows");
  return rows;
}

// For rows that have a `take` of their own.
template <class Row>
Rows<Row> typed(const Table& table) {
  return typed<Row>(table, [](Row& row, const Table& from) { row.take(from); });
}

// The time is stored inside the table under the name that the read functions give to readCopy, so
// both have to change together.
void save(const Ref<Table>& table, const std::string& updateTime, std::string_view fileType) {
  table->set("m_sUpdateTime", updateTime);
  GlobalFunc::writeFile(table, fileType);
}

// Guns, bullet groups and newest().bullets: their copies hold the rows as they came.

template <class Row>
void update(Rows<Row>& rows, const Value& list, const std::string& updateTime, std::string_view fileType) {
  const Table& source = ServerRows::check(list);
  // Typing comes before saving: a table that raises here reaches neither the map nor the file.
  rows = typed<Row>(*byId(source, "id"));
  save(listOf(source.items()), updateTime, fileType);
}

/// What the copy lacks stays.
template <class Row>
std::optional<std::string> read(Rows<Row>& rows, std::string_view fileType) {
  return ServerRows::readCopy(fileType, "m_sUpdateTime", [&](const Ref<Table>& copy) {
    auto fresh = typed<Row>(*byId(*copy, "id"));
    // merge moves over just the ids that `fresh` lacks. Old rows 1 and 6 with fresh rows 6 and 7
    // end as the old 1 and the fresh 6 and 7. So a row from initTempBulletData stays unless the
    // copy has that id.
    fresh.merge(rows);
    rows = std::move(fresh);
  });
}

// Properties: the copies hold lists in the order of an actor's properties.

constexpr std::pair<int, std::string_view> propertyColumns[] = {
    {1, "attack"},    {2, "defense"},          {3, "hp"}, {4, "crit"}, {5, "accurate"},
    {6, "minusHurt"}, {20, "sceneAvoidInjury"}};

// Goes from named columns to numbered ones: {"attack": 50, "hp": 900} becomes 50 at 1 and 900 at
// 3. fillProperty makes the way back and reads what is missing as 0.
Ref<Table> propertyList(const Table& row) {
  auto list = make<Table>();
  for (auto [index, column] : propertyColumns) list->set(index, row[column].toNumber());
  return list;
}

void fillProperty(NpcProperty& property, const Table& list) {
  // The pointers must stand in the order of propertyColumns, since the two are paired by position:
  // the seventh one, sceneAvoidInjury, is read from index 20. A new property needs an entry at the
  // same place in both.
  double* const members[] = {
      &property.attack,    &property.defense,         &property.hp, &property.crit, &property.accurate,
      &property.minusHurt, &property.sceneAvoidInjury};
  for (size_t i = 0; i < std::size(members); ++i) *members[i] = list[propertyColumns[i].first].numberOr(0);
}

// Extra parameters: lines of a table with tabs, of which the first one has the titles.

std::vector<std::string> _spit(const Table& row) {
  // Puts the id in front as the first cell and lets a line break end a cell like a tab. Id 5 with
  // "Bat\nspeed\t80" gives "5", "Bat", "speed" and "80".
  std::string line = row["id"].toText() + "\t" + row["content"].textOr("");
  std::replace(line.begin(), line.end(), '\n', '\t');
  return Util::Split(line, "\t");
}

// Shares the table instead of copying it; the Ref keeps it alive after the table around it is
// gone.
void keep(Ref<const Table>& params, const Table& from) { params = &from; }

/// A cell under "ParamName" names the value that stands in the next one.
Ref<Table> exParams(const std::vector<std::string>& titles, const std::vector<std::string>& cells) {
  // A cell that holds one NUL character counts as empty. It is built by count because a literal
  // would end at the NUL.
  const std::string absent(1, '\0');
  auto params = make<Table>();
  // Stops at the shorter list, so cells beyond the last title are dropped.
  for (size_t i = 0; i < cells.size() && i < titles.size(); ++i) {
    // A "ParamValue" cell is skipped because the "ParamName" before it has already taken it.
    // Titles "ScpTableName", "ParamName", "ParamValue" over cells "Bat", "speed", "80" give
    // {"ScpTableName": "Bat", "speed": "80"}.
    if (titles[i] == "ParamValue" || cells[i] == absent) continue;
    if (titles[i] != "ParamName")
      params->set(titles[i], cells[i]);
    else if (i + 1 < cells.size())
      params->set(cells[i], cells[i + 1]);
  }
  return params;
}

// Barrages: JSON texts {"3": {"barrage": {"3_common_enemy_far_attack_1": {"group": "11_12"}}}}, by animation
// and event.

Barrage barrage(const Value& text) {
  Barrage result;
  // A text that doesn't parse to a table gives an empty barrage, so it doesn't hold up the other
  // rows.
  const Value animations = tryParseJson(text.textOr(""));
  if (!animations.isTable()) return result;
  for (auto [animation, entry] : animations.table()) {
    const Table* events = entry.isTable() ? entry["barrage"].tableOrNull() : nullptr;
    if (!events) continue;
    for (auto [event, groups] : *events) {
      // An event counts only below its own animation: under "3", "3_attack" passes and "31_attack"
      // doesn't, thanks to the underscore.
      if (!groups.isTable() || !event.toText().starts_with(animation.toText() + "_")) continue;
      // "11_12" adds 11 and 12 in this order; a piece that isn't a number is passed over. An id
      // that is repeated is added again, which makes it likelier in a draw.
      for (const std::string& id : Util::Split(groups["group"].toText(), "_"))
        if (const Value number = Value(id).toNumber(); number.isNumber())
          result[event.toText()].push_back(number.integer());
    }
  }
  return result;
}

// The first text is the normal barrage and the second one the elite barrage, by the order of the
// members of NpcBarrage. Unlike typed(), this accepts a table without rows and gives an empty map.
Rows<NpcBarrage> barrages(const Table& texts) {
  Rows<NpcBarrage> rows;
  for (auto [id, row] : texts)
    if (id.isNumber() && row.isTable())
      rows[id.integer()] = {barrage(row["content"]), barrage(row["content2"])};
  return rows;
}

}  // namespace

/// Takes over the column that is called like the member.
#define TAKE(member) ServerRows::take(row, #member, member);

// TAKE uses the member's spelling as the column name and expects the parameter to be called `row`.
// Renaming a member therefore changes the column that is read, so odd spellings have to stay.
void NpcTemplate::take(const Table& row) {
  SCP_EACH(TAKE, NpcTemplateId, NpcName, NpcImg, NpcBodyImg, NpcID, NpcModel, NpcType, NpcLevel, NpcAttribute,
           NpcCamp, IsBoss, IsCloseCompbat, FindPath, CanBeAttack, IsBlock, AiType, AttackType, RewardDrop,
           AttackTime, MoveSpeed, HitBackSpeed, Height, BulletGroupIndex, ExParam)
}

void GunFeature::take(const Table& row) {
  SCP_EACH(TAKE, id, groupId, groupId2, ammunitionNum, ammunitionNum2, shootSpeed, shootRange, hurtAddition,
           ammunitionRestore, consumeNum, shake, hitBack, groupid2Adddamage, attackType, gunAction, shootType,
           gunType, shootSe, gunFire, groundLight, shell)
}

void BulletGroupRow::take(const Table& row) {
  source = &row;
  SCP_EACH(TAKE, id, bulletId, shotDir, launchNum, launchAngle, launchAngleArea, timeInterval, timeShotNum,
           splitId, reflectLen, bulletDistance, bulletXDistance, acceleration, accelerateAngle,
           accelerateType, continueTime, bulletBuff)
  constexpr int mostInVolley = 360;
  // Bounds what one row can launch: -5 becomes 0 and 1000 becomes 360.
  for (int* count : {&launchNum, &timeShotNum}) *count = std::clamp(*count, 0, mostInVolley);
  launchAngleArea = std::min(launchAngleArea, 360.0);
}

void BulletRow::take(const Table& row) {
  // The id has to be taken first, since it stands in for a missing templateId. {"id": 12} gives
  // templateId 12, while {"id": 12, "templateId": 9} gives 9.
  TAKE(id)
  templateId = id;
  SCP_EACH(TAKE, scpTable, templateId, isPenetrate, blastRage, speed, acceleration, armature, particular,
           flyParticle, bulletSe, traceType, traceTime, shootRange, reboundNum, scale, cycleCount)
}

BattleUtil::HeldRows::HeldRows() { ++holders; }

BattleUtil::HeldRows::~HeldRows() {
  // With several holds, the last one to go makes the change. The exchange also empties `waiting`,
  // so the next hold starts from a new copy. Pointers from before the change are dead after it.
  if (--holders == 0 && waiting) inUse = *std::exchange(waiting, std::nullopt);
}

// Whoever keeps one of these pointers needs a HeldRows for that time; without one, an update
// replaces the map and destroys the row.
const NpcTemplate* BattleUtil::npcTemplate(int id) { return find(inUse.npcTemplates, id); }
const NpcBarrage* BattleUtil::npcBarrage(int id) { return find(inUse.npcBarrages, id); }
const GunFeature* BattleUtil::gunFeature(int id) { return find(inUse.gunFeatures, id); }
const BulletGroupRow* BattleUtil::bulletGroup(int id) { return find(inUse.bulletGroups, id); }
const BulletRow* BattleUtil::bullet(int id) { return find(inUse.bullets, id); }

const Table* BattleUtil::npcExParam(int id) {
  const Ref<const Table>* params = find(inUse.npcExParams, id);
  return params ? params->get() : nullptr;
}

const NpcProperty* BattleUtil::npcProperty(int block, int level) {
  // Block 3 at level 7 is row 100 * 2 + 7 = 207. The 1.0 makes the sum run in double, where a
  // large block number can't overflow an int.
  return find(inUse.npcProperties, wholeOf(levelsPerBlock * (block - 1.0) + level));
}

const std::unordered_map<int, NpcTemplate>& BattleUtil::getNpcTempate() {
  // Loads on first use. When no copy is usable the map stays empty, and the next call tries again.
  if (inUse.npcTemplates.empty()) readNpcTemplate();
  return inUse.npcTemplates;
}

// The file type has to be the same as in the matching read function, here and in the updates
// below.
void BattleUtil::updateGunFeatures(const Value& rows, const std::string& updateTime) {
  update(newest().gunFeatures, rows, updateTime, "GunFeatureFile");
}

void BattleUtil::updateBulletGroups(const Value& rows, const std::string& updateTime) {
  update(newest().bulletGroups, rows, updateTime, "BulletGroupFile");
}

void BattleUtil::updateBullets(const Value& rows, const std::string& updateTime) {
  update(newest().bullets, rows, updateTime, "BulletFile");
}

void BattleUtil::UpdateNpcPropertyConfig(const Value& rows, const std::string& updateTime) {
  Ref<Table> lists = byId(ServerRows::check(rows), "id");
  // Each value is replaced under its own key, so the walk adds no keys. The file gets these lists
  // too, which is why readNpcProperty can fill rows without converting them.
  for (auto [id, row] : *lists) lists->set(id, propertyList(row.table()));
  newest().npcProperties = typed<NpcProperty>(*lists, fillProperty);
  save(lists, updateTime, "NpcPropertyFile");
}

void BattleUtil::UpdateNpcTemplateConfig(const Value& rows, const std::string& updateTime) {
  Ref<Table> templates = byId(ServerRows::check(rows), "NpcTemplateId");
  newest().npcTemplates = typed<NpcTemplate>(*templates);
  save(templates, updateTime, "NpcTemplateFile");
}

void BattleUtil::UpdateNpcExParamConfig(const Value& rows, const std::string& updateTime) {
  std::vector<std::string> titles;
  auto params = make<Table>();
  for (const Value& row : ServerRows::check(rows).items()) {
    const std::vector<std::string> cells = _spit(row.table());
    // The first row serves as the titles whatever its id is, so the order of the rows matters. A
    // later row without a number in front is passed over.
    if (titles.empty())
      titles = cells;
    else if (const Value id = Value(cells.front()).toNumber(); id.isNumber())
      params->set(id, exParams(titles, cells));
  }
  newest().npcExParams = typed<Ref<const Table>>(*params, keep);
  save(params, updateTime, "NpcExParamFile");
}

void BattleUtil::writeBarrageTable(const Value& rows, const std::string& updateTime) {
  constexpr ServerRows::Column columns[] = {{"content", "content"}, {"content2", "content2"}};
  Ref<Table> texts = byId(ServerRows::check(rows), "id");
  for (auto [id, row] : *texts) texts->set(id, ServerRows::renamed(row.table(), columns));
  // The rows come from the same texts that are saved, so an update and a later read of the copy
  // give the same barrages. The file has the texts one level down, beside the time.
  newest().npcBarrages = barrages(*texts);
  save(table({{"tBarrage", texts}}), updateTime, "BarrageListFile");
}

void BattleUtil::writetMineEnemyTable(const Value& rows, const std::string& updateTime) {
  auto points = make<Table>();
  for (const Value& row : ServerRows::check(rows).items()) {
    // Groups the rows by point and then by group: rows with points 4, 4, 5 and groups 1, 2, 1 give
    // {"4": {"1", "2"}, "5": {"1"}}. Of two rows with the same point and group the later one
    // stays.
    const std::string point = row["pointsId"].toText();
    if (!points->has(point)) points->set(point, make<Table>());
    // Filling a new table leaves the server's row as it came. The point's id is left out because
    // it is already the key above.
    auto group = make<Table>();
    for (auto [column, value] : row.table())
      if (column != "pointsId") group->set(column, value);
    group->set("groupID", row["groupId"]);
    points->get(point).table().set(row["groupId"].toText(), group);
  }
  BattleGlobalData::MineEnemyData = points;
  save(table({{"tMineEnemy", points}}), updateTime, "MineEnemyFile");
}

std::optional<std::string> BattleUtil::readGunFeatureFile() {
  return read(newest().gunFeatures, "GunFeatureFile");
}
std::optional<std::string> BattleUtil::readBulletGroupFile() {
  return read(newest().bulletGroups, "BulletGroupFile");
}
std::optional<std::string> BattleUtil::readBulletFile() { return read(newest().bullets, "BulletFile"); }

std::optional<std::string> BattleUtil::readNpcProperty() {
  return ServerRows::readCopy("NpcPropertyFile", "m_sUpdateTime", [](const Ref<Table>& copy) {
    // Replaces the whole map, where read() keeps rows that the copy lacks.
    newest().npcProperties = typed<NpcProperty>(*copy, fillProperty);
  });
}

std::optional<std::string> BattleUtil::readNpcTemplate() {
  return ServerRows::readCopy("NpcTemplateFile", "m_sUpdateTime", [](const Ref<Table>& copy) {
    newest().npcTemplates = typed<NpcTemplate>(*copy);
  });
}

std::optional<std::string> BattleUtil::readNpcParam() {
  return ServerRows::readCopy("NpcExParamFile", "m_sUpdateTime", [](const Ref<Table>& copy) {
    newest().npcExParams = typed<Ref<const Table>>(*copy, keep);
  });
}

std::optional<std::string> BattleUtil::readBarrageTable() {
  return ServerRows::readCopy("BarrageListFile", "m_sUpdateTime", [](const Ref<Table>& copy) {
    newest().npcBarrages = barrages(copy->get("tBarrage").table());
  });
}

std::optional<std::string> BattleUtil::readMineEnemyTable() {
  return ServerRows::readCopy("MineEnemyFile", "m_sUpdateTime", [](const Ref<Table>& copy) {
    // The Ref shares the inner table and keeps it alive once the copy around it is released.
    BattleGlobalData::MineEnemyData = &copy->get("tMineEnemy").table();
  });
}

void BattleUtil::initTempBulletData() {
  // Makes one gun that can fire without any server table: gun 1 has groupId 1, group 1 keeps the
  // default bulletId 10001, and that bullet is the third row. Assigning {} first clears what an
  // earlier row had. Lookups go by the map key, so this gun is found under 1 while its id member
  // is 6. Nothing is written to a file.
  Tables& tables = newest();
  (tables.gunFeatures[1] = {})
      .take(parseJson(
                R"({"id": 6, "groupId": 1, "shootSpeed": 1, "ammunitionRestore": 100, "ammunitionNum": 100,
                          "hurtAddition": 200, "gunFire": "ani_gun_gfire008", "hitBack": 300})")
                .table());
  (tables.bulletGroups[1] = {})
      .take(*table({{"launchNum", 1}, {"launchAngle", 0}, {"reflectLen", 0}, {"bulletDistance", 70}}));
  (tables.bullets[10001] = {})
      .take(parseJson(
                R"({"templateId": 10001, "speed": 330, "armature": "ani_bullet_bul010", "shootRange": 1000,
                          "scpTable": "TraceBullet", "isPenetrate": true})")
                .table());
}
